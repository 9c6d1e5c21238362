/*
 * Tests how the runtime starts, steps, caches and ends compiled scripts. The compiler is a mock
 * that returns hand-made script objects, so the number of its calls tells when the cache has
 * answered. A fresh stage and sprite are made before each test, and the generators from script()
 * write to the shared log as they advance.
 */
import {beforeEach, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {idleTurn} from '../../common/turns';
import {compileThread} from '../compiler/compile';
import {b, createSmallProject} from './small-project';
import type {Runtime} from './runtime';
import {Thread} from './thread';

vi.mock('../compiler/compile', () => ({compileThread: vi.fn()}));
const compiler = vi.mocked(compileThread as (thread: Thread) => any);

let runtime: Runtime;
let log: string[];
const hat = {...b('event_whenflagclicked'), id: 'hat'};

/** The compiled form of a script that yields after each entry and then ends. */
function script(entries: string[], more = {}): object {
  return {
    startingFunction: (thread: Thread) =>
      function* () {
        for (const entry of entries) {
          log.push(entry);
          yield;
        }
        // The script retires its own thread at the end; the first test steps until the thread list
        // is empty and relies on that.
        if (thread.target) runtime.sequencer.retireThread(thread);
      },
    procedures: {Zx: (thread: Thread) => () => thread.topBlock},
    executableHat: false,
    usesGlobalProcedures: false,
    ...more
  };
}

beforeEach(() => {
  log = [];
  runtime = createSmallProject([{name: 'Stage'}, {name: 'A', scripts: [[hat, b('looks_hide')]]}]).runtime;
  compiler.mockReset();
});

it('runs compiled scripts to their next yield and compiles them once', () => {
  compiler.mockImplementation(() => script(['a', 'b']));
  for (let i = 0; i < 2; i++) {
    const [thread] = runtime.startHats('event_whenflagclicked');
    // Zx answers the top block of the thread it was made for, which shows that the procedures are
    // bound to this thread.
    expect([thread.isCompiled, thread.procedures!.Zx()]).toEqual([true, 'hat']);
    while (runtime.threads.length) runtime._step();
  }
  expect([log, compiler.mock.calls.length]).toEqual([['a', 'b', 'a', 'b'], 1]);
  runtime.targets[1].blocks.resetCache();
  runtime.startHats('event_whenflagclicked');
  expect(compiler.mock.calls.length).toBe(2);
});

it('glows for a step when a script ends within it', () => {
  compiler.mockImplementation(() => script([]));
  const glows: string[] = [];
  for (const event of ['SCRIPT_GLOW_ON', 'SCRIPT_GLOW_OFF']) runtime.on(event, ({id}) => glows.push(`${event} ${id}`));
  runtime.greenFlag();
  runtime._step();
  runtime._step();
  expect(glows).toEqual(['SCRIPT_GLOW_ON hat', 'SCRIPT_GLOW_OFF hat']);
});

it('compiles again when the stage changes under a script that calls its custom blocks', () => {
  compiler.mockImplementation(() => script([], {usesGlobalProcedures: true}));
  runtime.startHats('event_whenflagclicked');
  runtime.startHats('event_whenflagclicked');
  expect(compiler.mock.calls.length).toBe(1);
  // The cached outcome remembers the stage's cache object. Resetting the stage replaces it, so the
  // sprite's script is out of date although its own blocks are untouched.
  runtime.getTargetForStage()!.blocks.resetCache();
  runtime.startHats('event_whenflagclicked');
  expect(compiler.mock.calls.length).toBe(2);
});

it('interprets what does not compile and says so once', async () => {
  compiler.mockImplementation(() => {
    throw new Error('cannot');
  });
  const errors: string[] = [];
  runtime.on('COMPILE_ERROR', (_target, error) => errors.push(error.message));
  runtime._prewarmCompiler();
  await idleTurn();
  // Compiling ahead keeps the failure without reporting it. The first start reports it, and the
  // mark set then keeps the second start quiet.
  expect(errors).toEqual([]);
  for (let i = 0; i < 2; i++) {
    runtime.greenFlag();
    runtime._step();
  }
  // The hidden sprite proves that the interpreter ran looks_hide, and the single call that the
  // failure was cached too.
  expect([errors, runtime.targets[1].visible, compiler.mock.calls.length]).toEqual([['cannot'], false, 1]);
});

it('compiles ahead a little at a time, and nothing twice', async () => {
  const scripts = Array.from({length: 6}, (_, i) => [{...b('event_whenflagclicked'), id: `hat${i}`}]);
  ({runtime} = createSmallProject([{name: 'Stage'}, {name: 'A', scripts}]));
  let time = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => time);
  compiler.mockImplementation(() => {
    // The mocked clock moves only here, by 5 ms per script, so how many fit into one idle turn
    // does not depend on the machine.
    time += 5;
    return script([]);
  });
  runtime._prewarmCompiler();
  await idleTurn();
  expect(compiler.mock.calls.length).toBe(2);
  runtime.startHats('event_whenflagclicked');
  // Two scripts were ready, so starting the hats compiles the other four. The wait below gives the
  // remaining work ahead a chance to compile something again.
  expect(compiler.mock.calls.length).toBe(6);
  await new Promise(resolve => {
    setTimeout(resolve, 20);
  });
  expect(compiler.mock.calls.length).toBe(6);
  vi.restoreAllMocks();
});

it('lets compiled hats decide at once, without counting those that decline', () => {
  let fires = false;
  compiler.mockImplementation(() =>
    script([], {
      executableHat: true,
      startingFunction: (thread: Thread) =>
        function* () {
          if (!fires) return runtime.sequencer.retireThread(thread);
          yield;
          log.push('ran');
          runtime.sequencer.retireThread(thread);
        }
    })
  );
  // The primitive always agrees, so the empty result has to come from the compiled hat.
  runtime._primitives.event_whenflagclicked = () => true;
  expect([runtime.startHats('event_whenflagclicked'), runtime.threads]).toEqual([[], []]);
  fires = true;
  expect(runtime.startHats('event_whenflagclicked')).toHaveLength(1);
  // Starting runs the script only as far as the yield behind its hat; the rest follows in the next
  // step.
  expect(log).toEqual([]);
  runtime._step();
  expect([log, runtime._nonMonitorThreadCount]).toEqual([['ran'], 1]);
});

it('ends a compiled script that fails, and only that', () => {
  compiler.mockImplementation(() =>
    script([], {
      startingFunction: () => () => ({
        next: () => {
          throw new Error('broken');
        }
      })
    })
  );
  const errors: string[] = [];
  runtime.on('SCRIPT_ERROR', (_target, error) => errors.push(error.message));
  vi.spyOn(vmLog, 'error').mockImplementation(() => {});
  runtime.greenFlag();
  runtime._step();
  expect([errors, runtime.threads]).toEqual([['broken'], []]);
});
