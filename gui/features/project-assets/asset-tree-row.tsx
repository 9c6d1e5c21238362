/*
 * Draws one node of the asset tree as a row, and below an open folder its children, by rendering
 * the same component again with a depth one greater. What is open or selected is not kept here:
 * rows read it from the shared TreeState and report clicks, imports and drops through its
 * callbacks. A drag goes another way, through a variable of the module that the row starting the
 * drag fills and the row under the pointer reads. A drop counts when both files belong to the same
 * target and category.
 */
import {
  ChevronDown,
  ChevronRight,
  FileCode,
  FileImage,
  FileMusic,
  FileType,
  Folder,
  FolderOpen,
  Import,
  type LucideIcon
} from 'lucide-react';
import {useState, type DragEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {whileOver} from '../../../ui/hooks/drag-over';
import {Checkbox} from '../../../ui/controls/checkbox';
import {classes} from '../../../ui/styles/classes';
import {flattenAssetTree, type AssetTreeNode, type FileNode, type FolderNode, type Place} from './asset-tree';
import {messages} from './messages';
import styles from './project-assets-manager.module.css';

const icons: Record<FileNode['fileType'], LucideIcon> = {
  image: FileImage,
  audio: FileMusic,
  code: FileCode,
  font: FileType
};

/** What is being dragged in this window. */
let dragged: FileNode | null = null;

export interface TreeState {
  /**
   * Ids of open folders. The children of a folder that is not in here are not rendered at all.
   */
  expanded: ReadonlySet<string>;
  /**
   * Ids of files. The checkbox of a folder has no entry of its own and is worked out from the
   * files below it.
   */
  selected: ReadonlySet<string>;
  isBusy: boolean;
  onToggle: (id: string) => void;
  /**
   * Takes a list, so that a folder can change its whole content in one call.
   */
  onSelect: (files: readonly FileNode[], isSelected: boolean) => void;
  onImport: (place: Place) => void;
  /**
   * `isBehind` is true when the file was dropped on the lower half of `other`, and false for the
   * upper half.
   */
  onMove: (file: FileNode, other: FileNode, isBehind: boolean) => void;
}

interface RowProps<Node> {
  node: Node;
  depth: number;
  state: TreeState;
}

export const AssetTreeRow = ({node, ...others}: RowProps<AssetTreeNode>) =>
  node.kind === 'folder' ? <FolderRow node={node} {...others} /> : <FileRow node={node} {...others} />;

function FolderRow({node, depth, state}: RowProps<FolderNode>) {
  const intl = useIntl();
  const {name, place} = node;
  const label = (message: keyof typeof messages): string => intl.formatMessage(messages[message], {name});
  const isOpen = state.expanded.has(node.id);
  // Files at any depth count, also those in closed folders that have no row at the moment.
  const files = flattenAssetTree(node).map(({file}) => file);
  // With 2 of 3 files selected the box is indeterminate, with 3 of 3 it is checked. An empty
  // folder would have 0 of 0, so the length is tested as well to keep it unchecked.
  const count = files.filter(({id}) => state.selected.has(id)).length;
  const Arrow = isOpen ? ChevronDown : ChevronRight;
  const Picture = isOpen ? FolderOpen : Folder;
  const importLabel = place && label(place.category === 'costumes' ? 'importCostumes' : 'importSounds');
  return (
    <>
      <div className={styles['folder-row']} style={{'--depth': depth} as object} role="treeitem" aria-expanded={isOpen}>
        <button
          type="button"
          className="icon-button"
          aria-label={label(isOpen ? 'collapseFolder' : 'expandFolder')}
          onClick={() => state.onToggle(node.id)}
        >
          <Arrow size={16} />
        </button>
        <Checkbox
          aria-label={label('selectFolder')}
          checked={files.length > 0 && count === files.length}
          indeterminate={count > 0 && count < files.length}
          onChange={event => state.onSelect(files, event.target.checked)}
        />
        <Picture size={16} />
        <b title={name} onClick={() => state.onToggle(node.id)}>
          {name}
        </b>
        <span>
          <FormattedMessage {...messages.fileCount} values={{count: files.length}} />
        </span>
        {place && (
          <button
            type="button"
            className="icon-button"
            title={importLabel}
            aria-label={importLabel}
            disabled={state.isBusy}
            onClick={() => state.onImport(place)}
          >
            <Import size={16} />
          </button>
        )}
      </div>
      {isOpen &&
        node.children.map(child => <AssetTreeRow key={child.id} node={child} depth={depth + 1} state={state} />)}
    </>
  );
}

function FileRow({node, depth, state}: RowProps<FileNode>) {
  const Icon = icons[node.fileType];
  const [side, setSide] = useState<'before' | 'behind' | null>(null);
  const [isDragged, setDragged] = useState(false);
  const isMovable = node.owner !== undefined;
  const sideOf = ({currentTarget, clientY}: DragEvent): 'before' | 'behind' => {
    // A row at top 100 with a height of 32 has its middle at 116: a pointer at 116 still means
    // before, one at 117 behind.
    const {top, height} = currentTarget.getBoundingClientRect();
    return clientY > top + height / 2 ? 'behind' : 'before';
  };
  // Extensions and fonts have no owner, so their undefined ids never equal those of a dragged
  // costume or sound and they refuse it.
  const takes = (): boolean =>
    dragged !== null &&
    dragged.owner?.targetId === node.owner?.targetId &&
    dragged.owner?.category === node.owner?.category;
  return (
    <label
      className={classes(styles['file-row'], side && styles[side], isDragged && styles.dragged)}
      style={{'--depth': depth} as object}
      role="treeitem"
      draggable={isMovable}
      onDragStart={event => {
        // Browsers hide the data of a drag until the drop, so rows that are merely hovered need
        // this variable to know the file.
        dragged = node;
        event.dataTransfer.effectAllowed = 'move';
        event.dataTransfer.setData('text/plain', node.id);
        setDragged(true);
      }}
      onDragEnd={() => {
        // The browser sends this after the drop, so the drop handler still finds the file, and
        // also when the drag is cancelled.
        dragged = null;
        setDragged(false);
      }}
      {...whileOver(event => {
        if (!takes()) return;
        // Without this the browser would refuse a drop here.
        event.preventDefault();
        setSide(sideOf(event));
      })}
      onDragLeave={() => setSide(null)}
      onDrop={event => {
        setSide(null);
        if (!takes()) return;
        event.preventDefault();
        // `takes` has just ruled out null.
        state.onMove(dragged!, node, sideOf(event) === 'behind');
      }}
    >
      <Checkbox
        checked={state.selected.has(node.id)}
        onChange={event => state.onSelect([node], event.target.checked)}
      />
      <Icon size={16} />
      <span title={node.name}>{node.name}</span>
    </label>
  );
}
