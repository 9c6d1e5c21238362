/*
 * Measures in a browser page what the debugger costs, with an upper limit for each result; 1.02
 * allows a step to take 2% longer.
 */
import type {Benchmark} from '../../../testing/benchmark';
import {startBrowserBench} from '../../../testing/browser';

async function inPage(measure: 'debuggedStep' | 'logThousandRows'): Promise<number> {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('gui/addons/debugger/step-cost.ts');
    // Without the await, the bench would close before the page had answered.
    return await page.evaluate(name => (window as any).bench[name](), measure);
  } finally {
    await bench.close();
  }
}

export default [
  {name: 'debugger-step', unit: 'times as long as without', max: 1.02, run: () => inPage('debuggedStep')},
  {name: 'debugger-log', unit: 'ms for 1,000 rows', max: 8, run: () => inPage('logThousandRows')}
] satisfies Benchmark[];
