/*
 * Measures four things about the text editor in a real built page: the first opening, opening it
 * again, saving, and typing in a very long text. One browser run yields the figures together, in a
 * fixed order, because each step builds on the state that the last one left: the loaded project,
 * then the open editor, then the edited text. The benchmarks at the end share that run through one
 * stored promise. Two waits depend on exact texts in the page's status element, so a change of
 * those texts stalls the run.
 */
import type {Page} from 'playwright-core';
import {measureOpening} from '../../../serialization/serialization.bench';
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {longestTask} from '../../testing/longest-task';
import {block, smallProject} from '../../testing/small-project';

interface Figures {
  first: number;
  again: number;
  save: number;
  typing: number;
}

/** Ten sprites with a thousand blocks each. */
function largeProject(): string {
  const blocks: Record<string, object> = {};
  for (let script = 0; script < 100; script++) {
    for (let i = 0; i < 10; i++) {
      // The ids chain each script: block 4 of script 7 is `7-4`, with `7-3` before it and `7-5`
      // after it. Block 0 is the hat and gets no parent, and block 9 gets null as its next.
      const [id, before, next] = [i, i - 1, i + 1].map(at => `${script}-${at}`);
      const steps = {STEPS: [1, [4, String(i)]]};
      blocks[id] = i
        ? block('motion_movesteps', before, i < 9 ? next : null, steps)
        : {...block('event_whenflagclicked', null, next), y: script * 300};
    }
  }
  // The sprites share one `blocks` object here, but `JSON.stringify` writes it out for each, so
  // the text holds 10 × 1000 blocks.
  const sprites = Array.from({length: 10}, (_, i) => ({name: `Sprite${i}`, blocks, costumes: []}));
  return JSON.stringify(smallProject({sprites}));
}

const time = async (act: () => Promise<unknown>): Promise<number> => {
  const start = performance.now();
  await act();
  return performance.now() - start;
};

/** Without looking through the whole page again and again, which would take a part of the time. */
const status = (page: Page, text: string): Promise<unknown> =>
  page.waitForFunction(wanted => document.querySelector('footer > [role="status"]')?.textContent === wanted, text, {
    polling: 20
  });

async function editAsText(page: Page): Promise<number> {
  await page.getByRole('button', {name: 'Tools'}).click();
  const entry = page.getByRole('menuitem', {name: 'Edit as text'});
  // The menu is already open when the clock starts, so only the click and the wait for the ready
  // text count.
  return time(async () => {
    await entry.click();
    await status(page, 'Plinken workspace ready');
  });
}

/** In the page itself: asking it from outside takes a part of the time. */
async function timeSave(page: Page): Promise<number> {
  const saved = await page.evaluateHandle(() => {
    const status = document.querySelector('footer > [role="status"]')!;
    let pressed = 0;
    // Listening in the capture phase sees the key before handlers further down the page. Control
    // and S each send a keydown, and the later one overwrites `pressed`, so the time counts from
    // S. `timeStamp` and `performance.now()` share one time origin and can be subtracted.
    addEventListener('keydown', ({timeStamp}) => void (pressed = timeStamp), true);
    const time = new Promise<number>(resolve => {
      new MutationObserver(() => {
        if (status.textContent === 'Project updated') resolve(performance.now() - pressed);
      }).observe(status, {subtree: true, childList: true, characterData: true});
    });
    // The promise is wrapped in an object because `evaluateHandle` would wait for a bare one, and
    // the key that fulfils it is pressed only afterwards.
    return {time};
  });
  await page.keyboard.press('Control+S');
  return saved.evaluate(({time}) => time);
}

const lastFigures = async (): Promise<Figures> => {
  const built = await startBuiltPage();
  try {
    const page = await built.open();
    await page.evaluate(async json => {
      await window.vm!.loadProject(JSON.parse(json));
      // It starts by itself some seconds after the page, and would hold up whatever is measured then.
      void window.vm!.runtime.audioEngine!.audioContext;
    }, largeProject());
    const first = await editAsText(page);
    const saves: number[] = [];
    for (let i = 0; i < 5; i++) {
      // Nobody types faster: what follows a save is over by then, its restore point too.
      await page.waitForTimeout(3000);
      await page.keyboard.press('Control+End');
      // The number differs in each round, so every save has new text to work on.
      await page.keyboard.type(`\nwhen flag {\nmove ${i};`);
      saves.push(await timeSave(page));
    }
    await page.getByRole('button', {name: 'Back to blocks'}).click();
    const again = await editAsText(page);
    await page.keyboard.press('Control+End');
    await page.evaluate(() => {
      const data = new DataTransfer();
      data.setData('text/plain', '  move 10;\n'.repeat(50_000));
      document.activeElement!.dispatchEvent(new ClipboardEvent('paste', {clipboardData: data, bubbles: true}));
    });
    // The cursor's line in the status bar reaches 50000 or more only once the whole paste is in,
    // so typing is not measured before that.
    await page.getByText(/Ln 5\d\d\d\d,/).waitFor();
    const typing = await longestTask(page, () => page.keyboard.type('say "faster than one can read";', {delay: 20}));
    return {first, again, save: median(saves), typing};
  } finally {
    await built.close();
  }
};

/**
 * The promise itself is kept, not its result, so a benchmark that asks while the run is still
 * going joins it. A failed run is kept as well and fails each figure asked for later.
 */
let measured: Promise<Figures> | undefined;
const figure = (name: keyof Figures) => async (): Promise<number> => (await (measured ??= lastFigures()))[name];
/** Compared with opening the file of a project that has as many blocks. */
const compareSaving = async (): Promise<number> => (await figure('save')()) / (await measureOpening());

export default [
  {name: 'source-editor-first-open', unit: 'ms', max: 1500, run: figure('first')},
  {name: 'source-editor-open-again', unit: 'ms', max: 500, run: figure('again')},
  {name: 'source-editor-save', unit: 'times project-open', max: 1.5, run: compareSaving},
  {name: 'source-editor-typing-in-50000-lines', unit: 'ms', max: 50, run: figure('typing')}
] satisfies Benchmark[];
