/*
 * Brings a project file from the user's computer into the editor, whether it was picked or
 * dropped, by one common path. That path asks whether the shown project may go, reads the bytes,
 * takes the project out of them and hands it to replaceProject; the embedded repository follows
 * once the project is shown. A handle travels with the file where there is one, so that later
 * saves can write to it. Errors in reading or loading are shown to the user, while a cancelled
 * choice is only logged.
 */
import {useCallback, useEffect} from 'react';
import {useStore} from 'react-redux';
import {isProjectFileName} from '../../common/project-endings';
import {projectInFile} from '../../serialization/unpackager';
import {openGivenFile} from '../base/desktop/file-handle';
import type {ProjectFile} from '../base/project-file';
import {mayReplaceProject, replaceProject, showProjectError} from './load-project';
import {pickAlone} from './one-picker';
import {titleFromFileName} from './project-title';
import {restoreRepository} from './restore-repository';
import {useLatest} from '../../ui/hooks/use-latest';
import type {AppState} from '../base/reducers/app-state';
import {closeFileMenu} from '../base/reducers/menus';
import type {EditorProps, EditorWrapper} from '../base/editor-props';
import {startLoadTiming} from './open-file-timing';

interface ChosenFile {
  file: File;
  handle?: ProjectFile | null;
}

const log = (step: number, ...values: unknown[]): void => console.log(`[SBFileUploader] Step ${step}:`, ...values);

/** Opens projects from the user's computer: those that are picked, and those that are dropped anywhere on the page. */
export const SBFileUploaderHOC: EditorWrapper = Inner =>
  function FileUploader(props) {
    const store = useStore<AppState>();
    const latest = useLatest(props);

    const open = useCallback(
      async (chosen: ChosenFile): Promise<void> => {
        log(3, 'Selected file:', chosen.file.name, chosen.file.size, 'bytes');
        store.dispatch(closeFileMenu());
        // A refusal ends here, before the file is read or a handle is looked for.
        if (!(await mayReplaceProject(store))) return;
        // Started after the question, so that the user's time to answer is not measured.
        const timing = startLoadTiming();
        timing.reach('file-selected');
        try {
          // Must come before the bytes are read, as it may put another File into chosen.
          await findHandle(chosen);
          const bytes = await chosen.file.arrayBuffer();
          timing.reach('file-read');
          let project: ArrayBuffer | Uint8Array = bytes;
          const isShown = await replaceProject(
            store,
            async openProject => {
              // replaceProject calls this function only after the shown project has been kept,
              // which ends that stage.
              timing.reach('restore-point');
              const data = await projectInFile(bytes);
              log(6, 'Project data size:', data.byteLength, 'bytes');
              // False means that another project was asked for meanwhile; null passes that on, and
              // the title and handle of this file are not used.
              if (!(await openProject(data, {vnCanTrustProject: true, mayRecover: true}))) return null;
              timing.reach('vm-load');
              project = data;
              const {name} = chosen.file;
              // Only a name ending in .sb3, in either case, keeps its handle. A project from any
              // other file opens without one, so that saving does not write over that file.
              return {title: titleFromFileName(name), file: /\.sb3$/i.test(name) ? chosen.handle : null};
            },
            {canSave: latest.current.canSave}
          );
          log(6, 'VM loadProject succeeded');
          // Also one that is not written back comes again after a reload.
          if (isShown && chosen.handle?.id) void window.EditorPreload?.openedFile(chosen.handle.id);
          // Under the project, which the user sees by then: there may be a question.
          if (isShown) await restoreRepository(store, project);
          timing.reach('git-import');
        } catch (error) {
          showProjectError(store.dispatch, error);
        }
        // Reached after a failure too; a stage that was not reached is then absent from the
        // report.
        timing.reach('overlay-closed');
        timing.report();
      },
      [store, latest]
    );

    const start = useCallback(async () => {
      log(1, 'Starting file upload process');
      try {
        const {showOpenFilePicker = pageFilePicker()} = latest.current;
        await open(await (showOpenFilePicker ? pickWith(showOpenFilePicker) : pickByInput()));
      } catch (error) {
        // A dismissed picker, the hidden input's cancel event and pickAlone's refusal of a second
        // picker all arrive under this name.
        if ((error as Error).name === 'AbortError') log(2, 'User cancelled file selection');
        else showProjectError(store.dispatch, error);
      }
    }, [open, store, latest]);

    useEffect(() => listenToDrops(file => void open({file})), [open]);
    return <Inner {...props} onStartSelectingFileUpload={start} />;
  };

/** What the desktop application has not picked itself, it reads again: so it knows whether others write there later. */
async function findHandle(chosen: ChosenFile): Promise<void> {
  if (chosen.handle) return;
  const handle = await openGivenFile(chosen.file);
  // Handle and file are replaced together, so that what is read next comes from the handle that is
  // kept.
  if (handle) Object.assign(chosen, {handle, file: await handle.getFile()});
}

type OpenPicker = NonNullable<EditorProps['showOpenFilePicker']>;

function pageFilePicker(): OpenPicker | undefined {
  const {showOpenFilePicker} = window as {showOpenFilePicker?: OpenPicker};
  // The browser's function fails when called without its window, hence bind. On Android, or where
  // the function does not exist, the result is undefined and start falls back to a file input.
  return navigator.userAgent.includes('Android') ? undefined : showOpenFilePicker?.bind(window);
}

async function pickWith(picker: OpenPicker): Promise<ChosenFile> {
  const [handle] = await pickAlone(picker);
  return {file: await handle.getFile(), handle};
}

function pickByInput(): Promise<ChosenFile> {
  const input = Object.assign(document.createElement('input'), {type: 'file'});
  input.style.display = 'none';
  document.body.append(input);
  return new Promise<ChosenFile>((resolve, reject) => {
    input.onchange = () => resolve({file: input.files![0]});
    // Without this the promise would stay pending after a cancelled choice, and the input would
    // stay in the page.
    input.oncancel = () => reject(new DOMException('No file selected', 'AbortError'));
    input.click();
  }).finally(() => input.remove());
}

/** What no other part of the page has taken. The browser would leave the editor to show the file. */
function listenToDrops(open: (file: File) => void): () => void {
  const take = (event: DragEvent): void => {
    const isOnPicker = event.target instanceof HTMLInputElement && event.target.type === 'file';
    // While files are still being dragged the browser reveals only the types, not the files, so
    // this test has to go by 'Files'.
    if (event.defaultPrevented || isOnPicker || !event.dataTransfer?.types.includes('Files')) return;
    // Cancelling dragover is what makes a drop possible. A drop without a project file is
    // cancelled as well, and then nothing opens.
    event.preventDefault();
    // Of several files the first with a project's name is taken: a picture dropped together with
    // a.sb3 is passed over.
    const file = [...event.dataTransfer.files].find(({name}) => isProjectFileName(name));
    if (event.type === 'drop' && file) open(file);
  };
  const types = ['dragenter', 'dragover', 'drop'] as const;
  // Not on the window, where the desktop application refuses what nobody takes.
  for (const type of types) document.addEventListener(type, take);
  return () => {
    for (const type of types) document.removeEventListener(type, take);
  };
}
