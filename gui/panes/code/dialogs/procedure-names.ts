import type {VM} from '../../../../vm/virtual-machine';

/**
 * Whether another custom block already has this name. A sprite's blocks must differ among themselves and from those
 * that all sprites share; a shared one must differ from every block of the project.
 */
export function isNameTaken({runtime, editingTarget}: VM, code: string, oldCode: string, isGlobal: boolean): boolean {
  const name = code.toLowerCase();
  if (!name) return false;
  const targets = isGlobal
    ? runtime.targets.filter(({isOriginal}) => isOriginal)
    : [...new Set([runtime.getTargetForStage(), editingTarget])];
  return targets.some(target =>
    Object.values(target?.blocks._blocks ?? {}).some(({opcode, mutation}) => {
      if (opcode !== 'procedures_prototype' || !mutation?.proccode) return false;
      const other = String(mutation.proccode).toLowerCase();
      return (
        other === name &&
        other !== oldCode.toLowerCase() &&
        (isGlobal || target === editingTarget || String(mutation.global) === 'true')
      );
    })
  );
}
