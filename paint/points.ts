import {NamedPoint} from '../common/named-point';

export interface MovedSelection {
  /** Where it was when the drag began. */
  readonly area: paper.Rectangle;
  /** How far the pointer has gone since. */
  readonly dragged: paper.Point;
}

/** Where others add to the paint editor: see `NamedPoint`. They load without it. */
export const paintPoints = {
  /** How far a dragged selection goes; null leaves that to the editor. */
  placeSelection: new NamedPoint((_moved: MovedSelection): paper.Point | null => null),
  /** A costume is in the drawing, with its name for the editor. */
  costumeOpened: new NamedPoint((_imageId: string): void => {})
};
