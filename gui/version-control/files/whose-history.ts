import './buffer';
import {log, readBlob, readTree, type ReadCommitResult} from 'isomorphic-git';
import {defineMessages} from 'react-intl';
import {MAIN_FILE, spriteNameIn} from '../../../text-language/source-tree';
import {pageText} from '../../../ui/locales/page-text';
import {pageStore} from '../../lib/page-store';
import {showConfirm} from '../../dialogs/simple-dialogs';
import {titleFromFileName} from '../../opening-and-saving/project-title';
import {isOwnTitle} from '../../opening-and-saving/restore-points/shown-title';
import type {ProjectFile} from '../../opening-and-saving/write-file';
import type {AppState} from '../../reducers/app-state';
import {toText} from '../text-merge';
import type {FileSystem} from './file-system';
import {REPO_DIR} from './places';

/**
 * Which projects a repository belongs to. Opening another project leaves the editor's repository as it is, and that must
 * not get into the other one's file.
 */

const messages = defineMessages({
  title: {id: 'vn.git.whose.title', defaultMessage: 'Does this history belong to your project?'},
  question: {
    id: 'vn.git.whose',
    defaultMessage:
      'The editor keeps a Git history and does not know whose it is. Its last commit is “{message}” of {date}. Does it belong to “{project}”?'
  },
  yes: {id: 'vn.git.whose.yes', defaultMessage: 'It belongs to it'},
  no: {id: 'vn.git.whose.no', defaultMessage: 'It does not'}
});

/** "text": nothing of the project was committed, but the working tree has text of it. "none": the user has said so. */
type Relation = 'history' | 'text' | 'none';

/** Beside the repository, by the marks of project files. */
const FILE = '/projects.json';
type Projects = Record<string, {name: string; is: Relation}>;

const readProjects = async (files: FileSystem): Promise<Projects> =>
  JSON.parse(await files.readFile(FILE, 'utf8').catch(() => '{}'));

/** In milliseconds: when a project was last noted. */
const notedAt = async (files: FileSystem): Promise<number> =>
  files.stat(FILE).then(
    ({mtimeMs}) => mtimeMs,
    () => 0
  );

const editor = (): AppState['scratchGui'] | undefined => pageStore()?.getState().scratchGui;

/** Names a file, also after a restart. Browsers tell no more than how it is called. */
async function markOf(file: ProjectFile | null = editor()?.zp.fileHandle ?? null): Promise<string | null> {
  if (!file?.id || !window.EditorPreload) return file && file.name;
  return window.EditorPreload.markFile(file.id).catch(() => null);
}

/** Whether the editor's repository is that of a project, by the load that brought it; null while nobody knows. */
let known: {project: number | undefined; isOwn: boolean} | null = null;
const openProject = (): number | undefined => editor()?.vm.lastLoad.project;
const setOwn = (isOwn: boolean): void => {
  known = {project: openProject(), isOwn};
};
const isOwn = (): boolean | null => (known && known.project === openProject() ? known.isOwn : null);

/** A restore point's project may have had a file, and a history, which nobody can tell any more. */
const isRestored = (): boolean => editor()?.vm.lastLoad.cause === 'restore point';
/** Stands for all new projects of this title; no file is called so. */
const markOfNew = (): string | null => (isRestored() ? null : `/${editor()?.projectTitle}`);

async function note(files: FileSystem, is: Relation, file = editor()?.zp.fileHandle): Promise<void> {
  const mark = (await markOf(file)) ?? (is === 'none' ? markOfNew() : null);
  const projects = await readProjects(files);
  // The history that was noted last is the one that a project finds again.
  if (mark === null || (is !== 'history' && projects[mark]?.is === is)) return;
  await files.writeFile(FILE, JSON.stringify({...projects, [mark]: {name: file?.name ?? '', is}}));
}

/** The repository has come with the open project, was made for it, or has got a commit of it. */
export async function noteHistory(files: FileSystem): Promise<void> {
  setOwn(true);
  await note(files, 'history');
}

/** The project that opens next comes from the repository. */
export function expectProject(): void {
  known = {project: editor()!.vm.lastLoad.number + 1, isOwn: true};
}

/** The working tree gets text of the open project. */
export async function noteText(files: FileSystem): Promise<void> {
  if ((await findRelation(files)) !== 'history') await note(files, 'text');
}

/** Beside the repository: the mark of the project whose text the working tree has. */
const TREE = '/tree-of.txt';

/** Whether the working tree has text of the open project, or of a file's, also from before a restart. */
export async function isTreeOf(files: FileSystem, file = editor()?.zp.fileHandle): Promise<boolean> {
  // Browsers tell no two files of one name apart.
  const mark = file?.id ? await markOf(file) : null;
  return mark !== null && mark === (await files.readFile(TREE, 'utf8').catch(() => null));
}

/** Whether the working tree has text of another project, which still has its file. */
export async function isTreeOfOther(files: FileSystem): Promise<boolean> {
  if (isRestored()) return false;
  const mark = await files.readFile(TREE, 'utf8').catch(() => null);
  return mark !== null && mark !== (await markOf()) && ((await window.EditorPreload?.isMarkedFileThere(mark)) ?? false);
}

export async function noteTree(files: FileSystem, file?: ProjectFile): Promise<void> {
  if (await isTreeOf(files, file)) return;
  const mark = await markOf(file);
  if (mark === null) await files.rm(TREE, {force: true});
  else await files.writeFile(TREE, mark);
}

/** To be called when another repository takes the place of this one, or none. */
export async function forgetProjects(files: FileSystem): Promise<void> {
  known = null;
  await files.rm(FILE, {force: true});
}

/** What the open project, or that of a file, has to do with a repository; undefined when that is not known. */
async function findRelation(files: FileSystem, file?: ProjectFile): Promise<Relation | undefined> {
  const mark = await markOf(file);
  return mark === null ? undefined : (await readProjects(files))[mark]?.is;
}

/** The project of a former file was saved into this one, which may have held another one before. */
export async function noteFile(files: FileSystem, file: ProjectFile, former: ProjectFile | null): Promise<void> {
  const is = isOwn() ? 'history' : former && (await findRelation(files, former));
  const projects = await readProjects(files);
  const mark = (await markOf(file))!;
  if (is) return note(files, is, file);
  if (!projects[mark]) return;
  delete projects[mark];
  await files.writeFile(FILE, JSON.stringify(projects));
}

/** Whether the open project is known to have the editor's repository. */
export const isKnownAsOwn = async (files: FileSystem): Promise<boolean> =>
  isOwn() ?? (await findRelation(files)) === 'history';

/** The same. Where nobody knows, the user is asked, once. */
export async function isOwnHistory(files: FileSystem): Promise<boolean> {
  const before = isOwn();
  if (before !== null) return before;
  const is = await findRelation(files);
  if (is) return is === 'history';
  return (await mayBelong(files)) && askWhose(files);
}

const readCommits = (files: FileSystem, depth: number): Promise<ReadCommitResult[]> =>
  log({fs: {promises: files}, dir: REPO_DIR, depth}).catch(() => []);

/** More than the first commit, which the editor makes by itself when a project is written as text. */
const hasCommits = async (files: FileSystem): Promise<boolean> => (await readCommits(files, 2)).length > 1;

/** Whether the repository has commits of the user, and they are not known to be the open project's. */
export const isOthersHistory = async (files: FileSystem): Promise<boolean> =>
  !(await isKnownAsOwn(files)) && (await hasCommits(files));

/**
 * When a history of the open project was last noted here, as a number; 0 if none was. Text alone counts less than any
 * history, and so does one that was only begun: a second window with the same file may have done that.
 */
export async function rateAsOwn(files: FileSystem): Promise<number> {
  const is = await findRelation(files);
  if (!is || is === 'none') return 0;
  const time = await notedAt(files);
  return is === 'history' && (await hasCommits(files)) ? time : time / 1e6;
}

const ownersOf = (projects: Projects): Array<[mark: string, owner: Projects[string]]> =>
  Object.entries(projects).filter(([, {is}]) => is !== 'none');

/** Of each project that is known to have the repository, whether its file is still there. */
const findOwners = (projects: Projects): Promise<boolean[]> =>
  Promise.all(ownersOf(projects).map(([mark]) => window.EditorPreload?.isMarkedFileThere(mark) ?? true));

export const hasOwner = async (files: FileSystem): Promise<boolean> =>
  (await findOwners(await readProjects(files))).includes(true);

/**
 * Nothing says that the repository is another project's: its own file may have been renamed or moved. `isSought` when the
 * user wants to see a history, and not only to save.
 */
export async function mayBelong(files: FileSystem, isSought = false): Promise<boolean> {
  const mark = await markOf();
  const projects = await readProjects(files);
  const {is} = projects[mark ?? markOfNew() ?? ''] ?? {};
  const isNew = mark === null && !isRestored();
  // New projects come and go: all of them would ask again.
  if (is && (is !== 'none' || !isSought || isNew)) return false;
  const owners = ownersOf(projects);
  if (isNew) return isSought && !owners.length;
  const title = editor()!.projectTitle;
  const isNamed = ({name}: Projects[string]): boolean => isOwnTitle(title) || titleFromFileName(name) === title;
  const isFree =
    mark === null ? owners.some(([, owner]) => isNamed(owner)) : (await findOwners(projects)).includes(false);
  return (isFree || !owners.length) && hasSameSprite(files);
}

/** Without a sprite in common, a history is not that of the open project. */
async function hasSameSprite(files: FileSystem): Promise<boolean> {
  const [last] = await readCommits(files, 1);
  if (!last) return false;
  const place = {fs: {promises: files}, dir: REPO_DIR, oid: last.oid};
  const sprites = editor()!.vm.runtime.targets.filter(({isOriginal, isStage}) => isOriginal && !isStage);
  const names = new Set(sprites.map(sprite => sprite.getName()));
  let hasSprites = false;
  for (const {path} of (await readTree(place)).tree) {
    const main = await readBlob({...place, filepath: `${path}/${MAIN_FILE}`}).catch(() => null);
    const name = main && spriteNameIn(toText(main.blob));
    if (name !== null && names.has(name)) return true;
    hasSprites ||= name !== null;
  }
  return !hasSprites;
}

export async function askWhose(files: FileSystem): Promise<boolean> {
  const [last] = await readCommits(files, 1);
  // There is nothing that could be used.
  if (!last) return false;
  const {message, author} = last.commit;
  const question = pageText(messages.question, {
    message: message.split('\n', 1)[0],
    date: new Date(author.timestamp * 1000).toLocaleDateString(document.documentElement.lang),
    project: editor()?.projectTitle
  });
  const answers = {yes: pageText(messages.yes), no: pageText(messages.no)};
  const belongs = await showConfirm(pageText(messages.title), question, answers);
  setOwn(belongs);
  await note(files, belongs ? 'history' : 'none');
  return belongs;
}
