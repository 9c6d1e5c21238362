/*
 * Keeps a flag that starts false and turns true when `setFontsLoaded` is dispatched.
 */
import {reducerTable} from '../reducer-table';

export const initialState = false;
const SET_FONTS_LOADED = 'fontsLoaded/SET_FONTS_LOADED';

export default reducerTable<boolean>(initialState, {[SET_FONTS_LOADED]: (state, {loaded}) => loaded});

export const setFontsLoaded = () => ({type: SET_FONTS_LOADED, loaded: true});
