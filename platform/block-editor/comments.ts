/*
 * Draws comments on the workspace, loose or tied to a block, and reports what happens to them as
 * events. The setters go through edit, which applies a change, lays the comment out again and
 * fires an event with old and new values; change does the same silently. Positions are kept twice:
 * where the comment is now, and the last place that was reported, from which the next move event
 * starts. A tied comment also keeps its offset from the block and follows it. addComment and
 * loadComment build comments without a creation event, which the caller fires if it is needed.
 */
import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {svg} from './fields/panel';
import {mirrored} from './place';
import {fire} from './record-events';
import type {CommentContents, CommentRecord} from './script-edits';
import {SurfaceItem, onPress, setAttributes} from './surface-item';

const {Coordinate, Rect} = Blockly.utils;
const BAR = 32;
const ICON = 16;
const MIN_WIDTH = 100;
/**
 * The bar and 20 more for the text, 52 in all.
 */
const MIN_HEIGHT = BAR + 20;
const HANDLE = 12;
/** Distance of a new comment from its block. */
const GAP = 40;
const DEFAULT_SIZE = 200;
/** A pause in typing after which the text is reported; leaving the comment reports it at once. */
const TYPING_PAUSE = 400;

/** A comment has been put onto its workspace, and still has to be reported if it is new. */
export const commentShown = new NamedPoint((_comment: BlockComment): void => {});

/** A note on the workspace, alone or tied to a block with a line. */
export class BlockComment extends SurfaceItem {
  /**
   * Stored apart from the block, so that events can name it without asking the block.
   */
  readonly blockId: string | null;
  private readonly line = svg('line', {class: 'blocklyCommentLine'});
  private readonly box = svg('rect', {class: 'scratchCommentRect', rx: 4});
  private readonly bar = svg('rect', {class: 'scratchCommentTopBar', height: BAR, rx: 4});
  private readonly fold = svg('image', {
    class: 'scratchCommentMinimize',
    width: ICON,
    height: ICON,
    y: (BAR - ICON) / 2
  });
  private readonly erase = svg('image', {
    class: 'scratchCommentDelete',
    width: ICON,
    height: ICON,
    y: (BAR - ICON) / 2
  });
  private readonly preview = svg('text', {class: 'scratchCommentPreview', y: BAR / 2, 'dominant-baseline': 'central'});
  readonly body = svg('foreignObject', {class: 'scratchCommentBody', y: BAR});
  private readonly area = document.createElement('textarea');
  /** Room in the bar for something of the page. */
  readonly tools = svg('foreignObject', {class: 'scratchCommentTools', height: BAR});
  private readonly handle = svg('path', {class: 'scratchCommentResize'});
  /**
   * The running timer, or 0 when no typed text waits to be reported.
   */
  private typing = 0;
  /**
   * From the block's origin to the comment's; place renews it and followBlock applies it.
   */
  private offset = new Coordinate(0, 0);
  /**
   * True while a check for the end of the block's movement is waiting, so that no second one is
   * started.
   */
  private follows = false;
  /** The place that everybody knows. */
  private reported: Blockly.utils.Coordinate;

  /**
   * Reports nothing itself. The order matters: the comment is registered and placed, its place
   * counts as known, and just then do the listeners of commentShown see it.
   */
  constructor(
    workspace: Blockly.WorkspaceSvg,
    id: string,
    readonly block: Blockly.BlockSvg | null,
    private text: string,
    place: {x: number; y: number},
    protected width: number,
    protected height: number,
    private minimized: boolean
  ) {
    super(workspace, id, 'blocklyComment', place.x, place.y);
    this.blockId = block?.id ?? null;
    const media = workspace.options.pathToMedia;
    this.fold.setAttribute('href', `${media}foldout-icon.svg`);
    this.erase.setAttribute('href', `${media}delete-icon.svg`);
    this.area.className = 'scratchCommentText scratchCommentTextarea';
    this.area.value = text;
    this.area.placeholder = Blockly.Msg.WORKSPACE_COMMENT_DEFAULT_TEXT;
    this.area.dir = workspace.RTL ? 'rtl' : 'ltr';
    this.body.append(this.area);
    this.root.append(
      ...(block ? [this.line] : []),
      this.box,
      this.bar,
      this.fold,
      this.preview,
      this.erase,
      this.body,
      this.tools,
      this.handle
    );
    this.listen();
    if (block) {
      block.comment = this;
      workspace.hasBlockComments_ = true;
    }
    workspace.getBubbleCanvas().append(this.root);
    workspace.addTopComment(this as any);
    // The offset can be worked out at this point, because the field for the block is set once the
    // base constructor has returned.
    this.place(place.x, place.y);
    this.reported = this.getRelativeToSurfaceXY();
    commentShown.run(this);
    this.followFrame();
  }

  /** A folded frame hides the comments of its scripts, too. */
  followFrame(): void {
    // A loose comment has no block and is always shown.
    this.root.style.display = this.block?.getRootBlock().hiddenByFrame ? 'none' : '';
  }

  getText(): string {
    // While typed text waits for its report, this is still the earlier text and not what the
    // textarea shows.
    return this.text;
  }
  isMinimized(): boolean {
    return this.minimized;
  }
  getSize(): {width: number; height: number} {
    return {width: this.width, height: this.height};
  }
  setText(text: string): void {
    this.edit({text});
  }
  setSize(width: number, height: number): void {
    this.edit({width, height});
  }
  setMinimized(minimized: boolean): void {
    this.edit({minimized});
  }

  /** Changes the comment without reporting it. */
  change({text, width, height, minimized}: CommentContents): void {
    if (text !== undefined) this.area.value = this.text = text;
    // Width and height count just as a pair; one without the other is ignored.
    if (width !== undefined && height !== undefined) {
      this.width = width;
      this.height = height;
    }
    if (minimized !== undefined) this.minimized = minimized;
    this.layOut();
  }

  edit(contents: CommentContents): void {
    const keys = Object.keys(contents) as Array<keyof CommentContents>;
    // The old values must be read before the change overwrites them, and just for the keys that
    // are given, so that an event names nothing else.
    const old: CommentContents = Object.fromEntries(keys.map(key => [key, this[key as 'minimized']]));
    // Setting what is already there fires no event.
    if (keys.every(key => old[key] === contents[key])) return;
    this.change(contents);
    fire('comment_change', this.workspace, {
      commentId: this.id,
      blockId: this.blockId,
      oldContents_: old,
      newContents_: contents
    });
  }

  /** Goes with its block. The place is reported when the block has come to rest. */
  followBlock(origin: Blockly.utils.Coordinate): void {
    // With an offset of (240, 0) a block at (100, 50) puts its comment at (340, 50). The offset
    // itself does not change here.
    const {x, y} = Coordinate.sum(origin, this.offset);
    // Compared before the new place is stored, or no movement would ever be noticed.
    if (!this.follows && (x !== this.x || y !== this.y)) this.reportWhenSettled();
    this.x = x;
    this.y = y;
    this.layOut();
  }

  /** Shows the comment at a place that everybody knows, wherever its block has taken it. */
  showAt({x, y}: {x: number; y: number}): void {
    this.place(x, y);
    // Counts as reported, so that the next move event starts from here.
    this.reported = this.getRelativeToSurfaceXY();
  }

  /**
   * Looks once per frame until the block is no longer dragged, then reports one move from the last
   * known place to the final one. A long drag so ends in a single event, and one that returns to
   * its start gives none.
   */
  private reportWhenSettled(): void {
    this.follows = true;
    requestAnimationFrame(() => {
      // The comment may have been deleted while the frame was awaited.
      if (this.disposed) return;
      if (this.block?.isDragging()) return this.reportWhenSettled();
      this.follows = false;
      const from = this.reported;
      // Undoing the block's move brings the comment back as well.
      if (from.x !== this.x || from.y !== this.y) this.reportMove(from, false);
    });
  }

  protected override place(x: number, y: number): void {
    // Without a new offset the next movement of the block would pull the comment back to its old
    // place beside it.
    if (this.block) this.offset = Coordinate.difference(new Coordinate(x, y), this.block.getRelativeToSurfaceXY());
    super.place(x, y);
  }

  protected reportMove(from: {x: number; y: number}, recordUndo?: boolean): void {
    // The event holds mirrored coordinates, while the reported place stays in those of the
    // workspace, as it is compared with x and y.
    const to = this.getRelativeToSurfaceXY();
    fire(
      'comment_move',
      this.workspace,
      {
        commentId: this.id,
        blockId: this.blockId,
        oldCoordinate_: mirrored(this.workspace, from),
        newCoordinate_: mirrored(this.workspace, to)
      },
      recordUndo
    );
    this.reported = to;
  }

  /** What an event needs to make the comment anew. */
  record(): CommentRecord {
    const {x, y} = mirrored(this.workspace, this.getRelativeToSurfaceXY());
    return {
      commentId: this.id,
      blockId: this.blockId,
      text: this.text,
      xy: {x, y},
      width: this.width,
      height: this.height,
      minimized: this.minimized
    };
  }

  focusText(): void {
    this.area.focus({preventScroll: true});
  }
  fireCreated(): void {
    fire('comment_create', this.workspace, this.record());
  }

  dispose(): void {
    if (this.disposed) return;
    // Must come before the deletion: text typed in the last moments gets its own change event, and
    // the record in the deletion event then holds it.
    this.reportTyping();
    this.disposed = true;
    fire('comment_delete', this.workspace, this.record());
    // The block may have another comment by now, which must stay.
    if (this.block?.comment === this) this.block.comment = null;
    this.root.remove();
    this.workspace.removeTopComment(this as any);
  }

  override endDrag(): void {
    super.endDrag();
    // Moves the comment to the end of its parent, so that it is drawn above the others.
    this.root.parentNode?.append(this.root);
  }

  getBoundingRectangle(): Blockly.utils.Rect {
    const bottom = this.y + (this.minimized ? BAR : this.height);
    // In a right-to-left workspace x is the right edge. A comment 200 wide at x 300 covers 300 to
    // 500 from left to right, and 100 to 300 from right to left.
    const [left, right] = this.workspace.RTL ? [this.x - this.width, this.x] : [this.x, this.x + this.width];
    return new Rect(this.y, bottom, left, right);
  }

  showContextMenu(event: Event): void {
    this.workspace.showCommentMenu(this, event);
  }

  /**
   * Draws everything relative to the comment's origin, its top left corner or, from right to left,
   * its top right one. Sizes below the minimum are raised for drawing alone; the stored ones stay
   * as they are.
   */
  protected layOut(): void {
    const {RTL} = this.workspace;
    const width = Math.max(this.width, MIN_WIDTH);
    const height = Math.max(this.height, MIN_HEIGHT);
    const left = RTL ? -width : 0;
    // At a width of 200 the icons start at 8 and 176; from right to left they start at -24 and
    // -192.
    const [start, end] = RTL ? [-8 - ICON, left + 8] : [8, width - 8 - ICON];
    setAttributes(this.root, {transform: `translate(${this.x},${this.y})`});
    setAttributes(this.box, {x: left, width, height: this.minimized ? BAR : height});
    setAttributes(this.bar, {x: left, width});
    setAttributes(this.fold, {
      x: start,
      transform: this.minimized ? `rotate(${RTL ? 90 : -90} ${start + ICON / 2} ${BAR / 2})` : ''
    });
    setAttributes(this.erase, {x: end});
    setAttributes(this.preview, {x: RTL ? -32 : 32, direction: RTL ? 'rtl' : 'ltr'});
    setAttributes(this.tools, {x: left + 32, width: width - 64});
    setAttributes(this.body, {x: left, width, height: height - BAR});
    setAttributes(this.handle, {
      d: RTL
        ? `M${left + HANDLE},${height - 3} h${3 - HANDLE} v${3 - HANDLE} z`
        : `M${width - HANDLE},${height - 3} h${HANDLE - 3} v${3 - HANDLE} z`
    });
    // At a width of 200 the length passed on is 136 / 7, about 19.4.
    this.preview.textContent = this.minimized ? shorten(this.text, (width - 64) / 7) : '';
    this.body.style.display = this.tools.style.display = this.handle.style.display = this.minimized ? 'none' : '';
    if (!this.block) return;
    const anchor = this.block.getRelativeToSurfaceXY();
    const side = (this.block.childlessWidth || this.block.width) * (RTL ? -1 : 1);
    // The line belongs to the comment's own group, so the block's edge is converted by subtracting
    // the comment's place. It ends at the middle of the bar's height.
    setAttributes(this.line, {x1: anchor.x + side - this.x, y1: anchor.y + 24 - this.y, x2: 0, y2: BAR / 2});
  }

  private listen(): void {
    this.dragBy(this.root);
    onPress(this.fold, this.workspace, () => this.setMinimized(!this.minimized));
    onPress(this.erase, this.workspace, () => this.dispose());
    // Presses, wheel turns and keys in the text stay with the textarea; otherwise they would
    // bubble on to the handlers of the comment, the workspace and the page.
    this.area.addEventListener('pointerdown', event => event.stopPropagation());
    this.area.addEventListener('wheel', event => event.stopPropagation(), {passive: true});
    this.area.addEventListener('keydown', event => {
      event.stopPropagation();
      // Leaving the textarea after typing raises its change event, which reports the text at once.
      if (event.key === 'Escape') this.area.blur();
    });
    this.area.addEventListener('input', () => {
      // Each input starts the pause anew, so the text is reported 400 milliseconds after the last
      // one.
      clearTimeout(this.typing);
      this.typing = window.setTimeout(() => this.reportTyping(), TYPING_PAUSE);
    });
    this.area.addEventListener('change', () => this.reportTyping());
    this.resizeBy(this.handle, {width: MIN_WIDTH, height: MIN_HEIGHT});
  }

  /** Tells at once what was typed last. Else nothing: the field has other line ends than some files. */
  reportTyping(): void {
    if (!this.typing) return;
    clearTimeout(this.typing);
    this.typing = 0;
    // The text is compared with the last reported one in edit, so typing something and taking it
    // back fires nothing.
    this.edit({text: this.area.value});
  }
}

function shorten(text: string, length: number): string {
  const line = text.split('\n')[0];
  // A length of 19.4 lets 19 characters stand; a longer line is cut to 18 and an ellipsis. At
  // least one character remains however small the length is. Further lines are left out without a
  // sign.
  return line.length > length ? `${line.slice(0, Math.max(1, length - 1))}…` : line;
}

/** Adds a comment without reporting it; one for a block goes to the right of it unless a place is given. */
export function addComment(
  workspace: Blockly.WorkspaceSvg,
  id: string | null,
  block: Blockly.BlockSvg | null,
  text = '',
  place: {x: number; y: number} | null = null,
  width = DEFAULT_SIZE,
  height = DEFAULT_SIZE,
  minimized = false
): BlockComment {
  // An id that is already taken on this workspace is replaced by a new one, as is a missing one.
  const free = id && !workspace.getCommentById(id) ? id : Blockly.utils.idGenerator.genUid();
  return new BlockComment(workspace, free, block, text, place ?? besideBlock(block), width, height, minimized);
}

function besideBlock(block: Blockly.BlockSvg | null): {x: number; y: number} {
  if (!block) return {x: 0, y: 0};
  const {x, y} = block.getRelativeToSurfaceXY();
  // A block at x 100 that is 120 wide gets its comment at 260, or at -60 from right to left.
  return {x: x + (block.getHeightWidth().width + GAP) * (block.RTL ? -1 : 1), y};
}

/**
 * The place is written mirrored and loadComment mirrors it back. Leaving out the id suits copies,
 * which must not claim the original's.
 */
export function writeComment(comment: BlockComment, noIds = false): Element {
  const element = Blockly.utils.xml.createElement('comment');
  const {x, y} = mirrored(comment.workspace, comment.getRelativeToSurfaceXY());
  const {width, height} = comment.getSize();
  setAttributes(element, {
    ...(noIds ? {} : {id: comment.id}),
    x,
    y,
    w: width,
    h: height,
    pinned: String(!!comment.blockId),
    minimized: String(comment.isMinimized())
  });
  element.textContent = comment.getText();
  return element;
}

/** Adds a comment as XML holds it. A block keeps its first one. */
export function loadComment(
  element: Element,
  workspace: Blockly.WorkspaceSvg,
  block: Blockly.BlockSvg | null
): BlockComment | null {
  if (block?.comment) return null;
  const number = (name: string): number | undefined => {
    const text = element.getAttribute(name);
    // A missing, empty or unreadable number gives undefined rather than null, since just undefined
    // lets the default size in addComment apply. The test for empty text is needed because
    // Number('') is 0.
    return text && Number.isFinite(Number(text)) ? Number(text) : undefined;
  };
  const x = number('x');
  const y = number('y');
  // One coordinate alone is not enough; the comment then goes beside its block, or to the origin
  // without one.
  const place = x === undefined || y === undefined ? null : mirrored(workspace, {x, y});
  return addComment(
    workspace,
    element.getAttribute('id'),
    block,
    element.textContent ?? '',
    place,
    number('w'),
    number('h'),
    element.getAttribute('minimized') === 'true'
  );
}
