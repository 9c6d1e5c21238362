/*
 * Holds the user's own key assignments and mirrors them in local storage: they are read once when
 * the module loads, and each action that changes them writes them back from within the reducer.
 */
import {getLocalStorageItem} from '../../ui/preferences/local-storage';
import type {CustomShortcuts} from '../lib/shortcuts/catalogue';
import {reducerTable, without} from './reducer-table';

export interface ShortcutsState { enabled: boolean; customShortcuts: CustomShortcuts }

const KEY = 'zp:shortcuts';
/**
 * Calls load while the module is evaluated, so KEY has to be declared above this line.
 */
export const initialState: ShortcutsState = {enabled: true, customShortcuts: load()};

const PREFIX = 'scratch-gui/shortcuts/';

export default reducerTable(initialState, {
  [`${PREFIX}SET_SHORTCUT`]: (state, {shortcutId, key}) =>
    ({...state, customShortcuts: store({...state.customShortcuts, [shortcutId]: key})}),
  [`${PREFIX}RESET_SHORTCUT`]: (state, {shortcutId}) =>
    ({...state, customShortcuts: store(without(state.customShortcuts, shortcutId))}),
  [`${PREFIX}RESET_ALL_SHORTCUTS`]: state => ({...state, customShortcuts: store({})}),
  [`${PREFIX}LOAD_SHORTCUTS`]: (state, {customShortcuts}) =>
    ({...state, customShortcuts: store(customShortcuts ?? {})}),
  // The switch is not stored; it is on again after a reload.
  [`${PREFIX}ENABLE_SHORTCUTS`]: (state, {enabled}) => ({...state, enabled})
});

export const setShortcut = (shortcutId: string, key: string) => ({type: `${PREFIX}SET_SHORTCUT`, shortcutId, key});
export const resetShortcut = (shortcutId: string) => ({type: `${PREFIX}RESET_SHORTCUT`, shortcutId});
export const resetAllShortcuts = () => ({type: `${PREFIX}RESET_ALL_SHORTCUTS`});

function load(): CustomShortcuts {
  try {
    const stored = JSON.parse(getLocalStorageItem(KEY) || '{}');
    // JSON may hold null, whose typeof is 'object', hence the first test.
    return stored && typeof stored === 'object' ? stored : {};
  } catch (error) {
    console.warn('Failed to load shortcuts from storage:', error);
    return {};
  }
}

/**
 * Returns its argument so that the reducer can save and set in one expression. If saving fails,
 * the change still holds for the session.
 */
function store(customShortcuts: CustomShortcuts): CustomShortcuts {
  try {
    localStorage.setItem(KEY, JSON.stringify(customShortcuts));
  } catch (error) {
    console.warn('Failed to save shortcuts:', error);
  }
  return customShortcuts;
}
