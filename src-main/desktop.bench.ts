import {readFileSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {median, type Benchmark} from '../testing/benchmark';
import {openScreen, type Screen} from '../testing/screen';
import {startApplication} from './testing/application';

const command = fileURLToPath(new URL('../tools/start.mjs', import.meta.url));

/** From the typed command to a palette from which blocks can be dragged, in a real window. */
async function timeStart(screen: Screen): Promise<number> {
  const typed = Date.now();
  const app = await startApplication({script: command, screen, settings: {desktopVersion: '2.1.0', dataVersion: 3}});
  try {
    const editor = await app.page('gui.html');
    const usable = await editor.evaluate(
      () =>
        new Promise<number>(resolve => {
          const look = (): void => {
            const isDrawn = document.querySelector('.blocklyFlyout .blocklyDraggable') !== null;
            // The picture of this frame is painted after it.
            requestAnimationFrame(isDrawn ? () => resolve(performance.timeOrigin + performance.now()) : look);
          };
          look();
        })
    );
    return usable - typed;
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
      const screen = await openScreen();
      try {
        await timeStart(screen); // The first one may still build.
        const times: number[] = [];
        for (let i = 0; i < 5; i++) times.push(await timeStart(screen));
        return median(times);
      } finally {
        screen.close();
      }
    }
  },
  {name: 'desktop-save-100mb', unit: 'ms', max: 4000, run: async () => (await (save ??= timeSave())).time},
  {name: 'desktop-save-100mb-longest-pause', unit: 'ms', max: 250, run: async () => (await (save ??= timeSave())).pause}
] satisfies Benchmark[];

declare const EditorPreload: {getInitialFile(): Promise<string>};
declare const write: (id: string, chunks: Uint8Array[]) => Promise<void>;
