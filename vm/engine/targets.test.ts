/*
 * Checks how sprites, clones, monitors and variadic blocks treat odd input and stay in step with
 * each other. Before each test a fresh Runtime is made; createSprite then adds a target with three
 * costumes, the test calls its setters, and the state left behind is compared. Where drawing
 * matters, a recording renderer is put on the runtime before the sprite is made, and its calls
 * record tells what was last passed to it.
 */
import {beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {interpolate, setupInitialState} from './interpolation';
import {Runtime} from './runtime';
import type {DrawableTarget} from '../../project/drawable-target';
import {MonitorRecord} from '../../project/monitor-record';
import {MonitorStateMap} from '../../project/monitor-state-map';
import type {CostumeRecord} from '../../project/records';
import {Sprite} from '../../project/sprite';
import {variadicItemCount} from '../../project/variadic-items';

const costume = (name: string): CostumeRecord => ({
  name,
  assetId: name,
  dataFormat: 'svg',
  md5: `${name}.svg`,
  skinId: 1
});

/** A renderer that keeps the last call of each kind and says what it is told to say. */
function createRenderer(skinSize: [number, number], bounds = {left: -240, right: 240, top: 180, bottom: -180}): any {
  const calls: Record<string, any[]> = {};
  const answers: Record<string, any> = {
    createDrawable: 7,
    getCurrentSkinSize: skinSize,
    getBounds: bounds,
    setDrawableOrder: 1
  };
  return new Proxy(
    {calls},
    {
      // Names that the target lacks become functions, so code may call renderer methods that have
      // no entry in answers; those return undefined.
      get: (target, name: string) =>
        name in target
          ? target[name as 'calls']
          : (...args: any[]) => {
              // Arrays are copied so that the record keeps what was passed, even if the caller
              // fills the same array again.
              calls[name] = args.map(arg => (Array.isArray(arg) ? [...arg] : arg));
              return name === 'getFencedPositionOfDrawable' ? args[1] : answers[name];
            },
      // Assignments are dropped, but the trap has to return true: in strict mode false would make
      // them throw a TypeError.
      set: () => true
    }
  );
}

function createSprite(runtime: Runtime, name: string, isStage = false): DrawableTarget {
  const sprite = new Sprite(null, runtime);
  sprite.name = name;
  sprite.costumes = ['a', 'b', 'c'].map(costume);
  const target = sprite.createClone();
  target.isStage = isStage;
  runtime.addTarget(target);
  return target;
}

let runtime: Runtime;
beforeEach(() => {
  runtime = new Runtime();
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
});

describe('targets', () => {
  // Directions end up above -180 and at most 180: 181 less a full turn is -179, and -180 becomes
  // 180. Numbers that are not finite give 90.
  it.each([
    [-180, 180],
    [181, -179],
    [540, 180],
    [NaN, 90],
    [Infinity, 90]
  ])('pointed to %d point to %d', (degrees, expected) => {
    const target = createSprite(runtime, 'A');
    target.setDirection(degrees);
    expect(target.direction).toBe(expected);
  });

  // Indexes are rounded, then wrap around the three costumes: 1.5 gives 2, 3 gives 0 and -1 gives
  // 2. NaN and Infinity give 0.
  it.each([
    [-1, 2],
    [3, 0],
    [1.5, 2],
    [NaN, 0],
    [Infinity, 0]
  ])('switch to costume %d of three as %d', (index, expected) => {
    const target = createSprite(runtime, 'A');
    target.setCostume(index);
    expect(target.currentCostume).toBe(expected);
  });

  // Fenced limits depend on the costume: 100 by 10 shrinks no further than 50 percent, where its
  // short side is 5, and 480 by 360 stops growing at 150 percent, which is 720 by 540. A costume
  // of 0 by 0 gives 100. Unfenced, 100000 is kept and -5 becomes 0.
  it.each<[number, [number, number], boolean, number]>([
    [1, [100, 10], true, 50],
    [100000, [480, 360], true, 150],
    [1, [0, 0], true, 100],
    [-5, [100, 10], false, 0],
    [100000, [480, 360], false, 100000]
  ])('of size %d with costume %j, fenced %s, become %d', (size, skin, fencing, expected) => {
    runtime.renderer = createRenderer(skin);
    runtime.setRuntimeOptions({fencing});
    const target = createSprite(runtime, 'A');
    target.setSize(size);
    expect(target.size).toBeCloseTo(expected);
  });

  it('face left without turning, and move only by force while dragged', () => {
    const renderer = (runtime.renderer = createRenderer([10, 10]));
    const target = createSprite(runtime, 'A');
    target.setRotationStyle('left-right');
    target.setDirection(-90);
    // Facing left is drawn as a negative x scale while the drawable keeps direction 90. The 7 is
    // what createDrawable answered.
    expect(renderer.calls.updateDrawableDirectionScale).toEqual([7, 90, [-100, 100]]);
    target.startDrag();
    target.setXY(5, 5);
    expect([target.x, target.sprite.getTouchingCandidates()]).toEqual([0, []]);
    target.setXY(5, 5, true);
    expect(target.x).toBe(5);
    expect(target.isTouchingEdge()).toBe(false);
    // The renderer's bounds fill the stage exactly. Going from (5, 5) to (10, 0) would push them 5
    // past the right and 5 past the bottom edge, so both are taken back.
    expect(target.keepInFence(10, 0)).toEqual([5, 5]);
  });

  it('are drawn between two steps while interpolation is on', () => {
    const renderer = (runtime.renderer = createRenderer([10, 10]));
    const target = createSprite(runtime, 'A');
    runtime.setInterpolation(true);
    target.setDirection(170);
    // Records where the step starts, so it has to come before the moves that are to be
    // interpolated.
    setupInitialState(runtime);
    target.setXY(10, 0);
    target.setDirection(-170);
    interpolate(runtime, 0.5);
    // Halfway from 170 to -170 is 180, the short way round; the plain mean of the two numbers
    // would be 0.
    expect([renderer.calls.updateDrawablePosition, renderer.calls.updateDrawableDirectionScale[1]]).toEqual([
      [7, [5, 0]],
      180
    ]);
    runtime.setInterpolation(false);
    expect([renderer.calls.updateDrawablePosition, target.interpolationData]).toEqual([[7, [10, 0]], null]);
  });

  it('tell what the user changed', () => {
    const changes: any[] = [];
    runtime.on('SPRITE_INFO_CHANGED', (_target, change) => changes.push(change));
    const target = createSprite(runtime, 'A');
    target.setXY(1, 2);
    target.postSpriteInfo({y: 9, size: 100});
    expect(changes).toEqual([{y: 9}]);
  });

  it('keep what is shown when costumes go, and the last one', () => {
    const target = createSprite(runtime, 'A');
    target.setCostume(2);
    expect([target.deleteCostume(0)?.name, target.currentCostume]).toEqual(['a', 1]);
    // Deleting the shown costume c, the last in the list, falls back to b at index 0. Deleting b
    // as well is refused with null.
    expect([target.deleteCostume(1)?.name, target.currentCostume, target.deleteCostume(0)]).toEqual(['c', 0, null]);
    target.addCostume(costume('b'));
    target.addCostume(costume('b2'));
    expect(target.getCostumes().map(({name}) => name)).toEqual(['b', 'b2', 'b3']);
    // Place 9 is cut to the last one, and the current index follows b there. For the last costume,
    // place 5 comes to where it already is, which counts as no move.
    expect([target.reorderCostume(0, 9), target.getCurrentCostume().name, target.reorderCostume(2, 5)]).toEqual([
      true,
      'b',
      false
    ]);
  });

  it('take a renamed backdrop along in every sprite', () => {
    const stage = createSprite(runtime, 'Stage', true);
    const sprite = createSprite(runtime, 'A');
    sprite.blocks.createBlock({
      id: 'm',
      opcode: 'looks_backdrops',
      next: null,
      parent: null,
      inputs: {},
      shadow: true,
      topLevel: false,
      fields: {BACKDROP: {name: 'BACKDROP', value: 'a'}}
    });
    // The stage already has a b, so the new name becomes b2. The sprite's block has to get this
    // final name, not the one asked for.
    stage.renameCostume(0, 'b');
    expect([stage.getCostumes()[0].name, sprite.blocks.getBlock('m')!.fields.BACKDROP.value]).toEqual(['b2', 'b2']);
  });

  it('keep their order of running in step with their layers', () => {
    const [stage, a, b, c] = ['Stage', 'A', 'B', 'C'].map((name, i) => createSprite(runtime, name, i === 0));
    const order = (): string => runtime.executableTargets.map(target => target.getName()).join(' ');
    c.goToBack();
    expect(order()).toBe('Stage C A B');
    a.goToFront();
    expect(order()).toBe('Stage C B A');
    // Ten layers back stops just in front of the stage, which keeps the first place.
    b.goBackwardLayers(10);
    expect(order()).toBe('Stage B C A');
    c.goForwardLayers(NaN);
    expect([order(), stage.makeClone()]).toEqual(['Stage B C A', null]);
  });

  it('copy variables for clones, and dispose of the sounds with the last instance', () => {
    const target = createSprite(runtime, 'A');
    target.createVariable('v', 'list', 'list');
    target.variables.v.value.push(1);
    target.updateEdgeActivatedValue('hat', true);
    target.volume = 30;
    const clone = target.makeClone()!;
    runtime.addTarget(clone);
    clone.variables.v.value.push(2);
    // The list is copied, so the 2 reaches only the clone's. The volume of 30 is not passed on:
    // the clone has 100.
    expect([target.variables.v.value, clone.volume, clone.hasEdgeActivatedValue('hat')]).toEqual([[1], 100, true]);
    const dispose = vi.fn();
    target.sprite.soundBank = {dispose, stopAllSounds: vi.fn()} as never;
    runtime.disposeTarget(target);
    expect([runtime._cloneCounter, runtime.getSpriteTargetByName('A')]).toEqual([1, clone]);
    runtime.disposeTarget(clone);
    expect([runtime._cloneCounter, dispose.mock.calls.length]).toEqual([0, 1]);
  });
});

describe('monitors', () => {
  it('change only by other values', () => {
    const state = new MonitorStateMap();
    state.set('m', {id: 'm', visible: false, value: NaN});
    const record = state.get('m')!;
    expect([record.visible, record.mode, record.sliderMax, record.x, state.dirty]).toEqual([
      false,
      'default',
      100,
      null,
      true
    ]);
    state.dirty = false;
    // None of these is a change: NaN counts as equal to NaN, undefined is passed over, and x is
    // null already.
    state.set('m', {value: NaN, visible: undefined, x: null});
    expect(state.dirty).toBe(false);
    const snapshot = state.shallowClone();
    state.set('m', {value: 'NaN'});
    // The snapshot shares its records with the original, so it shows the later value, but its
    // dirty flag is its own.
    expect([state.dirty, snapshot.get('m')!.value, snapshot.dirty]).toEqual([true, 'NaN', false]);
    expect(MonitorRecord.externalDeltaToJS(new Map([['id', 'm']]))).toEqual({id: 'm'});
  });
});

// Counts are cut to whole numbers and held between 2 and 20; a missing or unreadable one gives 2.
it.each([
  [undefined, 2],
  ['1', 2],
  ['5', 5],
  ['3.7', 3],
  ['25', 20],
  ['x', 2]
])('counts %j operands as %d', (itemcount, expected) =>
  expect(
    variadicItemCount({mutation: itemcount === undefined ? undefined : {tagName: 'mutation', children: [], itemcount}})
  ).toBe(expected)
);
