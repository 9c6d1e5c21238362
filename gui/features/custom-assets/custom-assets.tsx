/*
 * Draws the assets window and carries out what the user does in it. The asset manager of the VM
 * owns the files: operations change it, its change event makes useAssets take a new copy of the
 * list, and the folder tree is built again from the names in that copy. Folders exist just as
 * parts of file names, so those without files are kept in the state of this component and are not
 * part of the project. Files come in through the chooser, by pasting or by dropping, and all three
 * ways end in addFiles.
 */
import {Files, FolderPlus, Plus} from 'lucide-react';
import {useEffect, useMemo, useRef, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {getFolder, normalizePath, type CustomAsset} from '../../../project/custom-asset-manager';
import {guiLog} from '../../../ui/desktop/gui-log';
import {useLatest} from '../../../ui/hooks/use-latest';
import {classes} from '../../../ui/styles/classes';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {confirmDeletion, showPrompt} from '../../base/dialogs/simple-dialogs';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {formatLoadSize} from '../../../common/size-text';
import {FolderContent, useFolderDrop, type TreeOperations} from './asset-tree';
import {buildFolderTree, fileNameOf, formatOf, joinPath} from './folder-tree';
import {messages} from './messages';
import {AssetPreview} from './preview';
import styles from './assets-modal.module.css';

/** Shows, adds, arranges and takes out the files that scripts load by name. */
export default function CustomAssets() {
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const assets = useAssets();
  const [folders, setFolders] = useState<readonly string[]>([]);
  // Where chosen and pasted files go; the empty string is the root.
  const [folder, setFolder] = useState('');
  // Holds the asset itself and not its name, so the selection survives a rename.
  const [selected, setSelected] = useState<CustomAsset | null>(null);
  const chooser = useRef<HTMLInputElement>(null);
  const operations = useOperations(setFolder, setSelected);
  const tree = useMemo(() => buildFolderTree(assets, folders), [assets, folders]);
  // Scripts can delete the selected asset at any time. It then drops out of the list, and the
  // preview falls back to its hint without the state being touched.
  const shown = selected && assets.includes(selected) ? selected : null;
  // A drop on the tree itself goes to the root, whichever folder is selected.
  const {isOver, events} = useFolderDrop('', operations);
  usePastedFiles(files => void operations.addFiles(files, folder));

  const addFolder = async (): Promise<void> => {
    const [title, question] = [messages.newFolder, messages.newFolderPrompt].map(one => intl.formatMessage(one));
    // An empty result ends the action, so no folder without a name can appear.
    const name = normalizePath(await showPrompt(title, question));
    if (!name) return;
    const path = joinPath(folder, name);
    // A known path returns the same array, which lets React skip the update. With "ab" selected,
    // the name "c" gives "ab/c".
    setFolders(present => (present.includes(path) ? present : [...present, path]));
    operations.selectFolder(path);
  };
  const size = formatLoadSize(assets.reduce((sum, {asset}) => sum + asset.data.length, 0));
  return (
    <WindowedModal
      id="assetsModal"
      contentLabel={intl.formatMessage(messages.title)}
      width={900}
      height={620}
      minWidth={520}
      minHeight={360}
      resizable
      centered
      onRequestClose={() => dispatch(closeModal('assetsModal'))}
    >
      <div className={styles.body}>
        <div className={styles.toolbar}>
          <button type="button" className="button button-primary" onClick={() => chooser.current!.click()}>
            <Plus size={16} />
            <FormattedMessage {...messages.add} />
          </button>
          <input
            ref={chooser}
            type="file"
            multiple
            hidden
            onChange={({currentTarget}) => {
              // The spread copies the files before the value is cleared, since clearing also
              // empties the input's own list while addFiles is still reading.
              void operations.addFiles([...currentTarget.files!], folder);
              // The same files can be chosen again.
              currentTarget.value = '';
            }}
          />
          <button type="button" className={`button ${styles['folder-button']}`} onClick={addFolder}>
            <FolderPlus size={16} />
            <FormattedMessage {...messages.newFolder} />
          </button>
          <span className={styles.destination}>
            <FormattedMessage {...messages.destination} values={{folder: <code key="folder">/{folder}</code>}} />
          </span>
          <span>
            <FormattedMessage {...messages.total} values={{count: assets.length, size}} />
          </span>
        </div>
        <div className={styles.columns}>
          <div
            className={classes(styles.tree, isOver && styles['is-over'])}
            onClick={() => operations.selectFolder('')}
            {...events}
          >
            {assets.length === 0 && folders.length === 0 ? (
              <div className="empty">
                <Files aria-hidden />
                <p>
                  <FormattedMessage {...messages.none} />
                </p>
              </div>
            ) : (
              <FolderContent folder={tree} depth={0} target={folder} selected={shown} operations={operations} />
            )}
          </div>
          <AssetPreview shown={shown} onDelete={operations.delete} />
        </div>
      </div>
    </WindowedModal>
  );
}

/** The files of the project, at most once a frame: they may come by the hundred. */
function useAssets(): readonly CustomAsset[] {
  // The list is copied on each update because renaming changes an asset in place: with the same
  // array React would see no change, and the memoized tree would keep the old names.
  const {assetManager} = useVm().runtime;
  const [assets, setAssets] = useState<readonly CustomAsset[]>(() => [...assetManager.assets]);
  useEffect(() => {
    let frame = 0;
    const show = (): void => {
      frame = 0;
      setAssets([...assetManager.assets]);
    };
    const request = (): void => {
      // Zero means that no frame is pending. Adding 200 files in one loop therefore requests a
      // single frame and causes one render.
      frame ||= requestAnimationFrame(show);
    };
    // Catches changes made between the first render and this subscription.
    request();
    assetManager.on('change', request);
    return () => {
      assetManager.off('change', request);
      cancelAnimationFrame(frame);
    };
  }, [assetManager]);
  return assets;
}

function useOperations(setFolder: (path: string) => void, setSelected: (asset: CustomAsset | null) => void) {
  const {runtime} = useVm();
  const intl = useIntl();
  // The object stays the same between renders as long as the VM's runtime, the language and the
  // setters do.
  return useMemo((): TreeOperations & {delete: (asset: CustomAsset) => void} => {
    const {assetManager} = runtime;
    const rename = (asset: CustomAsset, name: string): void => {
      // Scripts may have deleted it.
      const index = assetManager.assets.indexOf(asset);
      const before = asset.name;
      assetManager.renameAsset(index, name);
      // The name is read back from the asset, so a rename that changes nothing does not mark the
      // project as changed.
      if (asset.name !== before) runtime.emitProjectChanged();
    };
    return {
      selectFolder(path) {
        setFolder(path);
        setSelected(null);
      },
      // The folder of the file becomes the destination too: after "ab/7.txt" is selected, new
      // files go to "ab".
      selectFile(asset) {
        setFolder(getFolder(asset.name));
        setSelected(asset);
      },
      // The name counts from the file's own folder: "8.txt" for "ab/7.txt" gives "ab/8.txt", and a
      // slash in it leads into a deeper folder.
      rename: (asset, name) => rename(asset, joinPath(getFolder(asset.name), name)),
      // Keeps the last part of the path: "ab/7.txt" moved to the root becomes "7.txt".
      move: (asset, folder) => rename(asset, joinPath(folder, fileNameOf(asset.name))),
      async addFiles(files, folder) {
        // One unreadable file does not hold up the others, and the results keep the order of the
        // files, so the index i fits both lists.
        const contents = await Promise.allSettled(files.map(file => file.arrayBuffer()));
        for (const [i, content] of contents.entries()) {
          const {name} = files[i];
          if (content.status === 'rejected') {
            // A folder that was dropped cannot be read.
            guiLog.error(`could not add custom asset "${name}"`, content.reason);
            continue;
          }
          // Asked for one file at a time, after the previous one was created, so two files of the
          // same name in one batch do not collide.
          const path = assetManager.getUnusedName(joinPath(folder, name));
          assetManager.createAsset(path, new Uint8Array(content.value), formatOf(name));
          runtime.emitProjectChanged();
        }
      },
      async delete(asset) {
        const question = intl.formatMessage(messages.delete, {asset: asset.name});
        const isThere = (): boolean => assetManager.assets.includes(asset);
        if (!(await confirmDeletion(intl.formatMessage(messages.deleteButton), question, isThere))) return;
        // The index is looked up after the question was answered, since the list may have shifted
        // while it was open.
        assetManager.deleteAsset(assetManager.assets.indexOf(asset));
        runtime.emitProjectChanged();
        setSelected(null);
      }
    };
  }, [runtime, intl, setFolder, setSelected]);
}

/** Files that are pasted anywhere on the page come here, and nowhere else. */
function usePastedFiles(add: (files: File[]) => void): void {
  // The listener is attached once, yet the callback depends on the selected folder; the ref hands
  // it the callback of the latest render.
  const latest = useLatest(add);
  useEffect(() => {
    const paste = (event: ClipboardEvent): void => {
      const files = [...(event.clipboardData?.files ?? [])];
      // A paste without files goes on as usual, so text can still be pasted into the name fields.
      if (!files.length) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      latest.current(files);
    };
    // Capturing on the window comes before the handlers further down, which is what lets the stop
    // above keep the editor from pasting blocks. Removal needs the same flag, or the listener
    // would stay.
    window.addEventListener('paste', paste, true);
    return () => window.removeEventListener('paste', paste, true);
  }, [latest]);
}
