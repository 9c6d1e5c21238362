import {emptyRecord} from '../../common/empty-record';
import type {BlockEntries, BlockEntry, ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import type {CompiledScript, CompiledTarget, EmittedBlock} from './emitted';

/**
 * A copy of the project with the compiled scripts in it. A script that names a block of the project takes the place of
 * that block's script.
 */
export function mergeCompiledScripts(project: ProjectEntry, compiled: readonly CompiledTarget[]): ProjectEntry {
  const targets = project.targets.map((target): TargetEntry => ({...target, blocks: copyBlocks(target.blocks)}));
  for (const {name, scripts} of compiled) {
    const blocks = targets.find(target => target.name === name)?.blocks;
    if (blocks) mergeScripts(blocks, scripts);
  }
  return {...project, targets};
}

function copyBlocks(blocks: BlockEntries | undefined): BlockEntries {
  const copy: BlockEntries = emptyRecord();
  for (const [id, block] of Object.entries(blocks ?? {})) {
    copy[id] = Array.isArray(block) ? block : {...block, inputs: {...block.inputs}};
  }
  return copy;
}

function mergeScripts(blocks: BlockEntries, scripts: readonly CompiledScript[]): void {
  // All old scripts go first, or a new block could fall with one of them.
  const links = scripts.map(({oldTopId, blocks: own}) =>
    oldTopId && Object.keys(own).length && Object.hasOwn(blocks, oldTopId) ? takeOut(blocks, oldTopId) : null
  );
  scripts.forEach((script, i) => {
    const own = Object.values(script.blocks);
    for (const block of own) blocks[block.id] = block;
    const link = links[i];
    if (!link) return;
    const top = topOf(script, own);
    const owner = link.owner && blocks[link.owner];
    if (!owner || Array.isArray(owner)) {
      top.topLevel = true;
      return;
    }
    if (link.input === null) owner.next = top.id;
    else owner.inputs![link.input] = owner.inputs![link.input].with(1, top.id) as never;
    top.parent = link.owner;
    top.topLevel = false;
    delete top.x;
    delete top.y;
  });
}

function topOf({newTopId, blocks}: CompiledScript, own: EmittedBlock[]): EmittedBlock {
  return (
    (newTopId === null ? undefined : blocks[newTopId]) ??
    own.find(block => block.topLevel && !block.parent) ??
    own.find(block => !block.parent) ??
    own[0]
  );
}

interface Link {
  /** The block that led to the script; null when it stood by itself. */
  owner: string | null;
  /** Null for the block above. */
  input: string | null;
}

/** Deletes a script and answers what led to it. */
function takeOut(blocks: BlockEntries, topId: string): Link {
  const link = findLink(blocks, topId);
  const waiting = [topId];
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    const block = Object.hasOwn(blocks, id) ? blocks[id] : undefined;
    if (!block) continue;
    delete blocks[id];
    if (Array.isArray(block)) continue;
    const held = Object.values(block.inputs ?? {}).flatMap(input => input.slice(1));
    waiting.push(...[block.next, ...held].filter(child => typeof child === 'string'));
  }
  return link;
}

function findLink(blocks: BlockEntries, id: string): Link {
  for (const [owner, block] of Object.entries(blocks)) {
    if (Array.isArray(block)) continue;
    if (block.next === id) return {owner, input: null};
    const input = Object.entries((block as BlockEntry).inputs ?? {}).find(([, [, active]]) => active === id);
    if (input) return {owner, input: input[0]};
  }
  return {owner: null, input: null};
}
