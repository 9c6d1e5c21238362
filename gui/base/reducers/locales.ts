/*
 * Keeps the chosen locale with its messages and its writing direction; `stateOf` derives all three
 * from the one id, so they change together.
 */
import {isRtlLocale} from '../../../ui/locales/languages';
import {messagesOf, type Messages} from '../../../ui/locales/catalogue';
import {reducerTable} from './reducer-table';

export interface LocalesState {
  locale: string;
  messages: Messages;
  isRtl: boolean;
}

const stateOf = (locale: string): LocalesState => ({locale, messages: messagesOf(locale), isRtl: isRtlLocale(locale)});

export const initialState = stateOf('en');
/** Addons wait for this action. */
const SELECT_LOCALE = 'scratch-gui/locales/SELECT_LOCALE';

export default reducerTable(initialState, {[SELECT_LOCALE]: (state, {locale}) => stateOf(locale)});

/**
 * Gives the state directly, without an action. Any further members of the given state survive,
 * unlike with `SELECT_LOCALE`.
 */
export const initLocale = (state: LocalesState, locale: string): LocalesState => ({...state, ...stateOf(locale)});
export const selectLocale = (locale: string) => ({type: SELECT_LOCALE, locale});
