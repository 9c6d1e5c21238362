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
  return Object.values(runtime.getTargetForStage()?.blocks._blocks ?? {}).flatMap(({opcode, mutation}) => {
    if (opcode !== 'procedures_prototype' || String(mutation?.global) !== 'true') return [];
    const element = document.createElementNS(null, 'mutation');
    for (const name of attributes) {
      const value = mutation![name] ?? defaults[name];
      if (value === undefined) continue;
      element.setAttribute(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
    }
    return element;
  });
}
