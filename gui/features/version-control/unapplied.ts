import type {FileSystem} from './files/file-system';
import {hasOnly} from './files/heads';
import {FIRST_HEADS, UNAPPLIED} from './files/places';
import {hasUnappliedText, readUnappliedIn, type Unapplied} from './files/waiting-text';
import {isOwner, isTreeOfOther} from './files/whose-history';
import {
  deleteRepo,
  getFs,
  git,
  here,
  leaveRepository,
  readBlob,
  readPresent,
  REPO_DIR,
  repoExists
} from './history/repository';
import {isEqual} from './text-merge';

export const readUnapplied = (): Promise<Unapplied> => readUnappliedIn(getFs().promises);

export async function keepUnapplied(files: Unapplied): Promise<void> {
  const {promises} = getFs();
  const note = JSON.stringify(Object.fromEntries(files));
  if (!files.size) await promises.rm(UNAPPLIED, {force: true});
  else if (note !== (await promises.readFile(UNAPPLIED, 'utf8').catch(() => '')))
    await promises.writeFile(UNAPPLIED, note);
}

/** A copy of the working tree in which every file is as the running project has it. */
export async function copyProjectSide(): Promise<FileSystem> {
  const sides = new Map<string, Uint8Array | null>();
  for (const [path, {project}] of await readUnapplied()) sides.set(path, project ? await readBlob(project) : null);
  const copy = await getFs().promises.copy(REPO_DIR, '.git');
  await copy.apply(REPO_DIR, sides);
  return copy;
}

/**
 * To be called before the open project is brought into the tree. Text with errors waits for its own project: another one, which
 * has no history here, gets a repository of its own. So it does where the editor has only begun one by itself.
 */
export async function leaveOthers(): Promise<void> {
  const {promises} = getFs();
  if (!(await repoExists()) || (await isOwner(promises))) return;
  if ((await isTreeOfOther(promises)) && (await hasUnappliedText(promises))) await leaveRepository();
  else if (await hasOnly(promises, [FIRST_HEADS])) await deleteRepo();
}

/** For work that changes files of the tree while the project stays as it is: it gets them when they are applied. */
export async function changeWorktree(work: () => Promise<void>): Promise<void> {
  await getFs().promises.atomically(async () => {
    const project = await copyProjectSide();
    const before = await readUnapplied();
    await work();
    await keepUnapplied(await compareWith(project, path => before.get(path)?.applied));
  });
}

/** To be called when the tree has become the project: `project` is a copy of the tree as the project writes it. */
export const keepApplied = async (project: FileSystem): Promise<void> =>
  keepUnapplied(await compareWith(project, (_, content) => content && git.writeBlob({...here(), blob: content})));

/** The same for text that is not the project, or only a part of it: what `project` has to say since is joined with it. */
export const keepWaiting = async (project: FileSystem): Promise<void> =>
  keepUnapplied(await compareWith(project, () => null));

async function compareWith(
  project: FileSystem,
  findApplied: (path: string, content: Uint8Array | null) => Promise<string> | string | null | undefined
): Promise<Unapplied> {
  const {promises} = getFs();
  const unapplied: Unapplied = new Map();
  for (const [path, content] of await promises.changesIn(project, REPO_DIR, '.git')) {
    const text = await readPresent(path);
    if (content && text && isEqual(content, text)) continue;
    const applied = await findApplied(path, text);
    unapplied.set(path, {
      project: content && (await git.writeBlob({...here(), blob: content})),
      ...(applied && {applied})
    });
  }
  return unapplied;
}
