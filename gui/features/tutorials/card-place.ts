import {clamp} from '../../../common/numbers';

/** The card may leave the window by this much at the sides, and below while it is expanded. */
const BESIDE = 400;
const BELOW = 257;
const MENU_BAR = 48;
const CARD_WIDTH = 416;
/** About that of an expanded one. */
const CARD_HEIGHT = 315;
const HEADER_HEIGHT = 46;

export interface Place {
  x: number;
  y: number;
}
interface Size {
  width: number;
  height: number;
}

/** So much of a card is easy to take hold of. */
const HANDLE = 160;

/**
 * Where the card is in its layer, which begins under the menu bar and left of the window. 0, 0 stands for a card that
 * nobody has moved.
 */
export function placeOf({x, y}: Place, isExpanded: boolean, page: Size): Place {
  const wanted = x === 0 && y === 0 ? {x: 692, y: page.height - 428} : {x, y};
  const height = page.height - MENU_BAR + (isExpanded ? BELOW - CARD_HEIGHT : -HEADER_HEIGHT);
  return {x: clamp(wanted.x, 0, page.width + 2 * BESIDE - CARD_WIDTH), y: clamp(wanted.y, 0, height)};
}

/** The window has changed its size: a card that stood at its edge must not be lost. */
export const withinReach = ({x, y}: Place, page: Size): Place => ({
  x: clamp(x, BESIDE + HANDLE - CARD_WIDTH, BESIDE + page.width - HANDLE),
  y: clamp(y, 0, page.height - MENU_BAR - HEADER_HEIGHT)
});

export const inWindow = ({x, y}: Place): {left: number; top: number} => ({left: x - BESIDE, top: y + MENU_BAR});
