import {basename} from 'node:path';
import type {ShellWindow} from '../../platform/desktop-runtime';
import type {SaveTarget} from '../files/save-stream';
import {translate} from '../l10n/translate';
import {askUser} from '../native-ui/prompts';
import type {OpenedFile} from './opened-files';

/** A file that the window saves into. What others have written there since goes only when the user says so. */
export function saveTargetOf({path, seen}: OpenedFile, over: ShellWindow): SaveTarget {
  return {
    path,
    async begin() {
      if (!(await seen.hasChanged(path))) return;
      const message = translate('changed-file.title', {file: basename(path)});
      const buttons = [translate('prompt.cancel'), translate('changed-file.overwrite')];
      const answer = await askUser({kind: 'warning', over, message, detail: translate('changed-file.detail'), buttons});
      if (answer !== 1) throw new DOMException('The file stays as it is', 'AbortError');
    },
    end: digest => seen.wrote(path, digest)
  };
}
