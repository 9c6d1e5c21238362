import type {VM} from '../../../../vm/virtual-machine';

/**
 * Whether another custom block already has this name. A sprite's blocks must differ among themselves and from those
 * that all sprites share; a shared one must differ from every block of the project.
 */
export function isNameTaken({runtime, editingTarget}: VM, code: string, oldCode: string, isGlobal: boolean): boolean {
  const name = code.toLowerCase();
  if (!name) return false;
  const stage = runtime.getTargetForStage();
  const targets = isGlobal
    ? runtime.targets.filter(({isOriginal}) => isOriginal)
    : [...new Set([stage, editingTarget])];
  return targets.some(target =>
    Object.values(target?.blocks._blocks ?? {}).some(({opcode, mutation}) => {
      if (opcode !== 'procedures_prototype' || !mutation?.proccode) return false;
      const other = String(mutation.proccode).toLowerCase();
      const isShared = String(mutation.global) === 'true';
      // Calls would find this one, which is the stage's own, and not the one that is shared.
      const isInTheWay = isGlobal && !isShared && target === stage && target !== editingTarget;
      return (
        other === name &&
        (other !== oldCode.toLowerCase() || isInTheWay) &&
        (isGlobal || target === editingTarget || isShared)
      );
    })
  );
}
