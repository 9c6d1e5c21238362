/*
 * Turns the watch declarations of the targets into monitor records and merges them by id into
 * those that the project has. A name is looked up first, which also settles whether the monitor is
 * tied to a sprite; a failed lookup becomes a warning and a problem, and the loop goes on.
 */
import type {MonitorEntry} from '../../serialization/sb3/format';
import type {WatchDecl} from '../parser/syntax';
import {packLog as log} from './problems';
import type {ProjectBuild, TargetBuild} from './project-build';

/** Makes the monitors that the sources declare. A later one for the same variable replaces the earlier. */
export function addWatchMonitors(build: ProjectBuild, names: ReadonlyMap<TargetBuild, string>): void {
  // Setting an id that is there already replaces the record but keeps its place in the list.
  const monitors = new Map((build.project.monitors ?? []).map(monitor => [monitor.id, monitor]));
  for (const target of build.targets) {
    for (const {watch, path} of target.watches) {
      const found = findWatched(build, target, watch);
      if (found) {
        // Final names come from `names` because `packPlinkenTree` renames the targets only after
        // this call.
        const sprite = watch.sprite ?? (found.isGlobal ? null : names.get(target)!);
        monitors.set(found.id, monitorOf(watch, found.id, sprite));
        continue;
      }
      const kind = watch.isList ? 'list' : 'variable';
      const message = `watch ${watch.isList ? 'list' : 'var'} ${JSON.stringify(watch.name)}: no such ${kind}, skipped`;
      log.warn(`[plinken] ${message}`);
      build.problems.add(path, message, {line: watch.line});
    }
  }
  build.project.monitors = [...monitors.values()];
}

/** The id of a watched variable or list, and whether it belongs to all sprites. */
function findWatched(
  {stage}: ProjectBuild,
  own: TargetBuild,
  {isList, name, id, sprite}: WatchDecl
): {id: string; isGlobal: boolean} | null {
  const part = isList ? 'lists' : 'variables';
  const ofStage = stage?.[part].ids.get(name);
  // A given id is taken unchecked. Otherwise the target's own entry hides one of the same name on
  // the stage.
  const key = id ?? own[part].ids.get(name) ?? ofStage;
  return key === undefined ? null : {id: key, isGlobal: !sprite && (own === stage || key === ofStage)};
}

function monitorOf(watch: WatchDecl, id: string, spriteName: string | null): MonitorEntry {
  const {isList, name, mode, width, height, x, y, visible, sliderMin, sliderMax, isDiscrete} = watch;
  return {
    id,
    mode: isList ? 'list' : (mode ?? 'default'),
    opcode: isList ? 'data_listcontents' : 'data_variable',
    params: isList ? {LIST: name} : {VARIABLE: name},
    spriteName,
    value: isList ? [] : 0,
    width: width ?? 0,
    height: height ?? 0,
    x: x ?? 0,
    y: y ?? 0,
    visible,
    ...(!isList && {sliderMin: sliderMin ?? 0, sliderMax: sliderMax ?? 100, isDiscrete})
  };
}
