import type {DragType} from '../../lib/drag-type';
import {reducerTable} from '../reducer-table';

/** What is being dragged out of a list of costumes, sounds or sprites, or out of the backpack. */
export interface AssetDragState {
  dragging: boolean;
  /** Of the pointer, on the page. */
  currentOffset: {x: number; y: number} | null;
  dragType: DragType | null;
  index: number | null;
  /** Address of the picture under the pointer. */
  img: string | null;
  payload: any;
}
export const initialState: AssetDragState =
  {dragging: false, currentOffset: null, dragType: null, index: null, img: null, payload: null};
const DRAG_UPDATE = 'scratch-gui/asset-drag/DRAG_UPDATE';

export default reducerTable(initialState, {[DRAG_UPDATE]: (state, action) => ({...state, ...action.state})});

export const updateAssetDrag = (state: Partial<AssetDragState>) => ({type: DRAG_UPDATE, state});
