/*
 * Checks that a source path survives the way into a block id or a comment and back, and which
 * paths and tags give null instead.
 */
import {expect, it} from 'vitest';
import {
  normalizeTagPath,
  tagCommentText,
  tagIdPrefix,
  tagPathFromBlockId,
  tagPathFromComment,
  tagSafeId
} from './file-tags';

// The ending is cut before the outer slashes, so "x.plinken/" still has it afterwards.
it.each([
  ['sub\\file.plinken', 'sub/file'],
  ['/sub//file/', 'sub/file'],
  ['MAIN.PLINKEN', 'MAIN'],
  ['x.plinken/', 'x.plinken'],
  ['../x.plinken', null],
  ['.hidden/x.plinken', null],
  ['C:/x.plinken', null],
  ['a/./b.plinken', null],
  ['', null]
])('reads the path "%s" as %s', (path, normal) => expect(normalizeTagPath(path)).toBe(normal));

it('remembers a source file in the id and in the comment of a block', () => {
  expect(tagIdPrefix('ab.plinken')).toBe('plinken_h00610062_plinken_');
  // The fish is two UTF-16 units, so it becomes eight digits that have to join into one character
  // again.
  for (const path of ['movement/walk', '跳🐟']) {
    expect(tagPathFromBlockId(tagIdPrefix(path) + tagSafeId('~1'))).toBe(path);
    expect(tagPathFromComment(tagCommentText(path)!)).toBe(path);
  }
  expect([tagIdPrefix('main.plinken'), tagCommentText('../x')]).toEqual([null, null]);
  expect(tagPathFromBlockId('plinken_h0061006A_plinken_x')).toBe('aj');
  expect(['plinken_h006_plinken_x', 'plinken_h0061'].map(tagPathFromBlockId)).toEqual([null, null]);
  expect(tagPathFromComment('plinken:file:00610062')).toBeNull();
  expect([tagSafeId('a~b'), tagSafeId(null)]).toEqual(['a_b', 'top']);
});
