/*
 * Draws the scrolling list of sprite tiles, followed by a tile for each folder. SortableHOC
 * supplies the drag state and the places: `placeOf` leads from an index in `items` to a position,
 * and `ordering` rearranges the positions while a sprite is dragged. Tiles are mapped in the order
 * of `items` and only told their place, so one that moves or is hidden keeps its component. Clicks
 * go to `operations`, which must stay the same object for `memo` to spare the list a render.
 */
import {memo, useState} from 'react';
import {classes} from '../../../ui/styles/classes';
import {DragType} from '../../base/drag-type';
import {useAppSelector} from '../../base/reducers/app-state';
import type {TargetRecord} from '../../base/reducers/editor/targets';
import {FolderTile} from '../asset-list/folder-tile';
import {SortableHOC, SortableItem, type Sortable} from '../asset-list/sortable-list';
import {SpriteSelectorItem, type SpriteSelectorItemProps} from '../asset-list/sprite-selector-item';
import {ThrottledPropertyHOC} from '../../../ui/tiles/throttled-property';
import {DROP_KINDS} from './drops';
import type {SpriteOperations} from './sprite-operations';
import styles from './sprite-selector.module.css';

/**
 * Made once, outside the components: a HOC called while rendering would give a new component type
 * each time, and React would mount the tiles afresh.
 */
const ThrottledTile = ThrottledPropertyHOC('asset', 500)(SpriteSelectorItem<string>);

/** Of hundreds of sprites that change costumes all the time, only those in view are worth a new picture. */
const SpriteTile = memo(({asset, ...tile}: SpriteSelectorItemProps<string>) => {
  const [isNear, setIsNear] = useState(false);
  const [shown, setShown] = useState<typeof asset>();
  // Setting state while rendering makes React run this component again before it goes on to the
  // children. The comparison ends the loop, as nothing is set once `shown` equals `asset`. A tile
  // that is no longer near keeps its last picture, and one that never was has `undefined`.
  if (isNear && shown !== asset) setShown(asset);
  return <ThrottledTile {...tile} asset={shown} onNear={setIsNear} />;
});

interface SpriteListProps extends Sortable {
  dragType: DragType;
  /**
   * The index in this array is what a tile gets as `index`, and what `placeOf` and the members of
   * a folder refer to.
   */
  items: readonly TargetRecord[];
  selectedId: string | null;
  operations: SpriteOperations;
}

/** One tile a sprite, in the order that the user gave them. */
export const SpriteList = SortableHOC(
  memo((props: SpriteListProps) => {
    const {items, selectedId, operations, ordering, draggingIndex, draggingType, placeOf, folders} = props;
    const hovered = useAppSelector(state => state.scratchGui.hoveredTarget);
    const areBlocksOverGui = useAppSelector(state => state.scratchGui.blockDrag);
    // Only a dragged sprite shifts the tiles. With `ordering` [1, 0, 2] the tile at position 0 is
    // then shown at `indexOf(0)`, which is 1; during other drags it stays at 0.
    const isSorting = draggingType === DragType.SPRITE;
    return (
      <div
        ref={props.containerRef}
        className={classes(styles['scroll-wrapper'], draggingType === DragType.BACKPACK_SPRITE && styles.dragging)}
      >
        <div className={styles['items-wrapper']}>
          {items.map(({id, name, costume}, index) => {
            // Nobody reads the name of a hidden tile, but another one would draw that anew.
            const {at = -1, label = name, folder} = placeOf.get(index) ?? {};
            const isOther = id !== selectedId;
            const isReceived = isOther && hovered.receivedBlocks && hovered.sprite === id;
            // Dragged blocks raise neither the selected tile nor one that has received them, but
            // an item of a kind in DROP_KINDS raises the selected tile too. Where both flags hold,
            // the class for received wins below.
            const isRaised = (areBlocksOverGui && isOther && !isReceived) || DROP_KINDS.includes(draggingType!);
            return (
              <SortableItem
                key={id}
                index={isSorting ? ordering.indexOf(at) : at}
                isHidden={at < 0}
                className={classes(
                  styles['sprite-wrapper'],
                  folder !== undefined && styles['is-in-folder'],
                  isSorting && at === draggingIndex && styles.placeholder
                )}
                onAddSortable={props.onAddSortable}
                onRemoveSortable={props.onRemoveSortable}
              >
                <SpriteTile
                  id={id}
                  index={index}
                  name={label}
                  asset={costume?.asset}
                  selected={!isOther}
                  className={isReceived ? styles.received : isRaised ? styles.raised : ''}
                  dragType={DragType.SPRITE}
                  dragPayload={id}
                  onClick={operations.select}
                  onDeleteButtonClick={operations.delete}
                  onDuplicateButtonClick={operations.duplicate}
                  onExportButtonClick={operations.export}
                />
              </SortableItem>
            );
          })}
          {folders.map(({at, members, ...folder}) => (
            <SortableItem
              key={folder.folder}
              index={isSorting ? ordering.indexOf(at) : at}
              className={folder.isOpen ? styles['is-in-folder'] : undefined}
              onAddSortable={props.onAddSortable}
              onRemoveSortable={props.onRemoveSortable}
            >
              <FolderTile
                {...folder}
                kind="sprite"
                count={members.length}
                pictures={members.map(index => items[index]?.costume ?? undefined)}
              />
            </SortableItem>
          ))}
        </div>
      </div>
    );
  })
);
