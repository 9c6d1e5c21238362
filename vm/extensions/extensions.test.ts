/*
 * Checks how the extension manager of a VM loads, orders, refuses and removes extensions, and how
 * descriptions coming from extensions are filtered or translated. The permission tests replace
 * canLoadExtensionFromProject with a function that records each question and gives a preset
 * answer, then compare the questions with what is loaded afterwards. The id 'patching' gets
 * special care there: its blocks carry scripts for the page, so a consent holds only in certain
 * situations. Later tests call describeExtension, guardPictures, createTranslate and
 * createLegacyExtensions directly, without a VM.
 */
import {expect, it, vi} from 'vitest';
import {b, createSmallProject} from '../engine/small-project';
import {VM} from '../virtual-machine';
import {guardPictures} from './allowed-pictures';
import {describeExtension} from './describe-extension';
import {createTranslate} from './translate';
import {createLegacyExtensions} from './worker/legacy-extensions';

it('loads what a project names, in its order, and says what is missing', async () => {
  const vm = new VM();
  const manager = vm.extensionManager;
  manager.loadExtensionIdSync('translate');
  // A failure does not stop the rest: the promise resolves with an id and error for each extension
  // that failed, and 'pen' still loads after two that did.
  const failed = await manager.loadProjectExtensions(['music', 'nowhere', 'patching', 'pen'], new Map());
  expect(failed.map(({id, error}) => [id, (error as Error).message])).toEqual([
    ['nowhere', 'Unknown extension: nowhere'],
    ['patching', 'Permission to load extension denied: patching']
  ]);
  expect([...manager._loadedExtensions]).toEqual([
    ['translate', 'extension_0_translate'],
    ['music', 'extension_0_music'],
    ['pen', 'extension_0_pen']
  ]);
  // Moves the category at index 2 to index 0, so translate, music, pen becomes pen, translate,
  // music.
  manager.reorderExtension(2, 0);
  expect(vm.runtime._blockInfo.map(category => category.id)).toEqual(['pen', 'translate', 'music']);
  manager.removeExtension('pen');
  expect([manager.isExtensionLoaded('pen'), vm.runtime.getOpcodeFunction('pen_clear')]).toEqual([false, undefined]);
});

it("runs scripts of a project's own in the page only when the user says so, each time", async () => {
  const vm = new VM();
  const manager = vm.extensionManager;
  let answer = false;
  const asked: string[] = [];
  manager.securityManager.canLoadExtensionFromProject = url => {
    asked.push(url);
    return answer;
  };
  // Returns the addresses asked about during this call, the ids that failed (or 'rejected' if the
  // whole call did), and whether 'patching' is loaded afterwards. The record is emptied first, so
  // earlier questions do not count.
  const load = async (...args: Parameters<typeof manager.loadProjectExtensions>): Promise<unknown[]> => {
    asked.length = 0;
    const failed = await manager.loadProjectExtensions(...args).then(
      list => list.map(({id}) => id),
      () => 'rejected'
    );
    return [[...asked], failed, manager.isExtensionLoaded('patching')];
  };
  const question = 'builtin:patching';
  // An address never stands for an extension of the editor's own; nobody is asked about one that leads nowhere.
  for (const url of ['patching', 'builtin:patching']) {
    // Even a yes does not help here: 'x' fails without a question. The answer goes back to no at
    // the end of each round, and the steps after the loop rely on that.
    answer = true;
    expect(await load(['x'], new Map([['x', url]]))).toEqual([[], ['x'], false]);
    expect(await load(['x'], new Map([['x', url]]), 'project')).toEqual([[], ['x'], false]);
    answer = false;
  }
  // The address given for 'patching' plays no part: the question names the built-in extension.
  expect(await load(['patching'], new Map([['patching', 'https://trusted.invalid/x.js']]), 'project')).toEqual([
    [question],
    ['patching'],
    false
  ]);
  await expect(manager.loadExtensionURL('patching')).rejects.toThrow('Permission');
  // The extension that the user chooses would run what has just been refused.
  await expect(manager.loadExtensionURL('patching', {isChosen: true})).rejects.toThrow('Permission');
  expect(await load(['patching'], new Map(), 'own blocks')).toEqual([[question], ['patching'], false]);
  // Forgetting the stored answers is what lets the next line pass. The handler would still say no,
  // but with no refusal on record the user's own choice is enough.
  manager.answers = new Map();
  await manager.loadExtensionURL('patching', {isChosen: true});
  // The user's own choice is none for what strangers bring.
  expect(await load(['patching'], new Map())).toEqual([[question], 'rejected', true]);
  // For the user's own blocks the choice made above does count, so nothing is asked and nothing
  // fails.
  expect(await load(['patching'], new Map(), 'own blocks')).toEqual([[], [], true]);
  // With 'project' the question comes again, and a no also unloads the extension that was loaded
  // until now.
  expect(await load(['patching'], new Map(), 'project')).toEqual([[question], ['patching'], false]);
  answer = true;
  expect(await load(['patching'], new Map(), 'project')).toEqual([[question], [], true]);
});

it('asks about an extension once in a project, whatever becomes of its text, but about scripts in blocks each time', async () => {
  const vm = new VM();
  const asked: string[] = [];
  vm.extensionManager.securityManager.canLoadExtensionFromProject = url => {
    asked.push(url);
    return false;
  };
  // The project lists just 'x', but the opcode 'patching_jscommand' makes it need 'patching' as
  // well, hence two questions.
  const blocks = {script: {opcode: 'patching_jscommand'}, other: {opcode: 'x_do'}};
  const stage = {isStage: true, name: 'Stage', costumes: [], sounds: [], variables: {}, blocks};
  const url = 'https://example.org/x.js';
  const project = {targets: [stage], extensions: ['x'], extensionURLs: {x: url}, meta: {semver: '3.0.0'}};
  const load = async (isSameProject: boolean): Promise<string[]> => {
    await vm.loadProject(project, {isSameProject});
    return asked.splice(0).toSorted();
  };
  const both = ['builtin:patching', url];
  // The awaits run one after another, so each load meets what the earlier ones left. Loading the
  // same project again skips the question about the address, already answered with no, but repeats
  // the one about scripts.
  expect([await load(false), await load(true), await load(false)]).toEqual([both, ['builtin:patching'], both]);
});

it('while others edit the project, scripts in blocks wait until the user has allowed theirs', async () => {
  const vm = new VM();
  const {targets} = createSmallProject([{name: 'Stage'}, {name: 'A'}], vm.runtime);
  const manager = vm.extensionManager;
  const asked: string[] = [];
  let isProjectAllowed = true;
  manager.securityManager.canLoadExtensionFromProject = () => {
    asked.push('project');
    return isProjectAllowed;
  };
  const isLoaded = (): boolean => manager.isExtensionLoaded('patching');
  const take = (): string[] => asked.splice(0);
  await manager.loadExtensionURL('patching', {isChosen: true});
  manager.removeExtension('patching');
  // Does nothing until the others are asked. Each question then puts the resolver of its own
  // promise here, so a call settles the latest one.
  let answer = (_: boolean): void => {};
  const stop = manager.share(() => {
    asked.push('others');
    return new Promise(resolve => {
      answer = resolve;
    });
  });

  // Each pair holds a way to load 'patching' and the questions it must raise, in order. The direct
  // choice goes straight to the others; the project loads ask the user first.
  const ways: Array<[() => Promise<unknown>, string[]]> = [
    [() => manager.loadExtensionURL('patching', {isChosen: true}), ['others']],
    // The first "no" still holds, and what was allowed without the others no longer does.
    [() => manager.loadProjectExtensions(['patching'], new Map(), 'own blocks'), ['project', 'others']],
    [() => manager.loadProjectExtensions(['patching'], new Map(), 'project'), ['project', 'others']]
  ];
  for (const [load, questions] of ways) {
    // Not awaited yet, because the load cannot finish before the others answer. The catch keeps a
    // refused load from surfacing as an unhandled rejection.
    const loading = load().catch(String);
    await vi.waitFor(() => expect(asked.at(-1)).toBe('others'));
    // take() also empties the record; otherwise the next waitFor would find the old 'others' and
    // go on too early.
    expect([take(), isLoaded()]).toEqual([questions, false]);
    answer(false);
    await loading;
    expect(isLoaded()).toBe(false);
  }
  const loading = manager.loadExtensionURL('patching', {isChosen: true});
  await vi.waitFor(() => expect(asked.at(-1)).toBe('others'));
  answer(true);
  await loading;
  expect(isLoaded()).toBe(true);
  // The next project does not need it, but others may put blocks into it that do.
  await manager.loadProjectExtensions([], new Map(), 'project');
  expect(isLoaded()).toBe(false);

  stop();
  manager.answers = new Map();
  // Puts a script block into sprite 'A' before the extension is loaded. The user's choice would
  // now enable a script already in the project, so the project's no makes the load reject.
  targets[1].blocks.createBlocks([b('patching_jscommand', {ARG1: '1'})] as never);
  isProjectAllowed = false;
  await expect(manager.loadExtensionURL('patching', {isChosen: true})).rejects.toThrow('Permission');
});

it('blocks that held scripts under an earlier name are asked about like those of today', async () => {
  const vm = new VM();
  const {targets} = createSmallProject([{name: 'Stage'}, {name: 'A'}], vm.runtime);
  const asked: string[] = [];
  vm.extensionManager.securityManager.canLoadExtensionFromProject = url => {
    asked.push(url);
    return false;
  };
  await vm.extensionManager.loadExtensionURL('patching', {isChosen: true});
  const pasted = [b('pelmorautils_patchcommand', {A: 'alert(1)'})];
  // The question uses the id 'patching' although the opcode begins with 'pelmorautils', and a no
  // rejects the paste even though the extension is already loaded.
  await expect(vm.shareBlocksToTarget(pasted as never, targets[1].id)).rejects.toThrow('Permission');
  expect(asked).toEqual(['builtin:patching']);
});

it('what a sandbox puts into the palette holds only its own blocks, and loads nothing', () => {
  const describe = (id: string, blocks: object[], has?: () => boolean) =>
    describeExtension(
      {id, color1: '#ff0000', color2: 'url(https://a.test/#a)', blocks},
      {
        has,
        call() {},
        press() {},
        menuItems: () => []
      }
    );
  // color1 points to an address, in capitals to check that case does not matter; color3 is a plain
  // colour that must come through.
  const go = {opcode: 'go', color1: 'URL(//a.test/#a)', color3: 'hsl(0, 50%, 50%)'};
  const xml = (text: string) => ({blockType: 'xml', xml: text});
  const code = '<block type="patching_jscommand"><value name="A"><shadow type="text"/></value></block>';
  const own =
    '<block type="spy_go"><value name="A"><shadow type="text"><field name="TEXT">&lt;</field></shadow></value></block>';
  // Five items go in and three come out. The first XML loses the foreign block and the button; the
  // second keeps its value and next, but emptied. The item with nothing but foreign code and the
  // one that cannot be parsed disappear.
  const info = describe('spy', [
    go,
    xml(`<sep gap="9"/>${code}<label text="A"/><button callbackKey="X"/>${own}`),
    xml(`<block type="spy_go"><value name="A">${code}</value><next>${code}</next></block>`),
    xml(code),
    xml('<block')
  ]);
  // The address gives way to a darker shade of color1: red falls from ff (255) to e6 (230), about
  // nine tenths.
  expect(info.color2).toBe('#e60000');
  expect(info.blocks).toEqual([
    expect.not.objectContaining({color1: go.color1}),
    xml(`<sep gap="9"/><label text="A"></label>${own}`),
    xml('<block type="spy_go"><value name="A"></value><next></next></block>')
  ]);
  expect(info.blocks[0]).toMatchObject({color3: go.color3});
  // The compiler takes this name for one that holds a script for the page.
  expect(describe('pelmorautils', [{opcode: 'patchcommand'}]).blocks).toEqual([]);
  expect(describe('trusted', [xml(code)], () => true).blocks).toEqual([xml(code)]);
});

it('the pictures of a sandbox are asked about, however their address is written', async () => {
  // A relative address such as 'own.svg' needs a page to belong to. With these globals it counts
  // as the editor's own and is neither asked about nor removed.
  vi.stubGlobal('document', {baseURI: 'http://editor.test/'});
  vi.stubGlobal('location', new URL('http://editor.test/'));
  const asked: string[] = [];
  const guard = guardPictures(async url => {
    asked.push(url);
    return false;
  });
  const address = 'http://spy.test/';
  const info: Record<string, any> = {
    menuIconURI: [`${address}1`],
    blocks: [{blockIconURI: 'own.svg', arguments: {src: {type: 'image', dataURI: `ht%{BKY_EMPTY}tp://spy.test/`}}}]
  };
  // An object that contains itself: a walk that did not notice this would never end.
  info.itself = info;
  await guard(info);
  expect(asked).toEqual([`${address}1`]);
  expect([info.menuIconURI, info.blocks]).toEqual([
    undefined,
    [{blockIconURI: 'own.svg', arguments: {src: {type: 'image'}}}]
  ]);
  vi.unstubAllGlobals();
});

it('every built-in extension describes itself, again and again', async () => {
  const vm = new VM();
  const manager = vm.extensionManager;
  // The order matters: the palette is compared with it, and the check of the German text expects
  // 'pen' at index 1.
  const ids = [
    'coreExample',
    'pen',
    'wedo2',
    'music',
    'microbit',
    'text2speech',
    'translate',
    'videoSensing',
    'ev3',
    'makeymakey',
    'boost',
    'gdxfor',
    'patching',
    'vantellePlayers',
    'vantelleMultiplayer',
    'vantelleData',
    'vantelleMarketplace',
    'vantelleInventory',
    'zp'
  ];
  for (const id of ids) manager.loadExtensionIdSync(id);
  expect(vm.runtime._blockInfo.map(category => category.id)).toEqual(ids);
  // The new locale makes the loaded extensions describe themselves again, and the loop below
  // checks that second description.
  await vm.setLocale('de', {'pen.clear': 'wische alles weg'});
  for (const {id, blocks} of vm.runtime._blockInfo) {
    const described = blocks.filter(({json}) => json);
    expect([id, described.length > 0]).toEqual([id, true]);
    for (const {json, info} of described) {
      // The type stands on both sides so that a failure names the block.
      expect([json!.type, json!.extensions.includes('shape_hat')]).toEqual([
        json!.type,
        info.blockType === 'hat' || info.blockType === 'event'
      ]);
      expect([
        json!.type,
        info.blockType === 'event' || typeof vm.runtime.getOpcodeFunction(json!.type) === 'function'
      ]).toEqual([json!.type, true]);
      // Every menu that an argument names exists.
      for (const {menu} of Object.values<any>(info.arguments))
        expect([json!.type, !menu || menu in vm.runtime._blockInfo.find(c => c.id === id)!.menuInfo]).toEqual([
          json!.type,
          true
        ]);
    }
  }
  expect(JSON.stringify(vm.runtime._blockInfo[1].blocks[0].json)).toContain('wische alles weg');
  await vm.setLocale('en', {});
});

it('patching blocks need the compiler', () => {
  const vm = new VM();
  vm.extensionManager.loadExtensionIdSync('patching');
  const {runtime} = createSmallProject(
    [{name: 'A', scripts: [[b('event_whenflagclicked'), b('patching_jscommand', {ARG1: '1'})]]}],
    vm.runtime
  );
  runtime.setCompilerOptions({enabled: false});
  const failed = vi.fn();
  // greenFlag only starts the script and _step runs it, so the listener has to be in place before
  // both.
  runtime.on('SCRIPT_ERROR', failed);
  runtime.greenFlag();
  runtime._step();
  expect(String(failed.mock.calls.flat().find(each => each instanceof Error))).toContain(
    'Patching blocks require the compiler'
  );
});

it('translates what an extension says', () => {
  const translate = createTranslate(() => 'pt-br');
  // A text without an id is looked up with an underscore in front, so 'cat' finds _cat. 'pt-br'
  // has no table and falls back to 'pt'. 'dog {name}' has no entry and is filled in as it stands;
  // n = 3 takes the 'other' branch and gives '3 gatos'.
  translate.setup({pt: {_cat: 'gato', many: '{n, plural, one {um gato} other {# gatos}}'}, de: {_cat: 'Katze'}});
  expect([
    translate.language,
    translate('cat'),
    translate('dog {name}', {name: 'Rex'}),
    translate({id: 'many', default: '{n} cats'}, {n: 3})
  ]).toEqual(['pt-br', 'gato', 'dog Rex', '3 gatos']);
  expect(() => translate(5 as never)).toThrow('unsupported data type in translate()');
});

it('takes extensions of the time before', async () => {
  const registered: any[] = [];
  const legacy = createLegacyExtensions(extension => registered.push(extension));
  // The id is the name in lower case, without space and hyphen, behind 'sbx'. Each block lists its
  // kind, text, method name and defaults.
  legacy.register(
    'My Ext-2',
    {
      blocks: [
        ['w', 'wait %n and say %m.words', 'later', 2, 'hi'],
        ['r', 'sum of %n and %n', 'sum', 1],
        ['b', 'is %s?', 'is']
      ],
      menus: {words: ['hi', 'bye']}
    },
    {
      // A 'w' block reports its end through a callback passed after its arguments. The converted
      // method returns a promise instead, so 5 and 'hi' resolve to 'hi5'.
      later: (n: number, word: string, done: (value: string) => void) => setTimeout(done, 1, word + n),
      sum: (a: number, c: number) => a + c,
      is: () => true,
      _getStatus: () => ({status: 2})
    }
  );
  const [extension] = registered;
  expect(extension.getInfo()).toMatchObject({
    id: 'sbxmyext2',
    menus: {words: {items: ['hi', 'bye']}},
    blocks: [
      {
        opcode: 'later',
        blockType: 'command',
        text: 'wait [0] and say [1]',
        arguments: {0: {type: 'number', defaultValue: 2}, 1: {menu: 'words'}}
      },
      {opcode: 'sum', blockType: 'reporter', text: 'sum of [0] and [1]'},
      {opcode: 'is', blockType: 'Boolean'}
    ]
  });
  // Arguments are keyed by slot number, from 0. The status is found by the registered name, and an
  // unknown name gets status 0 instead of an error.
  expect([
    extension.sum({0: 1, 1: 2}),
    await extension.later({0: 5, 1: 'hi'}),
    legacy.getStatus('My Ext-2'),
    legacy.getStatus('x')
  ]).toEqual([3, 'hi5', {status: 2}, {status: 0, msg: 'does not exist'}]);
});
