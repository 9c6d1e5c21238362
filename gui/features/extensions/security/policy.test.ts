/*
 * Tests which requests the policy answers by itself and which it puts to the user. The tests call
 * the methods of ask, the wrapped ones that installPolicy puts on the security manager. A call
 * that leads to a question stays pending, so a test holds its promise, deals with the prompt
 * through question or answer, and then waits for the result. LOAD_PROGRESS with the stage
 * "building" plays the opening of a project, PROJECT_LOADED its end. What the user has allowed
 * lives in the trust module and outlasts a test, so start emits the former.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {EventEmitter} from '../../../../common/event-emitter';
import {sha256Hex} from '../../../../common/sha256-hex';
import type {SecurityPolicy} from '../../../../vm/extensions/capabilities';
import {PATCHING} from '../../../../vm/extensions/code-of-blocks';
import type {LoadCause, VM} from '../../../../vm/virtual-machine';
import {projectServices} from '../../../opening-and-saving/project-services';
import {installPolicy, trustProject} from './policy';
import {PromptQueue} from './prompt-queue';
import {getExtensionSecurityInfo, markExtensionCustom, markExtensionTrusted} from './trust';

/**
 * Hoisted above the imports, so that these globals exist while the imported modules load.
 */
const stored = vi.hoisted(() => {
  const values = new Map<string, string>();
  const addresses = {
    zepharionGallery: 'https://gallery.test',
    quenbySite: 'https://site.test',
    trustedFetchOrigins: 'https://api.test .pages.test'
  };
  const page = {EditorPreload: {addresses}, addEventListener() {}, dispatchEvent() {}};
  Object.assign(globalThis, {
    window: page,
    location: {search: '', hash: ''},
    localStorage: {
      getItem: (key: string) => values.get(key) ?? null,
      setItem: (key: string, value: string) => void values.set(key, value)
    }
  });
  return values;
});

const REMOTE = 'https://strange.test/extension.js';
const GALLERY = 'https://gallery.test/clock.js';
let vm: VM & EventEmitter;
let prompts: PromptQueue;
let ask: SecurityPolicy;

function start(overrides?: Partial<SecurityPolicy>): void {
  // Equal numbers mark a load that opens a project of its own, not a further copy of one.
  const lastLoad = {number: 1, project: 1, cause: 'file'};
  vm = Object.assign(new EventEmitter(), {runtime: {}, extensionManager: {securityManager: {}}, lastLoad}) as any;
  prompts = new PromptQueue();
  installPolicy(vm, prompts, overrides);
  ask = vm.extensionManager.securityManager;
  // Forgets what an earlier test allowed, and leaves the policy in the state of a project being
  // opened, where the user's trust also covers extensions.
  vm.emit('LOAD_PROGRESS', {stage: 'building'});
}
beforeEach(() => {
  stored.clear();
  start();
});
afterEach(() => {
  // settle waits on a real timer and would hang with a faked one.
  vi.useRealTimers();
  delete projectServices.platform;
  location.search = '';
});

/**
 * A timer runs after the promise steps already queued, by when the next question is up.
 */
const settle = () => new Promise(resolve => setTimeout(resolve));
/** What the user is asked now; null when nothing. */
async function question(): Promise<string | null> {
  await settle();
  const request = prompts.prompt?.request;
  // Gives the type and the address with a space between, or just "Notify" for a request without an
  // address.
  return request ? [request.type, 'url' in request && request.url].filter(Boolean).join(' ') : null;
}
/** Lets the user answer, and gives back what was asked. */
async function answer(isAllowed: boolean): Promise<string | null> {
  const asked = await question();
  prompts.prompt?.answer(isAllowed);
  return asked;
}

describe('extensions of a project', () => {
  // Null means that it loads unasked. The second address resolves to /upload/x.js, outside the
  // folder it seems to be in, and %50 in the last one is a P, so its file is EvalPlus.js again.
  it.each([
    ['a gallery', GALLERY, null],
    ['a folder that only seems to be the gallery', 'https://site.test/extensions/../upload/x.js', 'LoadExtension'],
    ['a longer host', 'https://gallery.test.evil.test/x.js', 'LoadExtension'],
    ['the offline copy', 'https://ov-extensions.ovelt.invalid/clock.js', null],
    ['a website', REMOTE, 'LoadExtension'],
    ["a server on the user's computer", 'http://localhost:8000/x.js', 'LoadExtension'],
    ['blocks with scripts', PATCHING, 'LoadExtension'],
    ['scripts of a gallery', 'https://gallery.test/lab/evalplus.js', 'LoadExtension'],
    ['the same, disguised', 'https://gallery.test/Eval%50lus.js?x#y', 'LoadExtension']
  ])('from %s', async (_, url, expected) => {
    const isLoaded = ask.canLoadExtensionFromProject(url);
    expect(await answer(true)).toBe(expected && `${expected} ${url}`);
    expect(await isLoaded).toBe(true);
  });

  it('are asked about one by one, for as long as the user likes', async () => {
    vi.useFakeTimers();
    const answers = ['red', 'green', 'blue'].map(name => ask.canLoadExtensionFromProject(`https://${name}.test/x.js`));
    const asked: unknown[] = [];
    for (const isAllowed of [true, false, true]) {
      // Longer than the minute after which canNotify fails, which shows that this kind of question
      // has no such limit.
      await vi.advanceTimersByTimeAsync(100_000);
      const {request} = prompts.prompt!;
      asked.push('url' in request && new URL(request.url).host);
      prompts.prompt!.answer(isAllowed);
    }
    expect(asked).toEqual(['red.test', 'green.test', 'blue.test']);
    expect(await Promise.all(answers)).toEqual([true, false, true]);
    expect(prompts.prompt).toBeNull();
  });

  it('run without the sandbox when the user says so, until another project comes', async () => {
    const load = ask.canLoadExtensionFromProject(REMOTE);
    await settle();
    const {request} = prompts.prompt!;
    expect(request).toMatchObject({unsandboxed: false});
    if (request.type === 'LoadExtension') request.onChangeUnsandboxed!(true);
    await answer(true);
    expect([await load, await ask.getSandboxMode(REMOTE)]).toEqual([true, 'unsandboxed']);
    expect(getExtensionSecurityInfo(REMOTE)).toBe('trusted');
    vm.emit('LOAD_PROGRESS', {stage: 'building'});
    // The order matters: getSandboxMode records the mode it gives, so the info has to be read
    // first to be null.
    expect([getExtensionSecurityInfo(REMOTE), await ask.getSandboxMode(REMOTE)]).toEqual([null, 'iframe']);
    void ask.canLoadExtensionFromProject(REMOTE);
    await settle();
    // The choice is stored as a setting and offered again, though it no longer applies to the
    // address by itself.
    expect(prompts.prompt!.request).toMatchObject({unsandboxed: true});
  });

  it('are known to the platform', async () => {
    location.search = '?platform_project=7';
    const project = {id: '7', projectJsonUrl: 'https://p.test/7?k=1', trustedExtensions: [await sha256Hex(REMOTE)]};
    projectServices.platform = async () =>
      ({
        getCurrentProject: () => project,
        extensionSourceUrl: async (_: object, url: string) => `copy of ${url}`
      }) as any;
    expect([await ask.canLoadExtensionFromProject(REMOTE), await ask.getSandboxMode(REMOTE)]).toEqual([
      true,
      'unsandboxed'
    ]);
    expect([await ask.rewriteExtensionURL(REMOTE), await ask.rewriteExtensionURL(GALLERY)]).toEqual([
      `copy of ${REMOTE}`,
      GALLERY
    ]);
  });
});

it('a server on this computer is trusted where the user names it, not where a project does', async () => {
  const url = 'http://localhost:8000/x.js';
  expect([await ask.getSandboxMode(url), await ask.getSandboxMode(url, true)]).toEqual(['unsandboxed', 'iframe']);
  void ask.canFetch(url);
  expect(await answer(false)).toBe(`Fetch ${url}`);
});

it('trust in a project is none in an extension that comes after it was opened', async () => {
  trustProject(vm);
  expect(await ask.canLoadExtensionFromProject(REMOTE)).toBe(true);
  vm.emit('PROJECT_LOADED');
  // A gallery address loads by its source, so the project keeps the user's trust, as the next line
  // shows.
  expect(await ask.canLoadExtensionFromProject(GALLERY)).toBe(true);
  expect(await ask.canNotify()).toBe(true);
  const url = 'http://localhost:8000/x.js';
  const isLoaded = ask.canLoadExtensionFromProject(url);
  // Asking about the extension ends the trust in the project, whatever the answer, so canNotify
  // has to ask again below.
  expect(await answer(true)).toBe(`LoadExtension ${url}`);
  expect([await isLoaded, await ask.getSandboxMode(url)]).toEqual([true, 'iframe']);
  void ask.canNotify();
  expect(await question()).toBe('Notify');
});

it("a file of the project never takes the editor's place, nor a window beside it", async () => {
  for (const go of [ask.canRedirect, ask.canOpenWindow])
    expect([await go('blob:https://editor.test/1'), await question()]).toEqual([false, null]);
});

it('the user chooses the sandbox of an extension of their own, also in a trusted project', async () => {
  for (const isProjectTrusted of [false, true]) {
    if (isProjectTrusted) trustProject(vm);
    markExtensionCustom(GALLERY);
    expect(await ask.getSandboxMode(GALLERY)).toBe('iframe');
    markExtensionTrusted(GALLERY);
    expect(await ask.getSandboxMode(GALLERY)).toBe('unsandboxed');
  }
  markExtensionCustom(GALLERY);
  expect(await ask.getSandboxMode(GALLERY)).toBe('iframe');
});

describe('what a project reaches for', () => {
  // True and false are answers given unasked; null means that the user is asked and says yes. The
  // entry .pages.test covers hosts below it, not evilpages.test, and %63 is a c, so the folder is
  // refused in that spelling too.
  it.each([
    ['ftp://a.test/x', false],
    ['nonsense', false],
    ['https://api.test/x', true],
    ['wss://a.pages.test', true],
    ['https://evilpages.test', null],
    ['https://api.test/CDN-cgi/trace', false],
    ['https://api.test/%63dn-cgi/trace', false],
    ['https://gallery.test/list.json', true],
    ['https://a.test/x', null]
  ])('fetching %s: %s', async (url, expected) => {
    const result = ask.canFetch(url);
    expect(await answer(true)).toBe(expected === null ? `Fetch ${url}` : null);
    expect(await result).toBe(expected ?? true);
  });

  it('is asked once for a site, once for the microphone, and every time for a download', async () => {
    const requests = ['https://a.test/1', 'wss://a.test/2'].map(url => ask.canFetch(url));
    // Only a yes is kept: the first answer is no, so the same host is asked about again, and the
    // third request passes.
    expect([await answer(false), await answer(true), await question()]).toEqual([
      'Fetch https://a.test/1',
      'Fetch wss://a.test/2',
      null
    ]);
    expect(await Promise.all([...requests, ask.canFetch('https://a.test/3')])).toEqual([false, true, true]);
    // Both wait in the queue; when its turn comes, the second finds the host allowed by the first
    // answer.
    const both = ['https://b.test/1', 'https://b.test/2'].map(url => ask.canFetch(url));
    await answer(true);
    expect([await Promise.all(both), await question()]).toEqual([[true, true], null]);

    // Pairs of the answer and whether a question comes: a refusal is not kept, a permission is.
    for (const [isAllowed, asked] of [
      [false, true],
      [true, true],
      [true, false]
    ]) {
      const result = ask.canRecordAudio();
      expect(await answer(isAllowed)).toBe(asked ? 'RecordAudio' : null);
      expect(await result).toBe(isAllowed);
    }
    for (let i = 0; i < 2; i++) {
      void ask.canDownload('blob:x', 'Setup.EXE');
      expect(await answer(true)).toBe('Download blob:x');
    }
  });

  it('can be refused for good after three refusals, until another project comes', async () => {
    const ask10 = () => Array.from({length: 10}, (_, i) => ask.canFetch(`https://${i}.test/`));
    const results = ask10();
    for (let i = 0; i < 3; i++) {
      await settle();
      expect(prompts.prompt!.denyAll).toBeUndefined();
      await answer(false);
    }
    await settle();
    // Settles the seven requests left: with the three refused by hand that makes ten times false.
    prompts.prompt!.denyAll!();
    expect(await Promise.all(results)).toEqual(Array(10).fill(false));
    expect([await ask.canNotify(), await question()]).toEqual([false, null]);
    vm.emit('LOAD_PROGRESS', {stage: 'building'});
    void ask.canNotify();
    expect(await question()).toBe('Notify');
  });

  it('stays allowed in further copies of the project, but not what a new one adds or others have put into it', async () => {
    // The project number is that of the load which opened it. Only when it equals the new load
    // number does the policy forget what was allowed.
    const load = (cause: LoadCause, project: number): void => {
      Object.assign(vm.lastLoad, {number: vm.lastLoad.number + 1, cause, project});
      vm.emit('LOAD_PROGRESS', {stage: 'building'});
    };
    const requests = [ask.canRecordVideo(), ask.canFetch('https://a.test')];
    await answer(true);
    await answer(true);
    await Promise.all(requests);
    load('version control', 1);
    expect(await Promise.all([ask.canRecordVideo(), ask.canFetch('https://a.test')])).toEqual([true, true]);

    trustProject(vm);
    load('version control', 1);
    expect(await ask.canNotify()).toBe(true);
    void ask.canLoadExtensionFromProject(REMOTE);
    expect(await answer(false)).toBe(`LoadExtension ${REMOTE}`);

    // Needed again, since the question about the extension ended the trust.
    trustProject(vm);
    load('collaboration', 1);
    void ask.canNotify();
    expect(await answer(false)).toBe('Notify');
    // The number is 4 here, so 5 goes in as the project and load raises the number to 5 as well: a
    // new project.
    load('file', vm.lastLoad.number + 1);
    void ask.canRecordVideo();
    expect(await question()).toBe('RecordVideo');
  });

  it('has to stand in a queue of bearable length', async () => {
    const results = Array.from({length: 2000}, (_, i) => ask.canFetch(`https://${i}.test/`));
    // Turned away while the first question is still open, so the queue has a limit that this
    // request exceeds.
    expect(await results[1500]).toBe(false);
    expect(await answer(true)).toBe('Fetch https://0.test/');
    expect(await results[0]).toBe(true);
  });

  it('is refused when the project has gone', async () => {
    const requests = [ask.canFetch('https://a.test'), ask.canNotify()];
    await settle();
    vm.emit('LOAD_PROGRESS', {stage: 'building'});
    expect(await Promise.all(requests)).toEqual([false, false]);
    expect(await question()).toBeNull();
    void ask.canFetch('https://a.test');
    expect(await question()).toBe('Fetch https://a.test');
  });

  it('fails after a minute without an answer; the next question follows', async () => {
    vi.useFakeTimers();
    // The expectation is attached before the clock moves, or the rejection would come with no
    // handler.
    const late = expect(ask.canNotify()).rejects.toThrow('Modal timeout');
    void ask.canGeolocate();
    await vi.advanceTimersByTimeAsync(60_000);
    await late;
    // Its minute starts when it is shown, not when it was called, or it would have failed as well.
    expect(prompts.prompt!.request.type).toBe('Geolocate');
  });

  it('needs no question when the page or the user answers for everything', async () => {
    start({canGeolocate: async () => false, canNotify: () => true});
    expect([await ask.canGeolocate(), await ask.canNotify()]).toEqual([false, true]);
    // The user's trust comes before the page's answers, so the false for canGeolocate gives way.
    trustProject(vm);
    expect([await ask.canGeolocate(), await ask.canFetch('https://a.test')]).toEqual([true, true]);
    // Ends the trust only; the page's answers stay in force.
    vm.emit('LOAD_PROGRESS', {stage: 'building'});
    expect(await ask.canGeolocate()).toBe(false);
  });
});
