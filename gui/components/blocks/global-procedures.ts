/*
 * Works out from raw block records which procedures of the stage are global, and whether sprites
 * use them. Signatures become mutation elements; calls are matched by procedure code alone.
 */
import type {DrawableTarget} from '../../../project/drawable-target';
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
/**
 * Attributes missing here, such as the colour, are left out when the record lacks them.
 */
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
  // Holds the top block of each script that contains a return, so that a prototype in the same
  // script is marked as returning a value.
  const reporters = new Set(
    records.flatMap(({id, opcode}) => (opcode === 'procedures_return' ? blocks.getTopLevelScript(id) : []))
  );
  return records.flatMap(({id, opcode, mutation}) => {
    // The flag may be stored as a boolean or as text; both pass.
    if (opcode !== 'procedures_prototype' || String(mutation?.global) !== 'true') return [];
    const element = document.createElementNS(null, 'mutation');
    for (const name of attributes) {
      const value = mutation![name] ?? defaults[name];
      if (value === undefined) continue;
      element.setAttribute(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
    }
    if (reporters.has(blocks.getTopLevelScript(id))) element.setAttribute('return', '1');
    return element;
  });
}

/**
 * A sprite with its own definition of the same code is skipped by the caller, since its calls mean
 * that one.
 */
const hasCalls = ({blocks}: DrawableTarget, code: string): boolean =>
  Object.values(blocks._blocks).some(
    ({opcode, mutation}) => opcode === 'procedures_call' && mutation?.proccode === code
  );

/** Whether a sprite calls the stage's procedure of this name. */
export const isCalledBySprites = ({runtime}: VM, code: string): boolean =>
  runtime.targets.some(
    target =>
      target.isOriginal && !target.isStage && !target.blocks.getProcedureDefinition(code) && hasCalls(target, code)
  );
