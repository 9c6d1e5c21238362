/*
 * Drives a whole VM from outside: small projects are written as JSON, loaded, edited through the
 * public operations, and then compared by names, variables, blocks, monitors and events. Cases
 * usually start from `open`, look targets up by name with `find`, and plant scripts with
 * `addScript`, which returns records that the expectations read again after the edit. Edits that
 * answer with a way back are undone by calling and awaiting that answer. Some cases leave a
 * promise pending on purpose, so the order of statements before its `await` is part of what they
 * check. The last case replaces the VM's own methods to watch which of them call each other.
 */
import {beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import type {DrawableTarget} from '../project/drawable-target';
import {MonitorRecord} from '../project/monitor-record';
import type {BlockRecord} from '../project/records';
import {b, toRecords, type SmallScript} from './engine/small-project';
import {originalsOf} from './operations/originals';
import {VM} from './virtual-machine';

/**
 * Every costume of a test project is this one under another name, so expectations tell costumes
 * apart by name and never by picture or asset id.
 */
const blank = {
  name: 'costume',
  assetId: 'cd21514d0531fdffb22204e0ec5ed84a',
  dataFormat: 'svg',
  md5ext: 'cd21514d0531fdffb22204e0ec5ed84a.svg',
  rotationCenterX: 0,
  rotationCenterY: 0
};

/**
 * Variables and lists are keyed by id, and the pair holds the name first and then the value: `{v:
 * ['lives', 3]}` is a variable with id `v`, name `lives` and value 3.
 */
interface Plain {
  name: string;
  variables?: Record<string, [string, unknown]>;
  costumes?: string[];
  lists?: Record<string, [string, unknown[]]>;
}

/**
 * The position decides the kind: the first target becomes the stage, the others become sprites,
 * and the index is also the layer. For Stage, Cat, Dog the layers are 0, 1, 2. A project whose
 * first entry is meant as a sprite can't be written with this. Blocks, comments, broadcasts and
 * monitors start empty, so cases that need them in the file parse the text and fill them in.
 */
function projectJson(...targets: Plain[]): string {
  return JSON.stringify({
    targets: targets.map(({name, variables = {}, lists = {}, costumes = ['costume']}, i) => ({
      isStage: i === 0,
      name,
      variables,
      lists,
      broadcasts: {},
      blocks: {},
      comments: {},
      currentCostume: 0,
      costumes: costumes.map(costume => ({...blank, name: costume})),
      sounds: [],
      volume: 100,
      layerOrder: i,
      ...(i === 0
        ? {tempo: 60, videoTransparency: 50, videoState: 'on', textToSpeechLanguage: null}
        : {visible: true, x: 0, y: 0, size: 100, direction: 90, draggable: false, rotationStyle: 'all around'})
    })),
    monitors: [],
    extensions: [],
    meta: {semver: '3.0.0', vm: '0.2.0', agent: ''}
  });
}

/** A block as files have it. */
const blockEntry = {next: null, parent: null, inputs: {}, shadow: false, topLevel: true, x: 0, y: 0};

/**
 * After this the first sprite is the edited one, not the stage, and the load has number 1. Many
 * cases rely on that when they use `vm.editingTarget` or leave out the target id.
 */
async function open(...targets: Plain[]): Promise<VM> {
  const vm = new VM();
  await vm.loadProject(projectJson(...targets));
  return vm;
}

/**
 * Lists clones too, in the runtime's order, so a name can appear twice. Cases that want originals
 * alone go through `originalsOf`.
 */
const names = (vm: VM): string[] => vm.runtime.targets.map(target => target.getName());
/**
 * Takes the first target of that name. A name that is gone gives undefined despite the type, so
 * look a sprite up again after it was renamed, or keep its id from before.
 */
const find = (vm: VM, name: string): DrawableTarget => vm.runtime.targets.find(target => target.getName() === name)!;
/**
 * Puts the records straight into the container, past `blockListener` and `shareBlocksToTarget`, so
 * no variable is made or matched on the way. A field may therefore name an id or an old name that
 * nobody has, which several cases need. The records come back parent before input, which is why
 * callers can destructure them as block, then menu or number.
 */
function addScript(target: DrawableTarget, script: SmallScript): BlockRecord[] {
  const records = toRecords(script);
  target.blocks.createBlocks(records);
  return records;
}

// Some cases load damaged projects or use missing variables deliberately. Without this, whatever
// the VM warns about then would fill the test output.
beforeEach(() => {
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
});

describe('projects', () => {
  it('load, keep what is open when a load fails, and save as they were', async () => {
    const vm = await open({name: 'Stage', variables: {v: ['score', 5]}}, {name: 'Cat'}, {name: 'Dog'});
    const progress = vi.fn();
    // Registered after the first load, so what it collects stems from the two loads below that
    // fail. The last expectation of the case thus shows that progress is told even for a load that
    // comes to nothing.
    vm.on('LOAD_PROGRESS', ({stage}) => progress(stage));
    await expect(vm.loadProject('{"targets": 3}')).rejects.toThrow('valid');
    expect(names(vm)).toEqual(['Stage', 'Cat', 'Dog']);
    // A load that fails leaves the selection alone and does not use up a number: it is still 1.
    expect([vm.editingTarget?.getName(), vm.lastLoad.number]).toEqual(['Cat', 1]);

    // An own property hides the method of the prototype, so this load passes the reading of the
    // text and fails later than the one above. It stays in place, and hence the saved files are
    // opened by a second VM.
    vm.deserializeProject = () => {
      throw new Error('damaged');
    };
    await expect(vm.loadProject(projectJson({name: 'Stage'}))).rejects.toThrow('damaged');
    expect(names(vm)).toEqual(['Stage', 'Cat', 'Dog']);
    expect(find(vm, 'Stage').variables.v.value).toBe(5);

    const files = vm.saveProjectSb3DontZip();
    const other = new VM();
    await other.loadProject(JSON.parse(new TextDecoder().decode(files['project.json'])), {
      files,
      cause: 'restore point'
    });
    expect(names(other)).toEqual(names(vm));
    // Another text of the same project counts as a new load, so the number goes from 1 to 2 and
    // the cause changes. What `project` and `projectCause` say of the origin remains that of the
    // first load.
    await other.loadProject(projectJson({name: 'Stage'}), {cause: 'version control', isSameProject: true});
    const origin = {project: 1, projectCause: 'restore point'};
    expect(other.lastLoad).toMatchObject({number: 2, cause: 'version control', ...origin});
    expect(progress.mock.calls.flat()).toContain('parsing');
  });

  it('leave alone the blocks of targets that another text of the same project has not changed', async () => {
    const vm = await open(
      {name: 'Stage', variables: {shared: ['score', 0]}},
      {name: 'Cat', variables: {own: ['score', 0]}},
      {name: 'Dog'}
    );
    for (const name of ['Cat', 'Dog']) {
      // Cat gets both blocks and Dog just the first. Only Cat's script names a variable, so
      // keeping or replacing its container also shows whether references to variables survive.
      const script = [b('motion_movesteps', {STEPS: 5}), b('data_showvariable', {}, {VARIABLE: ['score', 'own']})];
      const [top] = addScript(find(vm, name), name === 'Cat' ? script : script.slice(0, 1));
      find(vm, name).createComment('c', top.id, 'first', 0, 0, 9, 9, false);
    }
    const [cat, dog] = ['Cat', 'Dog'].map(name => find(vm, name).blocks);
    const project = JSON.parse(vm.toJSON());
    const [stageEntry, catEntry, dogEntry] = project.targets;
    // One change for each sprite, of different kinds: Cat's comment gets another text while its
    // blocks stay equal, and in Dog's script the number of steps goes from 5 to 7. In the saved
    // form, index 1 of the input is the number's own pair, and index 1 of that is the value.
    catEntry.comments.c.text = 'second';
    dogEntry.blocks[Object.keys(dogEntry.blocks)[0]].inputs.STEPS[1][1] = '7';
    const text = JSON.stringify(project.targets);
    const ids = vm.runtime.targets.map(({id}) => id);
    // The clone keeps the load from touching `project`, whose parts are used again below for the
    // text that fails.
    await vm.loadProject(structuredClone(project), {isSameProject: true});
    expect(vm.runtime.targets.map(({id}) => id)).toEqual(ids);
    expect(JSON.stringify(JSON.parse(vm.toJSON()).targets)).toBe(text);
    // Compared by identity, since equal content would not show the difference: Cat must keep the
    // very same container, while Dog's has to be another one.
    expect([find(vm, 'Cat').blocks === cat, find(vm, 'Dog').blocks === dog]).toEqual([true, false]);

    // Nothing is left in them of a project that does not load after all, not even of its variables.
    const other = {...project, targets: [stageEntry, {...catEntry, variables: {}, comments: {}}]};
    // Throws on the first call alone. Later calls reach the real method again, so putting the old
    // state back can use it. The text being loaded drops Dog as well as Cat's variables and
    // comments, which gives the way back something to restore in each respect.
    vi.spyOn(vm.runtime, 'resetAllCaches').mockImplementationOnce(() => {
      throw new Error('damaged');
    });
    await expect(vm.loadProject(other, {isSameProject: true})).rejects.toThrow('damaged');
    expect(JSON.stringify(JSON.parse(vm.toJSON()).targets)).toBe(text);
  });

  it('set options for themselves alone, and place their monitors on their own stage', async () => {
    const vm = new VM();
    const {runtime} = vm;
    // Opens a project with one variable and its monitor, and answers the settings in force
    // afterwards. `options` go into a comment on the stage, where projects store them; null leaves
    // the comment out, so the user's settings and the defaults show. `x` is the monitor's place as
    // the file has it.
    const load = async (options: object | null, x = 0): Promise<unknown[]> => {
      const project = JSON.parse(projectJson({name: 'Stage', variables: {v: ['score', 5]}}));
      if (options) {
        project.targets[0].comments.c = {
          blockId: null,
          x: 0,
          y: 0,
          width: 9,
          height: 9,
          minimized: false,
          text: `Options\n${JSON.stringify(options)} // _zpconfig_`
        };
      }
      project.monitors = [
        {
          id: 'v',
          mode: 'default',
          opcode: 'data_variable',
          params: {VARIABLE: 'score'},
          spriteName: null,
          value: 0,
          width: 0,
          height: 0,
          x,
          y: 0,
          visible: true,
          sliderMin: 0,
          sliderMax: 100,
          isDiscrete: true
        }
      ];
      await vm.loadProject(project);
      const {framerate} = runtime.frameLoop;
      // The file's own coordinate has to come out again, whatever the stage's width. The shift
      // seen in the last returned value belongs to the running stage and must not leak into what
      // is saved.
      expect(JSON.parse(vm.toJSON()).monitors[0].x).toBe(x);
      return [
        framerate,
        runtime.turboMode,
        runtime.runtimeOptions.maxClones,
        runtime.stageWidth,
        runtime.getMonitorState().get('v')!.x
      ];
    };
    // The user's own choice, made before any project with options is opened. It has to return
    // whenever a project brings no frame rate.
    vm.setFramerate(20);
    const large = {width: 800, framerate: 60, turbo: true, runtimeOptions: {maxClones: 9}};
    // Places in the file count from a stage 480 wide, and a wider one adds half the difference:
    // (800 - 480) / 2 = 160, and -160 + 160 = 0. For 640 it is 80, so -80 gives 0 as well, and
    // without options 10 stays 10.
    expect(await load(large, -160)).toEqual([60, true, 9, 800, 0]);
    // This project names a width and nothing else. The rate falls back to the user's 20, turbo
    // mode to off and the clone limit to 300, so nothing of the project before it is carried over.
    expect(await load({width: 640}, -80)).toEqual([20, false, 300, 640, 0]);
    expect(await load(large, -160)).toEqual([60, true, 9, 800, 0]);
    // Breaks one load and then removes the own property, which uncovers the method of the
    // prototype again. Without the removal every later `load` would fail too.
    const fail = async (): Promise<void> => {
      vm.deserializeProject = () => {
        throw new Error('damaged');
      };
      await expect(load(null)).rejects.toThrow('damaged');
      Reflect.deleteProperty(vm, 'deserializeProject');
    };
    await fail();
    // By the time the load fails, the options of the open project may have been reset, so they
    // have to be back: rate 60, width 800 and the monitor at 0, as the last successful load left
    // them.
    expect([runtime.frameLoop.framerate, runtime.stageWidth, runtime.getMonitorState().get('v')!.x]).toEqual([
      60, 800, 0
    ]);
    // What the user has chosen meanwhile stays.
    vm.setFramerate(50);
    expect(await load(null, 10)).toEqual([50, false, 300, 480, 10]);
    // But what is stored in the project belongs to that, also after another one did not open.
    vm.setFramerate(60);
    vm.setStageSize(640, 360);
    await fail();
    // Storing turns the current 60 and 640 by 360 from choices of the user into options of the
    // project. A failed load keeps them, but the next project gets the user's earlier 50 and the
    // default width of 480.
    vm.storeProjectOptions();
    await fail();
    expect([runtime.frameLoop.framerate, runtime.stageWidth]).toEqual([60, 640]);
    expect(await load(null, 10)).toEqual([50, false, 300, 480, 10]);
  });

  it('say of their changes where they come from, also when an edit had to wait', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat'});
    const sources: string[] = [];
    vm.on('PROJECT_CHANGED', source => sources.push(source));
    const sourceOfPoint = vi.fn();
    vm.points.duplicateSprite.after(() => sourceOfPoint(vm.changeSource));
    const {id} = vm.editingTarget!;
    // Not awaited here. `duplicateSprite` notes the source before its first wait, and the rename
    // that follows runs while the copy is still pending. If the source were read only when the
    // copy is added, it would be 'user'.
    const replay = vm.withChangeSource('replay', () => vm.duplicateSprite(id));
    vm.renameSprite(id, 'Dog');
    // The rename is finished at once and has told of itself, while the duplicate has not changed
    // the project yet.
    expect(sources).toEqual(['user']);
    await replay;
    // A set, because it matters where the later changes say they come from and not how many there
    // are.
    expect(new Set(sources.slice(1))).toEqual(new Set(['replay']));
    expect(sourceOfPoint).toHaveBeenCalledWith('replay');
    const sourceOfLoad = vi.fn();
    vm.on('PROJECT_LOADED', () => sourceOfLoad(vm.changeSource));
    await vm.loadProject(projectJson({name: 'Stage'}));
    expect(sourceOfLoad).toHaveBeenCalledWith('load');
    // The source 'load' holds just for the load itself. Left behind, it would label the user's
    // next edit wrongly.
    expect(vm.changeSource).toBe('user');
  });
});

describe('sprites', () => {
  it('are renamed with every block that names them', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat'}, {name: 'Dog'});
    // The first record is the block and the second its menu, which is where the sprite's name
    // stands.
    const [, menu] = addScript(find(vm, 'Dog'), [
      b('motion_goto', {TO: {opcode: 'motion_goto_menu', fields: {TO: 'Cat'}}})
    ]);
    vm.renameSprite(find(vm, 'Cat').id, 'Dog');
    // `Dog` is taken by another sprite, so the next free name is chosen. The sprite that has had
    // the name keeps it, and the menu must follow to `Dog2` rather than to the name that was asked
    // for.
    expect(names(vm)).toEqual(['Stage', 'Dog2', 'Dog']);
    expect(menu.fields.TO.value).toBe('Dog2');
    expect(vm.runtime.getSpriteTargetByName('Dog2')).toBe(vm.editingTarget);
    // Blocks use this word for the mouse pointer. `renameSprite` returns before it changes
    // anything, so no number is added to it either.
    vm.renameSprite(vm.editingTarget!.id, '_mouse_');
    expect(names(vm)[1]).toBe('Dog2');
  });

  it.each([true, false])('go on under their former names in scripts that run (compiled: %s)', async enabled => {
    const vm = await open({name: 'Stage'}, {name: 'Cat'}, {name: 'Dog'});
    vm.setCompilerOptions({enabled});
    const cat = find(vm, 'Cat');
    // Two costumes that differ in name alone, so the index that the sprite wears tells whether the
    // name `down` was found.
    cat.sprite.costumes = ['up', 'down'].map(name => ({...cat.getCostumes()[0], name}));
    const menu = (opcode: string, name: string, value: string) => ({opcode, fields: {[name]: value}});
    addScript(cat, [
      b('event_whenflagclicked'),
      b('control_forever', {
        SUBSTACK: [
          b('looks_switchcostumeto', {COSTUME: menu('looks_costume', 'COSTUME', 'down')}),
          b('control_wait', {DURATION: 0}),
          b('control_create_clone_of', {CLONE_OPTION: menu('control_create_clone_of_menu', 'CLONE_OPTION', 'Cat')})
        ]
      })
    ]);
    vm.greenFlag();
    // One step brings the script into its loop before the names change. The renaming thus meets a
    // thread that is under way and may still hold `Cat` and `down`.
    vm.runtime._step();
    vm.renameSprite(cat.id, 'Apple');
    vm.renameCostume(1, 'low', cat.id);
    // Back to the first costume, so that index 1 after the next step can come from nothing but the
    // script's switch by the former name.
    cat.setCostume(0);
    const {clones} = cat.sprite;
    // The array holds the original too, so the check is for growth and not for a fixed count.
    const before = clones.length;
    vm.runtime._step();
    expect([clones.length > before, cat.currentCostume]).toEqual([true, 1]);
    vm.stopAll();
    // Former names serve running scripts only. Once all have stopped, looking up `Cat` or `down`
    // finds nothing, which leaves those names free for other sprites and costumes.
    expect([vm.runtime.getSpriteTargetByName('Cat'), cat.getCostumeIndexByName('down')]).toEqual([undefined, -1]);
  });

  it('come back after they were deleted, with scripts and variables', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat', variables: {v: ['lives', 3]}}, {name: 'Dog'});
    addScript(find(vm, 'Cat'), [
      b('event_whenflagclicked'),
      b('data_setvariableto', {VALUE: 1}, {VARIABLE: ['lives', 'v']})
    ]);
    const restore = vm.deleteSprite(find(vm, 'Cat').id);
    // Cat had place 1 among the targets, and after the deletion Dog stands there. So Dog becomes
    // the edited one.
    expect([names(vm), vm.editingTarget?.getName()]).toEqual([['Stage', 'Dog'], 'Dog']);
    await restore!();
    const cat = find(vm, 'Cat');
    // The restored sprite is added at the end and then moved before Dog, which followed it when it
    // was deleted. It also becomes the edited target, as a newly added sprite does.
    expect([names(vm), vm.editingTarget]).toEqual([['Stage', 'Cat', 'Dog'], cat]);
    const {id, value} = Object.values(cat.variables)[0];
    expect(value).toBe(3);
    // The variable's id is not fixed by this case. What counts is that the block's field and the
    // variable agree, whichever id the sprite came back with.
    expect(Object.values(cat.blocks._blocks).find(block => block.fields.VARIABLE)?.fields.VARIABLE.id).toBe(id);
  });

  it('come back with the names that variables and messages have by then', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat'}, {name: 'Dog'});
    find(vm, 'Stage').createVariable('m', 'go', 'broadcast_msg');
    addScript(find(vm, 'Cat'), [
      b('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: ['go', 'm']}),
      b('event_broadcast', {BROADCAST_INPUT: b('event_broadcast_menu', {}, {BROADCAST_OPTION: ['go', 'm']})})
    ]);
    const restore = vm.deleteSprite(find(vm, 'Cat').id)!;
    // Renamed while the sprite is gone. Its snapshot still says `go`, so on the way back the
    // fields must take the present name from the stage's variable of the same id.
    vm.blockListener({type: 'var_rename', varId: 'm', newName: 'run'});
    await restore();
    const fields = Object.values(find(vm, 'Cat').blocks._blocks).flatMap(block => Object.values(block.fields));
    expect(fields.map(({id, value}) => [id, value])).toEqual([
      ['m', 'run'],
      ['m', 'run']
    ]);
    // Beyond the text of the fields, the hat has to be found by the new name, which needs the
    // block caches to be renewed after the fields were changed.
    expect(vm.runtime.startHats('event_whenbroadcastreceived', {BROADCAST_OPTION: 'run'})).toHaveLength(1);
  });

  it('come back to their place also while clones are there', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'}, {name: 'B'}, {name: 'C'});
    // The clone stands behind the originals in the runtime's list, so places in that list and
    // places among the originals are no longer the same.
    vm.runtime.addTarget(find(vm, 'A').makeClone()!);
    // C has no original after it and stays last. B had C after it: it comes back as Stage, A, C,
    // B, and is then moved from place 3 to 2.
    for (const name of ['C', 'B']) await vm.deleteSprite(find(vm, name).id)!();
    expect(originalsOf(vm.runtime).map(target => target.getName())).toEqual(['Stage', 'A', 'B', 'C']);
  });

  it('are duplicated with variables and comments of their own', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat', variables: {v: ['lives', 3]}});
    const cat = find(vm, 'Cat');
    const [block] = addScript(cat, [b('data_showvariable', {}, {VARIABLE: ['lives', 'v']})]);
    cat.createComment('note', block.id, 'why', 0, 0, 100, 100);
    await vm.duplicateSprite(cat.id);
    const copy = find(vm, 'Cat2');
    const [copied] = Object.values(copy.blocks._blocks);
    // The copy has one variable with a new id, and its block points to that one. If it still named
    // `v`, the copy's script would refer to the original's variable.
    expect(Object.keys(copy.variables)).toEqual([copied.fields.VARIABLE.id]);
    expect(copied.fields.VARIABLE.id).not.toBe('v');
    expect(copy.comments[copied.comment!]).toMatchObject({text: 'why', blockId: copied.id});
    // Both copies are begun before either is in the project, so both may settle on the same name.
    // It is chosen again in the step that adds the copy, which gives Cat3 and Cat4.
    await Promise.all([vm.duplicateSprite(cat.id), vm.duplicateSprite(cat.id)]);
    expect(names(vm)).toEqual(['Stage', 'Cat', 'Cat2', 'Cat3', 'Cat4']);
  });

  it('are duplicated as they were, whatever is added meanwhile', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat', costumes: ['a', 'b']});
    const cat = find(vm, 'Cat');
    // The target's own method, called without waiting. The costume that is added and put on next
    // must not reach the copy, which shows `a` as at the moment of the call.
    const copying = cat.duplicate();
    cat.addCostume({...cat.getCostumes()[0]});
    cat.setCostume(2);
    expect((await copying).getCurrentCostume()?.name).toBe('a');
  });

  it('are shown for editing first, and then those of their scripts that run', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat'}, {name: 'Dog'});
    const [hat] = addScript(find(vm, 'Dog'), [b('event_whenflagclicked'), b('control_forever')]);
    vm.greenFlag();
    vm.runtime._step();
    const events: string[] = [];
    // The workspace event carries no id, so its name is noted instead. A glow event carries the id
    // of the script's first block. One list for both keeps their order visible.
    for (const event of ['workspaceUpdate', 'SCRIPT_GLOW_ON']) vm.on(event, ({id}) => events.push(id ?? event));
    // The code area must have the blocks before it is told which of them glow. `editTarget`
    // therefore announces the workspace first and passes the target to the runtime last.
    vm.setEditingTarget(find(vm, 'Dog').id);
    expect(events).toEqual(['workspaceUpdate', hat.id]);
  });

  it('do not get into a project that is opened meanwhile', async () => {
    const vm = await open({name: 'Stage'}, {name: 'Cat'});
    const adding = vm.addSprite(vm.toJSON(vm.editingTarget!.id));
    const copying = vm.duplicateSprite(vm.editingTarget!.id);
    // Collects both outcomes at once, so that neither rejection stays unhandled while the test
    // goes on.
    const late = Promise.allSettled([adding, copying]);
    // Stands for a load that took place meanwhile. The operations noted number 1 when they began
    // and compare it after their waits, so a different number is enough to make them give up.
    vm.lastLoad = {...vm.lastLoad, number: 2};
    expect((await late).map(({status}) => status)).toEqual(['rejected', 'rejected']);
    expect(names(vm)).toEqual(['Stage', 'Cat']);

    // Nor do scripts get into blocks that its next copy has taken over.
    const cat = find(vm, 'Cat');
    // The sprite is disposed of while its blocks are still on the way. The late script must be
    // dropped instead of being added to a container that the sprite no longer owns.
    const sharing = vm.shareBlocksToTarget(toRecords([b('looks_show')]), cat.id);
    vm.runtime.disposeTarget(cat);
    await sharing;
    expect(cat.blocks.getScripts()).toEqual([]);
  });

  it('change their order below the stage', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'}, {name: 'B'}, {name: 'C'});
    // The goal 0 is raised to 1, since the stage stays first. C goes from place 3 to 1, and A and
    // B move back by one.
    expect([vm.reorderTarget(3, 0), names(vm)]).toEqual([true, ['Stage', 'C', 'A', 'B']]);
    // The stage itself can't be moved, and a move to the same place changes nothing. Both answer
    // false.
    expect([vm.reorderTarget(0, 2), vm.reorderTarget(1, 1)]).toEqual([false, false]);
    vm.runtime.addTarget(find(vm, 'A').makeClone()!);
    // Places count originals alone: in Stage, C, A, B the sprite at 3 is B. The clone of A is put
    // behind the originals again, hence the second A at the end.
    vm.reorderTarget(3, 1);
    expect(names(vm)).toEqual(['Stage', 'B', 'C', 'A', 'A']);
  });
});

describe('costumes', () => {
  it('are edited on a target that is not selected, and put back', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'}, {name: 'B', costumes: ['one', 'two']});
    const other = find(vm, 'B');
    const restore = vm.deleteCostume(0, other.id)!;
    // With the first costume deleted, index 0 is `two`. The undo has to insert `one` before it
    // again and leave the name that was given in between.
    vm.renameCostume(0, 'zwei', other.id);
    await restore();
    expect(other.getCostumes().map(({name}) => name)).toEqual(['one', 'zwei']);
    // No id means the edited sprite, which is A. It has a single costume, and that can't be
    // deleted, so there is nothing to put back.
    expect(vm.deleteCostume(0)).toBeNull();
    expect(vm.editingTarget?.getName()).toBe('A');
    // B has two costumes, so 5 lies beyond the end. It still counts as a move and not as a
    // mistake.
    expect(vm.reorderCostume(other.id, 0, 5)).toBe(true);
  });

  it('stay on the clones that wear them', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A', costumes: ['one', 'two', 'three']});
    const sprite = find(vm, 'A');
    const clone = sprite.makeClone()!;
    vm.runtime.addTarget(clone);
    const worn = (): string[] => [sprite, clone].map(instance => instance.getCurrentCostume().name);
    // The original wears index 0 and the clone index 2, so each edit below shifts the two in
    // different ways.
    clone.setCostume(2);
    // The order becomes two, three, one. The indexes have to change to 2 and 1 for both to keep
    // what they wear.
    vm.reorderCostume(sprite.id, 0, 2);
    expect(worn()).toEqual(['one', 'three']);
    // Removes `two`, which nobody wears. Both indexes fall by one.
    vm.deleteCostume(0);
    expect(worn()).toEqual(['one', 'three']);
    // Removes `one`, which the original wears. It takes the costume that is left, and the clone is
    // not affected.
    vm.deleteCostume(1);
    expect(worn()).toEqual(['three', 'three']);
  });
});

describe('variables', () => {
  it('come back with their monitors when they are made again, also to scripts that run on', async () => {
    const vm = await open({name: 'Stage', lists: {l: ['names', ['Ann', 'Bo']]}}, {name: 'A'});
    const {runtime} = vm;
    const stage = find(vm, 'Stage');
    runtime.requestAddMonitor(new MonitorRecord({id: 'l', visible: true, x: 7}));
    // Stands for a running script, which keeps the variable object itself instead of looking it up
    // each time.
    const held = stage.variables.l;
    stage.deleteVariable('l');
    expect(runtime.getMonitorState().has('l')).toBe(false);
    held.value.push('Cy');
    // The same id and name again. The list has to come back as the one still held, with `Cy`,
    // which was added while it was deleted. `Di`, pushed afterwards, shows that both sides share
    // one array; a copy of the old items would miss it.
    stage.createVariable('l', 'names', 'list');
    held.value.push('Di');
    expect(stage.variables.l.value).toEqual(['Ann', 'Bo', 'Cy', 'Di']);
    expect(runtime.getMonitorState().get('l')?.x).toBe(7);
  });

  it('that another sprite uses are saved also after they were deleted', async () => {
    const vm = await open({name: 'Stage', lists: {l: ['names', ['Ann']]}}, {name: 'A'}, {name: 'B'});
    addScript(find(vm, 'B'), [b('data_showlist', {}, {LIST: ['names', 'l']})]);
    // Deleted while A is the target of the edit. A doesn't use the list, so B's block is left
    // naming something that is no longer there.
    vm.blockListener({type: 'var_delete', varId: 'l'}, find(vm, 'A').id);
    const returned = vi.fn();
    vm.runtime.on('VARIABLE_RETURNED', returned);
    // Capturing the project first brings back what blocks still use, with its items. Otherwise the
    // file would hold a block for a list that it lacks.
    expect(JSON.parse(vm.captureProject().json).targets[0].lists).toEqual({l: ['names', ['Ann']]});
    // One event however many sprites needed a variable, as the code area has to be told just once.
    expect(returned).toHaveBeenCalledTimes(1);
  });

  it('of newcomers take no id that is in use', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A', variables: {v: ['lives', 3]}}, {name: 'B'});
    await vm.addSprite(vm.toJSON(find(vm, 'A').id));
    // The newcomer carries A's own id `v`. It gets another, since two variables of one id would
    // share a monitor. A keeps its id, because its blocks and monitor already go by it.
    expect([Object.keys(find(vm, 'A').variables), Object.keys(find(vm, 'A2').variables).includes('v')]).toEqual([
      ['v'],
      false
    ]);
    // A script from elsewhere, whose variable has the id of the one of another sprite.
    await vm.shareBlocksToTarget(
      toRecords([b('data_showvariable', {}, {VARIABLE: ['points', 'v']})]),
      find(vm, 'B').id
    );
    const {id} = Object.values(find(vm, 'B').blocks._blocks)[0].fields.VARIABLE;
    const stage = find(vm, 'Stage');
    // B does not see `v`, which belongs to A. The script therefore gets a new variable for all
    // sprites, under another id and with the name that its field gives.
    expect([id === 'v', stage.variables[id!].name]).toEqual([false, 'points']);
    await vm.shareBlocksToTarget(toRecords([b('data_showvariable', {}, {VARIABLE: ['time', 't']})]), stage.id);
    // Nobody has the id `t`, so the new variable can keep it and the field needs no other id.
    expect(stage.variables.t.name).toBe('time');
  });

  it('of another project have their names, whatever their ids mean here', async () => {
    const vm = await open(
      {name: 'Stage', variables: {first: ['score', 7], h: ['time', 0]}},
      {name: 'A', variables: {own: ['lives', 3]}}
    );
    const [stage, sprite] = [find(vm, 'Stage'), find(vm, 'A')];
    const show = (...variable: [name: string, id: string]) => b('data_showvariable', {}, {VARIABLE: variable});
    // Its name is older than the last renaming.
    const [present] = addScript(sprite, [show('points', 'first')]);
    // Shares three blocks and answers the variable ids in those that are new to the sprite.
    // `source` decides how ids are read: with it the blocks are from this project, without it they
    // are from elsewhere.
    const added = async (source?: string): Promise<unknown[]> => {
      const known = new Set(Object.keys(sprite.blocks._blocks));
      await vm.shareBlocksToTarget(
        toRecords([show('my variable', 'first'), show('time', 'x'), show('lives', 'y')]),
        sprite.id,
        source
      );
      return Object.values(sprite.blocks._blocks).flatMap(({id, fields}) => (known.has(id) ? [] : fields.VARIABLE.id));
    };
    const ids = await added();
    // From elsewhere, `x` and `y` mean nothing here, so the names decide: `time` is the stage's
    // `h`, and `lives` the sprite's `own`.
    expect(ids.slice(1)).toEqual(['h', 'own']);
    // The id `first` exists here but is called `score`, so a new variable is made for `my
    // variable`. The block that was in the sprite before keeps `first`, though its field shows an
    // outdated name: arriving blocks must not alter those already present.
    expect([stage.variables[String(ids[0])].name, present.fields.VARIABLE.id]).toEqual(['my variable', 'first']);
    // Within the project a known id outweighs the name, so `first` stays `first`. The other two
    // ids are unknown and are still matched by name.
    expect(await added(stage.id)).toEqual(['first', 'h', 'own']);

    const other = await open({name: 'Stage', variables: {first: ['my variable', 0]}}, {name: 'B'});
    addScript(find(other, 'B'), [show('my variable', 'first')]);
    await vm.addSprite(other.toJSON(find(other, 'B').id));
    // The foreign sprite also says `first` for `my variable`. It joins the variable made for the
    // earlier script instead of `score`, and no second one of that name is made.
    expect(Object.values(find(vm, 'B').blocks._blocks)[0].fields.VARIABLE.id).toBe(ids[0]);
  });

  it('and messages that a project file forgot to list are there once it is open', async () => {
    const project = JSON.parse(projectJson({name: 'Stage'}, {name: 'A'}, {name: 'B', variables: {v: ['lives', 3]}}));
    // The message `m` is in no list of the file, as `projectJson` leaves the broadcasts empty. Two
    // sprites get this hat, and still a single message may result.
    const hat = {...blockEntry, opcode: 'event_whenbroadcastreceived', fields: {BROADCAST_OPTION: ['go', 'm']}};
    const show = {...blockEntry, opcode: 'data_showvariable', fields: {VARIABLE: ['lives', 'lost']}};
    project.targets[1].blocks = {hat};
    project.targets[2].blocks = {hat, show};
    const vm = new VM();
    await vm.loadProject(project);
    expect(Object.values(find(vm, 'Stage').variables).map(({id, name}) => [id, name])).toEqual([['m', 'go']]);
    // The id `lost` is unknown, but B has a variable called `lives`. The field is pointed to that
    // one, and no variable is added for all sprites.
    expect(Object.values(find(vm, 'B').blocks._blocks)[1].fields.VARIABLE.id).toBe('v');
  });

  it('of a sprite keep their names beside equal ones of the stage, whatever comes or comes back', async () => {
    const vm = await open({name: 'Stage', variables: {g: ['lives', 1]}}, {name: 'A', variables: {v: ['lives', 3]}});
    const own = (): string[] => Object.values(find(vm, 'A').variables).map(({id, name}) => `${id} ${name}`);
    await vm.shareBlocksToTarget(
      toRecords([b('data_showvariable', {}, {VARIABLE: ['points', 'p']})]),
      find(vm, 'A').id
    );
    // The arriving block makes a variable for all sprites. That must not give the sprite's `lives`
    // another name, although the stage has an equal one.
    expect(own()).toEqual(['v lives']);
    await vm.deleteSprite(find(vm, 'A').id)!();
    // A sprite new to the project would get a free name instead of a second `lives`. This one
    // belonged here before, and "of" blocks know its variables by name. The id `v` stays too, as
    // nobody else took it.
    expect(own()).toEqual(['v lives']);
  });

  it('of a sprite are one variable on the stage, however many scripts are dropped there', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A', variables: {v: ['lives', 3]}});
    const stage = find(vm, 'Stage');
    const script = toRecords([b('data_showvariable', {}, {VARIABLE: ['lives', 'v']})]);
    // Each drop gets its own copy of the records, so the second one starts from the same field as
    // the first. The stage can't see A's variable: the first drop makes `Stage: lives`, and the
    // second finds it by that name.
    for (let i = 0; i < 2; i++) await vm.shareBlocksToTarget(structuredClone(script), stage.id, find(vm, 'A').id);
    expect(Object.values(stage.variables).map(({name}) => name)).toEqual(['Stage: lives']);
  });

  it.each([
    ['Stage', true],
    ['Stage', false],
    ['A', true],
    ['A', false]
  ])('and messages that %s renames mean the same in every sprite, also at once (compiled: %s)', async (by, enabled) => {
    // The cases differ in which target is being edited when the renaming takes place, and in
    // whether scripts are compiled. Each pair has to give the same result.
    const vm = await open({name: 'Stage', variables: {g: ['score', 0]}}, {name: 'A'}, {name: 'B'});
    vm.setCompilerOptions({enabled});
    vm.blockListener({type: 'var_create', varId: 'm', varName: 'go', varType: 'broadcast_msg', isLocal: false});
    const menu = b('event_broadcast_menu', {}, {BROADCAST_OPTION: ['go', 'm']});
    const broadcast = b('event_broadcast', {BROADCAST_INPUT: menu});
    const records = addScript(find(vm, 'A'), [
      b('event_whenflagclicked'),
      b('control_forever', {SUBSTACK: [broadcast]})
    ]);
    // Menus are shadows.
    for (const {inputs} of records)
      if (inputs.BROADCAST_INPUT) inputs.BROADCAST_INPUT.shadow = inputs.BROADCAST_INPUT.block;
    addScript(find(vm, 'B'), [
      b('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: ['go', 'm']}),
      b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['score', 'g']})
    ]);
    // Sets the counter to 0 and counts the messages that B receives in four steps. The variable is
    // read by its id, so this works before and after it is renamed.
    const received = (): number => {
      const {g} = find(vm, 'Stage').variables;
      g.value = 0;
      for (let i = 0; i < 4; i++) vm.runtime._step();
      return g.value;
    };
    vm.greenFlag();
    // More than 9 in four steps, so the loop has to go round repeatedly within a step. A message
    // that arrives just once in each step would give 4.
    expect(received()).toBeGreaterThan(9);
    for (const [varId, newName] of Object.entries({m: 'start', g: 'points'}))
      vm.blockListener({type: 'var_rename', varId, newName}, find(vm, by).id);
    // Without a new start: the scripts that already run must send and receive under the new name.
    // The next check starts them afresh, which could hide a name that was left over.
    expect(received()).toBeGreaterThan(9);
    vm.greenFlag();
    expect(received()).toBeGreaterThan(9);
    const fields = Object.values(find(vm, 'B').blocks._blocks).flatMap(block => Object.values(block.fields));
    // The last value is the number typed into the block. It shows that renaming leaves fields
    // alone that hold no variable.
    expect(fields.map(({value}) => value)).toEqual(['start', 'points', '1']);
  });

  it.each([true, false])(
    'for all sprites stay so when they are deleted and still used (compiled: %s)',
    async enabled => {
      const vm = await open({name: 'Stage', variables: {g: ['score', 7]}}, {name: 'A'}, {name: 'B'}, {name: 'C'});
      vm.setCompilerOptions({enabled});
      // The stage's own object, held throughout, so the checks see the variable vanish from it and
      // come back into it.
      const {variables} = find(vm, 'Stage');
      for (const name of ['B', 'C']) {
        addScript(find(vm, name), [
          b('event_whenflagclicked'),
          b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['score', 'g']})
        ]);
      }
      const play = (): void => {
        vm.greenFlag();
        for (let i = 0; i < 3; i++) vm.runtime._step();
      };
      play();
      // The edit goes to A, which does not use the variable. B and C do, and they are not being
      // edited.
      vm.blockListener({type: 'var_delete', varId: 'g'}, find(vm, 'A').id);
      // As any edit does.
      for (const name of ['B', 'C']) find(vm, name).blocks.resetCache();
      play();
      // Two sprites add 1 each in a run: 7 + 2 = 9 before the deletion and 9 + 2 = 11 after it.
      // Had each sprite got a variable of its own, theirs would not be empty and the shared one
      // would stay at 9.
      expect([variables.g?.value, find(vm, 'B').variables, find(vm, 'C').variables]).toEqual([11, {}, {}]);
      vm.blockListener({type: 'var_create', varId: 'g', varName: 'score', varType: '', isLocal: false});
      // Making it again under its old id must not add a second one beside the one that the scripts
      // brought back.
      expect(Object.keys(variables)).toEqual(['g']);
    }
  );

  it('called like a property of sprites leave "of" blocks alone', async () => {
    const vm = await open(
      {name: 'Stage', variables: {s: ['size', 0]}},
      {name: 'Cat', variables: {v: ['size', 0], w: ['lives', 0]}}
    );
    const [cat, stage] = [find(vm, 'Cat'), find(vm, 'Stage')];
    const of = (property: string, object: string) =>
      b('sensing_of', {OBJECT: b('sensing_of_object_menu', {}, {OBJECT: object})}, {PROPERTY: property});
    const blocks = [of('size', 'Cat'), of('lives', 'Cat'), of('size', '_stage_')].map(
      block => addScript(cat, [block])[0]
    );
    // Menus are shadows.
    for (const {inputs} of blocks) inputs.OBJECT.shadow = inputs.OBJECT.block;
    // A sprite has a size of its own, so "size of Cat" means that and not the variable. It has to
    // stay when the variable is renamed.
    cat.renameVariable('v', 'length');
    cat.renameVariable('w', 'hearts');
    // The stage has no such property, so here `size` does mean the variable and follows to
    // `width`, unlike the block for Cat.
    stage.renameVariable('s', 'width');
    expect(blocks.map(block => block.fields.PROPERTY.value)).toEqual(['size', 'hearts', 'width']);
  });
});

describe('blocks', () => {
  it('are copied to another sprite with the variables that they use', async () => {
    const vm = await open(
      {name: 'Stage', variables: {g: ['global', 0]}},
      {name: 'A', variables: {l: ['local', 0]}},
      {name: 'B'}
    );
    const script = toRecords([
      b('event_whenthisspriteclicked'),
      b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['local', 'l']}),
      b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['global', 'g']})
    ]);
    await vm.shareBlocksToTarget(script, find(vm, 'B').id, find(vm, 'A').id);
    await vm.shareBlocksToTarget(script, find(vm, 'Stage').id);
    const copy = find(vm, 'B');
    // The hat has no variable and is skipped, so the first id is that of `local` and the second
    // that of `global`.
    const ids = Object.values(copy.blocks._blocks).flatMap(block => block.fields.VARIABLE?.id ?? []);
    // The local variable is unknown to B and is made there under the same name. The global one is
    // seen by all sprites, so its id stays.
    expect([copy.variables[ids[0]]?.name, ids[1]]).toEqual(['local', 'g']);
    // The stage can't be clicked as a sprite, so the hat is exchanged for its counterpart when the
    // script arrives.
    expect(Object.values(find(vm, 'Stage').blocks._blocks)[0].opcode).toBe('event_whenstageclicked');
  });

  it('are edited on a target that is not selected', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'}, {name: 'B'});
    const other = find(vm, 'B');
    vm.blockListener(
      {type: 'create', blockId: 'x', xml: '<block type="data_showvariable" id="x"><field name="VARIABLE"/></block>'},
      other.id
    );
    vm.blockListener({type: 'var_create', varId: 'v', varName: 'lives', varType: '', isLocal: true}, other.id);
    // The event gives the id of the variable. The field has to take over its name as well, which
    // exists in B alone.
    vm.blockListener({type: 'change', blockId: 'x', element: 'field', name: 'VARIABLE', newValue: 'v'}, other.id);
    vm.blockListener(
      {type: 'comment_create', commentId: 'c', blockId: 'x', text: 'hi', xy: {x: 1, y: 2}, width: 50, height: 50},
      other.id
    );
    expect(other.blocks.getBlock('x')).toMatchObject({comment: 'c', fields: {VARIABLE: {value: 'lives', id: 'v'}}});
    // Everything went to B by the id given with each event. The edited sprite A has received
    // nothing.
    expect([Object.keys(other.comments), vm.editingTarget!.variables]).toEqual([['c'], {}]);
  });

  it('find a variable that goes to one sprite, and back to all, with its value and its monitor', async () => {
    const vm = await open({name: 'Stage', variables: {g: ['score', 7]}}, {name: 'A'}, {name: 'B'});
    const [stage, sprite, other] = ['Stage', 'A', 'B'].map(name => find(vm, name));
    vm.monitorBlockListener({type: 'change', blockId: 'g', element: 'checkbox', newValue: true});
    const clone = sprite.makeClone()!;
    vm.runtime.addTarget(clone);
    const [shared, own, cloud] = [
      {name: 'score', isLocal: false, isCloud: false},
      {name: 'points', isLocal: true, isCloud: false},
      {name: '☁ score', isLocal: false, isCloud: true}
    ];
    // Shows name and value as the stage, the sprite and its clone hold them, and whom the monitor
    // belongs to. An entry is undefined where the variable is not present.
    const state = (): unknown => {
      const {spriteName, targetId} = vm.runtime.getMonitorState().get('g')!;
      const held = [stage, sprite, clone].map(({variables}) => variables.g && [variables.g.name, variables.g.value]);
      return [held, spriteName, targetId];
    };
    vm.blockListener({type: 'var_scope', varId: 'g', oldScope: shared, newScope: own}, sprite.id);
    // The variable leaves the stage with its value 7. The clone that already exists needs one too,
    // or its scripts would find none.
    expect(state()).toEqual([[undefined, ['points', 7], ['points', 7]], 'A', sprite.id]);
    vm.blockListener({type: 'var_scope', varId: 'g', oldScope: own, newScope: cloud}, sprite.id);
    // Back on the stage, gone from sprite and clone, and the monitor belongs to no sprite any
    // more.
    expect(state()).toEqual([[['☁ score', 7], undefined, undefined], null, null]);
    expect([stage.variables.g.isCloud, vm.runtime.getNumberOfCloudVariables()]).toEqual([true, 1]);
    vm.runtime._step();
    // Local again, though it keeps the cloud name. Another sprite is then selected and a step
    // runs, which gives a monitor that looks in the wrong place the chance to make a variable
    // there.
    vm.blockListener({type: 'var_scope', varId: 'g', oldScope: cloud, newScope: {...own, name: cloud.name}}, sprite.id);
    vm.setEditingTarget(other.id);
    vm.runtime._step();
    // The monitor looks for it nowhere else.
    expect(other.variables).toEqual({});
  });

  it('get a deleted variable back with its value, also where a sprite has one of that name', async () => {
    const vm = await open({name: 'Stage', variables: {g: ['score', 7]}}, {name: 'A', variables: {l: ['score', 1]}});
    const {variables} = find(vm, 'Stage');
    const create = (varId: string) => vm.blockListener({type: 'var_create', varId, varName: 'score', varType: ''});
    vm.blockListener({type: 'var_delete', varId: 'g'});
    create('new');
    // The edited sprite already has a `score` of its own, so a new id of that name makes nothing
    // for all sprites.
    expect(Object.keys(variables)).toEqual([]);
    // The same name, but an id that was deleted here. That counts as the variable's return and not
    // as a new one, so it is made despite the sprite's `score`, with the value 7.
    create('g');
    expect(variables.g.value).toBe(7);
  });

  it('of removed extensions go, and the others close the gap', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const target = vm.editingTarget!;
    // Blocks of the extension sit in each kind of place: a loop within the stack, a command within
    // the loop, and a reporter in an input. The blocks inside them that belong to others must
    // survive.
    const [hat, loop] = addScript(target, [
      b('event_whenflagclicked'),
      b('gone_loop', {SUBSTACK: [b('motion_ifonedgebounce'), b('gone_command')], N: b('motion_xposition')}),
      b('looks_say', {MESSAGE: b('gone_reporter', {A: b('sensing_answer')})}),
      b('looks_hide')
    ]);
    const [move, covered] = addScript(target, [b('motion_movesteps', {STEPS: 10})]);
    const [reporter] = toRecords([b('gone_reporter')]);
    target.blocks.createBlock(reporter);
    // Lays the extension's reporter over the typed number 10, which stays beneath it as the
    // shadow.
    target.blocks.moveBlock({id: reporter.id, newParent: move.id, newInput: 'STEPS'});
    Object.assign(hat, {x: 40, y: 30});
    target.createComment('note', loop.id, 'why', 0, 0, 100, 100);
    vm.removeExtensions(['gone']);
    expect(target.comments).toEqual({});
    // Beside the script, each on a place of its own.
    const freed = ['motion_xposition', 'sensing_answer'].map(opcode =>
      Object.values(target.blocks._blocks).find(block => block.opcode === opcode)!
    );
    // The two reporters lose the block that held them. They go to the left of the script, and more
    // than 40 apart in height so that neither hides the other.
    expect(freed.every(({x}) => x! < -40)).toBe(true);
    expect(Math.abs(freed[1].y! - freed[0].y!)).toBeGreaterThan(40);
    // With the reporter gone the number shows again, so the same id serves as block and as shadow.
    expect(move.inputs.STEPS).toEqual({name: 'STEPS', block: covered.id, shadow: covered.id});
    const scripts = target.blocks.getScripts().map(id => {
      const opcodes: string[] = [];
      // Follows each script downwards through `next`, which also proves that the gap is closed:
      // the block from inside the loop now stands between the hat and `looks_say`.
      for (let block = target.blocks.getBlock(id); block; block = target.blocks.getBlock(block.next))
        opcodes.push(block.opcode);
      return opcodes.join(' ');
    });
    // Sorted, since the order in which the container lists its scripts is not what this checks.
    expect(scripts.sort()).toEqual([
      'event_whenflagclicked motion_ifonedgebounce looks_say looks_hide',
      'motion_movesteps',
      'motion_xposition',
      'sensing_answer'
    ]);
  });

  it('follow an edited global custom block everywhere', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const stage = find(vm, 'Stage');
    const before = {
      proccode: 'do %s',
      argumentids: '["x"]',
      argumentnames: '["n"]',
      argumentdefaults: '[""]',
      warp: 'false',
      global: 'true'
    };
    const argument = {opcode: 'argument_reporter_string_number', fields: {VALUE: 'n'}};
    addScript(stage, [
      b('procedures_definition', {
        custom_block: {opcode: 'procedures_prototype', inputs: {x: argument}, mutation: before}
      }),
      b('looks_say', {MESSAGE: argument})
    ]);
    const [call] = addScript(vm.editingTarget!, [b('procedures_call', {x: 1}, {}, {mutation: before})]);
    vm.updateGlobalProcedure(
      'do %s',
      '<mutation proccode="make %s %b" argumentids="[&quot;x&quot;,&quot;y&quot;]" ' +
        'argumentnames="[&quot;size&quot;,&quot;on&quot;]" argumentdefaults="[&quot;&quot;,&quot;false&quot;]" warp="true" global="true"/>'
    );
    // The call is in another sprite than the definition and has to take over the new signature, or
    // it would name a block that no longer exists.
    expect(call.mutation).toMatchObject({proccode: 'make %s %b', argumentids: '["x","y"]'});
    expect(stage.blocks.getProcedureDefinition('make %s %b')).not.toBeNull();
    // The id `x` stays while its name goes from `n` to `size`, both in the prototype and in the
    // body. The new argument `y` gets a reporter in the prototype alone.
    expect(
      Object.values(stage.blocks._blocks)
        .filter(block => block.opcode.startsWith('argument_'))
        .map(block => block.fields.VALUE.value)
    ).toEqual(['size', 'size', 'on']);
  });

  it('follow arguments of a global custom block that change names', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const stage = find(vm, 'Stage');
    const signature = {proccode: 'go %s %s', argumentids: '["x","y"]', argumentdefaults: '["",""]', global: 'true'};
    const read = (VALUE: string) => b('argument_reporter_string_number', {}, {VALUE});
    addScript(stage, [
      b('procedures_definition', {
        custom_block: {
          opcode: 'procedures_prototype',
          inputs: {x: read('left'), y: read('right')},
          mutation: {...signature, argumentnames: '["left","right"]'}
        }
      }),
      b('motion_gotoxy', {X: read('left'), Y: read('right')})
    ]);
    vm.updateGlobalProcedure(
      'go %s %s',
      '<mutation proccode="go %s %s %s" argumentids="[&quot;x&quot;,&quot;y&quot;,&quot;z&quot;]" ' +
        'argumentnames="[&quot;right&quot;,&quot;up&quot;,&quot;left&quot;]" argumentdefaults="[&quot;&quot;,&quot;&quot;,&quot;&quot;]" global="true"/>'
    );
    // All names change at once: `left` becomes `right`, `right` becomes `up`, and the new third
    // argument is called `left`. One after the other, the first would go from `left` to `right`
    // and on to `up`.
    expect(
      Object.values(stage.blocks._blocks)
        .filter(block => block.opcode.startsWith('argument_'))
        .map(block => block.fields.VALUE.value)
    ).toEqual(['right', 'up', 'right', 'up', 'left']);
  });

  it('tell arguments of a global custom block apart that had one name', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const stage = find(vm, 'Stage');
    const signature = {proccode: 'go %s %s', argumentids: '["x","y"]', argumentdefaults: '["",""]', global: 'true'};
    const read = b('argument_reporter_string_number', {}, {VALUE: 'text'});
    const mutation = {...signature, argumentnames: '["text","text"]'};
    addScript(stage, [
      b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', inputs: {x: read, y: read}, mutation}})
    ]);
    vm.updateGlobalProcedure(
      'go %s %s',
      '<mutation proccode="go %s %s" argumentids="[&quot;x&quot;,&quot;y&quot;]" ' +
        'argumentnames="[&quot;left&quot;,&quot;right&quot;]" argumentdefaults="[&quot;&quot;,&quot;&quot;]" global="true"/>'
    );
    const prototype = Object.values(stage.blocks._blocks).find(({opcode}) => opcode === 'procedures_prototype')!;
    const nameOf = (input: string): unknown => stage.blocks.getBlock(prototype.inputs[input].block)!.fields.VALUE.value;
    // With one name for both, the reporters in the prototype can be told apart only by the input
    // they sit in. Going by name would give both the same new one.
    expect(['x', 'y'].map(nameOf)).toEqual(['left', 'right']);
  });

  it('that stand where a global custom block has lost its input stay beside the script', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const sprite = vm.editingTarget!;
    const mutation = {proccode: 'do %s', argumentids: '["x"]', argumentnames: '["n"]', argumentdefaults: '[""]'};
    const prototype = {opcode: 'procedures_prototype', mutation: {...mutation, warp: 'false', global: 'true'}};
    addScript(find(vm, 'Stage'), [b('procedures_definition', {custom_block: prototype})]);
    const [call] = addScript(sprite, [
      b('procedures_call', {x: b('operator_add', {NUM1: 1, NUM2: 2})}, {}, {mutation})
    ]);
    vm.updateGlobalProcedure(
      'do %s',
      '<mutation proccode="do" argumentids="[]" argumentnames="[]" argumentdefaults="[]" warp="false" global="true"/>'
    );
    // The input is emptied, so the sum no longer hangs on the call, and it becomes a script of its
    // own without a parent.
    expect(call.inputs.x.block).toBeNull();
    const scripts = sprite.blocks.getScripts().map(id => sprite.blocks.getBlock(id)!);
    expect(scripts.map(({opcode, parent}) => [opcode, parent])).toEqual([
      ['procedures_call', null],
      ['operator_add', null]
    ]);
    expect(scripts[1].x! - scripts[0].x!).toBeLessThan(-40);
    // The call, the sum and its two numbers: nothing that was in the lost input has been thrown
    // away.
    expect(Object.keys(sprite.blocks._blocks)).toHaveLength(4);
  });

  it('keep what was typed when undo gives a global custom block its input again', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const signature = {proccode: 'do %s', argumentids: '["x"]', argumentnames: '["n"]', argumentdefaults: '[""]'};
    const mutation = {...signature, warp: 'false', global: 'true'};
    addScript(find(vm, 'Stage'), [
      b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', mutation}})
    ]);
    const [call, typed] = addScript(vm.editingTarget!, [b('procedures_call', {x: 10}, {}, {mutation})]);
    // Switches between the signature with its argument and the one without. The first code says
    // which definition is meant, so it has to be the one in force at that time.
    const change = (...codes: [from: string, to: string]): void =>
      vm.updateGlobalProcedure(
        codes[0],
        codes[1] === 'do'
          ? '<mutation proccode="do" argumentids="[]" argumentnames="[]" argumentdefaults="[]" warp="false" global="true"/>'
          : '<mutation proccode="do %s" argumentids="[&quot;x&quot;]" argumentnames="[&quot;n&quot;]" ' +
              'argumentdefaults="[&quot;&quot;]" warp="false" global="true"/>'
      );
    change('do %s', 'do');
    change('do', 'do %s');
    // The same block, by id, with the typed 10. A fresh one with the empty default would be a loss
    // of what the user wrote.
    expect([call.inputs.x.block, vm.editingTarget!.blocks.getBlock(typed.id)?.fields.TEXT.value]).toEqual([
      typed.id,
      '10'
    ]);
  });

  it('that call a custom block give their values to the one of that name where they arrive', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'}, {name: 'B'}, {name: 'C'});
    // The same custom block with another argument id each time. This is how copies from different
    // places differ: the name fits, but the input is called something else.
    const mutationWith = (id: string, global = 'false') => ({
      proccode: 'jump %s',
      argumentids: `["${id}"]`,
      argumentnames: '["height"]',
      argumentdefaults: '[""]',
      warp: 'false',
      global
    });
    const define = (id: string, global?: string) =>
      b('procedures_definition', {
        custom_block: {opcode: 'procedures_prototype', mutation: mutationWith(id, global)}
      });
    const call = b('procedures_call', {there: 5}, {}, {mutation: mutationWith('there')});
    // Gives key, name and argument ids of each call's input in one text, so a change that reaches
    // just one of the three is noticed.
    const inputs = (name: string): string[] =>
      Object.values(find(vm, name).blocks._blocks).flatMap(({opcode, inputs: own, mutation}) =>
        opcode === 'procedures_call'
          ? `${Object.keys(own)} ${own[Object.keys(own)[0]].name} ${mutation!.argumentids}`
          : []
      );
    addScript(find(vm, 'A'), [define('here')]);
    await vm.shareBlocksToTarget(toRecords([call]), find(vm, 'A').id);
    // The sprite's definition calls its argument `here`, so the arriving value moves from `there`
    // to that input. Otherwise the call would pass nothing.
    expect(inputs('A')).toEqual(['here here ["here"]']);
    // A definition that comes along counts where there is none, and belongs to the sprite from then on.
    await vm.shareBlocksToTarget(toRecords([define('there', 'true'), call]), find(vm, 'B').id);
    expect(inputs('B')).toEqual(['there there ["there"]']);
    expect(find(vm, 'B').blocks.isProcedureGlobal(find(vm, 'B').blocks.getProcedureDefinition('jump %s')!)).toBe(false);
    // Another definition counts as soon as the one that was there, or is shared by all sprites, no longer does.
    const height = b('argument_reporter_string_number', {}, {VALUE: 'height'});
    const other = b('procedures_definition', {
      custom_block: {opcode: 'procedures_prototype', inputs: {other: height}, mutation: mutationWith('other')}
    });
    addScript(find(vm, 'Stage'), [define('shared', 'true')]);
    addScript(find(vm, 'C'), [b('procedures_call', {shared: 5}, {}, {mutation: mutationWith('shared')})]);
    // A has a definition of its own and C uses the one shared by the stage. In both, the arriving
    // definition has to take over the argument id already in use, so that existing calls still fit
    // it.
    for (const [name, id] of [
      ['A', 'here'],
      ['C', 'shared']
    ]) {
      await vm.shareBlocksToTarget(toRecords([other]), find(vm, name).id);
      const prototypes = Object.values(find(vm, name).blocks._blocks).filter(
        ({opcode}) => opcode === 'procedures_prototype'
      );
      // The last prototype is the one that has just arrived. Signature, input key and the input's
      // own name all have to agree.
      expect(prototypes.at(-1)).toMatchObject({mutation: {argumentids: `["${id}"]`}, inputs: {[id]: {name: id}}});
    }
  });

  it('stay with a global custom block while a copy of it gets another name', async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const signature = (proccode: string) => ({
      proccode,
      argumentids: '[]',
      argumentnames: '[]',
      argumentdefaults: '[]',
      warp: 'false',
      global: 'true'
    });
    // The code area has changed the copy already.
    for (const code of ['jump', 'hop']) {
      const prototype = {opcode: 'procedures_prototype', mutation: signature(code)};
      addScript(find(vm, 'Stage'), [b('procedures_definition', {custom_block: prototype})]);
    }
    const [call] = addScript(vm.editingTarget!, [b('procedures_call', {}, {}, {mutation: signature('jump')})]);
    vm.updateGlobalProcedure(
      'jump',
      '<mutation proccode="hop" argumentids="[]" argumentnames="[]" argumentdefaults="[]" warp="false" global="true"/>'
    );
    const {blocks} = find(vm, 'Stage');
    // A definition called `jump` is still there, so the change concerns the copy. The call must
    // not be drawn over to `hop`.
    expect([call.mutation!.proccode, ...['jump', 'hop'].map(code => !!blocks.getProcedureDefinition(code))]).toEqual([
      'jump',
      true,
      true
    ]);
  });

  it("leave a sprite's own custom block alone when a global one gets its name", async () => {
    const vm = await open({name: 'Stage'}, {name: 'A'});
    const signature = (proccode: string, id: string, global: string) => ({
      proccode,
      argumentids: `["${id}"]`,
      argumentnames: '["n"]',
      argumentdefaults: '[""]',
      warp: 'false',
      global
    });
    const define = (mutation: object) => [
      b('procedures_definition', {custom_block: {opcode: 'procedures_prototype', mutation}})
    ];
    addScript(find(vm, 'Stage'), define(signature('do %s', 'x', 'true')));
    // The sprite's own block has the name that the global one is about to get, but another
    // argument id, `y` instead of `x`.
    const own = signature('make %s', 'y', 'false');
    addScript(vm.editingTarget!, define(own));
    const [call] = addScript(vm.editingTarget!, [b('procedures_call', {y: 7}, {}, {mutation: own})]);
    vm.updateGlobalProcedure(
      'do %s',
      '<mutation proccode="make %s" argumentids="[&quot;x&quot;]" argumentnames="[&quot;n&quot;]" ' +
        'argumentdefaults="[&quot;&quot;]" warp="false" global="true"/>'
    );
    // A sprite's own definition goes before the shared one. If the call took the global signature,
    // its value in `y` would have no argument any more.
    expect(call.mutation).toMatchObject(own);
    expect(Object.keys(call.inputs)).toEqual(['y']);
  });
});

it('calls no public operation from another one, so that wrappers see each edit once', async () => {
  const vm = await open({name: 'Stage', variables: {v: ['x', 0]}}, {name: 'A', costumes: ['one', 'two']}, {name: 'B'});
  const inside: string[] = [];
  let running = '';
  for (const name of Object.getOwnPropertyNames(VM.prototype)) {
    const {value} = Object.getOwnPropertyDescriptor(VM.prototype, name)!;
    // Accessors have no `value` and are passed over. `withChangeSource` is left out because its
    // purpose is to run an operation that it is given.
    if (typeof value !== 'function' || ['constructor', 'withChangeSource'].includes(name)) continue;
    // An own property hides the method of the prototype, so calls that one operation makes through
    // the object are seen here as well.
    (vm as any)[name] = (...args: unknown[]) => {
      if (running) inside.push(`${running} > ${name}`);
      // The previous name is put back in a `finally`, also when an operation throws. Otherwise
      // every later call would seem to come from inside it.
      const outer = running;
      running = name;
      try {
        return value.apply(vm, args);
      } finally {
        running = outer;
      }
    };
  }
  // The ids are taken first, because the names change on the way.
  const [a, other] = [find(vm, 'A').id, find(vm, 'B').id];
  vm.setEditingTarget(other);
  vm.renameSprite(a, 'C');
  vm.deleteCostume(1, a);
  vm.postSpriteInfo({x: 5});
  vm.reorderTarget(1, 2);
  vm.setVariableValue(a, 'v', 3);
  vm.greenFlag();
  vm.refreshWorkspace();
  // Deletes the edited sprite, so another one has to be selected as part of it. That must happen
  // without the public `setEditingTarget`. It comes last, as the calls before it need the sprite.
  vm.deleteSprite(other);
  expect(inside).toEqual([]);
});
