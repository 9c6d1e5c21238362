/*
 * Feeds small hand-written Scratch 2 projects to deserialize and checks the targets, blocks,
 * comments and monitors that come out. The builders make a minimal stage or sprite, a case
 * overrides the parts it cares about, and read runs the result against an archive with one
 * picture. Expectations find blocks by opcode, by position or by following the ids in inputs and
 * fields, since the ids are not known beforehand. The last case calls the block look-up directly,
 * without a project.
 */
import {beforeAll, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {writeZip, ZipArchive} from '../../storage/zip-archive';
import {TestRuntime} from '../test-runtime';
import {generateExtensionId, lookUpBlock} from './block-map';
import {deserialize} from './read-project';

const costume = {
  costumeName: 'c',
  baseLayerID: 0,
  baseLayerMD5: `${'0'.repeat(32)}`,
  bitmapResolution: 2,
  rotationCenterX: 10,
  rotationCenterY: 10
};
const stage = (entry: object = {}): any => ({
  objName: 'Stage',
  costumes: [costume],
  currentCostumeIndex: 0,
  penLayerMD5: null,
  tempoBPM: 60,
  children: [],
  ...entry
});
const sprite = (entry: object = {}): any => ({objName: 'Cat', costumes: [costume], currentCostumeIndex: 0, ...entry});

/**
 * blocks runs parallel to targets, so blocks[1] holds the records of targets[1]. Set isSprite when
 * the root of the json is a sprite. The default runtime is created per call, so two reads in one
 * case stay apart.
 */
async function read(json: any, runtime = new TestRuntime(), isSprite = false) {
  const archive = await ZipArchive.open(
    await writeZip([{name: '0.png', data: Uint8Array.of(1), compression: 'STORE'}])
  );
  const {targets, extensions} = await deserialize(json, runtime.asInterface(), isSprite, archive);
  return {runtime, targets, extensions, blocks: targets.map(target => Object.values(target.blocks._blocks))};
}
/**
 * Puts the blocks into a single script at 10, 20, which the scales 1.5 and 2.2 turn into the 15,
 * 44 expected further down. The result is spread into a stage or sprite entry.
 */
const scripts = (...blocks: any[]): any => ({scripts: [[10, 20, blocks]]});

beforeAll(() => {
  // Some cases pass unknown commands or a broken picture on purpose, so both channels are muted to
  // keep the output readable.
  for (const channel of ['warn', 'error'] as const) vi.spyOn(vmLog, channel).mockImplementation(() => {});
});

describe('Scratch 2 projects', () => {
  it('become targets with their state', async () => {
    const {targets} = await read(
      stage({
        objName: 'Hintergrund',
        videoAlpha: 0.25,
        info: {videoOn: true},
        children: [
          sprite({
            objName: 'B',
            indexInLibrary: 2,
            scratchX: 5,
            direction: 190,
            scale: 0.5,
            rotationStyle: 'leftRight',
            currentCostumeIndex: 7
          }),
          sprite({objName: 'A', indexInLibrary: 1})
        ]
      })
    );
    // indexInLibrary decides the order of the targets, so A comes before B, while the layer
    // follows the order of children: B stands first there and gets 1, A gets 2. The stage is named
    // Stage whatever its objName says.
    expect(targets.map(({sprite: {name}, layerOrder}) => [name, layerOrder])).toEqual([
      ['Stage', 0],
      ['A', 2],
      ['B', 1]
    ]);
    expect(targets[0]).toMatchObject({isStage: true, tempo: 60, videoTransparency: 75, videoState: 'on'});
    // A direction of 190 wraps to 190 - 360 = -170, scale 0.5 becomes size 50, and costume index 7
    // ends at 0, the one costume there is.
    expect(targets[2]).toMatchObject({x: 5, direction: -170, size: 50, rotationStyle: 'left-right', currentCostume: 0});
    expect(targets[0].getCostumes()[0]).toMatchObject({
      rotationCenterX: 480,
      rotationCenterY: 360,
      dataFormat: 'png',
      asset: {data: Uint8Array.of(1)}
    });
  });

  it('share variables by name, and messages whatever their case', async () => {
    const {targets, blocks} = await read(
      stage({
        variables: [{name: 'v', value: 3, isPersistent: true}],
        children: [
          sprite({
            variables: [{name: 'own', value: 1, isPersistent: true}],
            ...scripts(
              ['setVar:to:', 'v', 1],
              ['broadcast:', 'Go'],
              ['broadcast:', 'go'],
              ['broadcast:', ''],
              ['broadcast:', 'message1']
            )
          })
        ]
      })
    );
    const {variables} = targets[0];
    // Go and go share one entry. The empty message needs an unused name, and as message1 belongs
    // to a later block it becomes message2, so looking at earlier blocks alone would not be enough
    // to name it.
    expect(Object.values(variables).map(({name, type, isCloud}) => [name, type, isCloud])).toEqual([
      ['v', '', true],
      ['go', 'broadcast_msg', false],
      ['message1', 'broadcast_msg', false],
      ['message2', 'broadcast_msg', false]
    ]);
    expect(Object.values(targets[1].variables)).toMatchObject([{name: 'own', isCloud: false}]);
    const menus = blocks[1]
      .filter(({opcode}) => opcode === 'event_broadcast_menu')
      .map(({fields}) => fields.BROADCAST_OPTION);
    expect(menus.map(({value}) => value)).toEqual(['Go', 'go', 'message2', 'message1']);
    expect(menus.every(({id}) => variables[id!])).toBe(true);
    expect(variables[blocks[1][0].fields.VARIABLE.id!].name).toBe('v');
  });

  it('give variables that no object lists to the one whose scripts set them', async () => {
    const sets = scripts(['setVar:to:', 'x', 1], ['append:toList:', 1, 'l']);
    const children = [sprite(sets), sprite({...sets, objName: 'Dog'})];
    const {targets} = await read(stage({...scripts(['setVar:to:', 'all', 1]), children}));
    const ids = targets.map(({variables}) => Object.values(variables).map(({name, type}) => [name, type]));
    // x and l are made separately in each sprite that sets them, not shared through the stage,
    // which gets just the variable of its own script.
    expect(ids).toEqual([
      [['all', '']],
      ...Array(2).fill([
        ['x', ''],
        ['l', 'list']
      ])
    ]);
    const lone = await read(sprite(sets), new TestRuntime(), true);
    expect(lone.targets[0].variables).toEqual({});
  });

  it('attach comments to the blocks that they count', async () => {
    const comment = (index: number, text: string): any => [10, 20, 100, 100, true, index, text];
    // The blocks count from 0: doForeverIf, 1 the comparison, 2 timer, 3 show, 4 hide, 5
    // noSuchBlock, 6 nextScene. The unknown command makes no block but still takes its number, or
    // the comment for 6 would miss nextScene.
    const {targets, blocks} = await read(
      stage({
        ...scripts(['doForeverIf', ['>', ['timer'], 5], [['show']]], ['hide'], ['noSuchBlock'], ['nextScene']),
        scriptComments: [
          comment(4, 'earlier'),
          comment(4, 'hide'),
          comment(5, 'lost'),
          comment(6, 'next'),
          comment(99, 'past'),
          comment(-1, 'free')
        ]
      })
    );
    const byText = Object.fromEntries(Object.values(targets[0].comments).map(c => [c.text, c]));
    const opcodeOf = (text: string): string | undefined =>
      blocks[0].find(({id}) => id === byText[text].blockId)?.opcode;
    expect(['hide', 'next'].map(opcodeOf)).toEqual(['looks_hide', 'looks_nextbackdrop']);
    // A block holds one comment, so the later of the two for number 4 wins. The one it displaces,
    // the one on the unknown command and the one past the last block are released at 0, 0.
    for (const text of ['earlier', 'lost', 'past']) expect(byText[text]).toMatchObject({blockId: null, x: 0, y: 0});
    expect(byText.free).toMatchObject({x: 15, y: 44, width: 150});
  });

  it('bring custom blocks, old blocks and covered slots over', async () => {
    const {blocks} = await read(
      stage(
        scripts(
          ['procDef', 'jump %n times %b', ['n', 'ok'], [1, false], true],
          ['call', 'jump %n times %b', ['+', 1, 2], ['getParam', 'ok', 'r']],
          ['setGraphicEffect:to:', 'ghost', 5],
          ['touchingColor:', -1],
          ['penColor:', 0xff123456],
          ['say:', ['castDigitToString:', ['timer']]],
          ['doIf', ['||', ['getParam', 'ok', 'r'], ['&&', ['mousePressed']]], [['stopAll']]]
        )
      )
    );
    const find = (opcode: string): any => blocks[0].find(block => block.opcode === opcode);
    expect(find('procedures_prototype')).toMatchObject({
      shadow: true,
      mutation: {proccode: 'jump %n times %b', argumentids: '["input0","input1"]', warp: true}
    });
    const reporters = Object.values(find('procedures_prototype').inputs).map((input: any) =>
      blocks[0].find(({id}) => id === input.block)
    );
    expect(reporters).toMatchObject([
      {opcode: 'argument_reporter_string_number', fields: {VALUE: {value: 'n'}}, shadow: true},
      {opcode: 'argument_reporter_boolean', fields: {VALUE: {value: 'ok'}}, parent: find('procedures_prototype').id}
    ]);
    expect(find('operator_or').inputs.OPERAND2.block).toBe(find('operator_and').id);
    // The sum covers the first slot, and the number beneath it gets the stock value 10, as the
    // file has none. A boolean slot has no shadow, and it makes a boolean reporter of getParam
    // although the block is marked r.
    const {input0, input1} = find('procedures_call').inputs;
    expect(blocks[0].find(({id}) => id === input0.block)!.opcode).toBe('operator_add');
    expect(blocks[0].find(({id}) => id === input0.shadow)).toMatchObject({
      opcode: 'math_number',
      fields: {NUM: {value: 10}}
    });
    expect([blocks[0].find(({id}) => id === input1.block)!.opcode, input1.shadow]).toEqual([
      'argument_reporter_boolean',
      null
    ]);
    expect(find('looks_say').inputs.MESSAGE.block).toBe(find('operator_join').id);
    expect(find('operator_join').inputs.STRING1.block).toBe(find('sensing_timer').id);
    expect(find('looks_seteffectto').fields.EFFECT.value).toBe('GHOST');
    // The low 24 bits count: -1 masks to ffffff, and 0xff123456 loses its leading ff.
    expect(blocks[0].filter(({opcode}) => opcode === 'colour_picker').map(({fields}) => fields.COLOUR.value)).toEqual([
      '#ffffff',
      '#123456'
    ]);
    expect(find('control_stop')).toMatchObject({fields: {STOP_OPTION: {value: 'all'}}, mutation: {hasnext: 'false'}});
    expect(blocks[0][0]).toMatchObject({topLevel: true, x: 15, y: 44});
  });

  it('turn watchers into monitors', async () => {
    const watcher = {
      target: 'Stage',
      cmd: 'getVar:',
      param: 'v',
      mode: 3,
      sliderMin: 1,
      sliderMax: 9,
      isDiscrete: true,
      x: 5,
      y: 6,
      visible: true
    };
    const {runtime, targets, extensions} = await read(
      stage({
        variables: [{name: 'v', value: 3}],
        lists: [{listName: 'l', contents: [1]}],
        children: [
          sprite(),
          watcher,
          {listName: 'l', x: 1, y: 2, width: 3, height: 4, visible: false},
          {...watcher, target: 'Cat', cmd: 'xpos', param: null},
          {...watcher, cmd: 'tempo', visible: false},
          {...watcher, cmd: 'senseVideoMotion'},
          {...watcher, cmd: 'unknown'}
        ]
      })
    );
    const [variableId, listId] = Object.keys(targets[0].variables);
    // The hidden list stays as a monitor while the hidden tempo watcher does not. The id of a
    // sprite's monitor starts with the id of its target, so the same reporter on two sprites would
    // not clash.
    expect(
      runtime
        .getMonitorState()
        .values()
        .map(({id, mode, opcode, spriteName}) => [id, mode, opcode, spriteName])
    ).toEqual([
      [variableId, 'slider', 'data_variable', null],
      [listId, 'list', 'data_listcontents', null],
      [`${targets[1].id}_xposition`, 'slider', 'motion_xposition', 'Cat']
    ]);
    expect(runtime.monitorBlocks.getBlock(listId)).toMatchObject({
      isMonitored: false,
      fields: {LIST: {value: 'l', id: listId}}
    });
    expect([...extensions.extensionIDs]).toEqual([]);
    const stray = await read(stage({children: [{...watcher, target: 'Nobody'}]}));
    expect(stray.runtime.getMonitorState().size).toBe(0);
  });

  it('open although a picture is damaged', async () => {
    // Hides the outer helper of the same name. The archive lists the entry normally, and the
    // failure comes when its data is read.
    const read = (): Promise<never> => Promise.reject(new Error('cut'));
    const archive = new ZipArchive([{name: '0.png', size: 1, compression: 'STORE', read}]);
    const runtime = new TestRuntime();
    const {targets} = await deserialize(stage(), runtime.asInterface(), false, archive);
    expect(targets[0].getCostumes()[0]).toMatchObject({
      assetId: runtime.storage.defaultAssetId.ImageBitmap,
      broken: {assetId: '0'.repeat(32)}
    });
  });

  it("leave a lone sprite's messages to the project that takes it in", async () => {
    const {targets, blocks} = await read(sprite(scripts(['whenIReceive', ''])), new TestRuntime(), true);
    expect(targets[0].variables).toEqual({});
    expect(blocks[0][0].fields.BROADCAST_OPTION).toMatchObject({value: 'message1', id: expect.any(String)});
  });
});

it("knows extension blocks by their extension's name", () => {
  // The extension's name contains a dot itself, so the name cannot simply end at the first one.
  for (const separator of ['.', '\u001f'])
    expect(lookUpBlock([`LEGO WeDo 2.0${separator}motorOn`, 'x'])!.opcode).toBe('wedo2_motorOn');
  expect(lookUpBlock(['My Ext.doThing', 1, 2])).toMatchObject({
    opcode: 'sbxmyext_doThing',
    argMap: [{inputName: '0', inputOp: 'text'}, {inputName: '1'}]
  });
  expect(lookUpBlock(['|', 1, 2])!.opcode).toBe('operator_or');
  // Plain objects inherit toString, so a table look-up without an own-property check would find a
  // function here.
  expect(lookUpBlock(['toString'])).toBeNull();
  expect(generateExtensionId('LEGO WeDo 2.0')).toBe('sbxlegowedo20');
});
