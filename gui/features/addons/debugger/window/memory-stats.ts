/*
 * Counts the clones, variables and lists of a project, and how much they hold, in one walk over
 * the runtime's targets.
 */
import type {VM} from '../../../../../vm/virtual-machine';

export interface MemoryStats {
  cloneCount: number;
  variableCount: number;
  variableChars: number;
  listCount: number;
  listItems: number;
}

/** Clones have no variables of their own kind, but what theirs hold counts. */
export function collectMemoryStats({runtime}: VM): MemoryStats {
  const stats: MemoryStats = {
    cloneCount: runtime._cloneCounter,
    variableCount: 0,
    variableChars: 0,
    listCount: 0,
    listItems: 0
  };
  for (const {isOriginal, variables} of runtime.targets) {
    for (const id in variables) {
      const {type, value} = variables[id];
      if (type === '') {
        if (isOriginal) stats.variableCount++;
        // Numbers add nothing: '12' counts as two chars, 12 as none.
        if (typeof value === 'string') stats.variableChars += value.length;
      } else if (type === 'list') {
        if (isOriginal) stats.listCount++;
        // Items count by number, whatever their length.
        if (Array.isArray(value)) stats.listItems += value.length;
      }
    }
  }
  return stats;
}
