import {open} from 'node:fs/promises';
import {basename} from 'node:path';
import type {ShellWindow} from '../../platform/desktop-runtime';
import type {SaveTarget} from '../files/save-stream';
import {translate} from '../l10n/translate';
import {askUser} from '../native-ui/prompts';
import type {OpenedFile} from './opened-files';

const NOTICEABLE_MS = 1000;

/** The window that has last written into each file. */
const lastWriters = new Map<string, ShellWindow['id']>();

/** A file that the window saves into. What others have written there since goes only when the user says so. */
export function saveTargetOf({path, seen}: OpenedFile, over: ShellWindow): SaveTarget {
  const {reads} = seen;
  const askAboutChange = async (letRead?: () => void): Promise<void> => {
    if (!(await seen.hasChanged(path))) return;
    letRead?.();
    const message = translate('changed-file.title', {file: basename(path)});
    const buttons = [translate('prompt.cancel'), translate('changed-file.overwrite')];
    const answer = await askUser({kind: 'warning', over, message, detail: translate('changed-file.detail'), buttons});
    if (answer !== 1) throw new DOMException('The file stays as it is', 'AbortError');
    await seen.giveUp(path);
  };
  return {
    path,
    wait(come) {
      const until = come.then(() => clearTimeout(timer));
      const timer = setTimeout(() => {
        // Who saves a large project twice in a row knows what takes so long.
        if (lastWriters.get(path) === over.id) return;
        const message = translate('busy-file.title', {file: basename(path)});
        const buttons = [translate('prompt.ok')];
        void askUser({kind: 'info', over, message, detail: translate('busy-file.detail'), buttons, until});
      }, NOTICEABLE_MS);
    },
    async begin() {
      lastWriters.set(path, over.id);
      await demandWritable(path);
      if (seen.isKnown) await askAboutChange();
      else await seen.giveUp(path);
    },
    // Making a large project's file takes its time.
    replace: askAboutChange,
    async end(digest) {
      // A page that was reloaded meanwhile shows what stood there before.
      if (seen.reads === reads) await seen.wrote(path, digest);
    }
  };
}

/** A new file takes the place of the old one, for which the system asks only whether the folder may be changed. */
async function demandWritable(path: string): Promise<void> {
  const file = await open(path, 'r+').catch(error => {
    if (error.code !== 'ENOENT') throw error;
  });
  await file?.close();
}
