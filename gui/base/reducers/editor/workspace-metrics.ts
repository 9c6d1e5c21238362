/*
 * Remembers scroll position and scale by target id, so that each target can have a view of its
 * own.
 */
import {reducerTable} from '../reducer-table';

export interface WorkspaceView {
  scrollX: number;
  scrollY: number;
  scale: number;
}
export interface WorkspaceMetricsState {
  targets: Record<string, WorkspaceView>;
}
export const initialState: WorkspaceMetricsState = {targets: {}};
const UPDATE_METRICS = 'scratch-gui/workspace-metrics/UPDATE_METRICS';

export default reducerTable(initialState, {
  // Replaces the whole view of one target; the others keep theirs. No action removes an entry.
  [UPDATE_METRICS]: (state, {targetID, scrollX, scrollY, scale}) => ({
    ...state,
    targets: {...state.targets, [targetID]: {scrollX, scrollY, scale}}
  })
});

export const updateWorkspaceMetrics = (view: WorkspaceView & {targetID: string}) => ({type: UPDATE_METRICS, ...view});
