import {createHash} from 'node:crypto';
import {existsSync} from 'node:fs';
import {realpath} from 'node:fs/promises';
import {ownValue} from '../../common/empty-record';
import {Settings} from '../settings';

/**
 * By the mark, which outlives the application, a page finds again what it keeps for a project file. It does not learn the
 * path from it.
 */
export async function markFile(path: string): Promise<string> {
  // One file can be named in several ways, by upper case too.
  const place = await realpath(path).catch(() => path);
  const mark = createHash('sha256').update(place).digest('hex');
  if (Settings.markedFiles[mark] !== place) {
    Settings.markedFiles = {...Settings.markedFiles, [mark]: place};
    await Settings.save();
  }
  return mark;
}

/** Whether a file still stands where it was when it got the mark. */
export const isMarkedFileThere = (mark: unknown): boolean =>
  existsSync(ownValue(Settings.markedFiles, String(mark)) ?? '');
