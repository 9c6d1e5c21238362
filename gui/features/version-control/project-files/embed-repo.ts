import {randomId} from '../../../../common/random-id';
import type {FurtherFile} from '../../../../serialization/sb3/asset-lists';
import {REPOSITORY} from '../../../../serialization/unpackager';
import {writeZip, ZipArchive, type FileToZip, type ZipEntry} from '../../../../storage/zip-archive';
import {saveBlobAs} from '../../../../ui/desktop/save-blob-as';
import {readContent} from '../../../../vm/operations/files';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {isOpen, openProject, type OpenProject} from '../../../base/open-project';
import {pageStore} from '../../../base/page-store';
import type {ProjectFile} from '../../../base/project-file';
import {repoIsReadable} from '../history/commits';
import {
  embeddedFiles,
  hasEmbeddedFiles,
  openProjectArchive,
  type ProjectInput
} from '../../../opening-and-saving/history-in-file';
import {isData, readSettings} from './foreign-repository';
import {hasSoundSizes, isOversized, MOST_UNPACKED} from './object-sizes';
import {isLarge, listBlobs, packSmallObjects, readLargeBlob} from './loose-objects';
import {askToReplaceHistory, countUnsavedCommits, localHeads, rememberSavedHeads} from '../history/lost-commits';
import {claimDatabase, hasDatabase} from '../files/claim-database';
import {UNAPPLIED} from '../files/places';
import {isOwner, isOwnerOrAsk, noteFile, noteHistory, noteTree} from '../files/whose-history';
import {readStatus} from '../history/stage';
import {DEEPEST, MOST_ENTRIES, MOST_REFS} from '../history/tree-limits';
import {gitLock} from '../store/git-lock';
import {deleteRepo, getFs, git, here, readPresent, REPO_DIR, repoExists} from '../history/repository';
import {askToLoseText, findTextToLose, isTreeShown, keepTextWithSprites, treeHasCome} from '../project-and-tree';
import {isEqual, isTextFile, toBytes, toText} from '../text-merge';

/** Media that the newest commit holds, too. They are left out, and written anew when the file is opened. */
const LEFT_OUT = '.git/left-out.json';
const CONFIG = '.git/config';
/** Names the last save. By it a file is known that nobody has saved elsewhere since. */
const LAST_SAVE = '.git/last-save.json';

/** The repository as a project file carries it. */
export interface EmbeddedHistory {
  files: FurtherFile[];
  /** To be called when the file is whole: what it holds can no longer be lost. */
  wasSaved(): Promise<void>;
}

/**
 * Null when there is no repository, or only another project's. Where nobody knows whose it is, the user is asked. Takes no
 * turn, for a save must not wait for a push: what points to objects is read before them, so that none can be missing.
 */
export function openHistory(project = openProject(), mayAsk = true): Promise<EmbeddedHistory | null> {
  const opening = last.then(() => collectHistory(project, mayAsk));
  last = opening.catch(() => {});
  return opening;
}
let last: Promise<unknown> = Promise.resolve();

async function collectHistory(project: OpenProject, mayAsk: boolean): Promise<EmbeddedHistory | null> {
  if (mayAsk) await claimDatabase({isSought: false});
  else if (!(await hasDatabase())) return null;
  const {promises} = getFs();
  if (!(await repoExists()) || !(await (mayAsk ? isOwnerOrAsk : isOwner)(promises, project))) return null;
  if (gitLock.isFree()) await gitLock.run('pack', packSmallObjects).catch(guiLog.error);
  const heads = await localHeads();
  const leftOut = await findCommittedMedia();
  const collect = async (isWanted: (path: string) => boolean): Promise<FurtherFile[]> =>
    Promise.all(
      (await promises.listFiles(REPO_DIR)).filter(isWanted).map(async (path): Promise<FurtherFile> => {
        const read = (): Promise<Uint8Array> => promises.readFile(`${REPO_DIR}/${path}`);
        const fileName = REPOSITORY + path;
        if (!isObject(path)) return {fileName, fileContent: await read(), isChanging: true};
        // Small ones may be packed together before their turn comes.
        return {fileName, fileContent: (await isLarge(`${REPO_DIR}/${path}`)) ? read : await read()};
      })
    );
  const files = await collect(path => !isObject(path) && !leftOut.has(path) && path !== LAST_SAVE);
  files.push(...(await collect(isObject)));
  const add = (path: string, value: unknown): void =>
    void files.push({fileName: REPOSITORY + path, fileContent: toBytes(JSON.stringify(value)), isChanging: true});
  if (leftOut.size) add(LEFT_OUT, [...leftOut]);
  const save = randomId();
  add(LAST_SAVE, save);
  const noteSave = async (): Promise<void> => {
    // That of another project may have taken its place since.
    if (getFs().promises !== promises) return;
    await promises.writeFile(`${REPO_DIR}/${LAST_SAVE}`, JSON.stringify(save));
    await rememberSavedHeads(heads);
  };
  return {files, wasSaved: () => gitLock.run('saved', noteSave)};
}

/** Only objects never change under their names. */
const isObject = (path: string): boolean => path.startsWith('.git/objects/');

/** Drawings among them, though they are text. */
const isMedia = (path: string): boolean => !isTextFile(path) || /\.svg$/i.test(path);

async function findCommittedMedia(): Promise<Set<string>> {
  const rows = await readStatus(isMedia).catch(() => []);
  return new Set(rows.filter(([, head, workdir]) => head === 1 && workdir === 1).map(([path]) => path));
}

/** A project was saved into this file, with the repository in it or without. */
export async function noteSavedFile(file: ProjectFile, project: OpenProject, hasHistory: boolean): Promise<void> {
  const {promises} = getFs();
  if (!(await repoExists())) return;
  if (!hasHistory && (await isOwner(promises, project))) await rememberSavedHeads([]);
  await noteFile(promises, file, project);
  if (!(await isTreeShown(project))) return;
  await noteTree(promises, {...project, file});
  const vm = pageStore()?.getState().scratchGui.vm;
  if (vm && isOpen(project)) await keepTextWithSprites(vm);
}

/** The project file with the repository in it; as it is when there is none, or when it is no archive. */
export async function embedRepoIntoSb3Blob(file: Blob): Promise<Blob> {
  const history = file && (await openHistory());
  if (!history) return file;
  const archive = await ZipArchive.open(new Uint8Array(await file.arrayBuffer())).catch(error => {
    guiLog.error('Could not open sb3 to embed git history:', error);
    return null;
  });
  if (!archive) return file;
  const own: FileToZip[] = archive.entries.map(entry => ({name: entry.name, entry}));
  for (const {fileName: name, fileContent} of history.files) {
    own.push({name, data: await readContent(fileContent), compression: 'STORE'});
  }
  return new Blob([await writeZip(own)], {type: file.type});
}

export const hasEmbeddedRepo = async (input?: ProjectInput | null): Promise<boolean> =>
  Boolean(input) && (await hasEmbeddedFiles(input!));

const pathOf = ({name}: ZipEntry): string => name.slice(REPOSITORY.length);
const isTooLarge = (entry: ZipEntry): boolean => isOversized(pathOf(entry), entry.size);

function areTooLarge(entries: readonly ZipEntry[]): boolean {
  const packed = entries.filter(({compression}) => compression !== 'STORE');
  return entries.some(isTooLarge) || packed.reduce((sum, {size}) => sum + size, 0) > MOST_UNPACKED;
}

/** The commits at which the branches of a project file's repository stand. */
async function readHeadsIn(archive: ZipArchive): Promise<string[]> {
  const refs = embeddedFiles(archive).filter(
    entry => /^\.git\/(HEAD$|packed-refs$|refs\/)/.test(pathOf(entry)) && !isTooLarge(entry)
  );
  const texts = await Promise.all(refs.map(entry => entry.read().then(toText, () => '')));
  return texts.join('\n').match(/\b[0-9a-f]{40}\b/g) ?? [];
}

/**
 * Whether the present repository has all that the one of a project file has, and may have more: nobody has saved the file
 * elsewhere since, or there are commits that are nowhere else.
 */
export async function hasHistoryOf(archive: ZipArchive): Promise<boolean> {
  const entries = embeddedFiles(archive);
  if (areTooLarge(entries)) return false;
  const files = entries.map(entry => ({entry, path: pathOf(entry)}));
  const save = await files.find(({path}) => path === LAST_SAVE)?.entry.read();
  const lastSave = await readPresent(LAST_SAVE);
  if (!save || !lastSave || !isEqual(save, lastSave)) {
    const hasText = files.some(({path}) => `${REPO_DIR}/${path}` === UNAPPLIED);
    if (hasText || !(await countUnsavedCommits())) return false;
  }
  const heads = await readHeadsIn(archive);
  const isHere = (oid: string): Promise<boolean> =>
    git.readCommit({...here(), oid}).then(
      () => true,
      () => false
    );
  return heads.length > 0 && !(await Promise.all(heads.map(isHere))).includes(false);
}

/**
 * Puts the repository that a project file brings in the place of the present one, or nothing when it brings none.
 * Answers whether there is a history now.
 */
export const importRepoFromSb3 = async (input?: ProjectInput | null): Promise<boolean> =>
  Boolean(input) && (await importHistory(input!)) !== 'none';

/** "incomplete": some files of earlier versions are missing or damaged; all else is there. */
type Imported = 'none' | 'whole' | 'incomplete';

export async function importHistory(input: ProjectInput, project = openProject()): Promise<Imported> {
  const archive = await openProjectArchive(input);
  const entries = embeddedFiles(archive);
  if (!entries.length) guiLog.info('[git] loaded project has no embedded repo; clearing stale repo');
  const {promises} = getFs();
  let isSound = !areTooLarge(entries);
  if (isSound && (await repoExists())) await askToReplaceHistory(await readHeadsIn(archive));
  const files = new Map<string, Uint8Array>();
  let isWhole = true;
  for (const entry of isSound ? entries : []) {
    const path = pathOf(entry);
    const parts = path.split('/');
    if (parts.length > DEEPEST || parts.some(part => part === '' || part === '.' || part === '..')) {
      guiLog.warn('Skipping unsafe embedded repo path on import:', entry.name);
      continue;
    }
    if (!isData(path)) continue;
    await entry.read().then(
      content => files.set(path, content),
      error => {
        guiLog.error('Skipping embedded repo file on import:', entry.name, error);
        isWhole = false;
      }
    );
  }
  isSound &&= await hasSoundSizes(files);
  const config = files.get(CONFIG);
  if (config) files.set(CONFIG, toBytes(readSettings(toText(config))));
  const leftOut = files.get(LEFT_OUT);
  files.delete(LEFT_OUT);
  if (isSound && (await repoExists())) await askToLoseText(await findTextMissingIn(files));

  const isOwn = entries.length > 0 && (await isOwner(promises, project));
  const replace = async (): Promise<Imported> => {
    if (!isSound) throw new DamagedHistory();
    await deleteRepo();
    if (!files.size) return 'none';
    await promises.apply(REPO_DIR, files);
    if (countRefs(files) > MOST_REFS || !(await repoIsReadable()) || !(await isIndexSound()))
      throw new DamagedHistory();
    if (leftOut) await restoreLeftOut(leftOut).catch(error => guiLog.error('Media of the newest commit:', error));
    await rememberSavedHeads(await localHeads());
    await noteHistory(promises, project);
    treeHasCome(project);
    return isWhole ? 'whole' : 'incomplete';
  };
  return promises.atomically(replace).catch(async (error): Promise<Imported> => {
    if (!(error instanceof DamagedHistory)) throw error;
    // An earlier one of the project is better than none. Without one, it gets a new history when the user wants that.
    await (isOwn ? noteHistory(promises, project) : deleteRepo());
    return 'none';
  });
}

class DamagedHistory extends Error {}

function countRefs(files: ReadonlyMap<string, Uint8Array>): number {
  const packed = files.get('.git/packed-refs');
  const loose = [...files.keys()].filter(path => path.startsWith('.git/refs/'));
  return loose.length + (packed ? toText(packed).split('\n').length : 0);
}

/** Of one that is packed well, a few KB can name millions of folders. */
async function isIndexSound(): Promise<boolean> {
  const paths = await git.listFiles(here()).catch(() => null);
  return (
    paths !== null &&
    paths.length <= MOST_ENTRIES &&
    paths.every(path => path.split('/', DEEPEST + 1).length <= DEEPEST)
  );
}

/** Text of the present tree that would be lost with it. */
async function findTextMissingIn(files: ReadonlyMap<string, Uint8Array>): Promise<string[]> {
  const missing: string[] = [];
  for (const path of await findTextToLose()) {
    const theirs = files.get(path);
    if (!theirs || !isEqual(theirs, await getFs().promises.readFile(`${REPO_DIR}/${path}`))) missing.push(path);
  }
  return missing;
}

/** What cannot be read is missing in the tree until the project is written there. */
async function restoreLeftOut(list: Uint8Array): Promise<void> {
  const paths = new Set<unknown>(JSON.parse(toText(list)));
  const media = new Map<string, Uint8Array>();
  for (const [path, id] of await listBlobs('HEAD')) {
    const content = paths.has(path) && (await readLargeBlob(id).catch(() => null));
    if (content) media.set(path, content);
  }
  await getFs().promises.apply(REPO_DIR, media);
}

/** The repository as an archive of its own, for other programs. */
export async function exportRepoToZip({includeGitDir = true} = {}): Promise<Blob> {
  if (!(await repoExists())) throw new Error('Repository not initialized');
  const {promises} = getFs();
  const files: FileToZip[] = [];
  for (const name of await promises.listFiles(REPO_DIR, includeGitDir ? undefined : '.git')) {
    await promises.readFile(`${REPO_DIR}/${name}`).then(
      data => files.push({name, data, compression: 'DEFLATE'}),
      error => guiLog.error('Skipping file during zip export:', name, error)
    );
  }
  return new Blob([await writeZip(files)], {type: 'application/zip'});
}

export async function downloadRepoZip(options?: {includeGitDir?: boolean}): Promise<void> {
  saveBlobAs('project-repo.zip', await exportRepoToZip(options));
}
