/*
 * Tracks where dragged blocks hover among the sprites and whether they were dropped there.
 */
import {reducerTable} from '../reducer-table';

/** The sprite under a dragged block, and whether it has just received blocks. */
export interface HoveredTargetState {
  sprite: string | null;
  receivedBlocks: boolean;
}
export const initialState: HoveredTargetState = {sprite: null, receivedBlocks: false};
const SET_HOVERED_SPRITE = 'scratch-gui/hovered-target/SET_HOVERED_SPRITE';
const SET_RECEIVED_BLOCKS = 'scratch-gui/hovered-target/SET_RECEIVED_BLOCKS';

export default reducerTable(initialState, {
  // A new sprite has received nothing yet, so the flag of the previous one must not carry over.
  [SET_HOVERED_SPRITE]: (state, {spriteId}) => ({sprite: spriteId, receivedBlocks: false}),
  [SET_RECEIVED_BLOCKS]: (state, {receivedBlocks}) => ({...state, receivedBlocks})
});

/**
 * Numbers become strings, so that ids compare alike; null means no sprite.
 */
export const setHoveredSprite = (id: string | number | null) => ({
  type: SET_HOVERED_SPRITE,
  spriteId: id === null ? null : String(id),
  meta: {throttle: 30}
});
export const setReceivedBlocks = (receivedBlocks: boolean) => ({type: SET_RECEIVED_BLOCKS, receivedBlocks});
