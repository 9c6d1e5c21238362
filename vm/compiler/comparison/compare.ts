import type {DrawableTarget} from '../../../project/drawable-target';
import type {Runtime} from '../../engine/runtime';
import {createSmallProject, type SmallTarget} from '../../engine/small-project';
import {Thread} from '../../engine/thread';
import {PenExtension} from '../../extensions/builtin/pen';
import {burn, costumeNames, RandomProject} from './random-project';
import {seededRandom} from '../../../common/seeded-random';

/** `isLate`: the clock says all the time that scripts without screen refresh have run too long. */
export interface Way {
  compiler: boolean;
  warpTimer?: boolean;
  isLate?: boolean;
}

export const ways: Readonly<Record<string, Way>> = {
  compiled: {compiler: true},
  'compiled with warp timer': {compiler: true, warpTimer: true},
  'compiled with pauses': {compiler: true, warpTimer: true, isLate: true}
};
const MOST_STEPS = 20_000;
const MOST_LOOKS = 2_000_000;
/** Random scripts that have used so much more fuel than they had would go on for very long. */
const LEAST_FUEL = -3000;

/** Everything about a project after it has run to its end, with random numbers and a clock that are always the same. */
export async function run(targets: SmallTarget[], way: Way, seed = 1): Promise<Record<string, any>> {
  const {compiler, warpTimer = false, isLate = false} = way;
  const {random} = Math;
  const {now} = performance;
  try {
    const {runtime, targets: made} = createSmallProject(
      structuredClone(targets).map(target =>
        target.name === 'Stage' ? {...target, scripts: [...(target.scripts ?? []), burn]} : target
      )
    );
    const log: unknown[] = [];
    runtime.setCompilerOptions({enabled: compiler, warpTimer});
    runtime.on('SAY', (target, type, text) => log.push([target.getName(), type, text]));
    runtime.on('SCRIPT_ERROR', (target, error) => log.push(`error: ${error.message}`));
    runtime.on('COMPILE_ERROR', (target, error) => log.push(`not compiled: ${error.message}`));
    const pen: any = new PenExtension(runtime);
    runtime.compilerRegisterExtension('pen', pen);
    for (const {opcode} of pen.getInfo().blocks) runtime._primitives[`pen_${opcode}`] = pen[opcode].bind(pen);
    for (const target of made) target.sprite.costumes = costumeNames.map(name => ({name}) as any);
    Math.random = seededRandom(seed);
    const hasEnded = await runToEnd(runtime, isLate);
    return {
      hasEnded,
      log,
      counter: (runtime as any).ext_scratch3_control._counter,
      pens: made.map(target => pen._getPenState(target)),
      ...Object.fromEntries(made.map(target => [target.getName(), describe(target)]))
    };
  } finally {
    Math.random = random;
    performance.now = now;
  }
}

function describe(target: DrawableTarget): Record<string, unknown> {
  const {x, y, direction, size, visible, volume, currentCostume, rotationStyle, effects} = target;
  const variables = Object.fromEntries(Object.values(target.variables).map(({name, value}) => [name, value]));
  return {x, y, direction, size, visible, volume, currentCostume, rotationStyle, effects, variables};
}

/**
 * Answers whether the scripts came to their end. Time moves only between steps, so that it does not matter how fast
 * they are. The clock that keeps endless scripts from blocking the page goes by how often they look at it.
 */
async function runToEnd(runtime: Runtime, isLate: boolean): Promise<boolean> {
  let time = 0;
  let looks = 0;
  runtime.updateCurrentMSecs = () => {
    runtime.currentMSecs = time;
  };
  runtime.sequencer.timer = {start() {}, timeElapsed: () => (isLate ? 1000 : 0)} as any;
  performance.now = () => looks++ / 1000;
  runtime.greenFlag();
  const {fuel} = runtime.getTargetForStage()!.variables;
  const isSlow = (): boolean => fuel?.value < LEAST_FUEL;
  for (let i = 0; i < MOST_STEPS && looks < MOST_LOOKS && runtime.threads.length && !isSlow(); i++) {
    runtime._step();
    time += 33;
    if (runtime.threads.some(thread => thread.status === Thread.STATUS_PROMISE_WAIT)) await null;
  }
  return !runtime.threads.length && !isSlow();
}

export interface Difference {
  way: string;
  interpreted: Record<string, unknown>;
  compiled: Record<string, unknown>;
}

/** The first way of compiling that gives another result than the interpreter. A project that does not end has none. */
export async function findDifference(targets: SmallTarget[], seed = 1): Promise<Difference | null> {
  const interpreted = await run(targets, {compiler: false}, seed);
  if (!interpreted.hasEnded) return null;
  for (const [way, options] of Object.entries(ways)) {
    // Pauses let other scripts run in between, which the interpreter does not.
    if (options.isLate && targets.length > 2) continue;
    const compiled = await run(targets, options, seed);
    // With its pauses the project can take too many steps.
    if (options.isLate && !compiled.hasEnded) continue;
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
