import type {BlockRecord} from '../../project/records';
import {unusedId} from './special-operators';

/**
 * Damaged files link blocks to ones that are gone, to two parents, or in a circle, in which everything that follows
 * links would run for ever. Afterwards every block hangs from one parent at most, and every chain has an end.
 */
export function mendLinks(blocks: Record<string, BlockRecord>): void {
  const parents = new Map<string, string>();
  const claim = (child: string | null | undefined, parent: string): string | null => {
    if (!child || !Object.hasOwn(blocks, child) || child === parent || parents.has(child)) return null;
    parents.set(child, parent);
    return child;
  };
  // Some programs write a value once and refer to it from several inputs.
  const claimValue = (child: string | null, parent: string): string | null => {
    const claimed = claim(child, parent);
    const value = child && !claimed && Object.hasOwn(blocks, child) ? blocks[child] : null;
    if (!value?.shadow || Object.keys(value.inputs).length) return claimed;
    const id = unusedId(value.id, parent, blocks);
    blocks[id] = {...structuredClone(value), id};
    return claim(id, parent);
  };
  for (const id of Object.keys(blocks)) {
    const block = blocks[id];
    for (const input of Object.values(block.inputs)) {
      const isOwnShadow = input.block === input.shadow;
      input.block = claimValue(input.block, id);
      input.shadow = isOwnShadow ? input.block : claimValue(input.shadow, id);
    }
    block.next = claim(block.next, id);
    for (const shadow of block.obscuredHeadShadows ?? []) claim(shadow, id);
  }
  cutCircles(blocks, parents);
  for (const id of Object.keys(blocks)) {
    const block = blocks[id];
    block.parent = parents.get(id) ?? null;
    if (block.parent === null) continue;
    block.topLevel = false;
    delete block.x;
    delete block.y;
  }
}

function cutCircles(blocks: Record<string, BlockRecord>, parents: Map<string, string>): void {
  // Each block with the start of the walk that passed it; who comes back to their own walk went in a circle.
  const passed = new Map<string, string>();
  for (const start of parents.keys()) {
    let id: string | undefined = start;
    while (id !== undefined && !passed.has(id)) {
      passed.set(id, start);
      id = parents.get(id);
    }
    if (id !== undefined && passed.get(id) === start) detach(id, blocks, parents);
  }
}

function detach(id: string, blocks: Record<string, BlockRecord>, parents: Map<string, string>): void {
  const parent = blocks[parents.get(id)!];
  parents.delete(id);
  if (parent.next === id) parent.next = null;
  for (const input of Object.values(parent.inputs)) {
    if (input.block === id) input.block = null;
    if (input.shadow === id) input.shadow = null;
  }
  Object.assign(blocks[id], {topLevel: true, x: blocks[id].x ?? 0, y: blocks[id].y ?? 0});
}
