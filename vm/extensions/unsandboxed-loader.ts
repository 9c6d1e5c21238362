import {ConcurrencyLimiter} from '../../common/concurrency-limiter';
import {vmLog as log} from '../../common/logger';
import type {VM} from '../virtual-machine';
import {setupUnsandboxedExtensionAPI} from './extension-api';
import {problem} from './problems';
import {SettledList} from './settled-list';
import {shownAddress} from './shown-address';

type OnRegister = (extension: object) => void;

export interface ExtensionLoadError extends Error {
  url: string;
  type: 'registration-error' | 'script-load-error' | 'overall-timeout' | 'nothing-registered';
  /** The failed element's. */
  event?: Event | string;
}

const OVERALL_TIMEOUT = 30000;

/** Runs a script in the page, or this text of it. Resolves with the extensions that it registered. */
export function load(url: string, vm: VM, onRegister?: OnRegister, text?: string | null): Promise<object[]> {
  if (!text) preload(url);
  return queue.do(url, vm, onRegister, text);
}

/** One at a time: the page has one global API, which must belong to the script that runs. */
const queue = new ConcurrencyLimiter(loadNow, 1);

async function loadNow(
  url: string,
  vm: VM,
  onRegister: OnRegister | undefined,
  text: string | null | undefined
): Promise<object[]> {
  const address = text ? withOwnNames(text) : await readable(url);
  return new Promise((resolve, reject) => {
    const registered = new SettledList<object>();
    const shown = shownAddress(url);
    let settled = false;
    let thrown = '';
    // What a script throws reaches only the page.
    const note = ({filename, message}: ErrorEvent): void => {
      if (filename === address) thrown = `: ${message}`;
    };
    window.addEventListener('error', note);
    const finish = (end: () => void): void => {
      if (settled) return;
      settled = true;
      clearTimeout(timeout);
      window.removeEventListener('error', note);
      end();
    };
    const fail = (error: Error, type: ExtensionLoadError['type'], event?: Event | string): void =>
      finish(() => reject(Object.assign(error, {url: shown, type, ...(event && {event})})));

    const timeout = setTimeout(() => {
      log.error(`Overall timeout loading unsandboxed script ${shown}`);
      fail(problem('unfinished', {url: shown}), 'overall-timeout');
    }, OVERALL_TIMEOUT);

    void registered.complete.then(extensions => {
      if (extensions.length) finish(() => resolve(extensions));
      else fail(problem('notRegistered', {url: shown, reason: thrown}), 'nothing-registered');
    });

    setupUnsandboxedExtensionAPI(vm, extension => {
      registered.add(extension);
      try {
        onRegister?.(extension);
      } catch (error) {
        log.error('Error registering unsandboxed extension object:', error);
      }
    }).then(
      () => registered.settle(),
      error => finish(() => reject(Object.assign(error, {url: shown, type: 'registration-error'})))
    );

    const run = (crossOrigin: string | null): void => {
      const script = document.createElement('script');
      script.onerror = event => {
        if (crossOrigin !== null) return run(null);
        fail(problem('notFound', {url: shown}), 'script-load-error', event);
        log.error(`Error loading unsandboxed script ${shown}:`, event);
      };
      script.onload = () => {
        if (!registered.items.length)
          log.warn(`Unsandboxed extension script ${shown} loaded but did not register any extensions yet.`);
        registered.settle();
      };
      script.crossOrigin = crossOrigin;
      script.src = address;
      document.body.append(script);
    };
    // So the page learns what a script of another site throws. Not every site allows it.
    run('anonymous');
  });
}

/** Scripts mostly begin with "class Extension", which a page takes once: each that comes as text gets its own function. */
const withOwnNames = (text: string): string =>
  `data:text/javascript;charset=utf-8,${encodeURIComponent(`(function (Scratch) { ${text}\n})(Scratch);`)}`;

/** Where the page's policy does not let the text be read, the script is loaded as it is. */
async function readable(url: string): Promise<string> {
  if (!/^data:/i.test(url)) return url;
  try {
    return withOwnNames(await (await fetch(url)).text());
  } catch {
    return url;
  }
}

/** Fetches early what has to wait for its turn. */
function preload(url: string): void {
  if (typeof document === 'undefined' || !/^https?:/i.test(url) || !URL.canParse(url)) return;
  const link = document.createElement('link');
  Object.assign(link, {rel: 'preload', as: 'script', href: url, crossOrigin: 'anonymous'});
  link.onload = link.onerror = () => link.remove();
  document.head.append(link);
}
