/*
 * Runs the file system on a store in memory that outlives it: a second file system on the same
 * store shows what was really kept, while the first also knows what is still pending. The tests go
 * from plain files and error codes to moves, work that is kept whole or dropped, and copies whose
 * changes are brought back. Each starts from the same two small files.
 */
import {beforeEach, expect, it} from 'vitest';
import {MemoryFileStore} from '../testing/memory-file-store';
import {FileSystem} from './file-system';

let store: MemoryFileStore;
let files: FileSystem;
beforeEach(async () => {
  store = new MemoryFileStore();
  files = new FileSystem(store);
  await files.mkdir('/a/b', {recursive: true});
  await files.writeFile('/a/b/one.txt', '一');
  await files.writeFile('/a/two.txt', 'two');
});

/** What another window, or this one after it was killed, finds. */
const reopen = () => new FileSystem(store);

it('keeps files, and says with the codes of other file systems what is wrong', async () => {
  const again = reopen();
  expect(await again.readdir('/a')).toEqual(['b', 'two.txt']);
  expect(await again.readFile('/a/./b//one.txt', 'utf8')).toBe('一');
  // The size counts bytes, and this one character takes three in UTF-8.
  expect(await again.stat('/a/b/one.txt')).toMatchObject({size: 3, type: 'file', mode: 0o100644});
  const failures: Array<[Promise<unknown>, string]> = [
    [again.readFile('/a/none'), 'ENOENT'],
    [again.writeFile('/none/x', ''), 'ENOENT'],
    [again.readFile('/a/b'), 'EISDIR'],
    [again.readdir('/a/two.txt'), 'ENOTDIR'],
    [again.rmdir('/a'), 'ENOTEMPTY'],
    [again.mkdir('/a'), 'EEXIST'],
    [again.rename('/a', '/a/b/c'), 'ENOTDIR']
  ];
  for (const [failure, code] of failures) await expect(failure).rejects.toMatchObject({code});
});

it('has a content still when a reader has given its copy away', async () => {
  // As git writes: its `slice` makes no copy.
  await files.writeFile('/a/two.txt', Buffer.from(new Uint8Array([1, 2, 3]).buffer));
  // Writing has wrapped the bytes as a plain Uint8Array, so this slice is a copy. The slice of a
  // Buffer shares its memory, and the transfer below would empty what was read, too.
  const copy = (await files.readFile('/a/two.txt')).slice();
  structuredClone(copy, {transfer: [copy.buffer]});
  expect([...(await files.readFile('/a/two.txt'))]).toEqual([1, 2, 3]);
});

it('moves folders with all that is in them, over what was there', async () => {
  await files.mkdir('/old/deep', {recursive: true});
  await files.writeFile('/old/deep/gone.txt', '');
  await files.rename('/a', '/old');
  const again = reopen();
  expect(await again.listFiles('/')).toEqual(['old/b/one.txt', 'old/two.txt']);
  expect(await again.readFile('/old/b/one.txt', 'utf8')).toBe('一');
  // Moved files keep their numbers and so their two contents; only that of gone.txt goes, with the
  // folder that was replaced.
  expect(store.contents.size).toBe(2);
});

it('keeps all of a piece of work, or nothing of it', async () => {
  const before = store.saves;
  await files.atomically(async () => {
    await files.writeFile('/a/two.txt', 'changed');
    await files.unlink('/a/b/one.txt');
    expect(await files.readFile('/a/two.txt', 'utf8')).toBe('changed');
    expect(await reopen().readFile('/a/two.txt', 'utf8')).toBe('two');
  });
  expect(store.saves - before).toBe(1);
  expect(await reopen().listFiles('/')).toEqual(['a/two.txt']);

  const failing = files.atomically(async () => {
    await files.rm('/a', {recursive: true});
    throw new Error('no');
  });
  await expect(failing).rejects.toThrow('no');
  // The work had already removed the folder in memory; dropping the pending changes and loading
  // anew from the store brings it back.
  expect(await files.readFile('/a/two.txt', 'utf8')).toBe('changed');
  store.isFull = true;
  await expect(files.writeFile('/a/two.txt', 'too much')).rejects.toThrow('Quota');
  expect(await files.readFile('/a/two.txt', 'utf8')).toBe('changed');
});

it('tells what has become of a copy', async () => {
  await files.mkdir('/a/.git');
  await files.writeFile('/a/.git/HEAD', 'ref');
  const copy = await files.copy('/a', '.git');
  await copy.rm('/a/b', {recursive: true});
  await copy.writeFile('/a/new.txt', 'new');
  expect(await copy.readdir('/a')).toEqual(['two.txt', 'new.txt']);
  expect(await files.readFile('/a/b/one.txt', 'utf8')).toBe('一');
  // The number of two.txt is the same on both sides, so it is left out; b/one.txt maps to null,
  // and removals come first.
  const changes = await files.changesIn(copy, '/a', '.git');
  expect([...changes.keys()]).toEqual(['b/one.txt', 'new.txt']);
  await files.apply('/a', changes);
  expect((await reopen().listFiles('/')).toSorted()).toEqual(['a/.git/HEAD', 'a/new.txt', 'a/two.txt']);
  // The changes name only the file; apply also removes the folder that this leaves empty.
  expect(await files.readdir('/a')).not.toContain('b');
});
