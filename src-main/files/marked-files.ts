import {createHash} from 'node:crypto';
import {access, realpath} from 'node:fs/promises';
import {ConcurrencyLimiter} from '../../common/concurrency-limiter';
import {ownValue} from '../../common/empty-record';
import {inTime} from '../../platform/desktop-runtime';
import {Settings} from '../settings';

/**
 * By the mark, which outlives the application, a page finds again what it keeps for a project file. It does not learn the
 * path from it.
 */
export async function markFile(path: string): Promise<string> {
  // One file can be named in several ways, by upper case too.
  const place = await inTime(
    realpath(path).catch(() => path),
    path
  );
  const mark = createHash('sha256').update(place).digest('hex');
  if (Settings.markedFiles[mark] !== place) {
    Settings.markedFiles = {...Settings.markedFiles, [mark]: place};
    await Settings.save();
  }
  return mark;
}

/** Each call to a drive that hangs holds one of Node's few file threads. */
const finder = new ConcurrencyLimiter(
  (path: string) =>
    access(path).then(
      () => true,
      () => false
    ),
  4
);

/** Whether a file still stands where it was when it got the mark. On a drive that does not answer, it does. */
export const isMarkedFileThere = (mark: unknown): Promise<boolean> =>
  inTime(finder.do(ownValue(Settings.markedFiles, String(mark)) ?? ''), true);
