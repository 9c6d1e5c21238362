/*
 * Turns the monitors of a project into "watch" lines for the target that owns them.
 * describeMonitors drops the untouched ones, finds the owner of each other one and asks watchLine
 * for its text; whatever gets no line is handed back whole in others, so that it is not lost.
 */
import type {MonitorEntry, ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import {numberText, quote} from './names';

const KINDS: Record<string, {word: string; param: string; ids: 'variables' | 'lists'; modes: readonly string[]}> = {
  data_variable: {word: 'var', param: 'VARIABLE', ids: 'variables', modes: ['default', 'large', 'slider']},
  data_listcontents: {word: 'list', param: 'LIST', ids: 'lists', modes: ['list']}
};

export interface Watches {
  /** The lines of each target. */
  lines: ReadonlyMap<TargetEntry, string[]>;
  /** Monitors that show something else, or that have no place on the stage yet. */
  others: MonitorEntry[];
}

export function describeMonitors({targets, monitors}: ProjectEntry): Watches {
  const lines = new Map<TargetEntry, string[]>(targets.map(target => [target, []]));
  const others: MonitorEntry[] = [];
  const stage = targets.find(target => target.isStage);
  for (const monitor of Array.isArray(monitors) ? monitors : []) {
    if (isUntouched(monitor)) continue;
    const {spriteName} = monitor;
    // Without a sprite name the monitor is the stage's. The search by name passes over the stage,
    // so a sprite of the same name is still found.
    const owner = spriteName ? targets.find(target => !target.isStage && target.name === spriteName) : stage;
    const line = owner && watchLine(monitor, owner);
    if (line) lines.get(owner)!.push(line);
    else others.push(monitor);
  }
  return {lines, others};
}

/** Whether the monitor was never seen: switched on, a new one would be the same. */
export function isUntouched({
  mode,
  x,
  y,
  width,
  height,
  visible,
  sliderMin,
  sliderMax,
  isDiscrete
}: MonitorEntry): boolean {
  const isPlain = !width && !height && !sliderMin && (sliderMax ?? 100) === 100 && isDiscrete !== false;
  return visible === false && x === null && y === null && (mode === 'default' || mode === 'list') && isPlain;
}

function watchLine(monitor: MonitorEntry, owner: TargetEntry): string | null {
  const {opcode, id, mode, x, y, width = 0, height = 0, visible, sliderMin = 0, sliderMax = 100, isDiscrete} = monitor;
  const kind = Object.hasOwn(KINDS, opcode) ? KINDS[opcode] : null;
  // The defaults above stand in for undefined alone: a null place or size is not finite and sends
  // the monitor to others.
  if (!kind?.modes.includes(mode) || ![x, y, width, height].every(Number.isFinite)) return null;
  const named = owner[kind.ids] ?? {};
  // The id leads to the variable, whatever it was called when its monitor was made.
  const name = Object.hasOwn(named, id) ? named[id][0] : undefined;
  if (name === undefined) return null;
  // A name may occur twice in one target. It means the first entry, so a monitor of a later one
  // must add its id.
  const [first] = Object.entries(named).find(([, entry]) => entry[0] === name)!;
  // Parts at their defaults are left out. A slider for score from -5 to 5 at 5,6 gives: watch var
  // "score" slider at 5,6 range -5,5;
  return `watch ${kind.word} ${quote(name)}${[
    mode === 'large' || mode === 'slider' ? ` ${mode}` : '',
    x || y ? ` at ${numberText(x)},${numberText(y)}` : '',
    width || height ? ` size ${numberText(width)}x${numberText(height)}` : '',
    kind.word === 'var' && (sliderMin !== 0 || sliderMax !== 100)
      ? ` range ${numberText(sliderMin)},${numberText(sliderMax)}`
      : '',
    kind.word === 'var' && isDiscrete === false ? ' continuous' : '',
    visible === false ? ' hidden' : '',
    first === id ? '' : ` id ${quote(id)}`
  ].join('')};`;
}
