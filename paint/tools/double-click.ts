const DOUBLE_CLICK_MILLIS = 250;

/** What comes back takes every press and tells whether it makes a double click of the one before it. */
export function watchDoubleClicks(): (press: paper.ToolEvent) => boolean {
  let last = -Infinity;
  return ({timeStamp}) => {
    const isDouble = timeStamp - last < DOUBLE_CLICK_MILLIS;
    last = timeStamp;
    return isDouble;
  };
}
