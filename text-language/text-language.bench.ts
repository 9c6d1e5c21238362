/*
 * Times text work inside a real browser page and exports the figures as benchmarks in
 * milliseconds. Write, build and longest task read one shared measurement, begun by whichever runs
 * first, while the update benchmark opens a browser of its own.
 */
import {median, type Benchmark} from '../testing/benchmark';
import {startBrowserBench} from '../testing/browser';

import type {Measured} from './bench-page';

type Bench = typeof import('./bench-page');
declare const window: {bench: Bench};

async function inPage<T>(measure: (bench: Bench) => Promise<T>): Promise<T> {
  const browser = await startBrowserBench();
  try {
    const page = await browser.open('text-language/bench-page.ts');
    const bench = await page.evaluateHandle(() => window.bench);
    // The callback runs in the page, so it can't use variables from this module. Without the await
    // here, the browser would close before the measurement ends.
    return (await bench.evaluate(measure)) as T;
  } finally {
    await browser.close();
  }
}

let measured: Promise<Measured> | undefined;
/**
 * Keeps the promise, not its result, so callers that overlap still share one run; a rejection is
 * kept as well.
 */
const measure = (): Promise<Measured> => (measured ??= inPage(bench => bench.measure(5)));

/** A game of 20 000 blocks, and the same with 50 MB of pictures for the last one. */
const benchmarks: Benchmark[] = [
  {name: 'text-write', unit: 'ms', max: 400, run: async () => median((await measure()).write)},
  {name: 'text-build', unit: 'ms', max: 600, run: async () => median((await measure()).build)},
  {name: 'text-longest-task', unit: 'ms', max: 50, run: async () => (await measure()).longest},
  {
    name: 'text-update',
    unit: 'ms',
    max: 200,
    run: async () => median(await inPage(bench => bench.measureWritingAgain(5)))
  }
];
export default benchmarks;
