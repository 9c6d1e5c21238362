/*
 * Measures how the application copes with a large project and gives each figure a limit. Two long
 * runs supply them all: measure() opens the game once and takes six figures from that window,
 * while measureSaves() opens it several times and takes medians. Each run starts when the first of
 * its figures is asked for, and the others share its promise. In both, withGame() plants a script
 * in every later page that notes how the opening goes, and open() waits for those notes.
 */
import {writeFileSync} from 'node:fs';
import {join} from 'node:path';
import type {Page} from 'playwright-core';
import {longestTask} from '../gui/testing/longest-task';
import {startApplication, type Application} from '../src-main/testing/application';
import {defaultProject} from '../storage/default-project';
import {writeZip} from '../storage/zip-archive';
import {median, type Benchmark} from './benchmark';
import {makeLargeProject, MAIN_SPRITE} from './large-project';

/** What a window notes about its own opening, in milliseconds since its page began. */
interface Opening {
  /** When the loading screen has gone. */
  shown?: number;
  /** When the last long piece of work has ended. */
  busyUntil: number;
  /** How long the bar of the loading screen stood still at worst. */
  standstill: number;
}
/**
 * Gives a copy of the notes as they are now; later changes in the page do not reach it.
 */
const readOpening = (page: Page): Promise<Opening> =>
  page.evaluate(() => (window as unknown as {opening: Opening}).opening);

/**
 * Runs in a page before the page's own scripts, so it sees the loading from its beginning. It
 * looks once a frame and stops when the project is showing and the bar is gone. A standstill is
 * the time between two changes of the bar's width, the last one lasting until the project shows.
 */
const observer = `(function () {
  const opening = window.opening = {busyUntil: 0, standstill: 0};
  new PerformanceObserver(list => {
    for (const {startTime, duration} of list.getEntries()) opening.busyUntil = startTime + duration;
  }).observe({type: 'longtask', buffered: true});
  let width;
  let moved = performance.now();
  (function look() {
    const now = performance.now();
    const state = window.ReduxStore?.getState().scratchGui.projectState.loadingState;
    const bar = document.querySelector('[role=status] .progress > span')?.style.width;
    if (bar !== width || state?.startsWith('SHOWING')) {
      opening.standstill = Math.max(opening.standstill, now - moved);
      moved = now;
      width = bar;
    }
    if (state?.startsWith('SHOWING') && !bar) opening.shown = now;
    else requestAnimationFrame(look);
  })();
})();`;

/** Opens the file in a new window and waits until that is quiet. */
async function open(app: Application, name: string): Promise<{page: Page; opening: Required<Opening>}> {
  const before = app.pages();
  await app.startAgain([name], app.folder);
  const page = await app.page('gui.html', before);
  await page.waitForFunction(
    () => {
      // The notes may not be there yet, hence the empty object.
      const {shown, busyUntil} = (window as unknown as {opening?: Opening}).opening ?? {};
      // Quiet means two seconds without a long task after the project has shown. Shown at 5000 and
      // busy until 6500, the page counts as quiet after 8500. This wait does not enter the
      // figures, which come from the noted times.
      return shown && performance.now() - Math.max(shown, busyUntil!) > 2000;
    },
    undefined,
    {polling: 200, timeout: 300_000}
  );
  return {page, opening: (await readOpening(page)) as Required<Opening>};
}

/** Milliseconds from the key until the file is written, and the longest time without a frame meanwhile. */
function save(page: Page): Promise<{time: number; frame: number}> {
  return page.evaluate(async () => {
    const {vm, ReduxStore} = window as Required<typeof window>;
    const wait = (time: number): Promise<void> => new Promise(resolve => setTimeout(resolve, time));
    // Makes a change to save. The random name makes it a real change each time.
    vm.renameSprite(vm.runtime.targets[1].id, `Changed ${Math.random()}`);
    // Lets the effects of the renaming pass before the clock starts. `projectChanged` has to be
    // set by then, as both loops below run only while it is.
    await wait(500);
    const start = performance.now();
    let last = start;
    let frame = 0;
    const tick = (now: number): void => {
      // The longest gap between two frames so far, counted from the start of the save.
      frame = Math.max(frame, now - last);
      last = now;
      if (ReduxStore.getState().scratchGui.projectChanged) requestAnimationFrame(tick);
    };
    requestAnimationFrame(tick);
    document.body.dispatchEvent(new KeyboardEvent('keydown', {key: 's', ctrlKey: true, bubbles: true}));
    // Saving clears the flag, which ends the wait. Browsers stretch such short timers to a few
    // milliseconds, so the time is exact only to that degree.
    while (ReduxStore.getState().scratchGui.projectChanged) await wait(1);
    return {time: performance.now() - start, frame};
  });
}

const showSprite = (page: Page, name: string): Promise<void> =>
  page.evaluate(async wanted => {
    const vm = window.vm!;
    vm.setEditingTarget(vm.runtime.targets.find(target => target.getName() === wanted)!.id);
    // Leaves time for work that the switch sets off later, so that it does not run into the next
    // step.
    await new Promise(resolve => setTimeout(resolve, 3000));
  }, name);

/** Gives the block that the main sprite calls everywhere another label, and waits for the next frame. */
const changeOwnBlock = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const library = (window as any).ScratchBlocks;
    // Takes the place of the dialog in which a user would edit the block, and answers at once with
    // the changed label.
    library.Procedures.externalProcedureDefCallback = (signature: Element, done: (changed: Element) => void) => {
      signature.setAttribute('proccode', 'strike with %s');
      done(signature);
    };
    // The workspace holds only the blocks of the sprite being edited, so the main sprite has to be
    // shown before this.
    const [definition] = library.getMainWorkspace().getBlocksByType('procedures_definition');
    const start = performance.now();
    library.Procedures.editProcedureCallback_(definition);
    // A frame callback runs before its frame is painted; the timer inside it fires after that, so
    // drawing the changed blocks is counted too.
    await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  });

/** Of the first ten seconds after the green flag. */
const countFrames = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const {runtime} = window.vm!;
    let frames = 0;
    const count = (): void => void frames++;
    // Counts the steps that the runtime has carried out, not the pictures drawn.
    runtime.on('AFTER_EXECUTE', count);
    window.vm!.greenFlag();
    await new Promise(resolve => setTimeout(resolve, 10_000));
    runtime.off('AFTER_EXECUTE', count);
    window.vm!.stopAll();
    // 250 steps in the ten seconds give 25 a second, just the least that is allowed.
    return frames / 10;
  });

/** Starts the application with the game in its folder. */
async function withGame<T>(use: (app: Application) => Promise<T>): Promise<T> {
  const app = await startApplication();
  try {
    const first = await app.page('gui.html');
    // Reaches only pages that load from now on. The first window is open already and is never
    // measured.
    await first.context().addInitScript(observer);
    writeFileSync(join(app.folder, 'Large.sb3'), await makeLargeProject());
    return await use(app);
  } finally {
    await app.stop();
  }
}

const measure = () =>
  withGame(async app => {
    const empty = JSON.stringify({...defaultProject(), monitors: [], extensions: []});
    writeFileSync(
      join(app.folder, 'Empty.sb3'),
      await writeZip([{name: 'project.json', data: new TextEncoder().encode(empty), compression: 'DEFLATE'}])
    );
    // Its opening time is what any project costs, and it is taken off the figures of the large
    // one.
    const small = await open(app, 'Empty.sb3');
    await small.page.close();
    const {page, opening} = await open(app, 'Large.sb3');
    // Has to come first, while the project has not yet run and no sprite has been switched.
    const frames = await countFrames(page);
    // Moves away from the main sprite, so that going there next is a real switch.
    await showSprite(page, 'Sprite1');
    const switching = await longestTask(page, () => showSprite(page, MAIN_SPRITE));
    const ownBlock = await changeOwnBlock(page);
    // If the empty project shows after 1500 ms and the large one after 5000, being busy until
    // 7000, `open` is 3500 and `quiet` is 5500. The standstill is given as it is.
    return {
      open: opening.shown - small.opening.shown,
      quiet: Math.max(opening.shown, opening.busyUntil) - small.opening.shown,
      standstill: opening.standstill,
      frames,
      switching,
      ownBlock
    };
  });

const SAVES = 5;

/** A window saves for the first time only once. */
const measureSaves = () =>
  withGame(async app => {
    const saves: Array<Awaited<ReturnType<typeof save>>> = [];
    for (let i = 0; i < SAVES; i++) {
      const {page} = await open(app, 'Large.sb3');
      saves.push(await save(page));
      await page.close();
    }
    // The medians are taken apart, so the two may come from different saves.
    return {time: median(saves.map(({time}) => time)), frame: median(saves.map(({frame}) => frame))};
  });

/**
 * Keeps the promise and not its result, so figures asked for during the run wait for the same one.
 * A run that fails is kept as well and fails all of its figures.
 */
let measured: ReturnType<typeof measure> | undefined;
let saved: ReturnType<typeof measureSaves> | undefined;
/**
 * Makes the function that a benchmark runs; nothing is measured until it is called.
 */
const figure = (name: keyof Awaited<ReturnType<typeof measure>>) => async () => (await (measured ??= measure()))[name];

/** A game of two years, where no graphics card helps. Opening is measured beyond what an empty project takes. */
export default [
  {name: 'large-open', unit: 'ms', max: 4000, run: figure('open')},
  {name: 'large-open-until-quiet', unit: 'ms', max: 8000, run: figure('quiet')},
  {name: 'large-open-longest-standstill', unit: 'ms', max: 1000, run: figure('standstill')},
  {name: 'large-first-ten-seconds', unit: 'frames a second', min: 25, run: figure('frames')},
  {name: 'large-switch-sprite-longest-piece', unit: 'ms', max: 100, run: figure('switching')},
  {name: 'large-change-own-block', unit: 'ms', max: 500, run: figure('ownBlock')},
  {name: 'large-first-save', unit: 'ms', max: 3000, run: async () => (await (saved ??= measureSaves())).time},
  {
    name: 'large-first-save-longest-frame',
    unit: 'ms',
    max: 50,
    run: async () => (await (saved ??= measureSaves())).frame
  }
] satisfies Benchmark[];
