import {guiLog} from '../../../ui/desktop/gui-log';

const NAME = 'ovelt-git';
/** Tells the page after a reload which one it had. */
const KEY = 'vn:git-database';
/** In milliseconds: the page before the reload may still hold it. */
const LONGEST_WAIT = 3000;

/**
 * The database in which this window keeps its repository. Windows that are open at the same time have one each: two
 * projects would share one working tree.
 */
export const claimDatabase = (): Promise<string> => (claimed ??= claim());
/** A full disk closes databases. The same one is opened again: others count as taken, this one among them. */
let claimed: Promise<string> | null = null;

async function claim(): Promise<string> {
  const former = sessionStorage.getItem(KEY);
  if (former && (await hold(former, {signal: AbortSignal.timeout(LONGEST_WAIT)}))) return former;
  for (let number = 1; ; number++) {
    const name = number === 1 ? NAME : `${NAME}-${number}`;
    if (!(await hold(name, {ifAvailable: true}))) continue;
    sessionStorage.setItem(KEY, name);
    return name;
  }
}

/** For as long as the page is there. */
function hold(name: string, options: LockOptions): Promise<boolean> {
  return new Promise(resolve => {
    navigator.locks
      .request(`vn:${name}`, options, lock => {
        resolve(lock !== null);
        return lock && new Promise(() => {});
      })
      .catch(error => {
        guiLog.warn(`The database ${name} is in use:`, error);
        resolve(false);
      });
  });
}
