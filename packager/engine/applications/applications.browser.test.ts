/*
 * Makes applications in a real browser page, looks into the archives that come out, and runs those
 * of Electron for Linux as processes. The tests share one page and one temporary folder, and the
 * page has to be given its runtimes and assets before the first application is made. Archives
 * travel between Node.js and the page as base64. A started program reports what it does as lines
 * of JSON on its standard output and takes orders on its standard input, so a test gives an order
 * and then waits for the matching report.
 */
import {execFileSync, spawn, type ChildProcess} from 'node:child_process';
import {mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {createInterface} from 'node:readline';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import {writeZip, ZipArchive} from '../../../storage/zip-archive';
import {startBrowserBench, type BrowserBench} from '../../../testing/browser';
import type {PackagerTarget} from '../../options';
import {analyseScratch3} from '../../project/analyse-project';
import type {ApplicationRequest} from '../../testing/applications-page';
import {standInRuntimes} from '../../testing/stand-in-runtimes';

type Bench = typeof import('../../testing/applications-page');

const text = (value: string): Uint8Array => new TextEncoder().encode(value);
const base64 = (bytes: Uint8Array): string => Buffer.from(bytes).toString('base64');
/**
 * Holds the zips, the unpacked programs and their configuration. The random ending of the name
 * keeps runs at the same time apart.
 */
const folder = mkdtempSync(join(tmpdir(), 'ovelt-applications-'));
let bench: BrowserBench;
let page: Page;
let project: string;

beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('packager/testing/applications-page.ts');
  project = base64(await writeZip([{name: 'project.json', data: text('{"targets": []}'), compression: 'DEFLATE'}]));
  const runtimes = Array.from(await standInRuntimes(), ([setting, archive]) => [setting, base64(archive)]);
  const assets = {player: 'var Scaffolding = 1;', 'player-fonts': '{}'};
  await inPage('prepare', runtimes as Parameters<Bench['prepare']>[0], assets);
});

/**
 * Calls a function of the page's `bench` object by its name. Arguments and result cross into
 * another process, so they have to be plain serializable values, which is why archives are base64
 * strings here. Playwright passes a single argument on, hence the pair of name and values.
 */
function inPage<Name extends 'prepare' | 'makeApplication' | 'listDownloads'>(
  name: Name,
  ...values: Parameters<Bench[Name]>
): Promise<Awaited<ReturnType<Bench[Name]>>> {
  return page.evaluate(([operation, given]) => (window as unknown as {bench: any}).bench[operation](...given), [
    name,
    values as unknown[]
  ] as const);
}
afterAll(async () => {
  // Not set if the browser failed to start; the folder is still removed then.
  await bench?.close();
  rmSync(folder, {recursive: true, force: true});
});

interface Made {
  archive: ZipArchive;
  bytes: Uint8Array;
  progress: string[];
  read(name: string): Promise<string>;
}

/**
 * Makes an application in the page and opens the archive again in Node.js. `read` throws for a
 * name that the archive lacks, so a missing file fails the test that asks for it.
 */
async function make(target: PackagerTarget, more: Partial<ApplicationRequest> = {}): Promise<Made> {
  // `app` is merged by itself after `more`, which would otherwise replace it whole: a test that
  // gives only a version still gets the package name "my-game".
  const request = {target, project, ...more, app: {packageName: 'my-game', windowTitle: 'My Game', ...more.app}};
  const {archive, progress} = await inPage('makeApplication', request);
  const bytes = new Uint8Array(Buffer.from(archive, 'base64'));
  const opened = await ZipArchive.open(bytes);
  const read = async (name: string): Promise<string> => new TextDecoder().decode(await opened.get(name)!.read());
  return {archive: opened, bytes, progress, read};
}

const SITE = ['index.html', 'script.js', 'assets/project.json'];

describe('an application', () => {
  it.each<[PackagerTarget, program: string, site: string, more: string[]]>([
    ['electron-win32', 'my-game/my-game.exe', 'my-game/resources/app/site', ['my-game/ffmpeg.dll']],
    ['electron-win64', 'my-game/my-game.exe', 'my-game/resources/app/site', ['my-game/LICENSES.chromium.html']],
    ['electron-win-arm', 'my-game/my-game.exe', 'my-game/resources/app/site', []],
    ['electron-linux64', 'my-game/my-game', 'my-game/resources/app/site', ['my-game/start.sh']],
    ['electron-linux-arm32', 'my-game/my-game', 'my-game/resources/app/site', ['my-game/start.sh']],
    ['electron-linux-arm64', 'my-game/my-game', 'my-game/resources/app/site', ['my-game/start.sh']],
    [
      'electron-mac',
      'my-game (Intel).app/Contents/MacOS/Electron',
      'my-game (Apple silicon).app/Contents/Resources/app/site',
      ['my-game (Apple silicon).app/Contents/MacOS/Electron', 'my-game (Intel) - LICENSE']
    ],
    ['nwjs-win32', 'my-game/my-game.exe', 'my-game', ['my-game/package.json', 'my-game/nw.dll']],
    ['nwjs-win64', 'my-game/my-game.exe', 'my-game', ['my-game/package.json']],
    ['nwjs-linux-x64', 'my-game/my-game', 'my-game', ['my-game/package.json', 'my-game/start.sh']],
    [
      'nwjs-mac',
      'my-game.app/Contents/MacOS/nwjs',
      'my-game.app/Contents/Resources/app.nw',
      ['my-game.app/Contents/Resources/app.nw/package.json']
    ],
    [
      'webview-mac',
      'my-game.app/Contents/MacOS/WebView',
      'my-game.app/Contents/Resources',
      ['my-game.app/Contents/Resources/application_config.json']
    ]
  ])('%s has every file where its runtime looks for it', async (target, program, site, more) => {
    const {archive, progress} = await make(target);
    // Each runtime archive reports its halfway point once. Only electron-mac is made of two, one
    // for each kind of processor.
    expect(progress.filter(each => each.endsWith(' 0.5'))).toHaveLength(target === 'electron-mac' ? 2 : 1);
    const names = archive.entries.map(({name}) => name);
    // A zip can hold the same name twice, and which of the two an unpacking program keeps is then
    // open. The set is smaller than the list as soon as a name repeats.
    expect(new Set(names).size).toBe(names.length);
    const wanted = [program, ...more, ...SITE.map(name => `${site}/${name}`), 'How to run my-game.txt'];
    // Comparing the missing names with an empty list makes a failure say which files are absent.
    expect(wanted.filter(name => !names.includes(name))).toEqual([]);
    expect(names.filter(name => name.endsWith('default_app.asar'))).toEqual([]);
    // An ordinary file (0o100000) with the permissions 755. Without the execute bits, macOS and
    // Linux would refuse to start the unpacked program.
    expect((await archive.get(program)!.readPacked!()).mode).toBe(0o100755);
  });

  it('for macOS keeps the links of its frameworks, and tells its name and icon', async () => {
    const {archive, read} = await make('electron-mac', {
      app: {windowTitle: 'Cats & <Dogs>', version: '2.0.1'}
    });
    const link = 'my-game (Intel).app/Contents/Frameworks/Electron Framework.framework/Versions/Current';
    // The type 0o120000 marks a symbolic link. With the mode lost, the link would be unpacked as a
    // small file that contains a path, and the framework would not load.
    expect((await archive.get(link)!.readPacked!()).mode).toBe(0o120777);
    const info = await read('my-game (Intel).app/Contents/Info.plist');
    // The property list is XML, so the title's special characters have to arrive escaped.
    expect(info).toContain('<key>CFBundleDisplayName</key><string>Cats &amp; &lt;Dogs&gt;</string>');
    expect(info).toContain('<key>CFBundleShortVersionString</key><string>2.0.1</string>');
    expect(info).toContain('<key>CFBundleName</key><string>my-game</string>');
    expect(info).toContain('access to the camera');
    expect(await read('my-game (Intel).app/Contents/Resources/electron.icns')).toMatch(/^icns/);
  });

  it('has its icon in the form that its system reads', async () => {
    const {read} = await make('electron-linux64', {hasJpegIcon: true});
    // The icon was given as JPEG and has to come out converted. The dot stands for the first byte
    // of a PNG, 0x89, which is not valid UTF-8 and is decoded to one replacement character.
    expect(await read('my-game/resources/app/icon.png')).toMatch(/^.PNG/);
    const mac = await make('webview-mac', {hasJpegIcon: true});
    expect(await mac.read('my-game.app/Contents/Resources/AppIcon.icns')).toMatch(/^icns/);
  });

  // The first call makes sure that the runtime is there already, so an equal list afterwards shows
  // that the second call fetched nothing, although its options differ.
  it('is downloaded once, and leaves out translations where that is wanted', async () => {
    await make('electron-linux64');
    const before = await inPage('listDownloads');
    const {archive} = await make('electron-linux64', {more: {stripElectron: true}});
    expect(await inPage('listDownloads')).toEqual(before);
    expect(archive.get('my-game/locales/de.pak')).toBeUndefined();
    expect(archive.get('my-game/locales/en-US.pak')).toBeDefined();
    expect(archive.get('my-game/LICENSE')).toBeDefined();
  });

  it.each([
    ['../x', 'x'],
    ['游戏', 'packaged-project'],
    ['', 'packaged-project']
  ])('called %j stands in the folder %j', async (packageName, name) => {
    const {archive} = await make('electron-win64', {app: {packageName}});
    // The first part of every path, without repeats: exactly one folder and the text beside it. A
    // "../x" that got through would show up here as "..".
    expect(new Set(archive.entries.map(entry => entry.name.split('/')[0]))).toEqual(
      new Set([name, `How to run ${name}.txt`])
    );
  });
});

/** The unpacked program of Linux, with what it says. */
class Running {
  /**
   * Reports that no test has taken yet. What is left over counts too: an empty list proves that
   * the program did nothing beyond what was asked about.
   */
  readonly records: any[] = [];
  readonly #process: ChildProcess;

  constructor(program: string) {
    // Electron on Linux derives its folder for application data from this variable, so the
    // programs write into the test's folder and not into the user's own configuration.
    this.#process = spawn(program, {env: {...process.env, XDG_CONFIG_HOME: join(folder, 'config')}});
    // A key may end the program before the next one is written.
    this.#process.stdin!.on('error', () => {});
    createInterface(this.#process.stdout!).on('line', line => this.records.push(JSON.parse(line)));
    this.#process.stderr!.on('data', data => console.error(String(data)));
  }

  /**
   * Waits for a report with this member, takes the oldest one out and returns the member's value.
   * Reports of other kinds stay where they are, so calls need not follow the order in which the
   * program spoke, but a thing that happens twice has to be asked for twice. If nothing comes, the
   * poll runs out of time and fails the test.
   */
  async says(member: string): Promise<any> {
    await expect.poll(() => this.records.some(record => member in record)).toBe(true);
    const at = this.records.findIndex(record => member in record);
    return this.records.splice(at, 1)[0][member];
  }

  does(what: object): void {
    this.#process.stdin!.write(`${JSON.stringify(what)}\n`);
  }

  end(): void {
    this.#process.kill();
  }
}

it.each([
  ['electron-linux64', 'version'],
  ['nwjs-linux-x64', 'assets']
] as const)('for %s may be called as something of its runtime, or of its page: %s', async (target, packageName) => {
  const {archive, read} = await make(target, {app: {packageName}});
  expect(await read(`${packageName}/start.sh`)).toContain(`"./${packageName}-game"`);
  expect((await archive.get(`${packageName}/${packageName}-game`)!.readPacked!()).mode).toBe(0o100755);
});

it('NW.js finds a name in the form that it asks for, and is closed to the game', async () => {
  const {read} = await make('nwjs-win64', {app: {packageName: 'My Game'}});
  expect(JSON.parse(await read('My Game/package.json'))).toMatchObject({name: 'my-game', nodejs: false});
});

describe('the program for Linux', () => {
  // Unpacks with the system's `unzip`, as a player would, so the file modes in the archive are put
  // to the test as well. It goes in through `start.sh`, which covers the script too. Each call
  // needs a name of its own, or `unzip` would meet the files of an earlier program.
  async function start(name: string, more: Partial<ApplicationRequest>): Promise<Running> {
    const {bytes} = await make('electron-linux64', more);
    const target = join(folder, name);
    writeFileSync(`${target}.zip`, bytes);
    execFileSync('unzip', ['-q', `${target}.zip`, '-d', target]);
    return new Running(join(target, 'my-game/start.sh'));
  }

  it('shows the game in the window that was chosen', async () => {
    const program = await start('shows', {app: {windowMode: 'maximize', windowControls: 'frameless'}});
    expect(await program.says('data')).toBe(join(folder, 'config/my-game'));
    const options = await program.says('options');
    // The option has to be absent, not false: `openWindow` adds it only for the mode "fullscreen".
    expect(options).not.toHaveProperty('fullscreen');
    expect(options).toMatchObject({
      width: 480,
      height: 360,
      title: 'My Game',
      frame: false,
      webPreferences: {sandbox: true, contextIsolation: true, nodeIntegration: false}
    });
    expect([await program.says('maximized'), await program.says('focused')]).toEqual([true, true]);
    // Opening the reported address in a browser of the test's own shows that the page and the
    // files it fetches are really served.
    const url = await program.says('url');
    const shown = await bench.browser.newPage();
    await shown.goto(url);
    expect(await shown.title()).toBe('My Game');
    expect(await shown.evaluate(async () => (await fetch('./assets/project.json')).json())).toEqual({targets: []});
    // With %2F the URL parser sees no parent folder to resolve, so the path arrives whole.
    // `answer` decodes it, and the normalized result is the `application.json` beside `site`. That
    // does not start with the site's folder, hence 404.
    expect((await fetch(new URL('/..%2Fapplication.json', url))).status).toBe(404);
    await shown.close();

    program.does({open: 'https://example.org/'});
    expect([await program.says('outside'), await program.says('window')]).toEqual(['https://example.org/', 'deny']);
    // Only the refusal is awaited here. Had the address been opened outside as well, its report
    // would remain and fail the check for empty records below.
    program.does({open: 'file:///etc/passwd'});
    expect(await program.says('window')).toBe('deny');
    program.does({navigate: 'mailto:a@example.org'});
    expect([await program.says('outside'), await program.says('stayed')]).toEqual(['mailto:a@example.org', true]);
    expect(program.records).toEqual([]);
    program.end();
  });

  it('asks about what the game uses of the computer, and refuses the rest', async () => {
    // A block that reads the loudness makes the analysis find use of the microphone, but not of
    // the camera or anything else.
    const loud = {opcode: 'sensing_loudness'};
    const targets = [{isStage: true, blocks: {loud}}];
    const program = await start('devices', {analysis: analyseScratch3({targets})});
    // Returns two answers, that of the permission check and that of the permission request. For
    // the microphone they start as false and true: the check knows of no consent yet, while the
    // request shows the question and gets a yes. That yes is remembered, so the next pair is true
    // twice and no new question appears.
    const ask = async (permission: string, ...mediaTypes: string[]): Promise<boolean[]> => {
      program.does({permission, mediaTypes});
      return program.says('permitted');
    };
    expect(await ask('fullscreen')).toEqual([true, true]);
    expect(await ask('media', 'video')).toEqual([false, false]);
    expect(await ask('geolocation')).toEqual([false, false]);
    // The camera and the location were refused without a question, since the project does not use
    // them.
    expect(program.records.filter(record => 'warning' in record)).toEqual([]);
    expect(await ask('media', 'audio')).toEqual([false, true]);
    expect(await program.says('warning')).toBe('My Game wants to use your microphone.');
    expect(await ask('media', 'audio')).toEqual([true, true]);
    expect(program.records.filter(record => 'warning' in record)).toEqual([]);
    program.end();

    // An extension can run any script, so `usedDevices` sets `others`, and a permission that the
    // analysis knows nothing about leads to a question instead of a plain refusal.
    const extended = await start('extended', {more: {extensions: ['data:,'], bakeExtensions: false}});
    extended.does({permission: 'geolocation'});
    expect(await extended.says('warning')).toBe('My Game wants to know where you are.');
    extended.end();
  });

  it.each([
    ['unfullscreen-only', ['fullscreen']],
    ['exit-only', ['quit']],
    ['unfullscreen-or-exit', ['fullscreen', 'quit']],
    ['nothing', []]
  ] as const)('does for Escape what was chosen: %s', async (escapeBehavior, expected) => {
    const program = await start(escapeBehavior, {app: {escapeBehavior, windowMode: 'fullscreen'}});
    // The address is loaded at the end of `openWindow`, so by now the window listens for keys.
    await program.says('url');
    // One press for each expected effect: with "unfullscreen-or-exit" the first leaves full
    // screen, and the second finds the window out of it and quits.
    for (const member of expected) {
      program.does({key: 'Escape'});
      await program.says(member);
    }
    program.does({key: 'Escape'});
    // Nothing happening cannot be awaited, so a link with a scheme that is merely denied follows
    // the last Escape. Once its report is in, the key has been dealt with, and a missing effect is
    // no matter of being too early. A program that has quit may no longer answer, so it is not
    // waited for.
    program.does({open: 'x:'});
    if (!expected.includes('quit' as never)) await program.says('window');
    expect(program.records.filter(record => 'fullscreen' in record || 'quit' in record)).toEqual([]);
    program.end();
  });

  // The last column is the report that tells how it ended: "url" when the window opened in spite
  // of the failure, "quit" when the program gave up.
  it.each([
    ['ignore', undefined, 'url'],
    ['warning', 'warning', 'url'],
    ['error', 'error', 'quit']
  ] as const)('without Steam does as its maker says: %s', async (onError, message, end) => {
    const steamworks = {appId: '480', onError};
    const program = await start(`steam-${onError}`, {usesSteamworks: true, more: {steamworks}});
    if (message) expect(await program.says(message)).toMatch(/^Steam is not available/);
    await program.says(end);
    program.end();
  });
});
