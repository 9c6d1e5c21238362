/*
 * Mirrors the blocks and buttons of the flyout as focusable options, so that keys can walk through
 * them and use them. Focus that comes in, arrows and letters all lead to `go`, which relists if
 * the contents have changed, picks an entry, draws the ring and only then focuses the option. What
 * carries over between keys is the current item and the letters typed so far. A block that is
 * chosen leaves through the `place` callback as XML.
 */
import * as Blockly from 'blockly/core';
import {element} from '../fields/panel';
import type {PaletteFlyout} from '../flyout';
import {isStart, type PaletteItem} from '../flyout-items';
import type {CategoryToolbox} from '../toolbox';
import {blockToDom} from '../xml';
import {keepFocus} from './keep-focus';
import {FocusRing} from './ring';
import {textOf} from './words';

interface Entry {
  item: Blockly.BlockSvg | Blockly.FlyoutButton;
  element: HTMLElement;
  category: string;
}

/** The palette as a list of texts: what it offers, and the names of categories as headings. */
export class PaletteOutline {
  readonly root = element('div', {className: 'blocklyOutline blocklyOutlinePalette', role: 'listbox', tabIndex: 0});
  private entries: Entry[] = [];
  private listed: readonly PaletteItem[] = [];
  /**
   * Held as the item, not as an index, so it survives a new listing that still contains it. If it
   * is gone, `go` starts from the chosen category.
   */
  private current: Entry['item'] | null = null;
  private typed = '';
  private readonly ring = new FocusRing();

  constructor(
    private readonly flyout: PaletteFlyout,
    private readonly place: (block: Element) => void
  ) {
    const {root} = this;
    root.addEventListener('focusin', ({target}) => {
      // While the ring is shown, focus that lands on an option is left alone. Without that check
      // the `focus` call in `go` would start `go` again.
      if (target === root || !this.ring.isShown) this.go(0);
    });
    root.addEventListener('focusout', ({relatedTarget}) => {
      if (root.contains(relatedTarget as Node | null)) return;
      this.ring.hide();
      root.tabIndex = 0;
    });
    keepFocus(root, () => this.go(0));
    root.addEventListener('keydown', event => {
      if (event.ctrlKey || event.metaKey || event.altKey || !this.press(event)) return;
      event.preventDefault();
      event.stopPropagation();
    });
  }

  /** The next visit begins with the category that was chosen. */
  forget(): void {
    this.current = null;
  }

  name(): void {
    this.root.ariaLabel = Blockly.Msg.OUTLINE_PALETTE;
    this.root.ariaDescription = Blockly.Msg.OUTLINE_PALETTE_KEYS;
  }

  private list(): void {
    const items = this.flyout.getContents().map(item => item.getElement() as unknown as PaletteItem);
    // The same items in the same order keep their elements, and with them the focus.
    if (items.length === this.listed.length && items.every((item, i) => item === this.listed[i])) return;
    this.listed = items;
    this.entries = [];
    const groups: HTMLElement[] = [];
    let category = '';
    for (const item of items) {
      if (isStart(item)) {
        category = item.info.id;
        groups.push(element('div', {role: 'group', ariaLabel: item.getButtonText()}));
      } else if (item instanceof Blockly.BlockSvg || (item instanceof Blockly.FlyoutButton && !item.isLabel())) {
        const ariaLabel = item instanceof Blockly.BlockSvg ? textOf(item) : item.getButtonText();
        const option = element('div', {role: 'option', tabIndex: -1, ariaLabel});
        groups.at(-1)?.append(option);
        this.entries.push({item, element: option, category});
      }
    }
    this.root.replaceChildren(...groups);
  }

  private go(by: number): void {
    this.list();
    const {entries, flyout, root} = this;
    const known = entries.findIndex(({item}) => item === this.current);
    const chosen = (flyout.targetWorkspace.getToolbox() as unknown as CategoryToolbox).getSelectedCategoryId();
    // With 0 the current item is kept. Without one, the first entry of the chosen category is
    // taken, whatever `by` is.
    const start = known < 0 ? entries.findIndex(({category}) => category === chosen) : known + by;
    // Ends do not wrap: of 5 entries, index 4 and a step of 1 give 5, which is cut to 4. A
    // category without entries gives -1, so the first entry. An empty list gives index -1 and no
    // entry.
    const entry = entries[Math.min(Math.max(0, start), entries.length - 1)];
    if (!entry) return;
    const {item, element: option} = entry;
    this.current = item;
    this.showChecked(entry);
    const bounds = (item as unknown as PaletteItem).getBoundingRectangle();
    flyout.showPart(bounds);
    this.ring.show(flyout.getWorkspace(), bounds);
    // While an option has the focus the root is no tab stop, or Shift+Tab would land on it and be
    // led straight back in. Leaving restores it.
    root.tabIndex = -1;
    option.focus({preventScroll: true});
  }

  private showChecked({item, element: option}: Entry): void {
    const isChecked = item instanceof Blockly.BlockSvg ? this.flyout.blocks.isChecked(item) : null;
    // Null takes the attribute away, so a button is not read as unchecked.
    option.ariaChecked = isChecked === null ? null : String(isChecked);
  }

  /** Letters lead to the next block that begins with them, however slowly they are typed. */
  private find(letter: string): boolean {
    const {entries} = this;
    const current = entries.findIndex(({item}) => item === this.current);
    for (const text of [this.typed + letter.toLowerCase(), letter.toLowerCase()]) {
      // A longer text may still fit the current entry: after "m" has led to "move", "mo" stays
      // there. A single letter starts behind it, so pressing "m" again goes on to the next match,
      // and round to the top after the last.
      const start = current + (text.length > 1 ? 0 : 1);
      const found = [...entries.slice(start), ...entries.slice(0, start)].find(({element: {ariaLabel}}) =>
        ariaLabel!.toLowerCase().startsWith(text)
      );
      if (!found) continue;
      this.typed = text;
      this.current = found.item;
      this.go(0);
      return true;
    }
    return false;
  }

  private press({key}: KeyboardEvent): boolean {
    const entry = this.entries.find(({item}) => item === this.current);
    if (!entry) return false;
    const {item} = entry;
    // Letters come before the space key below, since a space can continue a name, as in "move ".
    // Only if no name fits does it toggle the block.
    if (key.length === 1 && this.find(key)) return true;
    // Shift alone keeps what was typed, so that a capital can follow.
    if (key !== 'Shift') this.typed = '';
    if (key === 'ArrowDown') this.go(1);
    else if (key === 'ArrowUp') this.go(-1);
    else if (key === 'Enter' && item instanceof Blockly.BlockSvg) this.place(blockToDom(item, true));
    else if (key === 'Enter' && item instanceof Blockly.FlyoutButton) item.performAction();
    else if (key === ' ' && item instanceof Blockly.BlockSvg) {
      this.flyout.blocks.toggle(item);
      this.showChecked(entry);
    } else return false;
    return true;
  }
}
