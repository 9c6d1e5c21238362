import type {BlockEntry, TargetEntry} from '../../serialization/sb3/format';
import {VARIABLE} from '../slots';
import type {BlockLinks} from './links';
import {isFreeName} from './names';
import {prototypeOf, type TargetProcedures} from './procedures';

const LOCAL = /^!local_[A-Za-z0-9]+_(.+)$/;
/** Blocks that can name a script's own variable by its short name. */
const ABLE = ['data_variable', 'data_setvariableto', 'data_changevariableby', 'control_for_each'];

/** Full name → the name in the source. */
export type LocalVariables = ReadonlyMap<string, string>;

/**
 * The variables that `local` made, by the first block of their script. One that two scripts use, or that its script never
 * sets, is a variable like any other.
 */
export function findLocals(
  {variables, blocks}: TargetEntry,
  links: BlockLinks,
  watched: ReadonlySet<string>,
  {parametersOf}: TargetProcedures
): Map<string, LocalVariables> {
  const locals = new Map<string, Map<string, string>>();
  const names = Object.entries(variables ?? {}).flatMap(([id, [name]]) =>
    LOCAL.test(name) && !watched.has(id) ? [name] : []
  );
  if (!names.length) return locals;
  const uses = new Map(names.map(name => [name, {scripts: new Set<string | null>(), isSet: false, isPlain: true}]));
  const note = (name: unknown, id: string, block: BlockEntry, isPlain: boolean): void => {
    const use = uses.get(name as string);
    if (!use) return;
    use.scripts.add(links.topOf(id));
    use.isSet ||= block.opcode === 'data_setvariableto';
    use.isPlain &&= isPlain;
  };
  for (const id of Object.keys(blocks)) {
    const block = blocks[id];
    if (Array.isArray(block)) {
      uses.delete(String(block[1]));
      continue;
    }
    for (const key in block.fields) note(block.fields[key]?.[0], id, block, ABLE.includes(block.opcode));
    for (const key in block.inputs) {
      // What stands under a reporter is not written.
      const value = block.inputs[key]?.[1];
      if (Array.isArray(value) && value[0] === VARIABLE) note(value[1], id, block, key !== 'BROADCAST_INPUT');
    }
  }
  for (const [name, {scripts, isSet, isPlain}] of uses) {
    const [, short] = LOCAL.exec(name)!;
    const [script] = scripts;
    if (scripts.size !== 1 || !script || !isSet || !isPlain || !isFreeName(short)) continue;
    const own = locals.get(script) ?? new Map<string, string>();
    const prototype = prototypeOf(blocks, blocks[script]);
    const parameters = prototype ? parametersOf(prototype) : [];
    if ([...own.values(), ...parameters.map(({ident}) => ident)].includes(short)) continue;
    locals.set(script, own.set(name, short));
  }
  return locals;
}
