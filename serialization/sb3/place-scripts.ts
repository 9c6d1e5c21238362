import type {BlockRecord} from '../../project/records';

/** Of the block editor's units. */
const ROW = 48;
const GAP = 48;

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

/** Roughly: a row for each block of a stack, and one for the lower arm of each block with a stack in it. */
function heightOf(id: string | null, blocks: Record<string, BlockRecord>): number {
  let height = 0;
  for (let block = id && blocks[id]; block; block = block.next && blocks[block.next]) {
    height += ROW;
    for (const {name, block: inner} of Object.values(block.inputs)) {
      if (name.startsWith('SUBSTACK')) height += Math.max(ROW, heightOf(inner, blocks)) + ROW;
    }
  }
  return height;
}
