/*
 * Draws the window that lists the loaded extensions of the project and lets the user reorder,
 * remove and refresh them. The list is read from the virtual machine by useLoadedExtensions. Ticks
 * and the state of a drag live here; the rows receive them as props and report back through
 * callbacks. The button of a row and the one in the footer both end in askToRemove, which asks if
 * blocks would be lost, has a copy kept in that case, and only then removes.
 */
import {Blocks, RefreshCw, Trash2} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../../../ui/controls/empty-state';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {keepSafe} from '../../../opening-and-saving/load-project';
import shared from '../../../opening-and-saving/project-windows.module.css';
import {showConfirm, whileOpen} from '../../../base/dialogs/simple-dialogs';
import {useAppDispatch, useAppSelector, useVm} from '../../../base/reducers/app-state';
import {closeModal} from '../../../base/reducers/modals';
import {ExtensionRow} from './extension-row';
import {listExtensions, useLoadedExtensions} from './loaded-extensions';
import styles from './extension-manager.module.css';

const messages = {
  title: {id: 'zp.extensionManager.title', defaultMessage: 'Extension Manager'},
  refresh: {id: 'zp.extensionManager.refresh', defaultMessage: 'Refresh'},
  confirmTitle: {id: 'zp.extensionManager.confirmDeleteTitle', defaultMessage: 'Remove extensions?'},
  confirmSingle: {
    id: 'zp.extensionManager.confirmDeleteSingle',
    defaultMessage:
      '{count, plural, one {# block uses} other {# blocks use}} the extension “{name}”. Removing ' +
      'it also deletes those blocks. A restore point keeps the project as it is now. Remove it?'
  },
  confirmMultiple: {
    id: 'zp.extensionManager.confirmDeleteMultiple',
    defaultMessage:
      '{usingCount} of the selected extensions are used by {blockCount} blocks in all. Removing them ' +
      'also deletes those blocks. A restore point keeps the project as it is now. Remove them?'
  },
  confirmNo: {id: 'zp.extensionManager.confirmDeleteNo', defaultMessage: 'No, keep them'},
  confirmYes: {id: 'zp.extensionManager.confirmDeleteYes', defaultMessage: 'Yes, remove'}
} satisfies Record<string, MessageDescriptor>;

/** The extensions of the project: their order, their blocks, and what they may do. */
export default function ExtensionManager() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const projectTitle = useAppSelector(state => state.scratchGui.projectTitle);
  const intl = useIntl();
  // Keep the order as it comes: the index of a row is passed on to reorderExtension, so a list
  // sorted or filtered for display would move the wrong extension.
  const [extensions, readAgain] = useLoadedExtensions(vm, intl);
  // May still hold ids of extensions that have gone since; read selection instead.
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const [dragged, setDragged] = useState<number | null>(null);
  // The row last dragged over. It decides the mark on that row while a drag is on: row 3 held over
  // row 1 gives "above", as 1 < 3, and row 0 held over row 2 gives "below".
  const [target, setTarget] = useState<number | null>(null);
  // Leaves out ticked ids that are no longer loaded, so the footer neither counts nor removes
  // them. The next tick is built from this list too, which clears them from the state.
  const selection = ticked.filter(id => extensions.some(extension => extension.id === id));

  const remove = (ids: readonly string[]): void => {
    vm.removeExtensions(ids);
    // Other rows keep their ticks when one is removed by its own button.
    setTicked(ticked.filter(id => !ids.includes(id)));
    readAgain();
  };
  const askToRemove = async (ids: readonly string[]): Promise<void> => {
    // The project may have got blocks meanwhile.
    const used = listExtensions(vm, intl).filter(({id, blocks}) => ids.includes(id) && blocks > 0);
    // With two used extensions of 3 and 4 blocks this is 7, and the question says that 2 of the
    // selected are used by 7 blocks.
    const count = used.reduce((sum, {blocks}) => sum + blocks, 0);
    // The number of ids chooses the text, not the number in use: with two ticked and one of them
    // in use, the plural question says 1. The name is undefined only when nothing is used, and
    // then the question is not shown.
    const question =
      ids.length === 1
        ? intl.formatMessage(messages.confirmSingle, {name: used[0]?.name, count})
        : intl.formatMessage(messages.confirmMultiple, {usingCount: used.length, blockCount: count});
    const [title, yes, no] = [messages.confirmTitle, messages.confirmYes, messages.confirmNo].map(message =>
      intl.formatMessage(message)
    );
    // Made before the first wait and called after the last one, since the project may change while
    // the question is open or the copy is being kept.
    const isMeant = whileOpen(vm);
    if (used.length) {
      // A no ends it here, before a copy is kept or anything is removed.
      if (!(await showConfirm(title, question, {yes, no, deletes: true}, isMeant))) return;
      // Has to finish before the removal, or the copy could lack the blocks that go with the
      // extensions.
      await keepSafe(vm, projectTitle);
    }
    if (isMeant()) remove(ids);
  };
  // Steps past either end do nothing: the up arrow in row 0 asks for index -1, where extensions
  // holds nothing. The list is not read again here, since useLoadedExtensions listens for
  // EXTENSIONS_REORDERED.
  const move = (from: number, to: number): void => {
    if (from !== to && extensions[to]) vm.extensionManager.reorderExtension(from, to);
  };
  const refresh = (): void => {
    // Not waited for. The reading below shows the state of this moment; later changes can still
    // arrive through the events that useLoadedExtensions listens to.
    void vm.extensionManager.refreshBlocks();
    readAgain();
  };

  const refreshText = intl.formatMessage(messages.refresh);
  return (
    <WindowedModal
      id="extensionManagerModal"
      contentLabel={intl.formatMessage(messages.title)}
      width={680}
      height={560}
      minWidth={500}
      minHeight={420}
      centered
      onRequestClose={() => dispatch(closeModal('extensionManagerModal'))}
    >
      <div className={`${shared['restore-points']} ${styles.manager}`}>
        <div className={shared.toolbar}>
          <h2>
            <FormattedMessage id="zp.extensionManager.loadedHeading" defaultMessage="Loaded extensions" />
          </h2>
          <span>
            <FormattedMessage
              id="zp.extensionManager.summary"
              defaultMessage="{count} extensions · {totalBlocks} blocks"
              values={{count: extensions.length, totalBlocks: extensions.reduce((sum, {blocks}) => sum + blocks, 0)}}
            />
          </span>
          <button type="button" className="icon-button" title={refreshText} aria-label={refreshText} onClick={refresh}>
            <RefreshCw size={16} />
          </button>
        </div>
        {extensions.length === 0 ? (
          <div className={styles.nothing}>
            <EmptyState
              icon={Blocks}
              title={<FormattedMessage id="zp.extensionManager.noneLoaded" defaultMessage="No extensions loaded" />}
              hint={
                <FormattedMessage
                  id="zp.extensionManager.noneLoadedDescription"
                  defaultMessage="Extensions that you add are listed here"
                />
              }
            />
          </div>
        ) : (
          <>
            <div className={shared.list}>
              <table>
                <thead>
                  <tr>
                    <th>
                      <FormattedMessage id="zp.extensionManager.extensionColumn" defaultMessage="Extension" />
                    </th>
                    <th>
                      <FormattedMessage id="zp.extensionManager.blocksColumn" defaultMessage="Blocks" />
                    </th>
                    <th />
                  </tr>
                </thead>
                <tbody>
                  {extensions.map((extension, i) => (
                    <ExtensionRow
                      key={extension.id}
                      extension={extension}
                      isTicked={selection.includes(extension.id)}
                      onTick={isOn =>
                        setTicked(isOn ? [...selection, extension.id] : selection.filter(id => id !== extension.id))
                      }
                      onRemove={() => void askToRemove([extension.id])}
                      isDragged={dragged === i}
                      landing={
                        dragged === null || target !== i || dragged === i ? null : i < dragged ? 'above' : 'below'
                      }
                      onDrag={isHeld => {
                        setDragged(isHeld ? i : null);
                        // Clears the mark of an earlier drag, which would else show up as soon as
                        // the next one starts.
                        setTarget(null);
                      }}
                      onDragOver={() => setTarget(i)}
                      onDrop={() => {
                        // Null when what is dropped is not a row, such as a file or text from
                        // elsewhere.
                        if (dragged !== null) move(dragged, i);
                        setDragged(null);
                      }}
                      onMove={step => move(i, i + step)}
                    />
                  ))}
                </tbody>
              </table>
            </div>
            <footer>
              <FormattedMessage
                id="zp.extensionManager.dragHint"
                defaultMessage="Drag rows to change the order of the extensions"
              />
              <button
                type="button"
                className="button"
                disabled={selection.length === 0}
                onClick={() => void askToRemove(selection)}
              >
                <Trash2 size={16} />
                <FormattedMessage
                  id="zp.extensionManager.deleteSelected"
                  defaultMessage="Remove selected ({count})"
                  values={{count: selection.length}}
                />
              </button>
            </footer>
          </>
        )}
      </div>
    </WindowedModal>
  );
}
