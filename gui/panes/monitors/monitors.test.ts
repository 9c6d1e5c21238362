/*
 * Checks how the slider prompt reads its two texts, and how names become file names that can be
 * saved.
 */
import {expect, it} from 'vitest';
import {safeDownloadFileName} from '../../../common/file-names';
import {readRange} from './slider-prompt';

it('slider ranges are put in order, and their texts say whether there are steps', () => {
  expect(readRange('10', '2')).toEqual({sliderMin: 2, sliderMax: 10, isDiscrete: true});
  expect(readRange('0.5', '3')).toMatchObject({isDiscrete: false});
  // As an input method for Chinese writes them.
  expect(readRange('１', '２。５')).toEqual({sliderMin: 1, sliderMax: 2.5, isDiscrete: false});
  expect([readRange('', '3'), readRange('a', '3'), readRange('1', 'Infinity')]).toEqual([null, null, null]);
});

// Signs such as ":" and "/" turn into "_", a blank name gives way to the fallback, device names of
// Windows get "_" in front, and 150 letters are cut to 100.
it.each([
  ['my:list?', 'my_list_.txt'],
  ['   ', 'variable.txt'],
  ['CON', '_CON.txt'],
  ['com3.data', '_com3.data.txt'],
  ['a/b. .', 'a_b.txt'],
  ['x'.repeat(150), `${'x'.repeat(100)}.txt`]
])('a file for %j is called %s', (name, file) => expect(safeDownloadFileName(name, 'variable', 'txt')).toBe(file));
