/*
 * Compiles single entries of `utilities` and `gallery` to source text, runs that text and compares
 * its value with the expected one. `evaluate` plays the compiler's part: it builds a context whose
 * readers write the given values as literals. Two tables of cases go through it, and two separate
 * tests cover a refused comparison sign and an invalid pattern.
 */
import {expect, it, vi} from 'vitest';
import {gallery, utilities, type CompiledBlock} from './extension-blocks';
import {scopedEval} from './run/jsexecute';

type Values = Record<string, unknown>;

function evaluate(entry: CompiledBlock, values: Values): unknown {
  // Objects, lists and null get parentheses, so that a literal such as `{}` at the start of the
  // text is read as a value and not as a block.
  const write = (value: unknown): string =>
    typeof value === 'object' ? `(${JSON.stringify(value)})` : JSON.stringify(value);
  // Converts the value, then writes it as a literal. A name without a value gives an empty text,
  // because helpers such as `ofTexts` ask for A, B and C even when a block has fewer inputs.
  const read =
    (convert: (value: any) => unknown) =>
    (name: string): string =>
      name in values ? write(convert(values[name])) : '""';
  const input = Object.assign(
    read(value => value),
    {
      // Without quotes: a sign such as `<=` has to land in the source as an operator, not as a
      // text.
      raw: (name: string) => String(values[name]),
      number: read(value => Number(value) || 0),
      numberOrNaN: read(Number),
      string: read(String),
      boolean: read(Boolean)
    }
  );
  const context = {input, field: read(String), mutation: {}, runtime: 'runtime', target: 'target', stage: 'stage'};
  return scopedEval(entry.compile(context));
}

// For 'hello world' and 'wor' the match is at 6, so the text from 7 on is 'orld'. Without a match,
// -1 + 1 gives 0 and the whole text stays.
it.each<[string, Values, unknown]>([
  ['letters', {A: 2, B: 4, C: 'abcdef'}, 'bcd'],
  ['alltextAfterString', {A: 'hello world', B: 'wor'}, 'orld'],
  ['alltextAfterString', {A: 'hello', B: 'x'}, 'hello'],
  ['alltextBeforeString', {A: 'hello world', B: ' '}, 'hello'],
  ['alltextBeforeString', {A: 'ab', B: ''}, 'a'],
  ['round', {A: 17, B: 5}, 15],
  ['power', {A: -2, B: 2}, 4],
  ['replace', {A: 'aba', B: 'x', C: 'a'}, 'xba'],
  ['replaceall', {A: 'aba', B: 'x', C: 'a'}, 'xbx'],
  ['split', {A: 'a,b', B: ','}, '["a","b"]'],
  ['item', {A: 'a,b', B: ',', C: 1}, 'b'],
  ['item', {A: 5, B: ',', C: 0}, ''],
  ['jsonparse', {A: '{'}, ''],
  ['squarebrackets', {A: ['a', 'b'], B: '1'}, 'b'],
  ['squarebrackets', {A: null, B: '1'}, ''],
  ['squarebrackets', {A: {}, B: 'constructor'}, ''],
  ['isnumber', {A: ''}, true],
  ['isnumber', {A: 'x'}, false],
  ['isstring', {A: 1}, true],
  ['compare', {A: 2, B: 3, C: '<='}, true],
  ['length', {A: 123}, 3],
  ['length', {A: [1, 2]}, 2],
  ['isPackaged', {}, false]
])('%s of %j', (name, values, expected) => {
  expect(evaluate(utilities[name], values)).toEqual(expected);
});

it('a comparison takes only the signs that compare', () => {
  // The error comes from `compile`, so no text with the foreign sign is ever evaluated.
  expect(() => evaluate(utilities.compare, {A: 1, B: 2, C: ', alert(), '})).toThrow('Unknown comparison');
});

// Rotating 1 left by 31 joins `1 << 31`, which is -2147483648, with `1 >>> 1`, which is 0.
it.each<[string, Values, unknown]>([
  ['Bitwise_bitwiseCircularLeftShift', {LEFT: 1, RIGHT: 31}, -2147483648],
  ['Bitwise_bitwiseCircularLeftShift', {LEFT: 1, RIGHT: 32}, 1],
  ['Bitwise_bitwiseCircularRightShift', {LEFT: 1, RIGHT: 1}, -2147483648],
  ['Bitwise_ofNumberBits', {CENTRAL: '101'}, 5],
  ['Bitwise_ofNumberBits', {CENTRAL: '102'}, 0],
  ['Bitwise_toNumberBits', {CENTRAL: -5}, '-101'],
  ['strings_repeat', {STRING: 'ab', REPEAT: 3}, 'ababab'],
  ['strings_repeat', {STRING: '0123456789', REPEAT: 1e6 + 1}, ''],
  ['strings_split', {STRING: 'oneXtwoxthree', SPLIT: 'x', ITEM: 2}, 'two'],
  ['strings_count', {STRING: 'banana', SUBSTRING: 'A'}, 3],
  ['strings_matchRegex', {STRING: 'a1b22', REGEX: '\\d+', FLAGS: '', ITEM: 2}, '22'],
  ['strings_matchRegexJSON', {STRING: 'x', REGEX: 'y', FLAGS: 'g'}, '[]'],
  ['strings_toCase', {STRING: 'hello world. bye', TEXTCASE: 'sentencecase'}, 'Hello world. Bye'],
  ['strings_toCase', {STRING: 'hello big world', TEXTCASE: 'camelcase'}, 'helloBigWorld'],
  ['strings_isCase', {STRING: 'hello World', TEXTCASE: 'titlecase'}, false],
  ['strings_isCase', {STRING: 'Hello. World', TEXTCASE: 'sentencecase'}, true],
  ['strings_isCase', {STRING: 'Hello.', TEXTCASE: 'sentencecase'}, false],
  ['strings_trim', {STRING: ' a ', METHOD: 'start'}, 'a '],
  ['strings_reverse', {STRING: 'a😀b'}, 'b😀a'],
  ['kelvarbase_base_block', {A: 'A', B: '16', C: '2'}, '1010'],
  ['kelvarbase_base_block', {A: 'ff', B: '16', C: '10'}, '0'],
  ['kelvarbase_base_block', {A: '1', B: '37', C: '2'}, '0']
])('%s of %j', (name, values, expected) => {
  expect(evaluate(gallery[name], values)).toEqual(expected);
});

it('an invalid pattern gives nothing and is told', () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  const values = {STRING: 'x', REGEX: '(', FLAGS: '', ITEM: 1, REPLACE: ''};
  // All four run before the count below is taken. The fallbacks differ with the kind of the block:
  // a text, a truth value or a number.
  expect(
    ['matchRegex', 'testRegex', 'countRegex', 'replaceRegex'].map(name => evaluate(gallery[`strings_${name}`], values))
  ).toEqual(['', false, 0, '']);
  expect(told).toHaveBeenCalledTimes(4);
});
