/*
 * Decides whether a rebuilt project can be patched into the running one or has to be loaded anew.
 * The comparison goes from wide to narrow: metadata, the list of targets, then for each target its
 * properties, broadcasts, variables and code. The first difference that a patch can't carry ends
 * it with a reason. Targets that differ in code or in a sprite's own variables become patches, for
 * which compareScripts names the scripts. Equality goes by canonicalJson, so the order of members
 * is ignored but that of arrays counts.
 */
import type {BlockEntries, CommentEntry, ProjectEntry, TargetEntry} from '../../../../serialization/sb3/format';

/** What a rebuilt project asks for. */
export type Decision = {kind: 'reload'; reason: string} | {kind: 'patch'; targets: TargetPatch[]};

/** The scripts of one target are others than before. */
export interface TargetPatch {
  /** "Stage", or the sprite's name. */
  key: string;
  /**
   * The target as it is after the rebuild.
   */
  entry: TargetEntry;
  /** The sprite's own variables are others, too. */
  replacesVariables: boolean;
  /** Ids of the scripts that changed; null when more than scripts has to be drawn anew. */
  scripts: ScriptChanges | null;
}
export interface ScriptChanges {
  /**
   * Includes scripts that are new.
   */
  changed: string[];
  removed: string[];
}

/** A text for each value, the same for equal ones: members in the order of their names. */
export function canonicalJson(value: unknown): string {
  // No text of JSON begins so.
  if (value === undefined) return '?';
  if (value === null || typeof value !== 'object') return JSON.stringify(value);
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(',')}]`;
  const members = Object.keys(value)
    .sort()
    .map(name => `${JSON.stringify(name)}:${canonicalJson((value as Record<string, unknown>)[name])}`);
  return `{${members.join(',')}}`;
}

const differ = (a: unknown, b: unknown): boolean => canonicalJson(a) !== canonicalJson(b);
const pick = (record: object, names: readonly string[]): unknown[] =>
  names.map(name => (record as Record<string, unknown>)[name]);

export const keyOf = ({isStage, name}: Pick<TargetEntry, 'isStage' | 'name'>): string => (isStage ? 'Stage' : name);

/**
 * Defaults make a missing member equal to an empty or null one, so leaving it out does not cause a
 * reload.
 */
const metadata = (project: ProjectEntry): unknown => [
  project.extensions ?? [],
  project.monitors ?? [],
  ...pick(project, ['extensionURLs', 'extensionStorage', 'customFonts', 'meta']).map(member => member ?? null)
];
const STAGE_PROPERTIES = ['tempo', 'videoTransparency', 'videoState', 'textToSpeechLanguage'];
/**
 * A sprite's place and looks are among these, so moving it from x 0 to x 7 in the source asks for
 * a reload.
 */
const SPRITE_PROPERTIES = ['visible', 'x', 'y', 'size', 'direction', 'draggable', 'rotationStyle'];
const properties = (target: TargetEntry): unknown => [
  ...pick(target, ['isStage', 'name', 'currentCostume', 'volume', 'layerOrder']),
  target.costumes ?? [],
  target.sounds ?? [],
  target.extensionStorage ?? null,
  ...pick(target, target.isStage ? STAGE_PROPERTIES : SPRITE_PROPERTIES)
];
const variables = ({variables: scalars = {}, lists = {}}: TargetEntry): unknown => [scalars, lists];

/** Scripts can be exchanged while the project runs; whatever else has changed takes a new load. */
export function decide(before: ProjectEntry, now: ProjectEntry): Decision {
  const reload = (reason: string): Decision => ({kind: 'reload', reason});
  if (differ(metadata(before), metadata(now))) return reload('global project metadata changed');
  // Sorted, so the same targets in another order pass here; a changed layerOrder is still found
  // among the properties.
  const keys = now.targets.map(keyOf).sort();
  if (differ(before.targets.map(keyOf).sort(), keys)) return reload('target list changed');
  const targets: TargetPatch[] = [];
  for (const key of keys) {
    // Both finds succeed, because the lists of keys were just found equal.
    const [old, entry] = [before, now].map(({targets: all}) => all.find(target => keyOf(target) === key)!);
    if (differ(properties(old), properties(entry))) return reload(`${key} assets or properties changed`);
    const hasOtherMessages = differ(old.broadcasts ?? {}, entry.broadcasts ?? {});
    const hasOtherVariables = differ(variables(old), variables(entry));
    if (entry.isStage && (hasOtherMessages || hasOtherVariables)) {
      return reload('stage variables, lists, or broadcasts changed');
    }
    if (hasOtherMessages) return reload(`${key} broadcasts changed`);
    const hasOtherCode = differ([old.blocks ?? {}, old.comments ?? {}], [entry.blocks ?? {}, entry.comments ?? {}]);
    // Changed variables alone are enough for a patch; its lists of scripts may then be empty.
    if (!hasOtherCode && !hasOtherVariables) continue;
    targets.push({key, entry, replacesVariables: hasOtherVariables, scripts: compareScripts(old, entry)});
  }
  return {kind: 'patch', targets};
}

function compareScripts(before: TargetEntry, now: TargetEntry): ScriptChanges | null {
  const freeComments = ({comments = {}}: TargetEntry): unknown =>
    Object.fromEntries(Object.entries(comments).filter(([, {blockId}]) => !blockId));
  // A comment without a block belongs to no script, so no script's id could stand for its change.
  if (differ(freeComments(before), freeComments(now))) return null;
  const [old, scripts] = [before, now].map(findScripts);
  // A new id has no old text and so counts as changed. If the script click gives way to key, the
  // answer is changed key, removed click.
  return {
    changed: [...scripts].filter(([id, script]) => old.get(id) !== script).map(([id]) => id),
    removed: [...old.keys()].filter(id => !scripts.has(id))
  };
}

/** By the id of its first block, a text for all that belongs to a script. */
function findScripts({blocks = {}, comments = {}}: TargetEntry): Map<string, string> {
  const ofBlock = new Map<string, Array<[string, CommentEntry]>>();
  for (const [id, comment] of Object.entries(comments)) {
    if (comment.blockId) ofBlock.set(comment.blockId, [...(ofBlock.get(comment.blockId) ?? []), [id, comment]]);
  }
  // A loose variable or list block is stored as an array, without a topLevel member, and is a
  // script by itself.
  const tops = Object.entries(blocks)
    .filter(([, block]) => Array.isArray(block) || block.topLevel)
    .map(([id]) => id);
  return new Map(
    tops.sort().map(top => {
      const script = reachFrom(top, blocks);
      // Comments attached to the script's blocks are part of the text, so editing one marks the
      // script as changed.
      return [top, canonicalJson([script, Object.keys(script).map(id => ofBlock.get(id))])];
    })
  );
}

function reachFrom(top: string, blocks: BlockEntries): BlockEntries {
  const found: BlockEntries = {};
  const waiting: unknown[] = [top];
  while (waiting.length) {
    const id = waiting.pop();
    // Skips literal values, which are arrays, and ids without a block. Blocks already found are
    // skipped too, so links that form a circle can't keep the loop going.
    if (typeof id !== 'string' || Object.hasOwn(found, id) || !Object.hasOwn(blocks, id)) continue;
    const block = (found[id] = blocks[id]);
    if (Array.isArray(block)) continue;
    // The first item of an input is a number for its kind; the rest are block ids or literals. [1,
    // [4, '10']] adds just [4, '10'], which is then skipped, yet the value still counts as part of
    // its block.
    waiting.push(block.next, ...Object.values(block.inputs ?? {}).flatMap(input => input.slice(1)));
  }
  return found;
}
