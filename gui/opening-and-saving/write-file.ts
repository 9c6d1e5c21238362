import {safeDownloadFileName} from '../../common/file-names';
import {ArchiveStream, collectArchive, projectFile} from '../../vm/operations/files';
import {guiLog} from '../../ui/desktop/gui-log';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {showSaveFilePicker as showDesktopPicker} from '../base/desktop/file-handle';
import {pageText} from '../../ui/locales/page-text';
import {openProject, type OpenProject} from '../base/open-project';
import {pageStore} from '../base/page-store';
import type {FileWriter, ProjectFile, SavePicker} from '../base/project-file';
import {showToast} from '../base/reducers/toast';
import {embedGit} from './embed-git';
import {pickAlone} from './one-picker';
import {projectServices, type EmbeddedHistory} from './project-services';
import {whileRepositoryStays} from './restore-repository';
import type {VM} from '../../vm/virtual-machine';

/** What every system takes as the name of one file in the folder that the user chooses. */
export function projectFileName(title: string): string {
  return safeDownloadFileName(title.replace(/^[.\s/\\]+/, ''), 'project', 'sb3', ' ');
}

/** The desktop application's picker, else the browser's. Without one, projects are offered as downloads. */
export function getSavePicker(): SavePicker | undefined {
  if (window.EditorPreload) return showDesktopPicker;
  const {showSaveFilePicker} = window as {showSaveFilePicker?: SavePicker};
  // Android's browsers have the picker, but it does not work there.
  return navigator.userAgent.includes('Android') ? undefined : showSaveFilePicker?.bind(window);
}

export function pickProjectFile(picker: SavePicker, title: string): Promise<ProjectFile> {
  return pickAlone(() =>
    picker({
      suggestedName: projectFileName(title),
      types: [{description: 'Scratch 3 Project', accept: {'application/x.scratch.sb3': ['.sb3']}}],
      excludeAcceptAllOption: true
    })
  );
}

let writes = 0;

/** Whether a project is being written at this moment: the page must not go yet. */
export const isWritingProject = (): boolean => writes > 0;

/** Resolves when the file holds the project whole. `mayAsk`: the user is there, and may have to say whose history it is. */
export async function writeProject(vm: VM, file: ProjectFile, mayAsk = true): Promise<void> {
  writes++;
  const project = openProject();
  try {
    await packWithHistory(vm, mayAsk, packing => {
      const archive = packing ? new ArchiveStream(packing.pack) : vm.saveProjectSb3Stream();
      return inTurn(file, async writer => {
        await pour(archive, writer);
        await writer.close();
        void packing?.history?.wasSaved().catch(guiLog.error);
        void noteSavedFile(file, project, Boolean(packing?.history)).catch(guiLog.error);
      });
    });
  } finally {
    writes--;
  }
}

interface Turn {
  write(writer: FileWriter): Promise<void>;
  done: Promise<void>;
}
const lastSaves = new WeakMap<ProjectFile, Turn['done']>();
const waitingTurns = new WeakMap<ProjectFile, Turn>();

/** Whoever saves a large project again and again need not wait for each: of the saves that wait, the last one is written. */
function inTurn(file: ProjectFile, write: Turn['write']): Promise<void> {
  const waiting = waitingTurns.get(file);
  if (waiting) {
    waiting.write = write;
    return waiting.done;
  }
  const before = lastSaves.get(file);
  // At once: who then chooses the same file for a new one has to come later.
  const opening = file.createWritable();
  const turn: Turn = {write, done: Promise.resolve()};
  const run = async (): Promise<void> => {
    await Promise.allSettled([before, opening]);
    waitingTurns.delete(file);
    const writer = await opening;
    await turn.write(writer).catch(async error => {
      await writer.abort().catch(() => {});
      throw error;
    });
  };
  waitingTurns.set(file, turn);
  turn.done = run();
  lastSaves.set(file, turn.done);
  return turn.done;
}

/** By its file a project finds its history again. */
async function noteSavedFile(file: ProjectFile, project: OpenProject, hasHistory: boolean): Promise<void> {
  if (!projectServices.versionControl || !(await projectServices.mayHaveRepository?.())) return;
  await (await projectServices.versionControl()).noteSavedFile(file, project, hasHistory);
}

/** The answer tells whether the project has been changed from now on, and ends the watch. */
export function watchChanges(vm: VM): () => boolean {
  let isChanged = false;
  const end = vm.listen('PROJECT_CHANGED', () => {
    isChanged = true;
  });
  return () => {
    end();
    return isChanged;
  };
}

/** In bytes: what may wait to be written. */
const LONGEST_QUEUE = 5 * 2 ** 20;

/** Holds the archive up while the disk is slower. */
function pour(archive: ArchiveStream, writer: FileWriter): Promise<void> {
  return new Promise((resolve, reject) => {
    let queued = 0;
    let last: Promise<unknown> = Promise.resolve();
    const fail = (error: unknown): void => {
      archive.pause();
      reject(error);
    };
    archive.on('data', (chunk: Uint8Array) => {
      const {length} = chunk;
      queued += length;
      if (queued >= LONGEST_QUEUE) archive.pause();
      // The writer keeps the order. It does not have to stand still while it answers.
      last = writer.write(chunk).then(() => {
        queued -= length;
        if (queued < LONGEST_QUEUE) archive.resume();
      });
      last.catch(fail);
    });
    archive.on('end', () => {
      last.then(() => resolve(), reject);
    });
    archive.on('error', fail);
    archive.resume();
  });
}

const withoutHistory = {
  id: 'vn.git.notice.savedWithout',
  defaultMessage: 'The Git history could not be read, and is not in the saved file. The project itself is complete.'
};

interface Packing {
  pack(take: (piece: Uint8Array) => void): Promise<void>;
  /** Null when there is none. */
  history: EmbeddedHistory | null;
}

/**
 * Hands on the project as it is now with its version-control repository, which stays until it is packed; null when the user
 * does not want that.
 */
async function packWithHistory<T>(vm: VM, mayAsk: boolean, use: (packing: Packing | null) => Promise<T>): Promise<T> {
  if (!embedGit.get() || !projectServices.versionControl) return use(null);
  const {json, assets} = vm.captureProject();
  const project = openProject();
  return whileRepositoryStays(async release => {
    // A damaged history must not keep the project from being saved.
    const history = await openHistory(project, mayAsk).catch(error => {
      guiLog.error('The history could not be saved:', error);
      pageStore()?.dispatch(showToast(pageText(withoutHistory), 'warning', 'bottom-right'));
      return null;
    });
    const files = [projectFile(json), ...assets, ...(history?.files ?? [])];
    // A disk that stands still holds up no other project.
    return use({pack: take => vm.points.packProject.run(files, take).finally(release), history});
  });
}

const openHistory = async (project: OpenProject, mayAsk: boolean): Promise<EmbeddedHistory | null> =>
  (await projectServices.versionControl!()).openHistory(project, mayAsk);

/** For when there is nothing but the virtual machine left to save from. False when the user has cancelled. */
export async function downloadProject(vm: VM, title: string): Promise<boolean> {
  const picker = getSavePicker();
  if (!picker) {
    saveBlobAs(projectFileName(title), await makeProjectFile(vm));
    return true;
  }
  try {
    await writeProject(vm, await pickProjectFile(picker, title));
    return true;
  } catch (error) {
    if ((error as Error).name === 'AbortError') return false;
    throw error;
  }
}

/** With its version-control repository when the user wants that. */
export const makeProjectFile = (vm: VM): Promise<Blob> =>
  packWithHistory(vm, true, packing => (packing ? collectArchive(packing.pack) : vm.saveProjectSb3()));
