import {spawn} from 'node:child_process';
import {mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync} from 'node:fs';
import {connect} from 'node:net';
import {join} from 'node:path';
import type {Duplex} from 'node:stream';
import {setTimeout as wait} from 'node:timers/promises';
import {OWN_PAGES} from './addresses';
import type {RuntimeOptions} from './api';
import {paintEmptyWindows, placeInMiddle} from './empty-window';
import {profileFolder, sharedFolders, type SharedFolders} from './profile-folder';
import {Protocol} from './protocol';
import {hasDisplay} from './system';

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
  // What pages store would reach the disk once a minute, and a crash would take it back.
  ['enable-aggressive-domstorage-flushing'],
  // On Linux pages speak only with this.
  ['enable-speech-dispatcher'],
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
  download_bubble: {partial_view_enabled: false},
  autofill: {profile_enabled: false, credit_card_enabled: false}
};

/** The browser only knows languages that its own interface speaks here, and pages ask it for the user's. */
function languagePreferences(): object {
  // The quickest of those that know it.
  const {locale} = new Intl.PluralRules().resolvedOptions();
  const languages = [...new Set([locale, locale.split('-')[0]])].join();
  return {intl: {accept_languages: languages, selected_languages: languages}};
}

function writePreferences(profile: string, {firstWindow}: RuntimeOptions): void {
  const path = join(profile, 'Default', 'Preferences');
  let present: any = {};
  try {
    present = JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    // The first start, or a broken file, which the browser would replace too.
  }
  mkdirSync(join(profile, 'Default'), {recursive: true});
  const own: any = {...OWN_PREFERENCES, ...languagePreferences()};
  // The browser's own zoom, which nobody can reach here. Earlier versions let the wheel change it.
  own.partition = {...present.partition, per_host_zoom_levels: {}};
  // Extensions may speak to whatever they like: a robot or a school's server often has no encryption.
  const settings = present.profile?.content_settings;
  const exceptions = {...settings?.exceptions, mixed_script: {[`${OWN_PAGES},*`]: {setting: 1}}};
  own.profile = {...present.profile, content_settings: {...settings, exceptions}};
  if (firstWindow) {
    const places = placeInMiddle(present.browser?.app_window_placement, firstWindow.content);
    own.browser = {...present.browser, app_window_placement: places};
  }
  // 1 stands for GTK's colours.
  if (firstWindow?.color) own.extensions = {...present.extensions, theme: {system_theme: 1}};
  writeFileSync(path, JSON.stringify({...present, ...own}));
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

/** The browser makes this link as soon as it has its profile. One that an earlier run has left leads elsewhere. */
function readSocketLink(profile: string): string {
  try {
    return readlinkSync(join(profile, 'SingletonSocket'));
  } catch {
    return '';
  }
}

/**
 * Gives the running browser a command line as a further process of it would, which takes far longer to start than the
 * browser to open a window. False where that way does not exist: on Windows, and in browsers that might change it.
 */
function tellRunning(profile: string, program: string, switches: string[]): Promise<boolean> {
  const path = readSocketLink(profile);
  if (!path) return Promise.resolve(false);
  return new Promise(resolve => {
    const socket = connect(path);
    socket.on('data', answer => resolve(answer.toString() === 'ACK'));
    socket.on('error', () => resolve(false));
    socket.on('close', () => resolve(false));
    socket.end(['START', process.cwd(), program, ...switches].join('\0'));
  });
}

/** What has closed its connection may take so long to end. */
const OWN_END_MS = 1000;

const switchIf = (on: boolean | undefined, ...one: Switch): Switch[] => (on ? [one] : []);

export interface BrowserProcess {
  program: string;
  profile: string;
  folders: SharedFolders;
  protocol: Protocol;
  headless: boolean;
  /** Whether further processes find it already, which is some time before it answers. Never known on Windows. */
  isFound(): boolean;
  /** Asks the running browser for an app window. Its page then arrives as a new target. */
  openApp(url: string): Promise<void>;
  end(): Promise<void>;
  /** Ends what has not answered, and says why it did not start. */
  giveUp(): Promise<string>;
}

/** Starts the browser. Its profile is in use until it ends. */
export function startBrowser(o: RuntimeOptions & {browser: string}): BrowserProcess {
  const program = o.browser;
  const profile = profileFolder(o.userData, program);
  const headless = o.headless ?? !hasDisplay();
  writePreferences(profile, o);
  const oldLink = readSocketLink(profile);
  rmSync(join(profile, 'DevToolsActivePort'), {force: true});
  // The sandbox does not work for root, and only for root.
  const isRoot = process.getuid?.() === 0;
  const shared: Switch[] = [['user-data-dir', profile], ...OWN_SWITCHES, ...switchIf(isRoot, 'no-sandbox')];
  const color = process.platform === 'linux' && o.firstWindow?.color;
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
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // In the terminal's group it would get Ctrl+C too, and end before unsaved work is in a safe place.
      detached: process.platform !== 'win32',
      env: {...process.env, ...(color && paintEmptyWindows(join(profile, 'colors'), color))}
    }
  );
  const ended = new Promise<void>(resolve => {
    child.on('exit', () => resolve());
    child.on('error', () => resolve());
  });
  const protocol = new Protocol(child.stdio[3] as Duplex, child.stdio[4] as Duplex);
  const end = async (): Promise<void> => {
    // After a broken connection the browser would stay, and keep its profile.
    if (protocol.ended) child.kill();
    else protocol.tell('Browser.close');
    // It writes the pages' storage to the disk now.
    const timer = setTimeout(() => child.kill('SIGKILL'), 5000);
    await ended;
    clearTimeout(timer);
  };
  return {
    program,
    profile,
    folders: sharedFolders(profile, program),
    protocol,
    headless,
    isFound: () => !['', oldLink].includes(readSocketLink(profile)),
    end,
    async giveUp() {
      const hasEndedItself = await Promise.race([ended.then(() => true), wait(OWN_END_MS, false)]);
      await end();
      if (!hasEndedItself) return `${program} did not start. A company policy may forbid its remote control.`;
      const display = process.env.WAYLAND_DISPLAY || process.env.DISPLAY;
      const question = process.platform === 'linux' && !headless ? ` Can it reach the display "${display}"?` : '';
      return `${program} ended as soon as it was started.${question}`;
    },
    async openApp(url) {
      const switches = commandLine([...shared, ['app', url]]);
      if ((await tellRunning(profile, program, switches)) || protocol.ended) return;
      const helper = spawn(program, switches, {stdio: 'ignore'});
      // When the browser ends at this moment the helper would stay as a browser of its own, which nobody could reach.
      const stop = (): void => void helper.kill();
      const timer = setTimeout(stop, 30_000);
      protocol.on('end', stop);
      process.once('exit', stop);
      helper.on('error', () => {});
      helper.on('exit', () => {
        clearTimeout(timer);
        process.off('exit', stop);
      });
    }
  };
}
