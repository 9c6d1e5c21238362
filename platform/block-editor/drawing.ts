import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {svg} from './fields/panel';
import {nearView} from './near-view';

type Block = Blockly.BlockSvg;
type Workspace = Blockly.WorkspaceSvg;
const {Coordinate} = Blockly.utils;

/*
 * The library draws every block inside the one above it and walks scripts by calls within calls. Browsers lay out
 * groups that are nested a thousand times slowly, and the call stack ends at some thousand blocks. So the blocks of a
 * stack lie side by side in one group of its first block, and scripts are walked in loops.
 */

/** Whether a block hangs below another one, not inside it. */
export function isBelow(block: Block): boolean {
  const above = block.previousConnection?.targetConnection;
  return !!above && above === above.getSourceBlock().nextConnection;
}

/** A script's blocks, each before those inside and below it. */
export function blocksOf<T extends Blockly.Block>(first: T, ordered: boolean): T[] {
  const blocks: T[] = [];
  const waiting = [first];
  for (let block = waiting.pop(); block; block = waiting.pop()) {
    blocks.push(block);
    const children = block.getChildren(ordered) as T[];
    for (let i = children.length - 1; i >= 0; i--) waiting.push(children[i]);
  }
  return blocks;
}

/** What a block adds to its stack at least, and what one counts that has no elements yet. */
export const LEAST_HEIGHT = 48;

/** The elements of a stack's blocks below its first one: those around the view, and the others, which cost nothing. */
interface StackGroups {
  near: SVGElement;
  far: SVGElement;
}
const stacks = new WeakMap<Block, StackGroups>();
/** Long stacks, by their script. Only in these it pays to take blocks out of the page's layout. */
const longStacks = new WeakMap<Block, Block[]>();
const LONG = 50;

function groupsOf(first: Block): StackGroups {
  let groups = stacks.get(first);
  if (!groups) {
    groups = {near: svg('g', {class: 'blocklyStack'}), far: svg('svg', {style: 'display: none'})};
    stacks.set(first, groups);
    first.getSvgRoot().append(groups.near, groups.far);
  }
  return groups;
}

function isLong(first: Block): boolean {
  let count = 0;
  for (let block = first.getNextBlock(); block && count <= LONG; block = block.getNextBlock()) count++;
  return count > LONG;
}

/** Puts the blocks below a stack's first one to their places. */
function layOutStack(first: Block, view: Blockly.utils.Rect | null): void {
  let block = first.getNextBlock();
  if (!block) return;
  const {near, far} = groupsOf(first);
  const focused = document.activeElement;
  const top = (first as unknown as {xy: Blockly.utils.Coordinate}).xy.y;
  let expected = near.firstChild;
  let x = 0;
  let y = 0;
  for (; block; block = block.getNextBlock()) {
    if (!block.initialized) continue;
    const root = block.getSvgRoot();
    x += block.relativeCoords.x;
    y += block.relativeCoords.y;
    if (view && (top + y > view.bottom || top + y + block.height < view.top) && !root.contains(focused)) {
      if (root === expected) expected = expected.nextSibling;
      if (root.parentNode !== far) far.append(root);
      continue;
    }
    if (root === expected) {
      expected = expected.nextSibling;
    } else {
      near.insertBefore(root, expected);
      // An element that changes its place loses the focus.
      if (focused !== document.activeElement && root.contains(focused)) {
        (focused as SVGElement).focus({preventScroll: true});
      }
    }
    const place = `translate(${x}, ${y})`;
    if (root.getAttribute('transform') !== place) root.setAttribute('transform', place);
  }
}

export function layOutScript(script: Block): void {
  const view = script.isInFlyout ? null : nearView(script.workspace);
  const long: Block[] = [];
  for (const block of blocksOf(script, false)) {
    if (isBelow(block)) continue;
    // Only long stacks follow the view later.
    if (isLong(block)) long.push(block);
    layOutStack(block, long.at(-1) === block ? view : null);
  }
  if (long.length) longStacks.set(script, long);
  else longStacks.delete(script);
}

/** Takes the blocks of a long script that are far from the view out of the page's layout, and puts others in. */
export function followView(script: Block, view = nearView(script.workspace)): void {
  for (const first of longStacks.get(script) ?? []) if (!first.isDeadOrDying()) layOutStack(first, view);
}

/** Puts in all blocks of a script, for whoever needs its picture. */
export function showWhole(script: Block): void {
  followView(script, null);
}

/** The scripts of a workspace, or of the palette, in which blocks were drawn: once for all of a moment. */
export const scriptsDrawn = new NamedPoint((_scripts: readonly Block[]): void => {});

/**
 * Stands in the library's queue for all blocks of a workspace that have changed. Its methods are those that the queue
 * calls, in their order.
 */
class Redraw {
  readonly initialized = true;
  private changed = new Map<Block, {group: string; recordUndo: boolean}>();
  private scripts = new Map<Block, {group: string; recordUndo: boolean}>();

  constructor(readonly workspace: Workspace) {}

  add(block: Block): void {
    this.changed.set(block, {group: Blockly.Events.getGroup(), recordUndo: Blockly.Events.getRecordUndo()});
  }

  isDisposed(): boolean {
    return false;
  }
  getParent(): null {
    return null;
  }
  getChildren(): never[] {
    return [];
  }
  getRelativeToSurfaceXY(): Blockly.utils.Coordinate {
    return new Coordinate(0, 0);
  }

  renderEfficiently(): void {
    const {changed} = this;
    this.changed = new Map();
    this.scripts = scriptsOf(changed);
    const drawn = new Set<Block>();
    for (const block of changed.keys()) {
      drawn.add(block);
      // It puts the block at its place below or inside itself.
      const parent = block.getParent();
      if (parent) drawn.add(parent);
    }
    for (const script of this.scripts.keys()) drawScript(script, drawn);
  }

  updateComponentLocations(): void {
    for (const script of this.scripts.keys()) {
      script.updateComponentLocations(script.getRelativeToSurfaceXY());
      layOutScript(script);
    }
    scriptsDrawn.run([...this.scripts.keys()]);
  }

  bumpNeighbours(): void {
    const {Events} = Blockly;
    const [group, recordUndo] = [Events.getGroup(), Events.getRecordUndo()];
    for (const [script, change] of this.scripts) {
      if (change.group) Events.setGroup(change.group);
      Events.setRecordUndo(change.recordUndo);
      script.bumpNeighbours();
      Events.setGroup(group);
      Events.setRecordUndo(recordUndo);
    }
    this.scripts.clear();
  }
}

/** The scripts to which blocks belong, each with what was said of the last one. */
function scriptsOf<T>(blocks: ReadonlyMap<Block, T>): Map<Block, T> {
  const known = new Map<Block, Block>();
  const scripts = new Map<Block, T>();
  for (const [block, value] of blocks) {
    if (block.isDisposed() || !block.initialized) continue;
    const path: Block[] = [];
    let top: Block = block;
    for (let parent = top.getParent(); parent && !known.has(top); parent = top.getParent()) {
      path.push(top);
      top = parent;
    }
    const script = known.get(top) ?? top;
    for (const one of path) known.set(one, script);
    known.set(top, script);
    scripts.set(script, value);
  }
  return scripts;
}

/** The drawing of one block, in the palette too. Its elements stay until the next drawing. */
export const blockDrawing = new NamedPoint((block: Block): void => block.renderEfficiently());

/** Draws blocks from the inside out. Those around a changed one change their size with it, those above it do not. */
function drawScript(script: Block, changed: Set<Block>): void {
  const resized = new Set<Block>();
  const blocks = blocksOf(script, false);
  for (let i = blocks.length - 1; i >= 0; i--) {
    const block = blocks[i];
    const isChanged = changed.has(block);
    if (isChanged && block.initialized) blockDrawing.run(block);
    if (!isChanged && !resized.has(block)) continue;
    const parent = block.getParent();
    if (parent) (isBelow(block) ? resized : changed).add(parent);
  }
}

const redraws = new WeakMap<Workspace, Redraw>();

/** Puts a block into the library's queue, by the method that natively puts in the block itself. */
export function queueBlock(block: Block, queue: (this: any) => Promise<void>): Promise<void> {
  let redraw = redraws.get(block.workspace);
  if (!redraw) redraws.set(block.workspace, (redraw = new Redraw(block.workspace)));
  redraw.add(block);
  return queue.call(redraw);
}

/** Tells connections, fields and comments where they are. */
export function updateLocations(first: Block, start: Blockly.utils.Coordinate): void {
  const waiting: Array<[block: any, origin: Blockly.utils.Coordinate]> = [[first, start]];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [block, origin] = next;
    if (!block.initialized) continue;
    Object.assign(block.xy, {x: origin.x, y: origin.y});
    if (!block.dragging) block.updateConnectionLocations(origin);
    block.updateFieldLocations(origin);
    block.comment?.followBlock(origin);
    for (const child of block.getChildren(false)) waiting.push([child, Coordinate.sum(origin, child.relativeCoords)]);
  }
}

export function sizeOf(first: Block): {width: number; height: number} {
  const {NOTCH_HEIGHT} = first.workspace.getRenderer().getConstants();
  let {width, height} = first;
  for (let block = first.getNextBlock(); block; block = block.getNextBlock()) {
    height += block.initialized ? block.height - NOTCH_HEIGHT : LEAST_HEIGHT;
    width = Math.max(width, block.width);
  }
  return {width, height};
}

/** What a block's end could join within this distance. The library's own search goes on to the last block. */
function neighboursOf(end: any, radius: number): Blockly.RenderedConnection[] {
  const {connections} = end.dbOpposite as {connections: Blockly.RenderedConnection[]};
  const near: Blockly.RenderedConnection[] = [];
  for (let i = end.dbOpposite.calculateIndexForYPos(end.y - radius - 1); connections[i]?.y <= end.y + radius; i++) {
    if (Math.hypot(connections[i].x - end.x, connections[i].y - end.y) <= radius) near.push(connections[i]);
  }
  return near;
}

let pushes = true;

/** For a script that is at its place only for this moment: it pushes no other one aside, and is not pushed itself. */
export function withoutBumps<T>(make: () => T): T {
  pushes = false;
  try {
    return make();
  } finally {
    pushes = true;
  }
}

/** Moves scripts apart that lie as if they were joined. */
export const pushingApart = new NamedPoint((script: Block): void => {
  if (!pushes) return;
  if (script.isDeadOrDying() || script.workspace.isDragging() || script.isDragging() || script.isInFlyout) return;
  if (script.workspace.getTopBlocks(false).length < 2) return;
  const blocks = blocksOf(script, false).filter(block => block.initialized);
  const own = new Set(blocks);
  for (const end of blocks.flatMap(block => block.getConnections_(false))) {
    for (const other of neighboursOf(end, Blockly.config.snapRadius)) {
      if (own.has(other.getSourceBlock()) || (end.isConnected() && other.isConnected())) continue;
      // Always downwards: for a script that was edited itself the library would do it upwards, over the other one.
      if (end.isSuperior()) other.bumpAwayFrom(end);
      else if (!other.getSourceBlock().isDragging()) end.bumpAwayFrom(other);
    }
  }
});
