/*
 * Checks the file-access command and the version comparison as plain functions, without a browser.
 */
import {expect, test} from 'vitest';
import {getGrantCommand} from './file-access/grant-command';
import {compareVersions} from './update/compare-versions';

// Up to two folders are granted separately, whereas three files lead to their common folder; a
// file in the root needs the whole host.
test.each([
  [['/home/a/Downloads/x.sb3'], "--filesystem='/home/a/Downloads/'"],
  [['/home/a/x.sb3', '/home/b/y.sb3'], "--filesystem='/home/a/' --filesystem='/home/b/'"],
  [['/home/a/x.sb3', '/home/b/y.sb3', '/home/z.sb3'], "--filesystem='/home/'"],
  [['/x.sb3'], "--filesystem='host'"],
  [["/a'b/c\\d/x.sb3"], `--filesystem='/a'"'"'b/c\\\\d/'`]
])('files %j need %s', (paths, grants) => {
  expect(getGrantCommand(paths, 'org.app')).toBe(`flatpak override 'org.app' --user ${grants}`);
});

// The last column is 1 if the left version is newer, 2 if the right one is, and 0 for neither.
test.each([
  ['2.10.0', '2.9.1', 1],
  ['2.1', '2.1.0', 0],
  ['2.1.0-beta', '2.1.0', 2],
  ['2.1.0-b', '2.1.0-a', 1],
  ['x', '1.0.0', 0]
])('%s against %s', (a, b, newer) => expect(compareVersions(a, b)).toBe(newer));
