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
  const saves = await page.evaluate(async () => {
    const file = (letter: string) =>
      ({fileName: `${letter}.txt`, fileContent: new TextEncoder().encode(letter.repeat(9999))});
    let files = [file('a'), file('b')];
    let version = 0;
    let loaded = 0;
    const vm = {
      toJSON: () => `{"version": ${++version}}`,
      serializeAssets: () => files,
      loadProject: async () => void loaded++
    };
    const wrapped = vm as unknown as Parameters<typeof bench.installSb3ZipReuse>[0];
    wrapped.saveProjectSb3 = async () => 'own';
    bench.installSb3ZipReuse(wrapped);
    bench.installSb3ZipReuse(wrapped);

    const first = wrapped.saveProjectSb3('uint8array');
    files = [file('b'), file('c')];
    const second = wrapped.saveProjectSb3('arraybuffer');
    const done = [await first, await second];
    // Not a case of real life: it shows whose content is taken.
    files = ['b', 'd'].map(letter => ({...file(letter), fileContent: new Uint8Array(3)}));
    done.push(await (await wrapped.saveProjectSb3()).arrayBuffer());
    await wrapped.loadProject({});
    done.push(await wrapped.saveProjectSb3('arraybuffer'));
    const archives = done.map(bytes => [...new Uint8Array(bytes)]);
    return {archives, own: await wrapped.saveProjectSb3('base64'), loaded};
  });
  const contents = await Promise.all(saves.archives.map(async bytes => {
    const archive = await ZipArchive.open(new Uint8Array(bytes));
    return Promise.all(archive.entries.map(async entry => [entry.name, (await entry.read()).length]));
  }));
  const json = ['project.json', 14];
  expect(contents).toEqual([
    [json, ['a.txt', 9999], ['b.txt', 9999]],
    [json, ['b.txt', 9999], ['c.txt', 9999]],
    // Names are digests: what is known by its name is not read again.
    [json, ['b.txt', 9999], ['d.txt', 3]],
    [json, ['b.txt', 3], ['d.txt', 3]]
  ]);
  expect([saves.own, saves.loaded]).toEqual(['own', 1]);
});
