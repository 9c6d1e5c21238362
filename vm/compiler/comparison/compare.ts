import type {SmallTarget} from '../../engine/small-project';
import {createSmallProject} from '../../engine/small-project';
import type {Runtime} from '../../engine/runtime';
import {Thread} from '../../engine/thread';
import {PenExtension} from '../../extensions/builtin/pen';
import {burn, costumeNames, RandomProject, seededRandom} from './random-project';

/** `isLate`: the clock says all the time that scripts without screen refresh have run too long. */
export interface Way { compiler: boolean; warpTimer?: boolean; isLate?: boolean }

export const ways: Readonly<Record<string, Way>> = {
  'compiled': {compiler: true},
  'compiled with warp timer': {compiler: true, warpTimer: true},
  'compiled with pauses': {compiler: true, warpTimer: true, isLate: true}
};
const MOST_STEPS = 3000;

/** Runs the project to its end, with random numbers and a clock that are the same each time, and tells everything about it. */
export async function run(targets: SmallTarget[], {compiler, warpTimer = false, isLate = false}: Way, seed = 1): Promise<Record<string, unknown>> {
  const {random} = Math;
  Math.random = seededRandom(seed);
  try {
    const {runtime, targets: made} = createSmallProject(structuredClone(targets).map(target =>
      target.name === 'Stage' ? {...target, scripts: [...target.scripts ?? [], burn]} : target));
    const log: unknown[] = [];
    runtime.setCompilerOptions({enabled: compiler, warpTimer});
    runtime.on('SAY', (target, type, text) => log.push([target.getName(), type, text]));
    runtime.on('SCRIPT_ERROR', (target, error) => log.push(`error: ${error.message}`));
    runtime.on('COMPILE_ERROR', (target, error) => log.push(`not compiled: ${error.message}`));
    const pen: any = new PenExtension(runtime);
    runtime.compilerRegisterExtension('pen', pen);
    for (const {opcode} of pen.getInfo().blocks) runtime._primitives[`pen_${opcode}`] = pen[opcode].bind(pen);
    for (const target of made) target.sprite.costumes = costumeNames.map(name => ({name}) as any);
    await runStill(runtime, isLate);
    return {
      log,
      counter: (runtime as any).ext_scratch3_control._counter,
      ...Object.fromEntries(made.map(target => {
        const {x, y, direction, size, visible, volume, currentCostume, rotationStyle, effects, variables} = target;
        return [target.getName(), {x, y, direction, size, visible, volume, currentCostume, rotationStyle, effects, pen: pen._getPenState(target),
          variables: Object.fromEntries(Object.values(variables).map(({name, value}) => [name, value]))}];
      }))
    };
  } finally {
    Math.random = random;
  }
}

/** Time moves only between steps, so that it does not matter how fast the scripts are. */
async function runStill(runtime: Runtime, isLate: boolean): Promise<void> {
  let now = 0;
  runtime.updateCurrentMSecs = () => { runtime.currentMSecs = now; };
  runtime.sequencer.timer = {start() {}, timeElapsed: () => isLate ? 1000 : 0} as any;
  runtime.greenFlag();
  for (let i = 0; i < MOST_STEPS && runtime.threads.length; i++) {
    runtime._step();
    now += 33;
    if (runtime.threads.some(thread => thread.status === Thread.STATUS_PROMISE_WAIT)) await Promise.resolve();
  }
  if (runtime.threads.length) throw new Error('The project does not end');
}

/** The first way of compiling that gives another result than the interpreter. */
export async function findDifference(targets: SmallTarget[], seed = 1): Promise<{way: string; interpreted: unknown; compiled: unknown} | null> {
  const interpreted = await run(targets, {compiler: false}, seed);
  for (const [way, options] of Object.entries(ways)) {
    // Pauses let other scripts run in between, which the interpreter does not.
    if (options.isLate && targets.length > 2) continue;
    const compiled = await run(targets, options, seed);
    if (!equal(interpreted, compiled)) return {way, interpreted, compiled};
  }
  return null;
}

export function createProject(seed: number): SmallTarget[] {
  return new RandomProject(seed, seed % 4 === 0 ? 2 : 1).create();
}

function equal(a: any, b: any): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  const keys = Object.keys(a);
  return keys.length === Object.keys(b).length && keys.every(key => equal(a[key], b[key]));
}
