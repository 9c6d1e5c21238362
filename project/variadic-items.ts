import type {BlockMutation} from './records';

const FEWEST = 2;
const MOST = 20;

/** How many operands an operator block with a growing row of inputs has. */
export function variadicItemCount(block: {mutation?: BlockMutation | null}): number {
  const count = parseInt(block.mutation?.itemcount, 10);
  return count >= FEWEST ? Math.min(count, MOST) : FEWEST;
}
