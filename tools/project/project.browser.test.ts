/*
 * Runs the command-line tool as a process of its own on small projects and checks its exit code
 * and the JSON line for each file. Projects are put together from short scripts and written to a
 * temporary folder that the tests share. The tool takes that folder as its working folder, so
 * plain file names suffice.
 */
import {execFile} from 'node:child_process';
import {existsSync, mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {b, toRecords, type SmallScript} from '../../vm/engine/small-project';
import {serializeWholeBlocks} from '../../serialization/sb3/block-encoding';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'ovelt-project-'));
});
afterAll(() => rmSync(folder, {recursive: true, force: true}));

const costumes = [
  {
    name: 'blank',
    assetId: 'cd21514d0531fdffb22204e0ec5ed84a',
    dataFormat: 'svg',
    md5ext: 'cd21514d0531fdffb22204e0ec5ed84a.svg',
    rotationCenterX: 0,
    rotationCenterY: 0
  }
];

/** A project with one sprite and the global variables a and b and the list l. */
function write(name: string, ...scripts: SmallScript[]): string {
  // Flattens the scripts into one table of blocks by id, all of which go to the sprite.
  const records = Object.fromEntries(scripts.flatMap(script => toRecords(script)).map(record => [record.id, record]));
  const common = {
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: {},
    comments: {},
    currentCostume: 0,
    costumes,
    sounds: [],
    volume: 100
  };
  // What differs between stage and sprite stands after the common part, since later members win:
  // the stage replaces the empty variables and lists, the sprite the empty blocks.
  writeFileSync(
    join(folder, name),
    JSON.stringify({
      wholeBlocks: true,
      targets: [
        {
          ...common,
          isStage: true,
          name: 'Stage',
          layerOrder: 0,
          tempo: 60,
          videoTransparency: 50,
          videoState: 'on',
          textToSpeechLanguage: null,
          variables: {a: ['a', 0], b: ['b', 0]},
          lists: {l: ['l', []]}
        },
        {
          ...common,
          isStage: false,
          name: 'Cat',
          layerOrder: 1,
          visible: true,
          x: 0,
          y: 0,
          size: 100,
          direction: 90,
          draggable: false,
          rotationStyle: 'all around',
          blocks: serializeWholeBlocks(records)[0]
        }
      ],
      monitors: [
        {
          id: 'a',
          mode: 'default',
          opcode: 'data_variable',
          params: {VARIABLE: 'a'},
          spriteName: null,
          value: 0,
          width: 0,
          height: 0,
          x: 5,
          y: 5,
          visible: true,
          sliderMin: 0,
          sliderMax: 100,
          isDiscrete: true
        }
      ],
      extensions: [],
      meta: {semver: '3.0.0', vm: '0.2.0', agent: ''}
    })
  );
  return name;
}

async function run(...args: string[]): Promise<{code: number; reports: any[]}> {
  // A failing exit is a result here, not an error: the promise resolves with the code, so that
  // tests can check it along with the reports.
  const {code, output} = await new Promise<{code: number; output: string}>(resolve => {
    execFile(
      process.execPath,
      ['tools/project.mjs', ...args],
      {env: {...process.env, INIT_CWD: folder}},
      (error, output) => resolve({code: Number(error?.code ?? 0), output})
    );
  });
  return {
    code,
    reports: output
      .trim()
      .split('\n')
      .map(line => JSON.parse(line))
  };
}

/**
 * Name and id of a variable are the same, which matches the stage's table in write.
 */
const set = (name: string, value: any): SmallScript[number] =>
  b('data_setvariableto', {VALUE: value}, {VARIABLE: [name, name]});
const flag = b('event_whenflagclicked');

it('runs projects in order, on a clock of their own', async () => {
  // A hundred waits of three steps each and a glide of about 30 make some 330 steps, hence the
  // bounds below. The division by zero gives a value that JSON has no number for, so it is
  // expected as the text 'Infinity'.
  const waiting = write('wait.sb3', [
    flag,
    b('control_repeat', {TIMES: 100, SUBSTACK: [b('control_wait', {DURATION: 0.1})]}),
    set('a', b('operator_divide', {NUM1: 1, NUM2: 0})),
    b('motion_glidesecstoxy', {SECS: 1, X: 50, Y: -20}),
    b('looks_say', {MESSAGE: 'done'})
  ]);
  const asking = write('ask.sb3', [
    flag,
    b('sensing_askandwait', {QUESTION: '1?'}),
    set('a', b('sensing_answer')),
    b('sensing_askandwait', {QUESTION: '2?'}),
    set('b', b('sensing_answer'))
  ]);
  // Never ends by itself, so the limit of 500 steps stops it. Turning changes the screen, which
  // lets the loop go round once a step: a ends at 500 with one script still running.
  const endless = write('endless.sb3', [
    flag,
    b('control_forever', {
      SUBSTACK: [b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['a', 'a']}), b('motion_turnright', {DEGREES: 1})]
    })
  ]);
  // Fails inside the page, after which the runner opens a new page. The asking project comes next
  // and shows that the run goes on.
  writeFileSync(join(folder, 'bad.sb3'), 'no project');
  const {
    code,
    reports: [waited, bad, asked, ran, missing]
  } = await run(
    '--answer',
    'one',
    '--answer',
    'two',
    '--steps',
    '500',
    '--save',
    'saved',
    waiting,
    'bad.sb3',
    asking,
    endless,
    'missing.sb3'
  );

  // Two of the five files fail, which sets the exit code, yet all five have a report, in the order
  // given.
  expect(code).toBe(1);
  expect(waited).toMatchObject({
    file: 'wait.sb3',
    ok: true,
    running: 0,
    errors: [],
    monitors: [{label: 'a', value: 'Infinity', visible: true}]
  });
  expect(waited.steps).toBeGreaterThan(320);
  expect(waited.steps).toBeLessThan(345);
  expect(waited.targets[1]).toMatchObject({
    name: 'Cat',
    stage: false,
    clone: false,
    x: 50,
    y: -20,
    bubble: 'done',
    costume: 'blank'
  });
  expect(asked.targets[0].variables).toEqual({a: 'one', b: 'two'});
  expect(ran).toMatchObject({steps: 500, running: 1, targets: [{variables: {a: 500}}, {}]});
  expect([bad.ok, bad.file, missing.ok, missing.error]).toEqual([
    false,
    'bad.sb3',
    false,
    'There is no file missing.sb3'
  ]);
  expect(existsSync(join(folder, 'saved/wait.sb3'))).toBe(true);

  // What was saved opens again, and goes on from there.
  const again = await run('--no-flag', 'saved/ask.sb3');
  // Without the flag no script starts, so one step is enough and the variables still hold the
  // answers from before saving.
  expect(again).toMatchObject({code: 0, reports: [{steps: 1, targets: [{variables: {a: 'one', b: 'two'}}, {}]}]});
});

it('gives the same result for the same seed, compiled or not', async () => {
  const random = write('random.sb3', [
    flag,
    b('control_repeat', {
      TIMES: 5,
      SUBSTACK: [b('data_addtolist', {ITEM: b('operator_random', {FROM: 1, TO: 1000})}, {LIST: ['l', 'l']})]
    })
  ]);
  // The three run at the same time and only read the project. The second also interprets the
  // scripts and has no warp timer, so equal lists show that neither setting changes the random
  // numbers.
  const runs = await Promise.all(
    [
      ['--seed', '1'],
      ['--seed', '1', '--compiler', 'off', '--warp-timer', 'off'],
      ['--seed', '2']
    ].map(options => run(...options, random))
  );
  const [first, second, other] = runs.map(
    ({
      reports: [
        {
          targets: [stage]
        }
      ]
    }) => stage.lists.l
  );
  expect(first).toHaveLength(5);
  expect(second).toEqual(first);
  // Both seeds are fixed, so this does not depend on luck from run to run.
  expect(other).not.toEqual(first);
});
