import {reducerTable} from '../reducer-table';

/** Dragged blocks are over the interface outside the workspace. */
export const initialState = false;
const BLOCK_DRAG_UPDATE = 'scratch-gui/block-drag/BLOCK_DRAG_UPDATE';

export default reducerTable<boolean>(initialState, {[BLOCK_DRAG_UPDATE]: (state, action) => action.areBlocksOverGui});

export const updateBlockDrag = (areBlocksOverGui: boolean) => ({
  type: BLOCK_DRAG_UPDATE,
  areBlocksOverGui,
  meta: {throttle: 30}
});
