/*
 * Runs the migration page, which carries settings and records from the page's own origin to those
 * of the editor and the packager, deletes the old data and then reports to the main process. Work
 * goes through runStep, which shows a row for it and turns a thrown error into the shared failed
 * flag. migrate checks that flag before it deletes or finishes, so old data outlives a failed
 * move. The database list read in the first step serves both the transfers and the deletion.
 */
import {toWebUrl} from '../../platform/desktop-runtime/addresses';
import type {MigratePreload as Preload} from '../../common/desktop-bridge';
import {append, byId, createTexts, fillTexts} from '../shared/texts';
import {isForEditor, isForPackager} from './moved-keys';
import {listKeys, openIfPresent, readRecord} from './old-database';
import type {HelperAnswer, HelperRequest} from './exchange';

declare const MigratePreload: Preload;

const TIMED_OUT_MS = 12_000;
const PAUSE_MS = 250;
const icons = {
  busy: 'M21 12a9 9 0 1 1-6.2-8.6',
  done: 'M20 6 9 17l-5-5',
  failed: 'M18 6 6 18M6 6l12 12'
};

const {oldDataVersion, locale, strings, supportEmail} = MigratePreload.getInfo();
const translate = createTexts(strings);
document.documentElement.lang = locale;
document.title = translate('migrate.title');
fillTexts(translate);
for (const link of document.querySelectorAll<HTMLAnchorElement>('.support')) {
  link.textContent = supportEmail;
  link.href = `mailto:${supportEmail}`;
}
for (const button of document.querySelectorAll<HTMLButtonElement>('.continue')) {
  button.onclick = () => {
    button.disabled = true;
    void MigratePreload.continueAnyways();
  };
}

let failed = false;
/**
 * Counter element of the running step; null between steps, when setStepProgress has nowhere to
 * write and does nothing.
 */
let progress: HTMLElement | null = null;
let databases: IDBDatabaseInfo[] = [];

void migrate();

async function migrate(): Promise<void> {
  // Only reveals a notice; the steps go on regardless.
  const timer = setTimeout(() => {
    byId('timed-out').hidden = false;
  }, TIMED_OUT_MS);
  await runStep('migrate.preparing', async () => {
    databases = await indexedDB.databases();
  });
  // Data of version 0 or 1 is moved and then deleted, version 2 is only deleted, and from 3 on
  // just the finalizing step is left. A failed editor transfer doesn't keep the packager's from
  // running, but either failure rules out deletion.
  if (!failed && oldDataVersion < 2) {
    await runStep('migrate.transfer-editor', () =>
      transfer('zp-editor://./gui/migrate-helper.html', isForEditor, 'ZP_Backpack', 'backpack')
    );
    await runStep('migrate.transfer-packager', () =>
      transfer('zp-packager://./migrate-helper.html', isForPackager, 'p4-local-settings', 'blobs')
    );
  }
  if (!failed && oldDataVersion < 3) await runStep('migrate.delete-legacy', deleteLegacyData);
  if (!failed) await runStep('migrate.finalizing', () => MigratePreload.done());
  if (!failed) return;
  // After a failure the error panel takes the place of the timeout notice, whether or not that has
  // come up yet.
  clearTimeout(timer);
  byId('timed-out').hidden = true;
  byId('error').hidden = false;
}

async function runStep(name: string, work: () => Promise<unknown>): Promise<void> {
  const row = append(byId('steps'), 'li');
  const mark = (state: keyof typeof icons): void => {
    row.dataset.state = state;
    row.querySelector('path')!.setAttribute('d', icons[state]);
  };
  row.innerHTML = '<svg viewBox="0 0 24 24" aria-hidden="true"><path/></svg>';
  mark('busy');
  row.append(translate(name));
  progress = append(row, 'span');
  // Gives the browser a turn to paint the new row before the work starts.
  await pause();
  try {
    await work();
    mark('done');
  } catch (error) {
    console.error(error);
    failed = true;
    mark('failed');
    append(byId('steps'), 'li', String(error)).className = 'failure';
  }
  progress = null;
}

function setStepProgress(done: number, total: number): void {
  // With a total of 0 no counter appears, so an empty store doesn't read as 0/0.
  if (progress && total > 0) progress.textContent = ` (${done}/${total})`;
}

function pause(): Promise<void> {
  return new Promise(resolve => setTimeout(resolve, PAUSE_MS));
}

/** Moves keys and records through a helper page, which writes them into its own origin. */
async function transfer(
  helper: string,
  isMoved: (key: string) => boolean,
  databaseName: string,
  store: string
): Promise<void> {
  const database = await openIfPresent(databases, databaseName);
  const keys = database ? await listKeys(database, store) : [];
  const entries = Object.fromEntries(Object.entries(localStorage).filter(([key]) => isMoved(key)));
  setStepProgress(0, keys.length);
  let sent = 0;

  const url = toWebUrl(helper);
  const {origin} = new URL(url);
  const frame = document.createElement('iframe');
  // Naming the origin keeps the data from any other page the frame might show. Listed buffers are
  // moved, not copied, and are unusable here afterwards.
  const answer = (message: HelperAnswer, transferred: Transferable[] = []): void =>
    frame.contentWindow!.postMessage(message, origin, transferred);
  // The helper sets the pace: "ready" gets the settings and the key list, each "next" gets the one
  // record it names, and "done" or "error" settles the promise. At most the requested records are
  // in memory, not the whole store.
  await new Promise<void>((resolve, reject) => {
    const take = async (request: HelperRequest): Promise<void> => {
      if ('ready' in request) answer({localStorage: entries, keys});
      if ('next' in request) {
        const {record, buffers} = await readRecord(database!, store, request.next);
        answer({record}, buffers);
        setStepProgress(++sent, keys.length);
      }
      if ('done' in request) resolve();
      if ('error' in request) reject(request.error);
    };
    // Set before the frame loads, so its first message isn't missed. Being a property, it replaces
    // the handler of the previous transfer.
    window.onmessage = ({origin: sender, data}: MessageEvent<HelperRequest>) => {
      if (sender === origin) take(data).catch(reject);
    };
    frame.src = url;
    document.body.append(frame);
  });
  // An open connection would hold up the later deleteDatabase call for this database.
  database?.close();
}

async function deleteLegacyData(): Promise<void> {
  localStorage.clear();
  sessionStorage.clear();
  for (const [i, {name}] of databases.entries()) {
    await new Promise<void>((resolve, reject) => {
      const request = indexedDB.deleteDatabase(name!);
      request.onsuccess = () => resolve();
      request.onerror = () => reject(new Error(`Failed to delete IDB database ${name}: ${request.error}`));
    });
    setStepProgress(i + 1, databases.length);
    // Large databases keep the browser busy.
    await pause();
  }
}
