/*
 * Pins down the edge cases of the small helpers beside it, from reading project values and colours
 * to lenient JSON, job limits and the encoding of long texts. Many tests are tables whose rows
 * hold an input and the expected result. The limiters and the operation that others add to are
 * made anew inside their tests, so no test depends on what an earlier one did to them.
 */
import {describe, expect, it} from 'vitest';
import {Cast} from './cast';
import {ColorConversion} from './color-conversion';
import {ConcurrencyLimiter} from './concurrency-limiter';
import {_parse, parse, stringify} from './json';
import {isStorageFull} from './error-text';
import {unusedName} from './names';
import {encodeText, joinText} from './long-text';
import {normalizeSearchText} from './search-text';
import {NamedPoint} from './named-point';
import {toReportText} from './report-text';
import {xmlEscape} from './xml-escape';

describe('reading project values', () => {
  // toBe tells -0 from 0, so the row with -0 checks that the sign survives. "-0x1A" gives 0
  // because Number takes no sign before a hex prefix. Lists are read through their text: [5] is
  // "5", but [1, 2] is "1,2" and no number.
  it.each<[unknown, number]>([
    ['', 0],
    [' 12 ', 12],
    ['0x1A', 26],
    ['-0x1A', 0],
    ['1e3', 1000],
    ['abc', 0],
    ['1e', 0],
    ['.', 0],
    ['Infinity', Infinity],
    [true, 1],
    [null, 0],
    [undefined, 0],
    [NaN, 0],
    [-0, -0],
    [[], 0],
    [[5], 5],
    [[1, 2], 0],
    [{}, 0]
  ])('%j as a number is %d', (value, expected) => expect(Cast.toNumber(value)).toBe(expected));

  // It has no toString, so String() would throw on it.
  const bare: unknown = Object.create(null);
  const endless: unknown[] = [1];
  // The list now holds itself one level down. The inner list becomes "2," because the recurring
  // one is left empty, and the whole becomes "1,2,".
  endless.push([2, endless]);
  it.each<[string, unknown, string]>([
    ['a record', {}, '[object Object]'],
    ['a list', [1, null, undefined, [true, 'a']], '1,,,true,a'],
    ['a list of lists with a record without a prototype', [[bare], 2], '[object Object],2'],
    ['a list with what has a text of its own', [{toString: () => 'own'}, 2], 'own,2'],
    ['a list that holds itself', endless, '1,2,']
  ])('%s as a text', (_, value, expected) => {
    expect(Cast.toString(value)).toBe(expected);
    expect(Cast.toNumber(value)).toBe(0);
  });

  // Only "", "0" and "false" in any capitals are false among texts, so "0.0" is true although it
  // reads as the number 0.
  it.each<[unknown, boolean]>([
    ['false', false],
    ['FALSE', false],
    ['0', false],
    ['', false],
    [' ', true],
    ['0.0', true],
    [NaN, false],
    [[], true]
  ])('%j as a truth value is %s', (value, expected) => expect(Cast.toBoolean(value)).toBe(expected));

  // "10" comes before "9a" because one side is no number and both are then compared as texts. The
  // empty text and a blank are treated likewise against 0, but a tab counts as zero. Only the sign
  // is checked, as numbers give their difference.
  it.each<[unknown, unknown, number]>([
    ['abc', 'ABC', 0],
    ['10', '9', 1],
    ['10', '9a', -1],
    ['', 0, -1],
    [0, '', 1],
    [' ', 0, -1],
    ['\t', 0, 0],
    [true, 'true', 0],
    [Infinity, 'Infinity', 0],
    [-Infinity, Infinity, -1],
    ['0x0', 0, 0]
  ])('%j against %j has the sign %d', (a, b, sign) => expect(Math.sign(Cast.compare(a, b))).toBe(sign));

  // Fractions are rounded down, so "2.9" is 2. The words count only in small letters: "LAST" is
  // read as a number, gives 0 and lies below the first position.
  it.each<[unknown, number, boolean, unknown]>([
    ['last', 3, false, 3],
    ['last', 0, false, 'INVALID'],
    ['all', 3, true, 'ALL'],
    ['all', 3, false, 'INVALID'],
    ['2.9', 3, false, 2],
    [0, 3, false, 'INVALID'],
    [4, 3, false, 'INVALID'],
    ['LAST', 3, false, 'INVALID'],
    ['random', 0, false, 'INVALID']
  ])('index %j of %d items', (index, length, all, expected) =>
    expect(Cast.toListIndex(index, length, all)).toBe(expected)
  );

  it('reads colours', () => {
    expect(Cast.toRgbColorList('#f00')).toEqual([255, 0, 0]);
    // Four digits are neither of the two lengths that are read, so black comes back. The next text
    // has no "#" and is read as the decimal number 0xff0000.
    expect(Cast.toRgbColorList('#ff00')).toEqual([0, 0, 0]);
    expect(Cast.toRgbColorList('16711680')).toEqual([255, 0, 0]);
    expect(Cast.toRgbColorList(-1)).toEqual([255, 255, 255]);
    expect(ColorConversion.hexToRgb('12zz56')).toEqual({r: 0, g: 0, b: 18});
    expect(ColorConversion.decimalToHex(-1)).toBe('#ffffff');
    expect(ColorConversion.hsvToRgb({h: -120, s: 1, v: 1})).toEqual({r: 0, g: 0, b: 255});
    expect(ColorConversion.rgbToHsv({r: 255, g: 0, b: 0})).toEqual({h: 0, s: 1, v: 1});
  });

  it('shows reported values, recurring lists once', () => {
    const list: unknown[] = [1];
    list.push(list);
    expect(toReportText(list)).toBe('[1,"[...]"]');
    // String(-0) would give "0".
    expect(toReportText(-0)).toBe('-0');
  });
});

describe('lenient JSON', () => {
  it('carries what standard JSON loses', () => {
    // Undefined drops its key in a record but becomes null in a list, where leaving it out would
    // move the later items. NaN and Infinity stay as words, and -0 loses its sign.
    expect(stringify({a: 1, b: undefined, c: NaN, d: [undefined, Infinity, -0]})).toBe(
      '{"a":1,"c":NaN,"d":[null,Infinity,0]}'
    );
    // Both "\n" are real line breaks here: the first ends the comment, the second stands inside a
    // text, which standard JSON forbids.
    expect(parse('[NaN, -Infinity, // note\n {"a": "x\ny", },]')).toEqual([NaN, -Infinity, {a: 'x\ny'}]);
    // A plain assignment to this key would replace the prototype of the result.
    expect(Object.getPrototypeOf(_parse('{"__proto__": {"x": 1}}'))).toBe(Object.prototype);
  });

  it.each([
    ['"abc', 'Unexpected end of input (Line 1, Column 5)'],
    ['[1 2]', "Expected ']' but found '2' (Line 1, Column 4)"],
    ['"\\x"', 'Invalid escape code: \\x'],
    ['1-2', 'Not a number: 1-2']
  ])('says what is wrong in %s', (text, message) => expect(() => _parse(text)).toThrow(message));
});

it('finds free names', () => {
  expect(unusedName('cat', ['dog'])).toBe('cat');
  // The number at the end is counted up instead of getting another one behind it, so the result is
  // not "cat22".
  expect(unusedName('cat2', ['cat', 'cat2', 'cat3'])).toBe('cat4');
});

// XML has no place for U+0001, U+FFFF or half of a surrogate pair. The line break and the emoji, a
// whole pair, stay.
it('escapes XML, and leaves out what it cannot hold', () =>
  expect(xmlEscape('<a & "b">\u0001\uffff\ud800\n😀')).toBe('&lt;a &amp; &quot;b&quot;&gt;\n😀'));

it('limits running jobs and survives jobs that fail at once', async () => {
  let running = 0;
  let most = 0;
  const limiter = new ConcurrencyLimiter(async (n: number) => {
    // Keeps the highest number of jobs that ran at the same time; the short wait below lets them
    // overlap.
    most = Math.max(most, ++running);
    await new Promise(resolve => setTimeout(resolve, 1));
    running--;
    if (n === 2) throw new Error('two');
    return n;
  }, 2);
  const results = await Promise.allSettled([1, 2, 3, 4, 5].map(n => limiter.do(n)));
  expect(results.map(r => (r.status === 'fulfilled' ? r.value : 'failed'))).toEqual([1, 'failed', 3, 4, 5]);
  // Exactly 2 shows both that the limit holds and that it is used to the full.
  expect(most).toBe(2);
  // Not an async function, so it throws before there is a promise that could be rejected.
  const broken = new ConcurrencyLimiter((): Promise<number> => {
    throw new Error('at once');
  }, 1);
  await expect(broken.do()).rejects.toThrow('at once');
  // With a limit of 1, this call would wait for ever if the first failure had kept its place.
  await expect(broken.do()).rejects.toThrow('at once');
});

it('lets others add to an operation, and end that', async () => {
  const seen: string[] = [];
  const point = new NamedPoint(async (name: string) => `hello ${name}`);
  // The replacements turn "you" into "YOU!" on the way in and add "?" on the way out. The other
  // two still get the name as the caller gave it, and the one after gets the finished result.
  const ends = [
    point.after((result, name) => void seen.push(`after ${name}: ${result}`)),
    point.before(name => void seen.push(`before ${name}`)),
    point.instead((goOn, name) => goOn(name.toUpperCase())),
    point.instead(async (goOn, name) => `${await goOn(`${name}!`)}?`)
  ];
  expect(await point.run('you')).toBe('hello YOU!?');
  expect(seen).toEqual(['before you', 'after you: hello YOU!?']);
  for (const end of ends) end();
  expect(await point.run('you')).toBe('hello you');
  // Still two entries, so neither listener ran again.
  expect(seen).toHaveLength(2);
});

it('finds words whatever their accents and capitals', () => {
  expect(normalizeSearchText('Café')).toBe('cafe');
});

it('a text that was put together is encoded as it reads', async () => {
  // An emoji is two UTF-16 units, so a cut between them would change the bytes. The lone half has
  // to become the replacement character, as Buffer.from writes it.
  const parts = ['', 'é', '😀'.repeat(200_000), 'x', '\ud83d', 'y'.repeat(70_000), '終'];
  for (const text of [joinText(parts), parts.join(''), 'another']) {
    const pieces: Uint8Array[] = [];
    for await (const piece of encodeText(text)) pieces.push(piece);
    expect(Buffer.concat(pieces).equals(Buffer.from(text))).toBe(true);
  }
});

// The outer error says nothing of the disk, so the answer has to come from its cause; in the
// second row only the message tells it, not the name.
it.each([
  [new DOMException('', 'QuotaExceededError'), true],
  [new DOMException('Connection is closing because of: FILE_ERROR_NO_SPACE', 'UnknownError'), true],
  [new DOMException('', 'AbortError'), false]
])('tells a full disk from other failures: %s', (cause, isFull) =>
  expect(isStorageFull(new Error('Saving', {cause}))).toBe(isFull)
);
