import type {FileSystem} from './files/file-system';
import {getFs, GIT_DIR, git, here, readBlob, REPO_DIR} from './repository';
import {isEqual} from './text-merge';

const FILE = `${GIT_DIR}/unapplied.json`;

/**
 * The files of the working tree that the running project does not have as they are there: typed text, and merges. For
 * each the blob that holds the project's own version, or null when it has no such file.
 */
export type Unapplied = Map<string, string | null>;

export async function readUnapplied(): Promise<Unapplied> {
  const text = await getFs()
    .promises.readFile(FILE, 'utf8')
    .catch(() => '{}');
  return new Map(Object.entries(JSON.parse(text)));
}

export async function keepUnapplied(files: Unapplied): Promise<void> {
  const {promises} = getFs();
  if (files.size) await promises.writeFile(FILE, JSON.stringify(Object.fromEntries(files)));
  else await promises.rm(FILE, {force: true});
}

/** A copy of the working tree in which every file is as the running project has it. */
export async function copyProjectSide(): Promise<FileSystem> {
  const sides = new Map<string, Uint8Array | null>();
  for (const [path, oid] of await readUnapplied()) sides.set(path, oid ? await readBlob(oid) : null);
  const copy = await getFs().promises.copy(REPO_DIR, '.git');
  await copy.apply(REPO_DIR, sides);
  return copy;
}

/** For work that changes files of the tree while the project stays as it is: it gets them when they are applied. */
export async function changeTree(work: () => Promise<void>): Promise<void> {
  const {promises} = getFs();
  await promises.atomically(async () => {
    const project = await copyProjectSide();
    await work();
    const unapplied: Unapplied = new Map();
    for (const [path, content] of await promises.changesIn(project, REPO_DIR, '.git')) {
      const text = await promises.readFile(`${REPO_DIR}/${path}`).catch(() => null);
      if (!content || !text || !isEqual(content, text)) {
        unapplied.set(path, content ? await git.writeBlob({...here(), blob: content}) : null);
      }
    }
    await keepUnapplied(unapplied);
  });
}
