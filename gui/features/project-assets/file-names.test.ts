/*
 * Checks that forbidden or missing names still give a usable file name, and that names repeated in
 * one folder are numbered.
 */
import {expect, it} from 'vitest';
import {sanitizeAssetFileName, stripAssetExtension, uniqueAssetFileName} from './file-names';

it.each([
  ['a/b:c', 'a_b_c'],
  [' x\u0007. . ', 'x'],
  ['...', 'asset'],
  ['a?"<>|*\\', 'a_______'],
  [null, 'null']
])('writes %j as %s', (name, written) => expect(sanitizeAssetFileName(name)).toBe(written));

it('gives every name of a folder once, also where capitals do not count', () => {
  // Shared by the calls below: "A.png" gets 3 because "a.png" and "a (2).png" are taken.
  const taken = new Set<string>();
  expect(['a.png', 'a.png', 'A.png', 'b', 'b'].map(name => uniqueAssetFileName(name, taken))).toEqual([
    'a.png',
    'a (2).png',
    'A (3).png',
    'b',
    'b (2)'
  ]);
  expect([stripAssetExtension('walk.cycle.png'), stripAssetExtension('.png')]).toEqual(['walk.cycle', 'asset']);
});
