/*
 * Runs small projects under a simulated clock and checks that the pause engine holds them, lets
 * them go on and steps through them. `start` builds a project and its engine and presses the green
 * flag; `run` then advances clock and runtime together. Scripts leave their traces in the stage's
 * list `log`, whose contents and order tell which blocks have run. Runtime, engine, clock and log
 * are shared variables that each `start` replaces, so it must come first in a test.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import {b, createSmallProject, type SmallBlock, type SmallScript} from '../vm/engine/small-project';
import type {Runtime} from '../vm/engine/runtime';
import type {VM} from '../vm/virtual-machine';
import {createPauseEngine, type PauseEngine} from './pause-engine';

const flag = b('event_whenflagclicked');
const add = (item: string): SmallBlock => b('data_addtolist', {ITEM: item}, {LIST: ['log', 'log']});
const wait = (seconds: number): SmallBlock => b('control_wait', {DURATION: seconds});
const signature = (proccode: string) => ({
  proccode,
  argumentids: '[]',
  argumentnames: '[]',
  argumentdefaults: '[]',
  warp: 'false'
});
const call = (code: string): SmallBlock => b('procedures_call', {}, {}, {mutation: signature(code)});
const stop = call('stop here');

let runtime: Runtime;
let engine: PauseEngine;
let time: number;
let log: () => string[];

/**
 * The clock is replaced before the green flag, so that scripts never see the real time. The
 * callback of 'stop here' reads `engine` when the block runs, by which time it has been assigned;
 * it makes that block a breakpoint.
 */
function start(compiled: boolean, ...scripts: SmallScript[]): void {
  const made = createSmallProject([
    {name: 'Stage', variables: {log: [], go: 'message'}},
    {name: 'A', scripts}
  ]);
  ({runtime} = made);
  runtime.setCompilerOptions({enabled: compiled});
  time = 1000;
  vi.spyOn(performance, 'now').mockImplementation(() => time);
  runtime.addAddonBlock({procedureCode: 'stop here', arguments: [], callback: () => engine.setPaused(true)});
  engine = createPauseEngine({runtime} as VM);
  log = () => (made.targets[0].variables.log.value as unknown[]).map(String);
  runtime.greenFlag();
}
/**
 * The clock moves before the step, so each step sees exactly one frame's time go by, however fast
 * the test runs.
 */
function run(steps: number): void {
  for (let i = 0; i < steps; i++) {
    time += runtime.currentStepTime;
    runtime._step();
  }
}
const runningOpcode = (): string | undefined => {
  const thread = engine.getRunningThread();
  return thread ? thread.blockContainer?.getBlock(thread.peekStack())?.opcode : undefined;
};

beforeEach(() => {
  vi.spyOn(vmLog, 'error').mockImplementation(() => {});
});
// Also gives back the real performance.now, which `start` has replaced.
afterEach(() => {
  vi.restoreAllMocks();
});

describe.each([true, false])('a paused project (compiled: %s)', compiled => {
  it('stands still, and waits go on where they were', async () => {
    start(
      compiled,
      [flag, wait(0.5), add('done')],
      [flag, b('looks_sayforsecs', {MESSAGE: 'hi', SECS: 0.5}), add('said')]
    );
    run(5);
    engine.setPaused(true);
    const stopped = vi.fn();
    runtime.on('PROJECT_RUN_STOP', stopped);
    const timer = runtime.ioDevices.clock.projectTimer();
    run(2000);
    expect([log(), runtime.ioDevices.clock.projectTimer(), stopped.mock.calls.length]).toEqual([[], timer, 1]);
    engine.setPaused(false);
    // At about 30 steps a second, half a second takes 15. With the 5 before the pause, 8 more make
    // 13, too few, and another 4 make 17. The 2000 steps in between must not count.
    run(8);
    expect(log()).toEqual([]);
    run(4);
    // Promises settle between steps, not within them, so the speech block needs this break and one
    // more step before its script goes on.
    await new Promise(setImmediate);
    run(1);
    expect(log().toSorted()).toEqual(['done', 'said']);
  });

  it('stops at a breakpoint, and at the next one in the same frame', () => {
    start(compiled, [flag, add('1'), stop, add('2')], [flag, add('a'), stop, add('b')], [flag, add('x')]);
    run(1);
    expect([engine.isPaused(), log(), runningOpcode()]).toEqual([true, ['1'], 'procedures_call']);
    run(3);
    // Resuming finishes the interrupted frame at once, without a step of the runtime: the first
    // script adds '2', the second adds 'a' and pauses again. That is why the engine is paused
    // right after being told to go on, and 'x' is still missing.
    engine.setPaused(false);
    expect([engine.isPaused(), log()]).toEqual([true, ['1', '2', 'a']]);
    engine.setPaused(false);
    expect([engine.isPaused(), log(), runtime.sequencer.activeThread]).toEqual([
      false,
      ['1', '2', 'a', 'b', 'x'],
      null
    ]);
  });

  it('does not count hats that still wait for their answer, which they get afterwards', async () => {
    let answer = (_: boolean): void => {};
    start(compiled, [flag, wait(0.1), add('done')], [b('test_when'), add('fired')]);
    runtime._primitives.test_when = () => new Promise(resolve => (answer = resolve));
    runtime.registerHat('test_when', {restartExistingThreads: true});
    // The primitive and the hat are registered after the project was built, so what was cached
    // about its blocks must be dropped before the hat is started.
    runtime.resetAllCaches();
    runtime.startHats('test_when');
    const events: string[] = [];
    for (const name of ['PROJECT_RUN_START', 'PROJECT_RUN_STOP']) runtime.on(name, () => events.push(name));
    run(1);
    engine.setPaused(true);
    run(2);
    engine.setPaused(false);
    run(1);
    expect(events).toEqual(['PROJECT_RUN_START', 'PROJECT_RUN_STOP', 'PROJECT_RUN_START']);
    // The hat was asked before the pause and is answered only now; its script must still run.
    answer(true);
    await new Promise(setImmediate);
    run(5);
    expect([log().toSorted(), events.at(-1)]).toEqual([['done', 'fired'], 'PROJECT_RUN_STOP']);
  });

  it('runs frame by frame, and each takes its time', () => {
    start(compiled, [flag, wait(1), add('done')], [flag, b('control_forever', {SUBSTACK: [add('round'), wait(0)]})]);
    run(1);
    engine.setPaused(true);
    const rounds = log().length;
    let frames = 0;
    while (!log().includes('done') && frames < 100) {
      engine.stepFrame();
      run(1);
      frames++;
    }
    expect(frames).toBeGreaterThan(27);
    expect(frames).toBeLessThan(33);
    // Each frame adds one 'round', and the 1 is for 'done'. The `run(1)` after each frame would
    // add further rounds if the project were not standing still.
    expect(log().length - rounds - 1).toBe(frames);
  });

  it('starts anew with the green flag, without the rest of the frame', () => {
    start(compiled, [flag, add('1'), stop, add('2')], [flag, add('a')]);
    run(1);
    // The green flag ends the pause and clears the running thread first, so the rest of the frame
    // is dropped: neither '2' nor 'a' is added. The second '1' comes from the new start.
    runtime.greenFlag();
    expect([engine.isPaused(), log()]).toEqual([false, ['1']]);
    run(1);
    expect(log()).toEqual(['1', '1']);
    runtime.stopAll();
    expect(engine.getRunningThread()).toBeNull();
    engine.singleStep();
    runtime.dispose();
    expect(engine.isPaused()).toBe(false);
  });
});

it.each([
  ['the stop sign', (): void => runtime.stopAll()],
  ['a script in one frame', (): void => engine.stepFrame()],
  [
    'a single block',
    (): void => {
      // Stops as soon as the pause ends; the limit keeps a failure from looping forever.
      for (let i = 0; i < 9 && engine.isPaused(); i++) engine.singleStep();
    }
  ]
])('%s that stops all ends the pause, and nothing of the frame runs any more', (_, stopAll) => {
  const stopsAll = b('control_stop', {}, {STOP_OPTION: 'all'});
  // Interpreted, because single steps pass over compiled scripts. The last script has no hat and
  // so does not start with the flag; it is started by its id afterwards, to show that new scripts
  // run normally once the pause is over.
  start(
    false,
    [flag, stop, add('1'), stopsAll, add('2')],
    [flag, add('a')],
    [{...b('looks_hide'), id: 'own'}, wait(0.1), add('own')]
  );
  run(1);
  stopAll();
  expect([engine.isPaused(), engine.getRunningThread(), log().includes('a')]).toEqual([false, null, false]);
  run(1);
  runtime.toggleScript('own');
  run(9);
  expect(log().at(-1)).toBe('own');
});

describe('single steps', () => {
  const receive = b('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: ['go', 'go']});

  it('go through custom blocks, loops and the scripts of a broadcast', () => {
    start(
      false,
      [
        flag,
        stop,
        call('work'),
        b('event_broadcastandwait', {BROADCAST_INPUT: b('operator_join', {STRING1: 'g', STRING2: 'o'})}),
        add('end')
      ],
      [
        b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', mutation: signature('work')}}),
        b('control_repeat', {TIMES: 2, SUBSTACK: [add('in')]})
      ],
      [receive, add('received')]
    );
    run(1);
    const seen: Array<string | undefined> = [];
    for (let i = 0; i < 60 && !log().includes('end'); i++) {
      seen.push(runningOpcode());
      engine.singleStep();
      // An ordinary step between two single steps must change nothing for the paused scripts.
      run(1);
    }
    expect(log()).toEqual(['in', 'in', 'received', 'end']);
    // The first call is the breakpoint itself, on which the project stands; the second is 'work',
    // whose definition and loop are then entered block by block.
    expect(seen.slice(0, 5)).toEqual([
      'procedures_call',
      'procedures_call',
      'procedures_definition',
      'control_repeat',
      'data_addtolist'
    ]);
    expect(engine.isPaused()).toBe(true);
  });

  it('end a script whose block fails, and go on with the next', () => {
    start(false, [flag, stop, b('test_broken'), add('1')], [flag, add('a'), add('b')]);
    runtime._primitives.test_broken = () => {
      throw new Error('broken');
    };
    run(1);
    // The breakpoint, the broken block, 'a' and 'b' take four steps, so five are enough. '1' never
    // appears, since its script ended with the failure.
    for (let i = 0; i < 5; i++) engine.singleStep();
    expect(log()).toEqual(['a', 'b']);
  });
});
