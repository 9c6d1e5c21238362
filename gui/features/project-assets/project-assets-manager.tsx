/*
 * Shows the project's files in a window and carries out what the toolbar and the rows ask for:
 * download, import, move and delete. The tree is a snapshot kept in state, so whatever changes the
 * project must be followed by `refresh`, which rebuilds it and clears the selection. Rows get the
 * open and selected ids together with the callbacks in one TreeState object. While a download or
 * an import runs, `work` is set, which disables the toolbar's download and delete buttons and the
 * import buttons of the folders.
 */
import {Download, RefreshCw, Trash2} from 'lucide-react';
import {useEffect, useRef, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {errorText} from '../../../common/error-text';
import {EmptyState} from '../../../ui/controls/empty-state';
import {Spinner} from '../../../ui/controls/spinner';
import {guiLog} from '../../../ui/desktop/gui-log';
import {useLatest} from '../../../ui/hooks/use-latest';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {confirmDeletion, whileOpen} from '../../base/dialogs/simple-dialogs';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {deleteAssets, importAsset, moveAsset, readFile, zipFiles} from './asset-files';
import {buildProjectAssetTree, flattenAssetTree, type FileNode, type Place} from './asset-tree';
import {AssetTreeRow, type TreeState} from './asset-tree-row';
import {sanitizeAssetFileName} from './file-names';
import {messages} from './messages';
import styles from './project-assets-manager.module.css';

const ACCEPTED = {
  sounds: 'audio/*,.wav,.mp3,.ogg,.m4a,.aac',
  costumes: 'image/svg+xml,.svg,.png,.jpg,.jpeg,.bmp,.gif,.webp'
};

/** Every file of the open project as a tree: to take out, bring in, order and delete. */
export default function ProjectAssetsManager() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const title = useAppSelector(state => state.scratchGui.projectTitle);
  const build = () => buildProjectAssetTree(vm, title, intl.formatMessage);
  // React calls `build` for the first render and keeps the result, so later changes of the project
  // show up through `refresh`.
  const [root, setRoot] = useState(build);
  // The ids of the root and the groups are fixed, so these start open and the folders of single
  // targets start closed.
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(
    new Set(['root', 'costumes', 'sounds', 'extensions', 'fonts'])
  );
  const [selected, setSelected] = useState<ReadonlySet<string>>(new Set());
  const [work, setWork] = useState<'busy' | 'importing' | null>(null);
  const [error, setError] = useState('');
  const chooser = useRef<HTMLInputElement>(null);
  // The place whose import button was clicked last. One hidden file input serves all folders, and
  // its change event does not tell which of them opened it.
  const wanted = useRef<Place | null>(null);

  const files = flattenAssetTree(root);
  // Keeps the order of the tree, not the order in which files were ticked.
  const chosen = files.filter(({file}) => selected.has(file.id));
  // The selection has to go, because file ids contain positions and could now point at other
  // files. Open folders stay open, since their ids do not depend on positions. Calling it without
  // an argument also clears an earlier error.
  const refresh = (problem = ''): void => {
    setRoot(build());
    setSelected(new Set());
    setError(problem);
  };
  // `refresh` closes over the title of its render. The listener and a running import outlive that
  // render, so they go through this ref.
  const latest = useLatest(refresh);
  useEffect(() => vm.listen('PROJECT_LOADED', () => latest.current()), [vm, latest]);

  const download = async (list: typeof files, name: string): Promise<void> => {
    setWork('busy');
    setError('');
    try {
      // Compares the arrays by identity: a single selected file is saved as it is, while "Download
      // all" makes an archive even of a single file.
      if (list === chosen && list.length === 1) saveBlobAs(list[0].file.name, await readFile(list[0].file));
      else saveBlobAs(`${sanitizeAssetFileName(name)}.zip`, await zipFiles(list));
    } catch (reason) {
      guiLog.error('project-assets-manager: download failed', reason);
      setError(intl.formatMessage(messages.error, {message: errorText(reason)}));
    }
    // Reached after a failure too, as the catch above does not throw again, so the buttons become
    // usable once more.
    setWork(null);
  };
  // Extensions and fonts have no owner and drop out, so the number in the question can be lower
  // than the number of selected files.
  const deletable = chosen.map(({file}) => file).filter(({owner}) => owner);
  const remove = async (): Promise<void> => {
    const question = intl.formatMessage(messages.confirmDelete, {count: deletable.length});
    if (!(await confirmDeletion(intl.formatMessage(messages.deleteSelected), question, whileOpen(vm)))) return;
    const count = deleteAssets(vm, deletable);
    // A count other than 0 is reported as the number of assets that could not be deleted. The tree
    // is rebuilt in either case, because the others may be gone.
    refresh(count ? intl.formatMessage(messages.deleteFailed, {count}) : '');
  };
  const bringIn = async (given: File[], place: Place): Promise<void> => {
    setWork('importing');
    setError('');
    let problem = '';
    // Files go in one after another, which keeps the order in which they were given. The try is
    // inside the loop, so a broken file does not stop those after it; if several fail, the message
    // of the last one is shown.
    for (const file of given) {
      try {
        await importAsset(vm, file, place);
      } catch (reason) {
        guiLog.error('project-assets-manager: import failed', reason);
        problem = intl.formatMessage(messages.importFailed, {message: errorText(reason)});
      }
    }
    // The problem is handed over here instead of being set before, because `refresh` overwrites
    // the error.
    latest.current(problem);
    setWork(null);
  };
  const state: TreeState = {
    expanded,
    selected,
    isBusy: work !== null,
    // Flips a single folder: an id that is in the set is taken out, a missing one is put in.
    onToggle: id => setExpanded(toggled(expanded, [id], !expanded.has(id))),
    onSelect: (nodes: readonly FileNode[], isSelected) =>
      setSelected(
        toggled(
          selected,
          nodes.map(({id}) => id),
          isSelected
        )
      ),
    onImport(place) {
      wanted.current = place;
      // The accepted types must be set before the click, which opens the chooser with them.
      chooser.current!.accept = ACCEPTED[place.category];
      chooser.current!.click();
    },
    onMove(from, to, isBehind) {
      // Rebuilds only if `moveAsset` reports a change; otherwise the selection is kept.
      if (moveAsset(vm, from, to, isBehind)) refresh();
    }
  };
  return (
    <WindowedModal
      id="projectAssetsManagerModal"
      contentLabel={intl.formatMessage(messages.title)}
      width={900}
      height={620}
      minWidth={540}
      minHeight={380}
      resizable
      centered
      maximizable
      onRequestClose={() => dispatch(closeModal('projectAssetsManagerModal'))}
    >
      <div className={styles.toolbar}>
        <span className={styles.summary}>
          <b title={root.name}>{root.name}</b>
          <span>
            <FormattedMessage {...messages.fileCount} values={{count: files.length}} />
            {' · '}
            <FormattedMessage {...messages.selectedCount} values={{count: chosen.length}} />
          </span>
        </span>
        <button
          type="button"
          className="icon-button"
          title={intl.formatMessage(messages.refresh)}
          aria-label={intl.formatMessage(messages.refresh)}
          onClick={() => refresh()}
        >
          <RefreshCw size={16} />
        </button>
        <button type="button" className="button" disabled={!deletable.length || work !== null} onClick={remove}>
          <Trash2 size={16} />
          <FormattedMessage {...messages.deleteSelected} />
        </button>
        <button
          type="button"
          className="button"
          disabled={!chosen.length || work !== null}
          onClick={() => download(chosen, `${root.name}-selected`)}
        >
          <Download size={16} />
          <FormattedMessage {...messages.downloadSelected} />
        </button>
        <button
          type="button"
          className="button button-primary"
          disabled={!files.length || work !== null}
          onClick={() => download(files, root.name)}
        >
          <Download size={16} />
          <FormattedMessage {...messages.downloadAll} />
        </button>
        <input
          ref={chooser}
          type="file"
          multiple
          hidden
          onChange={({currentTarget}) => {
            // Copied to an array first, because clearing the value below also empties the input's
            // list.
            const given = [...currentTarget.files!];
            // Without this, choosing the same file twice in a row would fire no second change
            // event.
            currentTarget.value = '';
            if (given.length && wanted.current) void bringIn(given, wanted.current);
          }}
        />
      </div>
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      <div className={styles.tree} role="tree">
        {files.length ? (
          <AssetTreeRow node={root} depth={0} state={state} />
        ) : (
          <EmptyState icon={Download} title={<FormattedMessage {...messages.empty} />} />
        )}
      </div>
      {work && (
        <footer className={styles.footer}>
          <Spinner small />
          <FormattedMessage {...messages[work]} />
        </footer>
      )}
    </WindowedModal>
  );
}

function toggled(ids: ReadonlySet<string>, changed: readonly string[], isIn: boolean): ReadonlySet<string> {
  // Works on a copy, since React compares state by identity and would skip the render if the old
  // set were changed in place.
  const result = new Set(ids);
  for (const id of changed) {
    if (isIn) result.add(id);
    else result.delete(id);
  }
  return result;
}
