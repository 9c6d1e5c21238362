import {defineMessages, type MessageDescriptor} from 'react-intl';
import {nextPaint} from '../../../common/turns';
import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {getInstance, isGuest} from '../../base/rooms/current';
import {distrustProject} from '../extensions/security/policy';
import {prepareSave} from '../../base/finish-edits';
import {openText} from '../../base/open-text';
import {showConfirm, whileOpen} from '../../base/dialogs/simple-dialogs';
import {openProject, type OpenProject} from '../../base/open-project';
import {pageStore} from '../../base/page-store';
import {mayReplaceProject} from '../../opening-and-saving/load-project';
import {watchChanges} from '../../opening-and-saving/write-file';
import {writeProjectToPlinkenTree, type BuiltProject} from '../../../text-language';
import type {PackProblem} from '../../../text-language/pack/problems';
import {MAIN_FILE, SOURCE_ENDING} from '../../../text-language/source-tree';
import type {VM} from '../../../vm/virtual-machine';
import {conflictLabels} from './conflict-labels';
import {takeValues, withFormerValues} from './declared-values';
import {givenUp} from './errors/given-up';
import type {FileSystem} from './files/file-system';
import {hasWaitingText, isApplied, type ProjectSide, type Unapplied} from './files/waiting-text';
import {isTreeOf, noteTree} from './files/whose-history';
import {loadVersion} from './load-version';
import {
  findDeletedSprites,
  moveText,
  readDeletedFolders,
  readSpriteFolders,
  settleDeletedSprites,
  spriteNames
} from './lost-sprites';
import {mergeFile} from './merge-file';
import type {OnProgress} from './progress';
import {getFs, git, here, readBlob, readCommitted, readHead, readPresent, REPO_DIR} from './history/repository';
import {readStatus} from './history/stage';
import {readPendingMerge} from './history/pending-merge';
import {hasConflictMarkers, isEqual, isOutsideProject, isTextFile, toBytes, toText} from './text-merge';
import {nameFiles, readProject} from './read-project';
import {findReadableName} from './readable-names';
import {recoverTypedText} from './typed-text';
import {copyProjectSide, keepApplied, keepUnapplied, keepWaiting, readUnapplied} from './unapplied';
import {SourceProblems, type SourceProblem} from './tree-interface';

const messages = defineMessages({
  replaceTitle: {id: 'vn.git.replaceText.title', defaultMessage: 'Replace text that is saved nowhere?'},
  replaceText: {
    id: 'vn.git.replaceText',
    defaultMessage: 'This text is in no project and no commit, and would be lost: {files}'
  },
  replaceProjectTitle: {id: 'vn.git.replaceProject.title', defaultMessage: 'Replace what you have not committed?'},
  replaceProject: {
    id: 'vn.git.replaceProject',
    defaultMessage: 'Another version takes the place of your project. These changes are in no commit: {files}'
  },
  replaceYes: {id: 'vn.git.replaceText.yes', defaultMessage: 'Replace it'},
  replaceNo: {id: 'vn.git.replaceText.no', defaultMessage: 'Keep it'},
  onlyHost: {
    id: 'vn.git.onlyHost',
    defaultMessage: 'In a room, only the host can make text part of the project. Yours is kept.'
  },
  markersLeft: {id: 'vn.git.markersLeft', defaultMessage: 'Two versions stand here. Choose one.'}
});

interface BringOptions {
  mayAsk?: boolean;
  onProgress?: OnProgress;
}

interface ShownProject extends OpenProject {
  /** The names of its sprites, by their ids. */
  sprites: ReadonlyMap<string, string>;
}
const describe = (vm: VM): ShownProject => ({
  number: vm.lastLoad.project,
  file: openProject().file,
  sprites: spriteNames(vm)
});

/** The one whose text the tree got last. After a restart, only its file may tell. */
let shown: ShownProject | null = null;
export const treeIsShown = (vm: VM): void => {
  shown = describe(vm);
};
/** It has come with the project, in the same file. */
export const treeHasCome = (project: OpenProject): void => {
  shown = {...project, sprites: new Map()};
};
export const isTreeShown = async (project: OpenProject): Promise<boolean> =>
  shown?.number === project.number || isTreeOf(getFs().promises, project);
/** Whose text it is that is committed: another project may have been opened meanwhile. */
export const projectOfTree = (): OpenProject => shown ?? openProject();

/** The sprites of the tree that were renamed or deleted since. */
const findLost = ({number, sprites}: ShownProject): Array<[id: string, name: string]> =>
  shown?.number === number ? [...shown.sprites].filter(([id, name]) => sprites.get(id) !== name) : [];

/** To be called when a project was opened: text that waits for it belongs to its sprites, whatever they are called later. */
export async function noteSpritesOfText(project: OpenProject): Promise<void> {
  const vm = pageStore()?.getState().scratchGui.vm;
  if (vm && (await isTreeOf(getFs().promises, project))) treeIsShown(vm);
}

/** Text goes along with a renamed sprite before the project is closed: later nobody knows what that was called. */
export async function keepTextWithSprites(vm: VM): Promise<void> {
  if (findLost(describe(vm)).length && (await hasWaitingText(getFs().promises))) await bringProject(vm);
}

/**
 * Writes what the project has changed since into the working tree. Text there that is not applied yet stays. When that
 * belongs to another project, the user is asked; who may not ask gets false, and the tree stays as it is. So does that of
 * a merge that began with another project.
 */
export const bringProject = async (vm: VM, options?: BringOptions): Promise<boolean> =>
  (await bringText(vm, options)) !== null;

/** The same. Answers the project as text as it is now. */
async function bringText(vm: VM, {mayAsk = false, onProgress}: BringOptions = {}): Promise<ReadFile | null> {
  await prepareSave(vm);
  await recoverTypedText();
  const captured = vm.captureProject();
  const now = describe(vm);
  const lost = findLost(now);
  // Text that is typed into a file of such a sprite would make the sprite anew.
  if (lost.length) await openText()?.write();
  const files = getFs().promises;
  const project = await copyProjectSide();
  const foldersBefore = lost.length ? await readSpriteFolders(project) : null;
  await writeProjectToPlinkenTree({
    captured,
    fs: {promises: project},
    dir: REPO_DIR,
    onProgress,
    deleted: await readDeletedFolders(project)
  });
  if (foldersBefore) {
    const folders = await readSpriteFolders(project);
    const moves = lost.map(([id, name]) => [foldersBefore.get(name), folders.get(now.sprites.get(id)!)] as const);
    await moveText(new Map(moves.filter((move): move is [string, string] => !move.includes(undefined))));
  }
  const read = (path: string): Promise<Uint8Array | null> => project.readFile(`${REPO_DIR}/${path}`).catch(() => null);
  // The project writes lines in its own way, which are no changes to what is being typed there.
  if (await rewritesAppliedText(read)) await openText()?.write();
  const unapplied = await readUnapplied();
  const changes = await files.changesIn(project, REPO_DIR, '.git');

  const isSame = await isTreeShown(now);
  if (!isSame && (await readPendingMerge())) {
    // A merge need not have changed all that tells one project from another.
    const isElsewhere = [...changes.keys()].some(path => !unapplied.has(path));
    if (isElsewhere || !(await isSameProject(unapplied, read))) return null;
  }
  if (unapplied.size && !isSame && !(await isSameProject(unapplied, read))) {
    const texts = await findTextToLose({onlyProject: true});
    if (!mayAsk && texts.length) return null;
    await askToLoseText(texts);
    unapplied.clear();
  }
  const deleted = await findDeletedSprites(unapplied, read);
  const isDeleted = (path: string): boolean => deleted.has(path.split('/')[0]);
  for (const path of [...changes.keys()]) if (isDeleted(path)) changes.delete(path);
  for (const path of [...unapplied.keys()]) {
    if (!isDeleted(path)) await joinFile(path, unapplied, await read(path), changes);
  }
  await completeSprites(unapplied, read, changes);
  await files.atomically(async () => {
    await keepUnapplied(unapplied);
    await files.apply(REPO_DIR, changes);
    await noteTree(files, now);
  });
  shown = now;
  return read;
}

/** A sprite that was deleted in the text, and has been changed in the project since, comes back with all that it has. */
async function completeSprites(
  unapplied: Unapplied,
  read: ReadFile,
  changes: Map<string, Uint8Array | string | null>
): Promise<void> {
  const folderOf = (path: string): string => path.split('/')[0];
  const returning = new Set([...changes].flatMap(([path, content]) => (content === null ? [] : folderOf(path))));
  for (const path of [...unapplied.keys()]) {
    if (!returning.has(folderOf(path)) || (await readPresent(path))) continue;
    const main = `${folderOf(path)}/${MAIN_FILE}`;
    const isSprite = (await read(main)) !== null && !(await readPresent(main));
    const now = isSprite ? await read(path) : null;
    if (!now) continue;
    changes.set(path, now);
    unapplied.delete(path);
  }
}

/** Text that is in no project and no commit. */
export async function findTextToLose({onlyProject = false} = {}): Promise<string[]> {
  await recoverTypedText();
  const files = getFs().promises;
  const others = onlyProject ? [] : (await files.listFiles(REPO_DIR, '.git')).filter(isOutsideProject);
  const head = await readHead();
  const lost: string[] = [];
  const unapplied = await readUnapplied();
  for (const path of new Set([...unapplied.keys(), ...others])) {
    const text = await readPresent(path);
    if (!text?.length || (await isApplied(text, unapplied.get(path) ?? {project: null}))) continue;
    const committed = head && (await readCommitted(head, path));
    if (!committed || !isEqual(text, committed)) lost.push(path);
  }
  return lost;
}

/** To be asked before something replaces the working tree. Rejects when the user wants to keep the text. */
export async function askToReplaceText(): Promise<void> {
  await openText()?.write();
  await askToLoseText(await findTextToLose());
}

/**
 * To be asked before a version takes the place of the project. Rejects when the user wants to keep what no commit has:
 * what he has done in the project, and his text. Without the virtual machine, the working tree has the project already.
 */
export async function askToReplaceProject(vm?: VM): Promise<void> {
  await openText()?.write();
  if (vm && !(await readPendingMerge())) await bringProject(vm);
  const changed = (await readStatus()).filter(([, head, workdir]) => head !== workdir);
  const paths = changed.map(([path]) => path);
  // Text of a guest becomes no project.
  if (isShared() && (vm || !isGuest())) {
    return askForEverybody(paths.length ? pageText(messages.replaceProject, {files: await listFiles(paths)}) : '');
  }
  return askToLose(paths, messages.replaceProjectTitle, messages.replaceProject, vm && whileOpen(vm));
}

const isShared = (): boolean => getInstance()?.isConnected === true;

/** In a room, whoever replaces the project does so for all. Rejects when the user does not want that. */
export async function askForEverybody(loss?: string): Promise<void> {
  if (isShared() && !(await mayReplaceProject(pageStore()!, loss))) throw givenUp();
}

/** The same, for text in these files. */
export const askToLoseText = (lost: string[]): Promise<void> =>
  askToLose(lost, messages.replaceTitle, messages.replaceText);

async function askToLose(
  lost: string[],
  title: MessageDescriptor,
  question: MessageDescriptor,
  isMeant?: () => boolean
): Promise<void> {
  if (!lost.length) return;
  const text = pageText(question, {files: await listFiles(lost)});
  const answers = {yes: pageText(messages.replaceYes), no: pageText(messages.replaceNo)};
  if (!(await showConfirm(pageText(title), text, answers, isMeant))) throw givenUp();
}

async function listFiles(paths: string[]): Promise<string> {
  const shown = paths.slice(0, 5).map(async path => {
    const name = await findReadableName(path);
    return name ? `${name} (${path})` : path;
  });
  return (await Promise.all(shown)).join(', ') + (paths.length > 5 ? ' …' : '');
}

/**
 * Loads the project that the working tree describes, with what the running one has changed meanwhile. Text that is not
 * in order is refused: the running project stays. In a room only the host's text becomes part of the project. The answer is
 * that of `noteProjectSide`, to be called under the lock.
 */
export async function applyTree(vm: VM): Promise<() => Promise<void>> {
  if (isGuest()) throw new Error(pageText(messages.onlyHost));
  const room = getInstance();
  if (!room?.isConnected) return loadTree(vm);
  // The others cannot wait for an answer.
  await settleText(vm);
  // What they did meanwhile would be lost with the former project.
  return room.holdEdits(() => loadTree(vm));
}

/** Asks what has to be known before text is applied. Answers as `bringText`; a merge may have begun with another project. */
async function settleText(vm: VM): Promise<ReadFile | null> {
  const project = await bringText(vm, {mayAsk: true});
  if (project) await settleDeletedSprites(project);
  return project;
}

async function loadTree(vm: VM, attempts = 3): Promise<() => Promise<void>> {
  // The user trusted the project as it was, without the scripts that a merge may bring from others.
  if (await readPendingMerge()) distrustProject(vm);
  const hasChanged = watchChanges(vm);
  const {built, renewed, isOther} = await buildTree(vm).finally(hasChanged);
  // The page was not covered yet. What the user has done to the project since it was read would be lost with it.
  if (hasChanged() && attempts > 1) return loadTree(vm, attempts - 1);
  // Nor is it while a restore point is made.
  const hasChangedLate = watchChanges(vm);
  try {
    // Each save of text makes a restore point. Under a title of their own they push out no others.
    const label = 'Before text was saved';
    const isOutdated = (): boolean => hasChangedLate() && attempts > 1;
    await loadVersion(vm, built, {isOther, isSameProject: !isOther, label, isOutdated});
  } catch (error) {
    if (!hasChangedLate() || attempts === 1) throw error;
    return loadTree(vm, attempts - 1);
  }
  const noteSide = noteProjectSide(vm);
  await getFs().promises.apply(REPO_DIR, renewed);
  // Nobody has to wait for the disk: text that is taken for unapplied once more is joined with the same text.
  keepUnapplied(new Map()).catch(error => guiLog.error('The applied text was not noted:', error));
  treeIsShown(vm);
  // No file has the project as it is now. Its load itself is over only with the page's next task.
  setTimeout(() => vm.runtime.emitProjectChanged());
  return noteSide;
}

interface BuiltTree {
  built: BuiltProject;
  /** Typed text in which the project has changed values by itself. */
  renewed: ReadonlyMap<string, string>;
  /** It is of another project than the running one. */
  isOther: boolean;
}

async function buildTree(vm: VM): Promise<BuiltTree> {
  const project = await settleText(vm);
  const tree = await getFs().promises.copy(REPO_DIR, '.git');
  const renewed = project ? await takePresentValues(project) : new Map<string, string>();
  await tree.apply(REPO_DIR, renewed);
  return {built: await readSound(tree), renewed, isOther: project === null};
}

/** The project that the text of a tree describes. Rejects with all that is wrong there. */
async function readSound(tree: FileSystem): Promise<BuiltProject> {
  const conflicts = await findConflicts();
  // The markers themselves would count as further errors.
  if (conflicts.length) throw new SourceProblems(conflicts);
  const {built, problems} = await readProject({fs: {promises: tree}, dir: REPO_DIR});
  if (problems.length) throw new SourceProblems(problems);
  return built;
}

export async function checkText(): Promise<void> {
  await readSound(getFs().promises);
}

/**
 * Typed text with the values that the project has changed by itself. They are not joined any sooner: while text has errors,
 * they would change beside the lines that the user is mending.
 */
async function takePresentValues(project: ReadFile): Promise<Map<string, string>> {
  const renewed = new Map<string, string>();
  for (const [path, side] of await readUnapplied()) {
    const now = path.endsWith(SOURCE_ENDING) ? await project(path) : null;
    const typed = await readPresent(path);
    if (!now || !typed || !side.project) continue;
    const former = toText(await readBlob(side.project));
    const applied = side.applied ? toText(await readBlob(side.applied)) : former;
    const text = takeValues({text: toText(typed), base: applied}, {text: toText(now), base: former});
    if (text !== toText(typed)) renewed.set(path, text);
  }
  return renewed;
}

/**
 * To be called as soon as text has become the project. The text stays as it was typed, until the project changes what it
 * says: the answer notes how the project itself writes it. Where the project lacks what has errors, the text stays also then.
 */
export function noteProjectSide(vm: VM, isWhole = true): () => Promise<void> {
  // At once: what is changed from now on is no text yet.
  const captured = vm.captureProject();
  return async () => {
    // The user waits to see the project.
    await nextPaint();
    const written = await getFs().promises.copy(REPO_DIR, '.git');
    await writeProjectToPlinkenTree({captured, fs: {promises: written}, dir: REPO_DIR});
    await (isWhole ? keepApplied : keepWaiting)(written);
  };
}

/** Files in which two versions of something still stand side by side. */
export async function findConflicts(): Promise<SourceProblem[]> {
  const found: PackProblem[] = [];
  for (const path of (await readUnapplied()).keys()) {
    if (!isTextFile(path)) continue;
    const text = await getFs()
      .promises.readFile(`${REPO_DIR}/${path}`, 'utf8')
      .catch(() => '');
    if (!hasConflictMarkers(text, path)) continue;
    const line = text.split('\n').findIndex(each => hasConflictMarkers(each, path)) + 1;
    found.push({path, line, message: pageText(messages.markersLeft)});
  }
  return nameFiles(found);
}

type ReadFile = (path: string) => Promise<Uint8Array | null>;

interface Comparison {
  /** What the project had of a file when `side` was noted. */
  former: Uint8Array | null;
  /** What it has now, with the former values: they change by themselves. */
  project: Uint8Array | null;
  isSame: boolean;
}

async function compareSide(path: string, side: ProjectSide, now: Uint8Array | null): Promise<Comparison> {
  const former = side.project ? await readBlob(side.project) : null;
  if (!former || !now) return {former, project: now, isSame: former === now};
  if (isEqual(former, now)) return {former, project: now, isSame: true};
  const project = isTextFile(path) ? toBytes(withFormerValues(toText(now), toText(former))) : now;
  return {former, project, isSame: isEqual(project, former)};
}

/** Another project would have changed every file of which there is text. */
async function isSameProject(unapplied: Unapplied, read: ReadFile): Promise<boolean> {
  for (const [path, side] of unapplied) if (!(await compareSide(path, side, await read(path))).isSame) return false;
  return true;
}

/** Whether text that has become the project gives way to what the project has made of it since. */
async function rewritesAppliedText(read: ReadFile): Promise<boolean> {
  for (const [path, side] of await readUnapplied()) {
    const text = await readPresent(path);
    if ((await isApplied(text, side)) && !(await compareSide(path, side, await read(path))).isSame) return true;
  }
  return false;
}

/** Puts typed text and the project's new version of a file together. */
async function joinFile(
  path: string,
  unapplied: Unapplied,
  now: Uint8Array | null,
  changes: Map<string, Uint8Array | string | null>
): Promise<void> {
  const side = unapplied.get(path)!;
  const {former, project, isSame} = await compareSide(path, side, now);
  const typed = await readPresent(path);
  const isMedia = !isTextFile(path);
  const keep = (blob: Uint8Array | string): Promise<string> => git.writeBlob({...here(), blob: toBytes(blob)});
  // Nothing was typed since this became the project.
  if (await isApplied(typed, side)) {
    if (!isSame) {
      unapplied.delete(path);
      return;
    }
    changes.delete(path);
    if (!former || !now || isEqual(former, now)) return;
    const own = toText(typed!);
    const text = takeValues({text: own, base: own}, {text: toText(now), base: toText(former)});
    changes.set(path, text);
    unapplied.set(path, {project: await keep(now), applied: await keep(text)});
    return;
  }
  changes.delete(path);
  if (project === null) {
    if (typed === null) unapplied.delete(path);
    else unapplied.set(path, {project: null});
    return;
  }
  if (isSame) return;
  // What was deleted in the text, or drawn anew there, has not seen what the project has made of it since.
  if (typed === null) {
    changes.set(path, now!);
    unapplied.delete(path);
    return;
  }
  // Once the user has chosen between the versions that stand there, this one is joined with his choice.
  if (!isMedia && hasConflictMarkers(toText(typed), path)) return;
  unapplied.set(path, {project: await keep(project)});
  if (isMedia) return;
  const {text} = mergeFile(path, toText(typed), former ? toText(former) : '', toText(project), conflictLabels());
  const isProject = isEqual(text, project);
  changes.set(path, isProject ? now! : text);
  if (isProject) unapplied.delete(path);
}
