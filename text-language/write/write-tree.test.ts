/*
 * Checks that projects survive being written as a tree of text files and built again, and that
 * writing touches no more of the disk than it should. Small helpers make targets, blocks and
 * pictures and pack them as the files of a project; writeProjectToPlinkenTree puts these into a
 * MemoryFiles, whose content is compared or built back. Where a test writes several times into the
 * same MemoryFiles, each write starts from the tree that the one before left, so the order of the
 * calls matters.
 */
import {md5} from 'js-md5';
import {expect, it} from 'vitest';
import type {BlockEntries, BlockEntry, InputArray, ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import {writeZip} from '../../storage/zip-archive';
import {createFsAdapter} from '../file-system';
import {MemoryFiles} from '../memory-files';
import {buildProject, buildProjectFiles} from '../pack/build-sb3';
import {newProject, newTarget} from '../pack/project-build';
import {checkText, describe} from '../soak';
import {TreeUpdate} from './tree-update';
import {writeProjectToPlinkenTree, type ProjectFiles} from './write-tree';

/**
 * The size is all that sets two pictures apart: equal sizes give equal bytes and so the same md5
 * name.
 */
const svg = (size: number): Uint8Array => new TextEncoder().encode(`<svg width="${size}"/>`);
const idOf = (size: number): string => md5(svg(size));
const costume = (name: string, size: number) => ({
  name,
  assetId: idOf(size),
  md5ext: `${idOf(size)}.svg`,
  dataFormat: 'svg',
  bitmapResolution: 1,
  rotationCenterX: 1,
  rotationCenterY: 2
});

/**
 * A costume is named after its target unless more replaces the list, which is why Cat has its
 * picture in Cat/assets/Cat.svg.
 */
function target(name: string, index: number, more: Partial<TargetEntry> = {}): TargetEntry {
  return {...newTarget('any', index), name, costumes: [costume(name, 1)], ...more};
}

/**
 * Pictures 1 and 2 are packed whether or not a costume uses them. A costume of another size
 * therefore names a file that the project lacks.
 */
function project(targets: TargetEntry[], more: Partial<ProjectEntry> = {}): ProjectFiles {
  const json = JSON.stringify({...newProject(), targets, ...more});
  return {
    'project.json': new TextEncoder().encode(json),
    [`${idOf(1)}.svg`]: svg(1),
    [`${idOf(2)}.svg`]: svg(2)
  };
}

/**
 * Chains the blocks as b0, b1 and so on, with only the first at the top level. What a block says
 * itself wins over these defaults. The ids start at b0 each time, so two stacks in one target
 * would overwrite each other.
 */
const stack = (...blocks: BlockEntry[]): BlockEntries =>
  Object.fromEntries(
    blocks.map((block, i) => [
      `b${i}`,
      {next: i + 1 < blocks.length ? `b${i + 1}` : null, topLevel: i === 0, x: 0, y: 0, ...block}
    ])
  );
const setTo = (name: string, id: string, VALUE: InputArray): BlockEntry => ({
  opcode: 'data_setvariableto',
  inputs: {VALUE},
  fields: {VARIABLE: [name, id]}
});

it('keeps projects with every kind of name', async () => {
  // Some of these names compete for a folder: 猫 and 狗 both become "_", and a sprite is called
  // Stage like the stage itself. Others would break the text if they were written raw, such as the
  // one that holds a quote, a line break and the end of a comment.
  const odd = ['猫', '狗', 'assets', 'Stage', 'A b', 'A_b', 'a"b\n*/ * pos: 9,9', 'if', '', '..'];
  const names = ['if', 'say', 'null', 'a"b', 'a\nb', "don't", '猫', 'to', 'letter', 'field', 'js'];
  const variables = Object.fromEntries(names.map((name, i) => [`v${i}`, [name, i]])) as TargetEntry['variables'];
  // Lists get the same names as the variables, so the text has to show which of the two a script
  // means.
  const lists = Object.fromEntries(names.map((name, i) => [`l${i}`, [name, [i]]])) as TargetEntry['lists'];
  // Each name is used twice over a text box with 0: as a variable, code 12, and as a list, code
  // 13.
  const blocks = stack(
    ...names.map((name, i) => setTo(name, `v${i}`, [3, [12, name, `v${i}`], [10, '0']])),
    ...names.map((name, i) => setTo(name, `v${i}`, [3, [13, name, `l${i}`], [10, '0']]))
  );
  const targets = [
    target('Stage', 0, {variables, lists}),
    ...odd.map((name, i) => target(name, i + 1, {blocks})),
    // A variable that hides the project's own, which the script means all the same.
    target('hidden', 20, {variables: {own: ['if', 5]}, blocks})
  ];
  await checkText(project(targets));
});

it('keeps what the text has no words for', async () => {
  const comment = (blockId: string | null, text: string, more = {}) => ({
    blockId,
    x: 300,
    y: 40,
    width: 150,
    height: 90,
    minimized: false,
    text,
    ...more
  });
  // A comment without a place and with this size is expected back as a plain // line. With a place
  // or another size it needs the longer form that spells them out.
  const beside = {x: null, y: null, width: 200, height: 200};
  // One script has a condition missing and a reporter in a slot, beside a variable that lies loose
  // at 50,60 and a definition whose prototype has a mutation key of its own, customFolder.
  const blocks: BlockEntries = {
    ...stack(
      {opcode: 'event_whenflagclicked'},
      {opcode: 'control_if', inputs: {SUBSTACK: [2, 'inner']}},
      {opcode: 'looks_say', inputs: {MESSAGE: [3, 'reporter', [10, 'x']]}}
    ),
    inner: {opcode: 'looks_show', parent: 'b1'},
    reporter: {opcode: 'sensing_answer', parent: 'b2'},
    loose: [12, 'score', 'v', 50, 60],
    definition: {
      opcode: 'procedures_definition',
      next: 'first',
      inputs: {custom_block: [1, 'prototype']},
      topLevel: true
    },
    first: {opcode: 'looks_hide', parent: 'definition'},
    argument: {opcode: 'argument_reporter_string_number', fields: {VALUE: ['height']}, shadow: true},
    prototype: {
      opcode: 'procedures_prototype',
      inputs: {a: [1, 'argument']},
      shadow: true,
      mutation: {
        tagName: 'mutation',
        children: [],
        proccode: 'jump %s',
        argumentids: '["a"]',
        argumentnames: '["height"]',
        argumentdefaults: '["10"]',
        warp: 'false',
        customFolder: 'Jumps'
      }
    }
  };
  Object.assign(blocks.definition, {x: 200, y: 10});
  // Picture 3 is not among the packed files, so this costume is known from the JSON alone.
  const missing = {...costume('lost', 3), rotationCenterX: 7};
  const files = project(
    [
      target('Stage', 0, {
        variables: {v: ['score', null as never], c: ['☁ best', 3, true], b: ['best', '\ud83d']},
        costumes: [missing, costume('sky', 1), costume('sky', 2)],
        currentCostume: 2,
        broadcasts: {m: 'never sent'},
        extensionStorage: {pen: {a: 1}},
        blocks: stack({
          opcode: 'data_setvariableto',
          inputs: {VALUE: [3, [12, 'best', 'b'], [10, '0']]},
          fields: {VARIABLE: ['☁ best', 'c']}
        })
      }),
      target('Cat', 1, {
        blocks,
        comments: {
          hat: comment('b0', 'of the hat', beside),
          if: comment('b1', 'of the if'),
          inner: comment('inner', 'of show', beside),
          reporter: comment('reporter', 'of answer', {minimized: true}),
          loose: comment('loose', 'of score'),
          definition: comment('definition', 'of jump', beside),
          first: comment('first', 'of hide', beside),
          free: comment(null, 'x'.repeat(8000), {extraText: 'the rest'})
        },
        frames: {
          f: {title: 'Frame', x: 1, y: 2, width: 300, height: 200, collapsed: true, blocks: ['definition', 'loose']}
        }
      })
    ],
    {
      monitors: [
        {id: 'v', opcode: 'data_variable', mode: 'slider', params: {VARIABLE: 'score'}, sliderMin: -5, sliderMax: 5},
        {id: 'timer', opcode: 'sensing_timer', mode: 'default', params: {}, sliderMin: 0, sliderMax: 100}
      ].map(monitor => ({
        ...monitor,
        spriteName: null,
        value: 0,
        width: 0,
        height: 0,
        x: 5,
        y: 6,
        visible: true,
        isDiscrete: true
      })),
      extensions: ['own', 'far'],
      extensionURLs: {
        own: `data:application/javascript;base64,${btoa('hello()')}`,
        far: 'https://example.invalid/far.js'
      },
      customFonts: [
        {system: true, family: 'Arial', fallback: 'sans-serif'},
        {system: false, family: 'My Font', fallback: 'serif', md5ext: `${idOf(1)}.svg`}
      ],
      customAssets: [
        {name: 'levels', md5ext: `${idOf(1)}.svg`},
        {name: 'levels/one.svg', md5ext: `${idOf(2)}.svg`},
        {name: '../out.svg', md5ext: `${idOf(2)}.svg`},
        {name: 'levels/.GIT/config', md5ext: `${idOf(2)}.svg`}
      ],
      extensionStorage: {own: [1]},
      meta: {semver: '3.0.0', vm: '0.2.0', agent: 'x', created: 'then', author: {username: 'me', id: 1}}
    }
  );
  await checkText(files);
  const fs = new MemoryFiles();
  await writeProjectToPlinkenTree({files, fs, dir: '/p'});
  // The comment of the hat stands above it without a place, while those of the if block and of the
  // reporter follow the statement they belong to, with place and size. The if block has no
  // condition, which reads as null.
  expect(fs.files.get('/p/Cat/main.plinken')).toContain(`// of the hat
when flag at 0,0 {
  if null {
    // of show
    show;
  }
  comment "of the if" at 300,40 size 150x90;
  say answer();
  comment "of answer" at 300,40 size 150x90 minimized;
}`);
  // The comment of a definition goes inside its braces, as the first line; that of a plain block
  // goes behind it on the same line.
  expect(fs.files.get('/p/Cat/main.plinken')).toContain(`{
  // of jump
  hide; // of hide
}`);
  // An extension in a data URL becomes a script file with the decoded text.
  expect(fs.files.get('/p/extensions/own.js')).toBe('hello()');
  // Two of the assets have names that lead out of the folder or into a Git folder. The pattern
  // ignores case because .GIT is the same folder as .git on many disks.
  expect([...fs.files.keys()].filter(path => !path.startsWith('/p/') || /\.git/i.test(path))).toEqual([]);
});

it('keeps a variable that copies of one script share apart from those of other scripts', async () => {
  // Makes a script under a flag hat that sets a variable of its own, named in the pattern of a
  // script's local variable.
  const local = (id: string): BlockEntries => ({
    [`hat ${id}`]: {opcode: 'event_whenflagclicked', next: `set ${id}`, topLevel: true, x: 0, y: 0},
    [`set ${id}`]: setTo(`!local_${id}_i`, id, [1, [10, '1']])
  });
  const variables: TargetEntry['variables'] = {
    other: ['!local_other_i', 0],
    flagclicked: ['!local_flagclicked_i', 7]
  };
  // The variable "flagclicked" is set by two scripts, its own and the loose copy, while "other" is
  // set by one. Only the latter can be written as a local without changing what is shared.
  const blocks = {
    ...local('other'),
    ...local('flagclicked'),
    copy: setTo('!local_flagclicked_i', 'flagclicked', [1, [10, '2']])
  };
  Object.assign(blocks.copy, {topLevel: true, x: 0, y: 0});
  const fs = new MemoryFiles();
  const cat = target('Cat', 1, {variables, blocks});
  await writeProjectToPlinkenTree({files: project([target('Stage', 0), cat]), fs, dir: '/p'});
  expect(fs.files.get('/p/Cat/main.plinken')).toContain('local i = 1;');
  expect(fs.files.get('/p/Cat/main.plinken')).toContain('vars["!local_flagclicked_i"] = 2;');
  const built = JSON.parse(new TextDecoder().decode((await buildProjectFiles({fs, dir: '/p'}))['project.json']));
  const names = Object.values<[string]>(built.targets[1].variables).map(([name]) => name);
  // The shared variable is written by its full name and keeps it. The local of the other script
  // comes back with an x in its name, so that the two do not become one variable.
  expect(names).toEqual(['!local_flagclicked_i', '!local_flagclickedx_i']);
});

it('writes only what differs, and deletes only what belonged to the project', async () => {
  const fs = new MemoryFiles({
    '/p/README.md': 'read me',
    '/p/Cat/notes.txt': 'notes',
    '/p/Cat/old.ignore.plinken': 'old',
    '/p/Cat/walk.plinken': 'script {\n}\n'
  });
  // Writes the stage and the given targets and answers which paths were touched, in order, without
  // the leading /p/ and with a minus before deleted ones. The two methods are wrapped for this one
  // write and put back afterwards; otherwise each further call would wrap the wrappers and log
  // into old lists too.
  const write = async (...targets: TargetEntry[]): Promise<string[]> => {
    const written: string[] = [];
    const {writeFile, unlink} = fs;
    fs.writeFile = (path, data) => (written.push(path.slice(3)), writeFile.call(fs, path, data));
    fs.unlink = path => (written.push(`-${path.slice(3)}`), unlink.call(fs, path));
    await writeProjectToPlinkenTree({files: project([target('Stage', 0), ...targets]), fs, dir: '/p'});
    Object.assign(fs, {writeFile, unlink});
    return written;
  };
  await write(target('Cat', 1), target('Dog', 2));
  // The same project again must not write at all, not even equal content.
  expect(await write(target('Cat', 1), target('Dog', 2))).toEqual([]);
  // The order counts: pictures come before the source that names them, and deletions come last, so
  // that a write that stops halfway leaves nothing pointing at a missing file.
  expect(await write(target('Cat', 1, {x: 5, costumes: [costume('new', 2)]}))).toEqual([
    'Cat/assets/new.svg',
    'Cat/main.plinken',
    '.project/rest.json',
    '-Dog/main.plinken',
    '-Cat/assets/Cat.svg',
    '-Dog/assets/Dog.svg'
  ]);
  // walk.plinken is gone since the first write, because it was a source of the former project. The
  // notes, the readme and the ignored source were not part of it and stay.
  expect([...fs.files.keys()].map(path => path.slice(3)).sort()).toEqual([
    '.project/rest.json',
    'Cat/assets/new.svg',
    'Cat/main.plinken',
    'Cat/notes.txt',
    'Cat/old.ignore.plinken',
    'README.md',
    'Stage/assets/Stage.svg',
    'Stage/main.plinken'
  ]);
  // A folder goes once it is empty. Cat would stay even without its sprite, as notes.txt is still
  // in it.
  expect(await fs.readdir('/p')).not.toContain('Dog');

  // Both are "_" to the disk.
  await write(target('猫', 1), target('狗', 2));
  // Without the first sprite "_" is free, yet 狗 stays in its own folder: the only change to a
  // source is the deletion of the other one.
  expect((await write(target('狗', 2))).filter(path => path.endsWith('.plinken'))).toEqual(['-_/main.plinken']);
  await write(target('a\u0007\t"b', 1), target('狗', 2));
  // The two targets only swap places in the list and keep their own index, so their sources stay
  // the same and just the rest file is written.
  expect(await write(target('狗', 2), target('a\u0007\t"b', 1))).toEqual(['.project/rest.json']);

  // Pictures keep their files, too, until two of them need the same one.
  await write(target('Cat', 1, {costumes: [costume('猫', 1), costume('狗', 2)]}));
  // 狗 does not move to the freed _.svg.
  expect(await write(target('Cat', 1, {costumes: [costume('狗', 2)]}))).toEqual([
    'Cat/main.plinken',
    '-Cat/assets/_.svg'
  ]);
  // A new costume may take the free name, and 狗 still keeps its file.
  expect(await write(target('Cat', 1, {costumes: [costume('鸟', 1), costume('狗', 2)]}))).toEqual([
    'Cat/assets/_.svg',
    'Cat/main.plinken'
  ]);
});

it('leaves a sprite in its folder that was only renamed, and nobody takes that of one that is gone', async () => {
  const fs = new MemoryFiles();
  // Two pictures with names of their own let a bird be recognised when only its sprite name
  // changes.
  const bird = (name: string): TargetEntry => target(name, 1, {costumes: [costume('翅', 1), costume('尾', 2)]});
  const write = async (...targets: TargetEntry[]): Promise<string[]> => {
    // Stands for a sprite deleted earlier and the folder it had, which must stay reserved for it.
    const deleted = new Map([['老虎', '___3']]);
    await writeProjectToPlinkenTree({files: project([target('Stage', 0), ...targets]), fs, dir: '/p', deleted});
    const mains = [...fs.files].filter(([path]) => path.endsWith('main.plinken') && !path.includes('Stage'));
    // Gives each sprite as its folder and its name, taken from the path and from the sprite line
    // of the source.
    return mains.map(([path, text]) => `${path.split('/')[2]} ${/sprite "(.*)"/.exec(text as string)![1]}`).sort();
  };
  expect(await write(bird('小鸟'))).toEqual(['__ 小鸟']);
  // The bird under its new name keeps "__", although the dog comes first in the list. The dog gets
  // the next free folder, "___2".
  expect(await write(target('小狗', 1), bird('大鸟'))).toEqual(['__ 大鸟', '___2 小狗']);
  // The cat gets number 4: "__" was the folder of the bird that is now gone, "___2" is the dog's,
  // and "___3" is reserved in deleted.
  expect(await write(target('小猫', 1), target('小狗', 2))).toEqual(['___2 小狗', '___4 小猫']);
  // The sprite that the reservation was made for gets its old folder back.
  expect(await write(target('老虎', 1))).toEqual(['___3 老虎']);

  // In another folder, too, files and blocks keep their names.
  await write(bird('Bird'));
  // The block is called flap, which its text "up and down" would not lead to. The name can thus
  // only come from the former source, even though the renamed sprite moves to Eagle.
  fs.put('/p/Bird/main.plinken', `${fs.files.get('/p/Bird/main.plinken')}\ndef @flap() "up and down" at 0,0 {}\n`);
  const files = await buildProjectFiles({fs, dir: '/p'});
  const json = new TextDecoder().decode(files['project.json']).replace('"name":"Bird"', '"name":"Eagle"');
  await writeProjectToPlinkenTree({files: {...files, 'project.json': new TextEncoder().encode(json)}, fs, dir: '/p'});
  expect(fs.files.get('/p/Eagle/main.plinken')).toContain('def @flap() "up and down"');
});

it.each(['../../out.svg', '../../.git/config', '/out.svg', '..\\..\\out.svg', '..', '.git'])(
  'writes no file where the name %s in a project leads',
  async md5ext => {
    const files = project([target('Stage', 0, {costumes: [{...costume('evil', 1), md5ext}]})], {
      customFonts: [{system: false, family: 'evil', fallback: 'serif', md5ext}],
      customAssets: [{name: '../evil', md5ext}]
    });
    // The picture does exist under the bad name, so there are bytes that could be written if the
    // path were followed.
    files[md5ext] = svg(3);
    const fs = new MemoryFiles();
    await writeProjectToPlinkenTree({files, fs, dir: '/home/p'});
    // The folder lies two levels deep, so a file that climbs out of it would still show up among
    // these keys. Not even a main file of the stage is expected.
    expect([...fs.files.keys()]).toEqual(['/home/p/.project/rest.json']);
    const update = await TreeUpdate.start(createFsAdapter(fs), '/home/p');
    // The tree refuses such a path by itself as well, before it reads or writes anything, whoever
    // calls it. From Stage, two steps up already lead to /home.
    await expect(update.writeText(`Stage/../../${md5ext}`, '')).rejects.toThrow('outside');
  }
);

it('makes no folder that Git takes for a repository, and keeps the names', async () => {
  const names = ['.git/config', 'bare/config', 'bare/HEAD'];
  // All three assets share one file, so only their names decide what is written.
  const files = project([target('Stage', 0)], {customAssets: names.map(name => ({name, md5ext: '1.txt'}))});
  files['1.txt'] = svg(1);
  const fs = new MemoryFiles();
  await writeProjectToPlinkenTree({files, fs, dir: '/home/p'});
  // Git needs a HEAD to take a folder for a repository. The config in "bare" may therefore have a
  // file, but the HEAD beside it may not.
  expect([...fs.files.keys()].filter(path => path.startsWith('/home/p/assets/'))).toEqual([
    '/home/p/assets/bare/config'
  ]);
  const {project: built} = await buildProject({fs, dir: '/home/p'});
  // The names that got no file of their own come back all the same, and in their order.
  expect(built.customAssets!.map(asset => (asset as {name: string}).name)).toEqual(names);

  // Nor does a stranger's text bring the user's own Git settings into the project.
  const strange = new MemoryFiles({
    '/home/p/.git/config': 'token',
    '/home/p/.project/rest.json': '{"customAssets": [{"name": "a", "file": "x/../.git/config"}]}'
  });
  // The path in the rest file starts in a harmless folder and climbs back to .git, so looking at
  // its beginning would not be enough.
  const {assets} = await buildProject({fs: strange, dir: '/home/p'});
  expect(assets.map(({fileContent}) => new TextDecoder().decode(fileContent as Uint8Array))).not.toContain('token');
});

it('keeps one message whose name scripts write in other letters', async () => {
  const send = (name: string): BlockEntry => ({
    opcode: 'event_broadcast',
    inputs: {BROADCAST_INPUT: [1, [11, name, 'm']]}
  });
  const stage = target('Stage', 0, {broadcasts: {m: 'Start', n: 'Never said'}});
  // All scripts mean the message m, which the stage spells "Start". The second message is never
  // sent and has to survive too.
  await checkText(project([stage, target('Cat', 1, {blocks: stack(send('start'), send('START'))})]));
});

it('finds nothing unknown in what a project itself has', async () => {
  // Makes a call with one text box for each argument id. prototype takes over its mutation, so a
  // call and a definition with the same ids agree.
  const call = (proccode: string, ...ids: string[]): BlockEntry => ({
    opcode: 'procedures_call',
    inputs: Object.fromEntries(ids.map(id => [id, [1, [10, id]]])),
    mutation: {tagName: 'mutation', children: [], proccode, argumentids: JSON.stringify(ids), warp: 'false'}
  });
  const prototype = (proccode: string, ...ids: string[]): BlockEntry => ({
    opcode: 'procedures_prototype',
    shadow: true,
    mutation: {...call(proccode, ...ids).mutation!, argumentnames: JSON.stringify(ids), argumentdefaults: '[]'}
  });
  const define = (...ids: string[]): BlockEntries => ({
    definition: {opcode: 'procedures_definition', topLevel: true, x: 1, y: 2, inputs: {custom_block: [1, 'prototype']}},
    prototype: {...prototype('jump %s', ...ids), parent: 'definition'}
  });
  // None of these has to match anything: "gone %s" is defined nowhere, "lost %s" has a prototype
  // without a definition, and the last three use opcodes or a value that were made up.
  const blocks = stack(
    call('jump %s', 'a'),
    call('gone %s', 'a'),
    call('lost %s', 'a'),
    {opcode: 'mvoe', inputs: {A: [1, [4, '10']]}},
    {opcode: 'faraway_jump', inputs: {A: [1, [4, '10']]}},
    {opcode: '__bare_value', fields: {VALUE: ['sya']}}
  );
  // "jump %s" is defined in two sprites with different numbers of arguments, and Short calls it
  // with one more than its own definition takes.
  const targets = [
    target('Stage', 0),
    target('Caller', 1, {blocks}),
    target('Long', 2, {blocks: {...define('a', 'b'), lost: prototype('lost %s', 'a')}}),
    target('Short', 3, {blocks: {...define('a'), ...stack(call('jump %s', 'a', 'b'))}})
  ];
  const fs = new MemoryFiles();
  await writeProjectToPlinkenTree({files: project(targets), fs, dir: '/p'});
  const problems: unknown[] = [];
  const built = await buildProjectFiles({fs, dir: '/p', onProblems: found => problems.push(...found)});
  expect(problems).toEqual([]);
  const [, caller]: TargetEntry[] = JSON.parse(new TextDecoder().decode(built['project.json'])).targets;
  const names = (Object.values(caller.blocks) as BlockEntry[]).map(
    ({opcode, mutation}) => mutation?.proccode ?? opcode
  );
  // Besides raising no problem, the blocks of the caller must come back complete and in the same
  // order.
  expect(names).toEqual(['jump %s', 'gone %s', 'lost %s', 'mvoe', 'faraway_jump', '__bare_value']);
});

it('keeps the names that people have given their own blocks and inputs', async () => {
  // Builds the source of the cat, with the parts that differ between the two trees left open: the
  // steps, the name of the walk block and further definitions.
  const cat = (steps: number, walk: string, ...more: string[]): string =>
    [
      'sprite "Cat" layer 1;',
      'def @drift(n("steps"), steps("fast")) "drift %s steps %b" at 0,0 {\n  move n;\n}',
      'def @jump_high() "jump" at 0,0 {}',
      'def @go() "run" at 0,0 {}',
      `def @${walk}() "go for a walk" at 0,0 {}`,
      ...more,
      `when flag at 0,0 {\n  @drift(${steps}, true);\n  @go();\n}`
    ].join('\n\n');
  const tree = (texts: Record<string, string>): MemoryFiles =>
    new MemoryFiles(
      Object.fromEntries(Object.entries(texts).map(([name, text]) => [`/p/${name}/main.plinken`, `${text}\n`]))
    );
  const stage = (name: string): string =>
    `def @${name}(where) "fly to %s" global at 0,0 {}\n\ndef @soar() "soar" global at 0,0 {}`;
  const edited = tree({
    Stage: stage('fly'),
    // A block has been made whose text leads to a name that another one has.
    Cat: cat(2, 'go_for_a_walk', 'def @other() "jump high" at 0,0 {}'),
    Dog: 'when flag at 0,0 {\n  @fly("home");\n  @soar();\n}'
  });
  // The project is built from the edited tree but written over another one, so names of blocks can
  // only be taken from the latter.
  const files = await buildProjectFiles({fs: edited, dir: '/p'});
  // Both blocks were typed as @go, and calls mean the first.
  const fs = tree({Stage: stage('go'), Cat: cat(1, 'go'), Dog: ''});
  await writeProjectToPlinkenTree({files, fs, dir: '/p'});
  // Drops the comment at the head of the file, which ends before the first blank line.
  const text = (name: string): string => (fs.files.get(`/p/${name}/main.plinken`) as string).split('*/\n\n')[1];
  // Blocks are matched by their text. "run" keeps go, so the walk block, which had the same name,
  // gets one made from its text. "jump high" would become jump_high, but the block "jump" has that
  // already, hence the _2. The name other is not in this tree and is lost.
  expect(text('Cat')).toBe(`${cat(2, 'go_for_a_walk', 'def @jump_high_2() "jump high" at 0,0 {}')}\n`);
  expect(text('Stage')).toContain('def @go(where) "fly to %s" global');
  // For the dog, @go might be the cat's.
  expect(text('Dog')).toMatch(/procedures\.call\(where: "home", mutation: .*\n  @soar\(\);/);
  // Whatever the blocks are now called, the tree has to build into the same project.
  expect(describe(await buildProjectFiles({fs, dir: '/p'}))).toEqual(describe(files));
});

it('leaves sources alone that an import list left out', async () => {
  const fs = new MemoryFiles({
    '/p/index.plinken': 'import "Cat/main.plinken"',
    '/p/Cat/main.plinken': '',
    '/p/Cat/draft.plinken': 'script {\n  show;\n}'
  });
  const files = project([target('Stage', 0), target('Cat', 1)]);
  await writeProjectToPlinkenTree({files, fs, dir: '/p'});
  // The import list names main.plinken alone, so the draft was never part of the project and must
  // not be deleted with it.
  expect(fs.files.has('/p/Cat/draft.plinken')).toBe(true);
  // The draft must not slip in either: its script would show up here as a difference.
  expect(describe(await buildProjectFiles({fs, dir: '/p'}))).toEqual(describe(files));
});

it('leaves a whole project whenever it is interrupted', async () => {
  const before = project([target('Stage', 0), target('Cat', 1), target('Dog', 2)]);
  const after = project([target('Stage', 0), target('Cat', 1, {costumes: [costume('new', 2)]}), target('Bird', 2)]);
  // Each round starts from a fresh copy of the old project and lets one more change to the disk
  // succeed than the round before.
  for (let steps = 0, isDone = false; !isDone; steps++) {
    const fs = new MemoryFiles();
    await writeProjectToPlinkenTree({files: before, fs, dir: '/p'});
    let left = steps;
    for (const name of ['writeFile', 'unlink', 'rmdir', 'mkdir'] as const) {
      const original = fs[name].bind(fs) as (...args: unknown[]) => Promise<void>;
      fs[name] = async (...args: unknown[]) => {
        // Every change counts, in whichever method it happens. With steps at 0 the first one fails
        // already, and all later ones fail as well, as if the program had ended there.
        if (left-- <= 0) throw new Error('killed');
        return original(...args);
      };
    }
    isDone = await writeProjectToPlinkenTree({files: after, fs, dir: '/p'}).then(
      () => left > 0,
      () => false
    );
    const problems: unknown[] = [];
    const built = await buildProjectFiles({fs, dir: '/p', onProblems: found => problems.push(...found)});
    const {targets} = JSON.parse(new TextDecoder().decode(built['project.json'])) as ProjectEntry;
    expect(problems).toEqual([]);
    // Dog and Bird may be there or not, depending on where the write stopped. Stage and Cat belong
    // to both projects and must be there at any point.
    expect(targets.map(({name}) => name)).toEqual(expect.arrayContaining(['Stage', 'Cat']));
    // Each target must also find the picture of its first costume, be it the old or the new one.
    expect(targets.every(({costumes: [{md5ext}]}) => built[md5ext!])).toBe(true);
  }
});

it('takes a project from the editor, from loose files and from an archive', async () => {
  const files = project([target('Stage', 0)]);
  const archive = await writeZip(Object.entries(files).map(([name, data]) => ({name, data, compression: 'STORE'})));
  // One editor gives its files directly, the other a packed archive through a promise.
  const vm = {saveProjectSb3DontZip: () => files};
  const older = {saveProjectSb3: async () => archive.buffer};
  const trees = await Promise.all(
    [{files}, {sb3ArrayBuffer: archive}, {vm}, {vm: older}].map(async source => {
      const fs = new MemoryFiles();
      await writeProjectToPlinkenTree({...source, fs, dir: '/p'});
      return [...fs.files];
    })
  );
  // Comparing the entries as lists checks the order in which the files came about, too.
  for (const tree of trees) expect(tree).toEqual(trees[0]);
  // The options come last, so that a case can replace the folder by an empty one.
  const failing = (options: object): Promise<void> =>
    writeProjectToPlinkenTree({fs: new MemoryFiles(), dir: '/p', ...options});
  await expect(failing({vm: {}})).rejects.toThrow('VM does not support saveProjectSb3');
  await expect(failing({sb3ArrayBuffer: new ArrayBuffer(0)})).rejects.toThrow('Failed to obtain project data');
  await expect(failing({dir: ''})).rejects.toThrow('Invalid filesystem or directory');
});
