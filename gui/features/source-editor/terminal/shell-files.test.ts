/*
 * Checks how a line's changes are joined with text saved meanwhile, on a working tree whose store
 * is kept in memory.
 */
import {expect, it, vi} from 'vitest';
import {workingTree as tree} from '../../version-control/git-operations';
import {testVm} from '../../version-control/testing/stand-ins';
import {ShellFiles} from './shell-files';

vi.mock('../../version-control/files/file-store', async () => ({
  DatabaseFileStore: (await import('../../version-control/testing/memory-file-store')).MemoryFileStore
}));
vi.mock('../../../../text-language', async () => (await import('../../version-control/testing/stand-ins')).language);
vi.mock('../../../base/finish-edits', () => ({prepareSave: async () => {}}));

it('joins what a line writes with text that was saved while it ran', async () => {
  const path = 'Cat/main.plinken';
  const read = async (): Promise<string> => new TextDecoder().decode(await tree.readWorktreeFile(path));
  await tree.preparePlinkenWorkspace(testVm({Cat: 'one\ntwo\nthree\n'}));
  const files = await ShellFiles.open();
  await files.appendFile(`/repo/${path}`, 'line\n');
  // The save changes the first line and the append added a last one; merged over what the append
  // had read, both stay.
  await tree.writeWorktreeFile(path, 'typed\ntwo\nthree\n');
  expect(await files.syncShellChanges()).toBe(true);
  expect(await read()).toBe('typed\ntwo\nthree\nline\n');

  // What a line only overwrites, it means to replace.
  await files.load();
  // `load` has forgotten what was read, so there is no base to merge from.
  await files.writeFile(`/repo/${path}`, 'new\n');
  await files.syncShellChanges();
  expect(await read()).toBe('new\n');
});
