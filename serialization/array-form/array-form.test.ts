/*
 * Checks that a project survives being flattened into an array of words and read back. The
 * fixtures build on one another: a stage and a sprite share a base, and the project holds both
 * with a monitor and extensions. Most cases spread these into variants and send them through the
 * write helper, while others feed hand-made arrays to the reader. The fixtures serve several
 * tests, so a test must copy before it changes one.
 */
import {describe, expect, it} from 'vitest';
import {arrayFormToProject, format, Project, Reader, Writer} from '.';

const ID = '0'.repeat(32);
const costume = {
  name: 'c',
  dataFormat: 'png',
  assetId: ID,
  md5ext: `${ID}.png`,
  rotationCenterX: 1,
  rotationCenterY: 2,
  bitmapResolution: 2
};
const shared = {
  blocks: {},
  comments: {},
  sounds: [],
  variables: {},
  lists: {},
  currentCostume: 0,
  volume: 100,
  textToSpeechLanguage: null
};
const stage: any = {
  isStage: true,
  name: 'Stage',
  ...shared,
  costumes: [costume],
  broadcasts: {m: 'go'},
  tempo: 60,
  videoTransparency: 50,
  videoState: 'on',
  layerOrder: 0
};
/**
 * The later keys override what the shared base gives. The image's md5ext differs from its assetId
 * and dataFormat put together, so it has to be carried as it is. Inputs name blocks "r" and "s",
 * which the sprite lacks; they are expected back as written.
 */
const sprite: any = {
  isStage: false,
  name: 'Cat',
  ...shared,
  costumes: [{...costume, name: 'd', md5ext: 'other.png'}],
  layerOrder: 1,
  x: 3,
  y: 4,
  size: 100,
  rotationStyle: 'all around',
  visible: true,
  draggable: false,
  broadcasts: {},
  sounds: [{name: 's', dataFormat: 'wav', assetId: ID, md5ext: `${ID}.wav`, rate: 11025, sampleCount: 5}],
  variables: {v: ['v', [1, ['deep']]]},
  lists: {l: ['l', ['x', 2]]},
  comments: {c: {blockId: 'a', x: 1, y: 2, width: 3, height: 4, minimized: true, text: 'hi'}},
  blocks: {
    a: {
      opcode: 'motion_gotoxy',
      next: 'b',
      parent: null,
      shadow: false,
      topLevel: true,
      x: 5,
      y: 6,
      fields: {F: ['value', 'id'], G: [7, null]},
      inputs: {X: [1, [4, 10]], Y: [3, 'r', 's'], Z: [2, 'r'], W: [1, 's']}
    },
    b: {opcode: 'looks_show', next: null, parent: 'a', shadow: false, topLevel: false, fields: {}, inputs: {}}
  }
};
const monitor = {
  id: 'v',
  mode: 'slider',
  opcode: 'data_variable',
  params: {VARIABLE: 'v'},
  spriteName: 'Cat',
  value: 0,
  width: 0,
  height: 0,
  x: 1,
  y: 2,
  visible: true,
  sliderMin: 0,
  sliderMax: 9,
  isDiscrete: true
};
/**
 * One extension has a URL and the other has none, so both cases make the trip.
 */
const project: any = {
  meta: {semver: '3.0.0', vm: '0.2.0', agent: 'me', platform: {name: 'Ovelt', url: ''}},
  targets: [stage, sprite],
  monitors: [monitor],
  extensions: ['pen', 'own'],
  extensionURLs: {own: 'https://x.invalid'}
};
/**
 * Parsing comes first, so a project that fails its checks throws before a word is written.
 */
function write(json: any): Writer {
  const writer = new Writer();
  writer.writeProject(Project.parseJson(json));
  return writer;
}

describe('the array form', () => {
  it('carries a project there and back', () => {
    // Passing through JSON leaves what a saved project could hold.
    const back = JSON.parse(JSON.stringify(arrayFormToProject(write(project).getFlattened())));
    const expected = structuredClone(project);
    // The stage's layer order and the sprite's broadcasts are not expected back, so they are taken
    // out of a copy of the project.
    delete expected.targets[0].layerOrder;
    delete expected.targets[1].broadcasts;
    expect(back).toEqual(expected);
  });

  it('leaves out what has its usual value', () => {
    // Five words of metadata and the target count fill places 0 to 5, so the slice starts at the
    // first target's flags.
    const words = (json: any): any[] =>
      write({...project, targets: [json], monitors: [], extensions: []})
        .getFlattened()
        .slice(6, 12);
    expect(words(stage).slice(0, 2)).toEqual([1, 'Stage']);
    // After flags and name come layer order 1, x 3 and y 4. Size 100 and volume 100 leave no word.
    expect(words(sprite)).toEqual([2, 'Cat', 1, 3, 4, 1]);
    // Flags 7 is 1 + 2 + 4: the stage's usual 1, and two more bits for the volume and costume
    // words that now follow the name.
    expect(words({...stage, volume: 50, currentCostume: 3}).slice(0, 4)).toEqual([7, 'Stage', 50, 3]);
  });

  // Each row breaks one thing in a good project and gives the message expected from parsing.
  it.each<[string, any, string]>([
    ['a missing platform', {...project, meta: {...project.meta, platform: undefined}}, "'platform' is not object"],
    ['a stage without a tempo', {...project, targets: [{...stage, tempo: null}]}, "'tempo' is not number"],
    [
      'an odd video state',
      {...project, targets: [{...stage, videoState: 'x'}]},
      '\'videoState\' is neither "on", "on-flipped" or "off"'
    ],
    [
      'a loose reporter',
      {...project, targets: [{...stage, blocks: {a: [12, 'v', 'v', 0, 0]}}]},
      'block is not an object'
    ],
    [
      'half a position',
      {...project, targets: [{...sprite, blocks: {a: {...sprite.blocks.a, y: undefined}}}]},
      "'y' is not number"
    ]
  ])('is not written from %s', (_name, json, message) => expect(() => Project.parseJson(json)).toThrow(message));

  it('is bounded by what the array holds', () => {
    // Words beyond the end of the array count as usual values, so nothing at all reads as an empty
    // project.
    expect(arrayFormToProject([])).toMatchObject({targets: [], monitors: [], extensions: []});
    // The count claims 1e12 targets, but reading ends with the array, so one stage comes back, its
    // volume and video state filled in.
    expect(new Reader().readProject(['3.0.0', '', '', '', '', 1e12, 1, 'Stage']).targets).toMatchObject([
      {name: 'Stage', volume: 100, video_state: 'on', costumes: []}
    ]);
    // A tail of 100,000 repeated pairs must be read without throwing; the result itself is not
    // looked at.
    expect(() =>
      arrayFormToProject([
        '',
        '',
        '',
        '',
        '',
        1,
        1,
        'S',
        0,
        0,
        0,
        0,
        1,
        'v',
        'v',
        ...Array.from({length: 1e5}, () => [4, 1]).flat()
      ])
    ).not.toThrow();
  });

  it('can be looked at', () => {
    // The first twelve and the last four lines are compared, with their indentation and labels, so
    // a changed label in the formatter fails here.
    const text = format(write({...project, targets: [stage], monitors: [], extensions: ['pen']}).element_layers[0]);
    expect(text.split('\n').slice(-4)).toEqual(['        str "pen"      // name', '        bool false', '    }', '}']);
    expect(text.split('\n').slice(0, 12)).toEqual([
      '#metadata {',
      '    str "3.0.0"      // semvar',
      '    str "0.2.0"      // vm',
      '    str "me"      // agent',
      '    str "Ovelt"      // platform name',
      '    str ""      // platform url',
      '}',
      '#targets {',
      '    num 1      // target count',
      '    #target {',
      '        flags 1 0 0 0 0 0 0',
      '        str "Stage"      // name'
    ]);
  });
});
