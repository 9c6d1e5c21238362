/*
 * Gives the packager page its link to the main process: importing the project from an editor,
 * downloading with progress, and prompts. Import and download each open a port of their own and
 * wrap it in a promise that settles once.
 */
import type {GlobalPackagerImporter, PackagerPreload} from '../common/desktop-bridge';
import {publishPrompts} from './prompts';
import {call, publish} from './publish';
import {reportDrops} from './report-drops';

type Download = {share: number} | {data: Uint8Array<ArrayBuffer>} | {error: string};
type Imported = Awaited<ReturnType<GlobalPackagerImporter>> | {error: true};

const importFromEditor: GlobalPackagerImporter = () =>
  new Promise((resolve, reject) => {
    const port = shell.openPort('importFromEditor');
    const fail = (): void => reject(new Error('Failed to import'));
    port.onMessage((answer: Imported) => {
      if ('error' in answer) fail();
      else resolve({...answer, name: `${answer.name}.sb3`});
      // Comes after the promise has settled, so a reject from onEnd that may follow changes
      // nothing.
      port.end();
    });
    port.onEnd(fail);
  });

publish('GlobalPackagerImporter', importFromEditor);
publish('IsDesktop', true);
const download: PackagerPreload['download'] = (setting, onProgress, signal) =>
  new Promise((resolve, reject) => {
    const port = shell.openPort('download', setting);
    // Serves both an abort by the page and a port that ends before its data came.
    const end = (): void => {
      port.end();
      reject(new Error('The download was ended.'));
    };
    if (signal.aborted) return end();
    signal.addEventListener('abort', end);
    port.onMessage((answer: Download) => {
      // Progress leaves the port and the abort listener in place; data or an error finishes the
      // download.
      if ('share' in answer) return onProgress(answer.share);
      signal.removeEventListener('abort', end);
      if ('error' in answer) reject(new Error(answer.error));
      else resolve(answer.data.buffer);
      port.end();
    });
    port.onEnd(end);
  });

publish('PackagerPreload', {
  addresses: Object.freeze(addressOverrides),
  download,
  answerTo: call('answerTo')
} satisfies PackagerPreload);
publishPrompts();
reportDrops();

/**
 * Works only after publishPrompts above has defined the global.
 */
const {PromptsPreload} = globalThis as unknown as {PromptsPreload: {alert: typeof alert; confirm: typeof confirm}};
Object.assign(globalThis, {alert: PromptsPreload.alert, confirm: PromptsPreload.confirm});
