import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {BlockComment} from './comments';
import {followView, withoutBumps} from './drawing';
import {liftDragged} from './drag-surface';
import {Frame} from './frames';
import {mirrored} from './place';
import {isInUse} from './procedures';
import {fire} from './record-events';
import type {EditMembers} from './script-edits';
import {blockToDom, blockToDomWithXY, domToBlock} from './xml';

type Block = Blockly.BlockSvg;
const {Coordinate} = Blockly.utils;

/** Which block a drag takes along, such as a copy. */
export const dragged = new NamedPoint((block: Block, _event?: PointerEvent): Block => {
  const {targetWorkspace} = block.workspace;
  if (block.isInFlyout && targetWorkspace) return copyTo(targetWorkspace, block.getRootBlock());
  return isArgumentOfPrototype(block) ? copyTo(block.workspace, block) : block;
});

/** Reporters in a definition's signature are shadows, and yet can be dragged out: a copy leaves. */
export function isArgumentOfPrototype(block: Blockly.Block): boolean {
  return (
    block.isShadow() && block.type.startsWith('argument_reporter') && block.getParent()?.type === 'procedures_prototype'
  );
}

const chosen = new WeakSet<Block>();

export function chooseDragged(block: Block, event?: PointerEvent): Block {
  if (chosen.has(block)) return block;
  const other = dragged.run(block, event);
  if (other !== block) chosen.add(other);
  return other;
}

/** Whether a drag takes one block out of its stack; what is below it then closes the gap. */
export const singleDrag = new NamedPoint((_event?: PointerEvent): boolean => false);

/**
 * A copy at the same place on the screen, for a drag; `single` without what is below the block. It is reported as a new
 * script.
 */
export function copyTo(workspace: Blockly.WorkspaceSvg, block: Block, single = false): Block {
  const {svgMath} = Blockly.utils;
  const screen = svgMath.wsToScreenCoordinates(block.workspace, block.getRelativeToSurfaceXY());
  const place = mirrored(workspace, svgMath.screenToWsCoordinates(workspace, screen));
  const source = asBlock(blockToDom(block, true));
  if (single) source.querySelector(':scope > next')?.remove();
  source.setAttribute('x', String(place.x));
  source.setAttribute('y', String(place.y));
  // The copy lies under the palette for a moment. The view must not move because of it; the drag's end counts it in.
  workspace.setResizesEnabled(false);
  return withoutBumps(() => domToBlock(source, workspace));
}

/** What stands in an input by itself becomes a block of its own. */
export function asBlock(shadow: Element): Element {
  if (shadow.tagName.toLowerCase() !== 'shadow') return shadow;
  const block = Blockly.utils.xml.createElement('block');
  for (const {name, value} of shadow.attributes) if (name !== 'xmlns') block.setAttribute(name, value);
  block.append(...shadow.childNodes);
  return block;
}

/** The start and the end of every drag. Its block is null for comments and frames, and gone once it was deleted. */
export const dragStart = new NamedPoint((drag: BlockDragger, event?: PointerEvent): void => drag.startBlockDrag(event));
export const dragEnd = new NamedPoint((drag: BlockDragger, event?: PointerEvent): void => drag.endBlockDrag(event));

/** A frame as the report of its drop tells it. */
function withScripts(frame: Frame): Pick<EditMembers<'endDrag'>, 'xml' | 'frameId' | 'frame'> {
  const {id} = frame;
  const {xy, title, width, height, collapsed} = frame.record();
  const members = frame.getMembers();
  const xml = Blockly.utils.xml.createElement('xml');
  xml.append(...members.map(block => blockToDomWithXY(block)));
  const blocks = members.map(block => block.id);
  return {xml, frameId: id, frame: {id, ...xy, title, width, height, collapsed, blocks}};
}

/** Drags blocks, comments and frames. A drop beside the code area is reported and leaves things where they were. */
export class BlockDragger extends Blockly.dragging.Dragger {
  private outside = false;
  private lower = (): void => {};
  private readonly fromPalette: boolean;

  constructor(draggable: Blockly.IDraggable) {
    super(draggable);
    this.fromPalette = draggable instanceof Blockly.BlockSvg && draggable.isInFlyout;
  }

  override onDragStart(event?: PointerEvent): Blockly.IDraggable {
    const {workspace} = this.draggable;
    this.lower = liftDragged(workspace.targetWorkspace ?? workspace);
    dragStart.run(this, event);
    return this.draggable;
  }

  startBlockDrag(event?: PointerEvent): void {
    super.onDragStart(event);
  }

  override onDrag(event: PointerEvent, moved: Blockly.utils.Coordinate): void {
    super.onDrag(event, moved);
    if (this.block) followView(this.block);
    const outside = this.isBeside(event);
    if (outside === this.outside) return;
    this.outside = outside;
    const item = this.block ?? this.frame;
    if (!item) return;
    // Tiles of the page feel the pointer through what hangs on it.
    item.getSvgRoot().closest('.blocklyBlockDragSurface')?.classList.toggle('blocklyBeside', outside);
    fire('dragOutside', item.workspace, {blockId: item.id, isOutside: outside});
  }

  override onDragEnd(event?: PointerEvent): void {
    dragEnd.run(this, event);
    this.lower();
  }

  override onDragRevert(event?: PointerEvent): void {
    super.onDragRevert(event);
    this.lower();
  }

  endBlockDrag(event?: PointerEvent): void {
    const {block, outside} = this;
    const workspace = this.draggable.workspace;
    const end = block
      ? {blockId: block.id, isOutside: outside, xml: outside ? blockToDomWithXY(block) : null}
      : this.frame && {blockId: this.frame.id, isOutside: outside, ...(outside && withScripts(this.frame))};
    super.onDragEnd(event);
    if (end) fire('endDrag', workspace, end);
  }

  protected override shouldReturnToStart(place: Blockly.utils.Coordinate, draggable: Blockly.IDraggable): boolean {
    if ((this.outside && !this.fromPalette) || super.shouldReturnToStart(place, draggable)) return true;
    // A frame is deleted alone, so its scripts stay where they were.
    if (this.frame) return this.isOverDeleteArea(place);
    if (!this.block || !this.isOverDeleteArea(place) || !isInUse(this.block)) return false;
    Blockly.dialog.alert(Blockly.Msg.PROCEDURE_USED);
    return true;
  }

  protected override wouldDeleteDraggable(
    place: Blockly.utils.Coordinate,
    draggable: Blockly.IDraggable & Blockly.IDeletable
  ): boolean {
    if (this.outside) return this.fromPalette;
    return (
      draggable.isDeletable() && this.isOverDeleteArea(place) && !(this.block && this.isEnding && isInUse(this.block))
    );
  }

  private get isEnding(): boolean {
    return !!(this.draggable.workspace.currentGesture_ as any)?.isEnding_;
  }
  get block(): Block | null {
    return this.draggable instanceof Blockly.BlockSvg ? this.draggable : null;
  }
  get comment(): BlockComment | null {
    return this.draggable instanceof BlockComment ? this.draggable : null;
  }
  get frame(): Frame | null {
    return this.draggable instanceof Frame ? this.draggable : null;
  }

  private isOverDeleteArea({x, y}: Blockly.utils.Coordinate): boolean {
    return this.draggable.workspace.isDeleteArea({clientX: x, clientY: y} as PointerEvent) !== null;
  }

  private isBeside({clientX, clientY}: PointerEvent): boolean {
    const {left, right, top, bottom} = this.draggable.workspace.getInjectionDiv().getBoundingClientRect();
    return clientX < left || clientX > right || clientY < top || clientY > bottom;
  }
}
Blockly.registry.register('blockDragger', Blockly.registry.DEFAULT, BlockDragger as any, true);

/** What a pointer is over: 1 is a bin, 2 the palette, null neither. */
export const deleteArea = new NamedPoint(
  (workspace: Blockly.WorkspaceSvg, {clientX, clientY}: PointerEvent | MouseEvent): 1 | 2 | null => {
    const target = workspace.getDragTarget(new Coordinate(clientX, clientY));
    const {DELETE_AREA} = Blockly.ComponentManager.Capability;
    if (!target || !workspace.getComponentManager().hasCapability(target.id, DELETE_AREA)) return null;
    return target === (workspace.trashcan as any) ? 1 : 2;
  }
);

/**
 * Starts a drag of a block that follows the pointer although no button was pressed on it. `now` is where the pointer
 * has gone since.
 */
export function startDragWithFakeEvent(
  workspace: Blockly.WorkspaceSvg,
  event: PointerEvent | MouseEvent,
  block: Block,
  now = event
): void {
  const {clientX, clientY} = event;
  const {pointerId = 1, pointerType = 'mouse'} = event as PointerEvent;
  const fake = (type: string, x: number, y = clientY): PointerEvent =>
    new PointerEvent(type, {
      clientX: x,
      clientY: y,
      pointerId,
      pointerType,
      buttons: 1,
      isPrimary: true,
      bubbles: true,
      cancelable: true
    });
  workspace.cancelCurrentGesture();
  const down = fake('pointerdown', clientX);
  // The button may be held already: then its release puts the block down.
  follow(down);
  const gesture = workspace.getGesture(down)!;
  gesture.handleBlockStart(down, block);
  gesture.handleWsStart(down, workspace);
  gesture.handleMove(fake('pointermove', clientX + 9));
  gesture.handleMove(fake('pointermove', now.clientX, now.clientY));
  const swallow = (event: Event): void => {
    event.preventDefault();
    event.stopPropagation();
  };
  const until = new AbortController();
  const during = {capture: true, signal: until.signal};
  /** The page may have ended the drag meanwhile, such as by showing another sprite. */
  const whileHeld =
    <E extends Event>(listener: (event: E) => void) =>
    (event: E): void =>
      workspace.currentGesture_ === gesture ? listener(event) : until.abort();
  // The click that puts the block down must not press anything. To a finger the block comes only then.
  const press = whileHeld((event: PointerEvent) => {
    swallow(event);
    if (!event.isPrimary) return;
    follow(event);
    gesture.handleMove(event);
  });
  // Without a mouse, Enter puts it down, and Escape takes it away like a drop on the palette.
  const pressKey = whileHeld((event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    swallow(event);
    // The key that began the drag may still be held.
    if (event.repeat) return;
    const end = event.key === 'Escape' ? deleteArea.instead(() => 2) : null;
    if (end) {
      // Over a tile of the page it would count as dropped there.
      const {left, top} = workspace.getInjectionDiv().getBoundingClientRect();
      gesture.handleMove(fake('pointermove', left, top));
    }
    const {clientX: x, clientY: y} = gesture['mostRecentEvent'];
    document.dispatchEvent(fake('pointerup', x, y));
    end?.();
  });
  /** The browser makes a click of it, on whatever lies below. */
  const putDown = whileHeld((event: PointerEvent) => {
    if (!Blockly.Touch.checkTouchIdentifier(event)) return;
    until.abort();
    const next = new AbortController();
    const rest = {capture: true, signal: next.signal};
    window.addEventListener('click', swallow, {...rest, once: true});
    for (const type of ['pointerdown', 'keydown']) window.addEventListener(type, () => next.abort(), rest);
  });
  window.addEventListener('pointerdown', press, during);
  window.addEventListener('keydown', pressKey, during);
  for (const type of ['pointerup', 'pointercancel'] as const) window.addEventListener(type, putDown, during);
}

/**
 * Chromium takes a quick drag for a scroll that glides on, and the next tap then only ends that, without a click. What
 * is typed into comments keeps its own scrolling, and so do the categories.
 */
export function keepNextTap(workspace: Blockly.WorkspaceSvg): void {
  for (const svg of workspace.getInjectionDiv().querySelectorAll<SVGElement>(':scope > svg')) {
    const move = (event: TouchEvent): void => {
      // Another finger may be scrolling already.
      if (event.cancelable && event.target instanceof SVGElement) event.preventDefault();
    };
    svg.addEventListener('touchmove', move, {passive: false});
  }
}

/** Only this pointer's release ends a drag from now on. Every touch is a new pointer. */
function follow(press: PointerEvent): void {
  Blockly.Touch.clearTouchIdentifier();
  Blockly.Touch.checkTouchIdentifier(press);
}

/** A press beside all blocks that did not become a drag. */
export const workspaceClick = new NamedPoint((_event: PointerEvent): void => {});

/** A press that did not become a drag runs the script, also one in the palette. */
export const blockClick = new NamedPoint((block: Block, _event: PointerEvent | null): void => {
  const root = block.getRootBlock();
  fire('ui', root.workspace, {blockId: root.id, element: 'stackclick'});
  Blockly.Events.setGroup(false);
});
