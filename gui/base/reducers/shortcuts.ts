/*
 * Keeps the user's key for each shortcut id, in the state and in storage alike. The state starts
 * with what storage holds on import, and every handler that changes the map sends the new one
 * through `store`, while `enabled` is not saved.
 */
import type {CustomShortcuts} from '../shortcuts/catalogue';
import {storedShortcuts} from '../shortcuts/stored-shortcuts';
import {reducerTable, without} from './reducer-table';

export interface ShortcutsState {
  enabled: boolean;
  customShortcuts: CustomShortcuts;
}

export const initialState: ShortcutsState = {enabled: true, customShortcuts: storedShortcuts.get()};

const PREFIX = 'scratch-gui/shortcuts/';

export default reducerTable(initialState, {
  [`${PREFIX}SET_SHORTCUT`]: (state, {shortcutId, key}) => ({
    ...state,
    customShortcuts: store({...state.customShortcuts, [shortcutId]: key})
  }),
  [`${PREFIX}RESET_SHORTCUT`]: (state, {shortcutId}) => ({
    ...state,
    customShortcuts: store(without(state.customShortcuts, shortcutId))
  }),
  [`${PREFIX}RESET_ALL_SHORTCUTS`]: state => ({...state, customShortcuts: store({})}),
  // Replaces the map instead of merging into it; null or undefined empties it, in storage too.
  [`${PREFIX}LOAD_SHORTCUTS`]: (state, {customShortcuts}) => ({
    ...state,
    customShortcuts: store(customShortcuts ?? {})
  }),
  [`${PREFIX}ENABLE_SHORTCUTS`]: (state, {enabled}) => ({...state, enabled})
});

export const setShortcut = (shortcutId: string, key: string) => ({type: `${PREFIX}SET_SHORTCUT`, shortcutId, key});
export const resetShortcut = (shortcutId: string) => ({type: `${PREFIX}RESET_SHORTCUT`, shortcutId});
export const loadShortcuts = (customShortcuts: CustomShortcuts) => ({type: `${PREFIX}LOAD_SHORTCUTS`, customShortcuts});
export const resetAllShortcuts = () => ({type: `${PREFIX}RESET_ALL_SHORTCUTS`});

/**
 * Returns its argument even when saving fails, so the new keys still reach the state, though
 * storage did not take them.
 */
function store(customShortcuts: CustomShortcuts): CustomShortcuts {
  if (!storedShortcuts.set(customShortcuts)) console.warn('Failed to save shortcuts:', customShortcuts);
  return customShortcuts;
}
