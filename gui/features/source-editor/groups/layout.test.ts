/*
 * Checks the layout functions by drawing a layout as one line of text, so that rows, tabs, active
 * files and focus are compared at once. Where a split must be refused, toBe takes the layout
 * object itself, because the function then returns the very object it was given.
 */
import {expect, it} from 'vitest';
import {closeEverywhere, closeTab, emptyLayout, moveTab, showFile, splitGroup, tabLabel, type Layout} from './layout';

/** "0: a b* | c*; 1: d*" has two groups in the first row; the group in brackets has the focus. */
function draw({groups, focused}: Layout): string {
  const rows: string[][] = [];
  for (const {id, row, files, active} of groups) {
    const tabs = files.map(file => (file === active ? `${file}*` : file)).join(' ');
    (rows[row] ??= []).push(id === focused ? `[${tabs}]` : tabs);
  }
  return rows.map(row => row.join(' | ')).join('; ');
}
const open = (...files: string[]): Layout => files.reduce((layout, file) => showFile(layout, file), emptyLayout);

it('splits groups to every side, up to four', () => {
  let layout = splitGroup(open('a', 'b', 'c', 'd'), 1, 'd', 'right');
  expect(draw(layout)).toBe('a* b c | [d*]');
  // Group 2 has d alone, and splitting off its one tab would just leave an empty group behind.
  expect(splitGroup(layout, 2, 'd', 'right')).toBe(layout);
  layout = splitGroup(layout, 1, 'c', 'down');
  expect(draw(layout)).toBe('a* b | d*; [c*]');
  layout = showFile(layout, 'e', 1);
  layout = splitGroup(layout, 1, 'e', 'down');
  // The new row goes directly below row 0, so c moves from row 1 to row 2. The new group's id is
  // 4, one more than the highest.
  expect(draw(layout)).toBe('a* b | d*; [e*]; c*');
  expect(splitGroup(layout, 1, 'b', 'left')).toBe(layout);
  layout = moveTab(layout, 'd', 2, 1);
  expect(draw(layout)).toBe('[a b d*]; e*; c*');
  expect(draw(splitGroup(layout, 1, 'd', 'left'))).toBe('[d*] | a* b; e*; c*');
  expect(draw(moveTab(layout, 'e', 4, 1))).toBe('[a b d e*]; c*');
});

it('opens a file where it is open already', () => {
  const layout = splitGroup(open('a', 'b'), 1, 'b', 'right');
  expect(draw(showFile(layout, 'a'))).toBe('[a*] | b*');
  expect(draw(showFile(layout, 'c'))).toBe('a* | [b c*]');
  expect(draw(showFile(layout, 'a', 2))).toBe('a* | [b a*]');
});

it('closes tabs and shows their neighbours', () => {
  const three = open('a', 'b', 'c');
  expect(draw(closeTab(three, 1, 'c'))).toBe('[a b*]');
  // In a b c the closed b had index 1, where c stands afterwards, so c shows.
  expect(draw(closeTab(showFile(three, 'b'), 1, 'b'))).toBe('[a c*]');
  expect(draw(closeTab(three, 1, 'a'))).toBe('[b c*]');
  // Unlike closeTab, this falls back on the first tab left, here a and not the neighbour b.
  expect(draw(closeEverywhere(three, 'c'))).toBe('[a* b]');
  const split = splitGroup(three, 1, 'c', 'right');
  expect(draw(closeTab(split, 2, 'c'))).toBe('[a* b]');
  expect(closeTab(open('a'), 1, 'a')).toEqual(emptyLayout);
});

it('names tabs as shortly as their paths allow', () => {
  const paths = ['Cat/main.plinken', 'Dog/main.plinken', 'README.md', 'Cat/old/README.md', 'Cat/notes.txt'];
  expect(paths.map(path => tabLabel(path, paths))).toEqual([
    'Cat/main.plinken',
    'Dog/main.plinken',
    'README.md',
    'old/README.md',
    'notes.txt'
  ]);
});
