/*
 * Measures how long the application takes to save a large project again, and how long its page
 * goes without a frame meanwhile. A generated project is written to a file, the application is
 * started again with that file, and sprite names are changed and saved from inside the page. Each
 * save is timed by watching the flag for unsaved changes in the page's store. Both benchmarks at
 * the end read their number from one shared measurement.
 */
import {randomBytes} from 'node:crypto';
import {writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {md5} from 'js-md5';
import {startApplication} from '../src-main/testing/application';
import {defaultProject} from '../storage/default-project';
import {writeZip, type FileToZip} from '../storage/zip-archive';
import {median, type Benchmark} from './benchmark';

const SPRITES = 30;
const BLOCKS = 250;

/** 50 MB in files that do not shrink, and 7500 blocks. */
function makeProject(): Promise<Uint8Array> {
  const project = defaultProject() as {targets: any[]};
  // Random bytes do not compress, so STORE loses nothing and the archive really is about 50 MB.
  const files = Array.from({length: 50}, () => randomBytes(2 ** 20)).map((data): FileToZip => ({
    name: `${md5(data)}.bin`,
    data,
    compression: 'STORE'
  }));
  for (let i = 1; i <= SPRITES; i++) {
    const blocks = Object.fromEntries(
      Array.from({length: BLOCKS}, (_, n) => [
        `b${n}`,
        {
          opcode: 'motion_movesteps',
          next: n + 1 < BLOCKS ? `b${n + 1}` : null,
          parent: n ? `b${n - 1}` : null,
          inputs: {STEPS: [1, [4, '10']]},
          fields: {},
          shadow: false,
          topLevel: n === 0,
          ...(n === 0 && {x: 0, y: 0})
        }
      ])
    );
    // Starts from a copy of the first target, then replaces what makes a sprite differ from it,
    // its blocks included.
    project.targets.push({
      ...project.targets[0],
      isStage: false,
      name: `Sprite${i}`,
      blocks,
      layerOrder: i,
      x: 0,
      y: 0,
      size: 100,
      direction: 90,
      visible: true,
      draggable: false,
      rotationStyle: 'all around'
    });
  }
  const customAssets = files.map(({name}, i) => ({name: `data/${i}.bin`, md5ext: name}));
  const json = JSON.stringify({...project, monitors: [], extensions: [], customAssets});
  return writeZip([{name: 'project.json', data: new TextEncoder().encode(json), compression: 'DEFLATE'}, ...files]);
}

/** From the key that saves until the file is written, and the longest time without a frame meanwhile. */
async function measure(): Promise<{time: number; frame: number}> {
  const app = await startApplication();
  try {
    // The first start is needed for its folder, where the project is put before the second start
    // opens it.
    writeFileSync(join(app.folder, 'Large.sb3'), await makeProject());
    const first = await app.page('gui.html');
    await app.startAgain(['Large.sb3'], app.folder);
    const page = await app.page('gui.html', [first]);
    await page.waitForFunction(() => window.ReduxStore?.getState().scratchGui.zp.fileHandle);
    const saves = await page.evaluate(async () => {
      const {vm, ReduxStore} = window as Required<typeof window>;
      const wait = (time: number): Promise<void> => new Promise(resolve => setTimeout(resolve, time));
      const taken: Array<{time: number; frame: number}> = [];
      for (let i = 0; i < 6; i++) {
        await wait(500);
        // The rename has to set projectChanged: the loops below take its return to false as the
        // end of the save.
        vm.renameSprite(vm.runtime.targets[1].id, `Changed ${i}`);
        await wait(500);
        const start = performance.now();
        let last = start;
        let frame = 0;
        const tick = (now: number): void => {
          frame = Math.max(frame, now - last);
          last = now;
          if (ReduxStore.getState().scratchGui.projectChanged) requestAnimationFrame(tick);
        };
        requestAnimationFrame(tick);
        document.body.dispatchEvent(new KeyboardEvent('keydown', {key: 's', ctrlKey: true, bubbles: true}));
        // Waiting between looks gives the page its turn; a loop without it would block both the
        // save and the frames.
        while (ReduxStore.getState().scratchGui.projectChanged) await wait(1);
        taken.push({time: performance.now() - start, frame});
      }
      // The first save is left out, so five of the six count.
      return taken.slice(1);
    });
    return {time: median(saves.map(({time}) => time)), frame: Math.max(...saves.map(({frame}) => frame))};
  } finally {
    await app.stop();
  }
}

/**
 * Holds the promise, not its result, so whichever benchmark comes second joins the same run, even
 * an unfinished or failed one.
 */
let measured: ReturnType<typeof measure> | undefined;

export default [
  {name: 'gui-save-again-50mb', unit: 'ms', max: 1000, run: async () => (await (measured ??= measure())).time},
  {
    name: 'gui-save-again-50mb-longest-frame',
    unit: 'ms',
    max: 100,
    run: async () => (await (measured ??= measure())).frame
  }
] satisfies Benchmark[];
