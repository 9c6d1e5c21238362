/*
 * Runs small projects through the compiler, and in places through the interpreter, and checks what
 * their scripts write into a list of the stage. A test calls open, which makes a new runtime, then
 * registers blocks or sets options on it, and then calls run, which presses the green flag and
 * steps. The JavaScript of compiled scripts and the messages of compile errors are gathered on the
 * side. A script that cannot be compiled is interpreted instead, so the output alone does not show
 * a failure.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {idleTurn} from '../../common/turns';
import {Comment} from '../../project/comment';
import type {Runtime} from '../engine/runtime';
import {b, createSmallProject, type SmallBlock, type SmallScript, type SmallTarget} from '../engine/small-project';
import {add, calculate, call, change, define, flag, get, inList, repeat, set, type Input} from './comparison/words';
import {core} from './extension-blocks';
import {extensionPoints, JSGeneratorStub, ScriptTreeGeneratorStub} from './extension-points';
import {JSGenerator} from './js/js-generator';

const note = (value: Input): SmallBlock => add('log', value);

let runtime: Runtime;
let sources: string[];
let errors: string[];

beforeEach(() => {
  sources = [];
  errors = [];
  JSGenerator.testingApparatus = {report: (_, source) => sources.push(source)};
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
  vi.spyOn(vmLog, 'error').mockImplementation(() => {});
});
afterEach(() => {
  JSGenerator.testingApparatus = null;
});

function open(...targets: SmallTarget[]): void {
  // A project without a stage gets one in front, because the list "log" has to live there for
  // sprites and stage alike.
  const [stage, ...sprites] = targets[0].name === 'Stage' ? targets : [{name: 'Stage'}, ...targets];
  ({runtime} = createSmallProject([{...stage, variables: {log: [], ...stage.variables}}, ...sprites]));
  runtime.on('COMPILE_ERROR', (_, error) => errors.push(error.message));
}

/** What the scripts write into the list "log" after the green flag. */
async function run(steps = 10): Promise<unknown[]> {
  // A new array for each run, so that a later run does not alter the result of an earlier one.
  runtime.getTargetForStage()!.variables.log.value = [];
  runtime.greenFlag();
  for (let i = 0; i < steps; i++) {
    runtime._step();
    // Lets promise callbacks run between two steps; without it, nothing that a block's function
    // resolves would arrive before the loop ends.
    await null;
  }
  return runtime.getTargetForStage()!.variables.log.value;
}

it('known types spare conversions', async () => {
  const body = [set('n', 5), change('n', 1), note(get('n'))];
  open({name: 'A', variables: {n: 0}, scripts: [[flag, call('count')], define('count', {warp: true}, ...body)]});
  expect(await run()).toEqual([6]);
  // The custom block is the second source, after the hat that calls it. As n was just set to 5,
  // the sum uses it without a conversion, and 5 + 1 gives 6.
  expect(sources[1]).toContain('b0.value = (1 + b0.value);');
});

describe('compiled once', () => {
  it('scripts and custom blocks, until their container changes', async () => {
    open({name: 'A', scripts: [[flag, call('a'), note('x')], [flag, call('a')], define('a', {}, note('a'))]});
    await run();
    expect(await run()).toEqual(['a', 'x', 'a']);
    // Two hats and one custom block make three sources, although both hats call the block and the
    // flag was pressed twice.
    expect(sources).toHaveLength(3);
    runtime.targets[1].blocks.resetCache();
    await run();
    expect(sources).toHaveLength(6);
  });

  it('both variants of a custom block', async () => {
    open({
      name: 'A',
      scripts: [
        [flag, call('a'), call('fast')],
        define('a', {}, repeat(2, note('a'))),
        define('fast', {warp: true}, call('a'))
      ]
    });
    expect(await run()).toEqual(['a', 'a', 'a', 'a']);
    // The block "a" is there twice: as a generator for the hat, and as a plain function for the
    // warped block "fast". The first number in each function name is cut out before comparing.
    expect(sources.map(source => /return function(.*?)\(/.exec(source)![1].replace(/\d+/, ''))).toEqual([
      '* gen',
      '* gen_a',
      ' fun_fast',
      ' fun_a'
    ]);
  });

  it('callers follow a custom block of the stage that begins to wait', async () => {
    const body = {...note('first'), id: 'body'};
    open(
      {name: 'Stage', scripts: [define('global', {global: true}, body)]},
      {name: 'A', scripts: [[flag, call('own'), note('end')], define('own', {}, call('global'))]}
    );
    expect(await run()).toEqual(['first', 'end']);
    const {blocks} = runtime.getTargetForStage()!;
    const wait = {...b('control_wait', {DURATION: 0}), id: 'wait'};
    const {
      targets: [, other]
    } = createSmallProject([{name: 'B', scripts: [[wait]]}]);
    blocks.createBlocks(Object.values(other.blocks._blocks));
    blocks.moveBlock({id: 'wait', newParent: 'body'});
    // Only the stage's blocks have changed, yet the sprite's callers have to follow. If they
    // called a generator as a plain function, its body would not run, and 'first' would be
    // missing.
    expect(await run()).toEqual(['first', 'end']);
    expect(errors).toEqual([]);
  });
});

describe('custom blocks of the stage', () => {
  it('run for the stage, with its variables and its other custom blocks', async () => {
    const body = [note(get('x')), b('motion_movesteps', {STEPS: 10}), b('motion_goto', {TO: 'B'}), call('inner')];
    open(
      {
        name: 'Stage',
        variables: {x: 'stage'},
        scripts: [define('global', {global: true}, ...body), define('inner', {}, note('of the stage'))]
      },
      {name: 'A', variables: {x: 'sprite'}, scripts: [[flag, call('global'), note(b('motion_xposition'))]]},
      {name: 'B'}
    );
    runtime.targets[2].x = 50;
    // Neither the ten steps nor going to B, which is at 50, moves the sprite that calls, so its x
    // position is still 0.
    expect(await run()).toEqual(['stage', 'of the stage', 0]);
    expect(errors).toEqual([]);
  });

  it('are interpreted where a sprite has another custom block of the same name', async () => {
    open(
      {name: 'Stage', scripts: [define('global', {global: true}, call('same')), define('same', {}, note('stage'))]},
      {name: 'A', scripts: [[flag, call('global'), call('same')], define('same', {}, note('sprite'))]}
    );
    // The name is ambiguous to the compiler, while the interpreter takes the stage's block inside
    // "global" and the sprite's own outside it.
    expect([await run(), errors]).toEqual([['stage', 'sprite'], ['IR: two custom blocks are called same']]);
  });
});

// Each row has the comment, the expected compile errors, and whether isStuck occurs in the source.
// After zp, the line has to end or go on with something like a space or a colon. The first such
// line alone counts, so in the last row nocompile comes too late. The output is the same in each
// row, compiled or not.
it.each([
  ['zp nocompile', ['Script explicitly disables compilation'], false],
  ['zp: nocompile', ['Script explicitly disables compilation'], false],
  ['Hello\nzp stuck', [], true],
  ['zpnocompile\nnocompile', [], false],
  ['zp\nzp nocompile', [], false]
])('reads the comment %j at a script', async (text, expected, isTimed) => {
  const [definition] = define('a', {warp: true});
  open({
    name: 'A',
    scripts: [
      [{...flag, id: 'hat'}, call('a')],
      [{...definition, id: 'definition'}, repeat(2, note('a'))]
    ]
  });
  const [, target] = runtime.targets;
  for (const id of ['hat', 'definition']) {
    target.blocks.getBlock(id)!.comment = `comment ${id}`;
    target.comments[`comment ${id}`] = new Comment(`comment ${id}`, text, 0, 0, 100, 100, false);
  }
  expect([await run(), errors, sources.some(source => source.includes('isStuck'))]).toEqual([
    ['a', 'a'],
    expected,
    isTimed
  ]);
});

describe('text that an author wrote as a block', () => {
  const raw = (text: string): SmallBlock => b('patching_jscommand', {ARG1: text});
  const compute = (text: string): SmallBlock => b('patching_jsreporter', {ARG1: text});
  const write = 'target.runtime.getTargetForStage().variables.log.value.push';

  // Texts in one script share a scope, as x shows in the second row, and a line comment at the end
  // of one does not swallow what follows. In the last row no 0 is written: the reporter gives ''
  // and the script goes on to 'end'.
  it.each([
    ['does nothing without its extension', false, [raw(`${write}(1)`), note('end')], ['end']],
    [
      'runs',
      true,
      [raw(`const x = 1; ${write}(x) // here`), raw(`${write}(x + 1)`), note(compute('1 + 2'))],
      [1, 2, 3]
    ],
    ['may end the script', true, [raw('return'), note('no')], []],
    [
      'does not get out of its script',
      true,
      [
        raw(`} ${write}(0); {`),
        raw(`}; }, ${write}(0), function() { return function() {`),
        note(compute(`1), ${write}(0), (2`)),
        note('end')
      ],
      ['', 'end']
    ]
  ])('%s', async (_, isLoaded, script, expected) => {
    open({name: 'A', scripts: [[flag, ...script]]});
    runtime.extensionManager = {isExtensionLoaded: (id: string) => isLoaded && id === 'patching'};
    const started = runtime.getTargetForStage()!.variables.log;
    runtime._prewarmCompiler();
    await idleTurn();
    // Compiling ahead must not run the text. This has to be checked before run, which empties the
    // list.
    expect(started.value).toEqual([]);
    expect([await run(), errors, runtime.threads]).toEqual([expected, [], []]);
  });
});

it.each([[true], [false]])('lists can tell capital letters apart (compiled: %s)', async enabled => {
  const find = (ITEM: Input): SmallBlock[] =>
    ['data_itemnumoflist', 'data_listcontainsitem'].map(opcode => note(b(opcode, {ITEM}, inList('items'))));
  open({name: 'A', variables: {items: ['A', 'a', 1]}, scripts: [[flag, ...find('a'), ...find('1.0')]]});
  runtime.setCompilerOptions({enabled});
  // Without regard to case, 'a' is found at 'A' in place 1, and '1.0' equals the number 1 in place
  // 3.
  expect(await run()).toEqual([1, true, 3, true]);
  runtime.setRuntimeOptions({caseSensitiveLists: true});
  // The same scripts now find 'a' in place 2 and '1.0' nowhere, so nothing compiled earlier may
  // keep the old comparison.
  expect([await run(), errors]).toEqual([[2, true, 0, false], []]);
});

describe("blocks that the interpreter's functions run", () => {
  // Writes into the runtime that open has made, so it has to be called after open and before run.
  const extension = (blockType: string, opcode: string, func: (args: any, util: any) => any): void => {
    if (!runtime._blockInfo.length) runtime._blockInfo.push({id: 'ext', blocks: []} as any);
    runtime._blockInfo[0].blocks.push({info: {opcode, blockType}} as any);
    runtime._primitives[`ext_${opcode}`] = func;
    runtime._flowing[`ext_${opcode}`] = {conditional: blockType === 'conditional', loop: blockType === 'loop'};
  };

  it.each([[true], [false]])('choose their branches (compiled: %s)', async enabled => {
    const choose = (VALUE: Input): SmallBlock =>
      b('ext_choose', {VALUE, SUBSTACK: [note('one')], SUBSTACK2: [note('two')]});
    const twice = b('ext_twice', {SUBSTACK: [note('round')]});
    open({name: 'A', scripts: [[flag, choose(2), choose('true'), choose(0), twice, note('end')]]});
    // 2 picks the second branch, true picks the first, and 0 picks none.
    extension('conditional', 'choose', ({VALUE}) => (VALUE === 'true' ? true : Number(VALUE)));
    // The frame outlives a round: count becomes 1 and then 2, each time starting the branch again,
    // and at 3 nothing is started, which ends the loop after two rounds.
    extension('loop', 'twice', (args, util) => {
      util.stackFrame.count = (util.stackFrame.count ?? 0) + 1;
      if (util.stackFrame.count < 3) util.startBranch(1, true);
    });
    runtime.setCompilerOptions({enabled});
    expect([await run(), errors]).toEqual([['two', 'one', 'round', 'round', 'end'], []]);
  });

  it.each([[true], [false]])('may choose an empty branch late (compiled: %s)', async enabled => {
    let calls = 0;
    // The function answers 1, but only the second branch is filled, so 'two' is not written. Two
    // rounds and the block after the loop make three calls.
    const inside = b('ext_later', {SUBSTACK2: [note('two')]});
    open({name: 'A', scripts: [[flag, repeat(2, inside, note('next')), b('ext_later', {}), note('end')]]});
    extension('conditional', 'later', () => {
      calls++;
      return Promise.resolve(1);
    });
    runtime.setCompilerOptions({enabled});
    expect([await run(30), calls, errors]).toEqual([['next', 'next', 'end'], 3, []]);
  });

  it('wait for what comes later, and a loop needs no pause after that', async () => {
    const ask = (VALUE: Input): SmallBlock => b('ext_ask', {VALUE});
    open({name: 'A', scripts: [[flag, repeat(2, note(ask(1)), ask('fail')), note(ask('fail'))]]});
    // The answer shows that the 1 reaches the function as text. A rejected promise ends neither
    // the loop nor the script; as a value it reads 'Error: no'.
    extension('reporter', 'ask', ({VALUE}) =>
      VALUE === 'fail' ? Promise.reject(new Error('no')) : Promise.resolve(`${typeof VALUE} ${VALUE}`)
    );
    expect(await run(20)).toEqual(['string 1', 'string 1', 'Error: no']);
  });

  it('leave a thread alone that runs another script by now', async () => {
    let finish = (): void => {};
    open({name: 'A', scripts: [[flag, b('ext_wait'), note('late')]]});
    extension(
      'command',
      'wait',
      () =>
        new Promise<void>(resolve => {
          finish = resolve;
        })
    );
    await run(2);
    runtime.stopAll();
    finish();
    // The new run waits for a promise of its own, which nobody fulfils. 'late' would mean that the
    // stopped run's promise had woken it.
    expect(await run(3)).toEqual([]);
  });
});

it('clones and messages tell their block, as interpreted ones do', async () => {
  const message = {opcode: 'event_broadcast_menu', fields: {BROADCAST_OPTION: 'go'}};
  const blocks = [
    b('control_create_clone_of', {CLONE_OPTION: b('control_create_clone_of_menu', {}, {CLONE_OPTION: '_myself_'})}),
    b('event_broadcast', {BROADCAST_INPUT: message}),
    b('event_broadcastandwait', {BROADCAST_INPUT: message})
  ].map((block, i) => ({...block, id: `block ${i}`}));
  for (const enabled of [false, true]) {
    open({name: 'A', scripts: [[flag, ...blocks]]});
    runtime.setCompilerOptions({enabled});
    const told: unknown[] = [];
    // Looks at the stack in the moment before the clone is made or the hats start; by then the
    // block's id has to be on top.
    const tell = (): unknown => told.push(runtime.sequencer.activeThread?.peekStack());
    runtime.points.makeClone.before(tell);
    runtime.points.startHats.before(opcode => opcode === 'event_whenbroadcastreceived' && tell());
    await run();
    expect(told).toEqual(['block 0', 'block 1', 'block 2']);
  }
});

it('an interpreted block that calls itself at its end needs no more room with each call', async () => {
  open({
    name: 'A',
    scripts: [[flag, call('go')], define('go', {}, b('control_if', {CONDITION: 1, SUBSTACK: [call('go')]}))]
  });
  runtime.setCompilerOptions({enabled: false});
  await run(20);
  // Nothing is left to do after the call, at the end of an if at the end of the block, so the
  // stack does not grow.
  expect(runtime.threads.map(({stack}) => stack.length)).toEqual([2]);
});

it.each([true, false])('blocks that call each other at their ends go on for ever (compiled: %s)', async enabled => {
  for (const pause of [[], [b('control_wait', {DURATION: 0})]]) {
    const inner = b('control_if', {CONDITION: 1, SUBSTACK: [...pause, call('there')]});
    open({name: 'A', scripts: [[flag, call('here')], define('here', {}, inner), define('there', {}, call('here'))]});
    runtime.setCompilerOptions({enabled});
    await run(pause.length ? 10_000 : 3);
    expect(runtime.threads.map(({stack}) => stack.length < 10)).toEqual([true]);
  }
});

it('blocks that call each other, and wait in each round, pause no more often than that', async () => {
  const here = define('here', {}, note('round'), b('control_wait', {DURATION: 0}), call('there'));
  open({name: 'A', scripts: [[flag, call('here')], here, define('there', {}, call('here'))]});
  const turns = vi.spyOn(runtime.sequencer, 'stepThread');
  // There is one 'round' for each turn of the thread; a further pause in the cycle would make more
  // turns than entries.
  expect(await run()).toHaveLength(turns.mock.calls.length);
});

it('what calls itself too deeply for the page is interpreted from then on, and ends there, too', async () => {
  const down = (n: Input) => call('down', {n});
  const body = [down(calculate('subtract', {opcode: 'argument_reporter_string_number', fields: {VALUE: 'n'}}, 1))];
  const isAbove = b('operator_gt', {OPERAND1: b('argument_reporter_string_number', {}, {VALUE: 'n'}), OPERAND2: 0});
  open({
    name: 'A',
    variables: {n: 0, start: 40000},
    scripts: [
      [{...flag, id: 'hat'}, set('n', 0), down(get('start')), note(get('n'))],
      define('down', {names: ['n'], warp: true}, b('control_if', {CONDITION: isAbove, SUBSTACK: body}), change('n', 1))
    ]
  });
  // On a busy machine the interpreter needs several turns.
  const MANY = 100;
  const failed = vi.fn();
  runtime.on('SCRIPT_ERROR', failed);
  const {blocks, variables} = runtime.targets[1];
  expect([await run(MANY), failed.mock.calls.length]).toEqual([[], 1]);
  // The first run failed with one error and wrote nothing. Now n grows by one in each call, for
  // 40000 down to 0, which makes 40001.
  expect(await run(MANY)).toEqual([40001]);
  // Clearing the cache does not bring the error back, as the total of 2 at the end shows. A click
  // does not empty the log, so 40001 is there twice.
  blocks.resetCache();
  runtime.toggleScript('hat', {target: runtime.targets[1], stackClick: true});
  for (let i = 0; i < MANY; i++) runtime._step();
  expect(runtime.getTargetForStage()!.variables.log.value).toEqual([40001, 40001]);
  // Infinity minus 1 is Infinity, so the condition stays true, and the interpreter has to give up
  // as well, with the second error.
  variables.start.value = Infinity;
  expect([await run(MANY), failed.mock.calls.length]).toEqual([[], 2]);
});

it('hats that decide in the compiled script', async () => {
  const hat = (opcode: string): SmallScript => [b(opcode, {VALUE: get('x')}), note(opcode)];
  open({name: 'A', variables: {x: 0}, scripts: [hat('ext_when'), hat('ext_edge')]});
  for (const opcode of ['ext_when', 'ext_edge']) {
    runtime._primitives[opcode] = ({VALUE}) => Number(VALUE) > 0;
    runtime.registerHat(opcode, {edgeActivated: opcode === 'ext_edge', restartExistingThreads: false});
  }
  const found: unknown[] = [];
  // The plain hat runs at each 1, but the edge hat only where the value was 0 before: in rounds
  // two and five. Taking the entries out with splice keeps the rounds apart.
  for (const value of [0, 1, 1, 0, 1]) {
    runtime.targets[1].variables.x.value = value;
    runtime.startHats('ext_when');
    runtime._step();
    found.push([...runtime.getTargetForStage()!.variables.log.value.splice(0)]);
  }
  expect([found, errors]).toEqual([[[], ['ext_when', 'ext_edge'], ['ext_when'], [], ['ext_when', 'ext_edge']], []]);
});

describe('addons for the older compiler', () => {
  beforeEach(() => {
    extensionPoints.enabled = true;
  });
  // The mocks sit on shared prototypes and would reach into later tests if they were not restored.
  afterEach(() => {
    extensionPoints.enabled = false;
    vi.restoreAllMocks();
  });

  it('turn blocks into nodes of their own, and these into text', async () => {
    vi.spyOn(ScriptTreeGeneratorStub.prototype, 'descendInput').mockImplementation(function (this: any, block) {
      return block.opcode === 'operator_add' ? {kind: 'sum', left: this.descendInputOfBlock(block, 'NUM1')} : null;
    });
    // The node carries NUM1 alone, so the result is 3 * 100 = 300, where the ordinary block would
    // give 7.
    vi.spyOn(JSGeneratorStub.prototype, 'descendInput').mockImplementation(function (this: any, node) {
      return new extensionPoints.TypedInput(`(${this.descendInput(node.left).asNumber()} * 100)`, 4);
    });
    open({name: 'A', scripts: [[flag, note(calculate('add', 3, 4))]]});
    expect(await run()).toEqual([300]);
  });

  it('fail alone where they do not know their node', async () => {
    vi.spyOn(ScriptTreeGeneratorStub.prototype, 'descendStackedBlock').mockImplementation(block =>
      block.opcode === 'looks_hide' ? {kind: 'gone'} : null
    );
    open({name: 'A', scripts: [[flag, b('looks_hide'), note('end')]]});
    // Nothing turns the kind 'gone' into text, so compiling fails with its name, and the script
    // still gets to 'end'.
    expect([await run(), errors]).toEqual([['end'], ['Unknown stacked block: gone']]);
  });
});

it('extensions bring blocks that compile in place', async () => {
  open({
    name: 'A',
    scripts: [
      [
        flag,
        note(b('pelmorautils_ifthen', {A: 'true', B: 'yes', C: 'no'})),
        note(b('operator_max', {NUM1: 1, NUM2: 5, NUM3: 9}, {}, {mutation: {itemcount: '3'}})),
        note(b('mine_sum', {A: 1, B: 2})),
        b('mine_wrong')
      ]
    ]
  });
  const {compilerExtensions} = runtime;
  expect(Object.keys(core).every(opcode => compilerExtensions.has(opcode))).toBe(true);
  compilerExtensions.set('mine_sum', {
    type: 'number',
    compile: ({input: {number}}) => `${number('A')} + ${number('B')}`
  });
  compilerExtensions.set('mine_wrong', {type: 'command', compile: () => 1 as any});
  await run();
  expect(errors).toEqual(['Extension compiler must return JavaScript source']);
  compilerExtensions.set('mine_wrong', {type: 'command', compile: () => 'void 0'});
  // A new entry in the table does not by itself touch what is cached for the script, so the caches
  // are cleared before the next run.
  runtime.resetAllCaches();
  expect(await run()).toEqual(['yes', 9, 3]);
});
