/*
 * Keeps how the editor is presented: embedded, full screen, or as a mere player.
 */
import {reducerTable} from '../reducer-table';

export const initialState = {isEmbedded: false, isFullScreen: false, isPlayerOnly: false, hasEverEnteredEditor: true};
export type ModeState = typeof initialState;
const SET_FULL_SCREEN = 'scratch-gui/mode/SET_FULL_SCREEN';
const SET_PLAYER = 'scratch-gui/mode/SET_PLAYER';

export default reducerTable(initialState, {
  [SET_FULL_SCREEN]: (state, {isFullScreen}) => ({...state, isFullScreen}),
  // Once true, `hasEverEnteredEditor` stays true; leaving the player mode sets it, and going back
  // to the player does not clear it.
  [SET_PLAYER]: (state, {isPlayerOnly}) => ({
    ...state,
    isPlayerOnly,
    hasEverEnteredEditor: state.hasEverEnteredEditor || !isPlayerOnly
  })
});

/** Of the stage. */
export const setFullScreen = (isFullScreen: boolean) => ({type: SET_FULL_SCREEN, isFullScreen});
export const setPlayer = (isPlayerOnly: boolean) => ({type: SET_PLAYER, isPlayerOnly});
