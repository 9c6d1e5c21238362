/*
 * Sends whole source trees, held in memory, through `packPlinkenTree` and checks the finished
 * project, the problems and the asset list. `pack` gives the full result and `packTargets` just
 * the targets, in which the stage comes first. Many expectations spell out ids, positions and
 * order, so a change to how blocks are numbered or laid out shows up here. The tests share nothing
 * but the silenced logger.
 */
import {beforeAll, describe, expect, it, vi} from 'vitest';
import {MemoryFiles} from '../memory-files';
import {packPlinkenTree, type PackResult} from './packer';
import {packLog} from './problems';

type Files = Record<string, string>;

/**
 * Paths are put below the root as they stand, so '../secret' becomes '/p/../secret', a file beside
 * the tree.
 */
function pack(files: Files, prune = false): Promise<PackResult> {
  const tree = Object.fromEntries(Object.entries(files).map(([path, text]) => [`/p/${path}`, text]));
  return packPlinkenTree({buildDir: '/p', fs: new MemoryFiles(tree), prune});
}

/** The targets as a user sees them. */
async function packTargets(files: Files, prune = false) {
  return (await pack(files, prune)).manifest.targets;
}
/**
 * Pairs of id and block, in the order in which the blocks were added. A block that is stored as an
 * array has no `topLevel` and drops out.
 */
const tops = (blocks: Record<string, any>) => Object.entries(blocks).filter(([, block]) => block.topLevel);

// Many trees here are faulty on purpose and would fill the output with warnings. Other log levels
// still come through.
beforeAll(() => {
  for (const level of ['warn', 'info'] as const) vi.spyOn(packLog, level).mockImplementation(() => {});
});

describe('Targets', () => {
  it('are made of the folders, with a stage in front', async () => {
    const {manifest, hasManifest, totalScripts} = await pack({'Sprite1/main.plinken': 'show'});
    // The one file is counted, not the two targets: the stage has no source here and is added
    // because there is no manifest.
    expect([hasManifest, totalScripts]).toEqual([false, 1]);
    expect(manifest.targets).toMatchObject([
      {isStage: true, name: 'Stage', layerOrder: 0, costumes: [{name: 'backdrop1'}]},
      {isStage: false, name: 'Sprite1', layerOrder: 1, costumes: [{name: 'costume1'}]}
    ]);
  });

  it('take the names that they declare all at once, and never one twice', async () => {
    const targets = await packTargets({
      'Stage/main.plinken': '',
      'A/main.plinken': 'sprite "B" size 50;',
      'B/main.plinken': 'sprite "A";',
      'C/main.plinken': 'sprite "Stage";',
      'D/main.plinken': 'sprite "A";',
      'E/main.plinken': 'sprite "D";'
    });
    // A and B swap names. C may be called 'Stage' because only names of sprites count as taken. D
    // wants 'A', which B has by then, so it has to wait; E then gets 'D', and D, falling back on
    // its folder's name, ends as 'D_2'.
    expect(targets.map(({name}) => name)).toEqual(['Stage', 'B', 'A', 'Stage', 'D_2', 'D']);
    // Shows that the name moved and not the content: the size was declared in folder A, which is
    // now called 'B'.
    expect(targets[1].size).toBe(50);
  });

  it('stand in the order that the tree remembers', async () => {
    const targets = await packTargets({
      'A/main.plinken': '',
      'B/main.plinken': '',
      'C/main.plinken': '',
      '.project/rest.json': '{"sprites":["C","A"]}'
    });
    // B is missing from the remembered list and therefore comes after those that are in it.
    expect(targets.map(({name}) => name)).toEqual(['Stage', 'C', 'A', 'B']);
  });

  it('keep what a manifest says, and lose what no import list mentions', async () => {
    const manifest = JSON.stringify({
      targets: [
        {
          isStage: true,
          name: 'Stage',
          variables: {v: ['score', 5]},
          lists: {},
          broadcasts: {},
          costumes: [],
          sounds: []
        },
        {isStage: false, name: 'My Cat', x: 7, costumes: [], sounds: []},
        {isStage: false, name: 'Dog', costumes: [], sounds: []}
      ],
      monitors: [],
      meta: {agent: 'me'}
    });
    const files = {'manifest.json': manifest, 'My_Cat/main.plinken': 'sprite "Tiger";\nsay score'};
    const all = await pack(files);
    // The declared name 'Tiger' has no effect, since names from a manifest win. Dog has no folder
    // but stays, because without an index nothing is dropped.
    expect(all.manifest.targets.map(({name}) => name)).toEqual(['Stage', 'My Cat', 'Dog']);
    // The reference uses the manifest's id 'v'; a new variable would have got an id made from its
    // name.
    expect(all.manifest.targets[1]).toMatchObject({
      x: 7,
      blocks: {'~1': {inputs: {MESSAGE: [3, [12, 'score', 'v'], [10, 'Hello!']]}}}
    });
    expect(all.manifest.meta.agent).toBe('me');
    // With an index, sprites without a listed file are dropped. The stage is exempt, though no
    // file of it is listed either.
    const listed = await packTargets({...files, 'index.plinken': 'import "My_Cat/main.plinken";'});
    expect(listed.map(({name}) => name)).toEqual(['Stage', 'My Cat']);
    // Here an undeclared name gets no variable, unlike in the trees without a manifest further
    // down. Its id stays null, and the whole build fails instead of adding a problem.
    await expect(pack({...files, 'My_Cat/main.plinken': 'say unknown'})).rejects.toThrow(
      'block "~1" (looks_say), input "MESSAGE": type 12 tuple id must be a string, got null: '
    );
  });
});

describe('Names', () => {
  it('that nobody declared become variables, lists and messages where they belong', async () => {
    const [stage, cat, dog] = await packTargets({
      'Stage/main.plinken': 'var shared = 3',
      'Cat/main.plinken':
        'when flag { local i = 1; say score ?? "x"; say shared; append(items, i); broadcast go }\nsay i',
      'Dog/main.plinken': 'score = 1'
    });
    expect(stage.broadcasts).toEqual({go: 'go'});
    // The `i` inside the hat is a local with a name of its own, so the `say i` outside does not
    // reach it and makes a second variable. `shared` is missing here because it was found on the
    // stage.
    expect(cat.variables).toEqual({score: ['score', 0], i: ['i', 0], _local_f_i: ['!local_f_i', 0]});
    expect(cat.lists).toEqual({items: ['items', []]});
    // Ids are unique across the project, not per sprite: Cat's variable has taken 'score', so
    // Dog's gets 'score_2' while its name stays 'score'.
    expect(dog.variables).toEqual({score_2: ['score', 0]});
  });

  it('of cloud variables need no sign', async () => {
    const [stage, cat] = await packTargets({'Cat/main.plinken': 'cloud score = 0\nscore = 1'});
    // The variable lands on the stage although Cat declares it. In the id, the cloud sign and the
    // space each turn into an underscore; the plain `score` in the next statement still finds it.
    expect(stage.variables).toEqual({__score: ['☁ score', 0, true]});
    expect(cat.blocks['~1']).toMatchObject({fields: {VARIABLE: ['☁ score', '__score']}});
  });

  it('of messages may be any literal', async () => {
    const [stage, cat] = await packTargets({
      'Cat/main.plinken': 'broadcast -5\nbroadcast ""\nbroadcast x ?? "go"\nbroadcast null'
    });
    expect(Object.values(stage.broadcasts)).toEqual(['-5', '', 'go']);
    const inputs = Object.values(cat.blocks).map((block: any) => block.inputs.BROADCAST_INPUT);
    // An id must start with a letter or an underscore, so '-5' becomes '_-5'. A variable with a
    // fallback keeps both, and the fallback 'go' is registered as a message too. `null` leaves the
    // input out and registers nothing.
    expect(inputs).toEqual([
      [1, [11, '-5', '_-5']],
      [1, [11, '', '_']],
      [3, [12, 'x', 'x'], [11, 'go', 'go']],
      undefined
    ]);
  });

  it('before a method say what is called', async () => {
    const {manifest, problems} = await pack({
      'Cat/main.plinken':
        'import "plinken/json"\nvar items = []\nvar s = "abc"\n' +
        'items.add(5)\nsay s.letter(2)\nsay json.has("a", "{}")\next.go(1)\nitems.sort()\ns.trim()\njson.nope()'
    });
    const {blocks} = manifest.targets[1];
    const opcodes = Object.values(blocks).map((block: any) => block.opcode);
    // Cut at twelve because the body of the package's procedure follows. The calls with unknown
    // methods still become blocks, with an opcode joined from both words, such as 'items_sort'.
    expect(opcodes.slice(0, 12)).toEqual([
      'data_addtolist',
      'looks_say',
      'operator_letter_of',
      'looks_say',
      'procedures_call',
      'ext_go',
      'items_sort',
      's_trim',
      'json_nope',
      'procedures_definition',
      'procedures_prototype',
      'argument_reporter_string_number'
    ]);
    expect(problems.map(({line, message}) => `${line}: ${message}`)).toEqual([
      "8: list 'items' has no method '.sort(...)'",
      "9: 's' is a variable with no method '.trim(...)'",
      "10: package 'json' has no function '.nope(...)'"
    ]);
  });
});

describe('Scripts', () => {
  it('stand where they say, or in rows of five', async () => {
    const text = Array.from({length: 6}, (_, i) => `script${i === 1 ? ' at 7,8' : ''} { show }`).join('\n');
    const [, {blocks}] = await packTargets({'Cat/main.plinken': text});
    // Columns are 500 apart and rows 700. The second script stands at 7,8 but still uses up its
    // turn, so 500,0 stays empty and the sixth script opens the next row.
    expect(tops(blocks).map(([, {x, y}]) => [x, y])).toEqual([
      [0, 0],
      [7, 8],
      [1000, 0],
      [1500, 0],
      [2000, 0],
      [0, 700]
    ]);
  });

  it('cover none that others have put somewhere', async () => {
    // The second one of three was deleted, and a new one typed.
    const text = ['at 0,0 { show }', 'at 1000,0 { hide }', '{ stop all }', '{ next }'].map(each => `script ${each}`);
    const [, {blocks}] = await packTargets({'Cat/main.plinken': text.join('\n')});
    // By its turn the third script would stand at 1000,0, where the second was put, so it moves on
    // to 1500,0 and pushes the fourth to 2000,0.
    expect(tops(blocks).map(([, {x, y}]) => [x, y])).toEqual([
      [0, 0],
      [1000, 0],
      [1500, 0],
      [2000, 0]
    ]);
  });

  it('are not covered by comments that stand outside of them', async () => {
    const [, {comments}] = await packTargets({
      'Cat/main.plinken':
        '// first\nsprite "Cat";\n// second\nvar a = 1;\ncomment "there" at -450,300;\ncomment "at its place";\n' +
        'when flag at -200,0 { show }\n'
    });
    // The leftmost script is at -200 and a comment is 200 wide with a gap of 50, which gives x =
    // -450. The comment 'there' stands in that column from 300 and is 200 high, so the first goes
    // to 300 + 200 + 50 = 550 and the second to 800. 'at its place' lies outside the column and
    // does not count.
    expect(Object.values(comments).map(({text, x, y}) => [text, x, y])).toEqual([
      ['first', -450, 550],
      ['second', -450, 800],
      ['there', -450, 300],
      ['at its place', 0, 0]
    ]);
  });

  it('of further files remember their file, beside the comments of others', async () => {
    const [, {blocks, comments}] = await packTargets({
      'Cat/moves/walk.plinken': 'when flag { move 1 }\n// mine\nwhen clicked { show }'
    });
    const [[first], [second]] = tops(blocks);
    // The number at the end counts the blocks of the file: the first hat is 1, `move` is 2 and the
    // second hat is 3.
    expect([first, second]).toEqual([
      expect.stringMatching(/^plinken_h[0-9a-f]+_plinken__1$/),
      expect.stringMatching(/^plinken_h[0-9a-f]+_plinken__3$/)
    ]);
    // Only the top blocks get the long id, so whatever refers to them has to follow the change.
    expect((blocks['~2'] as any).parent).toBe(first);
    const texts = Object.values(comments).map(({blockId, text}) => [blockId, text]);
    // A block holds one comment. The second hat has 'mine' already, so it gets no mark of its
    // file.
    expect(texts).toEqual([
      [first, expect.stringMatching(/^\u2063plinken:file:/)],
      [second, 'mine']
    ]);
  });

  it('get the hat of their folder or header, if they are loose', async () => {
    const targets = await packTargets({
      'Cat/event_whenflagclicked/a.plinken': 'motion_goto(TO: "x")\nshow',
      'Cat/nohat/b.plinken': 'hide',
      'Cat/c.plinken': '/**\n * hatOpcode: event_whenthisspriteclicked\n * pos: 3,4\n */\nstamp'
    });
    // The file directly in the sprite's folder comes first, and its header position replaces 0,0.
    // The other two take the next places, 500 and 1000. Under 'nohat' the first block itself is on
    // top.
    expect(tops(targets[1].blocks).map(([, {opcode, x, y}]) => [opcode, x, y])).toEqual([
      ['event_whenthisspriteclicked', 3, 4],
      ['event_whenflagclicked', 500, 0],
      ['looks_hide', 1000, 0]
    ]);
  });

  it('call custom blocks of other sprites only as these understand them', async () => {
    const targets = await packTargets({
      'A/main.plinken': 'def @jump(high) "jump %s" {}',
      'B/main.plinken': 'def @jump(far) "jump %s" global {}',
      'C/main.plinken': '@jump(5)',
      'D/main.plinken': '@jump(6)\ndef @jump(own) "jump %s" {}'
    });
    const inputs = (target: (typeof targets)[0]) =>
      Object.values(target.blocks).flatMap((block: any) => (block.opcode === 'procedures_call' ? [block.inputs] : []));
    // The name of the argument shows which definition was used. C has none of its own and gets
    // B's, as A's is not global.
    expect(inputs(targets[3])).toEqual([{far: [1, [10, '5']]}]);
    // D's own definition wins over the global one, even though it comes after the call.
    expect(inputs(targets[4])).toEqual([{own: [1, [10, '6']]}]);
  });
});

it('Words that nobody knows are built, and are problems', async () => {
  const lines = [
    'def @jump(high) { show; }',
    'var items = []; var turns = 5;',
    'script { turns - 5; }',
    'when flag {',
    'mvoe 10;',
    'sya "Hello";',
    'trun -15;',
    'apend(items, 5);',
    'jump(5);',
    '@jmup(5);',
    'say @jump(1, 2);',
    'items.add(1, 2);',
    'faraway.hop(5); turns -= 5; @jump(1);',
    '}'
  ];
  const {problems, manifest} = await pack({'Cat/main.plinken': lines.join('\n')});
  expect(
    problems.map(({line, message}) => `${line}: ${message}`).sort((a, b) => parseInt(a, 10) - parseInt(b, 10))
  ).toEqual([
    "5: 'mvoe' is no block - did you mean 'move'?",
    "6: 'sya' is no block - did you mean 'say'?",
    "7: 'trun' is no block - did you mean 'turn'?",
    "8: 'apend' is no block - did you mean 'append'?",
    "9: 'jump' is no block - did you mean '@jump'?",
    "10: no sprite defines '@jmup' - did you mean '@jump'?",
    "11: too many arguments for '@jump': 2 instead of 1",
    "12: too many arguments for '.add(...)': 2 instead of 1"
  ]);
  // The misspelt word is kept as the opcode, so the block is not lost from the script.
  expect(Object.values(manifest.targets[1].blocks)).toContainEqual(expect.objectContaining({opcode: 'apend'}));
});

it('Packages give each sprite what it calls, and nothing else', async () => {
  const [, cat, dog] = await packTargets({
    'Cat/main.plinken': 'import "plinken/json"\nsay json.has("a", "{}")',
    'Dog/main.plinken': 'import "plinken/json"\ndef @plinken_json_has(a, b) {}\n@plinken_json_has(1, 2)'
  });
  // The first word of `proccode` is the name; the rest stands for the arguments.
  const defined = ({blocks}: typeof cat) =>
    Object.values(blocks).flatMap((block: any) =>
      block.opcode === 'procedures_prototype' ? [block.mutation.proccode.split(' ')[0]] : []
    );
  // `has` is the one function that Cat calls; the other three come along because it needs them,
  // directly or through each other.
  expect(defined(cat)).toEqual([
    'plinken_json_has',
    'plinken_json_get_keys',
    'plinken_json_return',
    'plinken_json_get_data'
  ]);
  expect(Object.values(cat.lists)).toEqual([['!json:stack', []]]);
  // Dog imports the package but defines a block of that name itself, so its own definition is the
  // only one and no helpers are added.
  expect(defined(dog)).toEqual(['plinken_json_has']);
});

it('Monitors belong to the sprite or the stage, whoever declares them', async () => {
  const {manifest, problems} = await pack({
    'Stage/main.plinken': 'var all = 0\nvar items = []',
    'Cat/main.plinken':
      'sprite "猫";\nvar own = 0\nwatch var "all" at 1,2 slider range 5, 10\nwatch var "own" hidden\nwatch list "items" size 100x50\n' +
      'watch var "own" large\nwatch var "none"'
  });
  // The list must match in length, which proves that the two watches of 'own' made one monitor.
  // The later one replaces the earlier entirely: `hidden` is gone and `visible` is true. A range
  // without a mode makes a slider. The sprite has its declared name, not that of its folder.
  expect(manifest.monitors).toMatchObject([
    {id: 'all', spriteName: null, mode: 'slider', x: 1, y: 2, sliderMin: 5, sliderMax: 10, isDiscrete: true},
    {id: 'own', spriteName: '猫', mode: 'large', visible: true, params: {VARIABLE: 'own'}},
    {id: 'items', spriteName: null, mode: 'list', width: 100, height: 50}
  ]);
  expect(problems).toMatchObject([
    {path: 'Cat/main.plinken', line: 7, message: 'watch var "none": no such variable, skipped'}
  ]);
});

it('Costumes and sounds come from their files', async () => {
  const {manifest, assetFiles, problems} = await pack({
    'Cat/main.plinken':
      'costume "a" file "assets/a.svg" center 1,2;\ncostume "b" file "assets\\\\b.SVG" current;\n' +
      'costume "lost" file "assets/lost.svg";\ncostume "out" file "../Dog/x.svg";\ncostume "?" file "assets/none";',
    'Cat/sounds.plinken': 'sound "pop" file "assets/pop.wav" rate 48000 samples 10;',
    'Cat/assets/a.svg': '<svg/>',
    'Cat/assets/b.SVG': '<svg/>',
    'Cat/assets/pop.wav': 'RIFF'
  });
  const [, cat] = manifest.targets;
  // The format is in small letters even for 'b.SVG', and a missing center counts as 0.
  expect(cat.costumes.map(({name, dataFormat, rotationCenterX}) => [name, dataFormat, rotationCenterX])).toEqual([
    ['a', 'svg', 1],
    ['b', 'svg', 0]
  ]);
  expect(cat.currentCostume).toBe(1);
  expect(cat.sounds).toMatchObject([{name: 'pop', rate: 48000, sampleCount: 10, format: ''}]);
  // Three files give two entries: both pictures have the same content and so the same name in the
  // project, and the path of the later one remains.
  expect(Object.values(assetFiles)).toEqual(['Cat/assets/b.SVG', 'Cat/assets/pop.wav']);
  // '../Dog/x.svg' would still be within the tree, but it leaves the sprite's own folder and is
  // refused for that.
  expect(problems.map(({line, message}) => [line, message])).toEqual([
    [3, 'costume "lost": file not found: Cat/assets/lost.svg, skipped'],
    [4, 'costume "out": invalid file path ../Dog/x.svg, skipped'],
    [5, 'costume "?": missing or extension-less file path, skipped']
  ]);
});

it('Extensions of the tree travel inside the project, files beside the tree do not', async () => {
  const {manifest} = await pack({
    'Stage/main.plinken':
      'use "a" from "extensions/a.js"; use "b" from "../../secret"; use "c" from "https://c.org/"; patching.x()',
    'extensions/a.js': 'run()',
    '../secret': 'secret'
  });
  // 'patching' has no `use` line; calling one of its blocks is enough to list it.
  expect(manifest.extensions).toEqual(['a', 'b', 'c', 'patching']);
  // Only the file within the tree is read and embedded. The path that leads out of it and the web
  // address stay as written, so the content of 'secret' does not get into the project.
  expect(manifest.extensionURLs).toEqual({
    a: `data:application/javascript;base64,${btoa('run()')}`,
    b: '../../secret',
    c: 'https://c.org/'
  });
});

it('What is wrong in the text is named by its place, and the rest is built', async () => {
  const {manifest, problems, parsedScripts} = await pack({
    'A/main.plinken': 'when flag {\n  show',
    'B/main.plinken': "hide\n  it's",
    'C/main.plinken': 'when flg {\n  show\n}\nstamp',
    'D/main.plinken': 'show',
    '.project/rest.json': '{'
  });
  // A and B cannot be parsed and give no blocks at all. C can: its unknown hat and the stray
  // bracket are dropped, while `show` and `stamp` remain, hence 2.
  expect(manifest.targets.map(({blocks}) => Object.keys(blocks).length)).toEqual([0, 0, 0, 2, 1]);
  expect(parsedScripts).toBe(2);
  // The first problem is about the rest file, which is read before the sources, and is checked
  // separately below.
  expect(problems.slice(1)).toMatchObject([
    {path: 'A/main.plinken', line: 1, column: 11, message: "unclosed '{'"},
    {path: 'B/main.plinken', line: 2, column: 5, message: 'unterminated string'},
    {path: 'C/main.plinken', line: 1, message: "'when flg' is not a known hat - did you mean 'when flag'?"},
    {path: 'C/main.plinken', line: 3, message: "unmatched '}' at the top level"}
  ]);
  expect(problems[0].path).toBe('.project/rest.json');
});

it('Trees may come from any editor and system, but must hold a project', async () => {
  const text = '\uFEFF/**\r\n * pos: 3,4\r\n */\r\nsay """a\r\nb"""\r\n// done\r\n';
  const [, {blocks}] = await packTargets({'Cat/main.plinken': text});
  // The x of 3 shows that the header was recognised behind the byte order mark, and the line break
  // inside the long string has lost its carriage return.
  expect(blocks['~1']).toMatchObject({x: 3, inputs: {MESSAGE: [1, [10, 'a\nb']]}});
  // A text that is no source file does not count. Without a manifest and a rest file as well, the
  // build throws, so that no empty project replaces existing work.
  await expect(pack({'README.md': 'Nothing yet'})).rejects.toThrow('There is no project');
});

it('A damaged part of what the text has no words for costs only itself', async () => {
  const rest = {
    sprites: ['B', 'A'],
    monitors: 5,
    fonts: [{family: 'x', file: '../secret'}],
    targets: {A: {frames: 1}, B: null}
  };
  const {manifest, problems} = await pack({
    'A/main.plinken': '',
    'B/main.plinken': '',
    '../secret': 'secret',
    '.project/rest.json': JSON.stringify(rest)
  });
  expect(manifest.targets.map(({name}) => name)).toEqual(['Stage', 'B', 'A']);
  // The font stays but loses its file, which lies beside the tree. No problem is reported for
  // that.
  expect(manifest.customFonts).toEqual([{family: 'x'}]);
  // Neither damaged part disturbs the order of the sprites, which is from the same file. The null
  // for B counts as nothing to apply and not as damage.
  expect(problems.map(({message}) => message)).toEqual(['not what it should be: monitors', 'not what it should be: A']);
});

it('What the text has no words for belongs to the sprite, whatever its folder is called', async () => {
  // The title makes each record recognisable, so the check can tell which one a target received.
  const frames = (title: string) => ({frames: [{title}]});
  const rest = {
    order: ['猫', 'Cat', 'Stage', 'Old', 'Cat_2'],
    stage: frames('of the stage'),
    ofSprites: {
      猫: frames('猫'),
      Cat: frames('Cat'),
      Stage: frames('Stage'),
      Old: frames('Old'),
      Cat_2: frames('Cat 2')
    }
  };
  const {manifest} = await pack({
    'Stage/main.plinken': 'stage volume 5;',
    'Moved/main.plinken': 'sprite "猫";',
    'Cat/main.plinken': 'sprite "Cat";',
    'Cat_2/main.plinken': 'sprite "Cat";',
    'Stage_2/main.plinken': 'sprite "Stage";',
    'Old/main.plinken': 'sprite "New";',
    '.project/rest.json': JSON.stringify(rest)
  });
  // Records are found by the sprite's final name: folder 'Moved' gets that of '猫'. 'New' has no
  // record, so the folder's name 'Old' decides. The second 'Cat' ends as 'Cat_2' and gets the
  // record of that name. The sprite called 'Stage' and the real stage do not mix, since the latter
  // has its own member.
  expect(manifest.targets.map(({name, frames}) => [name, Object.values(frames!)[0].title])).toEqual([
    ['Stage', 'of the stage'],
    ['猫', '猫'],
    ['Cat', 'Cat'],
    ['Stage', 'Stage'],
    ['New', 'Old'],
    ['Cat_2', 'Cat 2']
  ]);
});

it('Media that no block can show or play are left out on request only', async () => {
  const files = {
    'Stage/main.plinken': 'backdrop "day" file "d.svg"; backdrop "night" file "d.svg"; backdrop "sun" file "d.svg";',
    'Cat/main.plinken':
      'costume "a" file "c.svg"; costume "b" file "c.svg"; costume "c" file "c.svg" current; sound "pop" file "p.wav";\n' +
      'costume "b"\nbackdrop "night"',
    'Dog/main.plinken':
      'costume "a" file "c.svg"; costume "b" file "c.svg"; sound "x" file "p.wav"; sound "y" file "p.wav";\n' +
      'nextCostume\nplaySound join("x", "")',
    'Stage/d.svg': '',
    'Cat/c.svg': '',
    'Cat/p.wav': '',
    'Dog/c.svg': '',
    'Dog/p.wav': ''
  };
  const names = async (prune: boolean) =>
    (await packTargets(files, prune)).map(({costumes, sounds}) =>
      [...costumes, ...sounds].map(({name}) => name).join(' ')
    );
  expect(await names(false)).toEqual(['day night sun', 'a b c pop', 'a b x y']);
  // 'night' stays because of a block in another sprite, 'b' because of one in Cat itself, and 'c'
  // because it is the current costume; 'day' stays unnamed by any block, too. Dog loses nothing:
  // `nextCostume` can reach each costume, and a computed sound name could be either one.
  expect(await names(true)).toEqual(['day night', 'b c', 'a b x y']);
});
