import {reducerTable} from '../reducer-table';

type Callback = ((color: string) => void) | null;
export interface ColorPickerState {
  active: boolean;
  callback: Callback;
}
export const initialState: ColorPickerState = {active: false, callback: null};
const ACTIVATE = 'scratch-gui/color-picker/ACTIVATE_COLOR_PICKER';
const DEACTIVATE = 'scratch-gui/color-picker/DEACTIVATE_COLOR_PICKER';

export default reducerTable(initialState, {
  [ACTIVATE]: (state, {callback}) => ({active: true, callback}),
  [DEACTIVATE]: (state, {color}) => {
    // Not at once: what the callback does may dispatch, which a reducer must not.
    if (state.callback && typeof color === 'string') queueMicrotask(() => state.callback!(color));
    return initialState;
  }
});

export const activateColorPicker = (callback: Callback = null) => ({type: ACTIVATE, callback});
/** As #rrggbb; the one who asked for the colour receives it. */
export const deactivateColorPicker = (color?: string) => ({type: DEACTIVATE, color});
