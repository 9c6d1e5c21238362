/*
 * Drops costumes and sounds whose names the project's blocks do not give. A first pass over the
 * targets collects names into one record per target, plus a record of backdrops that the targets
 * share, because a sprite may name a backdrop of the stage. The second pass filters the media, so
 * it must wait until the first has seen the last target. Where a block may choose its name at run
 * time, that kind is marked as open and its list stays whole.
 */
import type {BlockEntry, InputValue, ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import {packLog as log} from './problems';

/** The names that a project's blocks give; `all` when a name may be anything. */
interface Use {
  names: Set<string>;
  all: boolean;
}
interface TargetUse {
  costumes: Use;
  sounds: Use;
}
/**
 * A function and not a constant, because the records are changed while names are collected and
 * must not share one set.
 */
const noUse = (): Use => ({names: new Set(), all: false});

/** Menus that name media, and the blocks that take a name without one. */
const MENUS: Record<string, 'costumes' | 'sounds' | 'backdrops'> = {
  looks_costume: 'costumes',
  looks_backdrops: 'backdrops',
  sound_sounds_menu: 'sounds'
};
const TAKERS: Record<string, 'costumes' | 'sounds' | 'backdrops'> = {
  looks_switchcostumeto: 'costumes',
  looks_switchbackdropto: 'backdrops',
  sound_play: 'sounds',
  sound_playuntildone: 'sounds'
};
const ANY_BACKDROP = ['next backdrop', 'previous backdrop', 'random backdrop'];

/** Drops the costumes and sounds that no block can reach. */
export function pruneUnusedMedia({targets}: ProjectEntry, verbose = false): void {
  const backdrops = noUse();
  const uses = targets.map((target): TargetUse => {
    const use = {costumes: noUse(), sounds: noUse()};
    for (const block of Object.values(target.blocks)) {
      // The spread copies references, so marks land in this target's own records and in the shared
      // one for backdrops.
      if (!Array.isArray(block) && block.opcode) noteMedia(block, target, {...use, backdrops});
    }
    return use;
  });
  targets.forEach((target, i) => {
    const {costumes, sounds} = uses[i];
    const names = new Set([...costumes.names, ...(target.isStage ? backdrops.names : [])]);
    if (!costumes.all && !(target.isStage && backdrops.all)) pruneCostumes(target, names, verbose);
    if (!sounds.all) pruneSounds(target, sounds.names, verbose);
  });
}

function noteMedia(block: BlockEntry, {blocks}: TargetEntry, uses: TargetUse & {backdrops: Use}): void {
  // Anything but a text, such as null for a name that is not known beforehand, opens the whole
  // kind.
  const note = (kind: keyof typeof uses, name: unknown): void => {
    if (typeof name !== 'string' || (kind === 'backdrops' && ANY_BACKDROP.includes(name))) uses[kind].all = true;
    else uses[kind].names.add(name);
  };
  const {opcode, inputs = {}, fields = {}} = block;
  if (opcode === 'looks_nextcostume') uses.costumes.all = true;
  if (opcode === 'looks_nextbackdrop') uses.backdrops.all = true;
  if (opcode === 'event_whenbackdropswitchesto') note('backdrops', fields.BACKDROP?.[0]);
  const blockAt = (value: InputValue | undefined): BlockEntry | null =>
    typeof value === 'string' && Object.hasOwn(blocks, value) ? (blocks[value] as BlockEntry) : null;
  for (const [, active, ...covered] of Object.values(inputs)) {
    const held = [active, ...covered].map(blockAt).filter(found => found !== null);
    const menus = held.filter(({opcode: menu}) => Object.hasOwn(MENUS, menu));
    for (const menu of menus) {
      // An active menu gives the name in its first field. A menu covered by another block gives
      // null, since that block may answer with any name.
      const name = menu === blockAt(active) ? Object.values(menu.fields ?? {})[0]?.[0] : null;
      note(MENUS[menu.opcode], name);
    }
    if (!Object.hasOwn(TAKERS, opcode)) continue;
    // A literal gives its second entry as the name. A block that covers no menu leaves the name
    // open.
    if (Array.isArray(active)) note(TAKERS[opcode], active[0] > 11 ? null : active[1]);
    else if (held.length && !menus.length) uses[TAKERS[opcode]].all = true;
  }
}

function pruneCostumes(target: TargetEntry, names: ReadonlySet<string>, verbose: boolean): void {
  const {costumes} = target;
  // The current costume stays even if no block names it. With costumes a, b, c, index 2 and only
  // "a" named, a and c remain and the index becomes 1. An index of 7 is first clamped to 2.
  const current = costumes[Math.min(Math.max(0, target.currentCostume), costumes.length - 1)];
  target.costumes = costumes.filter(costume => costume === current || names.has(String(costume.name)));
  if (target.costumes.length < costumes.length) target.currentCostume = target.costumes.indexOf(current);
  report(target, costumes.length - target.costumes.length, 'costume', verbose);
}

function pruneSounds(target: TargetEntry, names: ReadonlySet<string>, verbose: boolean): void {
  const {sounds} = target;
  target.sounds = sounds.filter(({name}) => names.has(String(name)));
  report(target, sounds.length - target.sounds.length, 'sound', verbose);
}

function report({name}: TargetEntry, removed: number, kind: string, verbose: boolean): void {
  if (removed && verbose) log.info(`[pack] ${name}: removed ${removed} unused ${kind}(s)`);
}
