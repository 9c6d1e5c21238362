/*
 * Holds the one toast that can show at a time; a new one overwrites the last, whether or not that
 * was hidden.
 */
import {reducerTable} from './reducer-table';

export interface ToastState {
  visible: boolean;
  message: string | null;
  type: string;
  position: string;
  /** Grows with every toast, so that showing the same message again is a change. */
  seq: number;
}
export const initialState: ToastState = {visible: false, message: null, type: 'info', position: 'top-right', seq: 0};
const SHOW_TOAST = 'scratch-gui/SHOW_TOAST';
const HIDE_TOAST = 'scratch-gui/HIDE_TOAST';

export default reducerTable(initialState, {
  // The kind travels as `toastType` because `type` is the action's own. The defaults also cover
  // arguments that `showToast` was not given, as those arrive undefined.
  [SHOW_TOAST]: (state, {message, toastType = 'info', position = 'top-right'}) => ({
    visible: true,
    message,
    type: toastType,
    position,
    seq: (state.seq ?? 0) + 1
  }),
  [HIDE_TOAST]: state => ({...state, visible: false})
});

export const showToast = (message: string, toastType?: string, position?: string) => ({
  type: SHOW_TOAST,
  message,
  toastType,
  position
});
export const hideToast = () => ({type: HIDE_TOAST});
