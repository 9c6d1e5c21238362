/*
 * Reads file versions from the repository and compares them: which files a commit changed, and
 * which lines differ in one file, either within a commit or between the last commit and the
 * working tree. A side that does not exist is read as empty text, so a new file shows as all added
 * and a deleted one as all removed.
 */
import {getFs, git, here, readCommitted, readHead, REPO_DIR} from '../history/repository';
import {checkTree} from '../history/tree-limits';
import {toText} from '../text-merge';
import {diffTexts, type Diff} from './line-diff';

/** A file that a commit has changed. */
export interface CommitFile {
  path: string;
  type: 'added' | 'removed' | 'modified';
}

const parentOf = async (oid: string): Promise<string | null> =>
  (await git.readCommit({...here(), oid})).commit.parent[0] ?? null;

/** Compared with its first parent. The first commit of all lists nothing. */
export async function listCommitFiles(oid: string): Promise<CommitFile[]> {
  const parent = await parentOf(oid);
  if (!parent) return [];
  for (const each of [parent, oid]) await checkTree(each);
  const files: CommitFile[] = [];
  await git.walk({
    ...here(),
    trees: [git.TREE({ref: parent}), git.TREE({ref: oid})],
    async map(path, entries) {
      const [before, after] = await Promise.all(entries.map(entry => entry?.oid()));
      // Whole folders stay as they were.
      if (before === after) return null;
      const types = await Promise.all(entries.map(entry => entry?.type()));
      // Folders are walked but not listed. A path missing from one tree has no oid there: only
      // after means added, only before means removed.
      if (types.includes('blob')) files.push({path, type: before ? (after ? 'modified' : 'removed') : 'added'});
      return undefined;
    }
  });
  return files.toSorted((a, b) => (a.path < b.path ? -1 : 1));
}

const readText = async (oid: string | null, path: string): Promise<string> =>
  toText((oid && (await readCommitted(oid, path))) || new Uint8Array());

export async function diffInCommit(oid: string, path: string): Promise<Diff> {
  return diffTexts(await readText(await parentOf(oid), path), await readText(oid, path));
}

/** The working tree's file against the last commit's. */
export async function diffWithHead(path: string): Promise<Diff> {
  // Any failed read counts as an empty file, not just a missing one.
  const text = await getFs()
    .promises.readFile(`${REPO_DIR}/${path}`, 'utf8')
    .catch(() => '');
  return diffTexts(await readText(await readHead(), path), text);
}
