/*
 * Turns small targets into the entries of a project file and reads such entries back into small
 * targets. On the way out each script is flattened to records, and one set gathers the special
 * opcodes of all targets; after the last target their variables go to the first entry, so the
 * stage has to come first. On the way back each script is rebuilt by following block ids from its
 * top block. Costumes, sounds and layer order are not carried back.
 */
import {emptyRecord} from '../../../common/empty-record';
import {
  SPECIAL_VARIABLES,
  type BlockEntry,
  type InputValue,
  type ProjectEntry,
  type TargetEntry
} from '../../../serialization/sb3/format';
import {serializeBlocks} from '../../../serialization/sb3/block-encoding';
import {toSavable} from '../../../serialization/sb3/savable';
import {toRecords, type SmallBlock, type SmallScript, type SmallTarget} from '../../engine/small-project';

/** Small projects as project files hold them, and back: for everything that changes such files. */

export function toProjectFile(targets: readonly SmallTarget[]): ProjectEntry {
  const special = new Set<string>();
  const entries = targets.map((target, i) => toEntry(target, i, special));
  for (const opcode of special) {
    const {name, value} = SPECIAL_VARIABLES[opcode];
    entries[0].variables[name] = [name, value];
  }
  return {
    targets: entries,
    monitors: [],
    extensions: [],
    meta: {semver: '3.0.0', vm: '0.2.0', agent: ''}
  };
}

function toEntry(
  {name, scripts = [], variables = {}}: SmallTarget,
  layerOrder: number,
  special: Set<string>
): TargetEntry {
  const records = scripts.flatMap(script => toRecords(script));
  // Blocks are keyed by id, so ids have to differ within a target: of two records with the same id
  // only the last would be written.
  const [blocks] = serializeBlocks(Object.fromEntries(records.map(record => [record.id, record])), special);
  const entry: TargetEntry = {
    isStage: name === 'Stage',
    name,
    variables: emptyRecord(),
    lists: emptyRecord(),
    broadcasts: emptyRecord(),
    blocks,
    comments: {},
    currentCostume: 0,
    costumes: [],
    sounds: [],
    layerOrder
  };
  for (const [id, value] of Object.entries(variables)) {
    // Only the exact text 'message' marks a broadcast; 'message!' is still the value of a
    // variable. The key serves as both id and name.
    if (value === 'message') entry.broadcasts[id] = id;
    else if (Array.isArray(value)) entry.lists[id] = [id, toSavable(value) as unknown[]];
    else entry.variables[id] = [id, toSavable(value)];
  }
  return entry;
}

export function fromProjectFile({targets}: ProjectEntry): SmallTarget[] {
  return targets.map(({name, blocks, variables, lists, broadcasts}) => {
    const value = (held: InputValue): string | SmallBlock | null => {
      // A slot holds a block id, an array with a plain value, or null when nothing is in it. Plain
      // values come back as text, so [4, 10] gives '10'.
      if (!Array.isArray(held)) return held === null ? null : block(blocks[held] as BlockEntry);
      const [code, text, id] = held;
      if (code === 12) return {opcode: 'data_variable', fields: {VARIABLE: [text, id]}};
      if (code === 13) return {opcode: 'data_listcontents', fields: {LIST: [text, id]}};
      return String(text);
    };
    const block = ({opcode, inputs = {}, fields = {}, mutation}: BlockEntry): SmallBlock => ({
      opcode,
      inputs: Object.fromEntries(
        Object.entries(inputs).flatMap(([input, [, held]]) => {
          // An empty value slot is left out of the inputs, but an empty SUBSTACK stays, as a
          // script without blocks.
          const content = input.startsWith('SUBSTACK') ? chain(held as string) : value(held);
          return content === null ? [] : [[input, content]];
        })
      ),
      fields: Object.fromEntries(Object.entries(fields).map(([field, [text, id]]) => [field, id ? [text, id] : text])),
      ...(mutation && {mutation})
    });
    const chain = (first: string | null | undefined): SmallScript => {
      const script: SmallScript = [];
      for (let id = first; id; id = (blocks[id] as BlockEntry).next) script.push(block(blocks[id] as BlockEntry));
      return script;
    };
    // Only these blocks start a script; the others are reached from them through next and inputs.
    const tops = Object.keys(blocks).filter(id => (blocks[id] as BlockEntry).topLevel);
    return {
      name,
      scripts: tops.map(chain),
      variables: {
        ...Object.fromEntries(Object.entries({...variables, ...lists}).map(([id, [, content]]) => [id, content])),
        ...Object.fromEntries(
          Object.values(broadcasts)
            .sort()
            .map(message => [message, 'message'])
        )
      }
    };
  });
}
