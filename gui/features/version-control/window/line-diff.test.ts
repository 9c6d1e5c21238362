/*
 * Checks diffTexts through its hunks and totals: small texts written as letters, then long texts
 * that take the path for more than 2000 lines, then line endings.
 */
import {expect, it} from 'vitest';
import {diffTexts} from './line-diff';

/** Starts and lengths as the window shows them, then the changed lines. */
const show = (older: string, newer: string): string[] =>
  diffTexts(older, newer).hunks.map(
    ({oldStart, oldLines, newStart, newLines, changes}) =>
      `${oldStart},${oldLines} ${newStart},${newLines} ${changes.map(({type, content}) => (type === 'add' ? '+' : '-') + content).join('')}`
  );
/**
 * Each letter becomes a line, so 'abc' is a text of three lines.
 */
const lines = (text: string): string => text.split('').join('\n');

it.each([
  ['', '', []],
  ['abc', 'abc', []],
  ['', 'ab', ['1,0 1,2 +a+b']],
  ['ab', '', ['1,2 1,0 -a-b']],
  ['abc', 'axc', ['2,1 2,1 -b+x']],
  ['ab', 'ba', ['1,1 1,0 -a', '3,0 2,1 +a']],
  ['abc', 'abxyc', ['3,0 3,2 +x+y']],
  ['ab', 'xy', ['1,2 1,2 -a-b+x+y']],
  ['aab', 'abb', ['2,1 2,0 -a', '4,0 3,1 +b']]
])('%j becomes %j', (older, newer, hunks) => {
  // A length of 0 marks a side without lines; its start is then the line before which the change
  // falls.
  expect(show(lines(older), lines(newer))).toEqual(hunks);
});

it('finds what has changed in a long text, and shows one that is new as replaced', () => {
  const long = Array.from({length: 5000}, (_, i) => `line ${i}`);
  expect(show(long.join('\n'), long.with(3000, 'new').join('\n'))).toEqual(['3001,1 3001,1 -line 3000+new']);
  const {hunks, ...totals} = diffTexts(long.join('\n'), 'new\n');
  expect([hunks.length, totals]).toEqual([1, {totalAdditions: 1, totalDeletions: 5000}]);
  expect(diffTexts('a\r\nb\r\n', 'a\nb\n')).toMatchObject({totalAdditions: 2, totalDeletions: 2});
});
