import {extname} from 'node:path';
import type {ShellWindow} from '../../platform/desktop-runtime';
import {desktop} from '../desktop';
import {tranlateOrNull} from '../l10n/translate';
import {downloadsFolder} from '../platform-facts';

/** Where a page's download goes. File types are called by our names, which people know from the editor. */
export function chooseDownloadPath(suggested: string, over?: ShellWindow): Promise<string | null> {
  const ending = extname(suggested).slice(1).toLowerCase();
  const label = tranlateOrNull(`files.${ending}`);
  return desktop().pickFile({
    over,
    purpose: 'save',
    title: suggested,
    folder: downloadsFolder(),
    name: suggested,
    ...(label && {filter: {label, endings: [ending]}})
  });
}
