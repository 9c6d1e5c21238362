/*
 * Shows the project's files as a drop area and turns menu choices and drops into file operations.
 * The file list comes from the workbench's state and the set of open folders from a store outside
 * React; both go down to the tree as props. One set of drag handlers serves all rows and the space
 * around them, so the folder under the pointer is worked out from the event and kept here for the
 * tree to highlight.
 */
import {useState, useSyncExternalStore, type DragEvent} from 'react';
import {whileOver} from '../../../../ui/hooks/drag-over';
import {FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../../ui/styles/classes';
import {parentOf} from '../files';
import {readDrag} from '../groups/drags';
import {messages} from '../messages';
import {useBench, useWorkbench} from '../use-workbench';
import {addFiles, createFile, deleteItem, moveItem, renameItem} from './file-operations';
import {useFileMenu} from './file-menu';
import {expandedFolders} from './expanded-folders';
import {FileTree} from './file-tree';
import {buildTree} from './tree';
import styles from './explorer.module.css';

/** The working tree: its files open here, and can be made, renamed, moved and deleted. */
export function Explorer() {
  const workbench = useWorkbench();
  const {formatMessage} = useIntl();
  const files = useBench(state => state.files);
  const expanded = useSyncExternalStore(expandedFolders.subscribe, expandedFolders.get);
  /** The folder that a dragged item would go into; empty for the top. */
  const [target, setTarget] = useState<string | null>(null);
  // A file made from another file's menu lands beside it: for Cat/main.plinken the folder is Cat.
  // For a folder it lands inside, and without an item at the top.
  const menu = useFileMenu({
    onCreate: (item, name) =>
      void createFile(workbench, item?.type === 'file' ? parentOf(item.path) : (item?.path ?? ''), name),
    onRename: (item, name) => void renameItem(workbench, item, name),
    onDelete: item => void deleteItem(workbench, item)
  });

  // Only the buttons of folders carry data-folder, and the rows of their contents are not inside
  // those buttons. Over a file or blank space this is therefore empty, the top.
  const folderUnder = ({target: element}: DragEvent): string =>
    (element as Element).closest<HTMLElement>('[data-folder]')?.dataset.folder ?? '';
  const drop = (event: DragEvent): void => {
    event.preventDefault();
    setTarget(null);
    workbench.update({isDragging: false});
    const folder = folderUnder(event);
    // Both are read before any waiting, because the browser empties the transfer once the event is
    // over.
    const dropped = [...event.dataTransfer.files];
    const dragged = readDrag(event);
    // Files from the system come first. A dragged tab is of another kind and changes nothing here.
    if (dropped.length) void addFiles(workbench, dropped, folder);
    else if (dragged?.kind === 'explorer') void moveItem(workbench, dragged, folder);
  };

  return (
    <div
      className={classes(styles.explorer, target === '' && styles['is-target'])}
      role="group"
      aria-label={formatMessage(messages.projectFiles)}
      onContextMenu={event => menu.open(event, null)}
      {...whileOver(event => {
        event.preventDefault();
        setTarget(folderUnder(event));
      })}
      onDragLeave={({currentTarget, relatedTarget}) => {
        // Leaving also fires on the way from one row to the next; only a pointer that is really
        // outside clears the mark.
        if (!currentTarget.contains(relatedTarget as Node | null)) setTarget(null);
      }}
      onDrop={drop}
    >
      <h2>
        <FormattedMessage {...messages.explorer} />
      </h2>
      <FileTree nodes={buildTree(files)} expanded={expanded} dropTarget={target} onMenu={menu.open} />
      {menu.element}
    </div>
  );
}
