/*
 * Renders nested nodes as a tree of buttons, in which a level renders itself again for each open
 * folder. Clicks open files or toggle folders in the shared store, while the menu is left to a
 * callback from the explorer. The attributes on a row are more than decoration: the explorer reads
 * data-folder to find where a drop goes, and the arrow keys read the aria values to learn which
 * rows are open and how deep they lie.
 */
import {ChevronDown, ChevronRight, File, FileCode, Folder, FolderOpen} from 'lucide-react';
import type {CSSProperties, KeyboardEvent, MouseEvent} from 'react';
import {classes} from '../../../../ui/styles/classes';
import {isEditable, isSource} from '../files';
import {startDrag} from '../groups/drags';
import {currentFile} from '../groups/layout';
import {useBench, useWorkbench} from '../use-workbench';
import {expandedFolders} from './expanded-folders';
import type {Item, TreeNode} from './tree';
import styles from './explorer.module.css';

interface LevelProps {
  nodes: readonly TreeNode[];
  depth: number;
  expanded: ReadonlySet<string>;
  /**
   * Empty for the top and null for no drag; neither equals a folder's path, so no row is marked
   * then.
   */
  dropTarget: string | null;
  onMenu: (event: MouseEvent | KeyboardEvent, item: Item) => void;
}

export const FileTree = (props: Omit<LevelProps, 'depth'>) => (
  <div className={styles.tree} role="tree" onKeyDown={moveFocus}>
    <Level {...props} depth={0} />
  </div>
);

function Level({nodes, depth, expanded, dropTarget, onMenu}: LevelProps) {
  const workbench = useWorkbench();
  const current = useBench(({layout}) => currentFile(layout));
  return nodes.map(node => {
    const {path, name, type} = node;
    const isOpen = type === 'folder' && expanded.has(path);
    const isCurrent = path === current;
    const Icon = type === 'folder' ? (isOpen ? FolderOpen : Folder) : isSource(path) ? FileCode : File;
    const Chevron = isOpen ? ChevronDown : ChevronRight;
    // Only folders at the top are looked up, where name and path are the same. A name that is
    // found appears in small print beside the folder's own.
    const sprite = type === 'folder' && depth === 0 && workbench.nameOfFolder(name);
    return (
      <div key={path} role="none">
        <button
          type="button"
          role="treeitem"
          aria-level={depth + 1}
          aria-expanded={type === 'folder' ? isOpen : undefined}
          aria-selected={isCurrent}
          aria-disabled={type === 'file' && !isEditable(path)}
          className={classes(
            styles[type],
            isCurrent && styles['is-current'],
            type === 'folder' && path === dropTarget && styles['is-target']
          )}
          style={{'--depth': depth} as CSSProperties}
          title={path}
          data-folder={type === 'folder' ? path : undefined}
          draggable
          onDragStart={event => {
            startDrag(event, {kind: 'explorer', path, type});
            // A page that changes at once would end the drag.
            if (type === 'file') setTimeout(() => workbench.update({isDragging: true}));
          }}
          onDragEnd={() => workbench.update({isDragging: false})}
          onContextMenu={event => onMenu(event, {path, type})}
          onKeyDown={event => {
            // Opens the whole menu at this row, not the name field directly. Other keys rise to
            // the tree's own handler.
            if (event.key === 'F2') onMenu(event, {path, type});
          }}
          onClick={() => {
            if (type === 'folder') expandedFolders.toggle(path);
            else void workbench.openFile(path);
          }}
        >
          {type === 'folder' && <Chevron size={14} />}
          <Icon size={16} />
          <span>{name}</span>
          {sprite && <small>{sprite}</small>}
        </button>
        {isOpen && <Level nodes={node.children} depth={depth + 1} {...{expanded, dropTarget, onMenu}} />}
      </div>
    );
  });
}

/** Up and down go from row to row; right opens a folder, left closes it or goes to the one around. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  // Closed folders render no children, so this list holds just the rows that are unfolded, from
  // top to bottom, and neighbours in it are neighbours on the screen.
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="treeitem"]')];
  const at = rows.indexOf(event.target as HTMLElement);
  // Combinations with these keys are left to the browser and to other shortcuts.
  if (at < 0 || event.ctrlKey || event.altKey || event.metaKey) return;
  const row = rows[at];
  const level = Number(row.ariaLevel);
  const isOpen = row.ariaExpanded === 'true';
  const move: Record<string, () => void> = {
    ArrowDown: () => rows[at + 1]?.focus(),
    ArrowUp: () => rows[at - 1]?.focus(),
    Home: () => rows[0].focus(),
    End: () => rows.at(-1)!.focus(),
    // A file has no expanded state at all, neither "true" nor "false", so Right does nothing on
    // it. Below an open folder the next row is its first child, as no folder is without content.
    ArrowRight: () => (row.ariaExpanded === 'false' ? row.click() : isOpen && rows[at + 1]?.focus()),
    // The nearest row above with a smaller level is the folder around. With Cat (1), assets (2),
    // a.svg (3) and main.plinken (2), Left on main.plinken passes over a.svg and assets and
    // reaches Cat. At level 1 nothing is found and the focus stays.
    ArrowLeft: () =>
      isOpen ? row.click() : rows.findLast((other, i) => i < at && Number(other.ariaLevel) < level)?.focus()
  };
  // Keys without a move keep their usual effect, so Enter and Space still press the button.
  if (!Object.hasOwn(move, event.key)) return;
  event.preventDefault();
  event.stopPropagation();
  move[event.key]();
}
