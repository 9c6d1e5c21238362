import {hashBlob} from 'isomorphic-git';
import type {FileSystem} from './file-system';
import {GIVEN_UP, REPO_DIR, TYPED, UNAPPLIED} from './places';

/** Text that is not part of its project yet. Nobody may take its database for another project. */

/** What the running project has in place of a file of the working tree. */
export interface ProjectSide {
  /** The blob of the project's own version; null when it has no such file. */
  project: string | null;
  /** The blob of the text that has become this version, which the project only writes in another way. */
  applied?: string;
}

/** The files of the working tree that the running project does not have as they are there: typed text, and merges. */
export type Unapplied = Map<string, ProjectSide>;

export const readUnappliedIn = async (files: FileSystem): Promise<Unapplied> =>
  new Map(Object.entries(JSON.parse(await files.readFile(UNAPPLIED, 'utf8').catch(() => '{}'))));

/** The content of a file is the text that the project was made from. */
export const isApplied = async (content: Uint8Array | null, {applied}: ProjectSide): Promise<boolean> =>
  content !== null && applied !== undefined && (await hashBlob({object: content})).oid === applied;

/** Some text of the working tree is not part of the running project. */
export async function hasUnappliedText(files: FileSystem): Promise<boolean> {
  for (const [path, side] of await readUnappliedIn(files)) {
    const content = await files.readFile(`${REPO_DIR}/${path}`).catch(() => null);
    if (!(await isApplied(content, side))) return true;
  }
  return false;
}

/** By path, text that nobody has saved yet, with what the file held before. */
export type TypedText = Record<string, {base: string; text: string}>;

const pagesGivenUp = (): string[] => localStorage.getItem(GIVEN_UP)?.split(' ') ?? [];

/** The user of this page leaves, and knows that his text is not saved. */
export const giveUpText = (page: string): void =>
  localStorage.setItem(GIVEN_UP, [page, ...pagesGivenUp()].slice(0, 100).join(' '));

/** What was being typed when its window was killed; null when there is none, or when the user has given it up. */
export async function readTypedText(files: FileSystem): Promise<TypedText | null> {
  const note: {page: string; files: TypedText} | null = JSON.parse(
    await files.readFile(TYPED, 'utf8').catch(error => {
      if (error.code === 'ENOENT') return 'null';
      throw error;
    })
  );
  return note && !pagesGivenUp().includes(note.page) ? note.files : null;
}

export const hasWaitingText = async (files: FileSystem): Promise<boolean> =>
  (await readTypedText(files)) !== null || hasUnappliedText(files);
