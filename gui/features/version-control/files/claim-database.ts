import {holdLock} from '../../../../common/hold-lock';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {DatabaseFileStore} from './file-store';
import {FileSystem} from './file-system';
import {FIRST_HEADS, REPO_DIR, SAVED_HEADS, TYPED} from './places';
import {hasOnly} from './heads';
import {askWhose, forgetProjects, hasOwner, mayBelong, rateAsOwn} from './whose-history';

const NAME = 'ovelt-git';
/** Tells the page after a reload which one it had. */
const KEY = 'vn:git-database';
/** In milliseconds: the page before the reload may still hold it. */
const LONGEST_WAIT = 3000;

/** A database that no other window can have until it is released. */
interface Held {
  name: string;
  release(): void;
}

let claimed: Held | null = null;
let last: Promise<unknown> = Promise.resolve();

function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const result = last.then(work);
  last = result.catch(() => {});
  return result;
}

/**
 * The database in which this window keeps its repository. Windows that are open at the same time have one each: two
 * projects would share one working tree. A full disk closes databases; the same one is then opened again.
 *
 * The user may be asked whose history it is; with `isSought`, also when he has said that it is not this project's: who
 * looks for his history would not find it after a slip.
 */
export const claimDatabase = ({mayAsk = true, isSought = true} = {}): Promise<string> =>
  inTurn(async () => {
    if (!claimed && !(await claimOwn())) claim((mayAsk ? await askForOwn(isSought) : null) ?? (await takeFree()));
    return claimed!.name;
  });

/** Whether this window has a database, or there is one for its project. Asks nothing. */
export const hasDatabase = (): Promise<boolean> => inTurn(async () => claimed !== null || claimOwn());

/** For a window whose database has nothing of the project that it now shows: the one that has takes its place. */
export const changeDatabase = (): Promise<boolean> => replaceDatabase(() => take(rateAsOwn));

/** What the present one holds waits there for its own project. */
export const leaveDatabase = (): Promise<boolean> => replaceDatabase(takeFree);

const replaceDatabase = (find: () => Promise<Held | null>): Promise<boolean> =>
  inTurn(async () => claimed !== null && claim(await find()));

const claimOwn = async (): Promise<boolean> => claim((await takeFormer()) ?? (await take(rateAsOwn)));

/** Whether there is one to be claimed. */
function claim(found: Held | null): boolean {
  if (!found) return false;
  claimed?.release();
  claimed = found;
  sessionStorage.setItem(KEY, found.name);
  return true;
}

async function takeFormer(): Promise<Held | null> {
  const name = sessionStorage.getItem(KEY);
  return name ? hold(name, {signal: AbortSignal.timeout(LONGEST_WAIT)}) : null;
}

/**
 * Of the databases that no window has, the one that is rated highest; none that is rated 0. One window looks at a time,
 * since what it looks at is taken meanwhile.
 */
function take(rate: (files: FileSystem, name: string) => Promise<number>): Promise<Held | null> {
  return navigator.locks.request('vn:git-databases', async () => {
    let best: {held: Held; rating: number} | null = null;
    for (const {name = ''} of await indexedDB.databases()) {
      const held = name.startsWith(NAME) ? await hold(name, {ifAvailable: true}) : null;
      if (!held) continue;
      const store = new DatabaseFileStore(async () => name);
      const rating = await rate(new FileSystem(store), name).catch(error => {
        guiLog.error(`The database ${name} cannot be read:`, error);
        return 0;
      });
      await store.close();
      if (rating <= (best?.rating ?? 0)) {
        held.release();
      } else {
        best?.held.release();
        best = {held, rating};
      }
    }
    return best && best.held;
  });
}

/** A history that nobody is known to have may be this project's. */
async function askForOwn(isSought: boolean): Promise<Held | null> {
  const looked = new Map<string, FileSystem>();
  const refused = new Set<string>();
  for (;;) {
    const held = await take(async (files, name) => {
      looked.set(name, files);
      if (refused.has(name) || (await isSpare(files)) || !(await mayBelong(files, isSought))) return 0;
      return (await files.stat(REPO_DIR)).mtimeMs;
    });
    if (!held || (await askWhose(looked.get(held.name)!))) return held;
    held.release();
    refused.add(held.name);
  }
}

async function takeFree(): Promise<Held> {
  const spare = await take(async files => Number(await isSpare(files)));
  if (spare) {
    const files = new FileSystem(new DatabaseFileStore(async () => spare.name));
    for (const path of [REPO_DIR, TYPED]) await files.rm(path, {recursive: true, force: true});
    await forgetProjects(files);
    return spare;
  }
  const names = new Set((await indexedDB.databases()).map(({name}) => name));
  for (let number = 1; ; number++) {
    const name = number === 1 ? NAME : `${NAME}-${number}`;
    const held = names.has(name) ? null : await hold(name, {ifAvailable: true});
    if (held) return held;
  }
}

/** It holds nothing, or only what a project file has, too, or what the editor has begun by itself for nobody. */
const isSpare = async (files: FileSystem): Promise<boolean> =>
  hasOnly(files, [SAVED_HEADS, ...((await hasOwner(files)) ? [] : [FIRST_HEADS])]);

/** Null when others have it. */
async function hold(name: string, options: LockOptions): Promise<Held | null> {
  try {
    const release = await holdLock(`vn:${name}`, options);
    return release && {name, release};
  } catch (error) {
    guiLog.warn(`The database ${name} is in use:`, error);
    return null;
  }
}
