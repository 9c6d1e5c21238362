/*
 * Draws the folders and files of a project's assets as a tree in which files can be selected,
 * renamed and dragged. FolderContent and FolderNode call each other for every level down, and
 * FileRow ends the branch. Changes are not made here but passed to the TreeOperations of the
 * owner. A dragged file is shared between its row and the folders through the module's variable
 * dragged, set when the drag starts and cleared when it ends. Folders lie inside one another on
 * the page, so handlers stop their events from reaching the outer ones.
 */
import {
  ChevronDown,
  ChevronRight,
  File as FileIcon,
  FileCode,
  FileImage,
  FileMusic,
  FileText,
  Folder as FolderIcon,
  FolderOpen,
  type LucideIcon
} from 'lucide-react';
import {memo, useState, type DragEvent} from 'react';
import {whileOver} from '../../../ui/hooks/drag-over';
import type {CustomAsset} from '../../../project/custom-asset-manager';
import {classes} from '../../../ui/styles/classes';
import {formatLoadSize} from '../../../common/size-text';
import {fileNameOf, sortedFiles, sortedFolders, type Folder} from './folder-tree';
import styles from './assets-modal.module.css';

/**
 * Marks a drag as coming from a row of such a tree. While a drag hovers, browsers reveal its types
 * but not its data, so the type has to be enough.
 */
const ROW = 'application/x-ovelt-asset';
/** What is being dragged in this window. The data of a drag could come from another one. */
let dragged: CustomAsset | null = null;

/**
 * Turns the lists into one entry per format, so that 'mp3' leads to FileMusic. Formats not listed
 * get the plain file icon in FileRow.
 */
const icons: Record<string, LucideIcon> = Object.fromEntries(
  (
    [
      [FileImage, 'png jpg jpeg gif bmp webp svg'],
      [FileMusic, 'wav mp3 ogg'],
      [FileCode, 'json html xml js css'],
      [FileText, 'txt csv md']
    ] as const
  ).flatMap(([icon, formats]) => formats.split(' ').map(format => [format, icon]))
);

export interface TreeOperations {
  selectFolder: (path: string) => void;
  selectFile: (asset: CustomAsset) => void;
  /**
   * The name is that of the file alone, without its folder. NameField reads asset.name right after
   * this call, so the change must have been made by then.
   */
  rename: (asset: CustomAsset, name: string) => void;
  move: (asset: CustomAsset, folder: string) => void;
  addFiles: (files: readonly File[], folder: string) => Promise<void>;
}

/** A folder takes its files, and those of the system. The innermost one under the pointer does. */
export function useFolderDrop(path: string, {move, addFiles}: Pick<TreeOperations, 'move' | 'addFiles'>) {
  const [isOver, setOver] = useState(false);
  return {
    isOver,
    events: {
      ...whileOver(event => {
        const {types} = event.dataTransfer;
        // A row is refused if no drag is under way in this window, and anything else unless it
        // brings files. Returning early leaves the event alone, so the browser allows no drop
        // here.
        if (types.includes(ROW) ? !dragged : !types.includes('Files')) return;
        // Browsers accept a drop only where dragover was cancelled.
        event.preventDefault();
        event.stopPropagation();
        setOver(true);
      }),
      onDragLeave: () => setOver(false),
      onDrop(event: DragEvent) {
        setOver(false);
        const {types, files} = event.dataTransfer;
        // The asset comes from the variable and not from the drag's data, which holds just a name.
        const row = types.includes(ROW) ? dragged : null;
        if (!row && !files.length) return;
        event.preventDefault();
        event.stopPropagation();
        // Dropped files are copied into an array at once, because the drag's data is readable only
        // during the event, whereas addFiles works on afterwards.
        if (row) move(row, path);
        else void addFiles([...files], path);
      }
    }
  };
}

interface ContentProps {
  folder: Folder;
  depth: number;
  /** The folder where new files go. */
  target: string;
  selected: CustomAsset | null;
  operations: TreeOperations;
}

/**
 * Folders come before files. The keys are paths and names, so a renamed file gets a new row, whose
 * field starts out with the new name.
 */
export const FolderContent = ({folder, depth, target, selected, operations}: ContentProps) => (
  <>
    {sortedFolders(folder).map(inner => (
      <FolderNode
        key={inner.path}
        folder={inner}
        depth={depth}
        target={target}
        selected={selected}
        operations={operations}
      />
    ))}
    {sortedFiles(folder).map(asset => (
      <FileRow
        key={asset.name}
        asset={asset}
        name={asset.name}
        depth={depth}
        isSelected={asset === selected}
        operations={operations}
      />
    ))}
  </>
);

/**
 * The drop events sit on the element around the row and the contents, so a drop on a file goes to
 * the folder that holds it.
 */
function FolderNode({folder, depth, ...others}: ContentProps) {
  const {target, operations} = others;
  // Closing removes the contents from the tree, and with them the state of inner folders: these
  // are open again next time.
  const [isOpen, setOpen] = useState(true);
  const {isOver, events} = useFolderDrop(folder.path, operations);
  const Arrow = isOpen ? ChevronDown : ChevronRight;
  const Picture = isOpen ? FolderOpen : FolderIcon;
  return (
    <div
      className={classes(styles.folder, folder.path === target && styles['is-target'], isOver && styles['is-over'])}
      onClick={event => {
        // Otherwise the click would go on to the folders around this one, and the outermost would
        // end up selected.
        event.stopPropagation();
        operations.selectFolder(folder.path);
      }}
      {...events}
    >
      <div className={styles.row} style={{'--depth': depth} as object}>
        <button
          type="button"
          className="icon-button"
          aria-expanded={isOpen}
          aria-label={folder.name}
          onClick={event => {
            // The arrow opens and closes without selecting the folder.
            event.stopPropagation();
            setOpen(!isOpen);
          }}
        >
          <Arrow size={16} />
        </button>
        <Picture size={16} />
        <b>{folder.name}</b>
      </div>
      {isOpen && <FolderContent folder={folder} depth={depth + 1} {...others} />}
    </div>
  );
}

interface FileRowProps {
  asset: CustomAsset;
  /** Its whole path, which changes under the same asset. */
  name: string;
  depth: number;
  isSelected: boolean;
  operations: TreeOperations;
}

/**
 * memo compares props one by one. As an asset keeps its identity when its name changes, the name
 * is passed separately to make the difference visible. Rows are skipped only as long as operations
 * stays the same object.
 */
const FileRow = memo(({asset, name, depth, isSelected, operations}: FileRowProps) => {
  const {dataFormat, data} = asset.asset;
  const Icon = icons[dataFormat] ?? FileIcon;
  const [isDragged, setDragged] = useState(false);
  return (
    <div
      className={classes(
        styles.row,
        styles['is-file'],
        isSelected && styles['is-selected'],
        isDragged && styles.dragged
      )}
      style={{'--depth': depth} as object}
      draggable
      onClick={event => {
        event.stopPropagation();
        operations.selectFile(asset);
      }}
      // Keys reach the row by its name.
      onFocus={() => operations.selectFile(asset)}
      onDragStart={event => {
        dragged = asset;
        // The folders look for the type alone; the name is not read back from the drag.
        event.dataTransfer.setData(ROW, name);
        event.dataTransfer.effectAllowed = 'move';
        setDragged(true);
      }}
      onDragEnd={() => {
        // A drag's end is reported after the drop, so the folder could still read the asset.
        dragged = null;
        setDragged(false);
      }}
    >
      <Icon size={16} />
      <NameField asset={asset} name={name} onRename={operations.rename} />
      <span>{formatLoadSize(data.length)}</span>
    </div>
  );
});
FileRow.displayName = 'FileRow';

/** A file gets its new name when the field is left. Escape takes back what was typed. */
function NameField({asset, name, onRename}: {asset: CustomAsset; name: string; onRename: TreeOperations['rename']}) {
  return (
    <input
      className={styles.name}
      aria-label={name}
      title={name}
      defaultValue={fileNameOf(name)}
      spellCheck={false}
      onBlur={({currentTarget: field}) => {
        // Compares with the asset's present name, so leaving the field unchanged, or after Escape,
        // renames nothing.
        if (field.value !== fileNameOf(asset.name)) onRename(asset, field.value);
        // Of the name that was wanted, not all may be possible.
        field.value = fileNameOf(asset.name);
      }}
      onKeyDown={event => {
        // While an input method composes text, Enter and Escape belong to it and must not end the
        // editing.
        if (event.nativeEvent.isComposing) return;
        if (event.key === 'Escape') {
          // The window stays.
          event.preventDefault();
          // Has to precede the blur below, whose handler would otherwise take the typed text as
          // the new name.
          event.currentTarget.value = fileNameOf(asset.name);
        }
        if (event.key === 'Escape' || event.key === 'Enter') event.currentTarget.blur();
      }}
    />
  );
}
