import {expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import {buildProjectFiles} from '../text-language/pack/build-sb3';
import {MemoryFiles} from '../text-language/memory-files';
import {VM} from '../vm/virtual-machine';

/** Builds a sprite of this text, clicks the flag, and answers what its script has put into the list "results". */
async function run(text: string, compiler = true): Promise<unknown[]> {
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
  const fs = new MemoryFiles({'/p/Cat/main.plinken': text});
  const files = await buildProjectFiles({fs, dir: '/p', onProblems: problems => expect(problems).toEqual([])});
  const vm = new VM();
  await vm.loadProject(new TextDecoder().decode(files['project.json']), {files});
  const {runtime} = vm;
  runtime.setCompilerOptions({enabled: compiler, warpTimer: false});
  runtime.on('COMPILE_ERROR', (_, error) => expect.fail(String(error)));
  runtime.greenFlag();
  for (let i = 0; i < 100 && runtime.threads.length; i++) runtime._step();
  const variables = Object.values(runtime.targets[1].variables);
  return variables.find(({name}) => name === 'results')!.value as unknown[];
}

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
  const statement = call.replace('{}', quote(args[0]));
  const text = `import "plinken/json"\nvar results = []\nwhen flag {\n  ${statement}\n  for i in lists["!json:stack"].length {\n    append(results, item(lists["!json:stack"], i))\n  }\n}`;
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
  for (const compiler of [true, false]) expect((await run(text, compiler)).map(String)).toEqual([String(expected)]);
});

it('The working list is joined, and made to JSON again', async () => {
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
