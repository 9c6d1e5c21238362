import {randomId} from '../../../common/random-id';
import {conflictLabels} from './conflict-labels';
import {mergeFile} from './merge-file';
import type {FileSystem} from './files/file-system';
import {TYPED} from './files/places';
import {giveUpText, readTypedText, type TypedText} from './files/waiting-text';
import {getFs, REPO_DIR, repoExists} from './history/repository';
import {toText} from './text-merge';
import {changeWorktree} from './unapplied';

const page = randomId();
/** Those files in which there can be no text of the page before this one. */
let recovered: FileSystem | null = null;

/** Should the window be killed, this text is not lost. */
export async function keepTypedText(files: TypedText): Promise<void> {
  await recoverTypedText();
  const {promises} = getFs();
  if (Object.keys(files).length) await promises.writeFile(TYPED, JSON.stringify({page, files}));
  else await promises.rm(TYPED, {force: true});
}

export const giveUpTypedText = (): void => giveUpText(page);

/**
 * What was being typed when the window was killed becomes text of the working tree. To be called before anything else is
 * written there.
 */
export async function recoverTypedText(): Promise<void> {
  const {promises} = getFs();
  if (recovered === promises) return;
  const typed = await readTypedText(promises);
  recovered = promises;
  await promises.atomically(async () => {
    await promises.rm(TYPED, {force: true});
    if (!typed || !(await repoExists())) return;
    await changeWorktree(async () => {
      for (const [path, {base, text}] of Object.entries(typed)) {
        const now = await promises.readFile(`${REPO_DIR}/${path}`).then(toText, () => base);
        await promises.apply(REPO_DIR, new Map([[path, mergeFile(path, text, base, now, conflictLabels()).text]]));
      }
    });
  });
}
