/*
 * Runs small projects through the runtime's steps and checks what the scripts leave behind: stage
 * variables, threads, targets and events. The helpers describe blocks as nested data, and
 * project() builds a runtime from them with the compiler switched off; tests that cover both ways
 * of running set it again through their enabled parameter. A test starts scripts with greenFlag,
 * startHats or a click and then steps by hand or through run(). Where timing matters, the
 * project's clock or the sequencer's timer is replaced, so the result does not hang on the speed
 * of the machine.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import type {DrawableTarget} from '../../project/drawable-target';
import {b, createSmallProject, type SmallBlock, type SmallScript, type SmallTarget} from './small-project';
import type {Runtime} from './runtime';

/**
 * The name doubles as the id, which lets value() find a variable by its name.
 */
const variable = (name: string): Record<string, [string, string]> => ({VARIABLE: [name, name]});
const set = (name: string, value: any): SmallBlock => b('data_setvariableto', {VALUE: value}, variable(name));
const change = (name: string, by: any = 1): SmallBlock => b('data_changevariableby', {VALUE: by}, variable(name));
const get = (name: string): SmallBlock => b('data_variable', {}, variable(name));
const repeat = (times: any, ...body: SmallScript): SmallBlock => b('control_repeat', {TIMES: times, SUBSTACK: body});
const forever = (...body: SmallScript): SmallBlock => b('control_forever', {SUBSTACK: body});
const add = (to: string, item: any): SmallBlock => b('data_addtolist', {ITEM: item}, {LIST: [to, to]});
/**
 * Text and id are the same here, and the tests declare a stage variable of that name with the
 * value 'message' to go with it.
 */
const message = (name: string): SmallBlock => ({
  opcode: 'event_broadcast_menu',
  fields: {BROADCAST_OPTION: [name, name]}
});
const whenReceived = (name: string): SmallBlock =>
  b('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: [name, name]});
const flag = (): SmallBlock => b('event_whenflagclicked');

/** Steps until nothing runs; answers how many steps it took. */
function run(runtime: Runtime, most = 100): number {
  let isRunning = true;
  const onStop = (): void => {
    isRunning = false;
  };
  // Listens before the first step, since a short project can stop within it.
  runtime.once('PROJECT_RUN_STOP', onStop);
  let steps = 0;
  // The limit keeps a script that never ends from hanging the test; the expectations after it fail
  // instead.
  while (isRunning && steps < most) {
    runtime._step();
    steps++;
    // When nothing but monitors is left after the first step, the loop ends without relying on the
    // event.
    if (steps === 1 && runtime._nonMonitorThreadCount === 0) break;
  }
  // After a break or at the limit the listener is still attached and would otherwise react to a
  // later stop.
  runtime.off('PROJECT_RUN_STOP', onStop);
  return steps;
}

function project(targets: SmallTarget[]): {runtime: Runtime; targets: DrawableTarget[]; value: (name: string) => any} {
  const made = createSmallProject(targets);
  made.runtime.setCompilerOptions({enabled: false});
  // Reads from the first target only, so variables that a test wants to check this way belong on
  // the stage.
  return {...made, value: name => made.targets[0].variables[name].value};
}

/** A message input that holds its own menu, as the block editor writes it. */
function withMenu(target: DrawableTarget): void {
  for (const block of Object.values(target.blocks._blocks)) {
    const input = block.inputs.BROADCAST_INPUT;
    if (!input) continue;
    const inner = target.blocks.getBlock(input.block)!;
    // Leaves inputs alone that hold something else than the menu, such as a reporter.
    if (inner.opcode !== 'event_broadcast_menu') continue;
    inner.shadow = true;
    input.shadow = input.block;
  }
  // The blocks were changed directly and not through their container, so what it has cached about
  // them must go.
  target.blocks.resetCache();
}

beforeEach(() => {
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
  vi.spyOn(vmLog, 'error').mockImplementation(() => {});
});
afterEach(() => {
  // Also takes back the spies that single tests put on the sequencer.
  vi.restoreAllMocks();
});

describe('interpreted scripts', () => {
  it('runs loops, branches and nested reporters in order', () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0, log: []}},
      {
        name: 'A',
        scripts: [
          [
            flag(),
            repeat(
              3,
              change('n'),
              b('control_if_else', {
                CONDITION: b('operator_equals', {OPERAND1: get('n'), OPERAND2: 2}),
                SUBSTACK: [add('log', 'two')],
                SUBSTACK2: [add('log', b('operator_join', {STRING1: 'n', STRING2: get('n')}))]
              })
            ),
            add('log', 'end')
          ]
        ]
      }
    ]);
    runtime.greenFlag();
    run(runtime);
    // For n = 1 and n = 3 the else branch joins 'n' with the number, and for n = 2 the first
    // branch adds 'two'. 'end' appears once, so the stack goes on only after the last round.
    expect(value('log')).toEqual(['n1', 'two', 'n3', 'end']);
    expect(runtime.threads).toEqual([]);
  });

  it('calls custom blocks with arguments, recursion and return values', () => {
    const argument = (name: string): SmallBlock => b('argument_reporter_string_number', {}, {VALUE: name});
    const signature = {
      proccode: 'fact %s',
      // Ids can be any text.
      argumentids: '["__proto__"]',
      argumentnames: '["n"]',
      argumentdefaults: '["1"]',
      warp: 'true'
    };
    // The computed key makes an own property with this name. Written as a plain key in an object
    // literal, it would set the prototype instead, and the argument would be lost.
    const call = (n: any): SmallBlock =>
      b('procedures_call', {['__proto__']: n}, {}, {mutation: {...signature, return: '1'}});
    const {runtime, value} = project([
      {name: 'Stage', variables: {r: 0, joined: ''}},
      {
        name: 'A',
        scripts: [
          [flag(), set('r', call(6)), set('joined', b('operator_join', {STRING1: call(3), STRING2: call(4)}))],
          [
            b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', mutation: signature}}),
            b('control_if', {
              CONDITION: b('operator_lt', {OPERAND1: argument('n'), OPERAND2: 2}),
              SUBSTACK: [b('procedures_return', {VALUE: 1})]
            }),
            b('procedures_return', {
              VALUE: b('operator_multiply', {
                NUM1: argument('n'),
                NUM2: call(b('operator_subtract', {NUM1: argument('n'), NUM2: 1}))
              })
            })
          ]
        ]
      }
    ]);
    runtime.greenFlag();
    run(runtime);
    // 6 * 5 * 4 * 3 * 2 * 1, where the call with 1 ends the recursion by returning early from
    // within the if.
    expect(value('r')).toBe(720);
    // The results 6 and 24 side by side. Two calls within one reporter have to keep their values
    // apart.
    expect(value('joined')).toBe('624');
  });

  it('runs a global custom block on the stage, also when block ids coincide', () => {
    const signature = {
      proccode: 'mark',
      argumentids: '[]',
      argumentnames: '[]',
      argumentdefaults: '[]',
      warp: 'false',
      global: 'true'
    };
    const {runtime, value} = project([
      {
        name: 'Stage',
        variables: {log: []},
        scripts: [
          [
            b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', mutation: signature}}),
            {...add('log', 'stage'), id: 'b'}
          ]
        ]
      },
      {
        name: 'A',
        scripts: [[flag(), b('procedures_call', {}, {}, {mutation: signature}), {...add('log', 'sprite'), id: 'b'}]]
      }
    ]);
    runtime.greenFlag();
    run(runtime);
    // Both list blocks have the id 'b'. Finding a block by its id alone, without regard to its
    // container, would add the same word twice.
    expect(value('log')).toEqual(['stage', 'sprite']);
  });

  it("waits in the project's time", () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0}},
      {name: 'A', scripts: [[flag(), b('control_wait', {DURATION: 0.1}), set('n', 1)]]}
    ]);
    let time = 1000;
    runtime.updateCurrentMSecs = () => {
      runtime.currentMSecs = time;
    };
    runtime.greenFlag();
    // Steps at 1000, 1033, 1066 and 1099. The wait begins at 1000, so 99 ms have passed at the
    // last of them, just short of the 100 it asks for; the step at 1133 is past it.
    for (time = 1000; time < 1100; time += 33) runtime._step();
    expect(value('n')).toBe(0);
    time = 1133;
    runtime._step();
    expect(value('n')).toBe(1);
  });

  it('starts receivers upper sprites first, and waits for them', () => {
    const {runtime, targets, value} = project([
      {name: 'Stage', variables: {log: [], go: 'message'}},
      {
        name: 'A',
        scripts: [
          [flag(), b('event_broadcastandwait', {BROADCAST_INPUT: message('go')}), add('log', 'after')],
          [whenReceived('go'), add('log', 'A')]
        ]
      },
      {name: 'B', scripts: [[whenReceived('go'), b('control_wait', {DURATION: 0}), add('log', 'B')]]}
    ]);
    targets.forEach(withMenu);
    runtime.greenFlag();
    run(runtime);
    // B gives up its turn at the wait of 0 seconds, so 'A' is added before it. 'after' comes last
    // because the sender waits for both receivers.
    expect(value('log')).toEqual(['A', 'B', 'after']);
  });

  it('lets receivers run that a custom block without screen refresh waits for', () => {
    // With warp the custom block runs without screen refresh, yet it has to let go here: the
    // receiver is another thread, and the block would wait for it in vain.
    const signature = {proccode: 'ask', argumentids: '[]', argumentnames: '[]', argumentdefaults: '[]', warp: 'true'};
    const {runtime, targets, value} = project([
      {name: 'Stage', variables: {log: [], go: 'message'}},
      {
        name: 'A',
        scripts: [
          [flag(), b('procedures_call', {}, {}, {mutation: signature})],
          [
            b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', mutation: signature}}),
            b('event_broadcastandwait', {BROADCAST_INPUT: message('go')}),
            add('log', 'after')
          ],
          [whenReceived('go'), add('log', 'received')]
        ]
      }
    ]);
    targets.forEach(withMenu);
    runtime.greenFlag();
    const before = process.cpuUsage();
    run(runtime);
    expect(value('log')).toEqual(['received', 'after']);
    // Node counts this in microseconds, so the limit is 0.4 seconds of computing. A script that
    // spins while it waits for the receiver would go past it.
    expect(process.cpuUsage(before).user).toBeLessThan(400_000);
  });

  it('goes on until it yields when a script restarts itself', () => {
    const {runtime, targets, value} = project([
      {name: 'Stage', variables: {n: 0, log: [], go: 'message'}},
      {
        name: 'A',
        scripts: [
          [flag(), b('event_broadcast', {BROADCAST_INPUT: message('go')})],
          [
            whenReceived('go'),
            change('n'),
            b('control_if', {
              CONDITION: b('operator_lt', {OPERAND1: get('n'), OPERAND2: 3}),
              SUBSTACK: [b('event_broadcast', {BROADCAST_INPUT: message('go')})]
            }),
            add('log', get('n'))
          ]
        ]
      }
    ]);
    targets.forEach(withMenu);
    runtime.greenFlag();
    run(runtime);
    // Each run sends the message, which starts the script anew, and only then adds its number; the
    // replaced run must still get that far. A number missing from the log becomes null in the
    // expected list, so only 1, 2, 3 passes.
    expect(value('log')).toEqual([1, 2, 3].map(n => (value('log').includes(n) ? n : null)));
    expect(value('n')).toBe(3);
    expect(runtime.threads).toEqual([]);
  });
});

describe('promises', () => {
  function withPrimitive(opcode: string, run: () => unknown, targets: SmallTarget[]): ReturnType<typeof project> {
    const made = project(targets);
    made.runtime._primitives[opcode] = run;
    // The primitive is entered after the project was made, so caches from before are dropped to
    // let the blocks find it.
    made.runtime.resetAllCaches();
    return made;
  }
  // A timer callback runs after the promise callbacks that are ready, so the sequencer has seen a
  // settled promise when this resolves.
  const settle = (): Promise<void> =>
    new Promise(resolve => {
      setTimeout(resolve);
    });

  it('go on with a late value, and once only when it is nothing', async () => {
    let calls = 0;
    const {runtime, value} = withPrimitive(
      'test_later',
      () => {
        calls++;
        // The second answer is undefined on purpose: it must count as an answer and not as a
        // promise still open.
        return Promise.resolve(calls === 1 ? 'x' : undefined);
      },
      [
        {name: 'Stage', variables: {log: []}},
        {
          name: 'A',
          scripts: [
            [
              flag(),
              repeat(2, add('log', b('operator_join', {STRING1: b('test_later'), STRING2: '!'}))),
              add('log', 'end')
            ]
          ]
        }
      ]
    );
    runtime.greenFlag();
    for (let i = 0; i < 6; i++) {
      runtime._step();
      await settle();
    }
    expect(value('log')).toEqual(['x!', 'undefined!', 'end']);
    // Two rounds, two calls. If the undefined value were taken for no value, the block would be
    // called again.
    expect(calls).toBe(2);
  });

  it('end a command inside an if inside a loop, also by rejection', async () => {
    const {runtime, value} = withPrimitive('test_command', () => Promise.reject(new Error('no')), [
      {name: 'Stage', variables: {n: 0}},
      {
        name: 'A',
        scripts: [
          [
            flag(),
            repeat(
              3,
              change('n'),
              b('control_if', {
                CONDITION: b('operator_equals', {OPERAND1: 1, OPERAND2: 1}),
                SUBSTACK: [b('test_command')]
              })
            ),
            change('n', 10)
          ]
        ]
      }
    ]);
    runtime.greenFlag();
    for (let i = 0; i < 8; i++) {
      runtime._step();
      await settle();
    }
    // Three rounds and then 10. The rejected command merely ends, so the if, the loop and the
    // block after the loop all go on.
    expect(value('n')).toBe(13);
  });

  it('leave a thread alone that runs another script by now', async () => {
    let resolve!: (value: unknown) => void;
    const {runtime, value} = withPrimitive(
      'test_command',
      () =>
        new Promise(done => {
          // Kept outside so that the test can settle the promise long after its script was
          // stopped.
          resolve = done;
        }),
      [
        {name: 'Stage', variables: {n: 0}},
        {
          name: 'A',
          scripts: [
            [flag(), b('test_command'), change('n', 100)],
            [
              b('event_whenkeypressed', {}, {KEY_OPTION: 'a'}),
              b('control_wait_until', {CONDITION: b('operator_equals', {OPERAND1: get('n'), OPERAND2: 5})}),
              change('n')
            ]
          ]
        }
      ]
    );
    runtime.greenFlag();
    runtime._step();
    // Stops the script while its promise is open, and the steps that follow clear its thread away
    // before the next hat starts.
    runtime.stopForTarget(runtime.targets[1]);
    runtime._step();
    runtime._step();
    runtime.startHats('event_whenkeypressed', {KEY_OPTION: 'A'});
    // Comes too late for the first script. If it still had an effect, n would become 100 through
    // that script, or 1 by pushing the new one past its wait.
    resolve(1);
    await settle();
    for (let i = 0; i < 3; i++) runtime._step();
    expect(value('n')).toBe(0);
    // n never reaches 5, so the second script is still waiting.
    expect(runtime.threads.length).toBe(1);
  });
});

describe('hats', () => {
  it('fire when their condition becomes true, and do not count as running before', () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0}},
      {name: 'A', scripts: [[b('event_whengreaterthan', {VALUE: 5}, {WHENGREATERTHANMENU: 'TIMER'}), change('n')]]}
    ]);
    let seconds = 0;
    runtime.ioDevices.clock.projectTimer = () => seconds;
    const events: string[] = [];
    for (const name of ['PROJECT_RUN_START', 'PROJECT_RUN_STOP']) runtime.on(name, () => events.push(name));
    // The loop assigns the outer variable, which projectTimer reads. With the threshold at 5, the
    // hat fires at 6, stays quiet at 7 because the condition was true already, is reset at 2 and
    // fires again at 8.
    for (seconds of [1, 6, 7, 2, 8]) {
      runtime._step();
      runtime._step();
    }
    expect(value('n')).toBe(2);
    // Two pairs for five readings: looking at the condition without firing does not count as a
    // run.
    expect(events).toEqual(['PROJECT_RUN_START', 'PROJECT_RUN_STOP', 'PROJECT_RUN_START', 'PROJECT_RUN_STOP']);
  });

  it('that may restart end the last run only when they fire again', () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0, ticks: 0}},
      {name: 'A', scripts: [[b('test_when'), change('n'), forever(change('ticks'))]]}
    ]);
    let isTrue = true;
    runtime._primitives.test_when = () => isTrue;
    runtime.registerHat('test_when', {edgeActivated: true, restartExistingThreads: true});
    runtime.resetAllCaches();
    runtime.turboMode = false;
    const steps = (count: number): void => {
      for (let i = 0; i < count; i++) {
        // The timer claims that the time of the step is used up, so the endless loop gets one turn
        // in each step. That makes 5 ticks in 5 steps.
        runtime.sequencer.timer.timeElapsed = () => 1000;
        runtime._step();
      }
    };
    steps(5);
    expect([value('n'), value('ticks')]).toEqual([1, 5]);
    // While the condition is false the running script stays. Only when it becomes true again is
    // the old run replaced, which leaves one thread and n at 2.
    isTrue = false;
    steps(2);
    isTrue = true;
    steps(2);
    expect(value('n')).toBe(2);
    expect(runtime.threads.length).toBe(1);
  });

  it('match in any letter case, restart or leave running scripts as they say', () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {k: 0, f: 0}},
      {
        name: 'A',
        scripts: [
          [b('event_whenkeypressed', {}, {KEY_OPTION: 'space'}), change('k'), forever()],
          [flag(), change('f'), forever()]
        ]
      }
    ]);
    for (let i = 0; i < 2; i++) {
      runtime.startHats('event_whenkeypressed', {KEY_OPTION: 'Space'});
      runtime.startHats('event_whenflagclicked');
      runtime._step();
    }
    // The key hat leaves its running script alone, so its second start does nothing, while the
    // flag hat starts its script anew. 'Space' also has to match 'space' for k to reach 1.
    expect([value('k'), value('f')]).toEqual([1, 2]);
    // The running script must be recognised under the new id as well: the two endless scripts
    // remain, and the key hat adds no third thread.
    runtime.targets[1].id = 'another';
    runtime.invalidateTargetCaches();
    runtime.startHats('event_whenkeypressed', {KEY_OPTION: 'space'});
    expect(runtime.threads.length).toBe(2);
    expect(runtime.startHats('no_such_hat')).toEqual([]);
  });
});

describe('the project', () => {
  it('goes on when a block fails', () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0}},
      {
        name: 'A',
        scripts: [
          [flag(), b('test_broken'), change('n', 100)],
          [flag(), change('n')]
        ]
      }
    ]);
    // Throws while the block runs, so the 100 after it is never added. The other flag script still
    // adds its 1.
    runtime._primitives.test_broken = () => {
      throw new Error('broken');
    };
    const errors: string[] = [];
    runtime.on('SCRIPT_ERROR', (target, error) => errors.push(`${target!.getName()}: ${error.message}`));
    runtime.greenFlag();
    run(runtime);
    expect(value('n')).toBe(1);
    expect(errors).toEqual(['A: broken']);
  });

  it('makes clones up to the limit and removes them when it stops', () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0}},
      {
        name: 'A',
        scripts: [
          [
            flag(),
            repeat(400, b('control_create_clone_of', {CLONE_OPTION: '_myself_'})),
            b('control_stop', {}, {STOP_OPTION: 'all'})
          ],
          [b('control_start_as_clone'), change('n'), forever()]
        ]
      }
    ]);
    runtime.greenFlag();
    run(runtime);
    // 400 attempts, of which 300 make a clone that counts itself.
    expect(value('n')).toBe(300);
    // Stopping all takes the clones away again, so the stage and the original sprite remain and
    // the counter is back at 0.
    expect([runtime.targets.length, runtime.executableTargets.length, runtime._cloneCounter]).toEqual([2, 2, 0]);
  });

  it('gets over clones that make clones without end', () => {
    const {runtime} = project([
      {name: 'Stage'},
      {
        name: 'A',
        scripts: [
          [flag(), b('control_create_clone_of', {CLONE_OPTION: '_myself_'})],
          [
            b('control_start_as_clone'),
            b('control_create_clone_of', {CLONE_OPTION: '_myself_'}),
            b('control_delete_this_clone')
          ]
        ]
      }
    ]);
    // With the time used up from the beginning, the step has to end although each clone makes the
    // next one before it deletes itself.
    runtime.sequencer.timer.timeElapsed = () => 1000;
    runtime.greenFlag();
    runtime._step();
    runtime._step();
    expect(runtime.threads.length).toBe(1);
  });

  it('gives every script its turn, however many and slow they are', () => {
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0}},
      {name: 'A', scripts: Array.from({length: 2500}, () => [flag(), change('n')])}
    ]);
    runtime.sequencer.timer.timeElapsed = () => 1000;
    runtime.greenFlag();
    runtime._step();
    // The timer leaves no time at all, and still a single step gives each of the 2500 scripts its
    // first turn.
    expect(value('n')).toBe(2500);
  });

  it.each([true, false])('rests while scripts only wait (compiled: %s)', enabled => {
    const {runtime, targets, value} = project([
      {name: 'Stage', variables: {n: 0, go: 'message', long: 'message'}},
      {
        name: 'A',
        scripts: [
          [flag(), b('control_wait', {DURATION: 10})],
          [flag(), b('control_wait_until', {CONDITION: b('operator_equals', {OPERAND1: get('n'), OPERAND2: 99})})],
          [flag(), b('event_broadcastandwait', {BROADCAST_INPUT: message('long')})],
          [whenReceived('long'), b('control_wait', {DURATION: 10})],
          [flag(), b('motion_glidesecstoxy', {SECS: 10, X: 9, Y: 9})],
          // The second message starts a script anew that had its turn already.
          [whenReceived('go'), change('n'), b('control_wait', {DURATION: 0.3})],
          [
            flag(),
            b('control_wait', {DURATION: 0.1}),
            b('event_broadcast', {BROADCAST_INPUT: message('go')}),
            b('control_wait', {DURATION: 0.1}),
            b('event_broadcast', {BROADCAST_INPUT: message('go')})
          ]
        ]
      }
    ]);
    targets.forEach(withMenu);
    runtime.setCompilerOptions({enabled});
    let time = 1000;
    // The project's clock moves only between steps, so no wait can run out in the middle of one.
    runtime.updateCurrentMSecs = () => {
      runtime.currentMSecs = time;
    };
    let looks = 0;
    runtime.sequencer.timer = {
      start: () => {
        looks = 0;
      },
      // Each look at the timer costs one unit, which makes the length of a step depend on how
      // often the sequencer goes round and not on real time.
      timeElapsed: () => looks++
    } as any;
    const turns = vi.spyOn(runtime.sequencer, 'stepThread');
    runtime.greenFlag();
    for (; time < 1400; time += 33) runtime._step();
    expect(value('n')).toBe(2);
    // Of the seven scripts only the sender has ended. The receiver of 'go' still waits, because
    // the second message started its 0.3 seconds again.
    expect(runtime.threads.length).toBe(6);
    // 13 steps with at most seven scripts. Going round while all of them wait would soon exceed
    // the limit.
    expect(turns.mock.calls.length).toBeLessThan(200);
    // Who pauses the project moves the stopwatch of the glide.
    expect(runtime.threads.some(thread => thread.compatibilityStackFrame?.timer)).toBe(enabled);
  });

  it('looks once in a step whether scripts still have to wait, also while a variable is shown', () => {
    const {runtime} = project([
      {name: 'Stage', variables: {n: 0}},
      {name: 'A', scripts: [[flag(), b('control_wait', {DURATION: 10})]]}
    ]);
    runtime.monitorBlocks.changeBlock({id: 'n', element: 'checkbox', value: true});
    runtime.greenFlag();
    const [waiting] = runtime.threads;
    // This step lets the wait begin, so that the spy counts only the turns of a script that is
    // already waiting.
    runtime._step();
    const turns = vi.spyOn(runtime.sequencer, 'stepThread');
    for (let i = 0; i < 10; i++) runtime._step();
    // The shown variable has turns of its own, so only those of the waiting thread count: one for
    // each of the 10 steps.
    expect(turns.mock.calls.filter(([thread]) => thread === waiting).length).toBe(10);
  });

  it.each([true, false])('goes on in the step in which others have ended (compiled: %s)', enabled => {
    const {runtime, targets, value} = project([
      {name: 'Stage', variables: {n: 0, log: [], go: 'message'}},
      {
        name: 'A',
        scripts: [
          [flag(), b('event_broadcastandwait', {BROADCAST_INPUT: message('go')}), add('log', 'ended')],
          [
            flag(),
            b('control_wait_until', {CONDITION: b('operator_equals', {OPERAND1: get('n'), OPERAND2: 5})}),
            add('log', 'true')
          ],
          [whenReceived('go'), repeat(5, change('n'))]
        ]
      }
    ]);
    targets.forEach(withMenu);
    runtime.setCompilerOptions({enabled});
    runtime.greenFlag();
    // One step has to be enough. The receiver counts to 5, which frees the script that waits for
    // that value, and its end frees the sender.
    runtime._step();
    expect(value('log')).toEqual(['true', 'ended']);
  });

  it.each([true, false])('waits as long as it says without screen refresh, and others run (compiled: %s)', enabled => {
    const signature = {proccode: 'rest', argumentids: '[]', argumentnames: '[]', argumentdefaults: '[]', warp: 'true'};
    const {runtime, value} = project([
      {name: 'Stage', variables: {n: 0, m: 0}},
      {
        name: 'A',
        scripts: [
          [flag(), b('procedures_call', {}, {}, {mutation: signature})],
          [
            b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', mutation: signature}}),
            repeat(50, b('control_wait', {DURATION: 0})),
            change('n'),
            b('control_wait', {DURATION: 0.1}),
            change('n')
          ],
          [flag(), forever(change('m'), b('looks_show'))]
        ]
      }
    ]);
    runtime.setCompilerOptions({enabled});
    let time = 1000;
    runtime.updateCurrentMSecs = () => {
      runtime.currentMSecs = time;
    };
    runtime.greenFlag();
    const seen: number[] = [];
    for (; time < 1200; time += 40) {
      runtime._step();
      seen.push(value('n'));
    }
    // The steps come at 1000, 1040, 1080, 1120 and 1160. The 50 waits of 0 seconds all pass in the
    // first one, and the wait of 0.1 seconds is over at 1120, the first step with 100 ms behind
    // it.
    expect(seen).toEqual([1, 1, 1, 2, 2]);
    // Five steps, so the other script has had a turn in each of them on average, although the
    // custom block runs without refresh.
    expect(value('m')).toBeGreaterThan(4);
  });

  it('gets over stacks that lead back to themselves', () => {
    const {
      runtime,
      targets: [, a],
      value
    } = project([
      {name: 'Stage', variables: {n: 0, m: 0}},
      {
        name: 'A',
        scripts: [
          [flag(), {...change('n'), id: 'first'}, {...change('n'), id: 'last'}],
          [flag(), change('m')]
        ]
      }
    ]);
    // Closes the stack to a ring. It contains no loop block, so nothing in the script itself gives
    // up the turn.
    a.blocks.getBlock('last')!.next = 'first';
    runtime.sequencer.timer.timeElapsed = () => 1000;
    runtime.greenFlag();
    runtime._step();
    // The interpreter breaks the ring off within the step, and the second script still gets its
    // turn.
    expect([value('n'), value('m')]).toEqual([999, 1]);
  });

  it('keeps monitors up to date', () => {
    const {
      runtime,
      targets: [stage]
    } = project([
      {name: 'Stage', variables: {n: 0}},
      {name: 'A', scripts: [[flag(), change('n', 7)]]}
    ]);
    const updates: any[] = [];
    // The state can lack the monitor, hence the optional access.
    runtime.on('MONITORS_UPDATE', state => updates.push(state.get('n')?.value));
    runtime.monitorBlocks.createBlock({
      id: 'n',
      opcode: 'data_variable',
      next: null,
      parent: null,
      shadow: false,
      topLevel: true,
      inputs: {},
      fields: {VARIABLE: {name: 'VARIABLE', value: 'n', id: 'n'}}
    });
    runtime.monitorBlocks.changeBlock({id: 'n', element: 'checkbox', value: true});
    runtime._step();
    runtime.greenFlag();
    for (let i = 0; i < 3; i++) runtime._step();
    expect(updates.at(-1)).toBe(7);
    // Four steps bring only two updates, as a step in which the value stays the same reports
    // nothing.
    expect(updates.length).toBe(2);
    // The thread that reads the variable for its monitor is not counted, so a shown variable does
    // not keep the project running.
    expect(runtime._nonMonitorThreadCount).toBe(0);
    expect(stage.variables.n.value).toBe(7);
  });

  it.each([[true], [false]])('shows variables that had no monitor before (compiled: %s)', enabled => {
    // Pasted blocks may know a variable by its name only.
    const own = b('data_showvariable', {}, {VARIABLE: ['lives', 'elsewhere']});
    const shared = b('data_showlist', {}, {LIST: ['all', 'all']});
    // The first sprite is the edited one, and it stands before A so that the monitor has to go to
    // the sprite that runs the block and not to the edited one.
    const {runtime, targets} = project([
      {name: 'Stage', variables: {all: ['x']}},
      {name: 'Edited'},
      {name: 'A', variables: {lives: 3}, scripts: [[flag(), own, shared]]}
    ]);
    runtime.setCompilerOptions({enabled});
    runtime.greenFlag();
    for (let i = 0; i < 3; i++) runtime._step();
    // The id comes from the variable that was found by name, not from 'elsewhere' in the block.
    // What belongs to the stage has neither a sprite name nor a target id.
    expect(runtime.getMonitorState().values()).toMatchObject([
      {id: 'lives', spriteName: 'A', targetId: targets[2].id, params: {VARIABLE: 'lives'}, mode: 'default', value: 3},
      {id: 'all', spriteName: null, targetId: null, params: {LIST: 'all'}, mode: 'list', value: ['x']}
    ]);
  });

  it('shows the value of a clicked reporter and glows running scripts of the edited sprite', () => {
    const {
      runtime,
      targets: [, a]
    } = project([
      {name: 'Stage', variables: {n: 3}},
      {name: 'A', scripts: [[{...get('n'), id: 'reporter'}], [{...flag(), id: 'hat'}, forever()]]}
    ]);
    const events: unknown[] = [];
    for (const name of ['VISUAL_REPORT', 'SCRIPT_GLOW_ON', 'SCRIPT_GLOW_OFF']) {
      runtime.on(name, ({id, value}) => events.push([name, id, value]));
    }
    // A click on a reporter runs it as a script of its own, and its value is reported as text, so
    // 3 arrives as '3'.
    runtime.toggleScript('reporter', {stackClick: true});
    runtime._step();
    runtime._step();
    runtime.greenFlag();
    runtime._step();
    runtime.stopAll();
    // The glow ends with the step after the stop, not with the stop itself.
    runtime._step();
    expect(events).toEqual([
      ['VISUAL_REPORT', 'reporter', '3'],
      ['SCRIPT_GLOW_ON', 'reporter', undefined],
      ['SCRIPT_GLOW_OFF', 'reporter', undefined],
      ['SCRIPT_GLOW_ON', 'hat', undefined],
      ['SCRIPT_GLOW_OFF', 'hat', undefined]
    ]);
    // Glows are shown for the edited sprite, so the list above depends on the first sprite being
    // that one.
    expect(runtime._editingTarget).toBe(a);
  });
});
