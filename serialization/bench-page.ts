/*
 * Builds a large project in memory and times opening it and saving it again, in milliseconds for
 * each round. makeProject gives the bytes of an archive, makeRuntime a runtime with renderer and
 * audio to load it into, and time runs the clock around the one step of interest. Making the
 * project and the runtime stays outside that clock. The canvas and document calls mean that it
 * runs only in a browser page.
 */
import {md5} from 'js-md5';
import {BitmapAdapter} from '../costume-image';
import {AudioEngine} from '../platform/audio';
import {StageRenderer} from '../platform/renderer';
import {LAYER_GROUPS} from '../project/records';
import {writeZip, ZipArchive, type Bytes, type FileToZip} from '../storage/zip-archive';
import {serialize} from './sb3/write-project';
import {openArchive, saveArchive} from './soak';
import {TestRuntime} from './test-runtime';

/** What the benchmarks measure in a page, with a real stage: 10 000 blocks in 10 sprites, and 10 MB of pictures. */

const BLOCKS = 10_000;
const PICTURES = 100;
const SIDE = 160;
const encode = (text: string): Bytes => new TextEncoder().encode(text);

/** Noise, which does not shrink: 100 kB each. */
async function makePicture(): Promise<Bytes> {
  const canvas = new OffscreenCanvas(SIDE, SIDE);
  const pixels = new Uint8ClampedArray(SIDE * SIDE * 4);
  // getRandomValues refuses more than 65536 bytes at once. The 160 * 160 * 4 = 102400 bytes take
  // two calls, and subarray cuts the second one off at the end.
  for (let at = 0; at < pixels.length; at += 65536) crypto.getRandomValues(pixels.subarray(at, at + 65536));
  canvas.getContext('2d')!.putImageData(new ImageData(pixels, SIDE), 0, 0);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

async function makeProject(): Promise<Bytes> {
  const files = await Promise.all(Array.from({length: PICTURES}, makePicture));
  const costumes = files.map((data, i) => {
    const assetId = md5(data);
    return {
      name: `c${i}`,
      assetId,
      dataFormat: 'png',
      md5ext: `${assetId}.png`,
      bitmapResolution: 2,
      rotationCenterX: 1,
      rotationCenterY: 1
    };
  });
  const target = (isStage: boolean, i: number): object => {
    const blocks: Record<string, unknown> = {};
    for (let n = 0; n < (isStage ? 0 : BLOCKS / 10); n++) {
      // Scripts of 20 blocks: b0 heads the first, b19 ends it with no next, and b20 heads another.
      // The 1000 blocks of a sprite make 50 scripts.
      const isTop = n % 20 === 0;
      blocks[`b${n}`] = {
        opcode: 'motion_movesteps',
        next: n % 20 === 19 ? null : `b${n + 1}`,
        parent: isTop ? null : `b${n - 1}`,
        inputs: {STEPS: [3, [12, 'speed', 'v'], [4, '10']]},
        fields: {},
        shadow: false,
        topLevel: isTop,
        ...(isTop && {x: n, y: n})
      };
    }
    // Sprite 1 gets costumes 0 to 9 and sprite 10 gets 90 to 99. The stage shares costume 0 with
    // sprite 1.
    return {
      isStage,
      name: isStage ? 'Stage' : `s${i}`,
      variables: isStage ? {v: ['speed', 1]} : {},
      lists: {},
      broadcasts: {},
      blocks,
      comments: {},
      currentCostume: 0,
      costumes: isStage ? costumes.slice(0, 1) : costumes.slice(i * 10 - 10, i * 10),
      sounds: [],
      volume: 100,
      layerOrder: i
    };
  };
  const project = {
    targets: Array.from({length: 11}, (_, i) => target(i === 0, i)),
    monitors: [],
    extensions: [],
    meta: {semver: '3.0.0'}
  };
  // Only the JSON is deflated, as compressing noise would cost time and gain nothing.
  return writeZip([
    {name: 'project.json', data: encode(JSON.stringify(project)), compression: 'DEFLATE'},
    ...files.map((data, i): FileToZip => ({name: costumes[i].md5ext, data, compression: 'STORE'}))
  ]);
}

function makeRuntime(): TestRuntime {
  const renderer = new StageRenderer(document.createElement('canvas'), -240, 240, -180, 180);
  renderer.setLayerGroupOrdering([...LAYER_GROUPS]);
  return Object.assign(new TestRuntime(), {
    renderer,
    audioEngine: new AudioEngine(),
    v2BitmapAdapter: new BitmapAdapter()
  }) as TestRuntime;
}

async function time(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}

export async function measureOpening(times: number): Promise<number[]> {
  const bytes = await makeProject();
  const taken: number[] = [];
  for (let i = 0; i < times; i++) {
    // A new runtime for each round, so that nothing loaded before shortens the next opening.
    const runtime = makeRuntime();
    taken.push(await time(() => openArchive(bytes, runtime)));
    // A costume that failed to load would make opening look fast, so the measurement stops instead
    // of giving a false time.
    if (runtime.targets[1].getCostumes().some(({broken, size}) => broken || !size)) {
      throw new Error('A costume did not load.');
    }
  }
  return taken;
}

/** As the editor saves: what has not changed is taken from the archive before. */
export async function measureSavingAgain(times: number): Promise<number[]> {
  const runtime = await openArchive(await makeProject(), makeRuntime());
  // This first save is not timed. It supplies the archive from which the first round takes its
  // pictures.
  let saved = await ZipArchive.open((await saveArchive(runtime)).bytes);
  const taken: number[] = [];
  for (let i = 0; i < times; i++) {
    // Moves a block, so that the project's JSON differs in each round while the pictures stay the
    // same.
    Object.values(runtime.targets[1].blocks._blocks)[0].x! += 10;
    taken.push(
      await time(async () => {
        const project = encode(JSON.stringify(serialize(runtime.asInterface())));
        // The new archive replaces saved, so the next round builds on it. The old project.json is
        // filtered out because the new one takes its name.
        saved = await ZipArchive.open(
          await writeZip([
            {name: 'project.json', data: project, compression: 'DEFLATE'},
            ...saved.entries.filter(({name}) => name !== 'project.json').map(entry => ({name: entry.name, entry}))
          ])
        );
      })
    );
  }
  return taken;
}
