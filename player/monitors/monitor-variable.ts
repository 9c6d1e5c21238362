import type {Variable} from '../../project/variable';
import type {VM} from '../../vm/virtual-machine';

/** A target without an id is the stage. */
const ownerId = (vm: VM, targetId: string | null | undefined): string =>
  targetId || (vm.runtime.getTargetForStage()?.id ?? '');

export const getMonitorVariable = (vm: VM, targetId: string | null | undefined, variableId: string): Variable | null =>
  vm.runtime.getTargetById(ownerId(vm, targetId))?.lookupVariableById(variableId) ?? null;

/** Lists are copies, which the caller may change. */
export function getMonitorVariableValue(vm: VM, targetId: string | null | undefined, variableId: string): any {
  const value = getMonitorVariable(vm, targetId, variableId)?.value;
  return Array.isArray(value) ? [...value] : value;
}

/** For the user's own edits: they are changes of the project. Cloud variables are sent on. */
export function setMonitorVariableValue(
  vm: VM,
  targetId: string | null | undefined,
  variableId: string,
  value: unknown
): void {
  if (vm.setVariableValue(ownerId(vm, targetId), variableId, value)) vm.runtime.emitProjectChanged();
}
