import './buffer';
import {log, readBlob, readTree, type ReadCommitResult} from 'isomorphic-git';
import {defineMessages} from 'react-intl';
import {MAIN_FILE, spriteNameIn} from '../../../../text-language/source-tree';
import {pageText} from '../../../../ui/locales/page-text';
import {isOpen, openProject, type OpenProject} from '../../../base/open-project';
import {pageStore} from '../../../base/page-store';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {titleFromFileName} from '../../../opening-and-saving/project-title';
import {isOwnTitle} from '../../../opening-and-saving/restore-points/shown-title';
import type {ProjectFile} from '../../../base/project-file';
import type {AppState} from '../../../base/reducers/app-state';
import {toText} from '../text-merge';
import type {FileSystem} from './file-system';
import {REPO_DIR} from './places';
import {hasWaitingText} from './waiting-text';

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

/** What is known about a repository, beside it. Projects are named by the marks of their files. */
interface Notes {
  /** `isOwner`: the repository has commits of the project. False: the user has said that it has none. */
  projects: Record<string, {name: string; isOwner: boolean; at: number}>;
  /** The one whose text the working tree has; null for one without a file. */
  tree: string | null;
}
const FILE = '/whose.json';

const readNotes = async (files: FileSystem): Promise<Notes> =>
  JSON.parse(await files.readFile(FILE, 'utf8').catch(() => '{"projects":{},"tree":null}'));

const editor = (): AppState['scratchGui'] | undefined => pageStore()?.getState().scratchGui;

/** Names a project's file, also after a restart. Browsers tell no more than how it is called. */
async function markOf({file}: OpenProject): Promise<string | null> {
  if (!file?.id || !window.EditorPreload) return file && file.name;
  return window.EditorPreload.markFile(file.id).catch(() => null);
}

/** A restore point's project may have had a file, and a history, which nobody can tell any more. */
const isRestored = (): boolean => editor()?.vm.lastLoad.projectCause === 'restore point';
/** Stands for all new projects of this title; no file is called so. */
const markOfNew = (): string | null => (isRestored() ? null : `/${editor()?.projectTitle}`);

/** By their numbers, the same of projects that were open in this page: one without a file has no mark. */
const known = new Map<number, boolean>();

/** To be called when the editor takes another database. */
export const forgetKnown = (): void => known.clear();

async function noteOwner(files: FileSystem, project: OpenProject, isOwner: boolean): Promise<void> {
  known.set(project.number, isOwner);
  const mark = (await markOf(project)) ?? (isOwner ? null : markOfNew());
  if (mark === null) return;
  const notes = await readNotes(files);
  notes.projects[mark] = {name: project.file?.name ?? '', isOwner, at: Date.now()};
  await files.writeFile(FILE, JSON.stringify(notes));
}

/** The repository has come with the project, was made for it, or has got a commit of it. */
export const noteHistory = (files: FileSystem, project = openProject()): Promise<void> =>
  noteOwner(files, project, true);

/** The project that opens next comes from the repository. */
export function expectProject(): void {
  known.set(editor()!.vm.lastLoad.number + 1, true);
}

/** To be called when another repository takes the place of this one, or none. */
export async function forgetProjects(files: FileSystem): Promise<void> {
  forgetKnown();
  await files.rm(FILE, {force: true});
}

/** Whether the editor's repository is a project's; undefined while nobody knows. */
export async function isOwner(files: FileSystem, project = openProject()): Promise<boolean | undefined> {
  const isKnown = known.get(project.number);
  if (isKnown !== undefined) return isKnown;
  const mark = await markOf(project);
  return mark === null ? undefined : (await readNotes(files)).projects[mark]?.isOwner;
}

/** The same. Where nobody knows, the user is asked, once. */
export const isOwnerOrAsk = async (files: FileSystem, project = openProject()): Promise<boolean> =>
  (await isOwner(files, project)) ?? (isOpen(project) && (await mayBelong(files)) && (await askWhose(files)));

/** A project was saved into this file, which may have held another one before. */
export async function noteFile(files: FileSystem, file: ProjectFile, project: OpenProject): Promise<void> {
  const is = await isOwner(files, project);
  if (is !== undefined) return noteOwner(files, {...project, file}, is);
  const mark = await markOf({...project, file});
  const notes = await readNotes(files);
  if (mark === null || !notes.projects[mark]) return;
  delete notes.projects[mark];
  await files.writeFile(FILE, JSON.stringify(notes));
}

/** Whether the working tree has text of a project, which its file tells also after a restart. */
export async function isTreeOf(files: FileSystem, project: OpenProject): Promise<boolean> {
  // Browsers tell no two files of one name apart.
  const mark = project.file?.id ? await markOf(project) : null;
  return mark !== null && mark === (await readNotes(files)).tree;
}

/** Whether the working tree has text of another project, which still has its file. */
export async function isTreeOfOther(files: FileSystem): Promise<boolean> {
  const {tree} = await readNotes(files);
  if (tree === null || isRestored() || tree === (await markOf(openProject()))) return false;
  return (await window.EditorPreload?.isMarkedFileThere(tree)) ?? false;
}

export async function noteTree(files: FileSystem, project: OpenProject): Promise<void> {
  const tree = await markOf(project);
  const notes = await readNotes(files);
  if (tree !== notes.tree) await files.writeFile(FILE, JSON.stringify({...notes, tree}));
}

const readCommits = (files: FileSystem, depth: number): Promise<ReadCommitResult[]> =>
  log({fs: {promises: files}, dir: REPO_DIR, depth}).catch(() => []);

/** More than the first commit, which the editor makes by itself when a project is written as text. */
const hasCommits = async (files: FileSystem): Promise<boolean> => (await readCommits(files, 2)).length > 1;

/** Whether there is a history that is not known to be the open project's. */
export const isOthersHistory = async (files: FileSystem): Promise<boolean> =>
  (await isOwner(files)) !== true && (await readCommits(files, 1)).length > 0;

/**
 * How much of the open project a database has; 0 for nothing. Of histories the one that was noted last counts most, and one
 * that was only begun counts least: a second window with the same file may have done that.
 */
export async function rateAsOwn(files: FileSystem): Promise<number> {
  const mark = await markOf(openProject());
  if (mark === null) return 0;
  const {projects, tree} = await readNotes(files);
  const own = projects[mark]?.isOwner ? projects[mark] : null;
  if (own && (await hasCommits(files))) return own.at;
  if (tree === mark && (await hasWaitingText(files))) return 2;
  return own ? 1 : 0;
}

const ownersOf = ({projects}: Notes): Array<[mark: string, owner: Notes['projects'][string]]> =>
  Object.entries(projects).filter(([, project]) => project.isOwner);

/** Of each project that is known to have the repository, whether its file is still there. */
const findOwners = (notes: Notes): Promise<boolean[]> =>
  Promise.all(ownersOf(notes).map(([mark]) => window.EditorPreload?.isMarkedFileThere(mark) ?? true));

export const hasOwner = async (files: FileSystem): Promise<boolean> =>
  (await findOwners(await readNotes(files))).includes(true);

/**
 * Nothing says that the repository is another project's: its own file may have been renamed or moved. `isSought` when the
 * user wants to see a history, and not only to save.
 */
export async function mayBelong(files: FileSystem, isSought = false): Promise<boolean> {
  const mark = await markOf(openProject());
  const notes = await readNotes(files);
  const noted = notes.projects[mark ?? markOfNew() ?? ''];
  const isNew = mark === null && !isRestored();
  // New projects come and go: all of them would ask again.
  if (noted && (noted.isOwner || !isSought || isNew)) return false;
  const owners = ownersOf(notes);
  if (isNew) return isSought && !owners.length;
  const title = editor()!.projectTitle;
  const isNamed = ({name}: {name: string}): boolean => isOwnTitle(title) || titleFromFileName(name) === title;
  const isFree = mark === null ? owners.some(([, owner]) => isNamed(owner)) : (await findOwners(notes)).includes(false);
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
  const project = openProject();
  const belongs = await showConfirm(pageText(messages.title), question, answers, () => isOpen(project));
  // Closed by itself, it has no answer.
  if (!isOpen(project)) return false;
  await noteOwner(files, project, belongs);
  return belongs;
}
