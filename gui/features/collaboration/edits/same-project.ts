import type {DrawableTarget} from '../../../../project/drawable-target';
import type {BlockMutation, BlockRecord} from '../../../../project/records';
import {originalsOf} from '../../../../vm/operations/originals';
import type {VM} from '../../../../vm/virtual-machine';

/**
 * The project, one line for each of its parts. Two members hold the same one when they have the same lines: all that is
 * saved, but not what running scripts change, such as values of variables, and sprites' places. Extensions are left out
 * too: everybody may refuse one.
 */
export function* describeProject({runtime}: VM): Generator<string> {
  for (const [place, target] of originalsOf(runtime).entries()) yield* describeTarget(target, place);
  for (const {family, fallback, system} of runtime.fontManager.fonts) yield line('font', family, fallback, system);
}

const line = (...parts: unknown[]): string => JSON.stringify(parts);
/** Places are whole numbers on their way. */
const round = (value: unknown): number => Math.round(Number(value) || 0) + 0;

function* describeTarget(target: DrawableTarget, place: number): Generator<string> {
  const {id, isStage} = target;
  yield line('target', id, isStage ? 'Stage' : target.getName(), place);
  for (const variable of Object.values(target.variables))
    yield line('variable', id, variable.id, variable.name, variable.type, Boolean(variable.isCloud));
  for (const [i, {name, md5, rotationCenterX, rotationCenterY}] of target.getCostumes().entries())
    yield line('costume', id, i, name, md5, round(rotationCenterX), round(rotationCenterY));
  for (const [i, {name, md5}] of target.getSounds().entries()) yield line('sound', id, i, name, md5);
  for (const {id: comment, blockId, text, x, y, width, height, minimized} of Object.values(target.comments))
    yield line('comment', id, comment, blockId, text, [x, y, width, height].map(round), Boolean(minimized));
  for (const {id: frame, title, x, y, width, height, collapsed, blocks} of Object.values(target.frames))
    yield line(
      'frame',
      id,
      frame,
      title,
      [x, y, width, height].map(round),
      Boolean(collapsed),
      collapsed ? blocks : []
    );
  const blocks = target.blocks._blocks;
  for (const block in blocks) yield `${id} ${describeBlock(blocks[block])}`;
}

function describeBlock(block: BlockRecord): string {
  const inputs = Object.values(block.inputs)
    // Those that the block has lost stay behind in some copies.
    .filter(input => input.block)
    .map(input => [input.name, input.block, input.shadow])
    .toSorted(byName);
  const fields = Object.values(block.fields)
    .map(({name, value}) => [name, String(value ?? '')])
    .toSorted(byName);
  return line(
    'block',
    block.id,
    block.opcode,
    // One that its block has lost is no longer said to be in it, but comes out of a file as if it were.
    block.shadow ? null : (block.parent ?? null),
    block.next ?? null,
    Boolean(block.shadow),
    block.topLevel ? [round(block.x), round(block.y)] : null,
    inputs,
    fields,
    block.mutation ? describeMutation(block.mutation) : null,
    block.comment ?? null,
    Boolean(block.booleanToggle)
  );
}

const byName = ([a]: unknown[], [b]: unknown[]): number => (String(a) < String(b) ? -1 : 1);

function describeMutation({tagName: _, children, ...attributes}: BlockMutation): unknown {
  return [
    Object.entries(attributes)
      .map(([name, value]) => [name, typeof value === 'object' ? JSON.stringify(value) : String(value)])
      .toSorted(byName),
    (children ?? []).map(describeMutation)
  ];
}

/** Scripts, keys and the pointer go on while a large project is read. */
const LONGEST_TASK = 8;

/** A short form of that description; null when the project is no longer `isCurrent` before all of it was read. */
export async function digestProject(vm: VM, isCurrent: () => boolean): Promise<string | null> {
  let [first, second] = [0, 0];
  let end = performance.now() + LONGEST_TASK;
  for (const part of describeProject(vm)) {
    const [a, b] = hash(part);
    // A sum, for the order in which things were made differs from member to member.
    first = (first + a) >>> 0;
    second = (second + b) >>> 0;
    if (performance.now() < end) continue;
    await new Promise(resolve => setTimeout(resolve));
    if (!isCurrent()) return null;
    end = performance.now() + LONGEST_TASK;
  }
  return isCurrent() ? `${first.toString(36)}-${second.toString(36)}` : null;
}

/** How far two digests are apart. Edits that both copies get leave that as it is. */
export function distanceOf(a: string, b: string): string {
  const [first, second] = [a, b].map(digest => digest.split('-').map(part => parseInt(part, 36)));
  return first.map((part, i) => (part - second[i]) >>> 0).join('-');
}

function hash(text: string): [number, number] {
  let [a, b] = [0x811c9dc5, 0x1b873593];
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    a = Math.imul(a ^ code, 16777619);
    b = Math.imul(b ^ code, 2246822519);
  }
  // Without this, what differs in the last letters only would differ in few digits.
  a = Math.imul(a ^ (a >>> 15), 2246822519);
  b = Math.imul(b ^ (b >>> 13), 3266489917);
  return [(a ^ (a >>> 16)) >>> 0, (b ^ (b >>> 16)) >>> 0];
}
