import {reducerTable} from '../reducer-table';

type Callback = ((mutation: any) => void) | null;
/** The window that defines a custom block. */
export interface CustomProceduresState {
  active: boolean;
  mutator: any;
  callback: Callback;
  /** The block's name so far; none for a new one. */
  oldCode: string;
}
export const initialState: CustomProceduresState = {active: false, mutator: null, callback: null, oldCode: ''};
const ACTIVATE = 'scratch-gui/custom-procedures/ACTIVATE_CUSTOM_PROCEDURES';
const DEACTIVATE = 'scratch-gui/custom-procedures/DEACTIVATE_CUSTOM_PROCEDURES';

export default reducerTable(initialState, {
  [ACTIVATE]: (state, {mutator, callback, oldCode}) => ({active: true, mutator, callback, oldCode}),
  [DEACTIVATE]: (state, {mutator}) => {
    // Not at once: what the callback does may dispatch, which a reducer must not.
    if (state.callback) queueMicrotask(() => state.callback!(mutator));
    return initialState;
  }
});

export const activateCustomProcedures = (mutator: any, callback: Callback = null, oldCode = '') => ({
  type: ACTIVATE,
  mutator,
  callback,
  oldCode
});
/** The one who opened the window receives its result. */
export const deactivateCustomProcedures = (mutator?: any) => ({type: DEACTIVATE, mutator});
