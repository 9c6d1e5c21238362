/*
 * Measures what the debugger costs, in two ways. The small measurements call a function of a bench
 * page by name; the others build the whole editor, fill the log to its limit and then time a
 * search or count steps. Each helper closes what it has opened even when the measurement throws,
 * so a failure leaves no browser behind for the next one.
 */
import type {Benchmark} from '../../../../testing/benchmark';
import {startBrowserBench} from '../../../../testing/browser';
import type {Page} from 'playwright-core';
import {startBuiltPage} from '../../../testing/built-page';
import {block, loadSmallProject} from '../../../testing/small-project';
import {debuggerBlock} from './test-blocks';

async function inPage(measure: 'debuggedStep' | 'logThousandRows'): Promise<number> {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('gui/features/addons/debugger/step-cost.ts');
    return await page.evaluate(name => (window as any).bench[name](), measure);
  } finally {
    await bench.close();
  }
}

const MEASURED = 4000;

/** In the editor, with the debugger open and full, while a project writes 1,000 rows in each frame. */
async function inFullLog(measure: (page: Page) => Promise<number>): Promise<number> {
  const built = await startBuiltPage();
  try {
    const page = await built.open();
    // The call and the prototype share this mutation, whose proccode links them. With warp on, the
    // 1,000 repeats run without waiting for a redraw between them.
    const mutation = {
      tagName: 'mutation',
      children: [],
      proccode: 'write',
      argumentids: '[]',
      argumentnames: '[]',
      argumentdefaults: '[]',
      warp: 'true'
    };
    // Each pass of the loop calls 'write', which raises n and logs it 1,000 times, and then waits
    // 0 seconds to let the frame end. No two rows hold the same number.
    await loadSmallProject(page, {
      sprites: [
        {
          name: 'Bee',
          variables: {n: ['n', 0]},
          blocks: {
            flag: block('event_whenflagclicked', null, 'loop'),
            loop: block('control_forever', 'flag', null, {SUBSTACK: [2, 'write']}),
            write: {...block('procedures_call', 'loop', 'pause'), mutation},
            pause: block('control_wait', 'write', null, {DURATION: [1, [5, '0']]}),
            define: block('procedures_definition', null, 'repeat', {custom_block: [1, 'signature']}),
            signature: {...block('procedures_prototype', 'define', null), shadow: true, mutation},
            repeat: block('control_repeat', 'define', null, {TIMES: [1, [6, '1000']], SUBSTACK: [2, 'count']}),
            count: block('data_changevariableby', 'repeat', 'log', {VALUE: [1, [4, '1']]}, {VARIABLE: ['n', 'n']}),
            log: debuggerBlock('log', 'count', null, {arg0: [3, [12, 'n', 'n'], [10, '']]})
          }
        }
      ]
    });
    await page.evaluate(() => (window as any).__oveltDebuggerToggle());
    await page.getByRole('button', {name: 'Go', exact: true}).click();
    // A row is dropped only when the log already holds 200,000, so the measurement starts after
    // 200 full passes of 1,000 rows.
    await page.waitForFunction(() => (window.vm as any).__vnDebuggerController.rows.dropped > 0);
    return await measure(page);
  } finally {
    await built.close();
  }
}

/** Milliseconds until the one row that holds the text is shown. */
const search = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    // Without this, new rows would keep coming during the search and spoil the time.
    window.vm!.stopAll();
    const {rows} = (window.vm as any).__vnDebuggerController;
    const field = document.querySelector<HTMLInputElement>('.kq-debugger-search input')!;
    field.select();
    const start = performance.now();
    // The last row has the highest number so far. No smaller whole number contains its digits, so
    // exactly one row matches.
    document.execCommand('insertText', false, String(rows.at(rows.length - 1).text));
    await new Promise(requestAnimationFrame);
    const time = performance.now() - start;
    if (document.querySelectorAll('.kq-debugger-log').length !== 1) throw new Error('The row was not found');
    return time;
  });

/** A project takes 30; asked for more, it shows how many it could. */
const countSteps = (page: Page): Promise<number> =>
  page.evaluate(async milliseconds => {
    window.vm!.setFramerate(120);
    let steps = 0;
    const end = window.vm!.runtime.points.step.after(() => {
      steps++;
    });
    const start = performance.now();
    await new Promise(done => {
      setTimeout(done, milliseconds);
    });
    end();
    // The timer may fire late, so the real time is used and not the planned one: 480 steps in
    // 4,000 ms give 120 a second.
    return (steps / (performance.now() - start)) * 1000;
  }, MEASURED);

/**
 * A max bounds a value that should stay low, a min one that should stay high. The first max allows
 * a step to take 2% longer with the debugger.
 */
export default [
  {name: 'debugger-step', unit: 'times as long as without', max: 1.02, run: () => inPage('debuggedStep')},
  {name: 'debugger-log', unit: 'ms for 1,000 rows', max: 8, run: () => inPage('logThousandRows')},
  {
    name: 'debugger-full-log',
    unit: 'steps a second, with 1,000 new rows in each',
    min: 60,
    run: () => inFullLog(countSteps)
  },
  {name: 'debugger-search', unit: 'ms to search 200,000 rows', max: 200, run: () => inFullLog(search)}
] satisfies Benchmark[];
