import {readFileSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {median, type Benchmark} from '../testing/benchmark';
import {startApplication} from './testing/application';

const command = fileURLToPath(new URL('../tools/start.mjs', import.meta.url));

/** From the typed command to something to see. */
async function timeStart(): Promise<number> {
  const typed = Date.now();
  const app = await startApplication({script: command});
  try {
    const editor = await app.page('gui.html');
    const painted = await editor.evaluate(() => new Promise<number>(resolve => {
      new PerformanceObserver(list => resolve(performance.timeOrigin + list.getEntries()[0].startTime))
        .observe({type: 'paint', buffered: true});
    }));
    return painted - typed;
  } finally {
    await app.stop();
  }
}

/** A project of 100 MB; also how long the page ever had to wait for its turn. */
async function timeSave(): Promise<{time: number; pause: number}> {
  const editorPage = readFileSync(new URL('testing/plain-page.html', import.meta.url), 'utf8');
  const app = await startApplication({editorPage});
  try {
    const editor = await app.page('gui.html');
    writeFileSync(join(app.folder, 'large.sb3'), 'small yet');
    await app.startAgain(['large.sb3'], app.folder);
    const saving = await app.page('gui.html', [editor]);
    await saving.waitForSelector('.ready');
    return await saving.evaluate(async () => {
      const turn = new MessageChannel();
      let last = performance.now();
      let pause = 0;
      turn.port1.onmessage = () => {
        pause = Math.max(pause, performance.now() - last);
        last = performance.now();
        turn.port2.postMessage(0);
      };
      turn.port2.postMessage(0);
      const chunks = Array.from({length: 25}, (_, i) => new Uint8Array(4 << 20).fill(i));
      const start = performance.now();
      await write(await EditorPreload.getInitialFile(), chunks);
      return {time: performance.now() - start, pause};
    });
  } finally {
    await app.stop();
  }
}

let save: Promise<{time: number; pause: number}> | undefined;

export default [
  {
    name: 'desktop-start',
    unit: 'ms',
    max: 2500,
    async run() {
      await timeStart(); // The first one may still build.
      return median([await timeStart(), await timeStart(), await timeStart()]);
    }
  },
  {name: 'desktop-save-100mb', unit: 'ms', max: 4000, run: async () => (await (save ??= timeSave())).time},
  {name: 'desktop-save-100mb-longest-pause', unit: 'ms', max: 250, run: async () => (await (save ??= timeSave())).pause}
] satisfies Benchmark[];

declare const EditorPreload: {getInitialFile(): Promise<string>};
declare const write: (id: string, chunks: Uint8Array[]) => Promise<void>;
