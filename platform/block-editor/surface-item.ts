import * as Blockly from 'blockly/core';
import {svg} from './fields/panel';

const {Coordinate} = Blockly.utils;
const PREFIX = 'item-';

interface Size {
  width: number;
  height: number;
}

/**
 * Something beside the blocks that lies on the workspace's surface: comments and frames. It has what the library asks
 * of things that can be pressed, dragged, selected and deleted.
 */
export abstract class SurfaceItem {
  protected abstract width: number;
  protected abstract height: number;
  readonly root: SVGGElement;
  protected disposed = false;
  /** Where a drag has begun; null between drags. */
  protected dragStart: Blockly.utils.Coordinate | null = null;

  protected constructor(
    readonly workspace: Blockly.WorkspaceSvg,
    readonly id: string,
    className: string,
    protected x: number,
    protected y: number
  ) {
    this.root = svg('g', {class: `${className} blocklyDraggable`, id: PREFIX + id, 'data-id': id}) as SVGGElement;
  }

  /** Draws the item at its place. */
  protected abstract layOut(): void;
  /** Shows these contents. */
  abstract change(contents: Size): void;
  /** Changes them as the user does: reported, and undone in one step. */
  abstract edit(contents: Size): void;
  protected abstract reportMove(from: {x: number; y: number}): void;
  abstract getBoundingRectangle(): Blockly.utils.Rect;
  abstract dispose(): void;
  abstract showContextMenu(event: Event): void;

  /** Pressing this element starts a drag of the item. */
  protected dragBy(element: SVGElement): void {
    Blockly.browserEvents.conditionalBind(element, 'pointerdown', null, (event: PointerEvent) => {
      const gesture = this.workspace.getGesture(event);
      if (!gesture) return;
      gesture.handleCommentStart(event, this as any);
      Blockly.getFocusManager().focusNode(this as any);
    });
  }

  /** Dragging this element resizes the item. The new size shows at once and is one edit in the end. */
  protected resizeBy(handle: SVGElement, smallest: Size): void {
    const start = {width: 0, height: 0};
    dragHandle(
      handle,
      this.workspace,
      () => {
        Object.assign(start, {width: this.width, height: this.height});
        return (dx, dy) =>
          this.change({
            width: Math.max(smallest.width, start.width + dx),
            height: Math.max(smallest.height, start.height + dy)
          });
      },
      () => {
        const now = {width: Math.round(this.width), height: Math.round(this.height)};
        this.change(start);
        this.edit(now);
      }
    );
  }

  protected place(x: number, y: number): void {
    this.x = x;
    this.y = y;
    this.layOut();
  }

  moveTo(x: number, y: number): void {
    const from = this.getRelativeToSurfaceXY();
    this.place(x, y);
    if (from.x !== x || from.y !== y) this.reportMove(from);
  }

  moveBy(dx: number, dy: number): void {
    this.moveTo(this.x + dx, this.y + dy);
  }

  startDrag(): this {
    this.dragStart = this.getRelativeToSurfaceXY();
    this.workspace.setResizesEnabled(false);
    return this;
  }
  drag(to: Blockly.utils.Coordinate): void {
    this.place(to.x, to.y);
  }
  endDrag(): void {
    const from = this.dragStart;
    this.dragStart = null;
    if (from && !this.disposed && (from.x !== this.x || from.y !== this.y)) this.reportMove(from);
    this.workspace.setResizesEnabled(true);
  }
  revertDrag(): void {
    if (this.dragStart) this.place(this.dragStart.x, this.dragStart.y);
  }

  getSvgRoot(): SVGGElement {
    return this.root;
  }
  getRelativeToSurfaceXY(): Blockly.utils.Coordinate {
    return new Coordinate(this.x, this.y);
  }
  isMovable(): boolean {
    return !this.workspace.isReadOnly();
  }
  isDeletable(): boolean {
    return !this.workspace.isReadOnly();
  }
  isDeadOrDying(): boolean {
    return this.disposed;
  }
  setDeleteStyle(on: boolean): void {
    this.root.classList.toggle('blocklyDraggingDelete', on);
  }
  select(): void {
    this.root.classList.add('blocklySelected');
  }
  unselect(): void {
    this.root.classList.remove('blocklySelected');
  }
  getFocusableElement(): SVGGElement {
    return this.root;
  }
  getFocusableTree(): Blockly.WorkspaceSvg {
    return this.workspace;
  }
  canBeFocused(): boolean {
    return true;
  }
  onNodeFocus(): void {
    this.select();
  }
  onNodeBlur(): void {
    this.unselect();
  }
}

/** The comment or frame whose element has this id. */
export function itemOf(workspace: Blockly.WorkspaceSvg, elementId: string): SurfaceItem | null {
  const id = elementId.startsWith(PREFIX) ? elementId.slice(PREFIX.length) : null;
  return id === null
    ? null
    : (workspace.frames_.get(id) ?? (workspace.getCommentById(id) as unknown as SurfaceItem | null));
}

/** Follows a pressed handle and hands over by how much, in workspace units, the pointer has moved. */
function dragHandle(
  handle: SVGElement,
  workspace: Blockly.WorkspaceSvg,
  start: () => (dx: number, dy: number) => void,
  end: () => void
): void {
  Blockly.browserEvents.conditionalBind(handle, 'pointerdown', null, (pressed: PointerEvent) => {
    pressed.stopPropagation();
    Blockly.Touch.clearTouchIdentifier();
    const resize = start();
    const move = (event: PointerEvent): void =>
      resize(
        ((event.clientX - pressed.clientX) / workspace.scale) * (workspace.RTL ? -1 : 1),
        (event.clientY - pressed.clientY) / workspace.scale
      );
    window.addEventListener('pointermove', move);
    window.addEventListener(
      'pointerup',
      () => {
        window.removeEventListener('pointermove', move);
        end();
      },
      {once: true}
    );
  });
}

export function setAttributes(element: Element, attributes: Record<string, number | string>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
}

/** A press on a part of an item that acts at once and starts no drag. */
export function onPress(element: SVGElement, workspace: Blockly.WorkspaceSvg, act: () => void): void {
  Blockly.browserEvents.conditionalBind(element, 'pointerdown', null, (event: PointerEvent) => {
    if (event.button) return;
    event.stopPropagation();
    Blockly.Touch.clearTouchIdentifier();
    workspace.hideChaff();
    act();
  });
}
