/*
 * Times two scenes in a browser page and offers each as a benchmark with its own maximum in
 * milliseconds a step.
 */
import type {Benchmark} from '../../testing/benchmark';
import {startBrowserBench} from '../../testing/browser';

async function inPage(scene: 'busyClones' | 'idleSprites'): Promise<number> {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('vm/engine/step-times.ts');
    return await page.evaluate(name => (window as any).bench[name](), scene);
  } finally {
    // Runs also when the scene throws, so no browser is left open.
    await bench.close();
  }
}

export default [
  {name: 'vm-busy-clones', unit: 'ms a step', max: 11.1, run: () => inPage('busyClones')},
  {name: 'vm-idle-sprites', unit: 'ms a step', max: 0.2, run: () => inPage('idleSprites')}
] satisfies Benchmark[];
