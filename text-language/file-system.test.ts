/*
 * Checks the path helpers as plain string functions, then the adapter against the real disk, in a
 * temporary folder that is removed at the end.
 */
import {mkdtemp, readFile, rm} from 'node:fs/promises';
import * as nodeFs from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {expect, it} from 'vitest';
import {createFsAdapter} from './file-system';
import {
  basenamePath,
  dirnamePath,
  isAbsolutePath,
  joinPath,
  normalizeTreePath,
  relativePath,
  resolvePath
} from './paths';

// A relative path keeps the `..` that lead out of it, while an absolute one stops at its root. A
// drive counts as absolute only when nothing but a slash follows the colon.
it.each([
  [normalizeTreePath, ['a/./b/../c'], 'a/c'],
  [normalizeTreePath, ['/../x'], '/x'],
  [normalizeTreePath, ['../../x'], '../../x'],
  [normalizeTreePath, ['C:\\dir\\..\\f'], 'C:/f'],
  [normalizeTreePath, [''], '.'],
  [joinPath, ['/repo', '', 'Stage'], '/repo/Stage'],
  [dirnamePath, ['C:/x'], 'C:/'],
  [dirnamePath, ['x'], '.'],
  [dirnamePath, ['/x'], '/'],
  [dirnamePath, ['/a/b'], '/a'],
  [basenamePath, ['a/b/'], 'b'],
  [resolvePath, ['/repo', '/x/../y'], '/y'],
  [resolvePath, ['/repo', './x'], '/repo/x'],
  [relativePath, ['/repo', '/repo/Sprite1/main.plinken'], 'Sprite1/main.plinken'],
  [relativePath, ['/repo/a', '/repo/b/c'], '../b/c'],
  [relativePath, ['/repo', '/repo'], ''],
  [isAbsolutePath, ['C:'], true],
  [isAbsolutePath, ['C:x'], false]
] as Array<[(...parts: string[]) => unknown, string[], unknown]>)('%o(%j) is %j', (helper, parts, result) => {
  expect(helper(...parts)).toBe(result);
});

it('File systems are used through their promises', async () => {
  const dir = await mkdtemp(join(tmpdir(), 'tree-'));
  try {
    // `nodeFs` also has functions with callbacks; the adapter picks its `promises`.
    const fs = createFsAdapter(nodeFs);
    await fs.mkdirp(`${dir}/a/b`);
    // The second call meets folders that exist, and the failures of `mkdir` must not come through.
    await fs.mkdirp(`${dir}/a/b`);
    await fs.writeFile(`${dir}/a/b/c.txt`, 'text');
    expect(await readFile(`${dir}/a/b/c.txt`, 'utf8')).toBe('text');
    expect(await fs.readFile(`${dir}/a/b/c.txt`, 'utf8')).toBe('text');
    expect([await fs.isDirectory(`${dir}/a`), await fs.isDirectory(`${dir}/a/b/c.txt`)]).toEqual([true, false]);
    expect(await fs.exists(`${dir}/z`)).toBe(false);
    // `c.txt` is a file, so nothing can be made below it. `mkdirp` notices only by its last look
    // at the whole path.
    await expect(fs.mkdirp(`${dir}/a/b/c.txt/d`)).rejects.toThrow('mkdir failed: ');
  } finally {
    // Runs after a failed expectation, too.
    await rm(dir, {recursive: true});
  }
  expect(() => createFsAdapter(null as never)).toThrow('file-system implementation is required');
  // An object without `promises` is taken for the file system itself, so it fails at the second
  // check.
  expect(() => createFsAdapter({} as never)).toThrow('must provide readFile');
});
