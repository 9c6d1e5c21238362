/*
 * Tests the writing of project files on real disks: replacing a file whole, noticing what others
 * have written, and saving over a port. Each test gets a new folder whose single file, `target`,
 * holds 'old', so what a write leaves behind shows in the folder's listing. The first group calls
 * the writers and SeenFile directly, partly on mounted disks, with fewer rights or in a child
 * process that is killed. The second sends requests through a pair of fake ports and collects what
 * comes back in `answers`.
 */
import {execFileSync, spawn} from 'node:child_process';
import {
  chmodSync,
  chownSync,
  copyFileSync,
  existsSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync
} from 'node:fs';
import {basename, join} from 'node:path';
import {afterEach, beforeEach, describe, expect, test, vi} from 'vitest';
import {userData} from '../testing/sandbox';
import {createPortPair} from '../testing/fake-desktop';
import {allFilesWritten, createAtomicWriteStream} from './atomic-write-stream';
import {serveSaveStream, type SaveTarget} from './save-stream';
import {SeenFile} from './seen-file';
import {writeFileAtomic} from './write-file-atomic';

let folder: string;
let target: string;
beforeEach(() => {
  folder = mkdtempSync(join(userData, 'files-'));
  target = join(folder, 'game.sb3');
  writeFileSync(target, 'old');
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

/** The file, and nothing beside it. */
const expectOnly = (content: string): void => {
  expect(readFileSync(target, 'utf8')).toBe(content);
  expect(readdirSync(folder)).toEqual([basename(target)]);
};

describe('writing a file whole or not at all', () => {
  test('the old file stays until the end, then the new one has its place, rights and links', async () => {
    // The link lies outside `folder`, because `expectOnly` would otherwise count it as a leftover.
    const link = join(userData, `link-${basename(folder)}`);
    symlinkSync(target, link);
    chmodSync(target, 0o664);
    const stream = await createAtomicWriteStream(link);
    await stream.write('new ');
    await stream.write(Buffer.alloc(6 * 1024 * 1024, 'x'));
    expect(readFileSync(target, 'utf8')).toBe('old');
    await stream.finish();
    expectOnly(`new ${'x'.repeat(6 * 1024 * 1024)}`);
    expect(statSync(target).mode & 0o777).toBe(0o664);
    expect(lstatSync(link).isSymbolicLink()).toBe(true);
  });

  test('writers of one file take turns, and the program waits for the last', async () => {
    const first = await createAtomicWriteStream(target);
    // Not awaited: this writer gets its turn only after `first` has finished, so waiting here
    // would never end.
    const second = writeFileAtomic(target, 'second');
    await first.write('first');
    const both = allFilesWritten();
    await first.finish();
    // The second writer may go on as soon as the first lets go, so it can already be through when
    // this reads.
    expect(['first', 'second']).toContain(readFileSync(target, 'utf8'));
    await both;
    expectOnly('second');
    await second;
  });

  test('an aborted write leaves the old file', async () => {
    const stream = await createAtomicWriteStream(target);
    await stream.write('half');
    await stream.abort(new Error('changed my mind'));
    expectOnly('old');
    // This would hang if the aborted stream still held its turn.
    await writeFileAtomic(target, 'free again');
  });

  test.runIf(existsSync('/dev/shm'))('a file on another device is written over', async () => {
    const elsewhere = mkdtempSync('/dev/shm/ovelt-');
    try {
      const path = join(elsewhere, 'game.sb3');
      const stream = await createAtomicWriteStream(path, {}, true);
      await stream.write('across');
      await stream.finish();
      expect(readFileSync(path, 'utf8')).toBe('across');
      expect(existsSync(stream.temporary)).toBe(false);
    } finally {
      rmSync(elsewhere, {recursive: true});
    }
  });

  // Both need a root user: one for the small disk, one to become somebody with fewer rights.
  const isRoot = process.getuid?.() === 0 && process.platform === 'linux';

  test.runIf(isRoot)('a full disk leaves the old file', async () => {
    const disk = join(folder, 'disk');
    mkdirSync(disk);
    try {
      execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=1m', 'tmpfs', disk], {stdio: 'ignore'});
    } catch {
      return; // Some containers mount nothing.
    }
    try {
      const path = join(disk, 'game.sb3');
      writeFileSync(path, 'old');
      // 3 MiB cannot fit on a disk of 1 MiB, so the write fails midway; the listing below shows
      // that its partial file is removed too.
      await expect(writeFileAtomic(path, Buffer.alloc(3 * 1024 * 1024))).rejects.toThrow('ENOSPC');
      expect(readFileSync(path, 'utf8')).toBe('old');
      expect(readdirSync(disk)).toEqual(['game.sb3']);
    } finally {
      execFileSync('umount', [disk]);
    }
  });

  test.runIf(isRoot)('a file that a group shares stays theirs', async () => {
    chownSync(target, 65534, 65534);
    chmodSync(target, 0o664);
    await writeFileAtomic(target, 'new');
    const {gid, mode} = statSync(target);
    expect([gid, mode & 0o777]).toEqual([65534, 0o664]);
  });

  test.runIf(isRoot)('a disk that loses its power right after a save has the new file', async () => {
    const [disk, left] = ['disk', 'left'].map(name => join(folder, name));
    const [image, copy] = [`${disk}.img`, `${left}.img`];
    const mount = (from: string, to: string): void => {
      mkdirSync(to);
      execFileSync('mount', ['-o', 'loop', from, to], {stdio: 'ignore'});
    };
    try {
      writeFileSync(image, '');
      truncateSync(image, 2 ** 24);
      execFileSync('mkfs.ext4', ['-q', image], {stdio: 'ignore'});
      mount(image, disk);
    } catch {
      return;
    }
    try {
      const path = join(disk, 'game.sb3');
      writeFileSync(path, 'old');
      // Puts the old file on the image first, so that the only thing in doubt is whether the new
      // one followed.
      execFileSync('sync', ['-f', disk]);
      await writeFileAtomic(path, 'new');
      // What is on the disk by now, without what the system still has in mind.
      copyFileSync(image, copy);
      // Mounting the copy is like starting after a power cut: only what had reached the image when
      // it was copied is there.
      mount(copy, left);
      const kept = readFileSync(join(left, 'game.sb3'), 'utf8');
      execFileSync('umount', [left]);
      expect(kept).toBe('new');
    } finally {
      execFileSync('umount', [disk]);
    }
  });

  test.runIf(isRoot)('without the right to make new files the old one is written over, or stays', async () => {
    // `mkdtempSync` gives the folder to its owner alone. With 0o755 the other user can enter it
    // and reach the file, but create nothing beside it.
    chmodSync(folder, 0o755);
    chownSync(target, 65534, 65534);
    // Root passes permission checks, so the test gives that up for a while. Only the effective
    // user changes, which is why 0 can be set again below.
    process.seteuid!(65534);
    try {
      await writeFileAtomic(target, 'written over');
      expect(readFileSync(target, 'utf8')).toBe('written over');
      chmodSync(target, 0o444);
      await expect(writeFileAtomic(target, 'never')).rejects.toThrow('EACCES');
    } finally {
      process.seteuid!(0);
    }
    expectOnly('written over');
  });

  test('a process that is killed in the middle leaves the old file', async () => {
    const path = JSON.stringify(join(import.meta.dirname, 'atomic-write-stream.ts'));
    const script = `
      const {module} = await (await import('vite')).runnerImport(${path});
      const stream = await module.createAtomicWriteStream(${JSON.stringify(target)});
      await stream.write(Buffer.alloc(8 * 1024 * 1024));
      console.log('half way');
      setInterval(() => {}, 1000);`;
    const child = spawn(process.execPath, ['--input-type=module', '-e', script], {
      stdio: ['ignore', 'pipe', 'inherit']
    });
    // The child prints only after its 8 MiB are written, so the kill falls between the write and a
    // finish that never comes.
    await new Promise(resolve => child.stdout.once('data', resolve));
    child.kill('SIGKILL');
    await new Promise(resolve => child.once('exit', resolve));
    expect(readFileSync(target, 'utf8')).toBe('old');
    expect(readdirSync(folder)).toHaveLength(2);
    // It may still be another program's: only what has stood still for a while goes.
    await writeFileAtomic(target, 'next');
    const [, left] = readdirSync(folder);
    expect(left).toMatch(/^game\.sb3\.zp/);
    // A time of 1970 makes the leftover old enough for the next write to remove it; the write
    // before had spared it as fresh.
    utimesSync(join(folder, left), 0, 0);
    await writeFileAtomic(target, 'last');
    expectOnly('last');
  });

  test('the longest name that a disk takes can be written', async () => {
    // Each of these characters takes 3 bytes in UTF-8, so the name has 83 * 3 + 4 = 253 bytes.
    // Linux file systems commonly allow 255, too few to append even '.zp' for a temporary file.
    target = join(folder, `${'作'.repeat(83)}.sb3`);
    rmSync(join(folder, 'game.sb3'));
    await writeFileAtomic(target, 'new');
    expectOnly('new');
  });

  test('what others have written since is noticed, what they have only touched is not', async () => {
    const seen = new SeenFile();
    // The steps share one SeenFile and build on each other. Touching changes only the stamp, so
    // the hash decides and the new stamp is kept. In the stream's step `wrote` records the
    // window's own save, which is therefore no change. 'old' counts as one in the sixth step
    // although the first step read it: the comparison is with the content known last.
    const changes: Array<[change: () => unknown, hasChanged: boolean]> = [
      [() => seen.read(target), false],
      [() => utimesSync(target, 1, 1), false],
      [() => writeFileAtomic(target, 'new'), true],
      [() => createAtomicWriteStream(target, {end: digest => seen.wrote(target, digest)}).then(s => s.finish()), false],
      [() => writeFileAtomic(target, ''), false],
      [() => writeFileSync(target, 'old'), true],
      [() => rmSync(target), false]
    ];
    for (const [change, hasChanged] of changes) {
      await change();
      expect(await seen.hasChanged(target), String(change)).toBe(hasChanged);
    }
  });

  test('what others write while a page is getting a large file is noticed', async () => {
    // 3 MiB is above the 1 MiB limit, so `read` gives a path and a length instead of the bytes and
    // hashes the file in the background.
    writeFileSync(target, 'old'.repeat(2 ** 20));
    const seen = new SeenFile();
    expect(await seen.read(target)).toEqual({path: target, length: 3 * 2 ** 20});
    expect(await seen.hasChanged(target)).toBe(false);
    // The hashing may still be running. If it takes in the new content, the stamp no longer fits
    // and `hashUnchanged` gives no digest, so the new file cannot pass for the one that was read.
    writeFileSync(target, 'new');
    expect(await seen.hasChanged(target)).toBe(true);
  });
});

describe('saving from a page', () => {
  const answers: any[] = [];
  // Empties the shared answers and listens before the stream is served, so that a failure on
  // opening is caught as well.
  const start = (findTarget = (): SaveTarget => ({path: target})) => {
    answers.length = 0;
    const [page, main] = createPortPair();
    page.onMessage(message => answers.push(message));
    serveSaveStream(main, findTarget);
    return page;
  };
  const waitFor = (count: number): Promise<void> => expect.poll(() => answers).toHaveLength(count);

  test('requests are answered in order, the last one when the file is in place', async () => {
    const page = start();
    void page.send({id: 1, write: Buffer.from('new')});
    void page.send({id: 2, write: Buffer.from(' file')});
    void page.send({id: 3, finish: true});
    await waitFor(3);
    expect(answers).toEqual([1, 2, 3].map(id => ({response: {id}})));
    expectOnly('new file');
    page.end();
    await allFilesWritten();
    expectOnly('new file');
  });

  test('an abort is answered, then reported as the failure that it is', async () => {
    const page = start();
    void page.send({id: 1, write: Buffer.from('new')});
    void page.send({id: 2, abort: true});
    await waitFor(3);
    // The abort gets its response first, and then the same request yields an error, hence three
    // messages for two requests.
    expect(answers.slice(1)).toEqual([{response: {id: 2}}, {error: 'Aborted by renderer process'}]);
    expectOnly('old');
  });

  test('a page that goes away gives the file free', async () => {
    const page = start();
    void page.send({id: 1, write: Buffer.from('new')});
    await waitFor(1);
    page.end();
    await allFilesWritten();
    expectOnly('old');
  });

  test('a failure names no path', async () => {
    start(() => ({path: join(folder, 'missing', 'game.sb3')}));
    await waitFor(1);
    expect(answers).toEqual([{error: 'ENOENT: no such file or directory'}]);
  });

  test('a file that the window does not know fails at once', async () => {
    // Thrown inside the async opening in `serveSaveStream`, this becomes a rejection and reaches
    // the page like a failed open.
    start(() => {
      throw new Error('Invalid file ID');
    });
    await waitFor(1);
    expect(answers).toEqual([{error: 'Invalid file ID'}]);
  });
});
