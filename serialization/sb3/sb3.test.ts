/*
 * Checks reading and writing of sb3 projects, mostly by round trips: a small project literal is
 * opened into a TestRuntime, looked at in memory, then saved and compared as plain JSON. The
 * builders target, stage, project and add supply whole entries of which each test overrides only
 * what it is about. open and save carry the data both ways, and the runtime between them is the
 * shared state, so a test changes it after open and before save. Block encoding, extension ids,
 * standalone blocks and id making are called directly, without a project around them.
 */
import {beforeAll, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import type {BlockRecord} from '../../project/records';
import {openArchive, saveArchive} from '../soak';
import {openProject} from '../parse-project';
import {TestRuntime} from '../test-runtime';
import {deserializeBlocks, serializeBlocks} from './block-encoding';
import {getExtensionIdForOpcode} from './extension-id';
import {deserialize, deserializeStandaloneBlocks} from './read-project';
import {generateOveltUUID, serialize, serializeStandaloneBlocks} from './write-project';

/**
 * Thirty-two hex digits, because an asset id of another shape is not accepted when the record of a
 * missing file is written back.
 */
const ASSET = 'a'.repeat(32);
const costume = {
  name: 'c',
  assetId: ASSET,
  dataFormat: 'svg',
  md5ext: `${ASSET}.svg`,
  bitmapResolution: 1,
  rotationCenterX: 3,
  rotationCenterY: 4
};
/**
 * The entry is spread last, so a test can replace any default, and the costume is copied so that
 * two targets do not share one object.
 */
const target = (entry: object): any => ({
  isStage: false,
  name: 'Cat',
  variables: {},
  lists: {},
  broadcasts: {},
  blocks: {},
  comments: {},
  currentCostume: 0,
  costumes: [{...costume}],
  sounds: [],
  volume: 100,
  ...entry
});
const stage = (entry: object = {}): any => target({isStage: true, name: 'Stage', ...entry});
const project = (targets: any[], entry: object = {}): any => ({
  targets,
  monitors: [],
  extensions: [],
  meta: {semver: '3.0.0'},
  ...entry
});

/**
 * The clone keeps the fixtures as they are, since some are opened more than once. Settings that
 * matter while reading, such as stage size or cloud limit, have to be on the runtime before it is
 * passed in.
 */
async function open(json: any, runtime = new TestRuntime()): Promise<TestRuntime> {
  const [parsed, archive] = await openProject(structuredClone(json));
  const {targets} = await deserialize(parsed, runtime.asInterface(), archive);
  // save works from the runtime, so the targets that were read must be put on it first.
  return Object.assign(runtime, {targets});
}
/**
 * The trip through JSON text drops undefined properties and fails on values that JSON cannot take,
 * so the tests compare what a file would really hold.
 */
const save = (runtime: TestRuntime, ...args: any[]): any =>
  JSON.parse(JSON.stringify(serialize(runtime.asInterface(), ...args)));
const add = (first: any, second: any, more: object = {}): any => ({
  opcode: 'operator_add',
  next: null,
  parent: null,
  inputs: {NUM1: first, NUM2: second},
  fields: {},
  shadow: false,
  topLevel: false,
  ...more
});

// Several tests open damaged projects on purpose, and those cause warnings, for instance for a
// costume number out of range.
beforeAll(() => {
  for (const channel of ['warn', 'error'] as const) vi.spyOn(vmLog, channel).mockImplementation(() => {});
});

describe('blocks in files', () => {
  it('take short forms and come back from them', () => {
    const block = (id: string, opcode: string, more: Partial<BlockRecord>): BlockRecord => ({
      id,
      opcode,
      next: null,
      parent: null,
      inputs: {},
      fields: {},
      shadow: false,
      topLevel: false,
      ...more
    });
    // The records cover the cases where a block can be folded into an array and those where it
    // can't: a reporter over a shadow, a loose reporter, one with a comment, a loose number and an
    // empty input.
    const [entries, extensions] = serializeBlocks({
      move: block('move', 'motion_movesteps', {
        topLevel: true,
        x: 12.6,
        inputs: {STEPS: {name: 'STEPS', block: 'v', shadow: 'n'}}
      }),
      v: block('v', 'data_variable', {
        parent: 'move',
        fields: {VARIABLE: {name: 'VARIABLE', value: 'speed', id: 'id1'}}
      }),
      n: block('n', 'math_number', {parent: 'move', shadow: true, fields: {NUM: {name: 'NUM', value: Infinity}}}),
      loose: block('loose', 'data_variable', {
        topLevel: true,
        x: 12.6,
        y: 40.2,
        fields: {VARIABLE: {name: 'VARIABLE', value: 'speed', id: 'id1'}}
      }),
      noted: block('noted', 'data_variable', {
        topLevel: true,
        comment: 'c',
        fields: {VARIABLE: {name: 'VARIABLE', value: 'a', id: 'b'}}
      }),
      lost: block('lost', 'math_number', {topLevel: true, fields: {NUM: {name: 'NUM', value: 1}}}),
      pen: block('pen', 'pen_clear', {inputs: {A: {name: 'A', block: null, shadow: null}}})
    });
    // The input has a reporter and a different shadow beneath it, so both are written, the
    // reporter first. Infinity becomes text because JSON has no number for it, 12.6 is rounded to
    // 13, and the missing y becomes 0.
    expect(entries.move).toMatchObject({inputs: {STEPS: [3, [12, 'speed', 'id1'], [4, 'Infinity']]}, x: 13, y: 0});
    // A loose variable reporter also fits into an array, with its rounded place at the end: 40.2
    // gives 40.
    expect(entries.loose).toEqual([12, 'speed', 'id1', 13, 40]);
    // The array form has no room for a comment id, so a reporter with a comment stays a full
    // block.
    expect(entries.noted).toMatchObject({opcode: 'data_variable', comment: 'c', fields: {VARIABLE: ['a', 'b']}});
    expect(entries.pen).toMatchObject({inputs: {A: [1, null]}});
    // v and n now live inside the input of move, and the loose number is not written at all.
    expect(Object.keys(entries)).toEqual(['move', 'loose', 'noted', 'pen']);
    expect(extensions).toEqual(['pen']);

    // The arrays inside move carry no block ids, so the reporter and the shadow can be found only
    // through the input that names them.
    const back = deserializeBlocks(structuredClone(entries));
    const {block: reporter, shadow} = back.move.inputs.STEPS;
    expect([back[reporter!], back[shadow!]]).toMatchObject([
      {opcode: 'data_variable', parent: 'move', shadow: false},
      {opcode: 'math_number', shadow: true, fields: {NUM: {value: 'Infinity'}}}
    ]);
    // A loose array gets its id back from the key it stands under.
    expect(back.loose).toMatchObject({
      id: 'loose',
      topLevel: true,
      x: 13,
      y: 40,
      fields: {VARIABLE: {id: 'id1', variableType: ''}}
    });
  });

  it('survive unknown primitives, and old patch blocks move to their new extension', () => {
    // Three kinds of odd input: a primitive with an unknown number, inputs and fields that are not
    // arrays, and an old opcode that has to be translated.
    const blocks = deserializeBlocks({
      a: {opcode: 'x', inputs: {I: [1, [99, 'x']], J: 'dropped'}, fields: {F: 'dropped'}},
      b: {opcode: 'pelmorautils_patchcommand2', inputs: {A: [1, [10, 'code']], B: [1, [10, 'arg']]}, fields: {}},
      c: {opcode: 'operator_not', parent: 'a', inputs: {}, fields: {}}
    });
    // The unknown primitive leaves an empty input behind, while J, which is no array, vanishes
    // together with its name.
    expect(blocks.a).toMatchObject({inputs: {I: {block: null, shadow: null}}, fields: {}});
    expect(Object.keys(blocks.a.inputs)).toEqual(['I']);
    // The inputs A and B are renamed by position to ARG1 and ARG2, and their number goes into the
    // mutation as text.
    expect(blocks.b).toMatchObject({
      opcode: 'patching_jscommand',
      mutation: {itemcount: '2'},
      inputs: {ARG1: {name: 'ARG1'}, ARG2: {name: 'ARG2'}}
    });
    expect(blocks.c.booleanToggle).toBe(true);
  });

  // The id is what stands before the underscore, with the dot turned into a hyphen. Without an
  // underscore, with nothing before it, or with a built-in category there is no extension.
  it.each([
    ['pen_clear', 'pen'],
    ['motion_movesteps', undefined],
    ['nothing', undefined],
    ['a.b_c', 'a-b'],
    ['_x', undefined]
  ])('%s belongs to the extension %s', (opcode, id) => expect(getExtensionIdForOpcode(opcode)).toBe(id));
});

describe('operators with many operands', () => {
  // This is ((1 + 2) + 3) + 4, with outer as the last addition. The 7 is a shadow hidden under
  // middle, which a merge could easily lose.
  const chain = project([
    stage({
      blocks: {
        outer: add([3, 'middle', [4, 7]], [1, [4, 4]], {topLevel: true, x: 5, y: 6}),
        middle: add([2, 'inner'], [1, [4, 3]], {parent: 'outer'}),
        inner: add([1, [4, 1]], [1, [4, 2]], {parent: 'middle'})
      }
    })
  ]);

  it('are chains of pairs in files and one block in memory', async () => {
    const runtime = await open(chain);
    const {outer, middle} = runtime.targets[0].blocks._blocks;
    // Each merge adds the operands of the head less the place it filled: 2 + 2 - 1 = 3 with
    // middle, then 3 + 2 - 1 = 4 with inner. The merged heads are deleted, hence undefined for
    // middle.
    expect([outer.mutation?.itemcount, Object.keys(outer.inputs), middle]).toEqual([
      '4',
      ['NUM1', 'NUM2', 'NUM3', 'NUM4'],
      undefined
    ]);
    // One entry for each merged head, outermost first: the shadow 7 lay under middle, and nothing
    // lay under inner.
    expect(outer.obscuredHeadShadows).toEqual([expect.any(String), null]);
    const {blocks} = save(runtime).targets[0];
    // The split gives the hidden shadow back to the outermost pair, so NUM1 again names a block
    // with the 7 beneath it.
    expect(blocks.outer).toMatchObject({
      x: 5,
      y: 6,
      inputs: {NUM1: [3, expect.any(String), [4, 7]], NUM2: [1, [4, 4]]}
    });
    expect(blocks.outer).not.toHaveProperty('mutation');
    // The inner pairs get new ids made from that of outer, so the test follows NUM1 down two
    // levels to reach 1 + 2.
    expect(blocks[blocks[blocks.outer.inputs.NUM1[1]].inputs.NUM1[1]].inputs).toEqual({
      NUM1: [1, [4, 1]],
      NUM2: [1, [4, 2]]
    });
  });

  it('stay apart when the runtime wants it, and where a comment stands', async () => {
    const apart = await open(chain, Object.assign(new TestRuntime(), {extendableOperators: false}));
    expect(apart.targets[0].blocks._blocks.inner).toBeDefined();
    // chain is shared with the other tests, so the comment goes onto a copy.
    const noted = structuredClone(chain);
    noted.targets[0].blocks.inner.comment = 'c';
    noted.targets[0].comments.c = {
      blockId: 'inner',
      x: 1,
      y: 2,
      width: 100,
      height: 100,
      minimized: false,
      text: 'why'
    };
    const runtime = await open(noted);
    // A head with a comment is not merged, so outer takes in middle only: 2 + 2 - 1 = 3. Otherwise
    // the block that the comment hangs on would be gone.
    expect(runtime.targets[0].blocks._blocks.outer.mutation?.itemcount).toBe('3');
    expect(runtime.targets[0].comments.c.blockId).toBe('inner');
  });

  it('never take more than 20 operands, and lose none', async () => {
    // b0 holds 0 and 1, and each of the 29 blocks above it adds one number, which makes 31
    // operands from 0 to 30.
    const blocks: any = {b0: add([1, [4, 0]], [1, [4, 1]], {parent: 'b1'})};
    for (let i = 1; i < 30; i++)
      blocks[`b${i}`] = add([2, `b${i - 1}`], [1, [4, i + 1]], {
        parent: i < 29 ? `b${i + 1}` : null,
        topLevel: i === 29
      });
    const runtime = await open(project([stage({blocks})]));
    // b29 merges 18 heads, b28 to b11, and has 2 + 18 = 20 operands. One more would make 21, so
    // b10 starts a chain of its own with 12.
    expect(runtime.targets[0].blocks._blocks.b29.mutation?.itemcount).toBe('20');
    // The 20 operands of b29 include the place that holds b10, so 19 + 12 = 31 numbers must still
    // be in the file.
    expect(JSON.stringify(save(runtime)).match(/\[4,\d+\]/g)).toHaveLength(31);
  });
});

describe('projects', () => {
  it('open when others left things out or used them twice', async () => {
    const say = {opcode: 'looks_say', inputs: {MESSAGE: [1, 'menu']}};
    const menu = {opcode: 'own_menu', fields: {M: ['a']}, shadow: true, parent: 'one'};
    // Both blocks name the same menu, next and topLevel are partly left out, and only two says who
    // its parent is.
    const given = {one: {...say, next: 'two'}, two: {...say, parent: 'one'}, menu};
    const runtime = await open(project([stage({blocks: given})]));
    const {blocks} = save(runtime).targets[0];
    // A block without a parent counts as the top of a script when the file does not say so.
    expect([blocks.one.topLevel, blocks.two.topLevel]).toEqual([true, false]);
    // A shadow can have one parent only, so the second user gets a copy under another id, and the
    // first keeps the original.
    expect(blocks[blocks.two.inputs.MESSAGE[1]]).toMatchObject({...menu, parent: 'two'});
    expect(blocks.menu.parent).toBe('one');
  });

  it('have the inputs of custom blocks in their definitions, where programs leave them out', async () => {
    // The text holds \%s, which is an escaped placeholder and takes no argument. That leaves %s
    // and %b, matching the two names, although there are three ids.
    const mutation = {proccode: 'jump %s \\%s %b', argumentids: '["a","b","c"]', argumentnames: '["high","ok"]'};
    // The ids are cut off in the middle of the JSON and the names are missing. Opening must get
    // over this and leave the prototype without inputs.
    const damaged = {...mutation, argumentids: '["a"', argumentnames: undefined};
    const given = {
      whole: {opcode: 'procedures_prototype', inputs: {}, mutation},
      damaged: {opcode: 'procedures_prototype', inputs: {}, mutation: damaged}
    };
    const {blocks} = save(await open(project([stage({blocks: given})]))).targets[0];
    const inputs = Object.values(blocks.whole.inputs).map(([, id]: any) => blocks[id]);
    expect(inputs).toMatchObject([
      {opcode: 'argument_reporter_string_number', fields: {VALUE: ['high']}, shadow: true, parent: 'whole'},
      {opcode: 'argument_reporter_boolean', fields: {VALUE: ['ok']}}
    ]);
    expect(blocks.damaged.inputs).toEqual({});
  });

  it('lay scripts without a place below each other', async () => {
    const block = (more: object): object => ({opcode: 'motion_ifonedgebounce', inputs: {}, topLevel: true, ...more});
    // The loop holds another block, so the room it needs depends on its contents as well as on its
    // own shape.
    const loop = block({opcode: 'control_forever', inputs: {SUBSTACK: [2, 'inner']}});
    const given = {
      loop,
      inner: block({topLevel: false, parent: 'loop'}),
      after: block({}),
      placed: block({x: 1, y: 2})
    };
    const {blocks} = save(await open(project([stage({blocks: given})]))).targets[0];
    expect(blocks.placed).toMatchObject({x: 1, y: 2});
    // Both scripts came without a place. The distance has to exceed 120 so that the next script
    // does not start inside the loop.
    expect(blocks.after.y - blocks.loop.y).toBeGreaterThan(120);
  });

  it('keep pi and the line feed as stage variables for other programs', async () => {
    const reporter = {
      opcode: 'looks_say',
      inputs: {MESSAGE: [3, [12, 'ovelt.pi', 'ovelt.pi'], [10, '']]},
      topLevel: true,
      x: 0,
      y: 0
    };
    const runtime = await open(
      project([stage({variables: {'ovelt.pi': ['ovelt.pi', 3.14]}}), target({blocks: {say: reporter}})])
    );
    // The variable only stands in for a block, so it does not show up among the stage's variables
    // after reading.
    expect(runtime.targets[0].variables).toEqual({});
    const {blocks} = runtime.targets[1];
    // The reader recognises the reporter by the name in its VARIABLE field, then swaps the opcode
    // and empties the fields.
    expect(blocks.getBlock(blocks.getBlock('say')!.inputs.MESSAGE.block)).toMatchObject({
      opcode: 'operator_pi',
      fields: {}
    });
    const saved = save(runtime);
    // The value is written anew from Math.PI, so the 3.14 of the file does not come back.
    expect(saved.targets[0].variables).toEqual({'ovelt.pi': ['ovelt.pi', Math.PI]});
    expect(saved.targets[1].blocks.say.inputs.MESSAGE[1]).toEqual([12, 'ovelt.pi', 'ovelt.pi']);
    // Saved alone, a sprite has no stage beside it and carries the variable itself. The path is an
    // array because the dot in the name would otherwise be read as nesting.
    expect(save(runtime, runtime.targets[1].id).variables).toHaveProperty(['ovelt.pi']);
  });

  it('build in the drawing order and come back in that of the file', async () => {
    // A stands before B in the file but is drawn in front of it, so sorting by layer would swap
    // the two.
    const runtime = await open(
      project([stage({layerOrder: 0}), target({name: 'A', layerOrder: 2}), target({name: 'B', layerOrder: 1})])
    );
    expect(runtime.targets.map(({sprite, layerOrder}) => [sprite.name, layerOrder])).toEqual([
      ['Stage', 0],
      ['A', 2],
      ['B', 1]
    ]);
  });

  it('write what JSON has no word for as text', async () => {
    const runtime = await open(project([stage({variables: {v: ['v', 0]}, lists: {l: ['l', []]}}), target({})]));
    const refusing = {
      toJSON() {
        throw new Error('no');
      }
    };
    // JSON.stringify alone would turn NaN into null and throw on the bigint and on the failing
    // toJSON.
    const list: unknown[] = [NaN, undefined, {deep: -Infinity}, {toJSON: () => 5n}, refusing];
    // The list now contains itself. The comparison below leaves this entry out, and the point is
    // that saving comes to an end.
    list.push(list);
    runtime.targets[0].variables.v.value = Infinity;
    runtime.targets[0].variables.l.value = list;
    runtime.targets[1].x = NaN;
    const {targets} = save(runtime);
    // Values in variables and lists become text, whereas a coordinate must stay a number, so NaN
    // turns into 0 there.
    expect([targets[0].variables.v[1], targets[0].lists.l[1].slice(0, 5), targets[1].x]).toEqual([
      'Infinity',
      ['NaN', null, {deep: '-Infinity'}, '5', '[object Object]'],
      0
    ]);
  });

  it('have an end when a variable holds objects that know each other', async () => {
    const runtime = await open(project([stage({variables: {v: ['v', 0]}, lists: {l: ['l', []]}}), target({})]));
    const tiles: Array<{name: number; others: object[]}> = Array.from({length: 20}, (_, name) => ({name, others: []}));
    // Each tile knows the 19 others. Even paths that visit no tile twice number 19 · 18 · 17 and
    // so on, so following them all would practically not finish.
    for (const tile of tiles) tile.others = tiles.filter(other => other !== tile);
    runtime.targets[0].variables.v.value = tiles[0];
    runtime.targets[0].variables.l.value = tiles;
    const {variables, lists} = save(runtime).targets[0];
    // The first neighbour of tile 0 is tile 1, and the first neighbour of that is tile 0 again,
    // which is written as text. The last list entry must still be written properly.
    expect([variables.v[1].others[0].others[0], lists.l[1][19].name]).toEqual(['[object Object]', 19]);
  });

  it('split long comments, and free those whose block is gone', async () => {
    const comment = {x: null, y: null, width: 100, height: 100, minimized: false};
    const runtime = await open(
      project([
        stage({
          comments: {
            long: {...comment, blockId: null, text: 'x'.repeat(8000), extraText: 'yz'},
            lost: {...comment, blockId: 'gone', text: ''},
            odd: {...comment, blockId: '__proto__', text: ''}
          }
        })
      ])
    );
    // The text and its continuation are joined in memory, 8000 + 2 characters, and cut at 8000
    // again when saved.
    expect(runtime.targets[0].comments.long.text).toHaveLength(8002);
    const {comments} = save(runtime).targets[0];
    expect([comments.long.text.length, comments.long.extraText]).toEqual([8000, 'yz']);
    // A comment without a block needs a place of its own, so null becomes 0. Only an attached
    // comment may keep null.
    expect(comments.lost).toMatchObject({blockId: null, x: 0, y: 0});
    expect(comments.odd).toEqual(comments.lost);
    // Had the comment been noted on Object.prototype, every object would now have this property.
    expect('comment' in {}).toBe(false);
  });

  it('mend ids, directions and costume numbers, and move unsafe ids to free ones', async () => {
    const say = {opcode: 'looks_say', inputs: {MESSAGE: [3, [12, 'v', 'a<b'], [10, '']]}, topLevel: true};
    // The < in the id is replaced by lt, which gives altb. That id is taken by the other variable,
    // so the result is altb2.
    const runtime = await open(
      project([
        stage({variables: {'a<b': ['v', 1], altb: ['other', 2]}, blocks: {say}}),
        target({direction: 190, currentCostume: 5, costumes: [costume, {...costume}]})
      ])
    );
    const {variables, blocks} = runtime.targets[0];
    expect(Object.fromEntries(Object.entries(variables).map(([id, {name}]) => [id, name]))).toEqual({
      altb2: 'v',
      altb: 'other'
    });
    // The reporter must follow its variable to the new id, or it would point at nothing.
    expect(blocks.getBlock(blocks.getBlock('say')!.inputs.MESSAGE.block)!.fields.VARIABLE.id).toBe('altb2');
    // 190 - 360 = -170, and of two costumes the highest number is 1.
    expect(runtime.targets[1]).toMatchObject({direction: -170, currentCostume: 1});
    // Entries that are equal in everything must not appear twice in a list, so the second one is
    // renamed on saving.
    expect(save(runtime).targets[1].costumes.map((entry: any) => entry.name)).toEqual(['c', 'c2']);
  });

  it('have cloud variables on the stage only, as many as the runtime takes', async () => {
    const runtime = Object.assign(new TestRuntime(), {cloudOptions: {limit: 1}});
    await open(
      project([stage({variables: {a: ['a', 0, true], b: ['b', 0, true]}}), target({variables: {c: ['c', 0, true]}})]),
      runtime
    );
    // a uses up the limit of one and b becomes an ordinary variable. c would not be a cloud
    // variable under any limit, as it belongs to a sprite.
    expect(runtime.targets.flatMap(({variables}) => Object.values(variables).map(({isCloud}) => isCloud))).toEqual([
      true,
      false,
      false
    ]);
  });

  it('place monitors relative to the stage, and save those of extensions only while seen', async () => {
    const monitor = {
      id: 'm',
      mode: 'default',
      opcode: 'data_variable',
      params: {VARIABLE: 'v'},
      spriteName: null,
      value: 5,
      width: 0,
      height: 0,
      x: -80,
      y: -60,
      visible: false,
      sliderMin: 0,
      sliderMax: 100,
      isDiscrete: true
    };
    // Places in files refer to a stage of 480 by 360. This one is 160 wider and 120 higher, so
    // half of each, 80 and 60, is added on reading and taken off on saving.
    const runtime = Object.assign(new TestRuntime(), {stageWidth: 640, stageHeight: 480});
    await open(
      project([stage({variables: {m: ['v', 5]}})], {
        monitors: [
          monitor,
          {...monitor, id: 'e', opcode: 'music_getTempo', visible: true},
          {...monitor, id: 'h', opcode: 'pen_size'},
          {...monitor, id: 'x', x: -100}
        ]
      }),
      runtime
    );
    // -80 + 80 and -60 + 60 give 0. For x the sum is -100 + 80 = -20, which is moved to the edge
    // at 0.
    expect(
      runtime
        .getMonitorState()
        .values()
        .map(({id, x, y}) => [id, x, y])
    ).toEqual([
      ['m', 0, 0],
      ['e', 0, 0],
      ['h', 0, 0],
      ['x', 0, 0]
    ]);
    expect(runtime.monitorBlocks.getBlock('m')).toMatchObject({
      isMonitored: false,
      fields: {VARIABLE: {id: 'm', variableType: ''}}
    });
    const saved = save(runtime);
    // h is hidden and belongs to an extension, so it is left out, while m is hidden too but built
    // in and stays. x is saved from its corrected place, hence -80 and not -100.
    expect(saved.monitors.map((entry: any) => [entry.id, entry.x, entry.y, entry.value])).toEqual([
      ['m', -80, -60, 0],
      ['e', -80, -60, 0],
      ['x', -80, -60, 0]
    ]);
    // pen was used by the dropped monitor alone, so the file does not ask for it.
    expect(saved.extensions).toEqual(['music']);
  });

  it('write the same monitors whenever they are opened, under the names that variables have', async () => {
    const monitor = {mode: 'default', params: {}, visible: true};
    const json = project([stage({variables: {m: ['new name', 5]}}), target({})], {
      monitors: [
        {...monitor, id: 'm', opcode: 'data_variable', params: {VARIABLE: 'old name'}},
        {...monitor, id: 'x', opcode: 'motion_xposition', spriteName: 'Cat'}
      ]
    });
    const {monitors} = save(await open(json));
    expect(monitors).toMatchObject([{id: 'm', params: {VARIABLE: 'new name'}}, {spriteName: 'Cat'}]);
    // The same JSON is opened a second time. Anything made up freshly on opening that got into a
    // monitor would make the two results differ.
    expect(save(await open(json)).monitors).toEqual(monitors);
  });

  it('leave the messages of a lone sprite to the project that takes it in', async () => {
    // The last argument marks a lone sprite. In a whole project the broadcast would become a
    // variable, but here there is no stage to own it.
    const {targets} = await deserialize(target({broadcasts: {b: 'go'}}), new TestRuntime().asInterface(), null, true);
    expect(targets[0].variables).toEqual({});
  });

  it('list extensions in their loading order, with addresses and storage of the used ones', async () => {
    const blocks = Object.fromEntries(['one_a', 'two_b'].map(opcode => [opcode, {opcode, topLevel: true}]));
    const runtime = await open(
      project([stage({blocks, extensionStorage: {one: 1, three: 3}})], {extensionStorage: {two: {x: 1}, four: 4}})
    );
    // two is loaded and used and comes first, one is used but not loaded and follows, and five is
    // loaded without any block using it, so it is not listed.
    runtime.extensionManager = {
      _loadedExtensions: new Map([
        ['two', 0],
        ['five', 0]
      ]),
      getExtensionURLs: () => ({one: 'https://x.invalid/1.js'})
    };
    expect(save(runtime)).toMatchObject({
      extensions: ['two', 'one'],
      extensionURLs: {one: 'https://x.invalid/1.js'},
      extensionStorage: {two: {x: 1}},
      targets: [{extensionStorage: {one: 1}}]
    });
  });

  it("name an extension's address again when the user refused it", async () => {
    const urls = {extensionURLs: {own: 'https://x.invalid/own.js'}};
    const runtime = await open(project([stage({blocks: {a: {opcode: 'own_block', topLevel: true}}})], urls));
    // After a refusal the manager knows neither the extension nor its address, so the address can
    // come only from what was read with the project.
    runtime.extensionManager = {_loadedExtensions: new Map(), getExtensionURLs: () => ({})};
    expect(save(runtime)).toMatchObject({
      extensions: ['own'],
      ...urls,
      targets: [{blocks: {a: {opcode: 'own_block'}}}]
    });
  });

  it("ask about another program's projects, and wait for every answer", async () => {
    const runtime = new TestRuntime();
    const answers: Array<() => void> = [];
    // The second argument lets opening go on. It is kept here instead of being called, which holds
    // the project back until the test decides.
    runtime.on('PLATFORM_MISMATCH', (_platform, goOn) => answers.push(goOn));
    const json = project([stage()], {meta: {semver: '3.0.0', platform: {name: 'Other', url: ''}}});
    let isOpen = false;
    const opening = open(json, runtime).then(() => {
      isOpen = true;
    });
    // Opening has asynchronous steps before it asks, so the test waits for the question and only
    // then checks that nothing is open yet.
    await expect.poll(() => answers).toHaveLength(1);
    expect(isOpen).toBe(false);
    answers[0]();
    await opening;
  });

  it('keep every block under its id when asked, and take them back as they are', async () => {
    // Merging is switched off, because it would remove inner and with it one of the ids to be
    // compared.
    const runtime = await open(
      project([
        stage({
          blocks: {
            outer: add([2, 'inner'], [1, [4, 3]], {topLevel: true}),
            inner: add([1, [4, 1]], [1, [4, 2]], {parent: 'outer'})
          }
        })
      ]),
      Object.assign(new TestRuntime(), {extendableOperators: false})
    );
    // In the short form the number shadows would lose their ids inside the inputs. As whole blocks
    // they are entries of their own, so both operators and the three numbers keep theirs.
    const saved = save(runtime, null, {wholeBlocks: true});
    const ids = Object.keys(runtime.targets[0].blocks._blocks);
    expect(Object.keys(saved.targets[0].blocks)).toEqual(ids);
    expect(Object.keys((await open(saved)).targets[0].blocks._blocks)).toEqual(ids);
  });

  it('name a missing costume file again when they are saved', async () => {
    // The bytes are the bare project JSON with no costume file, so the costume can't be loaded.
    const runtime = await openArchive(new TextEncoder().encode(JSON.stringify(project([stage()]))));
    expect(runtime.targets[0].getCostumes()[0].assetId).not.toBe(ASSET);
    expect((await saveArchive(runtime)).project.targets[0].costumes[0]).toEqual(costume);
  });
});

it('moves standalone blocks with their frames and the addresses of their extensions', () => {
  const runtime = Object.assign(new TestRuntime(), {
    extensionManager: {getExtensionURLs: () => ({x: 'https://x.invalid'})}
  }).asInterface();
  const blocks = [{id: 'a', opcode: 'x_y'}] as BlockRecord[];
  const frames = [{id: 'f'}] as any[];
  // Blocks that need neither frames nor an extension address are stored as a plain array.
  expect(serializeStandaloneBlocks([{...blocks[0], opcode: 'motion_x'}], runtime)).toEqual([
    {id: 'a', opcode: 'motion_x'}
  ]);
  // The opcode x_y belongs to the extension x, so its address travels along. Reading fills in the
  // missing comments as an empty list.
  const stored = serializeStandaloneBlocks({blocks, frames}, runtime);
  expect(deserializeStandaloneBlocks(stored)).toEqual({
    blocks,
    frames,
    comments: [],
    extensionURLs: new Map([['x', 'https://x.invalid']])
  });
});

it('makes ids that tell the time', () => {
  // Each id may ask for the time just once, or the second id would not get the second value.
  vi.spyOn(Date, 'now')
    .mockReturnValueOnce(0)
    .mockReturnValueOnce(62 * 62 + 61);
  expect(generateOveltUUID()).toMatch(/^OVELT-0-[0-9A-Za-z]{14}$/);
  // 62 · 62 + 61 is 1, 0, 61 in base 62. With the digits in the order 0-9, A-Z, a-z the last one
  // is z, which gives 10z.
  expect(generateOveltUUID()).toMatch(/^OVELT-10z-/);
});
