import {randomId} from '../../common/random-id';
import {conflictLabels} from './conflict-labels';
import {mergeFile} from './merge-file';
import type {FileSystem} from './files/file-system';
import {GIVEN_UP, TYPED} from './files/places';
import {noteText} from './files/whose-history';
import {exists, getFs, REPO_DIR, repoExists} from './history/repository';
import {toText} from './text-merge';
import {changeTree} from './unapplied';

/** By path, text that nobody has saved yet, with what the file held before. */
export type TypedText = Record<string, {base: string; text: string}>;

const page = randomId();
/** Those files in which there can be no text of the page before this one. */
let recovered: FileSystem | null = null;

/** Should the window be killed, this text is not lost. */
export async function keepTypedText(files: TypedText): Promise<void> {
  await recoverTypedText();
  const {promises} = getFs();
  if (Object.keys(files).length) await noteText(promises);
  if (Object.keys(files).length) await promises.writeFile(TYPED, JSON.stringify({page, files}));
  else await promises.rm(TYPED, {force: true});
}

/** The user leaves, and knows that his text is not saved. */
export const giveUpTypedText = (): void => localStorage.setItem(GIVEN_UP, page);

/**
 * What was being typed when the window was killed becomes text of the working tree. To be called before anything else is
 * written there.
 */
export async function recoverTypedText(): Promise<void> {
  const {promises} = getFs();
  if (recovered === promises) return;
  const note = (await exists(TYPED)) ? await promises.readFile(TYPED, 'utf8') : null;
  recovered = promises;
  if (note === null) return;
  const former: {page: string; files: TypedText} = JSON.parse(note);
  await promises.atomically(async () => {
    await promises.rm(TYPED);
    if (former.page === localStorage.getItem(GIVEN_UP) || !(await repoExists())) return;
    await changeTree(async () => {
      for (const [path, {base, text}] of Object.entries(former.files)) {
        const now = await promises.readFile(`${REPO_DIR}/${path}`).then(toText, () => base);
        await promises.apply(REPO_DIR, new Map([[path, mergeFile(path, text, base, now, conflictLabels()).text]]));
      }
    });
  });
}
