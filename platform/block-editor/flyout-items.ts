/*
 * Fills the palette with blocks, labels and buttons, and carries over those that the next list
 * holds unchanged. The three inflaters registered at the end stand in for the library's own. Their
 * `disposeItem` only sets an element aside, `load` takes it back if its XML or key matches, and
 * `disposeUnused` removes what is left, so it has to run after each new list is loaded. Check
 * boxes live beside their blocks on the canvas, keep their state in a CSS class and report a click
 * as a change event.
 */
import * as Blockly from 'blockly/core';
import {svg} from './fields/panel';
import {published} from './published';
import {menuSource} from './menus';
import {blockFont} from './shape';
import {lookUp} from './variables';
import {buildStack} from './xml';
import {domToText, textToDom} from './xml-text';

type Block = Blockly.BlockSvg;
export type PaletteItem = Blockly.IBoundedElement;
type Label = Blockly.FlyoutButton & {info: Record<string, any>};

const BOX = 25;
const BOX_SPACE = 12;

/** Switches a reporter's monitor on the stage. */
class Checkbox {
  private readonly root: SVGElement;

  constructor(readonly block: Block) {
    this.root = svg(
      'g',
      {class: 'blocklyFlyoutCheckboxGroup'},
      svg('rect', {width: BOX, height: BOX, rx: 4, class: 'blocklyFlyoutCheckbox'}),
      svg('path', {d: 'M6,13 l5,5 8,-10', class: 'blocklyFlyoutCheckboxPath'})
    );
    // Keeps the press from the flyout, which would otherwise begin a gesture with it. The click is
    // an event of its own and still arrives.
    this.root.addEventListener('pointerdown', event => event.stopPropagation());
    this.root.addEventListener('click', () => this.toggle());
    // The box hangs on the canvas, not on the block, so it neither moves nor disappears with it:
    // `place` and `dispose` have to be called for that.
    block.workspace.getCanvas().append(this.root);
    this.refresh();
  }

  get checked(): boolean {
    return this.root.classList.contains('checked');
  }
  show(checked: boolean): void {
    this.root.classList.toggle('checked', checked);
  }
  place(x: number, y: number): void {
    this.root.setAttribute('transform', `translate(${x},${y})`);
  }
  dispose(): void {
    this.root.remove();
  }

  /** Every choice of a reporter's menu has a monitor of its own. */
  get monitorId(): string {
    // A block without saved fields, a variable or a list goes by its own id. For others the
    // runtime is asked with the field values, such as {NAME: {value: 'x'}}; if it cannot answer,
    // the block's id serves again.
    const {id, type} = this.block;
    const fields = [...this.block.getFields()].filter(field => field.isSerializable());
    if (!fields.length || /^data_(variable|listcontents)$/.test(type)) return id;
    const values = Object.fromEntries(fields.map(field => [field.name, {value: field.getValue()}]));
    return menuSource()?.runtime.monitorIdForBlock?.(id, values) ?? id;
  }

  refresh(): void {
    this.show(!!menuSource()?.runtime.monitorBlocks?.getBlock(this.monitorId)?.isMonitored);
  }

  toggle(): void {
    // The box changes at once and the event carries both states. The monitor itself is not touched
    // here; that is up to whoever listens.
    const old = this.checked;
    this.show(!old);
    Blockly.Events.fire(new (Blockly.Events.get('change'))(this.block, 'checkbox', null, old, !old));
  }
}

/** Makes the palette's blocks and keeps those that the next list holds again. */
export class PaletteBlocks implements Blockly.IFlyoutInflater {
  recycles = true;
  /**
   * Keyed by the top block. `text` is the XML it was made from, and `definitions` follow the order
   * of `getDescendants(false)`, on which `isCurrent` relies.
   */
  private readonly made = new Map<Block, {text: string; definitions: unknown[]; checkbox: Checkbox | null}>();
  /**
   * Blocks that were set aside but are still in the workspace, with their ids taken, until they
   * are reused or disposed.
   */
  private readonly unused = new Set<Block>();

  getType(): string {
    return 'block';
  }
  gapForItem(state: any, usual: number): number {
    // A gap of "8" gives 8; a missing or unreadable one, and also 0, gives the usual gap.
    return parseInt(state.gap, 10) || usual;
  }

  load(state: any, flyout: Blockly.IFlyout): Blockly.FlyoutItem {
    // XML comes as text or as an element. Writing it out again below brings both to one form, so
    // that they can be compared.
    const element: Element = typeof state.blockxml === 'string' ? textToDom(state.blockxml) : state.blockxml;
    const text = domToText(element);
    return new Blockly.FlyoutItem(this.reuse(text) ?? this.make(element, text, flyout), 'block');
  }

  forgetMenus(): void {
    for (const [block, made] of this.made) {
      const fields = block.getDescendants(false).flatMap(one => [...one.getFields()]);
      // Options that a function supplies can change while the XML stays the same, so such a block
      // must not be taken again. Menus of variables are left out here because `isCurrent` compares
      // those itself.
      const hasMenu = fields.some(
        field => field instanceof Blockly.FieldDropdown && field.isOptionListDynamic() && !field.referencesVariables()
      );
      if (hasMenu) made.text = '';
    }
  }

  private reuse(text: string): Block | null {
    for (const block of this.unused) {
      if (this.made.get(block)!.text !== text || !this.recycles || !this.isCurrent(block)) continue;
      this.unused.delete(block);
      // The monitor may have been switched while the block lay aside.
      this.made.get(block)!.checkbox?.refresh();
      return block;
    }
    return null;
  }

  /** Whether the block's definitions and variables are still those from which it was made. */
  private isCurrent(block: Block): boolean {
    // Definitions are compared as objects, so a type that was defined anew counts as changed even
    // if it looks the same. So does a variable that was replaced by another object with the same
    // id.
    const blocks = block.getDescendants(false);
    const {definitions} = this.made.get(block)!;
    return (
      blocks.every(({type}, i) => Blockly.Blocks[type] === definitions[i]) &&
      blocks.every(one =>
        [...one.getFields()].every(
          field =>
            !field.referencesVariables() || lookUp(block.workspace, field.getValue()) === (field as any).getVariable()
        )
      )
    );
  }

  private make(element: Element, text: string, flyout: Blockly.IFlyout): Block {
    const workspace = flyout.getWorkspace();
    // Monitors find their block by its id, so an old block must not keep it.
    for (const {id} of [element, ...element.querySelectorAll('block, shadow')]) {
      const old = id ? workspace.getBlockById(id)?.getRootBlock() : null;
      if (old && this.unused.has(old)) this.dispose(old);
    }
    const block = buildStack(element, workspace);
    Blockly.Events.fire(new (Blockly.Events.get('create'))(block));
    // A press starts a gesture of the code area, with this block as its start, so that it can be
    // dragged out of the palette. The binding stays with the block when it is reused.
    Blockly.browserEvents.conditionalBind(block.getSvgRoot(), 'pointerdown', null, (event: PointerEvent) => {
      const gesture = flyout.targetWorkspace!.getGesture(event);
      gesture?.setStartBlock(block);
      gesture?.handleFlyoutStart(event, flyout);
    });
    const definitions = block.getDescendants(false).map(({type}) => Blockly.Blocks[type]);
    this.made.set(block, {text, definitions, checkbox: block.checkboxInFlyout ? new Checkbox(block) : null});
    return block;
  }

  /**
   * Only sets the block aside, since the next list may ask for it again. A block that was disposed
   * of here in the meantime is no longer in `made` and is passed over.
   */
  disposeItem(item: Blockly.FlyoutItem): void {
    const block = item.getElement();
    if (block instanceof Blockly.BlockSvg && this.made.has(block)) this.unused.add(block);
  }

  disposeUnused(): void {
    // `dispose` takes the block out of the set during the loop, which a Set allows.
    for (const block of this.unused) this.dispose(block);
  }

  private dispose(block: Block): void {
    // The box goes first, while `made` still leads to it; nothing else would take it off the
    // canvas.
    this.made.get(block)?.checkbox?.dispose();
    this.made.delete(block);
    this.unused.delete(block);
    if (!block.isDeadOrDying()) block.dispose(false, false);
  }

  /** Puts an item's check box beside it. Gives the space that it takes. */
  placeCheckbox(item: PaletteItem, y: number, right: number | null): number {
    const checkbox = item instanceof Blockly.BlockSvg ? this.made.get(item)?.checkbox : null;
    if (!checkbox) return 0;
    const height = item.getBoundingRectangle().getHeight();
    // Centred on the block: one 40 high at y 100 puts the box at 100 + (40 - 25) / 2 = 107.5. From
    // left to right it covers 12 to 37, and the 37 returned moves the block clear of it. With a
    // right edge of 400 it begins at 400 - 12 - 25 = 363.
    checkbox.place(right === null ? BOX_SPACE : right - BOX_SPACE - BOX, y + (height - BOX) / 2);
    return BOX + BOX_SPACE;
  }

  setCheckboxState(id: string, checked: boolean): void {
    // The monitor's id is worked out for each box now, so it follows the value chosen in the menu.
    // `show` fires no event, so a state that comes from outside is not reported back.
    for (const {checkbox} of this.made.values()) if (checkbox && checkbox.monitorId === id) checkbox.show(checked);
  }

  /** Null where there is no check box. */
  isChecked(block: Block): boolean | null {
    return this.made.get(block)?.checkbox?.checked ?? null;
  }
  toggle(block: Block): void {
    this.made.get(block)?.checkbox?.toggle();
  }

  /** Switches a monitor on as the user does. */
  check(id: string): void {
    // Goes by the block's id, not the monitor's. A box that is checked already is skipped, as
    // toggling it would switch the monitor off.
    for (const {checkbox} of this.made.values()) if (checkbox?.block.id === id && !checkbox.checked) checkbox.toggle();
  }

  /** A changed menu stands for another monitor. */
  refreshCheckbox(id: string | undefined): void {
    for (const {checkbox} of this.made.values()) if (checkbox && checkbox.block.id === id) checkbox.refresh();
  }
}

/** Texts and buttons that the next list holds again stay: to measure a new one, the page is laid out several times. */
class KeptItems {
  private readonly made = new Map<unknown, string>();
  private readonly unused = new Map<string, Blockly.FlyoutItem>();

  constructor(private readonly drop: (item: Blockly.FlyoutItem) => void) {}

  take(state: object, make: () => Blockly.FlyoutItem): Blockly.FlyoutItem {
    // As long as texts keep their size.
    const key = JSON.stringify([state, blockFont()]);
    const item = this.unused.get(key) ?? make();
    this.unused.delete(key);
    this.made.set(item.getElement(), key);
    (item.getElement() as Label).getSvgRoot().role = 'none';
    return item;
  }

  leave(item: Blockly.FlyoutItem): void {
    const key = this.made.get(item.getElement())!;
    // Two equal items in one list share a key. The first one left is kept and the second is
    // disposed of, so the next list has to make one of the two again.
    if (this.unused.has(key)) this.forget(item);
    else this.unused.set(key, item);
  }

  disposeUnused(): void {
    for (const item of this.unused.values()) this.forget(item);
    this.unused.clear();
  }

  private forget(item: Blockly.FlyoutItem): void {
    this.made.delete(item.getElement());
    this.drop(item);
  }
}

class PaletteButtons extends Blockly.ButtonFlyoutInflater {
  /**
   * `super` reaches the library's disposal. The override below only sets the item aside, so
   * calling that here would never remove it.
   */
  readonly kept = new KeptItems(item => super.disposeItem(item));

  override load(state: object, flyout: Blockly.IFlyout): Blockly.FlyoutItem {
    return this.kept.take(state, () => super.load(state, flyout));
  }
  override disposeItem(item: Blockly.FlyoutItem): void {
    this.kept.leave(item);
  }
  disposeUnused(): void {
    this.kept.disposeUnused();
  }
}

/** The name above a category's blocks; one of hardware shows whether its device is connected. */
class PaletteLabels extends Blockly.LabelFlyoutInflater {
  readonly kept = new KeptItems(item => super.disposeItem(item));

  override load(state: any, flyout: Blockly.IFlyout): Blockly.FlyoutItem {
    const item = this.kept.take(state, () => this.make(state, flyout));
    // Done for reused labels too: their key is the same whether or not the device is connected.
    showStatus(item.getElement() as Label);
    return item;
  }
  override disposeItem(item: Blockly.FlyoutItem): void {
    this.kept.leave(item);
  }
  disposeUnused(): void {
    this.kept.disposeUnused();
  }

  private make(state: any, flyout: Blockly.IFlyout): Blockly.FlyoutItem {
    const item = super.load(state, flyout);
    const label = item.getElement() as Label;
    if (state.showStatusButton !== 'true') return item;
    // Its centre lies 20 beyond the label's end. With a label 80 wide the circle of radius 14
    // reaches from 86 to 114. As a child of the label it moves and goes with it.
    const button = svg(
      'g',
      {class: 'blocklyFlyoutStatus', transform: `translate(${label.width + 20},${label.height / 2})`},
      svg('circle', {r: 14}),
      svg('path')
    );
    button.addEventListener('pointerdown', event => event.stopPropagation());
    button.addEventListener('click', () => published.statusButtonCallback(state.id));
    label.getSvgRoot().append(button);
    return item;
  }
}

function showStatus(label: Label): void {
  const button = label.getSvgRoot().querySelector('.blocklyFlyoutStatus');
  if (!button) return;
  const connected = !!menuSource()?.getPeripheralIsConnected?.(label.info.id);
  button.classList.toggle('connected', connected);
  button.querySelector('path')!.setAttribute('d', connected ? 'M-6,0 l4,5 8,-9' : 'M0,-7 v8 M0,6 v1');
}

export function refreshStatusButtons(workspace: Blockly.WorkspaceSvg): void {
  // Brings the buttons up to date without loading a new list.
  for (const item of workspace.getFlyout()?.getContents() ?? []) {
    const element = item.getElement();
    if (element instanceof Blockly.FlyoutButton) showStatus(element as Label);
  }
}

/** Whether an item is the name above a category. */
export function isStart(item: PaletteItem): item is Label {
  return item instanceof Blockly.FlyoutButton && !!(item.info as Record<string, any>).isStart;
}

// Read from the item's info at each access, and either spelling will do. There is no setter, so
// assigning to it throws in module code.
Object.defineProperty(Blockly.FlyoutButton.prototype, 'callbackData_', {
  get(this: Label) {
    return this.info.callbackData ?? this.info.callbackdata;
  }
});
Object.assign(Blockly.FlyoutButton, {TEXT_MARGIN_X: 20, TEXT_MARGIN_Y: 9});
/**
 * The last argument allows a name that is taken; without it the registry refuses to replace the
 * library's inflaters.
 */
const register = (type: string, inflater: unknown): void =>
  Blockly.registry.register('flyoutInflater', type, inflater as any, true);
register('block', PaletteBlocks);
register('label', PaletteLabels);
register('button', PaletteButtons);
