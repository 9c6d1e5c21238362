import {nextPaint} from '../../common/turns';
import type {Store} from 'redux';
import {prepareSave} from '../base/finish-edits';
import {openText} from '../base/open-text';
import type {ProjectFile, SavePicker} from '../base/project-file';
import type {SaveWishes} from '../base/commands/operations';
import {
  getSavePicker,
  makeProjectFile,
  pickProjectFile,
  projectFileName,
  watchChanges,
  writeProject
} from './write-file';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {closeAlertById, showTimedAlert} from '../base/reducers/alerts';
import type {AppState} from '../base/reducers/app-state';
import {setProjectUnchanged} from '../base/reducers/editor/project-changed';
import {setProjectTitle} from '../base/reducers/editor/project-title';
import {isShowingProject} from '../base/reducers/project-state';
import {setFileHandle} from '../base/reducers/zp';
import {shortTitle} from './project-title';
import {showFailure} from './show-failure';

export interface SaveOptions {
  showSaveFilePicker?: SavePicker;
  onSaveFinished?: () => void;
}
/** Answers whether the project has been saved. */
type Operation = (wishes?: SaveWishes) => Promise<boolean>;

/** Without a picker there is only `smartSave`, which downloads. */
export interface FileOperations {
  available: boolean;
  /** Of the file that the next save writes into. */
  name?: string | null;
  saveAsNew?: Operation;
  saveToLastFile?: Operation;
  saveToLastFileOrNew?: Operation;
  smartSave: Operation;
}

interface SaveOperations {
  download: Operation;
  file: FileOperations;
}

/** What saves the shown project to the user's computer. The operations never reject: alerts tell the user. */
export function createSaveOperations(store: Store<AppState>, options: SaveOptions = {}): SaveOperations {
  const {showSaveFilePicker: picker = getSavePicker(), onSaveFinished} = options;
  const gui = (): AppState['scratchGui'] => store.getState().scratchGui;

  const operation =
    (save: (wishes: SaveWishes) => Promise<unknown>): Operation =>
    async (wishes = {}) => {
      if (!isShowingProject(gui().projectState.loadingState)) return false;
      try {
        // The few minutes between automatic saves are no reason to end a game that runs.
        if (!wishes.isQuiet) await openText()?.apply();
        await save(wishes);
        return true;
      } catch (error) {
        if ((error as Error | null)?.name === 'AbortError') {
          // The user has cancelled the picker, or leaves the file to those who have changed it.
          store.dispatch(closeAlertById('saving'));
        } else {
          showFailure(store.dispatch, 'savingError', error);
        }
        return false;
      }
    };

  /** Tells the user how the save goes. Answers whether the saved project is still the one shown. */
  const report = async (save: () => Promise<void>, {isQuiet = false}: SaveWishes): Promise<boolean> => {
    const {vm} = gui();
    // Its text may be applied meanwhile, which is another load.
    const {project} = vm.lastLoad;
    const isSame = (): boolean => vm.lastLoad.project === project;
    if (!isQuiet) {
      showTimedAlert(store.dispatch, 'saving');
      // Saving takes all of the page's time at first: the alert has to be there before.
      await nextPaint();
    }
    await prepareSave(vm);
    // That of a large project takes seconds: another one may be there already, to which the file does not belong.
    if (!isSame() || !isShowingProject(gui().projectState.loadingState)) {
      throw new Error('Another project is being loaded');
    }
    const hasChanged = watchChanges(vm);
    await save().finally(hasChanged);
    const isChanged = hasChanged() || openText()?.isWaiting();
    const isShown = isSame();
    if (isShown && !isChanged) store.dispatch(setProjectUnchanged());
    if (!isQuiet) {
      showTimedAlert(store.dispatch, isShown && isChanged ? 'zpSavedBeforeChanges' : 'zpSaveToDiskSuccess');
    }
    onSaveFinished?.();
    return isShown;
  };

  const write = (file: ProjectFile, wishes: SaveWishes): Promise<boolean> =>
    report(() => writeProject(gui().vm, file, !wishes.isQuiet), wishes);

  const download = operation(wishes =>
    report(async () => {
      saveBlobAs(projectFileName(gui().projectTitle), await makeProjectFile(gui().vm));
    }, wishes)
  );
  if (!picker) return {download, file: {available: false, smartSave: download}};

  const saveAsNew = operation(async wishes => {
    const file = await pickProjectFile(picker, gui().projectTitle);
    if (!(await write(file, wishes))) return;
    store.dispatch(setFileHandle(file));
    const [, title] = /^(.+)\.sb[23]?$/.exec(file.name) ?? [];
    if (title) store.dispatch(setProjectTitle(shortTitle(title)));
  });
  const saveToLastFile = operation(wishes => {
    const {fileHandle} = gui().zp;
    if (!fileHandle) throw new DOMException('The project has no file yet', 'AbortError');
    return write(fileHandle, wishes);
  });
  const saveToLastFileOrNew: Operation = wishes => (gui().zp.fileHandle ? saveToLastFile(wishes) : saveAsNew(wishes));
  return {
    // Of a download nobody learns whether the user has cancelled it. Later saves go where this one went.
    download: saveAsNew,
    file: {available: true, saveAsNew, saveToLastFile, saveToLastFileOrNew, smartSave: saveToLastFileOrNew}
  };
}
