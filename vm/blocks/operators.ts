/*
 * Computes the operator blocks: arithmetic, comparison, logic, text, random numbers and the named
 * math functions. The primitives map opcodes to members that take raw block arguments, turn them
 * into numbers, texts or booleans with the Cast helpers where they are used, and return the
 * result. Operators that can grow read their inputs through fold or items, which both take the
 * count from variadicItemCount. No result is kept between calls, and texts that may grow too long
 * are built inside orEmpty.
 */
import {Cast} from '../../common/cast';
import * as numbers from '../../common/numbers';
import {variadicItemCount} from '../../project/variadic-items';
import type {Runtime} from '../engine/runtime';
import type {BlockArguments, BlockFunction, BlockPackage} from './block-package';

/**
 * Taken off Cast, these run without it as their receiver, and map, every and some also pass them
 * an index as a second argument, so their signatures must tolerate both.
 */
const {toBoolean, toNumber, toString} = Cast;

/** The inputs of an operator that grows, such as NUM1 to NUM5. */
const items = (args: BlockArguments, prefix: string): unknown[] =>
  Array.from({length: variadicItemCount(args)}, (_, i) => args[`${prefix}${i + 1}`]);

/** From the left, each result read again as a number, so that a NaN on the way counts as 0. */
const fold =
  (combine: (a: number, b: number) => number) =>
  (args: BlockArguments): number => {
    // The first two inputs are combined whatever the count says; with a count of 2 the loop below
    // does not run.
    const count = variadicItemCount(args);
    let result = combine(toNumber(args.NUM1), toNumber(args.NUM2));
    // Subtracting 10, 3 and 2 gives 7, then 5. Dividing 0 by 0 and then by 5 rereads the NaN as 0
    // and gives 0, while a NaN from the last step is returned as it is.
    for (let i = 3; i <= count; i++) result = combine(toNumber(result), toNumber(args[`NUM${i}`]));
    return result;
  };

/**
 * Cuts floating point noise: the sine of 180 degrees comes out near 1.2e-16 and becomes 0.
 */
const round10 = (value: number): number => Math.round(value * 1e10) / 1e10;
const toDegrees = (radians: number): number => (radians * 180) / Math.PI;
const toRadians = (degrees: number): number => (Math.PI * degrees) / 180;

/**
 * The keys must be lower case, because mathop lowers the operator's name before it looks here. The
 * hoisted tangent can be named before its declaration.
 */
const functions: Record<string, (x: number) => number> = {
  abs: Math.abs,
  floor: Math.floor,
  ceiling: Math.ceil,
  sqrt: Math.sqrt,
  sin: x => round10(Math.sin(toRadians(x))),
  cos: x => round10(Math.cos(toRadians(x))),
  tan: tangent,
  asin: x => toDegrees(Math.asin(x)),
  acos: x => toDegrees(Math.acos(x)),
  atan: x => toDegrees(Math.atan(x)),
  ln: Math.log,
  log: x => Math.log(x) / Math.LN10,
  'e ^': Math.exp,
  '10 ^': x => 10 ** x
};

export class OperatorBlocks implements BlockPackage {
  constructor(readonly runtime: Runtime) {}

  getPrimitives(): Record<string, BlockFunction> {
    return {
      operator_add: this.add,
      operator_subtract: this.subtract,
      operator_multiply: this.multiply,
      operator_divide: this.divide,
      operator_mod: this.mod,
      operator_min: this.min,
      operator_max: this.max,
      operator_clamp: this.clamp,
      operator_lt: this.lt,
      operator_equals: this.equals,
      operator_gt: this.gt,
      operator_and: this.and,
      operator_or: this.or,
      operator_not: this.not,
      operator_random: this.random,
      operator_join: this.join,
      operator_letter_of: this.letterOf,
      operator_letters_of: this.lettersOf,
      operator_length: this.length,
      operator_contains: this.contains,
      operator_index_of: this.indexOf,
      operator_replace: this.replace,
      operator_repeat: this.repeat,
      operator_change_case: this.changeCase,
      operator_trim: this.trim,
      operator_pi: this.pi,
      operator_newline: this.newline,
      operator_round: this.round,
      operator_mathop: this.mathop
    };
  }

  add = fold((a, b) => a + b);
  subtract = fold((a, b) => a - b);
  multiply = fold((a, b) => a * b);
  divide = fold((a, b) => a / b);
  mod = fold(modulo);
  /**
   * With no items Math.min gives Infinity, and Math.max below gives -Infinity.
   */
  min = (args: BlockArguments): number => Math.min(...items(args, 'NUM').map(toNumber));
  max = (args: BlockArguments): number => Math.max(...items(args, 'NUM').map(toNumber));
  clamp = (args: BlockArguments): number => numbers.clamp(toNumber(args.NUM), toNumber(args.MIN), toNumber(args.MAX));
  /**
   * Halves go up, so 2.5 becomes 3 and -2.5 becomes -2.
   */
  round = (args: BlockArguments): number => Math.round(toNumber(args.NUM));
  pi = (): number => Math.PI;

  lt = (args: BlockArguments): boolean => Cast.compare(args.OPERAND1, args.OPERAND2) < 0;
  equals = (args: BlockArguments): boolean => Cast.compare(args.OPERAND1, args.OPERAND2) === 0;
  gt = (args: BlockArguments): boolean => Cast.compare(args.OPERAND1, args.OPERAND2) > 0;
  /**
   * With no items this is true, while or is false.
   */
  and = (args: BlockArguments): boolean => items(args, 'OPERAND').every(toBoolean);
  or = (args: BlockArguments): boolean => items(args, 'OPERAND').some(toBoolean);
  not = (args: BlockArguments): boolean => !toBoolean(args.OPERAND);

  join = (args: BlockArguments): string => orEmpty(() => items(args, 'STRING').map(toString).join(''));
  /**
   * Counts UTF-16 units, so one emoji can count as 2.
   */
  length = (args: BlockArguments): number => toString(args.STRING).length;
  trim = (args: BlockArguments): string => toString(args.STRING).trim();
  newline = (): string => '\n';

  random(args: BlockArguments): number {
    // Reads _random from the instance, so this method must be called with it as receiver.
    return this._random(args.FROM, args.TO);
  }

  /** Whole numbers between two whole numbers, both ends included; "1.0" asks for fractions. */
  _random(from: unknown, to: unknown): number {
    const low = Math.min(toNumber(from), toNumber(to));
    const high = Math.max(toNumber(from), toNumber(to));
    if (low === high) return low;
    // The raw inputs decide, not the converted numbers, since a number no longer shows how it was
    // written. From 1 to 3, the floor gives 0, 1 or 2, so the result is 1, 2 or 3.
    if (Cast.isInt(from) && Cast.isInt(to)) return low + Math.floor(Math.random() * (high + 1 - low));
    return Math.random() * (high - low) + low;
  }

  letterOf(args: BlockArguments): string {
    const index = toNumber(args.LETTER) - 1;
    // Without the test, charAt would cut an index of -0.5 to 0 and answer letter 0.5 with the
    // first one. Past the end, charAt gives an empty text.
    return index < 0 ? '' : toString(args.STRING).charAt(index);
  }

  lettersOf(args: BlockArguments): string {
    // Letters count from 1 and both ends are included: 2 to 4 of "hello" is substring(1, 4),
    // "ell".
    return toString(args.STRING).substring(toNumber(args.LETTER1) - 1, toNumber(args.LETTER2));
  }

  contains(args: BlockArguments): boolean {
    return toString(args.STRING1).toLowerCase().includes(toString(args.STRING2).toLowerCase());
  }

  indexOf(args: BlockArguments): number {
    // A text that is not found gives -1 + 1, which is 0.
    return toString(args.STRING).toLowerCase().indexOf(toString(args.SUBSTRING).toLowerCase()) + 1;
  }

  replace(args: BlockArguments): string {
    // Puts a backslash before each character that has a meaning in a pattern, so that "." matches
    // a dot only.
    const literal = toString(args.SUBSTRING).replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
    return orEmpty(() => toString(args.STRING).replace(new RegExp(literal, 'gi'), toString(args.REPLACE)));
  }

  repeat(args: BlockArguments): string {
    const count = Math.floor(toNumber(args.REPEAT));
    // A count of 2.9 repeats twice. A finite count can still make a text that is too long; that
    // throws inside repeat and ends in orEmpty.
    return count < 0 || !Number.isFinite(count) ? '' : orEmpty(() => toString(args.STRING).repeat(count));
  }

  changeCase(args: BlockArguments): string {
    const text = toString(args.STRING);
    return args.CASE === 'uppercase' ? text.toUpperCase() : text.toLowerCase();
  }

  mathop(args: BlockArguments): number {
    const operator = toString(args.OPERATOR).toLowerCase();
    // The own-property test keeps inherited names such as "constructor" from being called; an
    // unknown operator gives 0.
    return Object.hasOwn(functions, operator) ? functions[operator](toNumber(args.NUM)) : 0;
  }
}

/** With the divisor's sign; a negative zero becomes a plain one. */
function modulo(n: number, divisor: number): number {
  // The remainder has the sign of n: -7 % 3 is -1, which differs in sign from 3, so 3 is added and
  // the result is 2. In the same way 7 and -3 give 1 - 3, which is -2.
  const rest = n % divisor;
  return rest + (rest / divisor < 0 ? divisor : 0);
}

function tangent(angle: number): number {
  // The remainder keeps the angle's sign, hence four cases: 450 becomes 90 and -450 becomes -90.
  // Math.tan alone would give a huge finite number here.
  switch (angle % 360) {
    case 90:
    case -270:
      return Infinity;
    case -90:
    case 270:
      return -Infinity;
    default:
      return round10(Math.tan(toRadians(angle % 360)));
  }
}

/** A text that the engine cannot hold is empty. */
function orEmpty(build: () => string): string {
  try {
    // The text is built in here, not by the caller, so that its RangeError is caught; other errors
    // pass on.
    return build();
  } catch (error) {
    if (error instanceof RangeError) return '';
    throw error;
  }
}
