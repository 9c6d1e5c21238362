/*
 * Packs small archives in memory with `writeZip`, opens them with `ZipArchive.open` and checks
 * what comes back. Lookup tests compare entry names, while the copying tests feed opened entries
 * into a second `writeZip`. The last test alters the written bytes before opening them.
 */
import {expect, it} from 'vitest';
import {writeZip, ZipArchive} from './zip-archive';

const text = (value: string) => new TextEncoder().encode(value);

it('finds files at the root and one folder deep', async () => {
  const archive = await ZipArchive.open(
    await writeZip(
      ['a.txt', 'x/b.txt', 'x/y/c.txt', 'x/a.txt'].map(name => ({name, data: text(name), compression: 'DEFLATE'}))
    )
  );
  // `a.txt` also stands in `x`, but `find` asks for the full name first, so the root wins.
  // `x/y/c.txt` is two folders deep and stays unfound.
  const found = ['a.txt', 'b.txt', 'c.txt'].map(name => archive.find(name)?.name);
  expect(found).toEqual(['a.txt', 'x/b.txt', undefined]);
});

it('finds costumes and sounds wherever and however another tool has packed them', async () => {
  // Each name misses `find` for another reason: two folders, a backslash that is not split there,
  // capital letters. They are found by their last part in small letters.
  const names = ['x/y/aa.svg', 'assets\\bb.png', 'CC.WAV'];
  const archive = await ZipArchive.open(
    await writeZip(names.map(name => ({name, data: text(name), compression: 'DEFLATE'})))
  );
  expect(['aa.svg', 'bb.png', 'cc.wav', 'dd.wav'].map(name => archive.findAsset(name)?.name)).toEqual([
    ...names,
    undefined
  ]);
});

it('copies packed files unchanged, and equal content gives equal archives', async () => {
  // More than one slice of 2 ** 18 bytes, so the checksum must carry over from the first slice to
  // the second.
  const big = new Uint8Array(5e5).map((_, i) => i % 7);
  const write = () =>
    writeZip([
      {name: 'big', data: big, compression: 'DEFLATE'},
      {name: 'small', data: text('ab'), compression: 'STORE'}
    ]);
  const first = await write();
  await new Promise(resolve => setTimeout(resolve, 5));
  expect(Buffer.from(await write()).equals(first)).toBe(true);
  const opened = await ZipArchive.open(first);
  const copy = await ZipArchive.open(await writeZip(opened.entries.map(entry => ({name: entry.name, entry}))));
  // An entry that was unpacked and packed anew would come out as `STORE`, so `DEFLATE` shows that
  // the packed bytes were taken over.
  expect(copy.entries.map(entry => entry.compression)).toEqual(['DEFLATE', 'STORE']);
  expect(Buffer.from(await copy.get('big')!.read()).equals(big)).toBe(true);
  expect(await copy.get('small')!.read()).toEqual(text('ab'));
});

it('keeps programs executable and links links', async () => {
  // The mode holds the file type as well as the rights: 0o100000 is a regular file, 0o120000 a
  // symbolic link.
  const program = {name: 'a/program', data: text('run'), compression: 'DEFLATE', mode: 0o100755} as const;
  const link = {name: 'a/link', data: text('program'), compression: 'STORE', mode: 0o120777} as const;
  const opened = await ZipArchive.open(await writeZip([program, link]));
  const copy = await ZipArchive.open(await writeZip(opened.entries.map(entry => ({name: `b/${entry.name}`, entry}))));
  const modes = await Promise.all(copy.entries.map(async entry => (await entry.readPacked!()).mode));
  expect(modes).toEqual([0o100755, 0o120777]);
});

it('refuses content that is larger than the archive says', async () => {
  // The real contents are 60,000 and 10,000,000 bytes.
  for (const size of [3000, 5e5]) {
    const bytes = await writeZip([{name: 'bomb', data: new Uint8Array(size * 20), compression: 'DEFLATE'}]);
    const view = new DataView(bytes.buffer);
    // The size stands in the local header and in the directory.
    for (let i = 0; i + 4 < bytes.length; i++) if (view.getUint32(i, true) === size * 20) view.setUint32(i, size, true);
    // Opening succeeds because it reads the directory only; the false size shows up on `read`.
    const [entry] = (await ZipArchive.open(bytes)).entries;
    expect(entry.size).toBe(size);
    await expect(entry.read()).rejects.toThrow();
  }
});
