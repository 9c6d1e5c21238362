/*
 * Runs source text through the parser and the emitter and compares the blocks that come out: their
 * ids, inputs, mutations and comments. Both helpers look only at the first script of a text.
 * Without an `idGen` each call counts from `~1` again, so expectations can name ids outright. The
 * last test passes such output on to `mergeCompiledScripts`, with a small hand-made project.
 */
import {expect, it} from 'vitest';
import type {ProjectEntry} from '../../serialization/sb3/format';
import {parseSource} from '../parser/parse-source';
import {BlockIdGenerator} from './block-ids';
import {defaultProccode, emitScript} from './emit-script';
import type {EmitOptions, EmittedBlock, EmittedComment} from './emitted';
import {mergeCompiledScripts} from './merge-scripts';

const emit = (text: string, options?: EmitOptions) => emitScript(parseSource(text).scripts[0]?.calls ?? [], options);
/**
 * Ids such as `~1` are not integer keys, so `Object.values` keeps the order of insertion, and
 * `[0]` in the tests is the statement's own block.
 */
const blocksOf = (text: string, options?: EmitOptions): EmittedBlock[] => Object.values(emit(text, options).blocks);

it('numbers blocks in base 62, each before what it holds', () => {
  const ids = new BlockIdGenerator();
  const made = Array.from({length: 62}, () => ids.next());
  // Counting starts at 1, so the tenth id has the digit for ten, `A`, and the 62nd is the first
  // with two digits. `peek` answers the id given last.
  expect([made[0], made[9], made[60], made[61], ids.peek()]).toEqual(['~1', '~A', '~z', '~10', '~10']);
  expect(blocksOf('repeat 1 + 2 { show } hide').map(({id, opcode}) => `${id} ${opcode}`)).toEqual([
    '~1 control_repeat',
    '~2 operator_add',
    '~3 looks_show',
    '~4 looks_hide'
  ]);
  expect(emit('')).toEqual({topId: null, blocks: {}});
});

const names: EmitOptions = {
  varMap: new Map([['x', 'v']]),
  listMap: new Map([['items', 'l']]),
  broadcastNameToId: new Map([['go', 'm']])
};
// The statement takes `~1`, so `~2` is the block made for its input. Where a value covers the
// slot's usual content, both are kept: `say x` has `Hello!` behind the variable, and `?? "under"`
// replaces that. `wait_until null` leaves the input out altogether.
it.each([
  ['move 5', 'STEPS', [1, [4, '5']]],
  ['say 5', 'MESSAGE', [1, [10, '5']]],
  ['say null', 'MESSAGE', [1, [10, '']]],
  ['say x', 'MESSAGE', [3, [12, 'x', 'v'], [10, 'Hello!']]],
  ['say items', 'MESSAGE', [3, [13, 'items', 'l'], [10, 'Hello!']]],
  ['say timer()', 'MESSAGE', [3, '~2', [10, 'Hello!']]],
  ['say [9, "#ff0000"]', 'MESSAGE', [1, [9, '#ff0000']]],
  ['say [1, 2]', 'MESSAGE', [1, [10, '[1,2]']]],
  ['costume "a"', 'COSTUME', [1, '~2']],
  ['costume x', 'COSTUME', [3, [12, 'x', 'v'], '~2']],
  ['broadcast go', 'BROADCAST_INPUT', [1, [11, 'go', 'm']]],
  ['broadcast x + 1', 'BROADCAST_INPUT', [3, '~2', [11, 'go', 'm']]],
  ['wait_until true', 'CONDITION', [2, '~2']],
  ['wait_until null', 'CONDITION', undefined],
  ['new.block(N: x)', 'N', [3, [12, 'x', 'v'], [10, '']]],
  ['new.block(N: timer())', 'N', [2, '~2']],
  ['say x ?? "under"', 'MESSAGE', [3, [12, 'x', 'v'], [10, 'under']]]
])('%s fills %s', (text, input, expected) => expect(blocksOf(text, names)[0].inputs[input]).toEqual(expected));

it('calls custom blocks that nobody defines by their name', () => {
  const [{mutation, inputs}] = blocksOf('@jump(1, "a")');
  expect(mutation).toMatchObject({proccode: 'jump', argumentids: '["arg0","arg1"]', warp: 'false'});
  expect(Object.keys(inputs)).toEqual(['arg0', 'arg1']);
  expect([defaultProccode(' ', 1), defaultProccode('move', 2), defaultProccode('go', 0)]).toEqual([
    'proc %s',
    'move %s %s',
    'go'
  ]);
});

it('knows whether a script goes on behind a stop', () => {
  const hasNext = (text: string): string => blocksOf(text)[0].mutation!.hasnext;
  expect(['stop all', 'stop other_scripts_in_sprite', 'return; show'].map(hasNext)).toEqual(['false', 'true', 'true']);
});

it('gives comments to the blocks beside them', () => {
  const commentsOut: EmittedComment[] = [];
  // `when`, `show`, `repeat` and `hide` get `~1` to `~4`. No statement follows `last`, so it goes
  // to the one before it in the same body, `repeat`, and not to `hide`.
  emit('// above\nwhen flag {\n  // of show\n  show // behind\n  repeat 2 { hide }\n  // last\n}', {commentsOut});
  expect(commentsOut.map(({text, blockId}) => `${text}: ${blockId}`)).toEqual([
    'above: ~1',
    'of show: ~2',
    'behind: ~2',
    'last: ~3'
  ]);
});

it('puts a script in the place of an old one', () => {
  const project = {
    targets: [
      {
        name: 'Cat',
        blocks: {
          loop: {opcode: 'control_forever', inputs: {SUBSTACK: [2, 'old']}, topLevel: true},
          old: {opcode: 'looks_show', parent: 'loop', next: 'older'},
          older: {opcode: 'looks_hide', parent: 'old'},
          other: {opcode: 'looks_hide', topLevel: true}
        }
      },
      {name: 'Dog'}
    ]
  } as unknown as ProjectEntry;
  const before = structuredClone(project);
  const {topId: newTopId, blocks} = emit('move 1');
  const scripts = [{oldTopId: 'old', newTopId, blocks}];
  // `Nobody` matches no target, so its scripts are passed over.
  const [cat, dog] = mergeCompiledScripts(project, [
    {name: 'Cat', scripts},
    {name: 'Nobody', scripts}
  ]).targets;
  expect(Object.keys(cat.blocks)).toEqual(['loop', 'other', '~1']);
  // An input of `loop` led to `old`, so the new top goes into that input. `older` went away as the
  // follower of `old`.
  expect(cat.blocks.loop).toMatchObject({inputs: {SUBSTACK: [2, '~1']}});
  expect(cat.blocks['~1']).toMatchObject({parent: 'loop', topLevel: false});
  expect(dog.blocks).toEqual({});
  // Fails if merging writes into the caller's blocks or inputs instead of copies.
  expect(project).toEqual(before);
});
