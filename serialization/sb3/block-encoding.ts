/*
 * Translates the blocks of a target between the records that the program works with and the
 * shorter form in files. On the way out, special and variadic operators are rewritten where there
 * are some, then each block becomes an entry or a primitive, and primitives move into the inputs
 * that refer to them. Writing whole blocks skips both the rewriting and the short forms. On the
 * way in, the parsed record itself is changed: primitives are expanded into blocks, and defaults
 * fill what an entry leaves out.
 */
import {emptyRecord, setOwn} from '../../common/empty-record';
import {vmLog as log} from '../../common/logger';
import type {BlockField, BlockInput, BlockRecord} from '../../project/records';
import {getExtensionIdForOpcode} from './extension-id';
import {
  SPECIAL_VARIABLES,
  VARIADIC_PREFIXES,
  type BlockEntries,
  type BlockEntry,
  type FieldArray,
  type InputArray,
  type InputValue,
  type Primitive
} from './format';
import {expandPrimitive, mayStandAlone, toPrimitive} from './primitives';
import {toSavable} from './savable';
import {splitVariadicOperators, writeSpecialOperators} from './special-operators';

export type BlockMap = Record<string, BlockRecord>;

/**
 * The blocks of a target as files hold them, and the extensions that they come from in the order of first use. The set
 * collects the operators that were written as variables.
 */
export function serializeBlocks(
  blocks: BlockMap,
  specialOperators = new Set<string>()
): [entries: BlockEntries, extensionIds: string[]] {
  const opcodes = opcodesOf(blocks);
  const usesAny = (record: object): boolean => Object.keys(record).some(opcode => opcodes.has(opcode));
  let written = blocks;
  if (usesAny(SPECIAL_VARIABLES)) written = writeSpecialOperators(written, specialOperators);
  if (usesAny(VARIADIC_PREFIXES)) written = splitVariadicOperators(written);
  // The ids come from the blocks as they were given, so rewriting operators cannot change which
  // extensions the file names.
  return [encodeBlocks(written, false), extensionsOf(blocks, opcodes)];
}

/** Every block as a record of its own under its own id, for those who must find it again by that id. */
export function serializeWholeBlocks(blocks: BlockMap): [entries: BlockEntries, extensionIds: string[]] {
  return [encodeBlocks(blocks, true), extensionsOf(blocks)];
}

/** Thousands of blocks share a few of them, so that whatever only depends on the opcode is looked up once. */
function opcodesOf(blocks: BlockMap): Set<string> {
  const opcodes = new Set<string>();
  for (const id in blocks) if (blocks[id]) opcodes.add(blocks[id].opcode);
  return opcodes;
}

/**
 * Opcodes that give the same id leave one entry, at the place of the first. Built-in categories
 * give undefined and drop out.
 */
export const extensionsOf = (blocks: BlockMap, opcodes = opcodesOf(blocks)): string[] => [
  ...new Set([...opcodes].map(getExtensionIdForOpcode).filter(id => id !== undefined))
];

/**
 * Works in two passes, because an input may refer to a block that comes later in the map. The
 * first encodes every block, the second replaces ids of primitives in the inputs by the
 * primitives. With keepWhole there are no primitives, so the second pass changes nothing.
 */
function encodeBlocks(blocks: BlockMap, keepWhole: boolean): BlockEntries {
  const entries = new Map<string, BlockEntry | Primitive>();
  for (const id of Object.keys(blocks)) {
    const block = blocks[id];
    if (!block) continue;
    // A comment finds its block by the id, which the short form does not keep.
    const primitive = keepWhole || block.comment ? null : toPrimitive(block);
    entries.set(id, primitive ?? encodeBlock(block, keepWhole));
  }
  const inlined = new Set<string>();
  for (const entry of entries.values()) {
    if (Array.isArray(entry)) continue;
    for (const input of Object.values(entry.inputs!)) {
      // Index 0 holds the relation, so the ids start at 1. An input [3, 'a', 'b'] where only b
      // became a primitive ends as [3, 'a', primitive of b].
      for (let i = 1; i < input.length; i++) {
        const primitive = entries.get(input[i] as string);
        if (!Array.isArray(primitive)) continue;
        inlined.add(input[i] as string);
        // One that may stand alone goes in as a copy of its first three elements. What follows
        // them is kept only if it stays an entry of its own.
        input[i as 1] = mayStandAlone(primitive) ? (primitive.slice(0, 3) as Primitive) : primitive;
      }
    }
  }
  const result: BlockEntries = emptyRecord();
  for (const [id, entry] of entries) {
    // What an input has taken in must not be written a second time under its own id.
    if (inlined.has(id)) continue;
    if (!Array.isArray(entry) || mayStandAlone(entry)) result[id] = entry;
    else log.warn(`Found an unexpected top level primitive with block ID: ${id}; deleting it from serialized blocks.`);
  }
  return result;
}

function encodeBlock(block: BlockRecord, keepWhole: boolean): BlockEntry {
  const entry: BlockEntry = {
    opcode: block.opcode,
    next: block.next ?? null,
    parent: block.parent ?? null,
    inputs: {},
    fields: {},
    shadow: Boolean(block.shadow),
    topLevel: Boolean(block.topLevel)
  };
  for (const name of Object.keys(block.inputs)) setOwn(entry.inputs!, name, encodeInput(block.inputs[name]));
  for (const name of Object.keys(block.fields)) setOwn(entry.fields!, name, encodeField(block.fields[name]));
  if (block.topLevel) {
    // A missing position rounds to NaN, which becomes 0 here, as does the -0 that -0.4 rounds to.
    entry.x = Math.round(block.x!) || 0;
    entry.y = Math.round(block.y!) || 0;
  }
  if (block.mutation) entry.mutation = block.mutation;
  if (block.comment) entry.comment = block.comment;
  if (keepWhole && block.obscuredHeadShadows) entry.obscuredHeadShadows = block.obscuredHeadShadows;
  return entry;
}

/**
 * Relation 1 means that block and shadow are the same, 2 that there is no shadow, 3 that a shadow
 * lies beside the block. So a over a gives [1, a], a alone [2, a], a over b [3, a, b], and an
 * empty input [1, null].
 */
function encodeInput({block = null, shadow = null}: BlockInput): InputArray {
  if (block === shadow) return [1, shadow];
  return shadow === null ? [2, block] : [3, block, shadow];
}

function encodeField(field: BlockField): FieldArray {
  const value = toSavable(field.value);
  // The length of the array tells whether the field had an id at all: an undefined id is written
  // as null, a field without the key gets one element.
  return 'id' in field ? [value, field.id ?? null] : [value];
}

/** Opcodes of blocks that have moved into the patching extension since, with their number of arguments. */
const PATCH_PREFIX = 'pelmorautils_';
const PATCH_BLOCKS: Record<string, [opcode: string, argumentCount: number]> = {
  patchreporter: ['patching_jsreporter', 1],
  patchreporter2: ['patching_jsreporter', 2],
  patchreporter3: ['patching_jsreporter', 3],
  patchboolean: ['patching_jsboolean', 1],
  patchcommand: ['patching_jscommand', 1],
  patchcommand2: ['patching_jscommand', 2],
  patchcommand3: ['patching_jscommand', 3]
};
const PATCH_INPUTS: Record<string, string> = {A: 'ARG1', B: 'ARG2', C: 'ARG3'};

/** Turns the blocks of a file into block records, in place. */
export function deserializeBlocks(entries: Record<string, any>): BlockMap {
  // The ids are listed beforehand, so blocks that are added to the record during the loop are not
  // visited by it.
  for (const id of Object.keys(entries)) {
    const entry = entries[id];
    if (Array.isArray(entry)) {
      if (!expandPrimitive(entry, null, false, entries, id)) delete entries[id];
      continue;
    }
    if (typeof entry !== 'object' || entry === null) {
      delete entries[id];
      continue;
    }
    // Must come before the inputs are decoded, because decodeInputs copies each key into the name
    // of its input.
    movePatchBlock(entry);
    entry.id = id;
    entry.next ??= null;
    entry.parent ??= null;
    entry.shadow = Boolean(entry.shadow);
    // Whoever leaves it out means a script where nothing holds the block.
    entry.topLevel = Boolean(entry.topLevel ?? (!entry.parent && !entry.shadow));
    entry.inputs = decodeInputs(entry.inputs ?? {}, id, entries);
    entry.fields = decodeFields(entry.fields ?? {});
  }
  // Needs a pass of its own after all inputs are decoded. An operator_not that has a parent and
  // holds nothing is marked; one with no inputs at all counts too, as every is true for an empty
  // list.
  for (const block of Object.values(entries as BlockMap)) {
    if (
      block.opcode === 'operator_not' &&
      block.parent &&
      Object.values(block.inputs).every(input => !input.block && !input.shadow)
    ) {
      block.booleanToggle = true;
    }
  }
  return entries;
}

/**
 * Example: pelmorautils_patchcommand2 with the inputs A and B becomes patching_jscommand with ARG1
 * and ARG2 and an itemcount of '2'. Inputs of other names keep them, and a suffix outside the
 * table leaves the entry untouched.
 */
function movePatchBlock(entry: any): void {
  if (!entry.opcode?.startsWith(PATCH_PREFIX)) return;
  const suffix = entry.opcode.slice(PATCH_PREFIX.length);
  if (!Object.hasOwn(PATCH_BLOCKS, suffix)) return;
  const [opcode, argumentCount] = PATCH_BLOCKS[suffix];
  entry.opcode = opcode;
  entry.inputs = Object.fromEntries(
    Object.entries(entry.inputs ?? {}).map(([name, input]) => [PATCH_INPUTS[name] ?? name, input])
  );
  entry.mutation = {tagName: 'mutation', children: [], itemcount: String(argumentCount)};
}

export function decodeInputs(
  inputs: Record<string, any>,
  parent: string,
  blocks: Record<string, any>
): Record<string, BlockInput> {
  const decoded: Record<string, BlockInput> = {};
  for (const name of Object.keys(inputs)) {
    const input = inputs[name];
    if (!Array.isArray(input)) continue;
    const [relation, first, second] = input as [number, InputValue, InputValue];
    // For relation 1 the value is expanded once and the result used for both, so that block and
    // shadow stay equal and encodeInput finds relation 1 again.
    const block = expandPrimitive(first, parent, relation === 1, blocks);
    const shadow = relation === 1 ? block : relation === 2 ? null : expandPrimitive(second, parent, true, blocks);
    setOwn(decoded, name, {name, block, shadow});
  }
  return decoded;
}

const VARIABLE_FIELDS: Record<string, string> = {BROADCAST_OPTION: 'broadcast_msg', VARIABLE: '', LIST: 'list'};

export function decodeFields(fields: Record<string, any>): Record<string, BlockField> {
  const decoded: Record<string, BlockField> = {};
  for (const name of Object.keys(fields)) {
    const field = fields[name];
    if (!Array.isArray(field)) continue;
    const read: BlockField = {name, value: field[0]};
    // An id of null is kept, so that encodeField writes two elements again.
    if (field.length > 1) read.id = field[1];
    if (Object.hasOwn(VARIABLE_FIELDS, name)) read.variableType = VARIABLE_FIELDS[name];
    setOwn(decoded, name, read);
  }
  return decoded;
}
