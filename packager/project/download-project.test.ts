import {expect, test} from 'vitest';
import {ZipArchive} from '../../storage/zip-archive';
import {idAt, IdGenerator} from './block-ids';
import {downloadProject} from './download-project';

const encode = (project: object): Uint8Array => new TextEncoder().encode(JSON.stringify(project));

test('block ids are counted like the columns of a table', () => {
  expect([0, 76, 77, 153, 154, 6005, 6006].map(idAt)).toEqual(['a', '~', 'aa', 'a~', 'ba', '~~', 'aaa']);
  const ids = new IdGenerator();
  for (let i = 0; i < 1162; i++) ids.addReference(`block ${i}`);
  ids.generateNewIds();
  expect(ids.getNewId('block 1160')).toBe('og');
});

test('a project is made small, and what it uses is told', async () => {
  const project = {
    targets: [
      {
        isStage: true,
        variables: {v1: ['☁ score', 5], v2: ['lives', 3]},
        blocks: {
          top: {opcode: 'event_whenflagclicked', next: 'say', parent: null, inputs: {}, topLevel: true, x: 4, y: 5},
          say: {
            opcode: 'looks_say',
            next: null,
            parent: 'top',
            inputs: {MESSAGE: [3, 'join', [10, 'Hi']]},
            shadow: false,
            topLevel: false,
            comment: 'c1'
          },
          join: {opcode: 'operator_join', next: null, parent: 'say', inputs: {STRING1: [1, [10, 'say']]}},
          loose: [12, 'lives', 'v2', 10, 20]
        },
        comments: {c1: {text: 'hello'}, c2: {text: 'Settings\n{} // _zpconfig_'}}
      },
      {
        isStage: false,
        variables: {v3: ['☁ of a sprite', 1]},
        blocks: {
          hat: {opcode: 'event_whenflagclicked', parent: null, topLevel: true, comment: 'c4'},
          lost: {opcode: 'event_whenflagclicked', parent: null, topLevel: false}
        },
        comments: {c3: {blockId: 'hat', text: 'hello'}, c4: {blockId: 'hat', text: 'Slow\nzp nocompile'}}
      }
    ],
    monitors: [{value: ['a']}, {value: 'b', opcode: 'sensing_loudness', visible: true}],
    extensions: ['music', 'steamworks'],
    extensionURLs: {one: 'https://example.org/one.js'},
    meta: {semver: '3.0.0', vm: '1', agent: 'me'}
  };
  const result = await downloadProject(encode(project));
  expect(result).toMatchObject({
    type: 'sb3',
    analysis: {
      stageVariables: [
        {name: '☁ score', isCloud: true},
        {name: 'lives', isCloud: false}
      ],
      stageComments: ['Settings\n{} // _zpconfig_'],
      usesMusic: true,
      usesSteamworks: true,
      usesCamera: false,
      usesMicrophone: true,
      extensionURLs: {one: 'https://example.org/one.js'}
    }
  });
  const archive = await ZipArchive.open(new Uint8Array(result.arrayBuffer));
  const [stage, sprite, ...rest] = JSON.parse(
    new TextDecoder().decode(await archive.get('project.json')!.read())
  ).targets;
  expect(rest).toEqual([]);
  expect(stage.blocks).toEqual({
    b: {opcode: 'event_whenflagclicked', next: 'a', parent: null, inputs: {}, topLevel: true},
    a: {opcode: 'looks_say', next: null, parent: 'b', inputs: {MESSAGE: [3, 'c', [10, 'Hi']]}},
    c: {opcode: 'operator_join', next: null, parent: 'a', inputs: {STRING1: [1, [10, 'say']]}},
    d: [12, 'lives', 'v2', 10, 20]
  });
  expect(stage.variables.v1).toEqual(['☁ score', 5, true]);
  expect(Object.keys(stage.comments)).toEqual(['c2']);
  expect(sprite).toEqual({
    isStage: false,
    variables: {v3: ['☁ of a sprite', 1]},
    blocks: {
      e: {opcode: 'event_whenflagclicked', parent: null, topLevel: true},
      f: {opcode: 'event_whenflagclicked', parent: null, topLevel: false}
    },
    comments: {c4: {blockId: 'e', text: 'Slow\nzp nocompile'}}
  });
});

test('a project whose first target is a sprite has no stage', async () => {
  await expect(downloadProject(encode({targets: [{isStage: false}]}))).rejects.toThrow('Project does not have stage');
});

test('projects of Scratch 2 are looked through and stay as they are', async () => {
  const project = {
    objName: 'Stage',
    variables: [{name: '☁ best', isPersistent: true}, {name: 'now'}],
    scripts: [[0, 0, [['playDrum', 1]]]]
  };
  expect(await downloadProject(encode(project))).toMatchObject({
    type: 'blob',
    analysis: {
      stageVariables: [
        {name: '☁ best', isCloud: true},
        {name: 'now', isCloud: false}
      ],
      usesMusic: true
    }
  });
});
