/*
 * Checks what the compiler infers about types against values that are really calculated. Types are
 * bit masks, so a type covers a result when the two share a bit. The first test runs pairs of
 * sample numbers through four operations, and the others pin down exact masks, their readable form
 * and the conversion of constants.
 */
import {expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {getArithmeticType} from './arithmetic-types';
import {getNumberInputType, InputType, stringifyType} from './input-type';
import {IntermediateInput} from './intermediate';
import {InputOpcode} from './opcodes';

/**
 * The samples sit at the edges: both zeros, the smallest subnormals, the infinities, and numbers
 * so large that 1.7e308 + 1.7e308 overflows to Infinity.
 */
const numbers = [0, -0, 1, 2, -1, -3, 0.5, -0.5, 5e-324, -5e-324, 1.7e308, -1.7e308, 2.5, Infinity, -Infinity];
const operations: Array<[InputOpcode, (left: number, right: number) => number]> = [
  [InputOpcode.OP_ADD, (left, right) => left + right],
  [InputOpcode.OP_SUBTRACT, (left, right) => left - right],
  [InputOpcode.OP_MULTIPLY, (left, right) => left * right],
  [InputOpcode.OP_DIVIDE, (left, right) => left / right]
];

it.each(operations)('the type of %s covers every result', (opcode, calculate) => {
  for (const left of numbers) {
    for (const right of numbers) {
      const type = getArithmeticType(opcode, getNumberInputType(left), getNumberInputType(right))!;
      // A type that is too wide passes here; one that misses a result fails. For 0 / 0 it must
      // include NaN.
      expect(type & getNumberInputType(calculate(left, right)), `${left} and ${right}`).not.toBe(0);
    }
  }
});

it('types are exact where it helps', () => {
  const {NUMBER_POS_INT, NUMBER_NEG_INT, NUMBER_ANY_ZERO, NUMBER_INF, NUMBER_ZERO, NUMBER_NAN, NUMBER_POS_INF} =
    InputType;
  const add = (left: number, right: number): number | undefined => getArithmeticType(InputOpcode.OP_ADD, left, right);
  // Large integers can overflow when added, hence the infinity.
  expect(add(NUMBER_POS_INT, NUMBER_POS_INT)).toBe(NUMBER_POS_INT | NUMBER_POS_INF);
  expect(add(NUMBER_POS_INT, NUMBER_NEG_INT)).toBe(NUMBER_POS_INT | NUMBER_NEG_INT | NUMBER_INF | NUMBER_ZERO);
  expect(getArithmeticType(InputOpcode.OP_DIVIDE, NUMBER_ANY_ZERO, NUMBER_ANY_ZERO)).toBe(NUMBER_NAN);
});

it.each([
  [3592, 'NUMBER_ZERO | STRING'],
  [15, 'NUMBER_POS | NUMBER_WHOLE'],
  [4863, 'NUMBER_INTERPRETABLE | STRING_NUM | BOOLEAN'],
  [0, 'INVALID']
])('%i reads %s', (type, text) => {
  expect(stringifyType(type)).toBe(text);
});

it('constants convert at once, and nothing converts to any type', () => {
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
  const text = new IntermediateInput(InputOpcode.CONSTANT, InputType.STRING_NUM, {value: ' 12 '});
  expect(text.toType(InputType.NUMBER)).toMatchObject({type: InputType.NUMBER_POS_INT, inputs: {value: 12}});
  // A constant whose type already fits is returned itself, not a copy.
  expect(text.toType(InputType.STRING)).toBe(text);
  expect(() => text.toType(InputType.ANY)).toThrow('Cannot cast to type: 8191');
});
