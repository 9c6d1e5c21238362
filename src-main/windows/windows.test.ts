/*
 * Drives the window classes of the main process through a fake desktop and checks what reaches the
 * page, the user and the disk. A test opens a window through its real class, takes the FakeWindow
 * behind it from the desktop's list, and plays page and user with call(), press(), emit(), the
 * ports and the rules. Effects are read back from lists that the fake keeps, such as loads,
 * questions, pickers and outside; picked and answers are queues filled in advance. Windows and the
 * fake are renewed before each test, but files in userData, Settings and the language outlive it,
 * so tests use file names of their own or put values back.
 */
import {chmodSync, mkdirSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {join, resolve} from 'node:path';
import {beforeEach, describe, expect, test, vi} from 'vitest';
import {brotliCompressSync} from 'node:zlib';
import type {WindowOptions} from '../../platform/desktop-runtime';
import {install, userData} from '../testing/sandbox';
import {createPortPair, FakeWindow, useFakeDesktop} from '../testing/fake-desktop';
import {quit} from '../ending';
import {handlePageGone, shouldShowMessage} from '../native-ui/crash-dialogs';
import {getContextMenu} from '../native-ui/context-menu';
import {desktop as runtime} from '../desktop';
import {createAtomicWriteStream, type AtomicWriteStream} from '../files/atomic-write-stream';
import {Settings} from '../settings';
import {AbstractWindow} from './abstract-window';
import './accounts-login-window';
import './data-preview-window';
import {EditorWindow, popupOptions} from './editor-window';
import {OpenedFile, parseOpenedFile} from './opened-files';
import {PackagerWindow} from './packager-window';
import {relaxHeaders} from './relax-headers';
import {SecurityState} from './security-state';
import {SettingsWindow} from './settings-window';
import {saveTargetOf} from './save-target';
import {findUnsafePath} from './unsafe-paths';

/**
 * Installed while the module loads, before a test opens a window. Empty content is enough, since
 * the tests play the page themselves.
 */
const bridges = ['editor', 'packager', 'security-prompt', 'extension-documentation'];
for (const name of bridges) install(`src-bridges/${name}.js`, '');

/**
 * Replaced before each test, so helpers read it when they are called and must not keep a copy.
 */
let desktop: ReturnType<typeof useFakeDesktop>;
beforeEach(() => {
  // The list of windows belongs to AbstractWindow and not to the fake, so windows left by the last
  // test would spoil the counts of the next.
  for (const window of AbstractWindow.getAllWindows()) void window.window.destroy();
  desktop = useFakeDesktop();
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
/**
 * Has to be called before another window opens, because it takes the newest one. Closed windows
 * stay in this list, which is why some tests filter by closed.
 */
const last = (): FakeWindow => desktop.windows.at(-1)!;
/**
 * Gives both sides of one window: the object of the main process and the fake that page and user
 * act on.
 */
const openEditor = (file: OpenedFile | null = null, fullscreen = false) => {
  const editor = new EditorWindow(file, fullscreen);
  return {editor, window: last()};
};
const rules = (window: FakeWindow) => window.options.rules;

describe('every window', () => {
  test('stands in the middle of its area and never reaches out of it', () => {
    // Called without its class, so calculateWindowBounds() must do without this.
    const place = AbstractWindow.calculateWindowBounds;
    const preferred = {width: 1280, height: 800};
    // Half of what is left over goes before the window: (1920 - 1280) / 2 = 320 and (1040 - 800) /
    // 2 = 120.
    expect(place({x: 0, y: 0, width: 1920, height: 1040}, preferred)).toEqual({x: 320, y: 120, ...preferred});
    const small = {x: 100, y: 50, width: 1000, height: 600};
    // An area smaller than the preferred size in both directions is filled exactly, offset
    // included.
    expect(place(small, preferred)).toEqual(small);
    // One spare pixel gives 0.5, which is rounded up to 1, so positions stay whole numbers.
    expect(place({x: 0, y: 0, width: 1281, height: 801}, preferred)).toMatchObject({x: 1, y: 1});
  });

  test('is found by its kind until it closes', () => {
    SettingsWindow.show();
    // The second show() must find the first window again instead of opening another.
    SettingsWindow.show();
    expect(AbstractWindow.getWindowsByClass(SettingsWindow)).toHaveLength(1);
    const {editor} = openEditor();
    expect(AbstractWindow.getWindowsByClass(EditorWindow)).toEqual([editor]);
    // Not awaited on purpose of the check: the window has to leave the list at once, not some time
    // later.
    void editor.window.destroy();
    expect(AbstractWindow.getWindowsByClass(EditorWindow)).toEqual([]);
    expect(AbstractWindow.getAllWindows()).toHaveLength(1);
  });

  test('has its keys', () => {
    const {window} = openEditor();
    // press() tells who gets the key: 'taken' means the window alone, 'page' the page alone,
    // 'both' that the window acts and the page still sees it.
    expect(window.press('F11')).toBe('taken');
    expect(window.full).toBe(true);
    expect(window.press('Escape')).toBe('taken');
    expect(window.full).toBe(false);
    // Full screen has ended with the Escape before, so this one belongs to the page.
    expect(window.press('Escape')).toBe('page');
    expect(window.press('Enter', {alt: true})).toBe('both');
    expect(window.full).toBe(true);
    // From here the page has reported a full screen of its own. The window is still full, yet
    // Escape must go to the page.
    window.call('setIsFullScreen', true);
    expect(window.press('Escape')).toBe('page');
    // One modifier too many: with Alt added, the combination is no shortcut of the window and goes
    // to the page.
    expect(window.press('i', {ctrl: true, shift: true, alt: true})).toBe('page');
    expect(window.press('N', {ctrl: true, shift: true})).toBe('taken');
    expect(desktop.windows).toHaveLength(2);
  });

  test('closes by Escape when it is a popup, also in full screen that Escape may not leave', () => {
    SettingsWindow.show();
    const window = last();
    // With this setting off, Escape may not end full screen. A popup has to close all the same
    // instead of swallowing the key.
    Settings.exitFullscreenOnEscape = false;
    void window.setFull(true);
    window.press('Escape');
    expect(window.closed).toBe(true);
    // Settings are shared by all tests here, so the value goes back for those that follow.
    Settings.exitFullscreenOnEscape = true;
  });

  test('comes back where it was, but only on its own page', async () => {
    const {editor, window} = openEditor();
    const at = async (url: string) => {
      // Makes the address look like the last one loaded, as if the page had gone there, so that
      // reload() has to decide whether to keep it.
      window.loads.push({url, force: false});
      await editor.reload();
      return window.loads.at(-1)!.url;
    };
    // Query and fragment survive on the window's own page. Any other document, as in the next
    // case, falls back to the plain start address.
    expect(await at('zp-editor://./gui/gui.html?x=1#2')).toBe('zp-editor://./gui/gui.html?x=1#2');
    expect(await at('zp-editor://./other.html?x=1')).toBe('zp-editor://./gui/gui.html');
  });

  test('grants nothing and leads nowhere by itself', async () => {
    SettingsWindow.show();
    const {navigate, openPage, permission, granted} = rules(last());
    // Refusing to navigate does not mean nothing happens: the web address goes to the browser, as
    // the list in outside shows below.
    expect(navigate!('https://a.test/', true, true)).toBe(false);
    expect(navigate!('file:///etc/passwd', true, true)).toBe(false);
    expect(navigate!('zp-editor://./settings/settings.html?page=2', true, true)).toBe(true);
    // The page of another window is refused too, although it has the scheme of the application.
    expect(navigate!('zp-editor://./gui/gui.html', true, true)).toBe(false);
    expect(await openPage!('mailto:a@b.test', '')).toBe('deny');
    expect(await openPage!('javascript:alert(1)', '')).toBe('deny');
    // Exactly two of the refused addresses have left the application. The file and the script went
    // nowhere.
    expect(desktop.outside).toEqual(['https://a.test/', 'mailto:a@b.test']);
    expect(await permission!('notifications')).toBe(false);
    expect(granted).toEqual([]);
  });

  test('an embedded page opens the browser for a click, and by itself nothing', () => {
    const {navigate} = rules(openEditor().window);
    const before = desktop.outside.length;
    // The second argument is false for an embedded page, the third tells whether the user clicked.
    // Array entries are evaluated from left to right, so the length is read after navigate() has
    // run.
    expect([navigate!('https://a.test/', false, false), desktop.outside.length]).toEqual([false, before]);
    expect([navigate!('https://a.test/', false, true), desktop.outside.length]).toEqual([false, before + 1]);
  });

  test('a login stays inside and connected', async () => {
    const {window} = openEditor();
    // openPage() answers either 'deny' or the options of a window to open; the cast claims the
    // latter, and the next check would fail on the former.
    const options = (await rules(window).openPage!('https://accounts.ovelt.test/login', '')) as WindowOptions;
    expect(options).toMatchObject({content: {width: 520, height: 700}, title: 'Ovelt Accounts'});
    // The rules of the login refuse even its own site until childOpened() has handed them the
    // window, so the order of the next lines matters.
    expect(options.rules.navigate!('https://accounts.ovelt.test/next', true, true)).toBe(false);
    const child = new FakeWindow(9, options);
    rules(window).childOpened!(child as never);
    expect(options.rules.navigate!('https://accounts.ovelt.test/next', true, true)).toBe(true);
    // Being connected does not open the way to other sites.
    expect(options.rules.navigate!('https://elsewhere.test/', true, true)).toBe(false);
  });
});

describe('a page that dies', () => {
  test('reloads twice a minute, then the user is told', async () => {
    // Only the date is faked. setImmediate() below has to stay real, or the loop would never go
    // on.
    vi.useFakeTimers({toFake: ['Date']});
    const {editor, window} = openEditor(null);
    const outcomes: unknown[] = [];
    // Each crash counts for a minute, refused ones too. At 61 s those of 10 s and 20 s still
    // count, so it is refused; at 81 s only that of 61 s is left, and the page reloads again. Were
    // only reloads counted, 61 s would have succeeded.
    for (const second of [0, 10, 20, 61, 81]) {
      vi.setSystemTime(second * 1000);
      outcomes.push(await editor.handleRendererProcessGone());
      // Gives work that the reload has left pending one turn before the clock jumps.
      await new Promise(setImmediate);
    }
    vi.useRealTimers();
    expect(outcomes).toEqual(['reloaded', 'reloaded', false, false, 'reloaded']);
    // The first load is the opening of the window. The three after it match the three 'reloaded'
    // above, so a refused attempt loads nothing.
    expect(window.loads.slice(1)).toEqual(Array(3).fill({url: 'zp-editor://./gui/gui.html', force: true}));
  });

  test('its window says what happened', async () => {
    await handlePageGone(openEditor(new OpenedFile('file', '/maze.sb3')).editor, 'oom', 5);
    // Without a project the text must not promise that one was reopened.
    await handlePageGone(openEditor(null).editor, 'oom', 5);
    SettingsWindow.show();
    const settings = AbstractWindow.getWindowsByClass(SettingsWindow)[0];
    await handlePageGone(settings, 'oom', 5);
    // The same crash once more. Four calls lead to three messages, so this repetition stays
    // silent.
    await handlePageGone(settings, 'oom', 5);
    expect(desktop.questions.map(q => [q.kind, q.message, q.detail])).toEqual([
      ['warning', 'Editor reloaded', expect.stringMatching(/\(out of memory\).* project reopened/)],
      ['warning', 'Editor reloaded', expect.not.stringContaining('reopened')],
      ['error', 'Crashed', 'Process crashed: Renderer: out of memory (5)']
    ]);
  });

  test('what was not shown does not lengthen the pause', () => {
    // The pause of 60 s runs from the last message shown. If the hidden one at 59,999 moved it,
    // the one at 60,000 would come 1 ms later and be hidden as well.
    const shown = [0, 30_000, 59_999, 60_000].map(now => shouldShowMessage('GPU:crashed', now));
    expect(shown).toEqual([true, false, false, true]);
  });
});

test.each([
  [{selected: 'x', editable: false}, ['Copy']],
  [{selected: '', editable: true}, ['Cut (off)', 'Copy (off)', 'Paste']],
  [{selected: '', editable: false, link: 'blob:x'}, ['Open Link (off)', '-']],
  [{selected: 'x', editable: false, link: 'https://a.test'}, ['Open Link', '-', 'Copy']],
  [{selected: '', editable: false}, []]
])('context menu of %j', (at, labels) => {
  // Flattens the menu for comparison: a disabled entry gets '(off)', and the end of a group
  // becomes a '-' of its own. No entry is clicked, so null will do for the window.
  const shown = getContextMenu(null as never, at).flatMap(e => [
    e.label + (e.enabled ? '' : ' (off)'),
    ...(e.endsGroup ? ['-'] : [])
  ]);
  expect(shown).toEqual(labels);
});

describe('projects to open', () => {
  // The second argument, /work, is the folder that relative names start from. Project and sample
  // addresses are cut down to an id or a decoded name; a studio, or a sample with a query, stays a
  // plain address. The Windows path goes through resolve() because its result depends on the
  // platform that runs the test.
  test.each([
    ['https://scratch.test/projects/123/editor?x', 'scratch', '123'],
    ['http://scratch.test/projects/123', 'scratch', '123'],
    ['https://scratch.test/studios/123', 'url', 'https://scratch.test/studios/123'],
    ['https://extensions.ovelt.test/samples/Box%202D.sb3', 'sample', 'Box 2D.sb3'],
    ['https://extensions.ovelt.test/samples/a.sb3?x', 'url', 'https://extensions.ovelt.test/samples/a.sb3?x'],
    ['file:///home/a%20b/c.sb3', 'file', '/home/a b/c.sb3'],
    ['/home/x.sb3', 'file', '/home/x.sb3'],
    ['C:\\x.sb3', 'file', resolve('/work', 'C:\\x.sb3')],
    ['x.sb3', 'file', '/work/x.sb3']
  ])('%s', (text, type, path) => expect(parseOpenedFile(text, '/work')).toMatchObject({type, path}));

  test('samples stay in their folder', async () => {
    install('dist-ovelt-extensions/samples/a.sb3.br', brotliCompressSync('sample'));
    // This folder begins with the same letters as samples, so a check that merely compares the
    // start of the path would let it pass.
    install('dist-ovelt-extensions/samples-other/a.sb3.br', brotliCompressSync('other'));
    const read = (path: string) => new OpenedFile('sample', path, 'dist-ovelt-extensions').read();
    // Stored compressed under an additional .br, yet name and data come back as if neither were
    // there.
    expect(await read('a.sb3')).toEqual({name: 'a.sb3', data: Buffer.from('sample')});
    await expect(read('../samples-other/a.sb3')).rejects.toThrow('Unsafe join');
  });
});

describe('the editor window', () => {
  const project = join(userData, 'projects', 'maze.sb3');
  // Runs while the tests are collected, so the project exists before the first of them.
  mkdirSync(join(userData, 'projects'));
  writeFileSync(project, 'project');

  test('hands files to its page by id only, also after a reload', async () => {
    const {window} = openEditor(parseOpenedFile(project));
    const id = await window.call('getInitialFile');
    // The id is a fixed prefix with 36 characters in braces, so the page learns nothing about
    // where the file lies.
    expect(id).toMatch(/^desktop_file_id\{[0-9a-f-]{36}\}$/);
    expect(await window.call('getFile', id)).toEqual({name: 'maze.sb3', type: 'file', data: Buffer.from('project')});
    await expect(window.call('getFile', 'x')).rejects.toThrow('Invalid file ID');
    // A missing file fails only when it is read, and the message carries its bare name. The
    // pattern is anchored at both ends, so a path in the text would fail the test.
    const {window: mistyped} = openEditor(parseOpenedFile('/maze.sb4'));
    await expect(mistyped.call('getFile', await mistyped.call('getInitialFile'))).rejects.toThrow(
      /^maze\.sb4: ENOENT: no such file or directory$/
    );
    window.call('closedFile');
    expect(window.call('getInitialFile')).toBeNull();
    // Closing clears the active file but not its id: the page can make it active again.
    window.call('openedFile', id);
    expect(window.call('getInitialFile')).toBe(id);
  });

  test('a file keeps its mark, which tells no path', async () => {
    const path = join(userData, 'marked.sb3');
    writeFileSync(path, 'project');
    // Two windows on one file. Their marks must agree, so a mark depends on the file and not on
    // the window.
    const [first, second] = [path, path].map(name => openEditor(parseOpenedFile(name)).window);
    const mark = await first.call('markFile', first.call('getInitialFile'));
    expect(mark).toMatch(/^[0-9a-f]{64}$/);
    expect(await second.call('markFile', second.call('getInitialFile'))).toBe(mark);
    expect(await second.call('isMarkedFileThere', mark)).toBe(true);
    rmSync(path);
    // The mark itself is still known; what has changed is that its file is gone. An unknown mark
    // gives false as well, not an error.
    expect(await second.call('isMarkedFileThere', mark)).toBe(false);
    expect(await second.call('isMarkedFileThere', 'another')).toBe(false);
  });

  test('forgets the oldest ids, never the active one', async () => {
    const {editor, window} = openEditor(parseOpenedFile(project));
    const active = window.call('getInitialFile');
    const ids: string[] = [];
    for (let i = 0; i < 9; i++) {
      // Queues the answer for the next picker. Picking the same file again still yields a new id.
      desktop.picked.push(project);
      ids.push((await window.call('showOpenFilePicker')).id);
    }
    // Ten ids were given out and eight remain: the active one, although it is the oldest, and the
    // last seven of the nine picked.
    expect([...editor.openedFiles.keys()]).toEqual([active, ...ids.slice(2)]);
  });

  test('pickers remember the folder', async () => {
    const {window} = openEditor();
    // The first picker returns a file, the second is cancelled, which the page sees as null.
    desktop.picked.push(project, null);
    expect(await window.call('showSaveFilePicker', 'Maze.sb3')).toMatchObject({name: 'maze.sb3'});
    expect(await window.call('showOpenFilePicker')).toBeNull();
    // The folder of the file just saved becomes the start of the open dialog, although the
    // purposes differ.
    expect(desktop.pickers).toMatchObject([
      {purpose: 'save', name: 'Maze.sb3', filter: {label: 'Scratch 3 Project', endings: ['sb3']}},
      {
        purpose: 'open',
        folder: join(userData, 'projects'),
        filter: {label: 'Scratch Project', endings: ['sb3', 'sb2', 'sb', 'html', 'zip']}
      }
    ]);
  });

  test.each([
    ['url', 'https://a.test/x.sb3', 'Not a file'],
    ['file', '/home/game.html', 'Not a project file']
  ] as const)('saves only into files of projects, not into the %s %s', async (type, path, error) => {
    const {window} = openEditor(new OpenedFile(type, path));
    const id = window.call('getInitialFile');
    if (type === 'url') expect(() => window.call('openedFile', id)).toThrow(error);
    const [page, main] = createPortPair();
    // The promise hands its resolve function to onMessage at once, so the listener is in place
    // before the request goes out.
    const answer = new Promise(page.onMessage);
    // A refusal arrives as a message on the port, since a page cannot catch what is thrown in the
    // main process.
    window.ports.get('startWriteStream')!(main, id);
    expect(await answer).toEqual({error});
  });

  test('what another program writes while a save runs goes only when the user says so', async () => {
    const path = join(userData, 'shared.sb3');
    const {window} = openEditor();
    // For '' nothing is written beforehand, so the very first save finds no file. For 'seen' there
    // is one before the stream opens.
    for (const before of ['', 'seen']) {
      if (before) writeFileSync(path, before);
      for (const overwrites of [false, true]) {
        // A new OpenedFile in each round, so what an earlier round has seen cannot influence this
        // one.
        const target = saveTargetOf(new OpenedFile('file', path), window as never);
        const stream = await createAtomicWriteStream(path, target);
        await stream.write('ours');
        // Comes between opening the stream and finishing it, which is the moment that the save has
        // to notice. In the second round for '' the file already holds this text, and the question
        // is expected nonetheless.
        writeFileSync(path, 'theirs');
        // Questions pile up over the four rounds, so only those after this count belong to the
        // current one.
        const count = desktop.questions.length;
        // Answer 1 overwrites. Without a queued answer the save counts as cancelled.
        if (overwrites) desktop.answers.push(1);
        // Turns success into undefined and failure into the name of its error, so that both fit
        // one comparison.
        const failure = await stream.finish().catch((error: Error) => error.name);
        const kept = readFileSync(path, 'utf8');
        expect([failure, kept]).toEqual(overwrites ? [undefined, 'ours'] : ['AbortError', 'theirs']);
        expect(desktop.questions.slice(count)).toMatchObject([{message: expect.stringContaining('shared.sb3')}]);
      }
    }
  });

  test('a page that is reloaded while it saves gets what it has saved, or the next save asks', async () => {
    const path = join(userData, 'reloaded.sb3');
    writeFileSync(path, 'old');
    const file = new OpenedFile('file', path);
    const {window} = openEditor();
    const save = async (): Promise<AtomicWriteStream> => {
      const stream = await createAtomicWriteStream(path, saveTargetOf(file, window as never));
      await stream.write('new');
      return stream;
    };
    // Notes the old content as seen by the page, so the first save has no reason to ask.
    await file.read();
    // Deliberately not awaited: the read on the next line has to meet a save that is still
    // finishing, and must get the new content.
    const saved = (await save()).finish();
    expect(String((await file.read()).data)).toBe('new');
    await saved;

    const stream = await save();
    writeFileSync(path, 'theirs');
    // Nobody waits for the answer to a question that may be in another window.
    vi.spyOn(runtime(), 'ask').mockImplementationOnce(async () => {
      // The save waits for this answer. If read() waited for the save in turn, neither would ever
      // end, so it has to return what is on disk now.
      expect(String((await file.read()).data)).toBe('theirs');
      return 1;
    });
    await stream.finish();
    expect(readFileSync(path, 'utf8')).toBe('new');
    // The disk holds 'new' while the page has last read 'theirs'. The finished save must not count
    // as seen, or the next one would overwrite without asking.
    expect(await file.seen.hasChanged(path)).toBe(true);
  });

  test('a save that waits for that of another window says so', async () => {
    const path = join(userData, 'busy.sb3');
    const {window} = openEditor();
    const first = await createAtomicWriteStream(path);
    // Stays pending until the first save ends, so it is kept as a promise; awaiting it here would
    // block the test for good.
    const second = createAtomicWriteStream(path, saveTargetOf(new OpenedFile('file', path), window as never));
    // The notice must appear while the save waits, and it needs no answer: the second save goes on
    // once the first is done.
    await expect.poll(() => desktop.questions.at(-1)?.message).toBe('Another window is saving busy.sb3');
    await first.finish();
    await (await second).finish();
  });

  test('a second save of the same window waits without a word', async () => {
    // Set before the saves begin, so that a delay before a notice would run on the fake clock.
    vi.useFakeTimers();
    const file = new OpenedFile('file', join(userData, 'twice.sb3'));
    const {window} = openEditor();
    const first = await createAtomicWriteStream(file.path, saveTargetOf(file, window as never));
    const second = createAtomicWriteStream(file.path, saveTargetOf(file, window as never));
    // Passes five seconds without waiting, with the first save still open. Both targets come from
    // one window, so there is nobody to tell the user about.
    vi.advanceTimersByTime(5000);
    vi.useRealTimers();
    await first.finish();
    await (await second).finish();
    expect(desktop.questions).toEqual([]);
  });

  // Windows has neither getuid() nor seteuid(), and its files do not follow these mode bits.
  test.skipIf(process.platform === 'win32')(
    'a protected file stays, although its folder would take a new one',
    async () => {
      const folder = join(userData, 'protected');
      const path = join(folder, 'template.sb3');
      mkdirSync(folder);
      // Replacing a file by renaming needs rights on the folder only, so the read-only mode has to
      // be respected by the save itself.
      writeFileSync(path, 'old', {mode: 0o444});
      const {window} = openEditor();
      // Root may write everywhere.
      const isRoot = process.getuid!() === 0;
      if (isRoot) {
        // Lets the other user create files in here. Otherwise the folder would cause the error,
        // and the test would prove nothing about the file.
        chmodSync(folder, 0o777);
        process.seteuid!(65534);
      }
      try {
        const save = createAtomicWriteStream(path, saveTargetOf(new OpenedFile('file', path), window as never));
        // Chained, so it does not matter whether opening the stream or finishing it is refused.
        await expect(save.then(stream => stream.finish())).rejects.toThrow('EACCES');
      } finally {
        // Belongs in finally: a failed check would otherwise leave the later tests without their
        // rights.
        if (isRoot) process.seteuid!(0);
      }
      expect(readFileSync(path, 'utf8')).toBe('old');
    }
  );

  test('asks once before unsaved changes are lost', async () => {
    const {window} = openEditor();
    window.emit('leaveRefused', 'close');
    // A second attempt to close while the question is open must not add another.
    window.emit('leaveRefused', 'close');
    await expect.poll(() => desktop.questions).toHaveLength(1);
    expect(window.closed).toBe(false);
    // One answer for each of the two refusals below; answer 1 means to leave.
    desktop.answers.push(1, 1);
    window.emit('leaveRefused', 'load');
    // After consent the page is loaded by force, so that it is not refused again. The window
    // stays, because only a load was asked for.
    await expect.poll(() => window.loads.at(-1)!.force).toBe(true);
    expect(window.closed).toBe(false);
    window.emit('leaveRefused', 'close');
    await expect.poll(() => window.closed).toBe(true);
  });

  test('opens its own windows for others', () => {
    const [first, second] = [openEditor().window, openEditor().window];
    // No window has the focus yet, and the first one is told. Once the second has it, the request
    // goes there instead.
    EditorWindow.openInEditor('settings');
    second.isFocused = () => true;
    EditorWindow.openInEditor('addons');
    expect([first.told, second.told]).toEqual([[['openView', 'settings']], [['openView', 'addons']]]);
  });

  test('changes the language of the main process', () => {
    const {window} = openEditor();
    expect(window.call('setLocale', 'zh-cn').strings['unload.stay']).toBe('留下');
    // The language holds for the whole main process, and other tests compare English texts, so
    // this step also restores it.
    expect(window.call('setLocale', 'en').strings['unload.stay']).toBe('Stay');
  });

  test('opens what has a window of its own', async () => {
    const {window} = openEditor();
    // Returns whether the page was refused a window, and the first address of each window the
    // application opened instead. Usually the two go together: the page gets 'deny' and the
    // application opens its own.
    const open = async (url: string, features = '') => {
      const before = desktop.windows.length;
      const answer = await rules(window).openPage!(url, features);
      return [answer === 'deny', desktop.windows.slice(before).map(w => w.loads[0].url)];
    };
    const editor = 'zp-editor://./gui/gui.html';
    expect(await open('zp-editor://./settings')).toEqual([true, ['zp-editor://./settings/settings.html']]);
    const sample = 'zp-editor://./gui/editor?project_url=';
    expect(await open(`${sample}https://extensions.ovelt.test/samples/a.sb3`)).toEqual([true, [editor]]);
    expect(await open(`${sample}https://ov-extensions.ovelt.invalid/samples/a.sb3`)).toEqual([true, [editor]]);
    // The same address without its gui/ folder has to work too.
    expect(await open(`${sample.replace('gui/', '')}https://extensions.ovelt.test/samples/a.sb3`)).toEqual([
      true,
      [editor]
    ]);
    // An editor opened from a sample can load it again after a crash.
    expect(AbstractWindow.getWindowsByClass(EditorWindow).at(-1)!.reopensFile()).toBe(true);
    // Only addresses of samples are taken from a page. A name or path on the disk opens nothing,
    // so a page cannot choose local files this way.
    expect(await open(`${sample}secret.sb3`)).toEqual([true, []]);
    expect(await open(`${sample}/etc/passwd`)).toEqual([true, []]);
    expect(await open('https://extensions.ovelt.test/Lily/Clock')).toEqual([true, ['ov-extensions://./Lily/Clock']]);
    expect(await open('ov-extensions://./words')).toEqual([true, ['ov-extensions://./words']]);
    expect(await open('data:text/html,x')).toEqual([true, [expect.stringMatching(/^zp-preview:/)]]);
    // Here the page does get its window: the answer holds options, and the application opens none
    // itself.
    expect(await open('about:blank', 'vantelleAddonWindow,minWidth=x,resizable=0')).toEqual([false, []]);
    // A value that is no number falls back: minWidth=x gives 200, while minHeight=300 is taken as
    // it is.
    const popup = popupOptions('width=500,height=400,left=10,top=0,minWidth=x,minHeight=300,resizable=0');
    expect(popup).toMatchObject({
      content: {width: 500, height: 400},
      smallest: {width: 200, height: 300},
      resizable: false
    });
    // top=0 is a position and must not be mistaken for a missing one.
    expect(popup.place!(null as never)).toEqual({x: 10, y: 0});
    // Without width and height the key is absent altogether, not set to undefined.
    expect(popupOptions('resizable=1')).not.toHaveProperty('content');
    expect(desktop.outside).toEqual([]);
  });

  test('projects read other websites when the user allows it', () => {
    const allowed: [string, string] = ['Access-Control-Allow-Origin', 'https://a.test'];
    const type: [string, string] = ['Content-Type', 'text/html'];
    const policy = (ancestors: string): [string, string] => [
      'Content-Security-Policy',
      `default-src *; Frame-Ancestors ${ancestors}; img-src *`
    ];
    // Both runs lose X-Frame-Options and gain the editor among the frame ancestors, whatever the
    // case of the directive's name; the rest of the policy stays. Only a request by a project has
    // its allowed origin replaced by '*'.
    const relax = (byProject: boolean) =>
      relaxHeaders([allowed, ['X-Frame-Options', 'DENY'], policy('a.test'), type], byProject, 'zp-editor://.');
    const relaxed = policy('a.test https://zp-editor.ovelt.invalid');
    expect(relax(true)).toEqual([['access-control-allow-origin', '*'], relaxed, type]);
    expect(relax(false)).toEqual([allowed, relaxed, type]);
  });
});

test('the program does not end under a window that has opened meanwhile', async () => {
  const {editor} = openEditor();
  // Returns without ending the program, because an editor is open. Only the call after its
  // destruction sets the exit code.
  await quit();
  expect(desktop.exitCode).toBeUndefined();
  await editor.window.destroy();
  await quit();
  expect(desktop.exitCode).toBe(0);
});

test('projects ask for one permission after the other, and keep what they got', async () => {
  const {window, editor} = openEditor();
  // permission() may answer with a plain value or a promise; wrapping makes both look alike.
  const ask = (name: 'clipboard-read' | 'notifications') => Promise.resolve(rules(window).permission!(name));
  const prompts = () => desktop.windows.filter(w => w.loads[0].url.startsWith('zp-security-prompt:') && !w.closed);
  const answer = async (choice: 'allow' | 'deny') => {
    // Exactly one prompt may be visible. Polling also bridges the gap between one prompt closing
    // and the next opening.
    await expect.poll(() => prompts()).toHaveLength(1);
    prompts()[0].call(choice);
  };
  // All three are asked at once and must queue in this order. The third repeats the first, which
  // will have been denied by then.
  const [first, second, third] = [ask('clipboard-read'), ask('notifications'), ask('clipboard-read')];
  await answer('deny');
  expect(await first).toBe(false);
  await answer('allow');
  expect(await second).toBe(true);
  // A denial is not remembered: the same permission leads to a new prompt.
  await expect.poll(() => prompts()).toHaveLength(1);
  expect(prompts()[0].call('init')).toMatchObject({type: 'read-clipboard', APP_NAME: 'Ovelt Desktop', locale: 'en'});
  // Escape closes the prompt and counts as a denial.
  prompts()[0].press('Escape');
  expect(await third).toBe(false);
  // What was allowed is answered from memory, without a prompt.
  expect(await ask('notifications')).toBe(true);
  expect(prompts()).toEqual([]);

  const lock = await SecurityState.forWindow(editor).acquirePromptLock();
  lock.releaseLock();
  // A second release must fail loudly, as it could otherwise free the lock while somebody else
  // holds it.
  expect(() => lock.releaseLock()).toThrow('releaseLock() called twice');

  const waiting = [ask('clipboard-read'), ask('clipboard-read')];
  await expect.poll(() => prompts()).toHaveLength(1);
  // At this point one request has its prompt and the other still waits for the lock. Both must end
  // as denied, and the open prompt must go with its window.
  void window.destroy();
  expect(await Promise.all(waiting)).toEqual([false, false]);
  expect(AbstractWindow.getAllWindows()).toEqual([]);
});

test('the packager takes the project of its editor, as long as that is open', async () => {
  const {editor, window} = openEditor();
  const [answering, asked] = createPortPair();
  // Gives the main process one end of a pair when it opens a port to the editor's page; the test
  // answers from the other end.
  Object.assign(window.page, {openPort: () => asked});
  PackagerWindow.forEditor(editor);
  // Expects the packager to be the newest window. Each import has a port pair of its own, so the
  // two answers cannot mix.
  const importProject = () => {
    const [page, main] = createPortPair();
    last().ports.get('importFromEditor')!(main);
    return new Promise(page.onMessage);
  };
  const imported = importProject();
  void answering.send({name: 'Maze', data: 'bytes'});
  expect(await imported).toEqual({name: 'Maze', data: 'bytes'});
  void editor.window.destroy();
  // With the editor gone nobody could answer, so the packager must get an error instead of waiting
  // forever.
  expect(await importProject()).toEqual({error: true});
});

test('folders that updates empty are no place for projects', () => {
  const unsafe = [{path: '/app', app: 'App'}];
  expect(findUnsafePath('/app/x/game.sb3', unsafe)?.app).toBe('App');
  // Shares its first letters with /app but lies outside it, so whole folder names have to be
  // compared.
  expect(findUnsafePath('/apps/game.sb3', unsafe)).toBeUndefined();
  // Any string serves here: with no folders listed, nothing can be unsafe.
  expect(findUnsafePath(readFileSync.name, [])).toBeUndefined();
});
