// For the browser tests of this folder, which load it into their page.
export {b, createSmallProject} from '../engine/small-project';
export {VM} from '../virtual-machine';

/**
 * Percent-encoding keeps characters such as `#` from cutting the script off inside the address.
 */
export const script = (text: string): string => `data:text/javascript,${encodeURIComponent(text)}`;

/**
 * Polls with pauses of 10 ms, so it gives up after about five seconds. `check` must answer
 * synchronously: a promise counts as true at once.
 */
export async function until(check: () => unknown): Promise<void> {
  for (let i = 0; i < 500; i++) {
    if (check()) return;
    await new Promise(resolve => setTimeout(resolve, 10));
  }
  throw new Error('It did not come to pass');
}

/**
 * Turns the outcome round so that a test can compare text: the result never rejects, and success
 * gives "nothing failed".
 */
export const failure = (work: Promise<unknown>): Promise<string> =>
  work.then(
    () => 'nothing failed',
    error => String(error?.message ?? error)
  );

export {StageRenderer} from '../../platform/renderer';
export {instruments, playNote} from './builtin/music-instruments';
