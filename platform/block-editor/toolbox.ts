/*
 * Replaces Blockly's toolbox with a column of categories beside or above one long palette that
 * lists them all. Rendering the column fills the palette through `refreshSelection`, with a label
 * at the start of each category and a separator at its end. From then on the two stay in step: a
 * choice scrolls the palette, and a scrolled palette moves the mark. `scrolling` keeps these
 * directions apart, since the mark must not follow while an animated scroll is on its way. Rows,
 * contents and presses go through named points.
 */
import * as Blockly from 'blockly/core';
import {cssString} from '../../common/css-string';
import {NamedPoint} from '../../common/named-point';
import {element} from './fields/panel';
import {dataCategory} from './data-category';
import {COLUMN, type PaletteFlyout} from './flyout';
import {published} from './published';

const END_OF_CATEGORY = {kind: 'sep', gap: '36'};
/** Of most screens, in milliseconds. */
const FRAME = 1000 / 60;

export type CategoryJson = Record<string, any> & {id: string};

/** The element of a category in the column; `json` holds what the palette's XML says of it. */
export const categoryRow = new NamedPoint((category: Category): HTMLDivElement => category.makeRow());
/** What the palette lists below a category's name. */
export const categoryContents = new NamedPoint((_category: CategoryJson, contents: object[]): object[] => contents);

/** A press on a category scrolls the palette to it. */
export const categoryPress = new NamedPoint((toolbox: CategoryToolbox, id: string): void =>
  toolbox.scrollToCategoryById(id)
);

export interface PalettePlace {
  /** It lies below its categories and is as wide as both, instead of beside them. */
  isBelow: boolean;
  /** It lies over the code and can be closed. */
  isOver: boolean;
}

/** A category: a coloured circle or a picture above its name. */
class Category extends Blockly.ToolboxCategory {
  /**
   * Only declared, because a real field would be set to undefined after the base constructor has
   * filled it.
   */
  declare toolboxItemDef_: any;

  protected override createDom_(): HTMLDivElement {
    return categoryRow.run(this);
  }

  makeRow(): HTMLDivElement {
    const {id, iconURI, secondaryColour} = this.toolboxItemDef_ as CategoryJson;
    // Fills the fields of the base class, as its other methods work on these elements.
    this.htmlDiv_ = element('div', {className: 'blocklyTreeRow', id: this.getId(), tabIndex: -1, role: 'treeitem'});
    // Style sheets select the inner row by its whole class attribute.
    this.rowDiv_ = element('div', {className: 'scratchCategoryMenuRow'});
    const item = element('div', {className: `scratchCategoryMenuItem scratchCategoryId-${id}`});
    this.iconDom_ = element('div', {
      className: `blocklyTreeIcon${iconURI ? ' scratchCategoryItemIcon' : ' scratchCategoryItemBubble'}`
    });
    Object.assign(
      (this.iconDom_ as HTMLElement).style,
      iconURI
        ? {backgroundImage: `url(${cssString(iconURI)})`}
        : {backgroundColor: this.colour_, borderColor: secondaryColour}
    );
    this.labelDom_ = element('span', {
      className: 'blocklyTreeLabel scratchCategoryMenuItemLabel',
      textContent: this.name_,
      'data-category': id
    });
    item.append(this.iconDom_, this.labelDom_);
    this.rowDiv_.append(item);
    this.htmlDiv_.append(this.rowDiv_);
    return this.htmlDiv_;
  }

  /**
   * Does all the marking itself, without the base method, which would paint the row in the
   * category's colour.
   */
  override setSelected(selected: boolean): void {
    this.htmlDiv_?.setAttribute('aria-selected', String(selected));
    // Tab stops at the column once, arrows walk through it.
    if (this.htmlDiv_) this.htmlDiv_.tabIndex = selected ? 0 : -1;
    this.htmlDiv_?.querySelector('.scratchCategoryMenuItem')!.classList.toggle('categorySelected', selected);
  }

  /**
   * Blockly would draw a strip of colour along the row here; the circle already shows the colour.
   */
  protected override addColourBorder_(): void {}
  get json(): CategoryJson {
    return this.toolboxItemDef_;
  }
}

/**
 * The column of categories. Choosing one scrolls the palette to it, and scrolling the palette marks the one in view.
 */
export class CategoryToolbox extends Blockly.Toolbox {
  /**
   * The column and the palette together, once `init` has run; `setFlyoutWidth` keeps it so.
   */
  width = COLUMN;
  /** How many categories the palette lists; the column has them all. */
  mostListed = Infinity;
  place: PalettePlace = {isBelow: false, isOver: false};
  isOpen = true;
  /**
   * The id of the requested animation frame, or 0 when no animated scroll is running. It is also
   * read as a flag, so it must go back to 0 at the end.
   */
  private scrolling = 0;

  override init(): void {
    const workspace = this.getWorkspace();
    // Both are registered before `super.init`, which renders the column and with it fills the
    // palette for the first time.
    workspace.registerToolboxCategoryCallback('VARIABLE', dataCategory);
    workspace.registerToolboxCategoryCallback('PROCEDURE', () => published.Procedures.flyoutCategory(workspace));
    super.init();
    this.HtmlDiv!.classList.add('blocklyToolboxDiv');
    this.contentsDiv_!.classList.add('scratchCategoryMenu');
    // A press takes no focus, so that a running project still hears the keys.
    this.HtmlDiv!.addEventListener('mousedown', event => {
      event.preventDefault();
      // Preventing the default also keeps the focus where it is, so a text field has to be left
      // explicitly.
      (document.activeElement as HTMLElement | null)?.blur();
    });
    this.palette.getWorkspace().addChangeListener(event => {
      if (event.type === 'viewport_change') this.markVisible();
    });
    this.width = COLUMN + this.palette.getWidth();
    this.palette.setVisible(true);
  }

  /** Arrows choose a category, and Enter one of its blocks. */
  listenToKeys(enter: () => void, onChoice: () => void): void {
    this.HtmlDiv!.addEventListener('keydown', event => {
      // Undefined for any key but the two arrows.
      const by = {ArrowDown: 1, ArrowUp: -1}[event.key];
      if (!by && event.key !== 'Enter') return;
      event.preventDefault();
      event.stopPropagation();
      if (!by) return enter();
      const {categories} = this;
      // Beyond either end the index finds nothing and the choice stays, though the key has been
      // consumed. With no category chosen, the index is -1, so the down arrow takes the first.
      const chosen = categories[categories.findIndex(({json}) => json.id === this.getSelectedCategoryId()) + by];
      if (!chosen) return;
      onChoice();
      this.setSelectedCategoryById(chosen.json.id);
      chosen.getDiv()!.focus();
    });
  }

  private get palette(): PaletteFlyout {
    return this.getFlyout() as unknown as PaletteFlyout;
  }
  private get categories(): Category[] {
    // Read anew each time, since rendering replaces the items. Separators and other items are left
    // out.
    return this.getToolboxItems().filter(item => item instanceof Category);
  }

  override render(toolbox: Blockly.utils.toolbox.ToolboxInfo): void {
    // Rendering makes new category objects, so the choice is carried over by id. The old object is
    // let go first, or `mark` would try to unmark a row that is gone.
    const selected = this.getSelectedCategoryId();
    this.selectedItem_ = null;
    this.contentsDiv_!.ariaLabel = Blockly.Msg.OUTLINE_CATEGORIES;
    super.render(toolbox);
    const {categories} = this;
    // Comes before the refill, which reads the chosen category to know what to keep in view. If
    // that category no longer exists, the first one is marked below.
    this.mark(categories.find(({json}) => json.id === selected));
    this.refreshSelection();
    if (!this.selectedItem_) this.mark(categories[0]);
  }

  /** Fills the palette anew. What the user sees of a category stays in view, whatever comes or goes above it. */
  override refreshSelection(): void {
    const id = this.getSelectedCategoryId() ?? '';
    const isThere = this.getCategoryPositionById(id) !== null;
    // Measured before `show`, which moves the starts. During an animated scroll the mark is
    // already on the goal, so the distance to it says nothing about what the user was looking at.
    const offset = this.scrolling ? 0 : this.getCategoryScrollOffset();
    this.palette.show(
      this.categories.slice(0, this.mostListed).flatMap(category => {
        const {id, custom, contents, showStatusButton} = category.json;
        const label = {kind: 'label', text: category.getName(), id, showStatusButton, isStart: true};
        return [
          label,
          ...categoryContents.run(category.json, contents ?? []),
          custom ? {...END_OF_CATEGORY, custom} : END_OF_CATEGORY
        ];
      }) as any
    );
    const start = this.getCategoryPositionById(id);
    if (!isThere || start === null) return;
    // If the category started at 400 and the palette stood at 450, the offset is 50; should it now
    // start at 600, the palette goes to 650. Where the category has become shorter than the
    // offset, it goes to its start. This also ends an animated scroll.
    this.setFlyoutScrollPosition(start + (offset < this.getCategoryLengthById(id)! ? offset : 0));
  }

  protected override onClick_(event: PointerEvent): void {
    const row = (event.target as Element).closest('.blocklyTreeRow');
    const category = this.categories.find(item => item.getDiv() === row);
    this.getWorkspace().hideChaff(true);
    // Only the main button chooses. The press goes through the named point, so that others can
    // react to it in another way.
    if (category && !event.button) categoryPress.run(this, category.json.id);
    // Blockly ignores other pointers until the current one is released, so without this the next
    // gesture could be lost.
    Blockly.Touch.clearTouchIdentifier();
  }

  override setSelectedItem(item: Blockly.IToolboxItem | null): void {
    // Null is ignored: a category stays marked even when Blockly wants to clear the choice.
    if (item instanceof Category) this.setSelectedCategoryById(item.json.id);
  }
  /**
   * Blockly closes its palette when a block is taken out or the focus leaves, and clears the mark.
   * This palette is a lasting part of the editor, so these calls do nothing.
   */
  override clearSelection(): void {}
  override autoHide(): void {}
  override onTreeBlur(): void {}
  override handleToolboxItemResize(): void {}
  protected override updateFlyout_(): void {}

  /**
   * Moves the mark without scrolling the palette. At most one row is marked, so the former one is
   * unmarked first. The column itself scrolls only if the row is not fully in view.
   */
  private mark(category: Category | undefined): void {
    if (!category || category === (this.selectedItem_ as unknown)) return;
    this.selectedItem_?.setSelected(false);
    this.selectedItem_ = category as any;
    category.setSelected(true);
    category.getDiv()!.scrollIntoView({block: 'nearest'});
  }

  private markVisible(): void {
    // Otherwise the mark would run through every category that an animated scroll passes.
    if (this.scrolling) return;
    // Scrolling down makes `scrollY` negative, and the starts are in unscaled units: -300 at a
    // scale of 0.75 gives 400, plus 1. The extra unit makes up for rounding, so a category
    // scrolled exactly to the top counts as reached.
    const top = -this.palette.getWorkspace().scrollY / this.palette.getFlyoutScale() + 1;
    const id = this.palette.starts.findLast(({y}) => y <= top)?.id;
    this.mark(this.categories.find(({json}) => json.id === id));
  }

  setPalette(place: Partial<PalettePlace>, isOpen = this.isOpen): void {
    const {isBelow, isOver} = {...this.place, ...place};
    const hasMoved = isBelow !== this.place.isBelow || isOver !== this.place.isOver;
    this.place = {isBelow, isOver};
    // A palette that does not lie over the code cannot be closed, whatever was asked for.
    this.isOpen = isOpen || !isOver;
    const {classList} = this.getWorkspace().getInjectionDiv();
    classList.toggle('blocklyPaletteOver', isOver);
    classList.toggle('blocklyPaletteBelow', isBelow);
    classList.toggle('blocklyPaletteClosed', !this.isOpen);
    // A new place changes the layout, so everything is measured again, after the classes are set.
    // Opening or closing only changes where a drop deletes.
    if (hasMoved) Blockly.common.svgResize(this.getWorkspace());
    else this.getWorkspace().recordDragTargets();
  }

  override position(): void {
    const {isBelow} = this.place;
    // It is first asked before it is made.
    if (this.HtmlDiv) this.HtmlDiv.style.width = isBelow ? `${this.palette.getWidth()}px` : '';
    super.position();
    if (!this.HtmlDiv || !isBelow) return;
    // The base method gives the column its full height. Below it there must be room for the
    // palette, so the column shrinks to its rows, is measured, and only then is the palette
    // placed.
    this.HtmlDiv.style.height = 'auto';
    this.height_ = this.HtmlDiv.offsetHeight;
    this.palette.position();
  }

  /** Where a drop deletes. Below categories that lie over the code there is more of it. */
  override getClientRect(): Blockly.utils.Rect | null {
    const rect = super.getClientRect();
    const {isBelow, isOver} = this.place;
    // Blockly's area for a toolbox at the side reaches far beyond its lower end; here it ends with
    // the rows.
    if (rect && isBelow && isOver) rect.bottom = this.HtmlDiv!.getBoundingClientRect().bottom;
    return rect;
  }

  setFlyoutWidth(width: number): void {
    // NaN and infinite widths are ignored, as they would spoil the sum and the layout.
    if (!Number.isFinite(width)) return;
    this.width = COLUMN + width;
    this.palette.setWidth(width);
  }

  getSelectedCategoryId(): string | null {
    return (this.selectedItem_ as unknown as Category | null)?.json.id ?? null;
  }

  setSelectedCategoryById(id: string): void {
    const position = this.getCategoryPositionById(id);
    if (position === null) return;
    this.setFlyoutScrollPosition(position);
    // Marked after scrolling, because a short category at the end may not reach the top, and the
    // scroll would then have marked the one before it.
    this.mark(this.categories.find(({json}) => json.id === id));
  }

  getCategoryPositionById(id: string): number | null {
    const start = this.palette.starts.find(one => one.id === id);
    // Starts are in the palette's own units and scroll positions in pixels: a start of 400 at a
    // scale of 0.75 lies at 300. Null means that the palette does not list the category.
    return start ? start.y * this.palette.getFlyoutScale() : null;
  }

  getCategoryLengthById(id: string): number | null {
    const {starts} = this.palette;
    const index = starts.findIndex(start => start.id === id);
    // A category ends where the next one starts, and the last one at the end of the contents.
    const end = starts[index + 1]?.y ?? this.palette.getWorkspace().getMetricsManager().getContentMetrics(true).height;
    return index < 0 ? null : (end - starts[index].y) * this.palette.getFlyoutScale();
  }

  getCategoryScrollOffset(): number {
    const position = this.getCategoryPositionById(this.getSelectedCategoryId() ?? '') ?? 0;
    // Negative when the marked category starts below the upper edge: scrolled to 500 with a start
    // of 540, it gives -40.
    return -this.palette.getWorkspace().scrollY - position;
  }

  setFlyoutScrollPosition(position: number): void {
    cancelAnimationFrame(this.scrolling);
    // Set to 0 before `markVisible`, which does nothing while a scroll is running.
    this.scrolling = 0;
    this.palette.scrollTo(position);
    this.markVisible();
  }

  /** Scrolls there so that the eye can follow: as fast with few frames a second as with many. */
  scrollToCategoryById(id: string): void {
    const end = this.getCategoryPositionById(id);
    if (end === null) return;
    this.mark(this.categories.find(({json}) => json.id === id));
    cancelAnimationFrame(this.scrolling);
    let last: number | undefined;
    const step = (time: number): void => {
      const before = -this.palette.getWorkspace().scrollY;
      const rest = end - before;
      // The first frame has no predecessor and counts as one of usual length.
      const passed = last === undefined ? FRAME : time - last;
      last = time;
      // Each 60th of a second leaves 70 percent of the way: from 100 pixels, 70 remain and then
      // 49, and a single frame of twice the length also leaves 49. The sign of `rest` makes it
      // work in both directions.
      this.palette.scrollTo(Math.abs(rest) < 2 ? end : end - rest * 0.7 ** (passed / FRAME));
      // The palette may be unable to reach the goal near its end. Without this test the animation
      // would then request frames forever.
      const moved = -this.palette.getWorkspace().scrollY !== before;
      this.scrolling = moved && Math.abs(rest) >= 2 ? requestAnimationFrame(step) : 0;
    };
    this.scrolling = requestAnimationFrame(step);
  }

  override dispose(): void {
    // A frame still waiting would otherwise scroll a palette that no longer exists.
    cancelAnimationFrame(this.scrolling);
    super.dispose();
  }
}

// The last argument allows replacing an existing entry, which the second call needs, because
// Blockly registers a `category` item of its own.
Blockly.registry.register('toolbox', 'scratch', CategoryToolbox as any, true);
Blockly.registry.register('toolboxItem', 'category', Category as any, true);
