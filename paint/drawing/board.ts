import {paper} from '../graphics';

/**
 * The art board is the stage. Drawings are measured in half stage units, which are the pixels of bitmap costumes: a
 * stage of 480 × 360 gives an art board of 960 × 720, from (0, 0) on.
 */
export const UNITS = 2;

/** How far the workspace reaches beyond the art board, as a share of its size on each side. */
const MARGIN = 1;

let stage = {width: 480, height: 360};

export function setArtBoard(width: number, height: number): void {
  stage = {width, height};
}

export const artBoard = (): paper.Rectangle => new paper.Rectangle(0, 0, UNITS * stage.width, UNITS * stage.height);

/** Where the rotation centre of every costume lies. */
export const boardCentre = (): paper.Point => new paper.Point(stage.width, stage.height);

/** The largest area that a drawing can take and that the view can reach. */
export const workspace = (): paper.Rectangle =>
  artBoard().expand(2 * MARGIN * UNITS * stage.width, 2 * MARGIN * UNITS * stage.height);

/** The area into which a dragged point is held. */
export const getDragLimits = (isBitmap: boolean): paper.Rectangle => (isBitmap ? artBoard().expand(200) : workspace());
