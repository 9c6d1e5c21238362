import {readSignature} from '../project/block-container';
import type {BlockRecord} from '../project/records';

/**
 * Many programs leave out the reporters that stand for the inputs in a custom block's definition, where people drag them
 * from. Answers the missing ones. Their ids follow from the block's, so that every copy of the project has the same.
 */
export function addMissingInputs(
  prototype: BlockRecord,
  isPresent: (id: string | null) => boolean = () => false
): BlockRecord[] {
  const {id: parent, inputs, mutation} = prototype;
  if (!mutation) return [];
  const [names, ids] = readSignature(mutation);
  const kinds = String(mutation.proccode).match(/(?<!\\)%[nbs]/g) ?? [];
  return kinds.flatMap((kind, i) => {
    const name = ids[i];
    if (typeof name !== 'string' || (Object.hasOwn(inputs, name) && isPresent(inputs[name].block))) return [];
    const id = parent + name;
    inputs[name] = {name, block: id, shadow: id};
    return {
      id,
      opcode: kind === '%b' ? 'argument_reporter_boolean' : 'argument_reporter_string_number',
      inputs: {},
      fields: {VALUE: {name: 'VALUE', value: String(names[i] ?? '')}},
      next: null,
      parent,
      shadow: true,
      topLevel: false
    };
  });
}
