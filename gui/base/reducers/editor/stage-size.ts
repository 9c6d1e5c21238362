import {switchSetting} from '../../../../ui/preferences/setting';
import type {StageSizeMode} from '../../screen-sizes';
import {reducerTable} from '../reducer-table';

/** `requestId` grows with every request, also for the size that is set already: a dragged pane then returns to it. */
export interface StageSizeState {
  stageSize: StageSizeMode;
  requestId: number;
}
export const initialState: StageSizeState = {stageSize: 'full', requestId: 0};
const SET_STAGE_SIZE = 'scratch-gui/StageSize/SET_STAGE_SIZE';

export default reducerTable(initialState, {
  [SET_STAGE_SIZE]: (state, {stageSize}) => ({stageSize, requestId: state.requestId + 1})
});

export const setStageSize = (stageSize: StageSizeMode) => ({type: SET_STAGE_SIZE, stageSize});

/** Whether the edge of the stage can be dragged. */
export const stageResize = switchSetting('vn:enable-stage-resize', true);
