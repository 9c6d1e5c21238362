/*
 * Puts several members with a real `VM` and `CollabService` into one process, joins them by a
 * simulated network and checks that their projects end up alike. `enter` builds a member and
 * brings it into the room, the tests then edit through the VMs, and `difference` compares what is
 * left. Time is faked and moves on just through `pass` and the helpers built on it, so work that
 * needs a timer has to be wrapped in `complete` or given time. The list `loads` of a member tells
 * how often a whole project came: where it stays `[true]`, single edits were enough after joining.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {vmLog} from '../../../../common/logger';
import {seededRandom} from '../../../../common/seeded-random';
import type {ScriptEdit} from '../../../../platform/block-editor';
import {contentId} from '../../../../storage/asset';
import {GuiStorage} from '../../../../storage/gui-storage';
import {VM} from '../../../../vm/virtual-machine';
import {CollabService} from '../collab-service';
import {makeAssetMessage, makeCtrl, makeProposal, type OpPayloads} from '../protocol/envelope';
import {HostSession} from '../sessions/host-session';
import {describeProject} from '../edits/same-project';
import {RandomEditor} from './test-edits';
import {TestNetwork} from './test-network';

const ROOM = 'test-room';
/**
 * Fetched while the module loads, before `beforeEach` replaces the global one. `pass` needs it to
 * wait in real time.
 */
const {setTimeout: realTimeout} = globalThis;
/** Projects that are being packed or read, in real time. Meanwhile the clock of the tests must not run ahead. */
let working = 0;
/**
 * Raises the counter before the work begins and lowers it also when the work fails. A counter that
 * stayed up would make `pass` slow for the rest of the file.
 */
function countWork<Args extends unknown[]>(work: (...args: Args) => Promise<void>, ...args: Args): Promise<void> {
  working++;
  return work(...args).finally(() => working--);
}

beforeEach(() => {
  // `setImmediate` is left out of this list on purpose: `pass` uses the real one to give pending
  // work a turn between two steps of the faked clock.
  vi.useFakeTimers({toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance']});
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  // Also gives back `Math.random`, which `workTogether` replaces, and the method of `HostSession`
  // that one test switches off for the whole class.
  vi.restoreAllMocks();
});

/** Lets time pass. Packing and reading of projects go on outside of it. */
async function pass(milliseconds: number): Promise<void> {
  for (let rest = milliseconds; rest > 0; rest -= 20) {
    await vi.advanceTimersByTimeAsync(20);
    await new Promise(resolve => (working ? realTimeout(resolve, 2) : setImmediate(resolve)));
  }
}

/** Lets time pass until the work is done. */
async function complete<T>(work: Promise<T>): Promise<T> {
  let isDone = false;
  const end = (): void => {
    isDone = true;
  };
  // Listens for failure as well. That ends the waiting in both cases and keeps a rejection from
  // counting as unhandled while time still passes.
  work.then(end, end);
  for (let i = 0; i < 5000 && !isDone; i++) await pass(20);
  expect(isDone).toBe(true);
  return work;
}

/**
 * Writes a project with one target for each name, of which the first becomes the stage, since `!i`
 * holds for index 0 alone. The targets share one costume file and have neither blocks nor
 * variables, so a block that is found later was built by the test.
 */
const project = (names: string[]): string => {
  const target = (name: string, i: number): object => ({
    isStage: !i,
    name,
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: {},
    comments: {},
    currentCostume: 0,
    costumes: [{name: 'costume', assetId: 'cd21514d0531fdffb22204e0ec5ed84a', dataFormat: 'svg'}],
    sounds: [],
    volume: 100
  });
  return JSON.stringify({
    targets: names.map(target),
    monitors: [],
    extensions: [],
    meta: {semver: '3.0.0', vm: '0.2.0', agent: ''}
  });
};

interface Member {
  vm: VM;
  service: CollabService;
  /** Whether the room's project took the place of another one, for every time that it came. */
  loads: boolean[];
  /**
   * True from the moment in which a copy of the project begins to come until it has been applied.
   * Most random editors are given this flag, so that they pause meanwhile.
   */
  isCovered: boolean;
}

/**
 * Starts a member from its own loaded project and then connects it. A host leaves `loads` empty,
 * while a member that joins gets its first entry here, `true`, as the room's project takes the
 * place of its own. The order matters: the listeners and `page` have to be there before
 * `connectToRoom`, or the first copy would come unnoticed.
 */
async function enter(network: TestNetwork, isHost = false, names = ['Stage', 'Cat', 'Dog']): Promise<Member> {
  const vm = new VM();
  vm.attachStorage(new GuiStorage());
  await complete(vm.loadProject(project(names)));
  // Set after the own project has been loaded, so from here on loading and packing count as work
  // for `pass`.
  vm.points.loadProject.instead(countWork);
  vm.points.packProject.instead(countWork);
  const service = new CollabService();
  const member: Member = {vm, service, loads: [], isCovered: false};
  service.init(vm);
  for (const event of ['project-sync-download-start', 'project-sync-apply-start'] as const)
    service.on(event, () => {
      member.isCovered = true;
    });
  service.on('project-sync-apply-complete', () => {
    member.isCovered = false;
  });
  // Plays the part that the interface has in the real program. Its answers are the simplest ones:
  // edits in progress end at once, code of members is allowed, and a project is loaded without
  // being kept. Tests replace single functions of it where they need another answer.
  service.page = {
    createPeer: network.createPeer,
    async openProject(bytes, {targetIds, isOther}) {
      // Noted before loading starts, so the entry is there even while the project is still being
      // read.
      member.loads.push(isOther);
      // Passes on the ids of the targets, as the edits that follow name sprites by their id.
      await vm.loadProject(bytes, {cause: 'collaboration', targetIds});
      return false;
    },
    finishEdits: async cover => cover(),
    deleteOpen: async (_, remove) => vm.withChangeSource('replay', remove) !== null,
    allowsCodeOfMembers: () => Promise.resolve(true)
  };
  await complete(service.connectToRoom(ROOM, isHost ? 'Host' : 'Member', isHost));
  // Gives the copy time to begin. Without it `showing` could find the member uncovered because
  // nothing has arrived yet, and return too soon.
  await pass(3000);
  await showing(member);
  return member;
}

/** Packing and reading a project take their own time. */
async function showing(...members: Member[]): Promise<void> {
  for (let i = 0; i < 100 && members.some(({isCovered}) => isCovered); i++) await pass(1000);
}

/**
 * Sorts the lines, so the place at which something stands in the list has no influence on the
 * comparison. Monitors are added from the state of the runtime with their visibility.
 */
const linesOf = ({vm}: Member): string[] =>
  [
    ...describeProject(vm),
    ...Array.from(vm.runtime.getMonitorState().values(), ({id, visible}) => `monitor ${id} ${visible}`)
  ].toSorted();
/** Where two members differ: nothing, if all is well. */
const difference = (a: Member, b: Member): string[] => {
  // A minus marks what the first one alone has, a plus what the second one alone has. One thing
  // that merely differs in a value therefore gives two lines, one of either kind.
  const [first, second] = [linesOf(a), linesOf(b)];
  return [
    ...first.filter(line => !second.includes(line)).map(line => `- ${line}`),
    ...second.filter(line => !first.includes(line)).map(line => `+ ${line}`)
  ];
};

/** Three who work at once, on slow lines that are cut now and then. */
async function workTogether(seed: number, work: (editor: RandomEditor) => void): Promise<Member[]> {
  // Two generators start from the same seed but run apart. This one makes the choices of the test;
  // the one below serves `Math.random` for the code under test, so however often that code draws a
  // number, the choices here stay the same.
  const random = seededRandom(seed);
  vi.spyOn(Math, 'random').mockImplementation(seededRandom(seed));
  const network = new TestNetwork();
  network.delay = () => 5 + random() * 300;
  const members = [await enter(network, true), await enter(network), await enter(network)];
  // The editors share `random`, so the whole course of a run follows from one sequence. The third
  // argument holds them back while their member is covered.
  const editors = members.map(member => new RandomEditor(member.vm, random, () => member.isCovered));
  for (let i = 0; i < 150; i++) {
    work(editors[Math.floor(random() * editors.length)]);
    // In about six of ten rounds no time passes, so edits of different members often happen before
    // either has heard of the other.
    if (random() < 0.4) await pass(random() * 400);
    // Cuts one of the two clients, as the index is 1 or 2; the line of the host, at index 0, is
    // not chosen. At 2 percent of 150 rounds that makes about three cuts in a run.
    if (random() < 0.02) network.cut(members[1 + Math.floor(random() * 2)].service.getCurrentUserId()!);
  }
  await pass(10_000);
  // Ends as soon as the others agree with the host. If they still differ after 20 rounds, the
  // members are returned all the same and the expectations of the test report the lines.
  const [host, ...others] = members;
  // Projects are packed and read in real time, of which a busy machine has less than the test's clock tells.
  for (let i = 0; i < 20; i++) {
    await showing(...members);
    await pass(3000);
    if (others.every(member => difference(host, member).length === 0)) break;
  }
  return members;
}

/** Any seed must pass; more of them find more. */
const seeds = (usual: number): number[] =>
  process.env.SEEDS?.split(',').map(Number) ?? Array.from({length: usual}, (_, i) => i + 1);

// The number in brackets is the seed with which a failing run can be repeated. With `SEEDS=7,9` in
// the environment, seeds 7 and 9 run in place of the usual 1 to 8.
test.each(seeds(8))('all members hold the same project after any edits (%i)', async seed => {
  const [host, ...others] = await workTogether(seed, editor => editor.edit());
  for (const member of others) expect(difference(host, member)).toEqual([]);
});

// Equality alone would also hold if a block were missing everywhere. Here the ids are noted when
// they are built and then looked for at every member, in whichever sprite they stand.
test.each(seeds(6))('nothing that somebody builds is lost (%i)', async seed => {
  const built: string[] = [];
  const members = await workTogether(seed, editor => {
    const id = editor.build();
    if (id) built.push(id);
  });
  // Guards against a run that proves little: some of the 150 rounds may give no id because the
  // member is covered, but more than 100 have to give one.
  expect(built.length).toBeGreaterThan(100);
  for (const {vm} of members) {
    const present = new Set(vm.runtime.targets.flatMap(({blocks}) => Object.keys(blocks._blocks)));
    expect(built.filter(id => !present.has(id))).toEqual([]);
  }
});

test.each(seeds(4))('who rebuilds scripts that others rebuild, too, keeps the own copy (%i)', async seed => {
  const [host, ...others] = await workTogether(seed, editor => editor.rebuild());
  // Besides equality this asks for a single load, so cut lines and repeated rebuilding must be
  // settled by edits and not by fetching the project again.
  for (const member of others) expect([difference(host, member), member.loads]).toEqual([[], [true]]);
});

test('a room lives on without its server, and is found again when that is back', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // The two are connected already, and their edits have to get through without the server from
  // here on.
  network.stopServer();
  for (const {vm} of [host, member]) new RandomEditor(vm, seededRandom(1), () => false).build();
  await pass(5000);
  expect(difference(host, member)).toEqual([]);
  // Two empty projects would be equal as well, so this makes sure that there are blocks to
  // compare.
  expect(linesOf(member).filter(line => line.includes('"block"')).length).toBeGreaterThan(1);
  network.isServerThere = true;
  await pass(20_000);
  // Somebody new can come in only if the room can be found again, which needs the server.
  expect(difference(host, await enter(network))).toEqual([]);
  expect(member.loads).toEqual([true]);
});

test('when the host comes back with another project, that of the members is kept', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // The member edits after the host has gone, so its project differs from the one with which the
  // successor comes.
  network.kill(host.service.getCurrentUserId()!);
  new RandomEditor(member.vm, seededRandom(1), () => false).build();
  await pass(2000);
  const successor = await enter(network, true);
  await pass(20_000);
  await showing(member);
  expect(difference(successor, member)).toEqual([]);
  // The second `true` is the point: the copy of the successor is handed to the page as another
  // project, which gives the page the occasion to keep the former one.
  expect(member.loads).toEqual([true, true]);
});

test('who joins gets the project of a host with a large extension, also when its first answer fails', async () => {
  const network = new TestNetwork();
  const host = await enter(network, true);
  const {extensionManager} = host.vm;
  // The extension is merely entered as loaded and its address is replaced by a long one, so no
  // code has to run for it.
  extensionManager._loadedExtensions.set('large', 'large');
  vi.spyOn(extensionManager, 'getExtensionURLs').mockReturnValue({large: `data:,${'x'.repeat(20_000)}`});
  const member = await enter(network);
  expect([member.isCovered, difference(host, member)]).toEqual([false, []]);

  // Fails a single time. The newcomer is uncovered and equal in the end only if the project is
  // delivered after that failure.
  vi.spyOn(host.vm, 'whenEncoded').mockRejectedValueOnce(new Error('once'));
  const other = await enter(network);
  expect([other.isCovered, difference(host, other)]).toEqual([false, []]);
});

test('two members who type into one field at the same time end with one text, without a new copy of the project', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const editor = new RandomEditor(host.vm, seededRandom(1));
  const id = editor.build()!;
  await pass(1000);
  const {id: targetId} = host.vm.runtime.targets.find(({blocks}) => blocks.getBlock(id))!;
  // The number in the block is a block of its own, a shadow in the input STEPS. Typing changes
  // that one and not the block around it.
  const number = host.vm.runtime.getTargetById(targetId)!.blocks.getBlock(id)!.inputs.STEPS.block!;
  const valueOf = ({vm}: Member): unknown =>
    vm.runtime.getTargetById(targetId)!.blocks.getBlock(number)!.fields.NUM.value;
  const type = ({vm}: Member, newValue: string): void =>
    vm.blockListener({type: 'change', blockId: number, element: 'field', name: 'NUM', newValue}, targetId);
  // Runs through both orders, so that once the member and once the host has the last word.
  for (const [first, second] of [
    [host, member],
    [member, host]
  ]) {
    for (let i = 0; i < 5; i++) {
      type(first, `1${i}`);
      await pass(200);
      type(second, `2${i}`);
      await pass(200);
    }
    await pass(1000);
    // Does not say whose text wins, just that both show the same one.
    expect(valueOf(member)).toBe(valueOf(host));
  }
  // Leaves time for a later comparison of the projects. A difference that had stayed would bring a
  // second copy and so a second entry in `loads`.
  await pass(10_000);
  expect(member.loads).toEqual([true]);
});

test('a copy of the project that is asked for twice has all pictures both times', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  draw(host, 'costume', 'red');
  await pass(1000);
  const drawn = coloursOf(host);
  const seen: string[][][] = [];
  const {openProject} = member.service.page!;
  // Wraps the function that `enter` has set and looks at the costumes right after loading. A check
  // at the end of the test would see the second copy alone.
  member.service.page!.openProject = async (...args) => {
    const isKept = await openProject(...args);
    seen.push(coloursOf(member));
    return isKept;
  };
  network.delay = () => 3000;
  // The host answers at once.
  working++;
  // The line has two ends. This is the one of the member, so what is sent on `other` arrives at
  // the member like a message from the host.
  const line = network.lines.find(({owner}) => owner === member.service.getCurrentUserId())!;
  for (let i = 0; i < 2; i++) {
    // The second request follows after 2 seconds while messages take 3, so the member asks again
    // before the first answer can have arrived.
    line.other!.send(makeCtrl('resync-required', {}));
    await pass(2000);
  }
  await pass(10_000);
  // The counter belongs to the whole file and has to be set back, or the tests after this one
  // would go on at the slow pace.
  working--;
  await showing(member);
  expect(seen).toEqual([drawn, drawn]);
});

test('what two members draw on one costume at the same moment is there for everybody', async () => {
  const network = new TestNetwork();
  const [host, ...others] = [await enter(network, true), await enter(network), await enter(network)];
  const path = (x: number): string => `<path d="M${x},0h10v10h-10z"/>`;
  // Sends the whole picture, as the editor does: one path for each place. What is missing compared
  // with the picture before counts as taken away.
  const draw = ({vm}: Member, ...places: number[]): void => {
    const frame = 'width="99" height="10" viewBox="0,0,99,10"';
    const svg = `<svg ${frame}><g transform="translate(0,0)"><g>${places.map(path).join('')}</g></g></svg>`;
    vm.updateSvg(0, svg, 0, 0, vm.runtime.targets[1].id);
  };
  draw(host, 0);
  await pass(1000);
  // Everybody starts from a path at 0. One adds 20, the other adds 40 and then 60, before they
  // hear of each other. Joined, that makes 0, 20, 40 and 60, though none of the three pictures has
  // them all.
  draw(others[0], 0, 20);
  draw(others[1], 0, 40);
  draw(others[1], 0, 40, 60);
  await pass(1000);
  // Drawn without 0 after the pictures were joined, so that path has to be gone for everybody and
  // the other three have to stay.
  draw(others[0], 20, 40, 60);
  await pass(1000);
  for (const member of [host, ...others]) {
    const {data} = member.vm.runtime.targets[1].getCostumes()[0].asset!;
    for (const x of [0, 20, 40, 60]) expect(new TextDecoder().decode(data).includes(path(x))).toBe(x > 0);
    expect(difference(host, member)).toEqual([]);
  }
  // However much is drawn while one of them is away, what that one takes back is gone.
  network.cut(others[0].service.getCurrentUserId()!);
  // Leaves out 20 while the line is cut. The host goes on to send 20 pictures that still contain
  // it, and yet it must be gone in the end.
  draw(others[0], 40, 60);
  // Places from 100 to 480, clear of the ones used before, so that the numbers read from the paths
  // tell them apart.
  const drawn = Array.from({length: 20}, (_, i) => 100 + 20 * i);
  for (let i = 1; i <= drawn.length; i++) draw(host, 20, 40, 60, ...drawn.slice(0, i));
  await pass(10_000);
  for (const member of [host, ...others]) {
    const {data} = member.vm.runtime.targets[1].getCostumes()[0].asset!;
    const places = Array.from(new TextDecoder().decode(data).matchAll(/M(\d+)/g), ([, x]) => Number(x));
    expect(places.toSorted((a, b) => a - b)).toEqual([40, 60, ...drawn]);
  }
});

/**
 * Plays the edits into the first sprite one after the other, with no time between them.
 */
const edit = ({vm}: Member, ...edits: ScriptEdit[]): void => {
  for (const one of edits) vm.blockListener(one, vm.runtime.targets[1].id);
};
/**
 * Makes a script of a single block without inputs, whose id is also its name in the expected
 * results.
 */
const create = (blockId: string): ScriptEdit => ({
  type: 'create',
  blockId,
  ids: [blockId],
  xml: `<block type="looks_show" id="${blockId}" x="9" y="9"/>`
});
/**
 * Without an input name the block goes below the other one, as its next block.
 */
const put = (blockId: string, newParentId: string): ScriptEdit => ({type: 'move', blockId, newParentId});
/** Between two that follow each other. */
const insert = (blockId: string, above: string, below: string): ScriptEdit[] => [
  create(blockId),
  {type: 'move', blockId: below, oldParentId: above, newCoordinate: {x: 9, y: 9}},
  put(blockId, above),
  put(below, blockId)
];
/**
 * Follows the `next` links from the top of each script and joins the ids, so a stack of three
 * reads as "a b c". Blocks inside inputs do not appear.
 */
const scriptsOf = ({vm}: Member): string[] => {
  const {blocks} = vm.runtime.targets[1];
  const read = (id: string | null): string[] => (id ? [id, ...read(blocks.getBlock(id)!.next)] : []);
  return blocks.getScripts().map(id => read(id).join(' '));
};

test('what two put in one place at the same time stands there together', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  edit(host, create('a'), create('b'), put('b', 'a'));
  await pass(1000);
  // Cut first, so that both start from "a b" and neither sees what the other puts there.
  network.cut(member.service.getCurrentUserId()!);
  edit(host, ...insert('c', 'a', 'b'), ...insert('d', 'c', 'b'), create('e'), put('e', 'b'));
  edit(member, ...insert('f', 'a', 'b'), create('g'), put('g', 'b'));
  await pass(10_000);
  // The host makes "a c d b e" and the member "a f b g". Between a and b the blocks of the host
  // come first, then f; below b it is e, then g. No block replaces another one.
  for (const one of [host, member]) expect(scriptsOf(one)).toEqual(['a c d f b e g']);
  expect(member.loads).toEqual([true]);
});

test('a script that one deletes and brings back has nothing that another has taken out meanwhile', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  edit(host, create('a'), create('b'), create('c'), create('d'), put('b', 'a'), put('c', 'b'), put('d', 'c'));
  await pass(1000);
  network.cut(member.service.getCurrentUserId()!);
  // Takes b, c and d away from a, and the next edit takes d away from c. The member does not hear
  // of this before its own two edits.
  edit(host, {type: 'move', blockId: 'b', oldParentId: 'a', newCoordinate: {x: 9, y: 99}});
  edit(host, {type: 'move', blockId: 'd', oldParentId: 'c', newCoordinate: {x: 50, y: 50}});
  const ids = ['a', 'b', 'c', 'd'];
  // Builds the nested text from the inside: d comes first with nothing below it, then c is wrapped
  // around it, up to a.
  const xml = ids.reduceRight(
    (below, id) => `<block type="looks_show" id="${id}" x="9" y="9">${below && `<next>${below}</next>`}</block>`,
    ''
  );
  edit(member, {type: 'delete', blockId: 'a', ids});
  await pass(500);
  // Brings back the whole stack as the member last knew it, from a to d. The two cuts of the host
  // have to hold in spite of that, which gives the three scripts expected below.
  edit(member, {type: 'create', blockId: 'a', ids, xml});
  await pass(10_000);
  expect(difference(host, member)).toEqual([]);
  expect(scriptsOf(host).toSorted()).toEqual(['a', 'b c', 'd']);
});

test('what one puts into a script that another deletes at the same time is there for both', async () => {
  // Changes the roles, as edits of the host and of a member take different ways to the other side.
  for (const isHost of [true, false]) {
    const network = new TestNetwork();
    const [host, member] = [await enter(network, true), await enter(network)];
    const [builder, deleter] = isHost ? [host, member] : [member, host];
    edit(host, create('a'), create('b'), create('c'), put('b', 'a'), put('c', 'b'));
    await pass(1000);
    edit(builder, ...insert('new', 'a', 'b'), create('end'), put('end', 'c'));
    edit(builder, create('value'), {type: 'move', blockId: 'value', newParentId: 'b', newInputName: 'VALUE'});
    // Names the three blocks that the deleter knows. What the builder has added is not among them,
    // so those blocks must not go with the script.
    edit(deleter, {type: 'delete', blockId: 'a', ids: ['a', 'b', 'c']});
    await pass(3000);
    // The blocks that held them are gone, so the three that were added stand as scripts of their
    // own.
    for (const one of [host, member]) expect(scriptsOf(one).toSorted()).toEqual(['end', 'new', 'value']);
    expect([difference(host, member), member.loads]).toEqual([[], [true]]);
  }
});

test('a value that one puts around another stays when somebody else deletes the script at the same time', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // A rounding block with a typed number in its input. The number is a shadow with an id of its
  // own, "in a" for the block a, which can be asked for later.
  const add = (id: string): ScriptEdit => {
    const typed = `<value name="NUM"><shadow type="math_number" id="in ${id}"><field name="NUM">1</field></shadow></value>`;
    const xml = `<block type="operator_round" id="${id}" x="9" y="9">${typed}</block>`;
    return {type: 'create', blockId: id, ids: [id, `in ${id}`], xml};
  };
  const putInto = (blockId: string, newParentId: string): ScriptEdit => ({
    type: 'move',
    blockId,
    newParentId,
    newInputName: 'NUM'
  });
  edit(host, add('a'), add('b'), putInto('b', 'a'));
  await pass(1000);
  // The host takes b out of a, puts it into the new block and that one into a. To the member b is
  // still directly in a, and so its deletion lists a, b and the number in b.
  edit(host, {type: 'move', blockId: 'b', oldParentId: 'a', oldInputName: 'NUM', newCoordinate: {x: 9, y: 9}});
  edit(host, add('new'), putInto('b', 'new'), putInto('new', 'a'));
  edit(member, {type: 'delete', blockId: 'a', ids: ['a', 'b', 'in b']});
  await pass(3000);
  for (const {vm} of [host, member]) {
    const {blocks} = vm.runtime.targets[1];
    expect(blocks.getScripts()).toEqual(['new']);
    // After b has gone, the input of the new block shows its own typed number again and is not
    // left empty.
    expect(blocks.getBlock('new')!.inputs.NUM.block).toBe('in new');
  }
  expect([difference(host, member), member.loads]).toEqual([[], [true]]);
});

test('what a custom block has lost makes no difference to those who come later', async () => {
  const network = new TestNetwork();
  const host = await enter(network, true);
  const editor = new RandomEditor(host.vm, seededRandom(1));
  const id = editor.build()!;
  const target = host.vm.runtime.targets.find(({blocks}) => blocks.getBlock(id))!;
  const blockId = target.blocks.getBlock(id)!.inputs.STEPS.block!;
  const newCoordinate = {x: 0, y: 0};
  // Pulls out the number and deletes it, which leaves the block with an input that holds nothing.
  host.vm.blockListener({type: 'move', blockId, oldParentId: id, oldInputName: 'STEPS', newCoordinate}, target.id);
  host.vm.blockListener({type: 'delete', blockId}, target.id);
  const member = await enter(network);
  // Whoever saw an edit and its undo as one has no trace of it.
  delete member.vm.runtime.getTargetById(target.id)!.blocks.getBlock(id)!.inputs.STEPS;
  // The pauses give the two time to compare their projects. A false alarm would show as a second
  // load.
  for (let i = 0; i < 3; i++) {
    editor.build();
    await pass(5000);
  }
  expect(difference(host, member)).toEqual([]);
  expect(member.loads).toEqual([true]);
});

test('a variable gets another owner everywhere', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const sprite = member.vm.runtime.targets[1];
  const shared = {name: 'score', isLocal: false, isCloud: false};
  const own = {...shared, isLocal: true};
  // Each step starts from the scope in which the one before has left the variable, so they have to
  // arrive in this order. After the last one it belongs to the sprite.
  const edits: ScriptEdit[] = [
    {type: 'var_create', varId: 'v', varName: 'score', varType: '', isLocal: false},
    {type: 'var_scope', varId: 'v', oldScope: shared, newScope: own},
    {type: 'var_scope', varId: 'v', oldScope: own, newScope: shared},
    {type: 'var_scope', varId: 'v', oldScope: shared, newScope: own}
  ];
  for (const edit of edits) {
    member.vm.blockListener(edit, sprite.id);
    await pass(500);
    expect(difference(host, member)).toEqual([]);
  }
  expect(Object.keys(host.vm.runtime.getTargetById(sprite.id)!.variables)).toEqual(['v']);
});

test('a copy that differs whenever it has been got is not got for ever', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // Writes the value straight into the costume, so no edit tells the others of it.
  const change = (): void => void (member.vm.runtime.targets[1].getCostumes()[0].rotationCenterX = 99);
  // Spoils each fresh copy as soon as it is loaded, so fetching the project again cannot cure the
  // difference.
  member.vm.on('PROJECT_LOADED', change);
  change();
  const editor = new RandomEditor(host.vm, seededRandom(1));
  for (let i = 0; i < 6; i++) {
    editor.build();
    await pass(5000);
    await showing(member);
  }
  // Two lines for one costume: the host's with the old centre and the member's with the changed
  // one.
  expect(difference(host, member)).toHaveLength(2);
  // Six rounds of edits could have led to a new copy each time. At most three loads, the first one
  // included, show that the attempts end.
  expect(member.loads.length).toBeLessThan(4);
});

test('what a member does last before leaving reaches the room', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  new RandomEditor(member.vm, seededRandom(1)).build();
  // Follows the edit directly, with no time passing, so what is still waiting has to be sent
  // before the line is closed.
  member.service.disconnect();
  await pass(1000);
  expect(difference(host, member)).toEqual([]);
  // Both would also be equal if the block had been lost before it was added anywhere, so the host
  // is asked for one.
  expect(linesOf(host).some(line => line.includes('"block"'))).toBe(true);
});

test('a member works on with a new sprite while others still load it', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // Delays the adding at the host by 2 seconds and then goes on with the usual work.
  host.vm.points.addSprite.instead(async (goOn, ...given) => {
    await new Promise(resolve => setTimeout(resolve, 2000));
    return goOn(...given);
  });
  await complete(member.vm.duplicateSprite(member.vm.runtime.targets[1].id));
  const copy = member.vm.runtime.targets.at(-1)!;
  // Reaches the host while the sprite is not there yet. The new name must wait for the sprite and
  // not fail for lack of it.
  member.vm.renameSprite(copy.id, 'Mouse');
  await pass(6000);
  expect(host.vm.runtime.targets.map(target => target.getName())).toContain('Mouse');
  expect(difference(host, member)).toEqual([]);
  expect(member.loads).toEqual([true]);
});

test('sprites that two members add or rename at the same moment have one order and one name each everywhere', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  network.delay = () => 300;
  // Pairs the host with Dog and the member with Cat, so that both give the name Mouse to different
  // sprites.
  const others = ['Dog', 'Cat'].map((name, i) => [[host, member][i].vm, name] as const);
  for (const {vm} of [host, member]) await complete(vm.duplicateSprite(vm.runtime.targets[1].id));
  for (const [vm, name] of others) vm.renameSprite(vm.runtime.getSpriteTargetByName(name)!.id, 'Mouse');
  await pass(10_000);
  expect(difference(host, member)).toEqual([]);
  expect(member.loads).toEqual([true]);
  const namesOf = ({vm}: Member): string[] => vm.runtime.targets.map(target => target.getName());
  // Where names clash the host's edit comes first: Dog becomes Mouse, and Cat has to be Mouse2.
  // The two copies of Cat were both made as Cat2, and the later one in the common order is Cat3.
  expect(namesOf(host)).toEqual(['Stage', 'Mouse2', 'Mouse', 'Cat2', 'Cat3']);
});

test('a sprite keeps its name when a member makes one of that name while it is loaded', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  member.vm.points.addSprite.instead(async (goOn, ...given) => {
    // Remembers on whose behalf the sprite is added. That mark would be lost over the pause, and
    // the sprite would then count as one that the member itself has made.
    const apply = member.vm.runtime.keepChangeSource();
    await new Promise(resolve => setTimeout(resolve, 2000));
    let added: unknown;
    apply(() => {
      added = goOn(...given);
    });
    return added as ReturnType<typeof goOn>;
  });
  for (const {vm} of [host, member]) {
    await complete(vm.duplicateSprite(vm.runtime.targets[1].id));
    // One second is less than the 2 that adding takes at the member, so its own copy is begun
    // while that of the host is still on its way in.
    await pass(1000);
  }
  await pass(10_000);
  expect(difference(host, member)).toEqual([]);
  expect(member.loads).toEqual([true]);
  expect(host.vm.runtime.targets.map(target => target.getName())).toEqual(['Stage', 'Cat', 'Dog', 'Cat2', 'Cat3']);
});

test('sprites and costumes on which one works while another deletes them cost no new copy', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // Dog gets a second costume, so one is left after the first has been deleted.
  await complete(host.vm.duplicateCostume(0, host.vm.runtime.targets[2].id));
  await pass(1000);
  network.delay = () => 300;
  const [, cat, dog] = host.vm.runtime.targets.map(({id}) => id);
  // The host deletes while the member goes on working on the same things. With 300 milliseconds on
  // the way, neither knows of the other's edits when it acts.
  host.vm.deleteSprite(cat);
  host.vm.deleteCostume(0, dog);
  member.vm.postSpriteInfo({x: 10}, cat);
  member.vm.blockListener({type: 'var_create', varId: 'v', varName: 'score', varType: '', isLocal: false}, cat);
  member.vm.renameCostume(0, 'head', dog);
  member.vm.updateSvg(0, '<svg xmlns="http://www.w3.org/2000/svg"/>', 0, 0, dog);
  await pass(5000);
  // The variable was made from within the deleted sprite but is for all sprites, so it belongs to
  // the stage and outlives that sprite.
  expect(Object.keys(host.vm.runtime.getTargetForStage()!.variables)).toEqual(['v']);
  expect(difference(host, member)).toEqual([]);
  expect(member.loads).toEqual([true]);
});

test('a sound that one moves while it is read with the changes of another stays itself', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const cat = host.vm.runtime.targets[1].id;
  const contents = ({vm}: Member): string[] =>
    vm.runtime
      .getTargetById(cat)!
      .getSounds()
      .map(({name, asset}) => `${name} ${asset!.decodeText()}`);
  for (const name of ['bark', 'meow']) {
    const {storage} = host.vm.runtime;
    const asset = storage!.createAsset(storage!.AssetType.Sound, 'wav', new TextEncoder().encode(name), null, true);
    await complete(host.vm.addSound({name, md5: `${asset.assetId}.wav`, dataFormat: 'wav', asset}, cat));
  }
  await pass(1000);
  const buffer = {numberOfChannels: 1, length: 1, sampleRate: 48_000} as AudioBuffer;
  let finish = (_: AudioBuffer): void => {};
  // Decoding ends when the test calls `finish`, so the edit can be held at the very point at which
  // the host is reading the new sound.
  const decodeSoundBuffer = vi.fn(() => new Promise(resolve => (finish = resolve)));
  host.vm.runtime.audioEngine = {decodeSoundBuffer} as any;
  member.vm.updateSoundBuffer(0, buffer, new TextEncoder().encode('loud'), cat);
  // Goes on as soon as the host has begun to decode, as moving the sound earlier would not meet it
  // in the middle of its work.
  for (let i = 0; i < 100 && !decodeSoundBuffer.mock.calls.length; i++) await pass(100);
  host.vm.runtime.audioEngine = null;
  // Bark moves from index 0 to 1 while its new content is pending. An edit that still went by the
  // index would then write "loud" into meow.
  host.vm.reorderSound(cat, 0, 1);
  finish(buffer);
  await pass(3000);
  for (const each of [host, member]) expect(contents(each)).toEqual(['meow meow', 'bark loud']);
  expect(member.loads).toEqual([true]);
});

test('who joins after a variable was deleted that another sprite uses gets the project once', async () => {
  const network = new TestNetwork();
  const host = await enter(network, true);
  const [, cat, dog] = host.vm.runtime.targets.map(({id}) => id);
  const variable = {varId: 'v', varName: 'score', varType: '', isLocal: false};
  const xml =
    '<block type="data_showvariable" id="b"><field name="VARIABLE" id="v" variabletype="">score</field></block>';
  host.vm.blockListener({type: 'var_create', ...variable}, cat);
  host.vm.replayScripts({type: 'create', blockId: 'b', ids: ['b'], xml} as ScriptEdit, cat);
  // The block in the other sprite now names a variable that no longer exists. Loading such a
  // project must not give the newcomer something that the host lacks.
  host.vm.blockListener({type: 'var_delete', varId: 'v'} as ScriptEdit, dog);
  const member = await enter(network);
  // A full minute of quiet, so that a difference would be found and lead to a second load.
  await pass(60_000);
  await showing(member);
  expect(difference(host, member)).toEqual([]);
  expect(member.loads).toEqual([true]);
});

test('a sprite with very many costumes reaches everybody, with their files', async () => {
  const network = new TestNetwork();
  const [host, member, other] = [await enter(network, true), await enter(network), await enter(network)];
  const storage = member.vm.runtime.storage!;
  const sprite = JSON.parse(member.vm.toJSON(member.vm.runtime.targets[1].id));
  sprite.costumes = Array.from({length: 600}, (_, i) => {
    // The width makes the content of each file its own, so that there are 600 different files to
    // send.
    const svg = new TextEncoder().encode(`<svg xmlns="http://www.w3.org/2000/svg" width="${i}"/>`);
    const asset = storage.createAsset(storage.AssetType.ImageVector, 'svg', svg, null, true);
    return {name: `c${i}`, assetId: asset.assetId, dataFormat: 'svg', md5ext: `${asset.assetId}.svg`, asset};
  });
  await complete(member.vm.addSprite(sprite));
  await pass(20_000);
  for (const {vm, loads} of [host, member, other]) {
    const costumes = vm.runtime.targets.at(-1)!.getCostumes();
    expect(costumes.filter(({asset}) => asset).length).toBe(600);
    // The expected number is 0 for the host and 1 for the others, who got the project when they
    // joined.
    expect(loads.length).toBe(Number(vm !== host.vm));
  }
});

test('sprites without a name and with the same one are told apart', async () => {
  const network = new TestNetwork();
  const [host, member] = [
    await enter(network, true, ['Stage', 'Cat', 'Cat', '', 'x'.repeat(2000)]),
    await enter(network)
  ];
  const idsOf = ({vm}: Member): string[] => vm.runtime.targets.map(({id}) => id);
  // The names cannot tell these sprites apart, as two are equal and one is empty. So the ids
  // themselves have to be the same, in the same order.
  expect([member.isCovered, idsOf(member)]).toEqual([false, idsOf(host)]);
});

test('a line that is cut while the project is asked for anew costs no second copy', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const failed = vi.fn();
  member.service.on('project-sync-download-error', failed);
  await complete(host.vm.loadProject(project(['Stage', 'Mouse'])));
  // Moves on in the smallest steps, to cut the line just after the new copy has been announced and
  // before it is there.
  for (let i = 0; i < 50 && !member.isCovered; i++) await pass(20);
  network.cut(member.service.getCurrentUserId()!);
  await pass(3000);
  await showing(member);
  expect(difference(host, member)).toEqual([]);
  expect(failed).not.toHaveBeenCalled();
  // One load from joining and one for the project Mouse. The request that was cut off adds none.
  expect(member.loads).toHaveLength(2);
});

test.each(['at once', 'while the line is cut'])(
  'a room goes on with the project that a member opens %s',
  async when => {
    const network = new TestNetwork();
    network.delay = () => 300;
    const [host, member] = [await enter(network, true), await enter(network)];
    if (when === 'at once') {
      // Large projects take their time.
      const save = member.vm.saveProjectSb3.bind(member.vm);
      // Packing takes a second longer, so the blocks built below fall into the time in which the
      // room does not have the project yet.
      vi.spyOn(member.vm, 'saveProjectSb3').mockImplementation(async (...given: Parameters<typeof save>) => {
        const saved = await save(...given);
        await new Promise(resolve => setTimeout(resolve, 1000));
        return saved;
      });
    } else {
      // Without the server the cut line cannot be made again until it is switched on further down,
      // so the edits are made alone.
      network.isServerThere = false;
      network.cut(member.service.getCurrentUserId()!);
    }
    await complete(member.vm.loadProject(project(['Stage', 'Mouse'])));
    const editor = new RandomEditor(member.vm, seededRandom(1), () => member.isCovered);
    const built: Array<string | null> = [];
    for (let i = 0; i < 20; i++) {
      built.push(editor.build());
      await pass(200);
    }
    network.isServerThere = true;
    // Stops when the two agree, after at most 90 seconds of faked time.
    for (let i = 0; i < 30 && difference(host, member).length; i++) await pass(3000);
    await showing(member);
    expect(difference(host, member)).toEqual([]);
    expect(host.vm.runtime.targets.map(target => target.getName())).toEqual(['Stage', 'Mouse']);
    const present = new Set(host.vm.runtime.targets.flatMap(({blocks}) => Object.keys(blocks._blocks)));
    // `build` may answer null, which is skipped here. The blocks that were built have to be in the
    // project that the host has taken over.
    expect(built.filter(id => id && !present.has(id))).toEqual([]);
  }
);

test('what a member did without a line does not get into the project that the host has opened meanwhile', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  network.isServerThere = false;
  network.cut(member.service.getCurrentUserId()!);
  for (let i = 0; i < 5; i++) {
    new RandomEditor(member.vm, seededRandom(i)).build();
    await pass(400);
  }
  // Has the same names as the project before but is loaded as another one, so equal names must not
  // let the old edits in.
  await complete(host.vm.loadProject(project(['Stage', 'Cat', 'Dog'])));
  network.isServerThere = true;
  for (let i = 0; i < 30 && (member.loads.length < 2 || difference(host, member).length); i++) await pass(3000);
  await showing(member);
  expect(difference(host, member)).toEqual([]);
  // The five builds belonged to the former project, so the new one has to be empty at the host.
  expect(linesOf(host).filter(line => line.includes('"block"'))).toEqual([]);
  // The second copy took the place of another project, which is kept.
  expect(member.loads).toEqual([true, true]);
});

test('what members do while the host opens another project stays out of that one', async () => {
  const network = new TestNetwork();
  network.delay = () => 300;
  const [host, member] = [await enter(network, true), await enter(network)];
  // Stops building once the second project has come, so the blocks of this test belong to the
  // first one and none may appear at the host.
  const editor = new RandomEditor(member.vm, seededRandom(1), () => member.isCovered || member.loads.length > 1);
  // Not awaited here: the member goes on building while the host is loading.
  const load = host.vm.loadProject(project(['Stage', 'Cat', 'Dog']));
  for (let i = 0; i < 20; i++) {
    editor.build();
    await pass(160);
  }
  await complete(load);
  for (let i = 0; i < 30 && (member.loads.length < 2 || difference(host, member).length); i++) await pass(3000);
  expect(difference(host, member)).toEqual([]);
  expect(linesOf(host).filter(line => line.includes('"block"'))).toEqual([]);
  // Waits on for a copy that would be one too many, since a late edit could make the two differ
  // again.
  await pass(60_000);
  expect(member.loads).toHaveLength(2);
});

test('a list that a member fills and shows is filled and shown for everybody, and stays so', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const stage = member.vm.runtime.getTargetForStage()!;
  const create = (varId: string, varType: string): void =>
    member.vm.blockListener({type: 'var_create', varId, varName: varId, varType, isLocal: false}, stage.id);
  create('words', 'list');
  create('level', '');
  // One entry is not ASCII, so the text has to survive the way to the others as well as the
  // numbers do.
  member.vm.setVariableValue(stage.id, 'words', ['猫', 'dog']);
  member.vm.setVariableValue(stage.id, 'level', 7);
  const show = (varId: string, newValue: boolean): void =>
    member.vm.monitorBlockListener({type: 'change', element: 'checkbox', blockId: varId, newValue});
  for (const varId of ['words', 'level']) show(varId, true);
  // Shown and then hidden, the monitor still exists. That is why `false` is expected below and not
  // undefined.
  show('level', false);
  await pass(1000);
  const valuesOf = ({vm}: Member): unknown[] =>
    ['words', 'level'].flatMap(id => [
      vm.runtime.getTargetForStage()!.variables[id].value,
      vm.runtime.getMonitorState().get(id)?.visible
    ]);
  expect(valuesOf(host)).toEqual([['猫', 'dog'], true, 7, false]);
  // A newcomer has seen none of these edits and gets values and monitors with the project.
  expect(valuesOf(await enter(network))).toEqual([['猫', 'dog'], true, 7, false]);
});

test('monitors and layers are the same for everybody, also of a sprite that comes back', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const cat = member.vm.runtime.targets[1].id;
  member.vm.blockListener({type: 'var_create', varId: 'lives', varName: 'lives', varType: '', isLocal: true}, cat);
  member.vm.monitorBlockListener({type: 'change', element: 'checkbox', blockId: 'lives', newValue: true});
  await pass(1000);
  const look = {x: 10, y: 20, mode: 'slider', sliderMin: -5, sliderMax: 5, isDiscrete: false} as const;
  member.vm.points.changeMonitor.run('lives', look);
  await pass(1000);
  const monitorOf = ({vm}: Member): unknown => vm.runtime.getMonitorState().get('lives');
  expect(monitorOf(host)).toMatchObject({...look, targetId: cat, visible: true});
  const layersOf = ({vm}: Member): string[] => vm.runtime.executableTargets.map(target => target.getName());

  await member.vm.duplicateSprite(cat);
  await pass(1000);
  // The list runs from the back to the front. The copy stands right behind its original, and not
  // in front of everything.
  expect(layersOf(member)).toEqual(['Stage', 'Cat2', 'Cat', 'Dog']);
  expect(layersOf(host)).toEqual(layersOf(member));
  member.vm.points.bringToFront.run(cat);
  await pass(1000);
  expect(layersOf(host)).toEqual(['Stage', 'Cat2', 'Dog', 'Cat']);

  const restore = member.vm.deleteSprite(cat)!;
  await pass(1000);
  expect(monitorOf(host)).toBeUndefined();
  await complete(restore());
  await pass(1000);
  // Looked up anew, as the restored sprite need not have the id of the deleted one. The monitor
  // has to point to the sprite that is there now.
  const {id: targetId} = member.vm.runtime.getSpriteTargetByName('Cat')!;
  for (const one of [host, member]) expect(monitorOf(one)).toMatchObject({...look, targetId, visible: true});
  expect(host.vm.runtime.monitorBlocks.getBlock('lives')).toMatchObject({targetId, isMonitored: true});
  expect(layersOf(host)).toEqual(layersOf(member));
});

test('whoever arranges the stage does so for all, and whoever plays does not', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const {runtime} = member.vm;
  const [, cat, dog] = runtime.targets;
  dog.setDraggable(true);
  // Does what a mouse does on the stage: take hold, bring to the front, move, let go.
  const drop = async (target: typeof cat, x: number): Promise<void> => {
    member.vm.startDrag(target.id);
    member.vm.points.bringToFront.run(target.id);
    member.vm.postSpriteInfo({x, force: true});
    member.vm.stopDrag(target.id);
    await pass(1000);
  };
  const changed = vi.fn();
  host.vm.runtime.on('PROJECT_CHANGED', changed);
  const placesOf = ({vm}: Member): number[] => vm.runtime.targets.map(({x}) => x);
  await drop(dog, 10);
  expect([placesOf(host), changed.mock.calls.length > 0]).toEqual([[0, 0, 10], true]);

  const clone = cat.makeClone()!;
  // The clone comes last in the list of the member, which is why its place is the fourth number
  // below. The host does not know it.
  runtime.addTarget(clone);
  // Makes the project look as if a script were running. From here on, moving a draggable sprite is
  // part of playing.
  runtime.threads.push({} as (typeof runtime.threads)[number]);
  changed.mockClear();
  await drop(clone, 20);
  await drop(dog, 30);
  // The member sees dog at 30 and the clone at 20. For the host dog stays at 10, and nothing has
  // marked its project as changed.
  expect([placesOf(member), placesOf(host), changed.mock.calls]).toEqual([[0, 0, 30, 20], [0, 0, 10], []]);
  // Cat is not draggable in the project, so moving it still arranges the stage, even while a
  // script runs. The same holds for a place that is typed in, as with dog in the next line.
  await drop(cat, 40);
  member.vm.postSpriteInfo({x: 50}, dog.id);
  await pass(10_000);
  expect(placesOf(host)).toEqual([0, 40, 50]);
  member.vm.startDrag(dog.id);
  host.vm.postSpriteInfo({x: 60}, dog.id);
  await pass(1000);
  member.vm.stopDrag(dog.id);
  // Asked for directly after letting go: the place that the host gave meanwhile holds and is not
  // overwritten by the drag.
  expect(dog.x).toBe(60);
  expect(member.loads).toEqual([true]);
});

test('a member keeps the own copy when the host opens another project, and not when the same one comes anew', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const notices: string[] = [];
  member.service.on('notice', ({kind}) => notices.push(kind));
  for (const isSameProject of [true, false]) {
    await complete(host.vm.loadProject(project(['Stage', 'Mouse']), {isSameProject}));
    await pass(3000);
    await showing(member);
  }
  // The first entry is from joining. The project that comes anew adds `false` and no notice; the
  // other one adds `true` and the one notice.
  expect([member.loads, notices]).toEqual([[true, false, true], ['project-left']]);
});

test('what the host does never gets into a project that a member has opened, though the room has not taken it', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // Together with the next line this keeps the host from taking over the project of the member: it
  // neither leaves its own nor finishes opening the new one.
  vi.spyOn(HostSession.prototype, 'leaveProject').mockImplementation(() => {});
  host.service.page!.openProject = () => new Promise(() => {});
  const opening = member.vm.loadProject(project(['Stage', 'Own']));
  // The host acts once while the member is still opening its project and once after that. Neither
  // sprite may turn up there, also not after the host has gone.
  await complete(host.vm.duplicateSprite(host.vm.runtime.targets[1].id));
  await complete(opening);
  await complete(host.vm.duplicateSprite(host.vm.runtime.targets[1].id));
  await pass(3000);
  host.service.disconnect();
  await pass(3000);
  expect(member.vm.runtime.targets.map(target => target.getName())).toEqual(['Stage', 'Own']);
});

test('nothing that a member sends keeps the others from saving', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const line = network.lines.find(({owner}) => owner === member.service.getCurrentUserId())!;
  const targetId = host.vm.runtime.targets[1].id;
  // An object whose `toString` is a number. Wherever it is taken for a text, turning it into one
  // throws.
  const text = JSON.parse('{"toString": 1}');
  const block = {id: 'b', opcode: 'looks_say', inputs: {}, fields: {}, topLevel: true};
  // Each entry has one wrong part, such as a missing record, an object in the place of a text, or
  // an event without its ids. They go straight to the line, since the interface would not produce
  // them.
  const edits: Array<['block-event' | 'blocks-share', object]> = [
    ...[{opcode: 5}, {inputs: null}, {fields: {A: null}}, {mutation: {tagName: 'a', children: [null]}}, {x: text}].map(
      (wrong): [type: 'blocks-share', payload: object] => ['blocks-share', {blocks: [{...block, ...wrong}]}]
    ),
    ['block-event', {event: {type: 'create', xml: '<block id="b"/>'}}],
    ['block-event', {event: {type: 'var_create', varId: 'v', varName: text, varType: ''}}],
    ['block-event', {event: {type: 'frame_create', frameId: 'f', xy: {x: text, y: 0}, collapsed: true}}]
  ];
  edits.forEach(([type, payload], i) =>
    line.send(makeProposal(type, {targetId, ...payload} as OpPayloads[typeof type], 100 + i))
  );
  await pass(1000);
  expect(difference(host, member)).toEqual([]);
  // Equality would also hold if both had taken in the same damage. Saving has to work, too.
  expect(() => host.vm.toJSON()).not.toThrow();
  const [first, second] = ['c', 'd'].map(id => ({...block, id}));
  // Two blocks that are each other's next and parent. Whoever followed these links without a limit
  // would not come to an end.
  const circle = [
    {...first, next: 'd', parent: 'd'},
    {...second, next: 'c', parent: 'c'}
  ];
  line.send(makeProposal('blocks-share', {targetId, blocks: [block, ...circle]}, 200));
  for (const [i, event] of [
    {type: 'move' as const, blockId: 'b', newParentId: 'c'},
    {type: 'delete' as const, blockId: 'c', ids: ['c']}
  ].entries())
    line.send(makeProposal('block-event', {targetId, event}, 201 + i));
  await pass(1000);
  // Reaching this line shows that moving, deleting and saving have ended despite the circle, and
  // the text shows that a block is still there.
  expect(host.vm.toJSON()).toContain('looks_say');
});

test('a member runs no script at the others', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const line = network.lines.find(({owner}) => owner === member.service.getCurrentUserId())!;
  const id = new RandomEditor(member.vm, seededRandom(1)).build()!;
  const {id: targetId} = member.vm.runtime.targets.find(({blocks}) => blocks.getBlock(id))!;
  await pass(1000);
  const run = vi.spyOn(host.vm.runtime, 'toggleScript');
  line.send(makeProposal('block-event', {targetId, event: {type: 'ui', element: 'stackclick', blockId: id}}, 100));
  await pass(1000);
  // The block has to exist at the host; otherwise the click would have had no effect for that
  // reason alone.
  expect(host.vm.runtime.getTargetById(targetId)!.blocks.getBlock(id)).toBeTruthy();
  expect(run).not.toHaveBeenCalled();
});

test('a file that a member sends under the name of another one is refused', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const line = network.lines.find(({owner}) => owner === member.service.getCurrentUserId())!;
  const data = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>');
  // Sends the file in one chunk and then the costume that uses it. The answer lists the ids of the
  // files that the host holds afterwards.
  const sendCostume = async (name: string, assetId: string): Promise<string[]> => {
    const md5 = `${assetId}.svg`;
    line.send(makeAssetMessage('asset-begin', {md5ext: md5, totalBytes: data.length, chunkCount: 1}));
    line.send(makeAssetMessage('asset-chunk', {md5ext: md5, index: 0, data}));
    const payload = {targetId: host.vm.runtime.targets[1].id, costume: {name, md5, assetId, dataFormat: 'svg'}};
    // The length of the name serves as the number of the proposal: 5 for "wrong" and 8 for "as it
    // is", so the two calls differ and the second is the higher one.
    line.send(makeProposal('costume-add', payload, name.length));
    await pass(1000);
    return host.vm.assets.map(asset => asset.assetId);
  };
  // The id is made up and does not fit the bytes, so the file must not be taken. The second call
  // sends the same bytes under the id that belongs to them.
  expect(await sendCostume('wrong', 'a'.repeat(32))).not.toContain('a'.repeat(32));
  expect(await sendCostume('as it is', contentId(data))).toContain(contentId(data));
});

test('the trust in a project is none in what others add to it', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const {runtime} = host.vm;
  runtime._vnProjectTrusted = true;
  // An edit of the host itself leaves the flag as it is. The first one that comes from a member
  // clears it.
  new RandomEditor(host.vm, seededRandom(1)).build();
  await pass(1000);
  expect(runtime._vnProjectTrusted).toBe(true);
  new RandomEditor(member.vm, seededRandom(1)).build();
  await pass(1000);
  expect(runtime._vnProjectTrusted).toBe(false);
});

const square = (colour: string): string =>
  `<svg width="9" height="9" viewBox="0,0,9,9"><g><g><path d="M0,0h9v9h-9z" fill="${colour}"/></g></g></svg>`;
/** The fills in each costume of the first sprite. */
const coloursOf = ({vm}: Member): string[][] =>
  vm.runtime.targets[1].getCostumes().map(({name, asset}) => {
    // A costume without a file gives an empty text here and so its name alone.
    const svg = new TextDecoder().decode(asset?.data);
    return [name, ...Array.from(svg.matchAll(/fill="(\w+)"/g), ([, colour]) => colour)];
  });
/**
 * Adds an empty picture called "new" to the sprite that is being edited. The other helpers read
 * the first sprite, so that one has to be the edited one.
 */
const paint = (member: Member): Promise<unknown> => {
  const {editingTarget, runtime} = member.vm;
  const storage = runtime.storage!;
  const svg = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>');
  const asset = storage.createAsset(storage.AssetType.ImageVector, 'svg', svg, null, true);
  const md5 = `${asset.assetId}.svg`;
  return complete(member.vm.addCostume(md5, {name: 'new', asset, md5, dataFormat: 'svg'}, editingTarget!.id));
};
const draw = ({vm}: Member, name: string, ...colours: string[]): void => {
  const {id, sprite} = vm.runtime.targets[1];
  // Looks up the costume by the name that it has at this member now, which may differ from its
  // name elsewhere. Each colour replaces the whole picture.
  const index = sprite.costumes.findIndex(costume => costume.name === name);
  for (const colour of colours) vm.updateSvg(index, square(colour), 4, 4, id);
};

test('what is drawn on a costume that somebody else renames, and two deletions of one, cost no new copy', async () => {
  const network = new TestNetwork();
  const [host, ann, ben] = [await enter(network, true), await enter(network), await enter(network)];
  for (const name of ['a', 'b']) {
    await paint(host);
    host.vm.renameCostume(host.vm.runtime.targets[1].getCostumes().length - 1, name, host.vm.runtime.targets[1].id);
  }
  await pass(1000);
  network.delay = () => 300;
  const rename = ({vm}: Member, from: string, to: string): void => {
    const {id, sprite} = vm.runtime.targets[1];
    vm.renameCostume(
      sprite.costumes.findIndex(({name}) => name === from),
      to,
      id
    );
  };
  // None of the five edits is known to the others when it is made. Host and ben rename the same
  // costume, which ann paints under its old name; ann renames the other one, which ben paints.
  rename(host, 'a', 'c');
  rename(ann, 'b', 'd');
  draw(ann, 'a', 'red');
  draw(ben, 'b', 'blue');
  rename(ben, 'a', 'e');
  await pass(3000);
  // The later name wins, so a is e in the end, and the colours have followed their costumes.
  expect(coloursOf(host).slice(1)).toEqual([
    ['e', 'red'],
    ['d', 'blue']
  ]);
  // Both delete the same costume. The second deletion must find its work done and not take the
  // costume that has moved up to this index.
  for (const {vm} of [ann, ben]) vm.deleteCostume(2, vm.runtime.targets[1].id);
  for (const {vm} of [host, ann]) vm.deleteSprite(vm.runtime.targets[2].id);
  await pass(10_000);
  for (const member of [ann, ben]) expect([difference(host, member), member.loads]).toEqual([[], [true]]);
});

test.each([1, 2, 3, 4, 5, 6])(
  'what three draw stays where they drew it while they add and rename costumes under the same names (%i)',
  async seed => {
    const random = seededRandom(seed);
    const network = new TestNetwork();
    network.delay = () => 5 + random() * 300;
    const members = [await enter(network, true), await enter(network), await enter(network)];
    /** Every stroke, with the first one on the same costume. */
    const drawn: string[][] = [];
    // True for the steps 13 to 24 of each 25. The line is cut in each of these steps, so it cannot
    // hold for long in between.
    const isAway = (step: number): boolean => step % 25 > 12;
    for (let step = 0; step < 75; step++) {
      const member = members[Math.floor(random() * members.length)];
      // An odd seed takes the member at index 2 and an even one that at index 1.
      if (isAway(step)) network.cut(members[1 + (seed % 2)].service.getCurrentUserId()!);
      await pass(random() * 1000);
      if (member.isCovered) continue;
      const {vm} = member;
      const {id} = vm.runtime.targets[1];
      const kind = random();
      if (kind < 0.3) await paint(member);
      // Read after the painting, so a costume that was just added is the last of them. The first
      // costume of the project is left out, hence the `+ 1` wherever an index goes back to the VM.
      const costumes = coloursOf(member).slice(1);
      const index = kind < 0.3 ? costumes.length - 1 : Math.floor(random() * costumes.length);
      if (member.isCovered || !costumes.length) continue;
      const [, ...strokes] = costumes[index];
      // A costume without a stroke is not drawn on unless it was painted in this step. So its
      // first stroke comes from its painter and marks it, whatever it is called later.
      if (kind > 0.8) vm.renameCostume(index + 1, ['new', 'x', 'y'][Math.floor(random() * 3)], id);
      else if (kind < 0.3 || strokes.length) {
        // The step makes the name of a stroke unique, and its number is also the place: "s17" is
        // drawn at 17.
        const all = [...strokes, `s${step}`];
        const paths = all.map(colour => `<path d="M${colour.slice(1)},0h9v9h-9z" fill="${colour}"/>`);
        const svg = `<svg width="99" height="9" viewBox="0,0,99,9"><g transform="translate(0,0)"><g>${paths.join('')}</g></g></svg>`;
        vm.updateSvg(index + 1, svg, 0, 0, id);
        drawn.push([all[0], all.at(-1)!]);
      }
    }
    await pass(30_000);
    await showing(...members);
    const [host, ...others] = members;
    // A stroke is lost if no costume has it together with the first one of its costume. If s9 was
    // drawn where s4 began, the pair has to stand in one picture at the host.
    const lost = drawn.filter(both => !coloursOf(host).some(strokes => both.every(one => strokes.includes(one))));
    expect([drawn.length > 20, lost]).toEqual([true, []]);
    for (const member of others) expect(difference(host, member)).toEqual([]);
  }
);

test('whoever takes back an attempt that hangs can enter a room at once', async () => {
  const network = new TestNetwork();
  const host = await enter(network, true);
  const member = await enter(network);
  member.service.disconnect();
  const {delay} = network;
  network.delay = () => 300_000;
  // Takes the refusal as text right away, since it comes long before the promise is awaited at the
  // end.
  const first = member.service.connectToRoom(ROOM).catch(String);
  await pass(100);
  member.service.cancelJoinRequest();
  // Back to the usual speed before the second attempt. The messages of the first one are still on
  // their way then.
  network.delay = delay;
  await complete(member.service.connectToRoom(ROOM));
  expect(await first).toContain('given up');
  await pass(3000);
  await showing(member);
  expect([member.service.isConnected, difference(host, member)]).toEqual([true, []]);
});

test('settings that one stores in the project hold for everybody', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // The second round changes what is already stored, so it shows that new settings replace the old
  // ones: 600 wide for 60 frames, then 300 for 30.
  for (const framerate of [60, 30]) {
    host.vm.runtime.setFramerate(framerate);
    host.vm.runtime.setStageSize(framerate * 10, 360);
    host.vm.storeProjectOptions();
    await pass(1000);
    const {frameLoop, stageWidth} = member.vm.runtime;
    expect([frameLoop.framerate, stageWidth]).toEqual([framerate, framerate * 10]);
  }
});

test('nothing that members do is lost while the host builds the project from its text', async () => {
  const network = new TestNetwork();
  network.delay = () => 300;
  const [host, ...others] = [await enter(network, true), await enter(network), await enter(network)];
  let built = 0;
  const editors = others.map((member, i) => new RandomEditor(member.vm, seededRandom(i), () => member.isCovered));
  const isBlock = (line: string): boolean => line.includes('motion_movesteps');
  for (const isRefused of [false, true]) {
    const applying = host.service
      .holdEdits(async () => {
        // The text is taken 2 seconds before it is loaded. A block that came into the project in
        // between would be missing from it, so edits have to wait outside until the work is over.
        const text = host.vm.toJSON(null, {wholeBlocks: true});
        await new Promise(resolve => setTimeout(resolve, 2000));
        // In the second round the work fails and the project stays. The edits that have waited
        // must be done then, too.
        if (isRefused) throw new Error('The text has errors');
        await host.vm.loadProject(text, {isSameProject: true});
      })
      .catch(() => {});
    // 40 rounds of 160 make 6.4 seconds, so building goes on before, during and after the 2
    // seconds in which the host is busy.
    for (let i = 0; i < 40; i++) {
      for (const editor of editors) if (editor.build()) built++;
      await pass(160);
    }
    await complete(applying);
    await pass(5000);
    await showing(...others);
    for (const member of others) expect(difference(host, member)).toEqual([]);
    // Counting at the host shows that nothing was lost and nothing done twice. One line is
    // expected for each block that was built.
    expect(linesOf(host).filter(isBlock)).toHaveLength(built);
  }
  expect(built).toBeGreaterThan(20);
  // The successful round brings one copy of the same project. The refused round brings none.
  for (const {loads} of others) expect(loads).toEqual([true, false]);
});

test('nothing new can be begun while the last edits are on their way to a host that waits for them', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const covered: boolean[] = [];
  // Notes whether the page is covered as soon as `cover` has been called, then takes another 100
  // milliseconds, during which the host has to wait for the last edits.
  member.service.page!.finishEdits = async cover => {
    cover();
    covered.push(member.isCovered);
    await new Promise(resolve => setTimeout(resolve, 100));
  };
  await complete(host.service.holdEdits(async () => {}));
  await pass(1000);
  expect([covered, member.isCovered]).toEqual([[true], false]);
  // The host can also load the same project without holding the edits first. The member has to go
  // through the same steps in that case.
  await complete(host.vm.loadProject(host.vm.toJSON(), {isSameProject: true}));
  await pass(3000);
  await showing(member);
  expect([covered, member.isCovered]).toEqual([[true, true], false]);
});

test('who joins, or has been away, while the host builds the project from its text, loses nothing without a word', async () => {
  const network = new TestNetwork();
  const [host, away] = [await enter(network, true), await enter(network)];
  const notices: string[] = [];
  away.service.on('notice', ({kind}) => notices.push(kind));
  const applyText = (): Promise<void> =>
    host.service.holdEdits(async () => {
      const project = await host.vm.saveProjectSb3('uint8array', {wholeBlocks: true});
      await new Promise(resolve => setTimeout(resolve, 3000));
      await host.vm.loadProject(project, {isSameProject: true});
    });
  // The block that is built next exists in the old copy of the one who is away. After the project
  // has been rebuilt there is no place for it, and this has to be told.
  network.cut(away.service.getCurrentUserId()!);
  new RandomEditor(away.vm, seededRandom(1)).build();
  const applying = applyText();
  // Comes in while the host is at work, since `applying` has not been awaited yet.
  const joined = await enter(network);
  await complete(applying);
  // Once more, before everybody has that copy.
  const again = applyText();
  const editor = new RandomEditor(joined.vm, seededRandom(2), () => joined.isCovered);
  let built = 0;
  for (let i = 0; i < 50; i++) {
    if (editor.build()) built++;
    await pass(160);
  }
  await complete(again);
  await pass(5000);
  await showing(joined, away);
  for (const member of [joined, away]) expect(difference(host, member)).toEqual([]);
  expect(notices).toEqual(['edits-lost']);
  // Counts just the blocks of the one who joined. That of the one who was away is not among them,
  // and the single notice above has said so.
  expect(linesOf(host).filter(line => line.includes('motion_movesteps'))).toHaveLength(built);
});

test('scripts mean the costumes and sprites of their author, whose names others have taken meanwhile', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  // Both now add things without hearing of each other, so they arrive at the same names for
  // different costumes and sprites.
  network.cut(member.service.getCurrentUserId()!);
  const uses: string[] = [];
  for (const one of [host, member]) {
    const {vm} = one;
    const {id} = vm.runtime.targets[1];
    vm.setEditingTarget(id);
    await paint(one);
    await paint(one);
    const costume = vm.runtime.targets[1].getCostumes().at(-1)!.name;
    await complete(vm.duplicateSprite(vm.runtime.targets[2].id));
    const fields = {COSTUME: costume, TOUCHINGOBJECTMENU: vm.runtime.targets.at(-1)!.getName()};
    for (const [name, value] of Object.entries(fields)) {
      // `push` answers the new length, so the ids end in 1 to 4 in the order of creation: the
      // first two are of the host, the others of the member.
      const blockId = `${name} ${uses.push(value)}`;
      const xml = `<block type="menu" id="${blockId}" x="0" y="0"><field name="${name}">${value}</field></block>`;
      vm.blockListener({type: 'create', blockId, ids: [blockId], xml}, id);
    }
  }
  expect(uses).toEqual(['new2', 'Dog2', 'new2', 'Dog2']);
  await pass(10_000);
  await showing(member);
  const valuesIn = ({vm}: Member): unknown[] =>
    Object.values(vm.runtime.targets[1].blocks._blocks).map(({id, fields}) => [id, Object.values(fields)[0].value]);
  // The host keeps its names. Its costumes are new and new2, so those of the member become new3
  // and new4, and its Dog2 becomes Dog3. The fields of the member have to follow, or they would
  // mean the host's things.
  expect(Object.fromEntries(valuesIn(host) as Array<[string, string]>)).toEqual({
    'COSTUME 1': 'new2',
    'TOUCHINGOBJECTMENU 2': 'Dog2',
    'COSTUME 3': 'new4',
    'TOUCHINGOBJECTMENU 4': 'Dog3'
  });
  expect(difference(host, member)).toEqual([]);
});

test('pictures that were drawn on at once after they were added reach whoever was away, also from there', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  network.cut(member.service.getCurrentUserId()!);
  for (const one of [host, member]) {
    const {vm} = one;
    const {id} = vm.runtime.targets[1];
    vm.setEditingTarget(id);
    const storage = vm.runtime.storage!;
    const data = new TextEncoder().encode(square(one === host ? 'red' : 'blue'));
    const asset = storage.createAsset(storage.AssetType.ImageVector, 'svg', data, null, true);
    const md5 = `${asset.assetId}.svg`;
    await complete(vm.addCostume(md5, {name: 'new', asset, md5, dataFormat: 'svg'}, id));
    // Follows the adding with no pause, so the file with which the costume was added is already
    // out of date when it is sent.
    draw(one, 'new', 'green');
  }
  await pass(10_000);
  expect([difference(host, member), member.loads]).toEqual([[], [true]]);
  // Both new costumes show the later drawing, neither red nor blue, whichever side they come from.
  expect(
    coloursOf(host)
      .slice(1)
      .map(([, colour]) => colour)
  ).toEqual(['green', 'green']);
});

test('variables and messages that two create under one name are the same for the scripts of both', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const create = (varId: string, varName: string, varType = '', isLocal = false): ScriptEdit => ({
    type: 'var_create',
    varId,
    varName,
    varType,
    isLocal
  });
  // The name goes into XML and is therefore given already escaped, as "A &amp; B", while `create`
  // takes it as it is.
  const use = (varId: string, name: string, varType = '', blockId = `of ${varId}`): ScriptEdit => {
    const field = `<field name="VARIABLE" id="${varId}" variabletype="${varType}">${name}</field>`;
    const xml = `<block type="data_showvariable" id="${blockId}" x="0" y="0">${field}</block>`;
    return {type: 'create', blockId, ids: [blockId], xml};
  };
  const edit = ({vm}: Member, target: number, ...edits: ScriptEdit[]): void => {
    for (const one of edits) vm.blockListener(one, vm.runtime.targets[target].id);
  };
  edit(host, 1, create('lives', 'lives'));
  await pass(1000);
  network.cut(member.service.getCurrentUserId()!);
  for (const [i, one] of [host, member].entries()) {
    // The ids end in 0 for the host and in 1 for the member, so the result tells whose variable
    // has been kept.
    const [message, score, own, chosen] = ['message', 'score', 'own', 'chosen'].map(name => `${name} ${i}`);
    edit(one, 1, create(message, 'A & B', 'broadcast_msg'), use(message, 'A &amp; B', 'broadcast_msg'));
    edit(one, 1, create(score, 'A & B'), use(score, 'A &amp; B'));
    edit(one, 2, create(own, 'own', '', true), use(own, 'own'));
    // A choice from a menu does not say the name, and scripts of the backpack come in another way.
    edit(one, 1, use('lives', 'lives', '', chosen));
    edit(one, 1, {type: 'change', blockId: chosen, element: 'field', name: 'VARIABLE', newValue: score});
    const {blocks, id} = one.vm.runtime.targets[1];
    // Hands over a copy of the block, so what is done to the shared script does not touch the one
    // that is in the sprite.
    await complete(one.vm.shareBlocksToTarget([structuredClone(blocks.getBlock(chosen)!)], id));
  }
  await pass(10_000);
  await showing(member);
  for (const {vm} of [host, member]) {
    const used = vm.runtime.targets.map(({blocks}) =>
      Object.values(blocks._blocks).map(({fields}) => fields.VARIABLE.id)
    );
    // The ids of the host have taken over. Each of the two uses the score three times, by its own
    // block, by the changed choice and by the shared copy, which makes six.
    expect(used.map(ids => ids.toSorted())).toEqual([
      [],
      ['message 0', 'message 0', ...Array.from({length: 6}, () => 'score 0')],
      ['own 0', 'own 0']
    ]);
  }
  expect(difference(host, member)).toEqual([]);
});

test('entries that two add to a list kept in a comment, while one of them is away, are both there', async () => {
  const network = new TestNetwork();
  const [host, member] = [await enter(network, true), await enter(network)];
  const {id} = host.vm.runtime.targets[0];
  const textOf = ({vm}: Member): string => vm.runtime.targets[0].comments.list.text;
  const first = 'LIST:{"items":["a","b","c"],"last":1}';
  const place = {xy: {x: 0, y: 0}, width: 100, height: 100, minimized: true};
  host.vm.blockListener({type: 'comment_create', commentId: 'list', text: first, ...place}, id);
  await pass(1000);
  network.cut(member.service.getCurrentUserId()!);
  const write = (one: Member, text: string): void => {
    // Tells the former text along with the new one, so that what this author has changed can be
    // worked out.
    const change = {oldContents_: {text: textOf(one)}, newContents_: {text}};
    one.vm.blockListener({type: 'comment_change', commentId: 'list', ...change}, id);
  };
  // The host drops a and adds an entry. The member, who does not see that, turns b into B and then
  // adds one, too.
  write(host, 'LIST:{"items":["b","c","by host"],"last":2}');
  write(member, 'LIST:{"items":["a","B","c"],"last":3}');
  write(member, 'LIST:{"items":["a","B","c","by member"],"last":4}');
  await pass(10_000);
  // All four changes hold: a is gone, B has replaced b, and both new entries are there. For `last`
  // the value of the member stands.
  expect(textOf(host)).toBe('LIST:{"items":["B","c","by member","by host"],"last":4}');
  expect([difference(host, member), member.loads]).toEqual([[], [true]]);
  // Where nobody else was at work, the text is what its author has made of it.
  write(member, 'LIST: none');
  await pass(1000);
  expect(textOf(host)).toBe('LIST: none');
});
