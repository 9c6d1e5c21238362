import * as Blockly from 'blockly/core';
import {isStart, type PaletteBlocks, type PaletteItem} from './flyout-items';
import {nearView} from './near-view';
import type {CategoryToolbox, PalettePlace} from './toolbox';
import {putIntoLayout} from './view';

/** Of the categories. */
export const COLUMN = 60;
const OWN_WIDTH = 250;
const SCALE = 0.675;
const MARGIN = 12;
const GAP = 12;

/**
 * Lets the last category reach the top of the view. The list knows its own size: asking the page for it would lay out
 * every block of the palette whenever one changes.
 */
class PaletteMetrics extends Blockly.FlyoutMetricsManager {
  override getContentMetrics(inWorkspaceUnits?: boolean): any {
    const scale = inWorkspaceUnits ? 1 : this.workspace_.scale;
    const {end} = this.flyout_ as PaletteFlyout;
    return {
      top: MARGIN * scale,
      left: MARGIN * scale,
      height: Math.max(0, end - MARGIN) * scale,
      width: (this.flyout_.getWidth() / SCALE) * scale
    };
  }

  override getScrollMetrics(inWorkspaceUnits?: boolean, view?: any, content?: any): any {
    const metrics = super.getScrollMetrics(inWorkspaceUnits, view, content);
    const scale = inWorkspaceUnits ? 1 : this.workspace_.scale;
    const last = (this.flyout_ as PaletteFlyout).starts.at(-1)?.y ?? 0;
    return {...metrics, height: Math.max(metrics.height, last * scale + this.getViewMetrics(inWorkspaceUnits).height)};
  }
}

/**
 * The palette: all categories in one list that scrolls through them. It keeps its own scale, and blocks that a new list
 * holds unchanged stay as they are.
 */
export class PaletteFlyout extends Blockly.VerticalFlyout {
  override autoClose = false;
  override readonly GAP_Y = GAP;
  /** Where each category begins, in workspace units. */
  starts: Array<{id: string; y: number}> = [];
  /** Where the last one ends. */
  end = 0;
  private userWidth: number | null = null;
  private footer = 0;

  constructor(options: Blockly.Options) {
    super(options);
    this.workspace_.setMetricsManager(new PaletteMetrics(this.workspace_, this));
  }

  override init(target: Blockly.WorkspaceSvg): void {
    super.init(target);
    // Buttons ask the code area for their action; it may be registered on either workspace.
    this.workspace_.registerButtonCallback = (key, action) => target.registerButtonCallback(key, action);
    this.workspace_.addChangeListener(event => {
      if (event.type === 'viewport_change') this.hideFar();
      if (event.type === 'change' && (event as any).element === 'field')
        this.blocks.refreshCheckbox((event as any).blockId);
    });
  }

  override getFlyoutScale(): number {
    return SCALE;
  }
  override getWidth(): number {
    return (this.userWidth ?? OWN_WIDTH) + (this.place?.isBelow ? COLUMN : 0);
  }
  override getHeight(): number {
    const above = this.place?.isOver ? 0 : this.getY();
    return Math.max(0, super.getHeight() - this.footer - above);
  }

  private get toolbox(): CategoryToolbox | null {
    return this.targetWorkspace?.getToolbox() as CategoryToolbox | null;
  }
  private get place(): PalettePlace | undefined {
    return this.toolbox?.place;
  }

  setFooterHeight(height: number): void {
    this.footer = height;
    this.position();
  }

  /** Beside the categories; the code area begins where it ends. */
  override getX(): number {
    const {viewWidth, absoluteLeft} = this.targetWorkspace.getMetrics();
    const covered = this.place?.isOver ? this.getWidth() : 0;
    return this.toolboxPosition_ === Blockly.utils.toolbox.Position.LEFT
      ? absoluteLeft - this.getWidth() + covered
      : viewWidth - covered;
  }

  override getY(): number {
    return this.place?.isBelow ? this.toolbox!.HtmlDiv!.offsetHeight : 0;
  }

  /** Where a drop deletes. */
  override getClientRect(): Blockly.utils.Rect | null {
    return this.toolbox?.isOpen === false ? null : super.getClientRect();
  }

  setWidth(width: number | null): void {
    this.userWidth = Number.isFinite(width) ? width : null;
    if (this.RTL) this.arrange(this.getContents());
    this.position();
  }

  get blocks(): PaletteBlocks {
    return this.getInflaterForType('block') as unknown as PaletteBlocks;
  }
  setCheckboxState(blockId: string, checked: boolean): void {
    this.blocks.setCheckboxState(blockId, checked);
  }
  setRecyclingEnabled(enabled: boolean): void {
    this.blocks.recycles = enabled;
  }
  forgetMenus(): void {
    this.blocks.forgetMenus();
  }

  setBackgroundColour(colour: string): void {
    this.svgBackground_!.style.fill = colour;
    (this.svgGroup_ as SVGElement).style.backgroundColor = colour;
  }

  override show(contents: Blockly.utils.toolbox.FlyoutDefinition | string): void {
    const {scrollY} = this.workspace_;
    // The library notes steps of undo from then on, also when the palette follows in the middle of one.
    const recordsUndo = Blockly.Events.getRecordUndo();
    super.show(contents);
    Blockly.Events.setRecordUndo(recordsUndo);
    for (const type of ['block', 'label', 'button']) {
      (this.getInflaterForType(type) as unknown as {disposeUnused(): void}).disposeUnused();
    }
    this.position();
    this.scrollTo(-scrollY);
  }

  /** The list of texts beside it tells what it offers. */
  protected override updateAriaContext(): void {}

  /** Scrolls so that this many pixels of the list are above the view. */
  scrollTo(pixels: number): void {
    this.workspace_.scrollbar?.setY(Math.max(0, pixels));
    this.hideFar();
  }

  /** Scrolls as little as needed to show a part of the list. */
  showPart({top, bottom}: Blockly.utils.Rect): void {
    const view = this.workspace_.getMetricsManager().getViewMetrics(true);
    if (top < view.top + MARGIN) this.scrollTo((top - 2 * MARGIN) * SCALE);
    else if (bottom > view.top + view.height) this.scrollTo((bottom + 2 * MARGIN - view.height) * SCALE);
  }

  /** Takes what is far from the view out of the page's layout: most of the list. */
  private hideFar(): void {
    const near = nearView(this.workspace_);
    if (!near) return;
    for (const item of this.getContents()) {
      const element = item.getElement();
      if (!(element instanceof Blockly.BlockSvg || element instanceof Blockly.FlyoutButton)) continue;
      putIntoLayout(this.workspace_, element.getSvgRoot(), near.intersects(element.getBoundingRectangle()));
    }
  }

  protected override layout_(contents: Blockly.FlyoutItem[]): void {
    this.workspace_.scale = SCALE;
    this.arrange(contents);
  }

  private arrange(contents: Blockly.FlyoutItem[]): void {
    const end = this.getWidth() / SCALE;
    let y = MARGIN;
    this.starts = [];
    Blockly.Events.disable();
    for (const item of contents) {
      const element = item.getElement() as PaletteItem;
      const box = element.getBoundingRectangle();
      const start = MARGIN + this.blocks.placeCheckbox(element, y, this.RTL ? end : null);
      element.moveBy((this.RTL ? end - start - box.getWidth() : start) - box.left, y - box.top);
      if (isStart(element)) this.starts.push({id: element.info.id, y: y - MARGIN});
      y += box.getHeight();
    }
    this.end = y;
    Blockly.Events.enable();
  }

  /** The width is the user's choice, so a field that changes, as often as a sprite moves, moves nothing else. */
  protected override reflowInternal_(): void {}

  override position(): void {
    super.position();
    // As far as a palette has to go that closes.
    const {style} = this.targetWorkspace.getInjectionDiv() as HTMLElement;
    style.setProperty('--blocks-flyout-width', `${this.getWidth()}px`);
    style.setProperty('--blocks-flyout-top', `${this.getY()}px`);
    if (!this.isVisible()) return;
    // A larger window shows more of the list.
    this.hideFar();
    this.targetWorkspace.recordDragTargets();
  }
}

Blockly.registry.register('flyoutsVerticalToolbox', 'scratch', PaletteFlyout as any, true);
