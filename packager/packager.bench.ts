/*
 * Measures the size of the built player, the time until a packaged page can be started, and the
 * time that packaging takes. The projects are made on the spot: `project` fills one with as many
 * sounds as asked, and both the launch and the packaging measurements start from it. Each entry of
 * the exported list resolves to one number in the unit it names.
 */
import {randomBytes} from 'node:crypto';
import {mkdtempSync, rmSync, statSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {fileURLToPath, pathToFileURL} from 'node:url';
import {joinBytes} from '../common/join-bytes';
import {wavHeader} from '../common/wav-header';
import {smallProjectFile} from '../gui/testing/small-project';
import {median, type Benchmark} from '../testing/benchmark';
import {openBrowser} from '../testing/browser';
import {packageProject, preparePackager} from './testing/package-project';

/** Bytes of each sound, and samples a second. */
const SOUND = 500_000;
const RATE = 44_100;

function project(sounds: number): Promise<Uint8Array> {
  // The index in 32 hexadecimal digits: sound 10 is thirty-one zeros and an "a". The names must
  // differ, since the sounds share the same bytes and would otherwise fall together into one file.
  // 100 sounds of 500,000 bytes make the 50 MB.
  const names = Array.from({length: sounds}, (_, i) => i.toString(16).padStart(32, '0'));
  const sound = (assetId: string) => ({
    assetId,
    name: assetId,
    md5ext: `${assetId}.wav`,
    dataFormat: 'wav',
    format: '',
    rate: RATE,
    sampleCount: SOUND / 2
  });
  // Noise, which no archive makes smaller.
  const wav = joinBytes([wavHeader(SOUND, RATE), randomBytes(SOUND)]);
  return smallProjectFile(
    {sprites: [{name: 'Loud', sounds: names.map(sound)}]},
    Object.fromEntries(names.map(name => [`${name}.wav`, wav]))
  );
}

/** Seconds from the navigation until the launch screen shows. */
async function launchTime(sounds: number, times: number): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'ovelt-packaged-'));
  const browser = await openBrowser();
  try {
    const file = join(folder, 'page.html');
    writeFileSync(file, (await packageProject(await project(sounds))).data);
    const found: number[] = [];
    for (let i = 0; i < times; i++) {
      const page = await browser.newPage();
      // Returns as soon as the navigation is committed, so that the wait below begins before the
      // page has been parsed.
      await page.goto(pathToFileURL(file).href, {waitUntil: 'commit'});
      found.push(
        await page.evaluate(async () => {
          // Looks once a frame. Until the element exists, `?? true` counts it as hidden. The clock
          // of `performance.now` starts with this page's own navigation, so opening the tab is not
          // counted.
          while (document.getElementById('launch')?.hidden ?? true) await new Promise(requestAnimationFrame);
          return performance.now() / 1000;
        })
      );
      await page.close();
    }
    return median(found);
  } finally {
    await browser.close();
    rmSync(folder, {recursive: true, force: true});
  }
}

export default [
  {
    name: 'packager-player-size',
    unit: 'KB in every packaged page',
    max: 900,
    run: () =>
      Promise.resolve(statSync(fileURLToPath(new URL('../dist/player/player.js', import.meta.url))).size / 1000)
  },
  {name: 'packager-first-frame', unit: 's until a small game can be started', max: 0.5, run: () => launchTime(1, 5)},
  {
    name: 'packager-large-first-frame',
    unit: 's until a game of 50 MB can be started',
    max: 3,
    run: () => launchTime(100, 3)
  },
  {
    name: 'packager-large-project',
    unit: 's from the click until 50 MB are packaged',
    max: 1,
    async run() {
      const file = await project(100);
      // A first run without the clock, so that what is loaded or compiled only once does not
      // count. Preparing the second packager stays outside the measured time too.
      await (await preparePackager(file)).package();
      const packager = await preparePackager(file);
      const start = performance.now();
      await packager.package();
      return (performance.now() - start) / 1000;
    }
  }
] satisfies Benchmark[];
