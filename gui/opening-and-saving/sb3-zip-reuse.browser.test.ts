/*
 * Drives the worker-backed packing of saves inside a browser page and checks the archives outside
 * it. Fake points catch the two hooks that the installer registers, so the test calls them itself:
 * one as a save, one as a project load. Six saves share one installation and build on what the
 * worker kept from the save before, so their order matters. The archives come back as base64 text
 * and are compared by entry name, order and size.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {ZipArchive} from '../../storage/zip-archive';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

declare const bench: typeof import('./sb3-zip-reuse');
let browser: BrowserBench;
beforeAll(async () => {
  browser = await startBrowserBench();
});
afterAll(() => browser.close());

it('packs only what is new, and every save is the project of its moment', async () => {
  const page = await browser.open('gui/opening-and-saving/sb3-zip-reuse.ts');
  const {archives, areWhole} = await page.evaluate(async () => {
    const bytes = (text: string) => new TextEncoder().encode(text);
    const file = (letter: string) => ({fileName: `${letter}.txt`, fileContent: bytes(letter.repeat(9999))});
    let version = 0;
    let load!: () => void;
    let pack!: (goOn: unknown, files: object[], take: (piece: Uint8Array) => void) => Promise<void>;
    // The installer registers both hooks synchronously, so `load` and `pack` are set once this
    // call returns.
    bench.installSb3ZipReuse({
      points: {
        loadProject: {
          before: (f: typeof load) => {
            load = f;
          }
        },
        packProject: {
          instead: (f: typeof pack) => {
            pack = f;
          }
        }
      }
    } as unknown as Parameters<typeof bench.installSb3ZipReuse>[0]);
    const save = async (...files: object[]): Promise<Blob> => {
      const pieces: Blob[] = [];
      await pack(
        null,
        [{fileName: 'project.json', fileContent: bytes(`{"version": ${++version}}`)}, ...files],
        piece => void pieces.push(new Blob([piece as Uint8Array<ArrayBuffer>]))
      );
      return new Blob(pieces);
    };

    const [a, b] = [file('a'), file('b')];
    // Neither save is awaited before the next is asked for, so the second has to queue behind the
    // first. It then finds b.txt kept and needs only c.txt.
    const first = save(a, b);
    const second = save(b, file('c'));
    const done = [await first, await second];
    // Not a case of real life: it shows whose content is taken.
    const changed = ['b', 'd'].map(letter => ({...file(letter), fileContent: new Uint8Array(3)}));
    // b.txt now holds 3 bytes, but its name is known from the second save, so the archive still
    // gets the 9999 old ones. Only d.txt is read.
    done.push(await save(...changed));
    // No save is running, so the load ends the worker at once, and the same files are then read
    // afresh: b.txt has 3 bytes.
    load();
    done.push(await save(...changed));

    // More than two crates of 1048576 bytes, so the worker has to join each of these files from
    // several parts.
    const large = new Uint8Array(2_500_000).map((_, i) => (i * i) >> 7);
    const larger = ['e.png', 'f.wav'].map(fileName => ({fileName, fileContent: large}));
    // Yields three pieces of 700000 bytes and one of 400000. A second piece does not fit behind
    // the first, so crates leave partly filled.
    const pieces = async function* () {
      for (let at = 0; at < large.length; at += 700_000) yield large.slice(at, at + 700_000);
    };
    done.push(await save(b, ...larger, {fileName: 'empty.png', fileContent: new Uint8Array()}, a));
    done.push(await save({fileName: 'g.png', fileContent: pieces}, ...larger));
    const texts = done.map(
      blob =>
        new Promise<string>(resolve => {
          const reader = new FileReader();
          reader.onload = () => resolve((reader.result as string).split(',')[1]);
          reader.readAsDataURL(blob);
        })
    );
    // A buffer that was transferred to the worker would have length 0 here: the caller's arrays
    // must only be copied from.
    return {
      archives: await Promise.all(texts),
      areWhole: [a, b].every(({fileContent}) => fileContent.length === 9999) && large.length === 2_500_000
    };
  });
  expect(areWhole).toBe(true);
  const large = new Uint8Array(2_500_000).map((_, i) => (i * i) >> 7);
  const contents = await Promise.all(
    archives.map(async text => {
      const archive = await ZipArchive.open(new Uint8Array(Buffer.from(text, 'base64')));
      return Promise.all(
        archive.entries.map(async entry => {
          const content = await entry.read();
          // Equal bytes give 0 and so 'large'. A damaged large file would show up as its length
          // instead.
          return [entry.name, Buffer.compare(content, large) ? content.length : 'large'];
        })
      );
    })
  );
  // `{"version": 1}` is 14 bytes long, as with any other version of one digit.
  const json = ['project.json', 14];
  expect(contents).toEqual([
    [json, ['a.txt', 9999], ['b.txt', 9999]],
    [json, ['b.txt', 9999], ['c.txt', 9999]],
    // Names are digests: what is known by its name is not read again.
    [json, ['b.txt', 9999], ['d.txt', 3]],
    [json, ['b.txt', 3], ['d.txt', 3]],
    [json, ['b.txt', 3], ['e.png', 'large'], ['f.wav', 'large'], ['empty.png', 0], ['a.txt', 9999]],
    [json, ['g.png', 'large'], ['e.png', 'large'], ['f.wav', 'large']]
  ]);
});
