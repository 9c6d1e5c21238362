/*
 * Checks how merge markers are split into blocks and what text each choice leaves. A table of
 * inputs goes through parsing and all three choices at once, and a last test looks at the line
 * numbers.
 */
import {expect, it} from 'vitest';
import {conflictSideText, parseConflicts, type ConflictChoice} from './conflict-blocks';

const choices: ConflictChoice[] = ['ours', 'theirs', 'both'];
/**
 * One row per block found, with its texts in the order of the choices: ours, theirs, both. No
 * block gives an empty list.
 */
const solve = (...lines: string[]): string[][] =>
  parseConflicts(lines.join('\n')).map(block => choices.map(choice => conflictSideText(block, choice)));

// Without a separator, all lines count as ours. A carriage return at the end keeps a marker from
// matching, so the last case finds nothing.
it.each<[string, string[], string[][]]>([
  ['two sides', ['x', '<<<<<<< HEAD', 'a', 'b', '=======', 'c', '>>>>>>> sea', 'y'], [['a\nb', 'c', 'a\nb\nc']]],
  ['a base', ['<<<<<<<', 'a', '||||||| old', 'o', '=======', 'b', '>>>>>>>'], [['a', 'b', 'a\nb']]],
  ['empty sides', ['<<<<<<< a', '=======', '>>>>>>> b'], [['', '', '']]],
  ['no separator', ['<<<<<<< a', 'a', '>>>>>>> b'], [['a', '', 'a']]],
  [
    'a start within a block',
    ['<<<<<<< a', 'lost', '<<<<<<< a', 'a', '=======', 'b', '>>>>>>> b'],
    [['a', 'b', 'a\nb']]
  ],
  ['what only looks like markers', ['<<<<<<<< a', '<<<<<<<a', '=======', '>>>>>>> b'], []],
  [
    'lines like separators',
    ['<<<<<<< a', '======= ', '========', '=======', 'b', '>>>>>>> b'],
    [['======= \n========', 'b', '======= \n========\nb']]
  ],
  ['a block without an end', ['<<<<<<< a', 'a', '=======', 'b'], []],
  ['other line ends', ['<<<<<<< a\r', 'a\r', '=======\r', 'b\r', '>>>>>>> b\r'], []]
])('finds conflicts: %s', (_, lines, expected) => {
  expect(solve(...lines)).toEqual(expected);
});

it('tells where the parts of a block stand', () => {
  const [block] = parseConflicts('1\n<<<<<<< a\n3\n|||||||\n5\n=======\n7\n>>>>>>> b');
  expect(block).toMatchObject({startLine: 2, baseLine: 4, separatorLine: 6, endLine: 8});
});
