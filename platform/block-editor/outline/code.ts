import * as Blockly from 'blockly/core';
import {isCopyable, pasted} from '../clipboard';
import {showBlockMenu, showWorkspaceMenu} from '../context-menus';
import {blockClick} from '../drag';
import {scriptsDrawn} from '../drawing';
import {element} from '../fields/panel';
import {reached} from '../keyboard';
import {scrollIntoView} from '../patches';
import {deleteBlock} from '../procedures';
import {keepFocus} from './keep-focus';
import {joinAt, placeNew, stackedBlock} from './placing';
import {boundsOf, FocusRing} from './ring';
import {isBranch, textOf, textOfBranch, valuesOf, type Stop} from './words';

type Block = Blockly.BlockSvg;

/** A block of a stack, then its values. */
interface Row {
  stops: Stop[];
  elements: HTMLElement[];
}

const keyOf = ({block, field, input}: Stop): string => {
  // Pictures have no names.
  const part = field ? (field.name ?? [...block.getFields()].indexOf(field)) : input?.name;
  return `${block.id}/${part ?? ''}`;
};
const fieldOf = ({block, field, input}: Stop): Blockly.Field | undefined =>
  field ?? (input || !block.isShadow() ? undefined : [...block.getFields()].find(one => one.isClickable()));

/**
 * The scripts as a list of texts, for people without a mouse or a screen: arrows walk through it, and a ring shows where
 * they are. Only the script in use is listed whole, and nothing before somebody comes here by Tab.
 */
export class CodeOutline {
  readonly root = element('div', {className: 'blocklyOutline', role: 'tree', tabIndex: 0});
  /** Where the keyboard is, or was last. */
  private place: Stop | null = null;
  /** A block was pressed since. */
  private isPressed = false;
  private rows: Row[] = [];
  /** The one that is listed whole. */
  private script: Block | null = null;
  private readonly ring = new FocusRing();
  private isStale = false;

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    private readonly choose: () => void
  ) {
    const {root} = this;
    // A listener on the drawing itself would make it take the focus after every field, in Chromium.
    workspace.getInjectionDiv().addEventListener('focusin', ({target}) => {
      this.isPressed ||= workspace.getParentSvg().contains(target as Node);
    });
    root.addEventListener('focusin', ({target}) => {
      // Windows give the focus back to the entry that had it.
      const isComing = target === root || !this.ring.isShown;
      if (isComing && this.rows.length + workspace.getTopBlocks(false).length) this.enter();
    });
    root.addEventListener('focusout', ({relatedTarget}) => {
      if (root.contains(relatedTarget as Node | null)) return;
      this.ring.hide();
      reached.block = null;
      root.tabIndex = 0;
    });
    keepFocus(root, () => this.go(this.place));
    root.addEventListener('keydown', event => {
      if (event.ctrlKey || event.metaKey || event.altKey || !this.press(event)) return;
      event.preventDefault();
      event.stopPropagation();
    });
    // Another sprite's scripts, and edits of others, come without events.
    const change = (): void => {
      this.name();
      this.renewSoon();
    };
    new MutationObserver(change).observe(workspace.getCanvas(), {childList: true});
    const ends = [
      scriptsDrawn.after((_, scripts) => {
        if (!root.isConnected) for (const end of ends) end();
        else if (scripts.some(script => script.workspace === workspace)) this.renewSoon();
      }),
      pasted.instead((choose, item) => {
        if (!this.hasFocus || !(item instanceof Blockly.BlockSvg)) return choose(item);
        // It may have been cut a moment ago.
        if (this.place?.block.isDeadOrDying()) this.renew();
        joinAt(item, this.place);
        this.focusBlock(item);
      })
    ];
  }

  private renewSoon(): void {
    if (this.isStale || !this.root.childElementCount) return;
    this.isStale = true;
    requestAnimationFrame(() => this.renew());
  }

  private get hasFocus(): boolean {
    return this.root.contains(document.activeElement);
  }

  /** Where the keyboard was last, or the mouse. Nowhere after a press beside all blocks. */
  get lastPlace(): Stop | null {
    if (!this.isPressed) return this.place?.block.isDeadOrDying() ? null : this.place;
    const pressed = Blockly.FocusableTreeTraverser.findFocusedNode(this.workspace);
    return pressed instanceof Blockly.BlockSvg ? {block: pressed, text: ''} : null;
  }

  private enter(): void {
    this.script = null;
    this.go(this.lastPlace ?? this.place);
  }

  private focusBlock(block: Block): void {
    this.script = null;
    this.go({block, text: ''});
  }

  /** Makes a block where the user was last, and leads the keyboard there. */
  add(block: Element): void {
    this.focusBlock(placeNew(block, this.workspace, this.lastPlace));
  }

  /** The user was led to a block: there the keyboard goes on. */
  continueAt(block: Block): void {
    this.isPressed = false;
    if (this.hasFocus) this.focusBlock(block);
    else this.place = {block, text: ''};
  }

  name(): void {
    const {Msg} = Blockly;
    const {workspace} = this;
    const hasCode = workspace.getTopBlocks(false).length || workspace.getDeferredScripts().size;
    this.root.ariaLabel = hasCode ? Msg.OUTLINE_CODE : Msg.OUTLINE_NO_CODE;
    this.root.ariaDescription = Msg.OUTLINE_CODE_KEYS;
  }

  /** Those that a folded frame hides are out of reach. */
  private get scripts(): Block[] {
    return this.workspace.getTopBlocks(true).filter(({hiddenByFrame}) => !hiddenByFrame);
  }

  private list(script: Block | null): void {
    this.script = script;
    this.rows = this.scripts.flatMap(top => rowsOf(top, top === script));
    this.root.replaceChildren(...this.rows.map(({elements}) => elements[0]));
  }

  /** After an edit, or undo, the keyboard stays where it was, or as near as there is something left. */
  private renew(): void {
    this.isStale = false;
    const {hasFocus, place, rows} = this;
    const [row, column] = this.find(place);
    // Edits of others make blocks anew.
    const block = place && (this.workspace.getBlockById(place.block.id) as Block | null);
    const script = block?.getRootBlock() ?? this.script;
    this.list(script?.isDeadOrDying() ? null : script);
    const [newRow, newColumn] = this.find(place);
    this.place = this.rows[newRow]?.stops[newColumn] ?? this.findNear(rows, row, column);
    if (hasFocus) this.go(this.place);
  }

  /** What is now where a place of the former rows was; null in another sprite's scripts. */
  private findNear(rows: Row[], row: number, column: number): Stop | null {
    const now = new Map(this.rows.map(({stops}, at) => [keyOf(stops[0]), at]));
    const isLeft = ({stops}: Row): boolean => now.has(keyOf(stops[0]));
    if (row < 0 || !rows.some(isLeft)) return null;
    const last = rows.slice(0, row + 1).findLastIndex(isLeft);
    const at = last < 0 ? -1 : now.get(keyOf(rows[last].stops[0]))!;
    const [above, below] = [this.rows[at], this.rows[at + 1]];
    // Where a reporter was, there is the value that it covered.
    if (last === row) return above.stops[column] ?? above.stops[0];
    const wasLast = this.script && below?.stops[0].block.getRootBlock() !== this.script;
    return ((wasLast ? above : below) ?? above)?.stops[0] ?? null;
  }

  private find(stop: Stop | null): [row: number, column: number] {
    const key = stop && keyOf(stop);
    for (const [row, {stops}] of this.rows.entries()) {
      const column = stops.findIndex(one => keyOf(one) === key);
      if (column >= 0) return [row, column];
    }
    return [-1, 0];
  }

  /** Leads the keyboard to a stop, or to the first block. */
  private go(stop: Stop | null): void {
    const {root, workspace} = this;
    const block = stop?.block.isDeadOrDying() ? null : stop?.block;
    const script = block?.getRootBlock() ?? this.scripts[0] ?? null;
    if (script !== this.script || !this.rows.length) this.list(script);
    const [row, column] = this.find(stop);
    const target = this.rows[Math.max(0, row)];
    this.place = target?.stops[column] ?? null;
    this.isPressed = false;
    if (!this.place) {
      this.ring.hide();
      if (document.activeElement !== root) root.focus({preventScroll: true});
      return;
    }
    reached.block = isCopyable(this.place.block) ? this.place.block : stackedBlock(this.place.block);
    scrollIntoView(workspace, this.place.block.getBoundingRectangleWithoutChildren());
    this.ring.show(workspace, boundsOf(this.place));
    root.tabIndex = -1;
    target.elements[column].focus({preventScroll: true});
  }

  /** Whether the key means something here. */
  private press(event: KeyboardEvent): boolean {
    const {place, workspace} = this;
    const isMenu = event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey);
    if (isMenu) this.openMenu();
    else if (event.key === 'Enter') this.act();
    else if (/^Arrow(Up|Down)$/.test(event.key)) this.step(event.key === 'ArrowDown' ? 1 : -1);
    else if (event.key.startsWith('Arrow')) this.stepInside((event.key === 'ArrowRight') === workspace.RTL ? -1 : 1);
    else if (/^(Delete|Backspace)$/.test(event.key)) {
      if (!place || place.input || place.block.isShadow()) return true;
      deleteBlock(place.block);
      this.renew();
    } else return false;
    return true;
  }

  private step(by: 1 | -1): void {
    const {workspace} = this;
    let [row] = this.find(this.place);
    if (!this.rows[row + by] && workspace.getDeferredScripts().size) {
      workspace.materializeAllScripts();
      this.list(this.script);
      [row] = this.find(this.place);
    }
    const next = this.rows[row + by]?.stops[0];
    if (!next) return;
    const script = next.block.getRootBlock();
    if (by > 0 || script === this.script) return this.go(next);
    // From below, a script begins with its end.
    const left = this.script!;
    this.list(script);
    this.go(this.rows[this.find({block: left, text: ''})[0] - 1].stops[0]);
  }

  private stepInside(by: 1 | -1): void {
    const [row, column] = this.find(this.place);
    const next = this.rows[row]?.stops[column + by];
    const holder = by < 0 && column === 0 && this.place?.block.getSurroundParent();
    if (next) this.go(next);
    else if (holder) this.go({block: holder, text: ''});
  }

  /** Edits a value. A block without one runs its script as a click does, and an empty place asks for a block. */
  private act(): void {
    const {place} = this;
    if (!place || place.input) return this.choose();
    const field = fieldOf(place) ?? valuesOf(place.block).map(fieldOf).find(Boolean);
    if (field) {
      field.showEditor();
      Blockly.WidgetDiv.getDiv()?.querySelector('input')?.setAttribute('aria-label', place.text);
    } else blockClick.run(place.block, null);
  }

  private openMenu(): void {
    const {place, workspace} = this;
    const {left, top} = workspace.getMetricsManager().getViewMetrics(true);
    const {left: x, bottom: y} = place ? boundsOf(place) : {left, bottom: top};
    const corner = Blockly.utils.svgMath.wsToScreenCoordinates(workspace, new Blockly.utils.Coordinate(x, y));
    const {x: clientX, y: clientY} = corner;
    const event = new PointerEvent('contextmenu', {clientX, clientY});
    if (place) showBlockMenu(place.block, event);
    else showWorkspaceMenu(workspace, event);
  }
}

function rowsOf(top: Block, isWhole: boolean): Row[] {
  if (!isWhole) return [rowOf([{block: top, text: textOf(top)}], 1)];
  const rows: Row[] = [];
  const waiting: Array<{block: Block; level: number; empty?: Blockly.Input}> = [{block: top, level: 1}];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const {block, level, empty} = next;
    if (empty) {
      const text = `${textOfBranch(empty)} ${Blockly.Msg.OUTLINE_EMPTY}`;
      rows.push(rowOf([{block, input: empty, text}], level));
      continue;
    }
    rows.push(rowOf([{block, text: textOf(block)}, ...valuesOf(block)], level));
    const below = block.getNextBlock();
    if (below) waiting.push({block: below, level});
    for (const input of block.inputList.filter(isBranch).toReversed()) {
      const first = input.connection!.targetBlock() as Block | null;
      waiting.push({block: first ?? block, level: level + 1, empty: first ? undefined : input});
    }
  }
  return rows;
}

function rowOf(stops: Stop[], level: number): Row {
  const [first, ...values] = stops;
  const buttons = values.map(({text}) => element('div', {role: 'button', tabIndex: -1, ariaLabel: text}));
  const row = element('div', {role: 'treeitem', tabIndex: -1, ariaLabel: first.text, 'aria-level': level}, ...buttons);
  return {stops, elements: [row, ...buttons]};
}
