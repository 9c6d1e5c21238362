import * as Blockly from 'blockly/core';

type Block = Blockly.BlockSvg;
const {INPUT_VALUE, NEXT_STATEMENT, OUTPUT_VALUE, PREVIOUS_STATEMENT} = Blockly.ConnectionType;

// Blocks join from as far away as a block is high, and stay joined a little longer.
Object.assign(Blockly.config, {snapRadius: 48, connectingSnapRadius: 64, currentConnectionPreference: 16});

/** Whether the block is the other one or hangs on it. That one cannot be joined to it: they would form a ring. */
export function hangsOn(block: Blockly.Block | null, other: Blockly.Block): boolean {
  for (let held = block; held; held = held.getParent()) if (held === other) return true;
  return false;
}

/** The last block of the stack that begins here. */
export function endOf(first: Blockly.Block): Blockly.Block {
  let last = first;
  for (let next = last.getNextBlock(); next; next = last.getNextBlock()) last = next;
  return last;
}

const EMPTY_FIELD = 40;
const NEAR = 24;

/**
 * How far two ends are from each other. They are the starts of a reporter and of a field, and one that lies half over
 * the other is near, however wide it is.
 */
export function joinDistance(first: Blockly.RenderedConnection, second: Blockly.RenderedConnection): number {
  const [output, input] = first.type === OUTPUT_VALUE ? [first, second] : [second, first];
  const from = placeWithoutPreview(output);
  const to = placeWithoutPreview(input);
  const dy = to.y - from.y;
  const reporter = output.getSourceBlock();
  const dx = (to.x - from.x) * (reporter.RTL ? -1 : 1);
  if (output.type !== OUTPUT_VALUE || input.type !== INPUT_VALUE) return Math.hypot(dx, dy);
  const field = input.targetBlock()?.width ?? EMPTY_FIELD;
  const overlap = Math.min(reporter.width, dx + field) - Math.max(0, dx);
  if (overlap < Math.min(reporter.width, field) * 0.45) return Math.hypot(dx, dy);
  // Of several fields below a wide reporter, the one at its start is the nearest.
  return Math.hypot(NEAR * (1 - Math.exp(-Math.abs(dx) / 100)), dy);
}

/** A preview pushes blocks away from where they were aimed at. */
function placeWithoutPreview(end: Blockly.RenderedConnection): {x: number; y: number} {
  if (preview?.disposed) preview = null;
  if (!preview?.previousConnection?.isConnected()) return end;
  let pushed = end.getSourceBlock() as Block | null;
  while (pushed && pushed.getParent() !== preview) pushed = pushed.getParent();
  if (!pushed?.previousConnection) return end;
  const {x, y} = preview.previousConnection;
  return {x: end.x - pushed.previousConnection.x + x, y: end.y - pushed.previousConnection.y + y};
}

function mouthOf(block: Block): Blockly.RenderedConnection | null {
  const branch = block.inputList.find(({connection}) => connection?.type === NEXT_STATEMENT);
  return (branch?.connection ?? null) as Blockly.RenderedConnection | null;
}

/** The grey previews of dragged blocks, with the block that each stands for. */
const previewed = new WeakMap<Block, Block>();
/** The one that is shown, if any. */
let preview: Block | null = null;

/** Whether a script that is put into another one takes the blocks below it into its mouth. */
function closesAround(first: Block): boolean {
  const {nextConnection} = first;
  const mouth = mouthOf(first);
  return !!mouth && !mouth.isConnected() && !nextConnection?.isConnected();
}

/** Where blocks go that a script pushes aside: into an empty C-block, otherwise below the script. */
export function placeForPushed(first: Block, pushed: Blockly.Connection): Blockly.Connection | null {
  if (pushed.type !== PREVIOUS_STATEMENT || !closesAround(previewed.get(first) ?? first)) return null;
  const mouth = mouthOf(first);
  return mouth && !mouth.isConnected() && pushed.getConnectionChecker().canConnect(pushed, mouth, false) ? mouth : null;
}

/** A block below which nothing fits may still push others aside if it closes around them. */
class JoinChecker extends Blockly.ConnectionChecker {
  override doDragChecks(end: Blockly.RenderedConnection, other: Blockly.RenderedConnection, distance: number): boolean {
    if (super.doDragChecks(end, other, distance)) return true;
    const block = end.getSourceBlock();
    return (
      end.type === PREVIOUS_STATEMENT &&
      other.type === NEXT_STATEMENT &&
      !block.nextConnection &&
      closesAround(block) &&
      end.distanceFrom(other) <= distance &&
      !other.getSourceBlock().isInsertionMarker() &&
      !!other.targetBlock()?.isMovable() &&
      !Blockly.common.draggingConnections.includes(other)
    );
  }
}
Blockly.registry.register('connectionChecker', Blockly.registry.DEFAULT, JoinChecker as any, true);

export function notePreview(marker: Block, dragged: Block): Block {
  previewed.set(marker, dragged);
  preview = marker;
  return marker;
}

/** Puts the blocks that a preview closed around back to where they were, before the preview goes. */
export function emptyPreview(marker: Block): void {
  const above = marker.previousConnection?.targetConnection;
  const inside = mouthOf(marker)?.targetConnection;
  if (!above || !inside) return;
  marker.previousConnection!.disconnect();
  inside.disconnect();
  above.connect(inside);
}

/** The block itself, or what a preview in its place holds. */
export function behindPreview(block: Block | null): Block | null {
  let real = block;
  while (real?.isInsertionMarker()) real = (mouthOf(real)?.targetBlock() ?? real.getNextBlock()) as Block | null;
  return real;
}
