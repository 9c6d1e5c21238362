/*
 * Collects what callers elsewhere need to know of the stage's custom blocks: prototypes marked
 * global become mutation elements, and without a stage the list is empty. A second check tells
 * whether an original sprite calls a procedure that it does not define itself.
 */
import type {VM} from '../../../vm/virtual-machine';

const attributes = [
  'proccode',
  'argumentids',
  'argumentnames',
  'argumentdefaults',
  'warp',
  'global',
  'customcolor',
  'customFolder'
];
const defaults: Record<string, string> = {
  proccode: '',
  argumentids: '[]',
  argumentnames: '[]',
  argumentdefaults: '[]',
  warp: 'false'
};

/** The signatures on the stage that every sprite may call. */
export function globalProcedureMutations({runtime}: VM): Element[] {
  const blocks = runtime.getTargetForStage()?.blocks;
  if (!blocks) return [];
  const records = Object.values(blocks._blocks);
  // A return block stands for its script's top block; a prototype under the same top block gets
  // return="1" below.
  const reporters = new Set(
    records.flatMap(({id, opcode}) => (opcode === 'procedures_return' ? blocks.getTopLevelScript(id) : []))
  );
  return records.flatMap(({id, opcode, mutation}) => {
    if (opcode !== 'procedures_prototype' || String(mutation?.global) !== 'true') return [];
    const element = document.createElementNS(null, 'mutation');
    for (const name of attributes) {
      // customcolor and customFolder have no default, so they are left out when missing.
      const value = mutation![name] ?? defaults[name];
      if (value === undefined) continue;
      element.setAttribute(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
    }
    if (reporters.has(blocks.getTopLevelScript(id))) element.setAttribute('return', '1');
    return element;
  });
}

/** Whether a sprite calls the stage's procedure of this name. */
export const isCalledBySprites = ({runtime}: VM, code: string): boolean =>
  runtime.targets.some(
    ({isOriginal, isStage, blocks}) =>
      isOriginal && !isStage && !blocks.getProcedureDefinition(code) && blocks.callsProcedure(code)
  );
