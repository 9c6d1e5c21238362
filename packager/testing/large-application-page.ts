/*
 * Measures how long packaging takes with a runtime of about 110 MB, and how long it blocks the
 * page. While the module loads, it makes the random runtime and a nearly empty project, so that
 * work is over before the exported function can be called. Each call uses a new packager and gives
 * the total in seconds, but the longest task in milliseconds.
 */
import {sha256Hex} from '../../common/sha256-hex';
import {writeZip, type FileToZip} from '../../storage/zip-archive';
import {unknownAnalysis} from '../project/analyse-project';

const FILES = 110;
const FILE_SIZE = 1_000_000;

/** As large as a real runtime, and as hard to make smaller. */
async function makeRuntime(): Promise<Uint8Array<ArrayBuffer>> {
  const files: FileToZip[] = Array.from({length: FILES}, (_, i) => {
    const data = new Uint8Array(FILE_SIZE);
    // `getRandomValues` fills at most 65,536 bytes a call. `subarray` stops at the end of the
    // data, so 1,000,000 bytes take 16 calls, the last for 16,960.
    for (let at = 0; at < FILE_SIZE; at += 65536) crypto.getRandomValues(data.subarray(at, at + 65536));
    return {name: `part-${i}`, data, compression: 'STORE'};
  });
  return writeZip([{name: 'electron', data: new Uint8Array(10), compression: 'STORE', mode: 0o100755}, ...files]);
}

const runtime = await makeRuntime();
window.PackagerPreload = {
  addresses: {electronLinux64: `https://runtimes.example/ ${await sha256Hex(runtime)}`},
  download: async () => runtime.slice().buffer,
  answerTo: async () => ({status: 0})
};
globalThis.__ASSETS__ = {player: 'var Scaffolding = 1;', 'player-fonts': '{}'};
const {installAdapter, pageAdapter} = await import('../engine/adapter');
const {Packager} = await import('../engine/packager');
installAdapter(pageAdapter);
const project = await writeZip([
  {name: 'project.json', data: new TextEncoder().encode('{"targets": []}'), compression: 'STORE'}
]);

export async function makeLargeApplication(): Promise<{seconds: number; longestTask: number}> {
  // Stays 0 when no task is long enough for the browser to report it, which takes more than 50 ms.
  let longestTask = 0;
  const observer = new PerformanceObserver(list => {
    for (const {duration} of list.getEntries()) longestTask = Math.max(longestTask, duration);
  });
  observer.observe({type: 'longtask'});
  const packager = new Packager();
  packager.options = {...Packager.DEFAULT_OPTIONS(), target: 'electron-linux64'};
  packager.project = {
    type: 'sb3',
    title: 'Game',
    arrayBuffer: project.buffer,
    analysis: {...unknownAnalysis(), usesMusic: false}
  };
  const start = performance.now();
  const {data} = await packager.package();
  // What the page hands on.
  URL.revokeObjectURL(URL.createObjectURL(data));
  const seconds = (performance.now() - start) / 1000;
  // Entries reach the observer some time after their task has ended; disconnecting at once could
  // lose the last ones. The wait is not part of `seconds`.
  await new Promise(resolve => setTimeout(resolve, 100));
  observer.disconnect();
  return {seconds, longestTask};
}
