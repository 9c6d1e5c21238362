/*
 * Measures in a browser how long it takes to open a project and to save it again, and exports both
 * with their limits in milliseconds.
 */
import {median, type Benchmark} from '../testing/benchmark';
import {startBrowserBench} from '../testing/browser';

type Bench = typeof import('./bench-page');
declare const window: {bench: Bench};

async function inPage(name: 'measureOpening' | 'measureSavingAgain'): Promise<number> {
  const browser = await startBrowserBench();
  try {
    const page = await browser.open('serialization/bench-page.ts');
    // The callback runs inside the page, out of reach of `name`, which therefore goes along as an
    // argument.
    return median(await page.evaluate(measure => window.bench[measure](5), name));
  } finally {
    // Also after a failure, or the browser would keep running.
    await browser.close();
  }
}

export const measureOpening = (): Promise<number> => inPage('measureOpening');

/** A project of 10 000 blocks and 10 MB of pictures. */
const benchmarks: Benchmark[] = [
  {name: 'project-open', unit: 'ms', max: 1500, run: measureOpening},
  {name: 'project-save-again', unit: 'ms', max: 300, run: () => inPage('measureSavingAgain')}
];
export default benchmarks;
