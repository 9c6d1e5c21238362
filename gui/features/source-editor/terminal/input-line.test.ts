/*
 * Checks where typed text wraps, and how line and history answer to edits.
 */
import {expect, it} from 'vitest';
import {cellAfter, InputLine} from './input-line';

const widthOf = (codePoint: number): number => (codePoint > 0x2e00 ? 2 : 1);

// `abcde` fills its row, so the cursor goes on to row 1; `速度猫` needs six cells, and its last
// letter wraps whole.
it.each([
  ['abc', 0, 3],
  ['abcde', 1, 0],
  ['abcdef', 1, 1],
  ['速度', 0, 4],
  ['速度猫', 1, 2],
  ['a\nbc', 1, 2]
])('knows the cell after %j in a window of five columns', (text, row, column) => {
  expect(cellAfter(text, 5, widthOf)).toEqual({row, column});
});

it('edits whole letters and recalls earlier lines', () => {
  const line = new InputLine();
  line.insert('ls 👩‍🚀x');
  line.moveBack();
  line.deleteBack();
  expect([line.text, line.cursor]).toEqual(['ls x', 3]);
  expect(line.submit()).toBe('ls x');
  line.insert('  ');
  expect(line.submit()).toBe('');
  line.insert('pwd');
  line.submit();
  // The blank line was not stored: the third step back stays at the oldest entry, and the last
  // step on leaves the history.
  const recalled = [-1, -1, -1, 1, 1].map(step => {
    line.recall(step);
    return line.text;
  });
  expect(recalled).toEqual(['pwd', 'ls x', 'ls x', 'pwd', '']);
});
