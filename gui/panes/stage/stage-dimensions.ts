/*
 * Works out how large the stage is drawn from the project's own size and the room there is.
 * computeStageDimensions takes a single scale, by the rule for full screen or the one for the
 * pane, and derives both sides from it, so the proportions hold up to rounding. The result carries
 * the project's size along, and stageScaleTransform compares the two.
 */
import {STAGE_DISPLAY_DIMENSIONS, type StageDisplaySize} from '../../base/screen-sizes';
import type {StageDimensions as StageSize} from '../../base/reducers/editor/custom-stage-size';

import {fullScreenBar} from './full-screen-bar';

/** How the stage shows: its size on the page, and the project's own size. */
export interface StageDimensions {
  width: number;
  height: number;
  widthDefault: number;
  heightDefault: number;
  scale: number;
}

export const STAGE_HEADER_HEIGHT = 44;
const STAGE_BORDER = 2;
const FULL_SCREEN_MARGIN = 8;
const MENU_BAR_HEIGHT = 48;

const address = new URLSearchParams(globalThis.location?.search ?? '');
/**
 * A missing parameter, 0 or plain text gives 0 or NaN, and Infinity then leaves the scale without
 * a cap.
 */
const mostFullScreenScale = Number(address.get('scale')) || Infinity;
const isProfilePreview = address.get('vn_profile_preview') === '1';

/** The room is that of the pane, with the stage's border. Full screen ignores it, and the display size. */
export function computeStageDimensions(
  size: StageDisplaySize,
  custom: StageSize,
  isFullScreen: boolean,
  containerWidth?: number | null,
  maxHeight?: number | null
): StageDimensions {
  const {width: widthDefault, height: heightDefault} = custom;
  const scale = isFullScreen ? fullScreenScale(custom) : paneScale(size, custom, containerWidth, maxHeight);
  return {
    width: Math.max(1, Math.round(widthDefault * scale)),
    height: Math.max(1, Math.round(heightDefault * scale)),
    widthDefault,
    heightDefault,
    scale
  };
}

function fullScreenScale({width, height}: StageSize): number {
  const header = fullScreenBar.get() === 'always' ? STAGE_HEADER_HEIGHT + FULL_SCREEN_MARGIN : 0;
  const room = innerHeight - header - menuBarHeight();
  return Math.min(room / height, innerWidth / width, mostFullScreenScale);
}

/**
 * A stage of 480 by 360 in a container of 402 has room for 400, so its scale becomes 0.833. A
 * maxHeight of 270 lowers that to 0.75, which shows it at 360 by 270.
 */
function paneScale(
  size: StageDisplaySize,
  {width, height}: StageSize,
  containerWidth?: number | null,
  maxHeight?: number | null
): number {
  const display = STAGE_DISPLAY_DIMENSIONS[size];
  let scale = display.width ? display.width / width : display.scale!;
  if (isRoom(containerWidth)) {
    const room = Math.max(1, containerWidth - STAGE_BORDER);
    // A difference of at most half a pixel keeps the scale of the display size.
    if (Math.abs(room - width * scale) > 0.5) scale = room / width;
  }
  return isRoom(maxHeight) ? Math.min(scale, maxHeight / height) : scale;
}

const isRoom = (length: number | null | undefined): length is number => Number.isFinite(length) && length! > 0;

export function menuBarHeight(): number {
  if (isProfilePreview) return 0;
  return document.querySelector('[class*="menu-bar_menu-bar"]')?.getBoundingClientRect().height ?? MENU_BAR_HEIGHT;
}

/** Lets what is laid out in stage units cover the stage as it is shown. */
export function stageScaleTransform({
  width,
  height,
  widthDefault,
  heightDefault
}: Omit<StageDimensions, 'scale'>): {transform: string} | undefined {
  // Each axis has its own factor because the sides were rounded separately: 481 by 361 at half
  // size becomes 241 by 181, about 0.5010 and 0.5014.
  const x = width / widthDefault;
  const y = height / heightDefault;
  return x === 1 && y === 1 ? undefined : {transform: `scale(${x},${y})`};
}
