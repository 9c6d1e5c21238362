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
  const archives = await page.evaluate(async () => {
    const bytes = (text: string) => new TextEncoder().encode(text);
    const file = (letter: string) => ({fileName: `${letter}.txt`, fileContent: bytes(letter.repeat(9999))});
    let version = 0;
    let load!: () => void;
    let pack!: (goOn: unknown, files: object[], take: (piece: Uint8Array) => void) => Promise<void>;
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
    const save = async (...files: object[]): Promise<number[]> => {
      const pieces: Uint8Array[] = [];
      await pack(
        null,
        [{fileName: 'project.json', fileContent: bytes(`{"version": ${++version}}`)}, ...files],
        piece => void pieces.push(piece)
      );
      return pieces.flatMap(piece => [...piece]);
    };

    const first = save(file('a'), file('b'));
    const second = save(file('b'), file('c'));
    const done = [await first, await second];
    // Not a case of real life: it shows whose content is taken.
    const changed = ['b', 'd'].map(letter => ({...file(letter), fileContent: new Uint8Array(3)}));
    done.push(await save(...changed));
    load();
    return [...done, await save(...changed)];
  });
  const contents = await Promise.all(
    archives.map(async bytes => {
      const archive = await ZipArchive.open(new Uint8Array(bytes));
      return Promise.all(archive.entries.map(async entry => [entry.name, (await entry.read()).length]));
    })
  );
  const json = ['project.json', 14];
  expect(contents).toEqual([
    [json, ['a.txt', 9999], ['b.txt', 9999]],
    [json, ['b.txt', 9999], ['c.txt', 9999]],
    // Names are digests: what is known by its name is not read again.
    [json, ['b.txt', 9999], ['d.txt', 3]],
    [json, ['b.txt', 3], ['d.txt', 3]]
  ]);
});
