/*
 * Shows the project's extensions in a window where they can be ticked, removed and reordered. The
 * list comes from useLoadedExtensions, and changes go to the VM rather than to a list kept here.
 * Removal takes two paths: extensions without blocks go at once, while one with blocks puts the
 * whole request into `pending`, which shows the question until the user answers. Dragging is kept
 * as two indexes, the row held and the row under it, and ends in the same `move` that single steps
 * use.
 */
import {Blocks, RotateCw, Trash2, TriangleAlert} from 'lucide-react';
import {useEffect, useRef, useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../../ui/controls/empty-state';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import shared from '../../opening-and-saving/project-windows.module.css';
import {useAppDispatch, useVm} from '../../reducers/app-state';
import {closeModal} from '../../reducers/modals';
import {ExtensionRow} from './extension-row';
import {listExtensions, useLoadedExtensions, type LoadedExtension} from './loaded-extensions';
import styles from './extension-manager.module.css';

const messages = {
  title: {id: 'zp.extensionManager.title', defaultMessage: 'Extension Manager'},
  refresh: {id: 'zp.extensionManager.refresh', defaultMessage: 'Refresh'},
  confirmTitle: {id: 'zp.extensionManager.confirmDeleteTitle', defaultMessage: 'Remove extensions?'},
  confirmSingle: {
    id: 'zp.extensionManager.confirmDeleteSingle',
    defaultMessage:
      '{count, plural, one {# block uses} other {# blocks use}} the extension “{name}”. Removing ' +
      'it also deletes those blocks. Remove it?'
  },
  confirmMultiple: {
    id: 'zp.extensionManager.confirmDeleteMultiple',
    defaultMessage:
      '{usingCount} of the selected extensions are used by {blockCount} blocks in all. Removing them ' +
      'also deletes those blocks. Remove them?'
  }
} satisfies Record<string, MessageDescriptor>;

/** The extensions of the project: their order, their blocks, and what they may do. */
export default function ExtensionManager() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const [extensions, readAgain] = useLoadedExtensions(vm, intl);
  // Ids rather than indexes, so ticks stay with their extensions when rows change places.
  const [ticked, setTicked] = useState<readonly string[]>([]);
  // Index of the held row, null when none is held. Together with `target` it places the landing
  // mark: row 3 held over row 1 marks row 1 'above', row 1 held over row 3 marks row 3 'below'. A
  // row held over itself has no mark.
  const [dragged, setDragged] = useState<number | null>(null);
  const [target, setTarget] = useState<number | null>(null);
  const [pending, setPending] = useState<LoadedExtension[] | null>(null);
  // An extension can disappear by other means while its id is still ticked. Such ids are left out
  // here, so the count on the button and the removal cover only rows in the list.
  const selection = ticked.filter(id => extensions.some(extension => extension.id === id));

  // Removes without asking, so callers must have settled the question of blocks first. The list is
  // read after the VM has changed; the other order would read the removed extensions once more.
  const remove = (ids: readonly string[]): void => {
    vm.removeExtensions(ids);
    setTicked(ticked.filter(id => !ids.includes(id)));
    readAgain();
  };
  const askToRemove = (ids: readonly string[]): void => {
    // The project may have got blocks meanwhile.
    const wanted = listExtensions(vm, intl).filter(({id}) => ids.includes(id));
    // One extension in use is enough to ask about all of them: with 0 and 4 blocks, both wait for
    // the answer and neither is removed before it.
    if (wanted.some(({blocks}) => blocks > 0)) setPending(wanted);
    else remove(ids);
  };
  const move = (from: number, to: number): void => {
    // `to` may lie outside the list, as a step up from the first row gives -1 and a step down from
    // the last gives the length. There is no extension at either, so nothing moves.
    if (from !== to && extensions[to]) vm.extensionManager.reorderExtension(from, to);
  };
  const refresh = (): void => {
    void vm.extensionManager.refreshBlocks();
    readAgain();
  };

  const refreshText = intl.formatMessage(messages.refresh);
  return (
    <>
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
            <button
              type="button"
              className="icon-button"
              title={refreshText}
              aria-label={refreshText}
              onClick={refresh}
            >
              <RotateCw size={16} />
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
                        onRemove={() => askToRemove([extension.id])}
                        isDragged={dragged === i}
                        landing={
                          dragged === null || target !== i || dragged === i ? null : i < dragged ? 'above' : 'below'
                        }
                        onDrag={isHeld => {
                          setDragged(isHeld ? i : null);
                          // Cleared at the start and the end of a drag, or the row last passed
                          // over would have a mark as soon as another is picked up.
                          setTarget(null);
                        }}
                        onDragOver={() => setTarget(i)}
                        onDrop={() => {
                          // `dragged` is null when what is dropped did not start as a row of this
                          // table, and then there is nothing to move.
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
                  onClick={() => askToRemove(selection)}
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
      {pending && (
        <Question
          extensions={pending}
          onClose={() => setPending(null)}
          onConfirm={() => {
            // `pending` in this closure keeps the list that the question was about, so closing
            // first loses nothing.
            setPending(null);
            remove(pending.map(({id}) => id));
          }}
        />
      )}
    </>
  );
}

interface QuestionProps {
  extensions: readonly LoadedExtension[];
  onClose: () => void;
  onConfirm: () => void;
}

/**
 * Asks before blocks are deleted. Closing the window counts as keeping the extensions, since it
 * calls the same onClose as the button for no.
 */
function Question({extensions, onClose, onConfirm}: QuestionProps) {
  const {formatMessage} = useIntl();
  const title = formatMessage(messages.confirmTitle);
  // With blocks of 3, 0 and 5, the message for several says that 2 of the extensions are used by 8
  // blocks. A single extension gets the message with its name.
  const blockCount = extensions.reduce((sum, {blocks}) => sum + blocks, 0);
  const keep = useRef<HTMLButtonElement>(null);
  // The answer that keeps everything gets the focus as the question opens, so that Enter or Space
  // pressed out of habit removes nothing.
  useEffect(() => keep.current!.focus(), []);
  return (
    <WindowedModal
      id="extensionManagerConfirmDelete"
      contentLabel={title}
      className="fits-content"
      width={420}
      height={200}
      minWidth={380}
      minHeight={200}
      centered
      resizable={false}
      minimizable={false}
      maximizable={false}
      onRequestClose={onClose}
    >
      <div className={styles.question}>
        <TriangleAlert aria-hidden />
        <div>
          <b>{title}</b>
          <p>
            {extensions.length === 1
              ? formatMessage(messages.confirmSingle, {name: extensions[0].name, count: blockCount})
              : formatMessage(messages.confirmMultiple, {
                  usingCount: extensions.filter(({blocks}) => blocks > 0).length,
                  blockCount
                })}
          </p>
        </div>
        <footer>
          <button ref={keep} type="button" className="button" onClick={onClose}>
            <FormattedMessage id="zp.extensionManager.confirmDeleteNo" defaultMessage="No, keep them" />
          </button>
          <button type="button" className="button button-danger" onClick={onConfirm}>
            <FormattedMessage id="zp.extensionManager.confirmDeleteYes" defaultMessage="Yes, remove" />
          </button>
        </footer>
      </div>
    </WindowedModal>
  );
}
