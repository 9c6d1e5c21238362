/*
 * Keeps the size of the stage, which starts from the page address when this module loads and can
 * be set later. Only the address is checked and limited; `setCustomStageSize` stores what it is
 * given.
 */
import {clamp} from '../../../../common/numbers';
import {showAlert} from '../../dialogs/simple-dialogs';
import {reducerTable} from '../reducer-table';

export interface StageDimensions {
  width: number;
  height: number;
}

const standard: StageDimensions = {width: 480, height: 360};
const LONGEST_SIDE = 4096;

export const isStandardStage = ({width, height}: StageDimensions): boolean =>
  width === standard.width && height === standard.height;

/** From the page address, as in ?size=640x480. */
export function stageSizeFromAddress(query: string): StageDimensions {
  const size = new URLSearchParams(query).get('size');
  if (size === null) return standard;
  // Two whole numbers with anything but digits between them: "640x480" and "640,480" both give 640
  // by 480.
  const match = /^(\d+)\D+(\d+)$/.exec(size);
  if (!match) {
    void showAlert('Custom Stage Size', 'Could not parse custom stage size');
    return standard;
  }
  // "9000x360" becomes 4096 by 360.
  const [width, height] = match.slice(1).map(side => clamp(Number(side), 0, LONGEST_SIDE));
  return {width, height};
}

export const initialState = stageSizeFromAddress(globalThis.location?.search ?? '');
const SET = 'zp/custom-stage-size/SET';

export default reducerTable(initialState, {[SET]: (state, {width, height}) => ({width, height})});

export const setCustomStageSize = (width: number, height: number) => ({type: SET, width, height});
