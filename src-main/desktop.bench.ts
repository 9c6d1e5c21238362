/*
 * Measures how long the desktop program takes to start, to open its file dialog and to save a
 * large project, each in a real run of the application. Moments are noted inside the page and
 * compared with the clock of this process, so the time for fetching a result does not count.
 * Starting and opening are repeated five times and give a median. Saving runs once, and its two
 * figures serve two benchmarks.
 */
import {mkdtempSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {median, type Benchmark} from '../testing/benchmark';
import {openScreen, type Screen} from '../testing/screen';
import {startApplication} from './testing/application';

/**
 * In milliseconds. It is the benchmark's limit and is also passed to `startApplication` as
 * `connectAfter`.
 */
const START_LIMIT = 2500;
const command = fileURLToPath(new URL('../tools/start.cjs', import.meta.url));

/** The user's own script: it notes when blocks can be dragged from the palette, and nothing covers them any more. */
const userScript = `(function look() {
  const block = document.querySelector('.blocklyFlyout .blocklyBlockCanvas > .blocklyDraggable');
  const box = block?.getBoundingClientRect();
  const isSeen = box?.width && block.contains(document.elementFromPoint(box.x + 8, box.y + box.height / 2));
  // The picture of this frame is painted before the next one.
  requestAnimationFrame(isSeen ? () => { window.usable = performance.timeOrigin + performance.now(); } : look);
})();`;

/** From the typed command to a palette that can be used, in a real window of a profile that has been used before. */
async function timeStart(screen: Screen, userData: string): Promise<number> {
  writeFileSync(join(userData, 'userscript.js'), userScript);
  const typed = Date.now();
  const app = await startApplication({script: command, screen, userData, connectAfter: START_LIMIT});
  try {
    const editor = await app.page('gui.html');
    // Polling every 100 ms costs no accuracy: the script has stored the moment itself in `usable`,
    // and this merely finds it later.
    const usable = await editor.waitForFunction(() => (window as {usable?: number}).usable, undefined, {polling: 100});
    // Both are milliseconds since 1970, as `timeOrigin + now()` gives the same scale as
    // `Date.now()`. Typed at 10,000 and usable at 11,800 makes 1800.
    return (await usable.jsonValue())! - typed;
  } finally {
    await app.stop();
  }
}

/** From the key to a file picker with its list in it. */
async function timeDialog(): Promise<number> {
  const screen = await openScreen();
  const app = await startApplication({screen});
  try {
    const editor = await app.page('gui.html');
    // The editor has to be ready first, or its loading would count as part of opening the dialog.
    await editor.waitForSelector('.zp-loaded .blocklyFlyout .blocklyBlockCanvas > .blocklyDraggable', {
      timeout: 60_000
    });
    const times: number[] = [];
    for (let i = 0; i < 5; i++) {
      // A rest between rounds, before the clock starts.
      await editor.waitForTimeout(500);
      const pressed = Date.now();
      await editor.keyboard.press('Control+o');
      const picker = await app.page('ovelt-dialog');
      await picker.waitForSelector('nav button');
      // Until the browser has recorded the paint, `picture` is undefined and the wait goes on. Its
      // `startTime` counts from the picker's own `timeOrigin`, so the sum can be compared with
      // `pressed`.
      const painted = await picker.waitForFunction(() => {
        const [picture] = performance.getEntriesByName('first-contentful-paint');
        return picture && performance.timeOrigin + picture.startTime;
      });
      times.push((await painted.jsonValue())! - pressed);
      // It closes before the key comes up.
      await Promise.all([picker.waitForEvent('close'), picker.keyboard.press('Escape').catch(() => {})]);
    }
    return median(times);
  } finally {
    await app.stop();
    screen.close();
  }
}

/** A project of 100 MB; also how long the page ever had to wait for its turn. */
async function timeSave(): Promise<{time: number; pause: number}> {
  const editorPage = readFileSync(new URL('testing/plain-page.html', import.meta.url), 'utf8');
  const app = await startApplication({editorPage});
  try {
    const editor = await app.page('gui.html');
    // The file exists before the save, so the save replaces something.
    writeFileSync(join(app.folder, 'large.sb3'), 'small yet');
    await app.startAgain(['large.sb3'], app.folder);
    const saving = await app.page('gui.html', [editor]);
    await saving.waitForSelector('.ready');
    return await saving.evaluate(async () => {
      // A message that posts the next one on arrival keeps the page's event loop turning. The gap
      // between two arrivals is how long other work held the thread: arrivals at 40, 41 and 131 ms
      // make a pause of 90.
      const turn = new MessageChannel();
      let last = performance.now();
      let pause = 0;
      turn.port1.onmessage = () => {
        pause = Math.max(pause, performance.now() - last);
        last = performance.now();
        turn.port2.postMessage(0);
      };
      turn.port2.postMessage(0);
      // 25 chunks of 4 << 20 = 4,194,304 bytes are 104,857,600 bytes. They are filled before
      // `start`, so making them is not timed as saving.
      const chunks = Array.from({length: 25}, (_, i) => new Uint8Array(4 << 20).fill(i));
      const start = performance.now();
      await write(await EditorPreload.getInitialFile(), chunks);
      return {time: performance.now() - start, pause};
    });
  } finally {
    await app.stop();
  }
}

/**
 * Shared by the two save benchmarks: whichever runs first starts the save, and the other awaits
 * the same promise.
 */
let save: Promise<{time: number; pause: number}> | undefined;

export default [
  {
    name: 'desktop-start',
    unit: 'ms',
    max: START_LIMIT,
    async run() {
      const screen = await openScreen();
      const userData = mkdtempSync(join(tmpdir(), 'ovelt-start-'));
      try {
        await timeStart(screen, userData); // The first one may still build, and makes the profile.
        const times: number[] = [];
        for (let i = 0; i < 5; i++) times.push(await timeStart(screen, userData));
        return median(times);
      } finally {
        screen.close();
        // Retried, since a process that is just ending may still hold files of the profile.
        rmSync(userData, {recursive: true, force: true, maxRetries: 10, retryDelay: 100});
      }
    }
  },
  {name: 'desktop-dialog', unit: 'ms', max: 250, run: timeDialog},
  {name: 'desktop-save-100mb', unit: 'ms', max: 4000, run: async () => (await (save ??= timeSave())).time},
  {name: 'desktop-save-100mb-longest-pause', unit: 'ms', max: 250, run: async () => (await (save ??= timeSave())).pause}
] satisfies Benchmark[];

/**
 * Types alone: the function given to `evaluate` runs in the page, which has to provide both names.
 */
declare const EditorPreload: {getInitialFile(): Promise<string>};
declare const write: (id: string, chunks: Uint8Array[]) => Promise<void>;
