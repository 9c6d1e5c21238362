import {spawn, type ChildProcess} from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync
} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {chromium, type Browser, type Page} from 'playwright-core';
import type {Screen} from '../../testing/screen';

const dist = fileURLToPath(new URL('../../dist', import.meta.url));

export interface ApplicationOptions {
  /** The built program, or another script that starts it. */
  script?: string;
  /** Command line: project files and switches. */
  args?: string[];
  cwd?: string;
  /** Stands in for the editor's page. */
  editorPage?: string;
  /** Service addresses by name, see src-main/addresses.ts; those of the pages too. */
  addresses?: Record<string, string>;
  /** Contents of the settings file, of a profile that has been used before. A new one when absent. */
  settings?: object;
  /** Shows real windows there. */
  screen?: Screen;
  /** Of an earlier run, and kept. A new one when absent. */
  userData?: string;
  /** Its pages feel the connection to this process: it begins after so many milliseconds. */
  connectAfter?: number;
}

/** The built program, without a screen, with a user-data folder of its own. */
export interface Application {
  readonly folder: string;
  readonly userData: string;
  readonly process: ChildProcess;
  /** What it has written to its terminal. */
  readonly output: string;
  /** The first page whose address has this part, dialogs ("ovelt-dialog") included; waits for it. */
  page(part: string, except?: Page[]): Promise<Page>;
  pages(): Page[];
  /** For a page that has crashed: this end of its connection never comes back to life. */
  reconnect(): Promise<void>;
  /** Types the command once more; gives the exit code. */
  startAgain(args: string[], cwd: string): Promise<number | null>;
  exited: Promise<number | null>;
  stop(): Promise<void>;
}

export async function startApplication(options: ApplicationOptions = {}): Promise<Application> {
  const folder = mkdtempSync(join(tmpdir(), 'ovelt-app-'));
  const userData = options.userData ?? join(folder, 'user');
  mkdirSync(userData, {recursive: true});
  if (options.settings) {
    mkdirSync(join(userData, 'Cache'), {recursive: true});
    writeFileSync(join(userData, 'zp_config.json'), JSON.stringify({v2: options.settings}));
  }
  writeFileSync(join(folder, 'addresses.json'), JSON.stringify(options.addresses ?? {}));
  const {editorPage} = options;
  const environment = {
    ...process.env,
    ...(options.screen && {DISPLAY: options.screen.name}),
    OVELT_TEST: '1',
    OVELT_USER_DATA: userData,
    OVELT_ADDRESSES: join(folder, 'addresses.json'),
    OVELT_APPLICATION_FOLDER: editorPage === undefined ? dist : installWith(editorPage, join(folder, 'application'))
  };
  const script = options.script ?? join(dist, 'src-main/main.js');
  const run = (args: string[] = [], cwd = folder): ChildProcess =>
    spawn(process.execPath, [script, ...args], {cwd, env: environment, stdio: ['ignore', 'pipe', 'pipe']});
  const exitOf = (child: ChildProcess): Promise<number | null> => new Promise(resolve => child.once('exit', resolve));

  const portFile = join(userData, 'web', 'DevToolsActivePort');
  rmSync(portFile, {force: true});
  const child = run(options.args, options.cwd);
  const exited = exitOf(child);
  let output = '';
  for (const stream of [child.stdout!, child.stderr!])
    stream.on('data', text => {
      output += text;
    });

  const readPort = (): string => (existsSync(portFile) ? readFileSync(portFile, 'utf8').split('\n')[0] : '');
  await poll(readPort, () => {
    child.kill();
    return `The program did not start:\n${output}`;
  });
  const connect = async (): Promise<Browser> => {
    const connected = await chromium.connectOverCDP(`http://127.0.0.1:${readPort()}`);
    // Without a listener Playwright itself would let pages with unsaved changes go.
    for (const context of connected.contexts()) context.on('dialog', () => {});
    return connected;
  };
  await new Promise(resolve => setTimeout(resolve, options.connectAfter));
  let browser = await connect();
  const pages = (): Page[] => browser.contexts().flatMap(context => context.pages());

  return {
    folder,
    userData,
    process: child,
    exited,
    pages,
    get output() {
      return output;
    },
    async page(part, except = []) {
      const find = (): Page | undefined => pages().find(page => page.url().includes(part) && !except.includes(page));
      await poll(
        find,
        () =>
          `No page ${part} among ${pages()
            .map(page => page.url())
            .join(', ')}\n${output}`
      );
      await find()!.waitForLoadState();
      return find()!;
    },
    async reconnect() {
      await browser.close();
      browser = await connect();
    },
    async startAgain(args, cwd) {
      return exitOf(run(args, cwd));
    },
    async stop() {
      // With the browser the main process ends too.
      await browser
        .newBrowserCDPSession()
        .then(session => session.send('Browser.close'))
        .catch(() => child.kill());
      await exited;
      rmSync(folder, {recursive: true, force: true, maxRetries: 10, retryDelay: 100});
    }
  };
}

/** The built application with another editor. */
function installWith(editorPage: string, folder: string): string {
  mkdirSync(join(folder, 'editor/gui'), {recursive: true});
  writeFileSync(join(folder, 'editor/gui/gui.html'), editorPage);
  for (const name of readdirSync(dist)) if (name !== 'editor') symlinkSync(join(dist, name), join(folder, name));
  return folder;
}

async function poll(condition: () => unknown, describe: () => string, timeout = 30_000): Promise<void> {
  for (const end = Date.now() + timeout; !condition();) {
    if (Date.now() > end) throw new Error(describe());
    await new Promise(resolve => setTimeout(resolve, 20));
  }
}
