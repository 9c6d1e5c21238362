/**
 * Sets of kinds of value, a bit for each kind. A node's type holds every kind that its value can have at run time.
 * The order counts for `stringifyType`.
 */
export const InputType = {
  NUMBER_POS_INF: 0x1,
  NUMBER_POS_INT: 0x2,
  NUMBER_POS_FRACT: 0x4,
  NUMBER_POS_REAL: 0x6,
  NUMBER_ZERO: 0x8,
  NUMBER_NEG_ZERO: 0x10,
  NUMBER_NEG_INT: 0x20,
  NUMBER_NEG_FRACT: 0x40,
  NUMBER_NEG_REAL: 0x60,
  NUMBER_NEG_INF: 0x80,
  NUMBER_NAN: 0x100,
  NUMBER_ANY_ZERO: 0x18,
  NUMBER_INF: 0x81,
  NUMBER_POS: 0x7,
  NUMBER_NEG: 0xe0,
  NUMBER_WHOLE: 0xa,
  NUMBER_INT: 0x3a,
  NUMBER_INDEX: 0x1bb,
  NUMBER_FRACT: 0x44,
  NUMBER_REAL: 0x7e,
  NUMBER: 0xff,
  NUMBER_OR_NAN: 0x1ff,
  NUMBER_INTERPRETABLE: 0x12ff,
  /** A text that reads as a number. */
  STRING_NUM: 0x200,
  STRING_NAN: 0x400,
  /** Exactly "true" or "false". */
  STRING_BOOLEAN: 0x800,
  STRING: 0xe00,
  BOOLEAN: 0x1000,
  BOOLEAN_INTERPRETABLE: 0x1800,
  ANY: 0x1fff,
  /** A list of red, green and blue; no value that a project can hold. */
  COLOR: 0x2000
} as const;

/** The kind of a number, as a type of one bit. */
export function getNumberInputType(value: unknown): number {
  if (typeof value !== 'number') throw new Error('Expected a number.');
  if (value === Infinity) return InputType.NUMBER_POS_INF;
  if (value === -Infinity) return InputType.NUMBER_NEG_INF;
  if (value < 0) return Number.isInteger(value) ? InputType.NUMBER_NEG_INT : InputType.NUMBER_NEG_FRACT;
  if (value > 0) return Number.isInteger(value) ? InputType.NUMBER_POS_INT : InputType.NUMBER_POS_FRACT;
  if (Number.isNaN(value)) return InputType.NUMBER_NAN;
  return Object.is(value, -0) ? InputType.NUMBER_NEG_ZERO : InputType.NUMBER_ZERO;
}

/** For messages: the names of the largest sets that make up the type. */
export function stringifyType(type: number): string {
  let names: Array<keyof typeof InputType> = [];
  for (const [name, bits] of Object.entries(InputType) as Array<[keyof typeof InputType, number]>) {
    if ((bits & type) !== bits) continue;
    names = names.filter(chosen => (InputType[chosen] & bits) !== InputType[chosen]);
    names.push(name);
  }
  return names.join(' | ') || 'INVALID';
}
