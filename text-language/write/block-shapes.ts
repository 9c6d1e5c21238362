import type {
  BlockEntries,
  BlockEntry,
  FieldArray,
  InputArray,
  InputValue,
  Primitive
} from '../../serialization/sb3/format';
import {primitiveKind} from '../../serialization/sb3/primitives';

/** What an input holds; the value under it where a damaged project lost the one above. */
export function activeOf(input: InputArray | undefined): InputValue {
  return Array.isArray(input) ? (input[1] ?? input[2] ?? null) : null;
}

/** The block that an input or another block names; null if there is none. */
export function blockAt(blocks: BlockEntries, id: unknown): BlockEntry | null {
  if (typeof id !== 'string' || !Object.hasOwn(blocks, id)) return null;
  const block = blocks[id];
  return Array.isArray(block) || typeof block?.opcode !== 'string' ? null : block;
}

export const isBranch = (input: string): boolean => input.startsWith('SUBSTACK');

export const fieldCount = ({fields}: BlockEntry): number => Object.keys(fields ?? {}).length;

/** A field that is no variable, list or message. */
export const isPlainField = (field: FieldArray | undefined): field is [string] =>
  typeof field?.[0] === 'string' && (field[1] === undefined || field[1] === null);

/** The choice of a menu whose field is called like the input that it stands in. */
export function choiceOf(menu: BlockEntry, input: string): string | null {
  const field = menu.fields?.[input];
  const isPlain = fieldCount(menu) === 1 && !Object.keys(menu.inputs ?? {}).length && !menu.mutation;
  return isPlain && isPlainField(field) ? field[0] : null;
}

/** Some programs write boxes and variables as whole blocks. */
export function toPrimitive({opcode, fields}: BlockEntry): Primitive | null {
  const kind = primitiveKind(opcode);
  const field = kind && fields?.[kind.field];
  return field ? [kind.code, ...field] : null;
}
