/*
 * Draws titled rectangles in the code area that carry scripts along and can fold them away. Which
 * scripts belong to a frame depends on its state: an open one asks for positions, a collapsed one
 * goes by its stored ids, and one being dragged keeps the list gathered at the start. `edit`
 * applies new contents through `change` and reports them as an event, while `change` alone reports
 * nothing. The functions at the end create frames and turn them into XML and back.
 */
import * as Blockly from 'blockly/core';
import {joinIds, splitIds} from '../../common/id-list';
import {svg} from './fields/panel';
import {published} from './published';
import {mirrored} from './place';
import {fire} from './record-events';
import type {FrameContents, FrameRecord} from './script-edits';
import {SurfaceItem, onPress, setAttributes} from './surface-item';
import {setShown} from './view';

const {Rect} = Blockly.utils;
const BAR = 40;
const HANDLE = 14;
const MIN_WIDTH = 100;
const MIN_HEIGHT = 54;
const DEFAULT_WIDTH = 320;
const DEFAULT_HEIGHT = 200;
/** Frames lie below the blocks. */
const LAYER = 10;

/** A titled rectangle around scripts. It takes them along when it moves and hides them while it is collapsed. */
export class Frame extends SurfaceItem {
  private readonly box = svg('rect', {class: 'blocklyFrameBox', rx: 8});
  private readonly bar = svg('rect', {class: 'blocklyFrameBar', rx: 8, height: BAR});
  private readonly fold = svg('path', {class: 'blocklyFrameFold', d: 'M-6,-3 h12 l-6,7 z'});
  private readonly label = svg('text', {class: 'blocklyFrameTitle', y: BAR / 2, 'dominant-baseline': 'central'});
  private readonly handle = svg('path', {class: 'blocklyFrameResize'});
  /**
   * Filled by `startDrag` and emptied by `endDrag`: each script with its offset from the frame and
   * the place it came from.
   */
  private dragged: Array<{block: Blockly.BlockSvg; dx: number; dy: number; from: Blockly.utils.Coordinate}> = [];

  constructor(
    workspace: Blockly.WorkspaceSvg,
    id: string,
    private title: string,
    place: {x: number; y: number},
    protected width: number,
    protected height: number,
    private collapsed: boolean,
    private blockIds: string[]
  ) {
    super(workspace, id, 'blocklyFrame', place.x, place.y);
    // Later elements are painted over earlier ones, so the box has to come first and the title
    // after the bar.
    this.root.append(this.box, this.bar, this.fold, this.label, this.handle);
    this.dragBy(this.bar);
    this.dragBy(this.label);
    onPress(this.fold, workspace, () => this.setCollapsed(!this.collapsed));
    this.label.addEventListener('dblclick', () => this.askTitle());
    this.bar.addEventListener('dblclick', () => this.askTitle());
    this.resizeBy(this.handle, {width: MIN_WIDTH, height: MIN_HEIGHT});
    workspace.getLayerManager()!.append(this as any, LAYER);
    // The first frame makes their layer, which lies at the origin until the view moves.
    (this.root.parentNode as Element).setAttribute('transform', workspace.getCanvas().getAttribute('transform') ?? '');
    workspace.frames_.set(id, this);
    this.layOut();
    // Comes last, as it needs the ids and the collapsed state. Ids that have no block yet are
    // passed over; `hides` still answers for them.
    if (collapsed) this.hideMembers(true);
  }

  getTitle(): string {
    return this.title;
  }
  getXY(): Blockly.utils.Coordinate {
    return this.getRelativeToSurfaceXY();
  }
  isCollapsed(): boolean {
    return this.collapsed;
  }

  /** The scripts inside: while the frame is open those that begin within it, else those that it hides. */
  getMembers(): Blockly.BlockSvg[] {
    // On its way the frame lies over scripts that are not its own.
    if (this.dragStart) return this.dragged.map(({block}) => block);
    // Ids whose block no longer exists drop out.
    if (this.collapsed) return this.blockIds.flatMap(id => this.workspace.getBlockById(id) ?? []);
    // Only the point where a script begins counts. In a frame at 0,0 of 320 by 200, a script at
    // 300,190 is a member although it sticks out, and one at 330,50 is not.
    const box = this.getBoundingRectangle();
    return this.workspace.getTopBlocks(true).filter(block => {
      const {x, y} = block.getRelativeToSurfaceXY();
      return box.contains(x, y);
    });
  }

  hides(blockId: string): boolean {
    return this.collapsed && this.blockIds.includes(blockId);
  }

  /**
   * Members left out keep their value; width and height count only together. Fires no
   * `frame_change`, so it also suits edits that were reported elsewhere.
   */
  change({title, width, height, collapsed, blockIds}: FrameContents): void {
    if (title !== undefined) this.title = title;
    if (width !== undefined && height !== undefined) {
      this.width = width;
      this.height = height;
    }
    // Hidden scripts are shown while the old ids and state still hold, because `getMembers` reads
    // both. Only then do the new ones take their place, and what they name is hidden. With ids
    // replaced first, scripts missing from the new list would stay hidden for good.
    const isFolding = collapsed ?? this.collapsed;
    // The ids of an open frame name none of those that it has hidden.
    if (this.collapsed) this.hideMembers(false);
    if (blockIds) this.blockIds = blockIds;
    this.collapsed = isFolding;
    if (isFolding) this.hideMembers(true);
    this.layOut();
  }

  setCollapsed(collapsed: boolean): void {
    // Scripts not drawn yet have no block and would be missing from the ids gathered next. On
    // opening, the list becomes empty, after `change` has used the old one to show the scripts.
    this.drawMembers();
    this.edit({collapsed, blockIds: collapsed ? this.getMembers().map(({id}) => id) : []});
  }

  askTitle(): void {
    const {RENAME_FRAME} = Blockly.Msg;
    published.prompt(
      RENAME_FRAME,
      this.title,
      (title: string | null) => {
        // Null leaves the title as it is; an empty text is taken as a title.
        if (title !== null) this.edit({title});
      },
      RENAME_FRAME
    );
  }

  edit(contents: FrameContents): void {
    // Read before the change, and only for the members given: {collapsed: true, blockIds: ['a']}
    // on an open frame without ids gives {collapsed: false, blockIds: []}. The names in
    // `FrameContents` therefore have to match the fields of this class; the cast merely satisfies
    // the types.
    const old = Object.fromEntries(
      (Object.keys(contents) as Array<keyof FrameContents>).map(key => [key, this[key as 'title']])
    );
    this.change(contents);
    fire('frame_change', this.workspace, {frameId: this.id, oldContents_: old, newContents_: contents});
  }

  private hideMembers(hidden: boolean): void {
    for (const block of this.getMembers()) hideByFrame(block, hidden);
  }

  /** Scripts that wait to be drawn belong to the frame, too. */
  private drawMembers(): void {
    // A collapsed frame's box is just its bar, so its waiting scripts are found by id instead.
    // Their places are mirrored before they are compared with the box.
    const box = this.getBoundingRectangle();
    const waiting = [...this.workspace.getDeferredScripts()].filter(([id, script]) => {
      const {x, y} = mirrored(this.workspace, script);
      return this.collapsed ? this.blockIds.includes(id) : box.contains(x, y);
    });
    if (waiting.length) this.workspace.materializeScript(...waiting.map(([id]) => id));
  }

  override startDrag(): this {
    // Waiting scripts are drawn first so that they come along. The members have to be gathered
    // before `dragStart` is set, since from then on `getMembers` answers from this very list.
    this.drawMembers();
    this.dragged = this.getMembers().map(block => {
      const from = block.getRelativeToSurfaceXY();
      return {block, from, dx: from.x - this.x, dy: from.y - this.y};
    });
    // All of it stays on the pointer beside the code area too.
    const layers = this.workspace.getLayerManager()!;
    layers.moveToDragLayer(this as any);
    // Scripts of a collapsed frame are out of sight and can stay in their layer.
    if (!this.collapsed) for (const {block} of this.dragged) layers.moveToDragLayer(block, false);
    return super.startDrag();
  }

  override drag(to: Blockly.utils.Coordinate): void {
    super.drag(to);
    // Offsets from the start keep each script in step, with no error adding up. A script at
    // 130,150 in a frame at 100,100 has 30,50, so moving the frame to 200,100 puts it at 230,150.
    for (const {block, dx, dy} of this.dragged)
      block.moveDuringDrag(new Blockly.utils.Coordinate(to.x + dx, to.y + dy));
  }

  override revertDrag(): void {
    super.revertDrag();
    for (const {block, from} of this.dragged) block.moveDuringDrag(from);
  }

  override endDrag(): void {
    super.endDrag();
    const layers = this.workspace.getLayerManager()!;
    if (!this.disposed) layers.moveOffDragLayer(this as any, LAYER);
    for (const {block, from} of this.dragged) {
      // A script may have been deleted during the drag.
      if (block.isDeadOrDying()) continue;
      if (!this.collapsed) layers.moveOffDragLayer(block, Blockly.layers.BLOCK, false);
      // Moves during the drag fire no events. The script is therefore put back unheard and moved
      // once more with events on, which reports the whole way as one step: from 130,150 to 230,150
      // it goes by -100 silently, then by 100.
      const to = block.getRelativeToSurfaceXY();
      Blockly.Events.disable();
      block.moveBy(from.x - to.x, from.y - to.y);
      Blockly.Events.enable();
      block.moveBy(to.x - from.x, to.y - from.y);
    }
    this.dragged = [];
  }

  protected reportMove(from: {x: number; y: number}): void {
    // Both places are mirrored, as in `record`, so that events and records speak of the same
    // coordinates.
    fire('frame_move', this.workspace, {
      frameId: this.id,
      oldCoordinate_: mirrored(this.workspace, from),
      newCoordinate_: mirrored(this.workspace, this.getXY())
    });
  }

  record(): FrameRecord {
    const {x, y} = mirrored(this.workspace, this.getXY());
    // Width and height are the stored values, even where `layOut` draws the frame larger.
    // `blockIds` is the frame's own array, so a caller must not alter it.
    return {
      frameId: this.id,
      title: this.title,
      xy: {x, y},
      width: this.width,
      height: this.height,
      collapsed: this.collapsed,
      blockIds: this.blockIds
    };
  }

  /**
   * The constructor reports nothing; whoever adds a frame that others should hear of calls this.
   */
  fireCreated(): void {
    fire('frame_create', this.workspace, this.record());
  }

  /** Removes the frame alone; its scripts stay. */
  dispose(): void {
    if (this.disposed) return;
    // The scripts are shown while the ids still apply, otherwise nothing would bring them back.
    // The event then carries the full record, including the collapsed state. A second call does
    // nothing.
    if (this.collapsed) this.hideMembers(false);
    this.disposed = true;
    fire('frame_delete', this.workspace, this.record());
    this.root.remove();
    this.workspace.frames_.delete(this.id);
    this.workspace.resizeContents();
  }

  /** The place that the frame takes now, or the one that it takes when it is open. */
  getBoundingRectangle(open = !this.collapsed): Blockly.utils.Rect {
    // From right to left, x is the right edge: 500 with a width of 320 covers 180 to 500. Pass
    // true to get the full height of a collapsed frame, for example to keep the room free that it
    // needs when it opens.
    const [left, right] = this.workspace.RTL ? [this.x - this.width, this.x] : [this.x, this.x + this.width];
    return new Rect(this.y, this.y + (open ? this.height : BAR), left, right);
  }

  showContextMenu(event: Event): void {
    this.workspace.showFrameMenu(this, event);
  }

  protected layOut(): void {
    const {RTL} = this.workspace;
    // The minimum applies to the drawing alone; the stored size stays as it was given.
    const width = Math.max(MIN_WIDTH, this.width);
    const height = this.collapsed ? BAR : Math.max(MIN_HEIGHT, this.height);
    const left = RTL ? -width : 0;
    setAttributes(this.root, {transform: `translate(${this.x},${this.y})`});
    setAttributes(this.box, {x: left, width, height});
    setAttributes(this.bar, {x: left, width});
    // The triangle points down while the frame is open. Collapsed, it turns towards the title:
    // right in left-to-right, left in right-to-left.
    setAttributes(this.fold, {
      transform: `translate(${RTL ? -20 : 20},${BAR / 2}) rotate(${this.collapsed ? (RTL ? 90 : -90) : 0})`
    });
    setAttributes(this.label, {x: RTL ? -36 : 36, direction: RTL ? 'rtl' : 'ltr'});
    // A triangle in the lower corner where the frame ends. At 320 by 200 it runs from 306,196 to
    // 316,196 and up to 316,186; from right to left it is the mirror image.
    setAttributes(this.handle, {
      d: RTL
        ? `M${left + HANDLE},${height - 4} h${4 - HANDLE} v${4 - HANDLE} z`
        : `M${width - HANDLE},${height - 4} h${HANDLE - 4} v${4 - HANDLE} z`
    });
    this.label.textContent = this.title;
    this.handle.style.display = this.collapsed ? 'none' : '';
    this.workspace.resizeContents();
  }
}

/** Takes a script out of sight with its comments, and out of reach: nothing can join what nobody sees. */
export function hideByFrame(script: Blockly.BlockSvg, hidden: boolean): void {
  script.hiddenByFrame = hidden;
  setShown(script, !hidden);
  // Without tracking, the connections are not found when a dragged block looks for a neighbour.
  script.setConnectionTracking(!hidden);
  for (const {comment} of script.getDescendants(false)) comment?.followFrame();
}

export function addFrame(
  workspace: Blockly.WorkspaceSvg,
  id: string | null,
  title: string,
  place: {x: number; y: number},
  width = DEFAULT_WIDTH,
  height = DEFAULT_HEIGHT,
  collapsed = false,
  blockIds: string[] = []
): Frame {
  // An id that is missing or taken is replaced by a new one, so a second copy of a frame does not
  // push the first out of `frames_`.
  const free = id && !workspace.frames_.has(id) ? id : Blockly.utils.idGenerator.genUid();
  return new Frame(workspace, free, title, place, width, height, collapsed, blockIds);
}

export function writeFrame(frame: Frame): Element {
  const element = Blockly.utils.xml.createElement('frame');
  const {xy, width, height, collapsed, blockIds} = frame.record();
  setAttributes(element, {id: frame.id, ...xy, w: width, h: height, collapsed: String(collapsed)});
  // Only a collapsed frame needs its ids written; an open one finds its scripts by their place.
  if (collapsed && blockIds.length) element.setAttribute('blocks', joinIds(blockIds));
  element.textContent = frame.getTitle();
  return element;
}

export function loadFrame(element: Element, workspace: Blockly.WorkspaceSvg): Frame {
  // A missing or unreadable number becomes 0. For the place that means the origin; for the size, 0
  // is passed on as undefined, so `addFrame` uses 320 by 200.
  const number = (name: string): number => Number(element.getAttribute(name)) || 0;
  return addFrame(
    workspace,
    element.getAttribute('id'),
    element.textContent ?? '',
    mirrored(workspace, {x: number('x'), y: number('y')}),
    number('w') || undefined,
    number('h') || undefined,
    element.getAttribute('collapsed') === 'true',
    splitIds(element.getAttribute('blocks') ?? '')
  );
}
