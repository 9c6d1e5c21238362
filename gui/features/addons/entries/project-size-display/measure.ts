import type {BlockRecord} from '../../../../../project/records';
import type {DrawableTarget} from '../../../../../project/drawable-target';
import {serializeBlocks, type BlockMap} from '../../../../../serialization/sb3/block-encoding';
import {savableList} from '../../../../../serialization/sb3/savable';
import type {Stop} from '../../../../../common/event-emitter';
import type {VM} from '../../../../../vm/virtual-machine';

/** Of a sprite or the stage. */
export interface Measured {
  blocks: number;
  bytes: number;
}

/** So many milliseconds at a time, or less while a frame is due: nobody notices them. */
const SLICE = 8;
const PAUSE = 600;
/** Of larger scripts so many blocks are measured, and stand for those beside them. */
const SAMPLES = 1000;
const encoder = new TextEncoder();
const bytesOf = (value: unknown): number => encoder.encode(JSON.stringify(value) ?? '').length;

/** A block with the fields in it, as files hold them. */
function withFields(block: BlockRecord, all: BlockMap): BlockMap {
  const own: BlockMap = {[block.id]: block};
  for (const {shadow} of Object.values(block.inputs)) if (shadow && all[shadow]) own[shadow] = all[shadow];
  return own;
}

function* measure(target: DrawableTarget): Generator<void, Measured> {
  const media = [...target.getCostumes(), ...target.getSounds()];
  let bytes = media.reduce((sum, {asset}) => sum + (asset?.data?.byteLength ?? 0), 0);
  bytes += bytesOf(media.map(({name, asset}) => [name, asset?.assetId, asset?.dataFormat]));
  for (const {id, name, value} of Object.values(target.variables)) {
    // Long lists are many values.
    const items = Array.isArray(value) ? value : [value];
    for (let i = 0; i < items.length; i += 1000) {
      bytes += bytesOf(savableList(items.slice(i, i + 1000)));
      yield;
    }
    bytes += bytesOf([id, name]);
  }
  for (const {text} of Object.values(target.comments)) bytes += bytesOf(text);
  const all = target.blocks._blocks;
  const blocks = Object.values(all).filter(({shadow}) => !shadow);
  const step = Math.ceil(blocks.length / SAMPLES) || 1;
  for (let i = 0; i < blocks.length; i += step) {
    const ofStep = Math.min(step, blocks.length - i);
    bytes += ofStep * bytesOf(serializeBlocks(withFields(blocks[i], all))[0]);
    yield;
  }
  return {blocks: blocks.length, bytes};
}

/** Others than the edited target get or lose whole scripts, costumes and sounds: what is dropped on their tile. */
const partsOf = (target: DrawableTarget): string =>
  [Object.keys(target.blocks._blocks), target.getCostumes(), target.getSounds()].map(({length}) => length).join();

/**
 * Measures everything once, and after an edit only the target that is edited and those that have got or lost something.
 * `tell` gets what is known, by target id.
 */
export function followSizes(vm: VM, tell: (sizes: ReadonlyMap<string, Measured>) => void): Stop {
  const {runtime} = vm;
  let sizes = new Map<string, Measured & {parts: string}>();
  let waiting: DrawableTarget[] = [];
  let work: {target: DrawableTarget; parts: string; steps: Generator<void, Measured>} | null = null;
  let idle = 0;
  let timer = 0;

  const go = (idleTime: IdleDeadline): void => {
    const end = performance.now() + (idleTime.didTimeout ? SLICE : Math.min(SLICE, idleTime.timeRemaining()));
    while (performance.now() < end) {
      const target = work?.target ?? waiting.shift();
      if (!target) return tell(sizes);
      if (!work) {
        const parts = partsOf(target);
        if (target !== vm.editingTarget && sizes.get(target.id)?.parts === parts) continue;
        work = {target, parts, steps: measure(target)};
      }
      const {done, value} = work.steps.next();
      if (!done) continue;
      sizes = new Map(sizes).set(target.id, {...(value as Measured), parts: work.parts});
      work = null;
    }
    idle = requestIdleCallback(go, {timeout: 500});
  };
  const begin = (): void => {
    waiting = runtime.targets.filter(({isOriginal}) => isOriginal);
    const ids = new Set(waiting.map(({id}) => id));
    sizes = new Map([...sizes].filter(([id]) => ids.has(id)));
    work = null;
    cancelIdleCallback(idle);
    idle = requestIdleCallback(go, {timeout: 500});
  };
  const beginSoon = (): void => {
    clearTimeout(timer);
    timer = window.setTimeout(begin, PAUSE);
  };
  const ends = [
    runtime.listen('PROJECT_CHANGED', beginSoon),
    runtime.listen('PROJECT_LOADED', () => {
      sizes.clear();
      beginSoon();
    })
  ];
  beginSoon();
  return () => {
    for (const end of ends) end();
    clearTimeout(timer);
    cancelIdleCallback(idle);
  };
}
