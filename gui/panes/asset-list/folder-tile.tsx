/*
 * Draws the tile of a folder in an asset list, and the menu rows that folder tiles and item tiles
 * share. The component keeps no open state of its own: isOpen comes in with the place, and a press
 * only runs the toggleFolder point. What the menu offers is likewise whatever the folderMenu point
 * answers.
 */
import {ChevronDown, ChevronRight} from 'lucide-react';
import type {AssetRecord} from '../../../project/records';
import {ContextMenuItem, useContextMenu} from '../../../ui/menus/context-menu';
import {classes} from '../../../ui/styles/classes';
import {useVm} from '../../base/reducers/app-state';
import {costumeDataUriCache} from './costume-data-uri-cache';
import {listPoints, type ListKind, type TileMenuEntry} from './list-points';
import type {FolderPlace} from './places';
import styles from './folder-tile.module.css';

const PICTURES = 4;

/**
 * The members are left out because the tile works from count and pictures and needs no positions.
 */
interface FolderTileProps extends Omit<FolderPlace, 'members'> {
  kind: ListKind;
  count: number;
  pictures: ReadonlyArray<{asset?: AssetRecord | null; url?: string} | undefined>;
}

/** Stands for the items of a folder. A press opens and closes it. */
export function FolderTile({kind, folder, isOpen, count, pictures}: FolderTileProps) {
  const vm = useVm();
  const toggle = (): void => listPoints.toggleFolder.run(kind, folder);
  const {trigger, menu} = useContextMenu(() => <MenuEntries entries={listPoints.folderMenu.run(kind, folder)} />);
  const Chevron = isOpen ? ChevronDown : ChevronRight;
  return (
    <>
      <button
        type="button"
        className={classes('kq-folders-folder', styles.folder, isOpen && styles['is-open'])}
        aria-expanded={isOpen}
        onClick={toggle}
        onKeyDown={event => {
          // Each arrow works only towards the other state: right opens a closed folder, left
          // closes an open one.
          if (event.key === (isOpen ? 'ArrowLeft' : 'ArrowRight')) toggle();
        }}
        {...trigger}
      >
        <span className={styles.pictures}>
          {pictures.slice(0, PICTURES).map((picture, i) => {
            // A given url wins over the asset's picture. Gaps use up a slot: of [undefined, a, b,
            // c, d] only a, b and c are drawn.
            const address =
              picture?.url ?? (picture?.asset && costumeDataUriCache(picture.asset, vm.renderer?.customFonts));
            return address && <img key={i} src={address} alt="" loading="lazy" draggable={false} />;
          })}
        </span>
        <span className={styles.name} title={folder}>
          <Chevron size={12} />
          <span>{folder}</span>
          <span className={styles.count}>{count}</span>
        </span>
      </button>
      {menu}
    </>
  );
}

/**
 * The label is also the React key, so labels within one menu have to differ.
 */
export const MenuEntries = ({entries}: {entries: readonly TileMenuEntry[]}) =>
  entries.map(({label, icon: Icon, isDivided, run}) => (
    <ContextMenuItem key={label} icon={<Icon />} divided={isDivided} onClick={run}>
      {label}
    </ContextMenuItem>
  ));
