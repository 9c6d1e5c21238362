/*
 * Fits the general tile to sprites, costumes and sounds. It works out the picture, fetches further
 * menu entries from listPoints, and sends drags and hovers to the store.
 */
import {memo, type ReactElement} from 'react';
import type {AssetRecord} from '../../../project/records';
import {Tile, type TileProps} from '../../../ui/tiles/tile';
import type {DragType} from '../../base/drag-type';
import {CollabTileBadges} from '../../base/rooms/presence-badges';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {setHoveredSprite} from '../../base/reducers/editor/hovered-target';
import {updateAssetDrag} from '../../base/reducers/editor/asset-drag';
import {costumeDataUriCache} from './costume-data-uri-cache';
import {MenuEntries} from './folder-tile';
import {listKindOf, listPoints} from './list-points';

/**
 * The omitted props are set by the component itself; the others pass through to Tile. The cast
 * behind memo restores the Id parameter, which memo would lose.
 */
export interface SpriteSelectorItemProps<Id extends string | number = string | number> extends Omit<
  TileProps<Id, DragType>,
  'picture' | 'onDrag' | 'onHover'
> {
  /**
   * Counts only without a costumeURL. With neither of them the tile gets no picture.
   */
  asset?: AssetRecord | null;
  /** In place of the asset's own picture. */
  costumeURL?: string;
}

/** The tile of a sprite, costume or sound. It tells the editor what is dragged, and where the pointer is. */
export const SpriteSelectorItem = memo(<Id extends string | number>(props: SpriteSelectorItemProps<Id>) => {
  const {asset, costumeURL, ...tile} = props;
  const vm = useVm();
  const dispatch = useAppDispatch();
  // The menu lookup goes through listKindOf, which knows sprites, costumes and sounds, so dragType
  // has to be one of these.
  return (
    <Tile
      {...tile}
      moreEntries={() => <MenuEntries entries={listPoints.tileMenu.run(listKindOf(tile.dragType), tile.index)} />}
      badges={<CollabTileBadges id={tile.id} />}
      picture={costumeURL ?? (asset ? costumeDataUriCache(asset, vm.renderer?.customFonts) : undefined)}
      onDrag={drag => dispatch(updateAssetDrag(drag))}
      onHover={id => dispatch(setHoveredSprite(id))}
    />
  );
}) as unknown as <Id extends string | number>(props: SpriteSelectorItemProps<Id>) => ReactElement;
