import {memo, useEffect, useState, type MouseEvent, type ReactNode, type UIEvent} from 'react';
import type {AssetRecord} from '../../../project/records';
import {ActionMenu, type ActionMenuButton} from '../../../ui/menus/action-menu';
import {classes} from '../../../ui/styles/classes';
import type {DragType} from '../../base/drag-type';
import {getInstance} from '../../base/rooms/current';
import {useAppSelector} from '../../base/reducers/app-state';
import {FolderTile} from './folder-tile';
import {listKindOf, useAddButtons} from './list-points';
import {SortableHOC, SortableItem, type DropRecord, type Sortable} from './sortable-list';
import {SpriteSelectorItem} from './sprite-selector-item';
import styles from './asset-panel.module.css';

/** A costume or sound as its tile shows it. */
export interface AssetItem {
  name: string;
  asset?: AssetRecord | null;
  /** In place of the asset's own picture. */
  url?: string;
  details?: string;
  dragPayload: unknown;
}

/** What happens to an item, by its position. */
interface ItemHandlers {
  onItemClick: (index: number) => void;
  /** Absent where nothing may be deleted. */
  onDeleteClick?: (index: number) => void;
  onDuplicateClick: (index: number) => void;
  onExportClick: (index: number) => void;
}
interface ListProps extends ItemHandlers {
  items: readonly AssetItem[];
  selectedItemIndex: number;
  dragType: DragType;
  /** The ways to add an item, the main one first. */
  buttons: readonly ActionMenuButton[];
}
interface PanelProps extends ListProps {
  onDrop: (drop: DropRecord) => void;
  children?: ReactNode;
}

/** The costumes or sounds of what is being edited, beside the editor of the selected one. */
export function AssetPanel({children, ...list}: PanelProps) {
  const {items, selectedItemIndex: assetIndex} = list;
  // Another target has other items.
  useEffect(() => getInstance()?.setActivity({assetIndex}), [items, assetIndex]);
  return (
    <div className={styles.wrapper}>
      <AssetSelectorList {...list} />
      <div className={styles['detail-area']}>{children}</div>
    </div>
  );
}

/**
 * The find bar and addons go by this structure: panel, list, area, and in that one element for each item. A click on
 * such an element does what one on its tile does, which may not be there: only tiles in view or close to it are.
 */
const AssetSelectorList = SortableHOC(
  memo((props: ListProps & Sortable) => {
    const {items, selectedItemIndex, dragType, ordering, draggingIndex, draggingType, placeOf, folders} = props;
    const isRtl = useAppSelector(state => state.locales.isRtl);
    const isSorting = draggingType === dragType;
    const kind = listKindOf(dragType);
    const [main, ...more] = useAddButtons(kind, props.buttons);
    const {isNear, onScroll} = useNearItems();
    const click = ({target, currentTarget}: MouseEvent): void => {
      const index = [...currentTarget.children].indexOf(target as Element);
      if (index >= 0 && index < items.length) props.onItemClick(index);
    };
    return (
      <div ref={props.containerRef} className={styles.list}>
        <div className={styles.items} onScroll={onScroll} onClick={click}>
          {items.map(({name, asset, url, details, dragPayload}, index) => {
            const {at = -1, label = '', folder} = placeOf.get(index) ?? {};
            return (
              <SortableItem
                key={name}
                index={isSorting ? ordering.indexOf(at) : at}
                isHidden={at < 0}
                className={classes(
                  styles.item,
                  folder !== undefined && styles['is-in-folder'],
                  isSorting && at === draggingIndex && styles.placeholder
                )}
                onAddSortable={props.onAddSortable}
                onRemoveSortable={props.onRemoveSortable}
              >
                {at >= 0 && (isNear(at) || index === selectedItemIndex || at === draggingIndex) && (
                  <SpriteSelectorItem
                    id={index}
                    index={index}
                    name={label}
                    number={index + 1}
                    asset={asset}
                    costumeURL={url}
                    details={details}
                    selected={index === selectedItemIndex}
                    className={styles.tile}
                    dragType={dragType}
                    dragPayload={dragPayload}
                    onClick={props.onItemClick}
                    onDeleteButtonClick={props.onDeleteClick}
                    onDuplicateButtonClick={props.onDuplicateClick}
                    onExportButtonClick={props.onExportClick}
                  />
                )}
              </SortableItem>
            );
          })}
          {folders.map(({at, members, ...folder}) => (
            <SortableItem
              key={`${folder.folder}//`}
              index={isSorting ? ordering.indexOf(at) : at}
              className={classes(styles.item, folder.isOpen && styles['is-in-folder'])}
              onAddSortable={props.onAddSortable}
              onRemoveSortable={props.onRemoveSortable}
            >
              <FolderTile
                {...folder}
                kind={kind}
                count={members.length}
                pictures={members.map(index => items[index])}
              />
            </SortableItem>
          ))}
        </div>
        {main && (
          <ActionMenu
            {...main}
            onClick={main.onClick!}
            className={styles['add-button']}
            moreButtons={more}
            tooltipPlace={isRtl ? 'left' : 'right'}
          />
        )}
      </div>
    );
  })
);

/** From one item to the next, in pixels, as the style sheet has it. */
const PITCH = 98;
/** So many more than fit are there on either side, and they change in steps of half as many. */
const MARGIN = 12;

function useNearItems() {
  const [first, setFirst] = useState(0);
  const last = first + Math.ceil(innerHeight / PITCH) + MARGIN;
  return {
    isNear: (index: number): boolean => index >= first - MARGIN && index <= last,
    onScroll({currentTarget}: UIEvent): void {
      const step = MARGIN / 2;
      setFirst(Math.floor(currentTarget.scrollTop / PITCH / step) * step);
    }
  };
}
