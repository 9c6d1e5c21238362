/** Of a list whose size nobody has chosen. */
export const DEFAULT_WIDTH = 100;
export const DEFAULT_HEIGHT = 200;
/** Of label and footer together. */
export const FRAME_HEIGHT = 42;
export const ROW_HEIGHT = 24;
/** Rows beyond those in view, so that scrolling does not outrun them. */
const SPARE = 8;
/** Browsers make no element higher than some thirty million pixels. */
const MOST_HEIGHT = 12_000_000;

export interface ListRows {
  /** Of the element that holds the rows. */
  height: number;
  /** The rows that must exist: from `first` to before `last`. */
  first: number;
  last: number;
  placeOf(index: number): number;
  /** Where to scroll so that the row is in view; null when it is. */
  scrollTo(index: number): number | null;
}

/** Which rows of a list are in view, however long it is. */
export function listRows(count: number, viewHeight: number, scrollTop: number): ListRows {
  const whole = count * ROW_HEIGHT;
  const height = Math.min(whole, MOST_HEIGHT);
  // Of a list that is too long for its element, each pixel of scrolling passes several.
  const ratio = whole > height ? (whole - viewHeight) / (height - viewHeight) : 1;
  const offset = Math.round(Math.min(scrollTop, Math.max(0, height - viewHeight)) * (ratio - 1));
  return {
    height,
    first: Math.max(0, Math.floor((scrollTop + offset) / ROW_HEIGHT) - SPARE),
    last: Math.min(count, Math.ceil((scrollTop + offset + viewHeight) / ROW_HEIGHT) + SPARE),
    placeOf: index => index * ROW_HEIGHT - offset,
    scrollTo(index) {
      const place = index * ROW_HEIGHT;
      const seen = scrollTop * ratio;
      if (place < seen) return place / ratio;
      return place + ROW_HEIGHT > seen + viewHeight ? Math.ceil((place + ROW_HEIGHT - viewHeight) / ratio) : null;
    }
  };
}
