import {noDrag, type TileDrag} from '../../../../ui/tiles/tile-drag';
import type {DragType} from '../../drag-type';
import {reducerTable} from '../reducer-table';

/** What is being dragged out of a list of costumes, sounds or sprites, or out of the backpack. */
export type AssetDragState = TileDrag<DragType>;
export const initialState: AssetDragState = noDrag;
const DRAG_UPDATE = 'scratch-gui/asset-drag/DRAG_UPDATE';

export default reducerTable(initialState, {[DRAG_UPDATE]: (state, action) => ({...state, ...action.state})});

export const updateAssetDrag = (state: Partial<AssetDragState>) => ({type: DRAG_UPDATE, state});
