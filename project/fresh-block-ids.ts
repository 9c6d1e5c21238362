import {randomId} from '../common/random-id';
import type {BlockRecord} from './records';

/** Gives the blocks new ids, in place. Links among them stay; links to other blocks become empty. */
export function assignFreshBlockIds(blocks: readonly BlockRecord[]): void {
  const fresh = new Map<string, string>();
  for (const block of blocks) {
    const id = randomId();
    fresh.set(block.id, id);
    block.id = id;
  }
  const renew = (id: string | null | undefined): string | null => (id ? (fresh.get(id) ?? null) : null);
  for (const block of blocks) {
    for (const input of Object.values(block.inputs)) {
      input.block = renew(input.block);
      input.shadow = renew(input.shadow);
    }
    block.parent = renew(block.parent);
    block.next = renew(block.next);
    if (block.obscuredHeadShadows) block.obscuredHeadShadows = block.obscuredHeadShadows.map(renew);
  }
}
