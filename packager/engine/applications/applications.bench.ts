/*
 * Times how long a page takes to make a large application and the longest stretch for which that
 * holds the page up. Both benchmarks draw on one shared measurement: whichever runs first starts
 * it, and each takes the median of its own number.
 */
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBrowserBench} from '../../../testing/browser';

const RUNS = 3;

interface Measured {
  seconds: number;
  longestTask: number;
}

/** An application whose runtime of 110 MB has been downloaded before. */
async function measure(): Promise<Measured[]> {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('packager/testing/large-application-page.ts');
    return await page.evaluate(async runs => {
      const {makeLargeApplication} = (window as unknown as {bench: any}).bench;
      const measured: Measured[] = [];
      // The first one downloads the runtime.
      await makeLargeApplication();
      for (let i = 0; i < runs; i++) measured.push(await makeLargeApplication());
      return measured;
    }, RUNS);
  } finally {
    await bench.close();
  }
}

/**
 * Holds the promise, not the result, so that a benchmark starting meanwhile waits for the same
 * measurement. A failed one is kept as well and fails both.
 */
let measuring: Promise<Measured[]> | undefined;
const medianOf = async (part: keyof Measured): Promise<number> =>
  median((await (measuring ??= measure())).map(run => run[part]));

export default [
  {name: 'packager-application', unit: 's to make a program', max: 3, run: () => medianOf('seconds')},
  {
    name: 'packager-application-task',
    unit: 'ms that making a program holds the page up',
    max: 100,
    run: () => medianOf('longestTask')
  }
] satisfies Benchmark[];
