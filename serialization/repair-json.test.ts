/*
 * Checks `fixJSON` by its result and by the lines it logs, which also pin down the order in which
 * the repairs happen. The helpers build a sprite, stage or project that needs no repair, and each
 * case spoils one part of it. The later tests cover what depends on the platform, and the input
 * for which it throws instead of mending.
 */
import {describe, expect, it} from 'vitest';
import {fixJSON} from './repair-json';

const costume = {name: 'c', assetId: 'a', dataFormat: 'svg'};
/**
 * The entry is spread last, so it can override any default. The costume is copied for each target
 * because the repair writes into the objects it is given.
 */
const target = (entry: object): any => ({
  name: 'Cat',
  costumes: [{...costume}],
  sounds: [],
  blocks: {},
  variables: {},
  lists: {},
  layerOrder: 1,
  rotationStyle: 'all around',
  x: 0,
  y: 0,
  ...entry
});
const stage = (entry: object = {}): any => target({isStage: true, name: 'Stage', layerOrder: 0, ...entry});
const project = (...targets: any[]): any => ({targets, monitors: [], extensions: []});
/**
 * Gathers the log next to the result. The returned `json` is the very object passed in, already
 * changed.
 */
function fix(json: unknown, platform?: string): {json: any; lines: string[]} {
  const lines: string[] = [];
  return {json: fixJSON(json, {platform, logCallback: line => lines.push(line)}), lines};
}

describe('repairing project JSON', () => {
  it('brings one stage to the front', () => {
    const {json, lines} = fix(
      project(target({name: 'A'}), target({name: 'B'}), stage({name: 'Bühne', videoState: 'maybe'}), stage())
    );
    expect(json.targets.map((t: any) => t.name)).toEqual(['Stage', 'A', 'B']);
    // The first four lines are 'checking target 0' to 'checking target 3'. After them the first
    // stage moves from index 2 to the front, the second is removed from index 3, and only then are
    // the name and video state of the one that stayed put right.
    expect(lines.slice(4)).toEqual([
      'stage was at wrong index: 2',
      'removing extra stage at index 3',
      'stage had wrong name: Bühne',
      'stage had invalid videoState: maybe'
    ]);
    expect(fix(project(target({}))).json.targets[0]).toMatchObject({isStage: true, costumes: [{name: 'backdrop1'}]});
  });

  // Each row gives the spoiled members, what they must become and the exact log. Assets are walked
  // from last to first, so costume 1 is logged before costume 0. Among the values, `[2]` turns
  // into '2' and null into 'null'. The comment of 8001 characters keeps 8000, and the one left
  // over goes in front of the old `extraText`, which makes 'xy'.
  it.each<[string, any, object, string[]]>([
    [
      'costume formats',
      {
        costumes: [
          {...costume, dataFormat: 'webp', md5ext: 'a.svg'},
          {...costume, name: 'd', dataFormat: 'webp'},
          {...costume, name: 'e', dataFormat: 'jpeg'}
        ]
      },
      {costumes: [{dataFormat: 'svg'}, {dataFormat: 'png'}, {dataFormat: 'jpeg'}]},
      ['costume 1 is bitmap, had invalid dataFormat webp', 'costume 0 is vector, had invalid dataFormat webp']
    ],
    [
      'costumes without a file',
      {costumes: [{name: 'x', dataFormat: 'svg'}]},
      {costumes: [{name: 'costume1'}]},
      ['costume 0 was missing assetId, deleted', 'costumes was empty, adding empty costume']
    ],
    [
      'equal costumes and sounds',
      {
        costumes: [costume, {...costume}],
        sounds: [
          {...costume, dataFormat: 'ogg'},
          {...costume, dataFormat: 'ogg'}
        ]
      },
      {costumes: [{name: 'c'}, {name: 'c2'}], sounds: [{name: 'c'}, {name: 'c2'}]},
      []
    ],
    [
      'places',
      {x: '12', y: null, layerOrder: 0, rotationStyle: 'x'},
      {x: 12, y: 0, layerOrder: 1, rotationStyle: 'all around'},
      [
        'sprite had invalid layerOrder',
        'sprite had invalid rotation style x',
        'target x was string: 12',
        'target y was object: null'
      ]
    ],
    [
      'values',
      {variables: {v: [1, [2]]}, lists: {l: ['l', [1, null]], m: ['m', 5]}},
      {variables: {v: ['1', '2']}, lists: {l: ['l', [1, 'null']], m: ['m', []]}},
      [
        'variable or list v name was not a string',
        'variable v value was not a Scratch-compatible value',
        'list l index 1 was not a Scratch-compatible value',
        'list m value was not an array'
      ]
    ],
    [
      'blocks',
      {
        blocks: {
          a: {inputs: {I: [3, [12, 'v', 5], [9, '#1aF']]}, fields: {}},
          b: [12, 'v', 5, 0, 0],
          stop: {opcode: 'control_stop', inputs: {}, fields: {STOP_OPTION: ['other scripts in stage']}}
        }
      },
      {blocks: {a: {inputs: {I: [3, null, [9, '#11aaff']]}}, stop: {mutation: {hasnext: 'true'}}}},
      [
        'deleting compressed variable or list reference with non-string ID',
        'color native had invalid value',
        'deleting compressed variable or list reference with non-string ID',
        '(spork) generating mutation on control_stop block stop'
      ]
    ],
    [
      'comments',
      {comments: {c: {text: 'x'.repeat(8001), extraText: 'y'}}},
      {comments: {c: {text: 'x'.repeat(8000), extraText: 'xy'}}},
      ['comment c had length 8001']
    ]
  ])('mends %s', (_name, entry, expected, log) => {
    // Rows share the `costume` object, and the repair changes what it gets, so each works on a
    // clone.
    const {json, lines} = fix(target(structuredClone(entry)));
    expect(json).toMatchObject(expected);
    // The comparison is exact, so a repair that logs anything beyond the expected lines fails too.
    // The first line comes from the `name` at the top level, which marks a sprite.
    expect(lines).toEqual(['project is a sprite', ...log]);
  });

  // On the default platform the same value would become the text '1'.
  it('keeps lists in variables where the platform has them', () =>
    expect(fix(target({variables: {v: ['v', [1]]}}), 'zepharion').json.variables.v[1]).toEqual([1]));

  it('drops monitors of extensions that the project does not have', () => {
    // `data` is a core category and `own` is listed by the project below, so only `foo` is
    // unknown. The number in the log is the place in the original list.
    const monitors = [{opcode: 'data_variable'}, {opcode: 'foo_bar'}, {opcode: 'own_x'}];
    const {json, lines} = fix({...project(stage()), monitors, extensions: ['own']});
    expect(json.monitors).toEqual([monitors[0], monitors[2]]);
    expect(lines).toContain('removed monitor 1 from unknown extension foo');
  });

  // In these cases no sensible value can be guessed: a native with an unknown code, one that is
  // too short, or a list that is something else entirely.
  it.each<[unknown, string]>([
    [5, 'Unable to tell how to interpret input as JSON'],
    [{objName: 'Stage'}, 'Scratch 2 (sb2) projects not supported'],
    [{}, 'targets is not an array'],
    [{targets: []}, 'targets is empty'],
    [project(target({blocks: {a: {inputs: {I: [1, [14]]}, fields: {}}}})), 'Unknown native type: 14'],
    [project(target({blocks: {a: {inputs: {I: [1, [4]]}, fields: {}}}})), 'Number native is of unexpected length: 1'],
    [{...project(stage()), extensions: [1]}, 'extension 0 is not a string'],
    [target({sounds: {}}), 'sounds is not an array']
  ])('gives up on %j', (json, message) => expect(() => fixJSON(json)).toThrow(message));

  // The platform is looked up before the input is examined; otherwise `{}` would fail for its
  // missing targets.
  it('knows its platforms', () => expect(() => fixJSON({}, {platform: 'moon'})).toThrow('Unknown platform: moon'));
});
