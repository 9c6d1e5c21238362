/*
 * Works out which kinds of number an arithmetic operator can produce, given the kinds its operands
 * may have. Kinds are bit flags, so one value can stand for several possibilities. Each operator
 * has a table of rules, and getArithmeticType joins the results of every rule that the operands
 * can meet. Fractions are mostly left out of the tables and added afterwards.
 */
import {InputType as T} from './input-type';
import {InputOpcode} from './opcodes';

/** Which kinds the result can have when the left operand has one of the first kinds and the right one of the second. */
type Rule = readonly [left: number, right: number, result: number];

/**
 * Infinity belongs here because finite operands can overflow: 1e308 + 1e308 is Infinity.
 */
const POS_INTS = T.NUMBER_POS_INT | T.NUMBER_POS_INF;
const NEG_INTS = T.NUMBER_NEG_INT | T.NUMBER_NEG_INF;

/**
 * Enters a rule for both operand orders, for cases where swapping the sides does not change the
 * result.
 */
const both = (a: number, b: number, result: number): Rule[] => [
  [a, b, result],
  [b, a, result]
];

/**
 * Signed zeros have rules of their own because the sign depends on the operands: -0 - 0 is -0, but
 * -0 - -0 is 0. Division names the full positive and negative kinds, since whole operands can give
 * a fraction, as in 1 / 2.
 */
const rules: Partial<Record<InputOpcode, readonly Rule[]>> = {
  [InputOpcode.OP_ADD]: [
    ...both(T.NUMBER_POS_INF, T.NUMBER_NEG_INF, T.NUMBER_NAN),
    ...both(T.NUMBER_POS, T.NUMBER, POS_INTS),
    ...both(T.NUMBER_NEG, T.NUMBER, NEG_INTS),
    ...both(T.NUMBER_POS_REAL, T.NUMBER_NEG_REAL, T.NUMBER_ZERO),
    ...both(T.NUMBER_ZERO, T.NUMBER_ANY_ZERO, T.NUMBER_ZERO),
    [T.NUMBER_NEG_ZERO, T.NUMBER_NEG_ZERO, T.NUMBER_NEG_ZERO]
  ],
  [InputOpcode.OP_SUBTRACT]: [
    [T.NUMBER_POS_INF, T.NUMBER_POS_INF, T.NUMBER_NAN],
    [T.NUMBER_NEG_INF, T.NUMBER_NEG_INF, T.NUMBER_NAN],
    [T.NUMBER_POS, T.NUMBER, POS_INTS],
    [T.NUMBER, T.NUMBER_NEG, POS_INTS],
    [T.NUMBER_NEG, T.NUMBER, NEG_INTS],
    [T.NUMBER, T.NUMBER_POS, NEG_INTS],
    [T.NUMBER_POS_REAL, T.NUMBER_POS_REAL, T.NUMBER_ZERO],
    [T.NUMBER_NEG_REAL, T.NUMBER_NEG_REAL, T.NUMBER_ZERO],
    [T.NUMBER_ZERO, T.NUMBER_ANY_ZERO, T.NUMBER_ZERO],
    [T.NUMBER_NEG_ZERO, T.NUMBER_NEG_ZERO, T.NUMBER_ZERO],
    [T.NUMBER_NEG_ZERO, T.NUMBER_ZERO, T.NUMBER_NEG_ZERO]
  ],
  [InputOpcode.OP_MULTIPLY]: [
    ...both(T.NUMBER_INF, T.NUMBER_ANY_ZERO, T.NUMBER_NAN),
    [T.NUMBER_POS, T.NUMBER_POS, POS_INTS],
    [T.NUMBER_NEG, T.NUMBER_NEG, POS_INTS],
    ...both(T.NUMBER_POS, T.NUMBER_NEG, NEG_INTS),
    ...both(T.NUMBER_ZERO, T.NUMBER_ZERO | T.NUMBER_POS_REAL, T.NUMBER_ZERO),
    ...both(T.NUMBER_NEG_ZERO, T.NUMBER_NEG_ZERO | T.NUMBER_NEG_REAL, T.NUMBER_ZERO),
    ...both(T.NUMBER_ZERO, T.NUMBER_NEG_ZERO | T.NUMBER_NEG_REAL, T.NUMBER_NEG_ZERO),
    ...both(T.NUMBER_NEG_ZERO, T.NUMBER_POS_REAL, T.NUMBER_NEG_ZERO),
    // Products of fractions can be too small for a number.
    [T.NUMBER_FRACT, T.NUMBER_FRACT, T.NUMBER_ANY_ZERO]
  ],
  [InputOpcode.OP_DIVIDE]: [
    [T.NUMBER_ANY_ZERO, T.NUMBER_ANY_ZERO, T.NUMBER_NAN],
    [T.NUMBER_INF, T.NUMBER_INF, T.NUMBER_NAN],
    [T.NUMBER_POS, T.NUMBER_POS | T.NUMBER_ZERO, T.NUMBER_POS],
    [T.NUMBER_NEG, T.NUMBER_NEG | T.NUMBER_NEG_ZERO, T.NUMBER_POS],
    [T.NUMBER_POS, T.NUMBER_NEG | T.NUMBER_NEG_ZERO, T.NUMBER_NEG],
    [T.NUMBER_NEG, T.NUMBER_POS | T.NUMBER_ZERO, T.NUMBER_NEG],
    [T.NUMBER_ZERO | T.NUMBER_POS_REAL, T.NUMBER_POS, T.NUMBER_ZERO],
    [T.NUMBER_NEG_ZERO | T.NUMBER_NEG_REAL, T.NUMBER_NEG, T.NUMBER_ZERO],
    [T.NUMBER_NEG_ZERO | T.NUMBER_NEG_REAL, T.NUMBER_POS, T.NUMBER_NEG_ZERO],
    [T.NUMBER_ZERO | T.NUMBER_POS_REAL, T.NUMBER_NEG, T.NUMBER_NEG_ZERO]
  ]
};

/** The type of a sum, difference, product or quotient of two numbers; nothing for other operators. */
export function getArithmeticType(opcode: InputOpcode, left: number, right: number): number | undefined {
  const found = rules[opcode];
  if (!found) return undefined;
  let result = 0;
  // One shared bit on each side is enough for a rule to apply, and later rules add to earlier
  // ones. The result may therefore be wider than what really occurs, but a kind must not be
  // missing from it.
  for (const [a, b, kinds] of found) if (left & a && right & b) result |= kinds;
  // A fractional operand can make the result fractional, as in 0.5 + 1, but only with a sign that
  // the rules already allow.
  if ((left | right) & T.NUMBER_FRACT) {
    if (result & T.NUMBER_POS) result |= T.NUMBER_POS_FRACT;
    if (result & T.NUMBER_NEG) result |= T.NUMBER_NEG_FRACT;
  }
  // Zero means that no rule matched, which differs from the undefined returned for an operator
  // without rules.
  return result;
}
