import {spawn} from 'node:child_process';
import {mkdirSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import type {Duplex} from 'node:stream';
import type {RuntimeOptions} from './api';
import {findBrowser} from './find-browser';
import {Protocol} from './protocol';

type Switch = readonly [name: string, value?: string];

/** What makes a browser into a window server: no parts, questions or services of its own. */
const OWN_SWITCHES: Switch[] = [
  ['no-first-run'],
  ['no-default-browser-check'],
  ['no-service-autorun'],
  ['hide-crash-restore-bubble'],
  ['disable-extensions'],
  ['disable-sync'],
  ['disable-default-apps'],
  ['disable-component-update'],
  ['disable-background-networking'],
  ['disable-domain-reliability'],
  ['no-pings'],
  // Which windows pages may open is our own affair.
  ['disable-popup-blocking'],
  // Else a page that waits for an answer would be reported as unresponsive.
  ['disable-hang-monitor'],
  ['disable-features', 'MediaRouter,GlobalMediaControls,AutofillServerCommunication'],
  ['autoplay-policy', 'no-user-gesture-required'],
  ['enable-precise-memory-info'],
  // The system's key ring would ask for a password before the first window.
  ['password-store', 'basic'],
  ['use-mock-keychain'],
  // Hides the bar that warns about switches.
  ['test-type'],
  ['class', 'ovelt-desktop']
];

/** Bars and bubbles that no switch turns off. */
const OWN_PREFERENCES = {
  translate: {enabled: false},
  credentials_enable_service: false,
  autofill: {profile_enabled: false, credit_card_enabled: false}
};

/** The browser only knows languages that its own interface speaks here, and pages ask it for the user's. */
function languagePreferences(): object {
  const {locale} = Intl.DateTimeFormat().resolvedOptions();
  const languages = [...new Set([locale, locale.split('-')[0]])].join();
  return {intl: {accept_languages: languages, selected_languages: languages}};
}

function writePreferences(profile: string): void {
  const path = join(profile, 'Default', 'Preferences');
  let present = {};
  try {
    present = JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    // The first start, or a broken file, which the browser would replace too.
  }
  mkdirSync(join(profile, 'Default'), {recursive: true});
  writeFileSync(path, JSON.stringify({...present, ...OWN_PREFERENCES, ...languagePreferences()}));
}

const LISTS = new Set(['disable-features', 'enable-features', 'disable-blink-features', 'enable-blink-features']);

/** The browser takes only one value of a switch: lists are joined, and of other switches the last one counts. */
export function commandLine(switches: readonly Switch[]): string[] {
  const values = new Map<string, string | undefined>();
  for (const [name, value] of switches) {
    const earlier = values.get(name);
    values.set(name, LISTS.has(name) && earlier && value ? `${earlier},${value}` : value);
  }
  return [...values].map(([name, value]) => (value === undefined ? `--${name}` : `--${name}=${value}`));
}

const switchIf = (on: boolean | undefined, ...one: Switch): Switch[] => (on ? [one] : []);

export interface BrowserProcess {
  program: string;
  protocol: Protocol;
  headless: boolean;
  /** Asks the running browser for an app window. Its page then arrives as a new target. */
  openApp(url: string): void;
  end(): Promise<void>;
}

/** Starts the browser without a window. Its profile is in use until it ends. */
export function startBrowser(o: RuntimeOptions): BrowserProcess {
  const program = o.browser ?? findBrowser();
  const profile = join(o.userData, 'web');
  const headless = o.headless ?? (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY);
  writePreferences(profile);
  rmSync(join(profile, 'DevToolsActivePort'), {force: true});
  // The sandbox does not work for root, and only for root.
  const isRoot = process.getuid?.() === 0;
  const shared: Switch[] = [['user-data-dir', profile], ...OWN_SWITCHES, ...switchIf(isRoot, 'no-sandbox')];
  const child = spawn(
    program,
    commandLine([
      ...shared,
      ['remote-debugging-pipe'],
      ['no-startup-window'],
      ...switchIf(headless, 'headless', 'new'),
      ...switchIf(o.testPort, 'remote-debugging-port', '0'),
      ...o.switches
    ]),
    {stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe']}
  );
  const ended = new Promise<void>(resolve => {
    child.on('exit', () => resolve());
    child.on('error', () => resolve());
  });
  const protocol = new Protocol(child.stdio[3] as Duplex, child.stdio[4] as Duplex);
  return {
    program,
    protocol,
    headless,
    async end() {
      // After a broken connection the browser would stay, and keep its profile.
      if (protocol.ended) child.kill();
      else protocol.tell('Browser.close');
      // It writes the pages' storage to the disk now.
      const timer = setTimeout(() => child.kill('SIGKILL'), 5000);
      await ended;
      clearTimeout(timer);
    },
    openApp(url) {
      const helper = spawn(program, commandLine([...shared, ['app', url]]), {stdio: 'ignore'});
      helper.on('error', () => {});
      // A browser that ends at this moment leaves the helper as a browser of its own, which nobody could reach.
      const timer = setTimeout(() => helper.kill(), 10_000);
      helper.on('exit', () => clearTimeout(timer));
    }
  };
}
