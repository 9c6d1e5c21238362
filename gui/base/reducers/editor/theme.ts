/*
 * Holds the current theme, which `detectTheme` supplies once while the module loads; after that
 * `SET_THEME` replaces it with whatever `setTheme` was given.
 */
import {detectTheme} from '../../../../ui/themes/detect-theme';
import type {Theme} from '../../../../ui/themes/theme';
import {reducerTable} from '../reducer-table';

export interface ThemeState {
  theme: Theme;
}
export const initialState: ThemeState = {theme: detectTheme()};
/** Addons wait for this action. */
const SET_THEME = 'scratch-gui/theme/SET_THEME';

export default reducerTable(initialState, {[SET_THEME]: (state, {theme}) => ({...state, theme})});

export const setTheme = (theme: Theme) => ({type: SET_THEME, theme});
