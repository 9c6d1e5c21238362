import type {VM} from '../../vm/virtual-machine';
import {guiLog} from '../../ui/desktop/gui-log';
import type {EditorProps, ProjectStatistics} from '../base/editor-props';
import type {AppState} from '../base/reducers/app-state';

/** Counts over every target, the stage and clones included. */
export function getProjectStatistics(vm: VM, projectName = '', language = ''): ProjectStatistics {
  const {targets} = vm.runtime;
  const count = (of: (target: (typeof targets)[0]) => number): number =>
    targets.reduce((sum, target) => sum + of(target), 0);
  const countVariables = (areLists: boolean): number =>
    count(target => Object.values(target.variables).filter(variable => (variable.type === 'list') === areLists).length);
  return {
    projectName,
    language,
    spriteCount: targets.length,
    blocksCount: count(({sprite}) => Object.keys(sprite.blocks._blocks).length),
    costumesCount: count(({sprite}) => sprite.costumes.length),
    listsCount: countVariables(true),
    scriptCount: count(({sprite}) => sprite.blocks._scripts.length),
    soundsCount: count(({sprite}) => sprite.sounds.length),
    variablesCount: countVariables(false)
  };
}

/** Tells a page around the editor, if it wants to know, what has happened to the project, and how large that is. */
export function reportStatistics(
  {scratchGui: {vm, projectTitle}, locales}: AppState,
  {onProjectTelemetryEvent}: EditorProps,
  event: string
): void {
  try {
    onProjectTelemetryEvent?.(event, getProjectStatistics(vm, projectTitle, locales.locale));
  } catch (error) {
    guiLog.error('Telemetry error', event, error);
  }
}
