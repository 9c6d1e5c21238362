/*
 * Starts Firefox on a screen of its own with a throwaway profile and steers it through a local
 * socket. openFirefox() writes the preferences, starts the browser, waits for the file that names
 * its port, connects and opens a session; only then do the window's methods work. They all go
 * through the one function that talk() returns, which pairs each command with its answer.
 */
import {spawn} from 'node:child_process';
import {existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {connect} from 'node:net';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {openScreen} from './screen';

const PLACES = ['/usr/bin/firefox-esr', '/usr/bin/firefox'];

/** Undefined where there is none. */
export const findFirefox = (): string | undefined => PLACES.find(place => existsSync(place));

/** A window of the second browser that packaged projects must play in. It speaks Firefox's own remote protocol. */
export interface Firefox {
  open(url: string): Promise<void>;
  /** Runs the body of a function, which may answer a promise. */
  run<T>(script: string): Promise<T>;
  /** Presses the primary button there. */
  click(x: number, y: number): Promise<void>;
  press(...keys: string[]): Promise<void>;
  screenshot(): Promise<Buffer>;
  close(): Promise<void>;
}

/**
 * Port 0 lets the browser choose a free port, which readPort() then finds in the profile. Values
 * are written to user.js without quotes, which suits numbers and booleans but not plain strings.
 */
const PREFERENCES = {
  'marionette.port': 0,
  'browser.shell.checkDefaultBrowser': false,
  'browser.startup.page': 0,
  'datareporting.policy.dataSubmissionEnabled': false,
  'media.navigator.permission.disabled': true,
  'media.navigator.streams.fake': true,
  'network.captive-portal-service.enabled': false,
  'network.connectivity-service.enabled': false,
  'webgl.force-enabled': true
};

/**
 * Call this only where findFirefox() finds a browser.
 */
export async function openFirefox(): Promise<Firefox> {
  const screen = await openScreen('1000x800');
  const profile = mkdtempSync(join(tmpdir(), 'ovelt-firefox-'));
  const preferences = Object.entries(PREFERENCES).map(([name, value]) => `user_pref("${name}", ${value});`);
  writeFileSync(join(profile, 'user.js'), preferences.join('\n'));
  const browser = spawn(findFirefox()!, ['--marionette', '--no-remote', '--profile', profile], {
    env: {...process.env, DISPLAY: screen.name, MOZ_DISABLE_CONTENT_SANDBOX: '1'},
    stdio: 'ignore'
  });
  // Listened for from the start: if the browser has ended before close() is called, close() still
  // gets through.
  const ended = new Promise<void>(resolve => browser.once('exit', () => resolve()));
  const send = await talk(await readPort(join(profile, 'MarionetteActivePort')));
  await send('WebDriver:NewSession', {acceptInsecureCerts: true});

  const act = (actions: object[]): Promise<unknown> => send('WebDriver:PerformActions', {actions});
  return {
    open: async url => void (await send('WebDriver:Navigate', {url})),
    run: async script => ((await send('WebDriver:ExecuteScript', {script, args: []})) as {value: any}).value,
    async click(x, y) {
      // The button goes down wherever the pointer is, so it has to be moved first. The origin is
      // the top left corner of the page's visible area.
      const move = {type: 'pointerMove', duration: 0, x, y, origin: 'viewport'};
      const press = {type: 'pointerDown', button: 0};
      const wait = {type: 'pause', duration: 50};
      await act([{type: 'pointer', id: 'mouse', actions: [move, press, wait, {type: 'pointerUp', button: 0}]}]);
    },
    async press(...keys) {
      // Each key is up again before the next goes down, so "a", "b" are two strokes and never a
      // chord.
      const actions = keys.flatMap(value => [
        {type: 'keyDown', value},
        {type: 'pause', duration: 50},
        {type: 'keyUp', value}
      ]);
      await act([{type: 'key', id: 'keys', actions}]);
    },
    async screenshot() {
      const {value} = (await send('WebDriver:TakeScreenshot', {full: false})) as {value: string};
      return Buffer.from(value, 'base64');
    },
    async close() {
      browser.kill();
      // The browser uses both the screen and the profile until it has ended, so neither may go
      // earlier.
      await ended;
      screen.close();
      rmSync(profile, {recursive: true, force: true, maxRetries: 5});
    }
  };
}

async function readPort(file: string): Promise<number> {
  // 600 tries, 100 ms apart, make about a minute.
  for (let tries = 0; tries < 600; tries++) {
    // The file can be there before its content is, so an empty one counts as not ready.
    if (existsSync(file) && readFileSync(file, 'utf8')) return Number(readFileSync(file, 'utf8'));
    await new Promise(resolve => setTimeout(resolve, 100));
  }
  throw new Error('Firefox does not answer.');
}

/** Each message is its length, a colon and a JSON list. */
async function talk(port: number): Promise<(command: string, values: object) => Promise<unknown>> {
  const socket = connect(port, 'localhost');
  // Commands still without an answer, by id.
  const waiting = new Map<number, {resolve(value: unknown): void; reject(error: Error): void}>();
  let received = Buffer.alloc(0);
  let count = 0;
  const greeted = new Promise<void>(resolve => {
    socket.on('data', data => {
      received = Buffer.concat([received, data]);
      for (;;) {
        const colon = received.indexOf(0x3a);
        // Without a colon this is the length of nothing, 0, and the next line returns to wait for
        // more.
        const length = Number(received.subarray(0, Math.max(0, colon)));
        // A chunk may hold half a message or several. Of "5:[1,2]" with only "5:[1," received, 7
        // bytes are needed and 5 are there, so it waits.
        if (colon < 0 || received.length < colon + 1 + length) return;
        const message = JSON.parse(received.subarray(colon + 1, colon + 1 + length).toString());
        received = received.subarray(colon + 1 + length);
        // The greeting is an object, while answers are lists. No command is sent before it has
        // come.
        if (!Array.isArray(message)) {
          resolve();
          continue;
        }
        const [, id, error, result] = message;
        if (error) waiting.get(id)?.reject(new Error(`${error.error}: ${error.message}`));
        else waiting.get(id)?.resolve(result);
        waiting.delete(id);
      }
    });
  });
  await greeted;
  return (command, values) =>
    new Promise((resolve, reject) => {
      const id = ++count;
      waiting.set(id, {resolve, reject});
      const text = JSON.stringify([0, id, command, values]);
      // The length counts bytes and not characters, which differ as soon as the text leaves ASCII.
      socket.write(`${Buffer.byteLength(text)}:${text}`);
    });
}
