/*
 * Exercises the runtime through its methods on a small project with a stage and one sprite, A,
 * built afresh for each test. Every emitted event is recorded, so tests can check which events
 * came, in what order, and that needless ones did not. The groups cover options and their storage
 * in the project, extensions and their palette definitions, and then names, frame timing and
 * requests.
 */
import {beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {MonitorRecord} from '../../project/monitor-record';
import {fetchWithTimeout, setFetch} from './fetch-with-timeout';
import {Runtime} from './runtime';
import {createSmallProject} from './small-project';

let runtime: Runtime;
let events: unknown[][];
beforeEach(() => {
  runtime = createSmallProject([{name: 'Stage'}, {name: 'A'}]).runtime;
  events = [];
  // Bound before the replacement below, which records an event and still passes it on to the
  // listeners. Events from building the project are not in the list.
  const emit = runtime.emit.bind(runtime);
  runtime.emit = (name, ...args) => {
    events.push([name, ...args]);
    return emit(name, ...args);
  };
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
  vi.spyOn(vmLog, 'error').mockImplementation(() => {});
});

describe('options', () => {
  it('refuse what the frame loop and the stage cannot serve', () => {
    // Three framerates give two events, at the limits 1 and 500, so one of the unusable values is
    // ignored. An infinite width refuses the whole size, 0.4 by 100.6 becomes 1 by 101, and
    // repeating that size tells nobody.
    runtime.setFramerate(-5);
    runtime.setFramerate(NaN);
    runtime.setFramerate(10000);
    runtime.setStageSize(Infinity, 5);
    runtime.setStageSize(0.4, 100.6);
    runtime.setStageSize(0.4, 100.6);
    expect(events).toEqual([
      ['FRAMERATE_CHANGED', 1],
      ['FRAMERATE_CHANGED', 500],
      ['STAGE_SIZE_CHANGED', 1, 101]
    ]);
  });

  it('move the monitors that have a place with the stage', () => {
    // Monitors move by half of what the stage gains: from 480 by 360 to 640 by 480, x goes from 10
    // to 10 + 80 and y from 20 to 20 + 60. A monitor without a place keeps its nulls.
    runtime.requestAddMonitor(new MonitorRecord({id: 'placed', x: 10, y: 20}));
    runtime.requestAddMonitor(new MonitorRecord({id: 'new'}));
    runtime.setStageSize(640, 480);
    expect(
      runtime
        .getMonitorState()
        .values()
        .map(({x, y}) => [x, y])
    ).toEqual([
      [90, 80],
      [null, null]
    ]);
    expect(events.map(([name]) => name)).toEqual(['MONITORS_UPDATE', 'STAGE_SIZE_CHANGED']);
  });

  it('travel with the project in a comment of the stage', () => {
    const stage = runtime.getTargetForStage()!;
    runtime.setFramerate(60);
    runtime.setRuntimeOptions({maxClones: Infinity, realLayerIndexes: false});
    runtime.storeProjectOptions({oveltTheme: {kind: 'standard'}});
    const [comment] = Object.values(stage.comments);
    expect(comment).toMatchObject({x: 50, y: 50, width: 350, height: 170});
    // The third line of the comment carries the options, followed by a marker. Infinity stands
    // there as a bare word, which plain JSON could not express.
    expect(comment.text.split('\n')[2]).toBe(
      '{"framerate":60,"runtimeOptions":{"maxClones":Infinity,"realLayerIndexes":false},' +
        '"oveltTheme":{"kind":"standard"}} // _zpconfig_'
    );
    // Other values are set first, so that the expected 60 and Infinity can come from nowhere but
    // the comment. `fencing` is not in the stored text and keeps its true.
    runtime.setFramerate(30);
    runtime.setRuntimeOptions({maxClones: 300});
    runtime.parseProjectOptions();
    expect([runtime.frameLoop.framerate, runtime.runtimeOptions.maxClones, runtime.runtimeOptions.fencing]).toEqual([
      60,
      Infinity,
      true
    ]);
    // The marker counts at the end of a line; with text after it, no options are found.
    comment.text = 'x // _zpconfig_ y';
    runtime.parseProjectOptions();
    expect(runtime.getStoredProjectOptions()).toBeNull();
    // A number written as a string is accepted, while a height of 0 is refused and leaves 360 in
    // place.
    comment.text = '{"width":"640","height":0} // _zpconfig_';
    runtime.parseProjectOptions();
    expect([runtime.stageWidth, runtime.stageHeight]).toEqual([640, 360]);
  });

  it('reach the renderer, whichever came first', () => {
    const renderer = {setLayerGroupOrdering() {}, offscreenTouching: false, useRealLayerIndexes: false};
    // Set before there is a renderer, so attaching it has to hand the options over.
    // `offscreenTouching` is the opposite of `fencing`.
    runtime.setRuntimeOptions({realLayerIndexes: true, fencing: false});
    runtime.attachRenderer(renderer as any);
    expect(renderer).toMatchObject({offscreenTouching: true, useRealLayerIndexes: true});
    // An undefined option must reach the renderer as false.
    runtime.setRuntimeOptions({realLayerIndexes: undefined, fencing: true});
    expect(renderer).toMatchObject({offscreenTouching: false, useRealLayerIndexes: false});
  });

  it('tell once of the first and the last cloud variable', () => {
    // The count goes 1, 2, 1, 0 in this test, and only the steps from 0 to 1 and from 1 to 0 make
    // an event. With a limit of 1, the first variable already uses up the room.
    runtime.cloudOptions.limit = 1;
    runtime.addCloudVariable();
    expect([runtime.canAddCloudVariable(), runtime.privacyRestrictionsActive]).toEqual([false, true]);
    runtime.cloudOptions.limit = Infinity;
    expect(runtime.canAddCloudVariable()).toBe(true);
    runtime.addCloudVariable();
    runtime.removeCloudVariable();
    runtime.removeCloudVariable();
    expect(events).toEqual([
      ['HAS_CLOUD_DATA_UPDATE', true],
      ['HAS_CLOUD_DATA_UPDATE', false]
    ]);
    expect(() => runtime.setExternalCommunicationMethod('mail', true)).toThrow('Unknown method: mail');
  });
});

describe('extensions', () => {
  const func = (): void => {};
  const register = (blocks: any[], more = {}): any => {
    runtime._registerExtensionPrimitives({id: 'foo', name: 'Foo', blocks, ...more});
    return runtime._blockInfo[0];
  };

  it('become definitions for the block editor', () => {
    const {
      blocks: [say, loop, menu, plain, broken]
    } = register(
      [
        {
          opcode: 'say',
          blockType: 'command',
          text: 'say [TEXT]',
          func,
          arguments: {TEXT: {type: 'string', defaultValue: '<hi>'}}
        },
        {opcode: 'twice', blockType: 'loop', text: ['do', 'again'], func},
        {opcode: 'pick', blockType: 'reporter', text: '[M]', func, arguments: {M: {menu: 'm', defaultValue: 'b'}}},
        {opcode: 'plain', blockType: 'reporter', text: 'plain', func},
        {opcode: 'bad', blockType: 'command', text: '[M]', func, arguments: {M: {menu: 'bad'}}}
      ],
      {blockIconURI: 'icon', menus: {m: {items: ['a', {text: 'B', value: 'b'}]}}}
    );
    // The icon takes the first two places of the message, so the argument becomes %3 and `args0`
    // has three entries.
    expect(say.json).toMatchObject({
      type: 'foo_say',
      message0: '%1 %2 say %3',
      previousStatement: null,
      nextStatement: null
    });
    expect(say.json.args0).toHaveLength(3);
    // The angle brackets of the default value must be escaped, or they would be read as elements
    // of the XML.
    expect(say.xml).toBe(
      '<block type="foo_say"><value name="TEXT"><shadow type="text"><field name="TEXT">&lt;hi&gt;</field></shadow></value></block>'
    );
    // A loop alternates texts with places: the first text, the branch, the second text, and last a
    // row for the repeat arrow.
    expect([0, 1, 2, 3].map(i => loop.json[`message${i}`])).toEqual(['%1 %2 do', '%1', 'again', '%1']);
    expect([loop.json.args1[0].name, loop.json.args3[0].src, loop.json.lastDummyAlign3]).toEqual([
      'SUBSTACK',
      'media://repeat.svg',
      'RIGHT'
    ]);
    // A plain menu item serves as both label and value, while an object gives them separately. A
    // reporter with an argument gets no monitor checkbox, unlike `plain` below.
    expect([menu.json.args0[2].options, menu.json.checkboxInFlyout]).toEqual([
      [
        ['a', 'a'],
        ['B', 'b']
      ],
      undefined
    ]);
    // A block that names a menu the extension lacks is still defined, so one mistake does not cost
    // the whole category.
    expect([plain.json.checkboxInFlyout, broken.json.type]).toEqual([true, 'foo_bad']);
    expect(runtime.getLabelForOpcode('foo_plain')).toEqual({category: 'extension', label: 'Foo: plain'});
    expect(runtime.getLabelForOpcode('motion_xposition')).toBeUndefined();
  });

  it('leave with all that they registered', () => {
    register([
      {opcode: 'when', blockType: 'hat', text: 'when', func},
      {opcode: 'event', blockType: 'event', text: 'event'}
    ]);
    // The hat has a function and is polled. The event has none, so it neither joins the polling
    // nor gets a primitive.
    expect([
      runtime.getIsEdgeActivatedHat('foo_when'),
      runtime.getIsEdgeActivatedHat('foo_event'),
      runtime.getOpcodeFunction('foo_event')
    ]).toEqual([true, false, undefined]);
    const polled = runtime._edgeActivatedHats.length;
    runtime._refreshExtensionPrimitives({
      id: 'foo',
      name: 'Foo',
      blocks: [{opcode: 'when', blockType: 'hat', text: 'when', func}]
    });
    // Refreshing must not list `foo_when` for polling a second time, and it drops the event that
    // the new definition no longer has.
    expect([runtime._edgeActivatedHats.length, runtime.getIsHat('foo_event')]).toEqual([polled, false]);
    // Shares its first letters with the extension id but lacks the underscore after them, so
    // removing `foo` must leave it.
    runtime._primitives.foobar_x = func;
    runtime._unregisterExtensionPrimitives('foo');
    expect([
      runtime.getIsHat('foo_when'),
      runtime._edgeActivatedHats.includes('foo_when'),
      'foobar_x' in runtime._primitives
    ]).toEqual([false, false, true]);
  });

  it('keep signs in their texts, and a place for a picture that is missing', () => {
    // The percent sign of the text is doubled so that it is not taken for a place, and the
    // argument then gets %1.
    const {json} = register([{opcode: 'a', text: '50%1 of [A]', func, arguments: {A: {type: 'image'}}}]).blocks[0];
    expect([json.message0, json.args0]).toEqual(['50%%1 of %1', [expect.objectContaining({src: expect.any(String)})]]);
    expect(json.args0[0].src).not.toBe('');
  });

  it('stand in the palette as ordered, filtered for the target', () => {
    for (const id of ['a', 'b', 'c']) {
      runtime._registerExtensionPrimitives({
        id,
        name: id,
        blocks: [{opcode: 'x', blockType: 'command', text: 'x', func, filter: ['sprite']}]
      });
    }
    // `c` is not in the given order and comes before those that are.
    runtime._setExtensionOrder(['b', 'a']);
    expect(runtime.getBlocksXML().map(({id}) => id)).toEqual(['c', 'b', 'a']);
    expect(runtime.getBlocksXML(runtime.getTargetForStage())[0].xml).not.toContain('c_x');
    // Both addon blocks gather in a single category at the front of the palette.
    for (const procedureCode of ['one %s', 'two'])
      runtime.addAddonBlock({procedureCode, arguments: ['x'], callback: func});
    expect([runtime._blockInfo[0].id, runtime._blockInfo[0].blocks.length]).toEqual(['a-b', 2]);
    expect(runtime.getAddonBlock('one %s')!.namesIdsDefaults).toEqual([['x'], ['arg0'], ['']]);
    // An object inherits a property of this name, so a careless lookup would find something.
    expect(runtime.getAddonBlock('constructor')).toBeNull();
  });
});

it('finds free names for global variables and ids for monitors', () => {
  // A taken name that ends in a number counts on from there: the second 'score2' becomes 'score4',
  // not 'score22', because 'score3' is taken by then.
  for (const name of ['score', 'score2', 'score', 'score2']) runtime.createNewGlobalVariable(name);
  expect(Object.values(runtime.getTargetForStage()!.variables).map(({name}) => name)).toEqual([
    'score',
    'score2',
    'score3',
    'score4'
  ]);
  // The value of CURRENTMENU goes into the id in lower case; the other field's value stays as it
  // is.
  expect(runtime.monitorIdForBlock('abc', {CURRENTMENU: {value: 'YEAR'}, X: {value: 'A b'}})).toBe('abc_year_A b');
});

it.each([30, 60, 144, 200])('takes %i steps a second, also without a stage', framerate => {
  // The fake clock must be in place before the loop sets its timers.
  vi.useFakeTimers();
  runtime.setFramerate(framerate);
  let steps = 0;
  runtime._step = () => {
    steps++;
  };
  runtime.start();
  // A second start must not add another loop; the list of events below has one RUNTIME_STARTED.
  runtime.start();
  vi.advanceTimersByTime(5000);
  runtime.quit();
  const atEnd = steps;
  // Time passes after quitting to show that no timer is left: the step count must stay the same.
  vi.advanceTimersByTime(100);
  vi.useRealTimers();
  expect(steps).toBe(atEnd);
  // Leaves room for two steps either way: at 60 a second, 298 to 302 steps in five seconds.
  expect(Math.abs(steps - 5 * framerate)).toBeLessThan(3);
  expect(events.map(([name]) => name)).toEqual(['FRAMERATE_CHANGED', 'RUNTIME_STARTED', 'RUNTIME_STOPPED']);
  expect(runtime.currentStepTime).toBe(1000 / framerate);
});

it("gives steps at the display's pace no more time than a tenth of a second", () => {
  const {frameLoop} = runtime;
  // A framerate of 0 stands for the display's pace, where the time of a step is measured. The
  // first step would count a long gap and is cut to 100 ms; the second gets 5016 - 5000 = 16.
  runtime.setFramerate(0);
  const times = [5000, 5016].map(now => {
    frameLoop.now = () => now;
    frameLoop.renderCallback();
    return runtime.currentStepTime;
  });
  expect(times).toEqual([100, 16]);
});

it('gives up on requests in time and counts those that fail', async () => {
  // This request never settles, so nothing but the timeout of 5 ms can end the wait.
  setFetch(() => new Promise(() => {}));
  await expect(fetchWithTimeout('x', {}, 5)).rejects.toThrow('Fetch timed out after 5 ms');
  // The caller still receives the error, yet the request counts as finished, so progress can reach
  // its total.
  await expect(runtime.wrapAssetRequest(() => Promise.reject(new Error('no')))).rejects.toThrow('no');
  expect([runtime.finishedAssetRequests, runtime.totalAssetRequests]).toEqual([1, 1]);
});
