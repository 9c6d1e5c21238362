/*
 * Checks the opening of projects from end to end: small project objects are packed into archives
 * in memory, damaged or altered where a case needs it, and handed to `openProject`, `parseProject`
 * or `fixZip`. The two fixtures `sb3` and `sb2` are the base of nearly every case, and tests vary
 * them by spreading or cloning. The groups go from input that opens, through input that is mended
 * on the way, to input that is refused with a certain message, and end with archives that lost
 * their end or their directory.
 */
import {beforeAll, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import {writeZip, type Bytes, type FileToZip} from '../storage/zip-archive';
import {openProject, parseProject, ValidationFailure, type ParsedProject, type ProjectInput} from './parse-project';
import {fixZip} from './repair-zip';

const ID = '0'.repeat(32);
const costume = {name: 'c', assetId: ID, dataFormat: 'svg'};
/**
 * Spreading copies only the outer level, so the stage and every sprite made from this share the
 * same inner objects. A test that changes something deeper has to clone first.
 */
const target = {variables: {}, lists: {}, blocks: {}, costumes: [costume], sounds: []};
const sb3 = {
  targets: [{isStage: true, name: 'Stage', ...target}],
  monitors: [],
  extensions: [],
  meta: {semver: '3.0.0'}
};
const sb2 = {objName: 'Stage', costumes: [], currentCostumeIndex: 0, penLayerMD5: null, tempoBPM: 60, children: []};
/**
 * Strings go in as they are and anything else as JSON, so broken text can be encoded as well as a
 * fixture.
 */
const encode = (value: unknown): Bytes =>
  new TextEncoder().encode(typeof value === 'string' ? value : JSON.stringify(value));
/**
 * Bytes are stored untouched, which lets one archive be put inside another. The entries keep the
 * order of the object's keys, and the test that halves an archive needs the project to come first.
 */
const zip = (files: Record<string, unknown>, compression: 'DEFLATE' | 'STORE' = 'DEFLATE'): Promise<Bytes> =>
  writeZip(
    Object.entries(files).map(([name, value]): FileToZip => ({
      name,
      data: value instanceof Uint8Array ? value : encode(value),
      compression
    }))
  );
/**
 * Success becomes the text 'opened' instead of an exception, so a case that wrongly opens shows up
 * as a failed match on the message.
 */
const messageOf = (input: ProjectInput, isSprite = false): Promise<string> =>
  openProject(input, isSprite).then(
    () => 'opened',
    error => error.message
  );

// Some cases take paths that warn, such as a stored rather than deflated project or a repair that
// throws, and this keeps those lines out of the test output.
beforeAll(() => {
  for (const channel of ['warn', 'error'] as const) vi.spyOn(vmLog, channel).mockImplementation(() => {});
});

describe('what opens', () => {
  it('finds the project at the root, in a folder, or in plain text, and tells its version', async () => {
    // Each row is the input, whether a sprite is wanted, and the version to expect. The third
    // holds two projects and expects 3, because `scsf.json` is looked for before `project.json`.
    // The last has a raw control character and a line break inside a string, which strict JSON
    // forbids.
    const inputs: Array<[ProjectInput, boolean, number]> = [
      [await zip({'project.json': sb3}), false, 3],
      [await zip({'x/project.json': sb3}, 'STORE'), false, 3],
      [await zip({'project.json': sb2, 'scsf.json': sb3}), false, 3],
      [await zip({'project.json': sb2}), false, 2],
      [await zip({'sprite.json': {isStage: false, name: 'Cat', ...target}}), true, 3],
      [encode(sb3).buffer, false, 3],
      [JSON.stringify(sb3), false, 3],
      [sb3, false, 3],
      [JSON.stringify(sb2).replace('"Stage"', '"St\u0001a\nge"'), false, 2]
    ];
    for (const [input, isSprite, version] of inputs)
      expect((await openProject(input, isSprite))[0].projectVersion).toBe(version);
  });

  it('finds the project in a packaged site, and in an application around one', async () => {
    const packed = await zip({'project.json': sb3});
    // Two places for the site times two ways to hold the project make four archives, for example
    // `game/resources/app/site/project.zip` next to that folder's `index.html`.
    for (const folder of ['', 'game/resources/app/site/']) {
      const page = {[`${folder}index.html`]: '<html></html>'};
      for (const files of [{'assets/project.json': sb3}, {'project.zip': packed}]) {
        const [[name, content]] = Object.entries(files);
        const [project] = await openProject(await zip({...page, [folder + name]: content}));
        expect(project.targets[0].name).toBe('Stage');
      }
    }
  });

  it('reads the array form', async () => {
    const stage = [1, 'Stage', 0, 1, 0, 'backdrop', ID, 240, 180, 0, 0, 0, 0, 0];
    // The space in front checks that leading blanks don't hide the array form. Volume 100, tempo
    // 60 and the `svg` ending stand nowhere in this array, so they have to be filled in while
    // reading.
    const [project] = await openProject(` ${JSON.stringify(['3.0.0', '0.2.0', '', 'Ovelt', '', 1, ...stage, 0, 0])}`);
    expect(project).toMatchObject({
      projectVersion: 3,
      targets: [{name: 'Stage', volume: 100, tempo: 60, costumes: [{md5ext: `${ID}.svg`}]}]
    });
  });

  it('reports each stage once the one before is done, and answers once', async () => {
    const stages: string[] = [];
    const callback = vi.fn();
    parseProject(await zip({'project.json': sb3}), false, callback, (stage, loaded, total) =>
      stages.push(`${stage} ${loaded <= total}`)
    );
    // The result arrives through a promise, so even a fast project can't call back before
    // `parseProject` has returned.
    expect(callback).not.toHaveBeenCalled();
    await expect.poll(() => callback).toHaveBeenCalledOnce();
    // Progress in unzipping is only told when the whole percentage changes, and a project this
    // small gives one report. The comparison in each line checks that no stage claims more than
    // its total.
    expect(stages).toEqual(['unzipping true', 'parsing true', 'checking true']);
  });

  it('repairs what can be repaired, and keeps lists in variables', async () => {
    // The assignment below would otherwise change the stage that all other tests use.
    const broken = structuredClone(sb3) as any;
    Object.assign(broken.targets[0], {
      costumes: [],
      variables: {v: ['v', [1, 2]]},
      sounds: [{name: 5, assetId: ID, dataFormat: 'ogg'}]
    });
    const [project] = await openProject(broken);
    expect(project.targets[0]).toMatchObject({
      costumes: [{name: 'costume1'}],
      variables: {v: ['v', [1, 2]]},
      sounds: [{name: '5', dataFormat: 'ogg'}]
    });
  });
});

describe('what others made of the format', () => {
  // `MESSAGE` is sound and must survive, while the rest is off in different ways: the text '5' has
  // to become the number 5, the unknown `[99]` becomes null, and the eight digits of the colour
  // are cut to `#123456`.
  const block = {
    opcode: 'looks_say',
    topLevel: true,
    x: '5',
    y: null,
    inputs: {MESSAGE: [1, [10, 'hi']], GONE: null, ODD: [2, [99]], COLOR: [1, [9, '#12345678']]}
  };
  const sprite = {isStage: false, name: 'Cat', ...target};
  it.each<[string, object, object]>([
    [
      'numbers as text',
      {...sprite, x: '12', size: '50', currentCostume: '0', volume: null},
      {x: 12, size: 50, currentCostume: 0}
    ],
    [
      'parts that are missing',
      {name: 'Cat', costumes: [{...costume, assetId: null, md5ext: `${ID}.svg`}], x: '1'},
      {isStage: false, sounds: [], costumes: [{assetId: ID}]}
    ],
    [
      'an empty input',
      {...sprite, blocks: {a: {opcode: 'looks_say', inputs: {MESSAGE: [1, []]}}}},
      {blocks: {a: {inputs: {MESSAGE: [1, null]}}}}
    ],
    [
      'blocks',
      {...sprite, blocks: {a: block, b: null, c: {next: 'a'}, d: [4, 5]}},
      {blocks: {a: {inputs: {MESSAGE: [1, [10, 'hi']], ODD: [2, null], COLOR: [1, [9, '#123456']]}, x: 5}}}
    ],
    [
      'comments and values',
      {...sprite, comments: {c: {text: null, x: null, width: null}}, variables: {v: ['v', 1, false]}},
      {comments: {c: {text: ''}}, variables: {v: ['v', 1]}}
    ]
  ])('is brought to what it must be: %s', async (_name, given, expected) => {
    // The given sprite stands behind a good stage, so it is found at index 1. `toMatchObject`
    // looks only at the members named in the row, and the length check shows that the sprite was
    // neither dropped nor doubled.
    const [project] = await openProject({targets: [sb3.targets[0], structuredClone(given)]});
    expect(project.targets[1]).toMatchObject(expected);
    expect(project.targets).toHaveLength(2);
  });

  // An index of -1 is raised to 0, and the children and tempo that are left out here are filled
  // in.
  it('is completed in Scratch 2 projects too', async () =>
    expect((await openProject({objName: 'Stage', costumes: [], currentCostumeIndex: -1}))[0]).toMatchObject({
      projectVersion: 2,
      currentCostumeIndex: 0,
      children: [],
      tempoBPM: 60
    }));
});

describe('what is refused, with a reason', () => {
  // Inputs are made by functions so that archives are built inside the test that needs them. The
  // patterns also tell where the refusal came from: a cut archive fails while unzipping, the
  // picture's bytes fail as JSON text, and `{"a": 1}` is good JSON that fails validation.
  it.each<[string, () => Promise<ProjectInput> | ProjectInput, RegExp]>([
    ['a cut archive', async () => (await zip({'project.json': sb3})).slice(0, -30), /^Failed to unzip.*Corrupted zip/],
    [
      'a picture under another name',
      () => Uint8Array.of(137, 80, 78, 71, 13, 10),
      /^The file is not a Scratch project/
    ],
    [
      'an archive in an archive',
      async () => zip({'game.sb3': await zip({'project.json': sb3})}),
      /missing project or sprite json/
    ],
    ['a project two folders deep', () => zip({'a/b/project.json': sb3}), /missing project or sprite json/],
    ['an empty file', () => new Uint8Array(), /JSON/],
    ['something else in JSON', () => '{"a": 1}', /^validationError: Could not parse as a valid SB2 or SB3 project/],
    ['null', () => 'null', /validationError/],
    ['a project without a stage', () => ({...sb3, targets: []}), /targets must NOT have fewer than 1 items/],
    ['a cut Scratch 1 file', () => encode('ScratchV02\0\0\0\0ObjS'), /ends too early/]
  ])('%s', async (_name, make, message) => expect(await messageOf(await make())).toMatch(message));

  // Only `sprite.json` is looked for when a sprite is wanted, so the refusal comes before the
  // content is read.
  it('a project where a sprite is wanted', async () =>
    expect(await messageOf(await zip({'project.json': sb3}), true)).toMatch(/missing project or sprite json/));

  it('a file that unpacks to more than it says, or needs a password', async () => {
    const bomb = await zip({'project.json': `${JSON.stringify(sb3)}${' '.repeat(1e6)}`});
    const view = new DataView(bomb.buffer);
    const size = 1e6 + JSON.stringify(sb3).length;
    // The size stands in more than one header and at no fixed alignment, so every offset is tried.
    // Afterwards the archive promises 600 bytes but unpacks to over a million.
    for (let i = 0; i + 4 < bomb.length; i++) if (view.getUint32(i, true) === size) view.setUint32(i, 600, true);
    expect(await messageOf(bomb)).toMatch(/Corrupted zip/);

    const locked = await zip({'project.json': sb3});
    const header = new DataView(locked.buffer);
    for (let i = 0; i + 4 < locked.length; i++) {
      // These are the signatures of a local header and of a directory entry, whose flags lie 6 and
      // 8 bytes in. Bit 0 of the flags marks an entry as encrypted; the data itself stays as it
      // was.
      const at = {0x04034b50: 6, 0x02014b50: 8}[header.getUint32(i, true)];
      if (at) header.setUint16(i + at, header.getUint16(i + at, true) | 1, true);
    }
    expect(await messageOf(locked)).toMatch(/protected by a password/);
  });

  it('says what the schemas found', async () => {
    // The repair can't mend `blocks: 5` either. What is thrown then carries the errors of the
    // first validation, from before the repair.
    const failure = await openProject({...sb3, targets: [{...sb3.targets[0], blocks: 5}]}).catch(error => error);
    expect(failure).toBeInstanceOf(ValidationFailure);
    expect(failure.sb3Errors[0]).toMatchObject({instancePath: '/targets/0/blocks'});
    expect(failure.sb2Errors).toHaveLength(1);
  });
});

describe('a project file that lost its end', () => {
  const open = (bytes: Bytes): Promise<ParsedProject | string> =>
    openProject(bytes, false, undefined, true).catch(error => error.message);

  it('opens as far as it goes, where the user opens it, and otherwise says what is wrong', async () => {
    // Squares modulo 251 fit in a byte and vary, so misplaced bytes would show: index 15 gives 225
    // and index 16 gives 5.
    const picture = Uint8Array.from({length: 2000}, (_, i) => (i * i) % 251);
    const whole = await zip({'project.json': sb3, [`${ID}.svg`]: picture});
    // The closing record of a zip without a comment takes 22 bytes, so this removes it and the
    // last 8 bytes of the directory, but no file data.
    const cut = whole.slice(0, -30);
    const [project, archive] = (await open(cut)) as ParsedProject;
    expect([project.projectVersion, archive!.isRecovered]).toEqual([3, true]);
    expect(await archive!.get(`${ID}.svg`)!.read()).toEqual(picture);
    expect(await messageOf(cut)).toMatch(/Corrupted zip/);
    const [, half] = (await open(whole.slice(0, whole.length / 2))) as ParsedProject;
    // Whether the picture is absent or present but unreadable, the outcome is undefined. Both are
    // acceptable for half a file.
    const rest = await half!
      .get(`${ID}.svg`)
      ?.read()
      .catch(() => undefined);
    expect(rest).toBeUndefined();
    // Too little is left to recover here, and the error of the first attempt is the one reported.
    expect(await open(whole.slice(0, 60))).toMatch(/Corrupted zip/);
  });
});

describe('repairing an archive', () => {
  it('keeps the project and its assets, also when the directory is gone', async () => {
    const lines: string[] = [];
    const whole = await zip({
      'project.json': {...sb3, targets: [...sb3.targets, {...sb3.targets[0]}]},
      [`${ID}.svg`]: '<svg/>',
      'note.txt': 'x'
    });
    // The closing record keeps the directory's offset in the four bytes that start 6 before its
    // end. Cutting there leaves the file entries whole and removes everything after them.
    const directory = new DataView(whole.buffer).getUint32(whole.length - 6, true);
    // Both runs add to the same `lines`, so the check below covers the messages of the two
    // together.
    for (const bytes of [whole, whole.slice(0, directory)]) {
      const [project, archive] = await openProject(await fixZip(bytes, {logCallback: line => lines.push(line)}));
      expect(archive!.entries.map(({name}) => name)).toEqual(['project.json', `${ID}.svg`]);
      expect(project.targets).toHaveLength(1);
    }
    expect(lines).toEqual(
      expect.arrayContaining([
        'zip had extraneous file note.txt',
        expect.stringContaining('zip had corrupt central directory'),
        'removing extra stage at index 1'
      ])
    );
    await expect(fixZip(encode('PK nothing'))).rejects.toThrow('Nothing of the archive can be recovered.');
  });
});
