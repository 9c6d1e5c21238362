import {spawn} from 'node:child_process';
import {setTimeout as wait} from 'node:timers/promises';
import {showPlainMessage} from '../platform/desktop-runtime';
import {desktop} from './desktop';
import {allFilesWritten} from './files/atomic-write-stream';
import {logError} from './files/diagnostics-log';
import {APP_NAME} from './product';
import {AbstractWindow} from './windows/abstract-window';

/** npm hands one Ctrl+C on several times; what comes later than this is a second one. */
const SAME_SIGNAL_MS = 1000;
/** A closed terminal, and a system that shuts down, do not wait long. Tests do, on busy machines. */
const MOST_TO_KEEP_MS = process.env.OVELT_TEST === '1' ? 20_000 : 2000;

/** The browser is closing: no window can open any more. */
let isOver = false;
let signalled = 0;

/** After the last file has been written: a save may outlive its window. */
export async function quit(): Promise<void> {
  await allFilesWritten();
  // A second start may have opened one meanwhile.
  if (AbstractWindow.getAllWindows().length) return;
  isOver = true;
  await desktop().quit();
}

/** The program ends with its browser and with its terminal. */
export function watchForTheEnd(): void {
  desktop().on('lost', async why => {
    if (!signalled) {
      logError(why);
      await showPlainMessage(APP_NAME, `${why} Start ${APP_NAME} again to go on.`);
    }
    await allFilesWritten();
    process.exit(signalled ? 0 : 1);
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void endNow());
}

/**
 * Nobody is asked. Unsaved work becomes restore points, and saves that their page has finished are still written, unless
 * the signal comes again.
 */
async function endNow(): Promise<void> {
  if (signalled) {
    if (Date.now() - signalled > SAME_SIGNAL_MS) process.exit(1);
    return;
  }
  signalled = Date.now();
  const windows = AbstractWindow.getAllWindows();
  await Promise.race([Promise.allSettled(windows.map(w => w.keepWork())), wait(MOST_TO_KEEP_MS)]);
  for (const {window} of windows) void window.destroy();
  if (!windows.length) void quit();
}

/** A start that comes while this process ends gets one of its own. False: it is not too late for this one. */
export function startAfterwards(argv: string[], cwd: string): boolean {
  if (isOver) process.once('exit', () => spawn(argv[0], argv.slice(1), {cwd, detached: true, stdio: 'ignore'}));
  return isOver;
}
