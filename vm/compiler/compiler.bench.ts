/*
 * Measures compiled scripts in a browser page, as ratios to code written by hand or in
 * milliseconds, each with the highest value allowed.
 */
import type {Benchmark} from '../../testing/benchmark';
import {startBrowserBench} from '../../testing/browser';

/**
 * Each measurement starts a bench of its own, which is closed even when the page's function
 * throws.
 */
async function inPage<T>(operation: string, argument?: string): Promise<T> {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('vm/compiler/speed.ts');
    // The page's function receives a single argument, so name and value travel together in an
    // array.
    return await page.evaluate(([name, value]) => (window as any).bench[name!](value), [operation, argument]);
  } finally {
    await bench.close();
  }
}

const compileLargeProject = (): Promise<{total: number; longest: number}> => inPage('compileLargeProject');
const ratio = (name: string, work: string, max: number): Benchmark => ({
  name: `compiler-${name}`,
  unit: 'times as long as by hand',
  max,
  run: () => inPage('compare', work)
});

export default [
  ratio('additions', 'additions', 1.5),
  ratio('additions-timed', 'timedAdditions', 2),
  ratio('sieve', 'sieve', 3),
  ratio('recursion', 'recursion', 5),
  ratio('letters', 'letters', 3),
  {name: 'compiler-large-project', unit: 'ms', max: 300, run: async () => (await compileLargeProject()).total},
  {name: 'compiler-longest-frame', unit: 'ms', max: 50, run: async () => (await compileLargeProject()).longest}
] satisfies Benchmark[];
