import type {BlockRecord} from '../../project/records';

/** Of the block editor's units. */
const ROW = 48;
const GAP = 48;
const LETTER = 9;

/** Packaged projects keep no places for their scripts, which would all lie on top of each other. */
export function placeScripts(blocks: Record<string, BlockRecord>): void {
  const scripts = Object.values(blocks).filter(({topLevel, x, y}) => topLevel && x === undefined && y === undefined);
  if (scripts.length < 2) return;
  let y = GAP;
  for (const script of scripts) {
    Object.assign(script, {x: GAP, y});
    y += heightOf(script.id, blocks) + GAP;
  }
}

/** Roughly, of the stack that begins with this block. */
function heightOf(id: string | null, blocks: Record<string, BlockRecord>): number {
  let height = 0;
  for (let block = id && blocks[id]; block; block = block.next && blocks[block.next])
    height += heightOfBlock(block, blocks);
  return height;
}

/** A row, and one for the lower arm of each stack in it, up to that in the input `end`. */
function heightOfBlock({inputs}: BlockRecord, blocks: Record<string, BlockRecord>, end?: string): number {
  let height = ROW;
  for (const {name, block: inner} of Object.values(inputs)) {
    if (name === end) break;
    if (name.startsWith('SUBSTACK')) height += Math.max(ROW, heightOf(inner, blocks)) + ROW;
  }
  return height;
}

/** How far below the top of its script a block is. */
function depthOf(block: BlockRecord, blocks: Record<string, BlockRecord>): number {
  let depth = 0;
  for (let {id, parent} = block; parent && blocks[parent]; {id, parent} = blocks[parent]) {
    const above = blocks[parent];
    const input = Object.values(above.inputs).find(({block: held}) => held === id)?.name;
    if (!input || input.startsWith('SUBSTACK')) depth += heightOfBlock(above, blocks, input);
  }
  return depth;
}

/** Rather too much: most blocks say about as much as their opcodes. */
function widthOf(id: string | null, blocks: Record<string, BlockRecord>): number {
  const block = id && blocks[id];
  if (!block) return 0;
  const texts = [block.opcode.replace(/^[^_]*_?/, ''), ...Object.values(block.fields).map(({value}) => String(value))];
  const inner = Object.values(block.inputs).reduce((sum, input) => sum + widthOf(input.block, blocks), 0);
  return ROW / 2 + texts.join('').length * LETTER + inner;
}

/** Places for what comes out of a block: side by side in its row, before the script, where none of its blocks is. */
export function placesBeside(
  block: BlockRecord,
  freed: readonly string[],
  blocks: Record<string, BlockRecord>,
  script: {x: number; y: number}
): Array<{x: number; y: number}> {
  const y = script.y + depthOf(block, blocks);
  let {x} = script;
  return freed.map(id => ({x: (x -= widthOf(id, blocks) + ROW), y}));
}
