/*
 * Runs blocks by opcode in a small mocked world and checks what they answer, change or announce.
 * makeWorld joins plain target objects and a mocked runtime to the real I/O devices and block
 * packages; a test then calls run, the block works on util, and the test reads the targets, the
 * mock calls or the emitted events. Calls within one world share its util, stack frame, variables
 * and mock records, so their order counts. Groups other than the operators therefore make a new
 * world inside each test. Fake timers and replaced globals reach beyond a world, so the tests that
 * set them restore them at the end.
 */
import {describe, expect, it, vi} from 'vitest';
import {EventEmitter} from '../../common/event-emitter';
import {CustomAssetManager} from '../../project/custom-asset-manager';
import {Variable} from '../../project/variable';
import {Asset} from '../../storage/asset';
import {AssetType as assetTypes} from '../../storage/asset-type';
import {createIoDevices} from '../io';
import type {BlockFunction, BlockPackage} from './block-package';
import {blockPackages} from '.';

/**
 * Spread into each target so that no two share an effects object, and used again as the untouched
 * baseline when effects are compared.
 */
const effects = {color: 0, fisheye: 0, whirl: 0, pixelate: 0, mosaic: 0, brightness: 0, ghost: 0};

/** A stage of 480 by 360, a sprite "cat", and every block of the core categories by opcode. */
function makeWorld() {
  // One record for all targets of a world: a variable made through the cat is also found through
  // the stage, which the "lives" row of the sensing tests relies on.
  const variables: Record<string, Variable> = {};
  const makeTarget = (name: string, isStage: boolean, costumes: string[]): any => {
    const custom = new Map<string, unknown>();
    // Typed any and named so that the methods below can read and change the same object; the tests
    // also write its fields directly.
    const target: any = {
      id: name,
      isStage,
      x: 0,
      y: 0,
      direction: 90,
      size: 100,
      visible: true,
      volume: 100,
      currentCostume: 0,
      draggable: false,
      effects: {...effects},
      drawableID: isStage ? 0 : 1,
      sprite: {
        name,
        formerSounds: new Map(),
        sounds: [
          {name: 'pop', soundId: 'a'},
          {name: '3', soundId: 'b'},
          {name: 'meow', soundId: 'c'}
        ],
        soundBank: {playSound: vi.fn(async () => {}), setEffects: vi.fn(), stop: vi.fn(), stopAllSounds: vi.fn()}
      },
      getCostumes: () => costumes.map(costume => ({name: costume})),
      getSounds: () => target.sprite.sounds,
      getCurrentCostume: () => ({name: costumes[target.currentCostume]}),
      // Gives -1 for an unknown name, so a block has to check the result before handing it to
      // setCostume, which would wrap -1 to the last costume.
      getCostumeIndexByName: (wanted: string) => costumes.indexOf(wanted),
      setCostume: (i: number) => {
        // The second remainder keeps negative indexes in range: with three costumes, -1 gives (-1
        // + 3) % 3 = 2, the last one, and 3 gives 0.
        target.currentCostume = ((i % costumes.length) + costumes.length) % costumes.length;
      },
      setXY: (x: number, y: number) => Object.assign(target, {x, y}),
      setDirection: (direction: number) => {
        target.direction = direction;
      },
      // Stores the value as given. The limits seen in the effects test therefore come from the
      // blocks and not from this target.
      setEffect: (effect: string, value: number) => {
        target.effects[effect] = value;
      },
      // The sprite is 20 units wide and high around its position, so it passes the left edge of
      // the stage, -240, once x is below -230.
      getBounds: () => ({left: target.x - 10, right: target.x + 10, top: target.y + 10, bottom: target.y - 10}),
      getOuterBounds: () => ({left: target.x - 12, right: target.x + 12, top: target.y + 12, bottom: target.y - 12}),
      // The limits are half the stage less half the sprite: 240 - 10 = 230 across and 180 - 10 =
      // 170 up and down.
      keepInFence: (x: number, y: number) => [Math.max(-230, Math.min(230, x)), Math.max(-170, Math.min(170, y))],
      getCustomState: (key: string) => custom.get(key),
      setCustomState: (key: string, value: unknown) => custom.set(key, value),
      // Variables and lists share one record keyed by id. An id that exists already gives back the
      // existing entry, whatever name or kind is asked for.
      lookupOrCreateVariable: (id: string, called: string) => (variables[id] ??= new Variable(id, called, '')),
      lookupOrCreateList: (id: string, called: string) => (variables[id] ??= new Variable(id, called, 'list')),
      // Compares the name alone, although callers may pass a type as well; the first match in
      // order of creation is taken.
      lookupVariableByNameAndType: (called: string) =>
        Object.values(variables).find(variable => variable.name === called)
    };
    return target;
  };
  const stage = makeTarget('Stage', true, ['day', 'night']);
  // The costume called "1" stands third, so a test can tell a choice by name from a choice by
  // number.
  const cat = makeTarget('cat', false, ['walk', 'run', '1']);
  // A real event emitter, because the tests drive blocks through events such as AFTER_EXECUTE and
  // ANSWER; what is assigned onto it is fixed data or mocks.
  const runtime: any = Object.assign(new EventEmitter(), {
    targets: [stage, cat],
    stageWidth: 480,
    stageHeight: 360,
    currentMSecs: 0,
    currentStepTime: 33,
    screenRefreshTime: 16,
    recordingLeave: {ask: async () => true, has: () => true},
    renderer: null,
    audioEngine: null,
    runtimeOptions: {miscLimits: true, caseSensitiveLists: false},
    compilerOptions: {enabled: true},
    startHats: vi.fn(() => []),
    requestRedraw: vi.fn(),
    getTargetForStage: () => stage,
    getSpriteTargetByName: (name: string) => (name === 'cat' ? cat : undefined),
    monitorIdForBlock: (id: string, fields: object) => `${id}_${Object.values(fields)}`
  });
  // Needs the finished runtime object, and comes before the packages are made so that their
  // constructors already find the devices.
  runtime.ioDevices = createIoDevices(runtime);
  const primitives: Record<string, BlockFunction> = {};
  const packages: Record<string, any> = {};
  for (const [key, Package] of Object.entries(blockPackages)) {
    const blocks: BlockPackage = (packages[key] = new Package(runtime));
    // Binding keeps the package as "this", since run later calls the function off the primitives
    // record. A package without getPrimitives adds nothing.
    for (const [opcode, run] of Object.entries(blocks.getPrimitives?.() ?? {})) primitives[opcode] = run.bind(blocks);
  }
  // One util for the whole world. Its stack frame lasts from call to call, as it would for a block
  // that is run again after yielding, until a test replaces it.
  const util: any = {
    runtime,
    target: cat,
    thread: {updateMonitor: false},
    stackFrame: {},
    yield: vi.fn(),
    nowObj: {now: () => runtime.currentMSecs},
    ioQuery: (device: string, operation: string, args: unknown[] = []) => runtime.ioDevices[device][operation](...args)
  };
  // Passes on whatever the block answers, which for waiting blocks is a promise that the test must
  // await or leave pending on purpose.
  const run = (opcode: string, args: object = {}): any => primitives[opcode](args, util);
  return {runtime, stage, cat, util, run, packages, variables};
}

describe('operators', () => {
  const {run} = makeWorld();
  // Builds the arguments of a block with a variable number of inputs: nums(7, 0) gives NUM1 = 7,
  // NUM2 = 0 and an itemcount of "2", as text.
  const nums = (...values: unknown[]) => ({
    mutation: {itemcount: String(values.length)},
    ...Object.fromEntries(values.map((value, i) => [`NUM${i + 1}`, value]))
  });

  // toBe compares with Object.is, so NaN matches NaN and 0 differs from -0. A remainder takes the
  // sign of the divisor: -1 mod 3 is 2 and 1 mod -3 is -2. "$&" and "." are plain text in a
  // replacement, not patterns. The logarithm keeps the rounding error of dividing natural
  // logarithms, 2.9999999999999996, where Math.log10 would give 3. "constructor" guards against
  // finding an inherited property in a table of operators.
  it.each<[string, object, unknown]>([
    ['add', nums(0.1, 0.2), 0.30000000000000004],
    ['add', {NUM1: '1', NUM2: 'x'}, 1],
    ['add', nums(1, 2, '3'), 6],
    ['divide', nums(0, 0), NaN],
    ['divide', nums(0, 0, 5), 0],
    ['mod', nums(-1, 3), 2],
    ['mod', nums(1, -3), -2],
    ['mod', nums(7, 0), NaN],
    ['min', nums(3, 'x', 5), 0],
    ['clamp', {NUM: 5, MIN: 9, MAX: 7}, 7],
    ['lt', {OPERAND1: 'a', OPERAND2: 'B'}, true],
    ['equals', {OPERAND1: '', OPERAND2: 0}, false],
    ['and', {mutation: {itemcount: 3}, OPERAND1: true, OPERAND2: 'true', OPERAND3: 'False'}, false],
    ['random', {FROM: 5, TO: '5.0'}, 5],
    ['join', {STRING1: 1, STRING2: true}, '1true'],
    ['letter_of', {LETTER: 1.9, STRING: 'abc'}, 'a'],
    ['letter_of', {LETTER: 0, STRING: 'abc'}, ''],
    ['letters_of', {LETTER1: 2, LETTER2: 4, STRING: 'abcdef'}, 'bcd'],
    ['letters_of', {LETTER1: 4, LETTER2: 2, STRING: 'abcdef'}, 'c'],
    ['contains', {STRING1: 'Banana', STRING2: 'NAN'}, true],
    ['index_of', {SUBSTRING: 'N', STRING: 'banana'}, 3],
    ['index_of', {SUBSTRING: '', STRING: 'x'}, 1],
    ['replace', {SUBSTRING: 'A', REPLACE: '<$&>', STRING: 'ba.a'}, 'b<a>.<a>'],
    ['replace', {SUBSTRING: '', REPLACE: '-', STRING: 'ab'}, '-a-b-'],
    ['replace', {SUBSTRING: '.', REPLACE: '', STRING: 'a.b'}, 'ab'],
    ['repeat', {STRING: 'ab', REPEAT: 2.9}, 'abab'],
    ['repeat', {STRING: 'ab', REPEAT: 1e12}, ''],
    ['repeat', {STRING: 'ab', REPEAT: Infinity}, ''],
    ['round', {NUM: -2.5}, -2],
    ['mathop', {OPERATOR: 'tan', NUM: 450}, Infinity],
    ['mathop', {OPERATOR: 'tan', NUM: 45}, 1],
    ['mathop', {OPERATOR: 'SIN', NUM: 180}, 0],
    ['mathop', {OPERATOR: 'log', NUM: 1000}, 2.9999999999999996],
    ['mathop', {OPERATOR: 'constructor', NUM: 1}, 0]
  ])('%s of %j is %s', (opcode, args, expected) => expect(run(`operator_${opcode}`, args)).toBe(expected));

  it('draws whole numbers between whole numbers, both ends included, else fractions', () => {
    // With 200 draws from three values, the chance of missing one of them is far too small to
    // matter.
    const draw = (FROM: unknown, TO: unknown): number[] =>
      Array.from({length: 200}, () => run('operator_random', {FROM, TO}));
    // The ends may come in either order and as text; the set shows that 1 and 3 are both
    // reachable.
    expect(new Set(draw('3', 1))).toEqual(new Set([1, 2, 3]));
    // "3.0" has the value of a whole number, but its written decimal point asks for fractions.
    expect(draw(1, '3.0').some(value => value % 1 !== 0)).toBe(true);
  });
});

describe('lists and variables', () => {
  const LIST = {id: 'l', name: 'list'};

  // Positions count from 1 and fractions are dropped, so 2.9 means the second item. "last" inserts
  // behind the final item, while "all" is no place to insert. An index past the end, JSON that is
  // not an array and broken JSON leave the list as it was.
  it.each<[string, object, unknown[]]>([
    ['addtolist', {ITEM: 1}, ['a', 'b', 'c', 1]],
    ['deleteoflist', {INDEX: 'last'}, ['a', 'b']],
    ['deleteoflist', {INDEX: 'all'}, []],
    ['deleteoflist', {INDEX: 4}, ['a', 'b', 'c']],
    ['insertatlist', {INDEX: 'last', ITEM: 'x'}, ['a', 'b', 'c', 'x']],
    ['insertatlist', {INDEX: '1', ITEM: 'x'}, ['x', 'a', 'b', 'c']],
    ['insertatlist', {INDEX: 'all', ITEM: 'x'}, ['a', 'b', 'c']],
    ['replaceitemoflist', {INDEX: 2.9, ITEM: 'x'}, ['a', 'x', 'c']],
    ['set_list_to_array', {ARRAY: '[1,"2"]'}, [1, '2']],
    ['set_list_to_array', {ARRAY: '{"a":1}'}, ['a', 'b', 'c']],
    ['set_list_to_array', {VALUE: '[1'}, ['a', 'b', 'c']]
  ])('%s %j leaves %j', (opcode, args, expected) => {
    const {run, cat} = makeWorld();
    // Creates the list under the id that LIST carries, so the block gets this same object and its
    // changes can be read here.
    const list = cat.lookupOrCreateList(LIST.id, LIST.name);
    list.value = ['a', 'b', 'c'];
    run(`data_${opcode}`, {LIST, ...args});
    expect(list.value).toEqual(expected);
  });

  it('answers items and texts', () => {
    const {run, cat, util, runtime} = makeWorld();
    const list = cat.lookupOrCreateList(LIST.id, LIST.name);
    const ask = (opcode: string, args = {}): unknown => run(`data_${opcode}`, {LIST, ...args});
    expect(ask('itemoflist', {INDEX: 'last'})).toBe('');
    list.value = ['a', 'b'];
    // Items of one letter run together without spaces; the mixed list that follows gets a space
    // between its items.
    expect(ask('listcontents')).toBe('ab');
    list.value = [1, 'a', NaN];
    expect(ask('listcontents')).toBe('1 a NaN');
    // JSON has no NaN, so that item is written as null.
    expect(ask('listjson')).toBe('[1,"a",null]');
    expect(ask('get_list_as', {FORMAT: 'text'})).toBe('1, a, NaN');
    // By default items are compared loosely: "1.0" equals the number 1 at position 1, and "A"
    // equals "a". With caseSensitiveLists on, both searches fail, giving 0 and false.
    expect([ask('itemnumoflist', {ITEM: '1.0'}), ask('listcontainsitem', {ITEM: 'A'})]).toEqual([1, true]);
    runtime.runtimeOptions.caseSensitiveLists = true;
    expect([ask('itemnumoflist', {ITEM: '1.0'}), ask('listcontainsitem', {ITEM: 'A'})]).toEqual([0, false]);
    // A monitor sees a new sequence exactly when the list changed.
    util.thread.updateMonitor = true;
    const shown = ask('listcontents');
    // toBe compares identity here: the first read hands out a different array, a second read
    // without a change hands out the list's own, and adding an item makes the next one different
    // again.
    expect(shown).not.toBe(list.value);
    expect(ask('listcontents')).toBe(list.value);
    run('data_addtolist', {LIST, ITEM: 2});
    expect(ask('listcontents')).not.toBe(list.value);
  });

  it('tells the others about cloud variables', () => {
    const {run, cat, runtime} = makeWorld();
    const VARIABLE = {id: 'v', name: '☁ score'};
    const updateVariable = vi.fn();
    runtime.ioDevices.cloud.setProvider({updateVariable});
    // Marked by hand, because lookupOrCreateVariable here passes on nothing that would make the
    // variable a cloud one.
    cat.lookupOrCreateVariable(VARIABLE.id, VARIABLE.name).isCloud = true;
    run('data_setvariableto', {VARIABLE, VALUE: 'abc'});
    // "abc" counts as 0 in arithmetic, so the change by "1" sends the number 1.
    run('data_changevariableby', {VARIABLE, VALUE: '1'});
    expect(updateVariable.mock.calls).toEqual([
      ['☁ score', 'abc'],
      ['☁ score', 1]
    ]);
    // An update from outside names the variable and carries no id, so it has to be found by name.
    runtime.ioDevices.cloud.postData({varUpdate: {name: '☁ score', value: 7}});
    expect(run('data_variable', {VARIABLE})).toBe(7);
  });
});

describe('looks', () => {
  // The costumes are walk, run and "1", starting at walk. Text is tried as a name first, so "1"
  // picks the third costume, while "2" matches no name and counts as a number. Number 0 becomes
  // index -1 and wraps to the last; 4 becomes index 3 and wraps to the first. Blank or unknown
  // text changes nothing.
  it.each<[unknown, string]>([
    [2, 'run'],
    [0, '1'],
    ['1', '1'],
    ['2', 'run'],
    ['2.0', 'run'],
    ['next costume', 'run'],
    ['previous costume', '1'],
    [' ', 'walk'],
    ['nobody', 'walk'],
    ['constructor', 'walk'],
    [4, 'walk']
  ])('costume %j shows "%s"', (COSTUME, expected) => {
    const {run, cat} = makeWorld();
    run('looks_switchcostumeto', {COSTUME});
    expect(cat.getCurrentCostume().name).toBe(expected);
  });

  it("starts the backdrop's scripts, also when it was there already", () => {
    const {run, runtime, stage} = makeWorld();
    // With two backdrops, a random choice that leaves out the current one has a single outcome,
    // which makes the expected order day, night, day certain.
    for (const BACKDROP of ['day', 'random backdrop', 'random backdrop']) run('looks_switchbackdropto', {BACKDROP});
    expect(runtime.startHats.mock.calls.map((call: any) => call[1].BACKDROP)).toEqual(['day', 'night', 'day']);
    expect(stage.currentCostume).toBe(0);
  });

  // Numbers with a fraction are shown with two decimals, except where that would hide a tiny
  // value: 0.001 stays whole instead of becoming 0.00. Text that looks like a number is left
  // alone, and long text is cut at 330 characters.
  it.each<[unknown, string]>([
    [3.14159, '3.14'],
    ['3.14159', '3.14159'],
    [0.001, '0.001'],
    [-2.5, '-2.50'],
    [1e3, '1000'],
    [true, 'true'],
    ['x'.repeat(400), 'x'.repeat(330)]
  ])('says %j as "%s"', (message, expected) => {
    const {run, cat, packages} = makeWorld();
    run('looks_say', {MESSAGE: message});
    expect(packages.scratch3_looks._getBubbleState(cat).text).toBe(expected);
  });

  it('leaves a newer bubble when the time of an older one is over', async () => {
    const {run, cat, packages, runtime} = makeWorld();
    const shown = (): string => packages.scratch3_looks._getBubbleState(cat).text;
    // Moves the clock, lets the blocks check it through AFTER_EXECUTE, then gives up one microtask
    // turn so that callbacks of promises resolved by the event have run before the next check.
    const pass = async (milliseconds: number): Promise<void> => {
      runtime.currentMSecs += milliseconds;
      runtime.emit('AFTER_EXECUTE');
      await Promise.resolve();
    };
    const done = vi.fn();
    run('looks_sayforsecs', {MESSAGE: 'one', SECS: 2}).then(done);
    await pass(1000);
    // Starts at 1000 and lasts until 4000, so it overlaps the end of the first bubble at 2000. At
    // that moment the first block must finish without clearing the newer text.
    run('looks_thinkforsecs', {MESSAGE: 'two', SECS: 3});
    expect(done).not.toHaveBeenCalled();
    await pass(1000);
    expect([done.mock.calls.length, shown()]).toEqual([1, 'two']);
    await pass(2000);
    expect(shown()).toBe('');
  });

  it('keeps ghost and brightness in their ranges and other effects free', () => {
    const {run, cat} = makeWorld();
    run('looks_changeeffectby', {EFFECT: 'GHOST', CHANGE: 150});
    run('looks_seteffectto', {EFFECT: 'brightness', VALUE: -300});
    run('looks_changeeffectby', {EFFECT: 'whirl', CHANGE: 900});
    // An inherited property name must not pass for an effect; toEqual would show the extra key.
    run('looks_changeeffectby', {EFFECT: 'toString', CHANGE: 1});
    expect(cat.effects).toEqual({...effects, ghost: 100, brightness: -100, whirl: 900});
  });
});

describe('motion', () => {
  it('steps, points and glides', () => {
    const {run, cat, util, runtime} = makeWorld();
    run('motion_movesteps', {STEPS: 10});
    expect([cat.x, cat.y]).toEqual([10, 0]);
    cat.direction = 0;
    run('motion_movesteps', {STEPS: 10});
    expect(run('motion_xposition')).toBe(10);
    // Pointing at itself leaves no distance in either direction, which gives 90 and not the former
    // 0.
    run('motion_pointtowards', {TOWARDS: 'cat'});
    expect(cat.direction).toBe(90);
    // The sprite stands at (10, 10), so a point with the same x and a lower y lies straight down,
    // 180.
    run('motion_pointtowards_xy', {X: 10, Y: -90});
    expect(cat.direction).toBe(180);
    cat.setXY(0, 0);
    run('motion_glidesecstoxy', {SECS: 2, X: 100, Y: 50});
    runtime.currentMSecs = 500;
    // A quarter of the two seconds has passed, so the sprite is at (25, 12.5). The new X and Y are
    // ignored, because a glide under way keeps its goal in the stack frame.
    run('motion_glidesecstoxy', {SECS: 2, X: -1, Y: -1});
    expect([cat.x, cat.y, util.yield.mock.calls.length]).toEqual([25, 12.5, 2]);
    runtime.currentMSecs = 2000;
    // The time is up: the sprite lands exactly on the goal and the block does not yield again, so
    // the count stays at 2.
    run('motion_glidesecstoxy', {SECS: 2, X: 0, Y: 0});
    expect([cat.x, cat.y, util.yield.mock.calls.length]).toEqual([100, 50, 2]);
    // A fresh frame makes the next call a new glide and not the continuation of the old one.
    util.stackFrame = {};
    run('motion_glideto', {SECS: 0, TO: '_mouse_'});
    expect([cat.x, cat.y, util.yield.mock.calls.length]).toEqual([0, 0, 2]);
  });

  // At x = -235 the left side is at -245, beyond the edge at -240. A sprite moving straight up
  // there would slide along the edge, so it is turned inwards by 11.309932 degrees, the angle
  // whose tangent is 0.2. The last row touches no edge and keeps its direction.
  it.each([
    [-235, 0, -90, 90],
    [-235, 0, 0, 11.309932],
    [235, 0, 90, -90],
    [0, 175, 45, 135],
    [0, 0, 45, 45]
  ])('at %d, %d a sprite pointing to %d bounces to %d', (x, y, direction, expected) => {
    const {run, cat} = makeWorld();
    Object.assign(cat, {x, y, direction});
    run('motion_ifonedgebounce');
    // Compared modulo 360, since -90 and 270 are the same direction.
    expect((cat.direction - expected) % 360).toBeCloseTo(0, 5);
    expect([Math.abs(cat.x) <= 230, Math.abs(cat.y) <= 170]).toEqual([true, true]);
  });
});

describe('sound', () => {
  // The second sound is called "3": the text picks it by name, the number 3 picks the third sound.
  // Numbers wrap around, so 4 is the first and 0 the last, and "2abc" is read as 2. Text without a
  // leading number plays nothing.
  it.each<[unknown, string | null]>([
    ['meow', 'c'],
    ['3', 'b'],
    [3, 'c'],
    [4, 'a'],
    [0, 'c'],
    ['2abc', 'b'],
    ['abc', null]
  ])('sound %j plays %s', (SOUND_MENU, expected) => {
    const {run, cat} = makeWorld();
    run('sound_play', {SOUND_MENU});
    // The second argument of playSound is the sound id; null stands for no call at all.
    expect(cat.sprite.soundBank.playSound.mock.calls[0]?.[1] ?? null).toBe(expected);
  });

  it('keeps effects and volume in range, gives clones their own, and forgets effects at the start', () => {
    const {run, cat, stage, runtime} = makeWorld();
    expect(run('sound_seteffectto', {EFFECT: 'PITCH', VALUE: 500})).toBeInstanceOf(Promise);
    expect(run('sound_changeeffectby', {EFFECT: 'echo', VALUE: 5})).toBeUndefined();
    // The stage plays the part of the new clone and the cat that of its original. The copy is
    // taken now, at pitch 360, so the cat's later change to 500 must not reach it.
    runtime.emit('targetWasCreated', stage, cat);
    runtime.runtimeOptions.miscLimits = false;
    expect(run('sound_seteffectto', {EFFECT: 'pitch', VALUE: 500})).toBeUndefined();
    expect([cat.soundEffects.pitch, stage.soundEffects.pitch]).toEqual([500, 360]);
    // The volume stops at 100 even though miscLimits is off by now; that option frees the sound
    // effects alone.
    run('sound_changevolumeby', {VOLUME: 50});
    expect(cat.volume).toBe(100);
    runtime.emit('PROJECT_START');
    expect(cat.soundEffects).toEqual({pitch: 0, pan: 0});
  });

  it('stops with a target only what its scripts wait for', () => {
    const {run, cat, runtime} = makeWorld();
    run('sound_play', {SOUND_MENU: 'pop'});
    run('sound_playuntildone', {SOUND_MENU: 'meow'});
    runtime.emit('STOP_FOR_TARGET', cat);
    expect(cat.sprite.soundBank.stop.mock.calls.map((call: any) => call[1])).toEqual(['c']);
  });
});

describe('sensing', () => {
  it('asks one question at a time, in the speech bubble of a visible sprite', async () => {
    const {run, runtime, cat, stage, util} = makeWorld();
    // Both events go into one list to show their order: a bubble as a pair with the target's id, a
    // question as bare text.
    const shown: unknown[] = [];
    runtime.on('QUESTION', (text: unknown) => shown.push(text));
    runtime.on('SAY', (target: any, type: string, text: unknown) => shown.push([target.id, text]));
    const first = run('sensing_askandwait', {QUESTION: 'Name?'});
    util.target = stage;
    const second = run('sensing_askandwait', {QUESTION: 'Age?'});
    // splice(0) reads the list and empties it for the next step. The cat's question appears in its
    // bubble, so the QUESTION text is empty, and the second question is still waiting.
    expect(shown.splice(0)).toEqual([['cat', 'Name?'], '']);
    runtime.emit('ANSWER', 'Ada');
    await first;
    // The answer clears the cat's bubble before the next question is shown. The stage has no
    // bubble, so its question travels as text.
    expect(shown.splice(0)).toEqual([['cat', ''], 'Age?']);
    runtime.emit('ANSWER', '36');
    await second;
    expect(run('sensing_answer')).toBe('36');
    util.target = cat;
    run('sensing_askandwait', {QUESTION: 'Again?'});
    shown.length = 0;
    runtime.emit('STOP_FOR_TARGET', cat);
    // Stopping the asking target withdraws its question; null tells listeners that no question is
    // open, unlike the empty text of one shown in a bubble.
    expect(shown.splice(0)).toEqual([['cat', ''], null]);
    // Stopping the project keeps the last answer; starting it clears the answer.
    runtime.emit('PROJECT_STOP_ALL');
    expect(run('sensing_answer')).toBe('36');
    runtime.emit('PROJECT_START');
    expect(run('sensing_answer')).toBe('');
  });

  // Costume and backdrop numbers count from 1. A property that does not belong to the kind of
  // target, like the cat's "backdrop #", and a sprite that does not exist both give 0.
  it.each([
    ['cat', 'x position', 1.5],
    ['cat', 'costume name', 'walk'],
    ['_stage_', 'backdrop #', 1],
    ['_stage_', 'lives', 3],
    ['cat', 'backdrop #', 0],
    ['dog', 'size', 0]
  ])("%s's %s is %s", (OBJECT, PROPERTY, expected) => {
    const {run, cat} = makeWorld();
    cat.x = 1.5;
    cat.lookupOrCreateVariable('v', 'lives').value = 3;
    expect(run('sensing_of', {OBJECT, PROPERTY})).toBe(expected);
  });

  it('counts days in universal time', () => {
    // Midnight in universal time, one day after the start of 2000, gives exactly 1; reckoning in
    // local time would add the zone's offset as a fraction.
    vi.useFakeTimers({now: Date.UTC(2000, 0, 2)});
    expect(makeWorld().run('sensing_dayssince2000')).toBe(1);
    vi.useRealTimers();
  });
});

describe('input devices', () => {
  it('knows keys by the names of the blocks, released under whatever name', () => {
    const {run, runtime} = makeWorld();
    const isDown = (KEY_OPTION: unknown): boolean => run('sensing_keypressed', {KEY_OPTION});
    const post = (key: string | number, keyCode: number, down: boolean): void =>
      runtime.ioDevices.keyboard.postData({key, keyCode, isDown: down});
    post('a', 65, true);
    post('ArrowLeft', 37, true);
    post(' ', 32, true);
    // One key answers to its letter in either case and to its code. "any" holds while some key is
    // down.
    expect(['a', 'A', 65, 'left arrow', 37, 'space', 'any', 'b', 'right arrow'].map(isDown)).toEqual([
      true,
      true,
      true,
      true,
      true,
      true,
      true,
      false,
      false
    ]);
    // A press starts two kinds of hats, those for the key's own name and those for "any".
    expect(runtime.startHats.mock.calls.map((call: any) => call[1].KEY_OPTION)).toEqual([
      'a',
      'any',
      'left arrow',
      'any',
      'space',
      'any'
    ]);
    post('1', 49, true);
    // Releasing Shift or pressing it in between changes the name from "1" to "!" but not the code
    // 49. Matching the release by name would leave "1" held down.
    post('!', 49, false);
    expect(isDown(1)).toBe(false);
    expect(runtime.ioDevices.keyboard.getLastKeyPressed()).toBe('1');
  });

  it('places the pointer and starts click scripts: on the press, or on the release of what can be dragged', () => {
    const {run, runtime, cat} = makeWorld();
    // Right of canvas x = 100 the pointer is over drawable 1, the cat; elsewhere nothing is hit
    // and the click belongs to the stage.
    runtime.renderer = {pick: (x: number) => (x > 100 ? 1 : -1)};
    const {mouse} = runtime.ioDevices;
    // The canvas is half the size of the stage, so positions are scaled: x = 180 gives 180 / 240 *
    // 480 - 240 = 120, and y = 90, the middle, gives 0.
    const post = (x: number, more = {}): void =>
      mouse.postData({x, y: 90, canvasWidth: 240, canvasHeight: 180, ...more});
    // Takes the recorded calls out of the mock, so each check sees just what started since the one
    // before.
    const started = (): string[] =>
      runtime.startHats.mock.calls.splice(0).map((call: any) => `${call[0]} ${call[2].id}`);
    post(180);
    expect([run('sensing_mousex'), run('sensing_mousey')]).toEqual([120, 0]);
    post(180, {isDown: true, button: 0});
    expect(run('sensing_mousedown')).toBe(true);
    post(180, {isDown: false, button: 0});
    expect(started()).toEqual(['event_whenthisspriteclicked cat']);
    cat.draggable = true;
    post(180, {isDown: true, button: 0});
    expect(started()).toEqual([]);
    // A release that ends a drag is no click; the press and release that follow without a drag
    // give the single start expected below.
    post(180, {isDown: false, button: 0, wasDragged: true});
    post(180, {isDown: true, button: 0});
    post(180, {isDown: false, button: 0});
    expect(started()).toEqual(['event_whenthisspriteclicked cat']);
    post(50, {isDown: true});
    expect(started()).toEqual(['event_whenstageclicked Stage']);
    // Beyond the canvas the position is held at the stage's edge, 240.
    post(999);
    expect(run('sensing_mousex')).toBe(240);
  });

  it('shows the camera while it is on', async () => {
    const {runtime} = makeWorld();
    // Node has no ImageData, which belongs to browsers; this one carries the size and no pixels.
    vi.stubGlobal(
      'ImageData',
      class {
        constructor(
          readonly width: number,
          readonly height: number
        ) {}
      }
    );
    vi.useFakeTimers();
    const drawn: string[] = [];
    // Answers to whatever method name is called by recording it in order, so the test can check
    // the sequence of renderer calls.
    runtime.renderer = new Proxy(
      {},
      {
        get:
          (_, name: string) =>
          (...args: unknown[]) => {
            drawn.push(
              name === 'updateDrawableEffect'
                ? `ghost ${args[2]}`
                : name === 'updateDrawableVisible'
                  ? `visible ${args[1]}`
                  : name
            );
            // Serves as skin id and drawable id alike wherever the renderer is asked to create
            // one.
            return 3;
          }
      }
    );
    const {video} = runtime.ioDevices;
    const asked: unknown[] = [];
    expect([video.enableVideo(), video.getFrame()]).toEqual([null, null]);
    video.setProvider({
      enableVideo: async () => {},
      disableVideo: () => {},
      videoReady: true,
      getFrame: (request: unknown) => {
        asked.push(request);
      }
    });
    video.mirror = false;
    video.getFrame();
    expect(asked.splice(0)).toEqual([
      {dimensions: [480, 360], mirror: false, format: 'image-data', cacheTimeout: undefined}
    ]);
    // Set before a drawable exists, so the value must be kept and applied when enableVideo creates
    // it.
    video.setPreviewGhost(50);
    await video.enableVideo();
    expect(drawn.splice(0)).toEqual([
      'createBitmapSkin',
      'createDrawable',
      'updateDrawableSkinId',
      'markSkinAsPrivate',
      'markDrawableAsNoninteractive',
      'ghost 50',
      'visible true',
      'updateBitmapSkin'
    ]);
    // The forced transparency hides the preview with ghost 100 without losing the chosen 50, which
    // returns when it is lifted.
    video.postData({forceTransparentPreview: true});
    video.postData({forceTransparentPreview: false});
    vi.advanceTimersByTime(33);
    expect(drawn.splice(0)).toEqual(['ghost 100', 'ghost 50', 'updateBitmapSkin']);
    video.disableVideo();
    // Time for about three frames of 33 milliseconds, yet one more update arrives before the
    // preview is hidden: the drawing loop has ended.
    vi.advanceTimersByTime(100);
    expect(drawn.splice(0)).toEqual(['updateBitmapSkin', 'visible false']);
    // Turned off while the user was still asked for the camera.
    const asking = video.enableVideo();
    // Runs before the pending promise settles, so enableVideo must look again after waiting and
    // not show the preview.
    video.disableVideo();
    await asking;
    expect(drawn).not.toContain('visible true');
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it('pauses the project timer', () => {
    const {run, runtime} = makeWorld();
    const {clock} = runtime.ioDevices;
    runtime.currentMSecs = 1500;
    clock.pause();
    runtime.currentMSecs = 9000;
    expect(run('sensing_timer')).toBe(1.5);
    clock.resume();
    runtime.currentMSecs = 9500;
    // The pause from 1500 to 9000 does not count: 1.5 seconds before it and 0.5 after it make 2.
    expect(run('sensing_timer')).toBe(2);
    run('sensing_resettimer');
    expect(run('sensing_timer')).toBe(0);
  });
});

describe('custom assets', () => {
  function makeAssets() {
    const world = makeWorld();
    const {runtime, cat, run} = world;
    const loaded = vi.fn(async (record: unknown) => record);
    // Added after makeWorld has made the packages, so these parts are there for blocks that read
    // the runtime when they run, not in their constructors.
    Object.assign(runtime, {
      storage: {
        AssetType: {
          CustomAsset: assetTypes.CustomAsset,
          ImageVector: assetTypes.ImageVector,
          ImageBitmap: assetTypes.ImageBitmap
        },
        // The order changes here: the storage takes format and data before the id, the Asset
        // constructor takes the id first.
        createAsset: (type: any, format: string, data: any, id: any, makeId: boolean) =>
          new Asset(type, id, format, data, makeId)
      },
      assetLoaders: {loadCostumeFromAsset: loaded}
    });
    runtime.assetManager = new CustomAssetManager(runtime);
    cat.addCostume = vi.fn();
    return {...world, loaded, get: (ASSET: string, PROPERTY: string) => run('assets_get', {ASSET, PROPERTY})};
  }

  it('are written from text, base64 and data addresses, and read in many forms', async () => {
    const {run, get} = makeAssets();
    // Nine bytes in UTF-8: two for é, four for the emoji, and three for the replacement character
    // that takes the place of the lone surrogate.
    run('assets_set', {ASSET: 'a/é.x', VALUE: 'é😀\ud800', FORMAT: 'text'});
    expect([
      get('A/É.X', 'size'),
      get('a/é.x', 'format'),
      get('a/é.x', 'folder'),
      get('none', 'size'),
      get('none', 'base64')
    ]).toEqual([9, 'txt', 'a', 0, '']);
    // Decodes to the bytes 1, 2 and 255. The invalid "!" that follows must leave them in place,
    // and byte positions count from 1, with "" for a fraction or a place outside.
    run('assets_set', {ASSET: 'b', VALUE: 'AQL/', FORMAT: 'base64'});
    run('assets_set', {ASSET: 'b', VALUE: '!', FORMAT: 'base64'});
    expect([0, 1, 1.5, 3, 4].map(INDEX => run('assets_byte', {ASSET: 'b', INDEX}))).toEqual(['', 1, '', 255, '']);
    await run('assets_set', {ASSET: 'b', VALUE: 'DATA:Image/PNG;base64,AQ==', FORMAT: 'url'});
    expect([
      get('b', 'format'),
      get('b', 'data uri'),
      run('assets_allnames'),
      run('assets_infolder', {FOLDER: 'A'})
    ]).toEqual(['png', 'data:image/png;base64,AQ==', 'a/é.x,b', 'a/é.x']);
    // A subtype with a dot is not taken over as a format, and "bin" is used instead.
    await run('assets_set', {ASSET: 'b', VALUE: 'data:a/b.c;base64,AQ==', FORMAT: 'url'});
    expect(get('b', 'format')).toBe('bin');
    run('assets_delete', {ASSET: 'B'});
    expect(run('assets_check', {ASSET: 'b', STATE: 'exists'})).toBe(false);
  });

  it('come from the network only with leave', async () => {
    const {run, runtime, get} = makeAssets();
    // Makes a new Response for each call, since a body can be read once. Its type names no known
    // format, so "jpeg" has to come from the address, in lower case and without the query.
    const fetched = vi.fn(async () => new Response('hi', {headers: {'content-type': 'text/unknown; charset=x'}}));
    vi.stubGlobal('fetch', fetched);
    const VALUE = 'https://example.org/x/Photo.JPEG?a.b';
    await run('assets_set', {ASSET: 'p', VALUE, FORMAT: 'url'});
    // The same mock serves as global fetch and as the manager's, so the check below covers both
    // routes for the first attempt, made while there was no extension manager.
    runtime.extensionManager = {fetch: fetched};
    expect(fetched).not.toHaveBeenCalled();
    await run('assets_set', {ASSET: 'p', VALUE, FORMAT: 'url'});
    await run('assets_set', {ASSET: 'q', VALUE: 'no address', FORMAT: 'url'});
    expect([get('p', 'format'), get('p', 'text'), run('assets_allnames')]).toEqual(['jpeg', 'hi', 'p']);
    vi.unstubAllGlobals();
  });

  it('become costumes once', async () => {
    const {run, cat, loaded} = makeAssets();
    // The cat already has a costume of this name, so loading it must add nothing; "new" is the one
    // that gets through.
    run('assets_set', {ASSET: 'walk', VALUE: '<svg/>', FORMAT: 'text'});
    run('assets_set', {ASSET: 'new', VALUE: '<svg/>', FORMAT: 'text'});
    await run('assets_load', {ASSET: 'walk', KIND: 'costume'});
    await run('assets_load', {ASSET: 'new', KIND: 'costume'});
    // The asset was stored as text, so its format is txt and it is loaded as a bitmap, even though
    // the content is SVG markup.
    expect(
      loaded.mock.calls.map(([record]: any) => [
        record.name,
        record.asset.assetType.name,
        record.md5 === `${record.assetId}.txt`
      ])
    ).toEqual([['new', 'ImageBitmap', true]]);
    expect(cat.addCostume).toHaveBeenCalledTimes(1);
  });
});
