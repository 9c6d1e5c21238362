/*
 * Gathers what a project holds beyond its text and media, as one plain object to be kept beside
 * them. `describeRest` relies on `folders` and `targets` running in parallel, so a target's
 * position finds its folder, its sprite key and its own rest. `describeTarget` reduces one target
 * to missing assets, values the text has no form for, frames and unusual attributes of custom
 * blocks. On the way up, `filled` and `withoutGaps` drop whatever is empty, so an ordinary project
 * leaves little behind.
 */
import {emptyRecord} from '../../common/empty-record';
import type {BlockEntry, FrameEntry, MonitorEntry, ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import {blankCostume} from '../../serialization/sb3/target-records';
import {spriteKeys, type ProjectRest, type RestFrame, type TargetRest} from '../project-rest';
import {parameterKinds, VARIABLE} from '../slots';
import {fileKey} from './media';
import {readTextList} from './procedures';
import type {Survey} from './survey';
import {hasLoneSurrogate} from './values';

/** What every save writes anew. It would be a change in every commit. */
const RENEWED = new Set(['semver', 'vm', 'agent', 'platform', 'createdAt', 'savedAt', 'edited']);

export function describeRest(
  project: ProjectEntry,
  folders: readonly string[],
  {slots, messages}: Survey,
  monitors: MonitorEntry[],
  has: (key: string) => boolean
): ProjectRest {
  const {targets, meta, extensionStorage} = project;
  const unsaid = targets.flatMap(({broadcasts}) => Object.values(broadcasts ?? {})).filter(name => !messages.has(name));
  // The stage is left out, so its folder finds no key below and adds nothing to `order`.
  const names = new Map(targets.flatMap(({name, isStage}, i) => (isStage ? [] : [[folders[i], name]])));
  const keys = spriteKeys(names);
  // A target with nothing to say stays in the array as undefined. Removing it would shift the
  // positions that `stage` and `ofSprites` look up.
  const rests = targets.map(target => filled(withoutGaps(describeTarget(target, has))));
  return {
    order: folders.flatMap(folder => keys.get(folder) ?? []),
    ...withoutGaps({
      meta: filled(Object.fromEntries(Object.entries(meta ?? {}).filter(([key]) => !RENEWED.has(key)))),
      messages: filled([...new Set(unsaid)]),
      monitors: filled(monitors),
      boxes: filled(slots),
      extensionStorage: extensionStorage && filled(extensionStorage),
      stage: rests[targets.findIndex(({isStage}) => isStage)],
      ofSprites: filled(
        Object.fromEntries(
          rests.flatMap((rest, i) => (rest && !targets[i].isStage ? [[keys.get(folders[i])!, rest]] : []))
        )
      )
    })
  };
}

/**
 * Works for arrays as well as records, since an empty array has no keys either.
 */
const filled = <T extends object>(value: T): T | undefined => (Object.keys(value).length ? value : undefined);

/**
 * Only undefined is dropped. Null, false and 0 stay, so a `currentCostume` of 0 survives.
 */
function withoutGaps<T extends object>(value: T): T {
  return Object.fromEntries(Object.entries(value).filter(([, member]) => member !== undefined)) as T;
}

/** Every target without a costume gets this one anyway. */
const isBlank = ({isStage, costumes}: TargetEntry): boolean =>
  costumes?.length === 1 && isDeepEqual(costumes[0], blankCostume(isStage));
/**
 * The order of the outer keys does not matter, but that of keys in nested objects does.
 */
const isDeepEqual = (a: object, b: object): boolean =>
  JSON.stringify(Object.entries(a).sort()) === JSON.stringify(Object.entries(b).sort());

function describeTarget(target: TargetEntry, has: (key: string) => boolean): TargetRest {
  // The keys are positions in the list: with two costumes of which only the second has no file,
  // the result is `{"1": …}`.
  const missing = <T extends {assetId: string; dataFormat: string; name: string}>(list: readonly T[] = []) =>
    filled(Object.fromEntries([...list.entries()].filter(([, asset]) => !has(fileKey(asset)))));
  // This is undefined for the blank costume and also when no costume is missing. In both cases
  // `currentCostume` is left out below.
  const costumes = isBlank(target) ? undefined : missing(target.costumes);
  const values = Object.entries(target.variables ?? {}).filter(([, [, value]]) => !isWritable(value));
  return {
    costumes,
    sounds: missing(target.sounds),
    currentCostume: costumes && target.currentCostume,
    values: filled(Object.fromEntries(values.map(([id, [, value]]) => [id, value]))),
    extensionStorage: target.extensionStorage && filled(target.extensionStorage),
    frames: filled(Object.values(target.frames ?? {}).map(frame => describeFrame(frame, target))),
    procedures: filled(describeProcedures(target))
  };
}

/** Nothing, and halves of characters, have no form in the text. */
export const isWritable = (value: unknown): boolean =>
  value !== null && value !== undefined && !(typeof value === 'string' && hasLoneSurrogate(value));

function describeFrame({blocks = [], ...frame}: FrameEntry, target: TargetEntry): RestFrame {
  const places = blocks.flatMap(id => {
    const block = Object.hasOwn(target.blocks, id) ? target.blocks[id] : null;
    // Loose variables and lists are arrays that carry their own position, unlike blocks, which
    // have `x` and `y`.
    if (Array.isArray(block)) return block[0] === VARIABLE || block.length > 3 ? [[block[3], block[4]]] : [];
    return block?.topLevel ? [[block.x, block.y]] : [];
  });
  // Rounded as in the `at` of a script's header, so that the two can be matched. What is not a
  // number becomes 0: `[10.4, undefined]` gives `[10,0]`.
  const texts = places.map(place => JSON.stringify(place.map(value => Math.round(Number(value)) || 0)));
  // The texts are sorted as strings, so `[10,0]` comes before `[9,0]`. That order depends only on
  // the places, not on how the blocks are listed. Scripts that share a rounded place leave one
  // entry.
  return {...frame, ...(texts.length && {scripts: [...new Set(texts)].sort().map(text => JSON.parse(text))})};
}

const SAID = ['tagName', 'children', 'proccode', 'argumentids', 'argumentnames', 'warp', 'global', 'customcolor'];

/** Attributes of custom blocks beside those that `def` has words for. */
function describeProcedures({blocks}: TargetEntry): Record<string, Record<string, unknown>> {
  const procedures: Record<string, Record<string, unknown>> = emptyRecord();
  for (const block of Object.values(blocks ?? {}) as BlockEntry[]) {
    const {mutation} = block;
    if (block.opcode !== 'procedures_prototype' || typeof mutation?.proccode !== 'string') continue;
    const {proccode, argumentdefaults} = mutation;
    const defaults = readTextList(argumentdefaults);
    // For `jump %s fast %b` the usual defaults are an empty text and `false`. A missing default
    // counts as empty, which is usual for `%s` but not for `%b`.
    const isUsual = parameterKinds(proccode).every((kind, i) => (defaults[i] ?? '') === (kind === 'b' ? 'false' : ''));
    const more = Object.entries(mutation).filter(
      ([key]) => !SAID.includes(key) && !(key === 'argumentdefaults' && isUsual)
    );
    // When several prototypes share a proccode, the first one with something to add wins.
    if (more.length) procedures[proccode] ??= Object.fromEntries(more);
  }
  return procedures;
}
