/*
 * Tests the text language by running what it builds in a real VM. The first tests put calls of the
 * json and strings libraries into a small script and compare what it collects in a list. The last
 * one makes random projects, turns each into text and back, plays both forms under the same clock
 * and random numbers, and expects the same events and final state.
 */
import {beforeAll, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import {seededRandom} from '../common/seeded-random';
import {serialize} from '../serialization/sb3/write-project';
import {writeProjectToPlinkenTree} from '../text-language';
import {MemoryFiles} from '../text-language/memory-files';
import {buildProjectFiles} from '../text-language/pack/build-sb3';
import {burn, RandomProject} from '../vm/compiler/comparison/random-project';
import {createSmallProject} from '../vm/engine/small-project';
import {VM} from '../vm/virtual-machine';

beforeAll(() => {
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
});

/** Builds a sprite of this text, clicks the flag, and answers what its script has put into the list "results". */
async function run(text: string, compiler = true): Promise<unknown[]> {
  // The folder name makes the sprite, which is read below as the second target, after the stage.
  const fs = new MemoryFiles({'/p/Cat/main.plinken': text});
  const files = await buildProjectFiles({fs, dir: '/p', onProblems: problems => expect(problems).toEqual([])});
  const vm = new VM();
  await vm.loadProject(new TextDecoder().decode(files['project.json']), {files});
  const {runtime} = vm;
  runtime.setCompilerOptions({enabled: compiler, warpTimer: false});
  runtime.on('COMPILE_ERROR', (_, error) => expect.fail(String(error)));
  runtime.greenFlag();
  // The limit ends a script that would run forever; the list is then read as far as it was filled.
  for (let i = 0; i < 100 && runtime.threads.length; i++) runtime._step();
  const variables = Object.values(runtime.targets[1].variables);
  return variables.find(({name}) => name === 'results')!.value as unknown[];
}

/**
 * Text gets quotes and escapes, while a number stays bare: "a" becomes "\"a\"" and 65 becomes 65.
 */
const quote = (text: string | number): string => JSON.stringify(text);

it.each([
  // What a call leaves in the working list.
  ['json.get_data({})', ['{"a": 1, "b": [1, 2]}'], 'a,1,b,[1, 2]'],
  ['json.get_data({})', ['{"a:b" : "x,\\"y\\"", "c": {"d": "}"}}'], 'a:b,"x,\\"y\\"",c,{"d": "}"}'],
  ['json.get_data({})', ['[10, "a b"]'], '0,10,1,"a b"'],
  ['json.get_data({})', ['[1,,]'], '0,1,1,'],
  ['json.get_data({})', ['12'], ''],
  ['json.get_data({})', ['{}'], ''],
  ['json.get_values({})', ['{"a": 1, "b": "x"}'], '1,"x"'],
  ['json.get_keys({})', ['[5, 6]'], '0,1'],
  ['json.return({})', ['x'], 'x']
])('%s of %j leaves %s', async (call, args, expected) => {
  // Only the first {} is replaced, so braces inside the argument survive: json.get_data({}) with
  // {} becomes json.get_data("{}"). A dollar sign in an argument could be taken as a replacement
  // pattern.
  const statement = call.replace('{}', quote(args[0]));
  // The call leaves its result in the list "!json:stack", so the script copies that item by item
  // into the list that run reads.
  const text = `import "plinken/json"\nvar results = []\nwhen flag {\n  ${statement}\n  for i in lists["!json:stack"].length {\n    append(results, item(lists["!json:stack"], i))\n  }\n}`;
  // Joining hides the difference between an empty list and a list with one empty item: both give
  // an empty text.
  expect((await run(text)).join(',')).toBe(expected);
});

const three = '{"a": 1, "b": "two", "c": [3]}';
it.each([
  ['json.get_from', ['a', three], 1],
  ['json.get_from', ['b', three], 'two'],
  ['json.get_from', ['c', three], '[3]'],
  ['json.get_from', ['d', three], ''],
  ['json.set', ['word', 'x', ''], '{"word": "x"}'],
  ['json.set', ['1', '5', '[1,2]'], '[1,5]'],
  ['json.set', ['x', '1.5', '[1]'], '{"0": 1,"x": 1.5}'],
  ['json.set', ['a', 'say "\\hi"', '{"a":1}'], '{"a": "say \\"\\\\hi\\""}'],
  ['json.set', ['a', '[1, 2]', '{"a":1,"b":2}'], '{"a": [1, 2],"b": 2}'],
  ['json.valid', ['{}'], 'true'],
  ['json.valid', ['[]'], 'true'],
  ['json.valid', ['nothing'], 'false'],
  ['json.has', ['A', '{"a": 1}'], 'true'],
  ['json.has', ['b', '{"a": 1}'], 'false'],
  ['json.replace', ['aa', 'aaa', 'x'], 'ax'],
  ['json.slice', ['hello', 2, -2], 'ell'],
  ['json.slice', ['hello', 4, 2], ''],
  ['strings.replace', ['aaa', 'aa', 'x'], 'ax'],
  ['strings.replace', ['ab', '', '-'], '-a-b'],
  ['strings.replace', ['one two ONE', 'one', '1'], '1 two 1'],
  ['strings.slice', ['hello', 2, -2], 'ell'],
  ['strings.slice', ['hello', 4, 2], ''],
  ['strings.slice', ['hello', -9, 99], 'hello'],
  ['strings.chr', [65], 'A'],
  ['strings.chr', [97], 'a'],
  ['strings.chr', [127], ''],
  ['strings.chr', [31], ''],
  ['strings.chr', [10], '\n'],
  ['strings.ord', ['A'], 65],
  ['strings.ord', ['a'], 97],
  ['strings.ord', [' '], 32],
  ['strings.ord', ['7'], 55],
  ['strings.ord', ['\n'], 10],
  ['strings.ord', [''], 0],
  ['strings.ord', ['ab'], 0]
])('%s(%j) is %j', async (name, args, expected) => {
  const call = `${name}(${args.map(quote).join(', ')})`;
  const text = `import "plinken/json"\nimport "plinken/strings"\nvar results = []\nwhen flag { append(results, ${call}) }`;
  // Each case runs with and without the compiler. Both sides are compared as text, so 1 and "1"
  // count as the same.
  for (const compiler of [true, false]) expect((await run(text, compiler)).map(String)).toEqual([String(expected)]);
});

it('The working list is joined, and made to JSON again', async () => {
  // The first construct uses up the working list, so the second one gives [] and the join after it
  // gives an empty text.
  const text = `import "plinken/json"; import "plinken/strings"
    var results = []
    when flag {
      json.get_values("[1, 2, 3]")
      append(results, strings.join("-"))
      json.get_data("{\\"b\\": 1, \\"a\\": [2]}")
      append(results, json.construct())
      append(results, json.construct())
      append(results, strings.join("-"))
    }`;
  expect(await run(text)).toEqual(['1-2-3', '{"b": 1,"a": [2]}', '[]', '']);
});

/**
 * Scripts that never end are cut off here, at the same step in both plays.
 */
const MOST_STEPS = 3000;

/** What the scripts of a random project have done in the end: as they are, and after they were text. */
async function runBothWays(seed: number): Promise<[before: unknown, after: unknown]> {
  // Every fourth seed, beginning with 0, passes 2 instead of 1.
  const targets = new RandomProject(seed, seed % 4 === 0 ? 2 : 1).create();
  // The stage keeps its own scripts and gets burn as one more.
  const {runtime} = createSmallProject(
    targets.map(target => (target.name === 'Stage' ? {...target, scripts: [...(target.scripts ?? []), burn]} : target)),
    new VM().runtime
  );
  const project = JSON.stringify(serialize(runtime));
  const fs = new MemoryFiles();
  await writeProjectToPlinkenTree({files: {'project.json': new TextEncoder().encode(project)}, fs, dir: '/p'});
  const problems: unknown[] = [];
  const files = await buildProjectFiles({fs, dir: '/p', onProblems: found => problems.push(...found)});
  if (problems.length) throw new Error(JSON.stringify(problems));
  // The plays must follow one another, because each replaces Math.random for the whole process
  // while it awaits.
  return [await play(project, seed), await play(new TextDecoder().decode(files['project.json']), seed)];
}

async function play(project: string, seed: number): Promise<unknown> {
  const vm = new VM();
  await vm.loadProject(project);
  const {runtime} = vm;
  const log: unknown[] = [];
  runtime.on('SAY', (target, type, text) => log.push([target.getName(), type, text]));
  runtime.setCompilerOptions({enabled: true, warpTimer: false});
  const {random} = Math;
  // A clock that moves 33 ms with each step, so waiting scripts depend on the number of steps and
  // not on real time.
  let time = 0;
  // Every step has one pass, however busy the computer is.
  runtime.sequencer.timer.timeElapsed = () => 1000;
  runtime.updateCurrentMSecs = () => {
    runtime.currentMSecs = time;
  };
  Math.random = seededRandom(seed);
  try {
    runtime.greenFlag();
    for (let i = 0; i < MOST_STEPS && runtime.threads.length; i++) {
      runtime._step();
      time += 33;
      // Lets callbacks of settled promises run before the next step.
      await null;
    }
  } finally {
    // Put back even after a failure, or later tests would get the seeded numbers.
    Math.random = random;
  }
  return {
    log,
    targets: runtime.targets.map(target => {
      const {x, y, direction, size, visible, volume, effects, variables} = target;
      // Ids are left out, and the sorting below makes the order in which variables are stored
      // irrelevant.
      const values = Object.values(variables).map(({name, type, value}) => [name, type, value]);
      return {name: target.getName(), x, y, direction, size, visible, volume, effects, values: values.sort()};
    })
  };
}

it('Random scripts do the same before and after they were text', async () => {
  for (let seed = 0; seed < 24; seed++) {
    const [before, after] = await runBothWays(seed);
    // The message names the seed, with which a failing project can be made again.
    expect(after, `seed ${seed}`).toEqual(before);
  }
});
