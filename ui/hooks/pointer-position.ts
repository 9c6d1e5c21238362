/**
 * Reads where a mouse or touch event happened, measured from the window's visible corner, and
 * tells whether such a point lies in an element's box.
 */
export interface PointerPosition {
  x: number;
  y: number;
}

/** Of the mouse, or of the first finger, on the page. */
export function pointerPosition(event: MouseEvent | TouchEvent): PointerPosition {
  // Once the last finger lifts, `touches` is empty, and `changedTouches` still holds it.
  const {clientX: x, clientY: y} = 'touches' in event ? (event.touches[0] ?? event.changedTouches[0]) : event;
  return {x, y};
}

export const isPointInElement = (element: Element | null, {x, y}: PointerPosition): boolean => {
  if (!element?.isConnected) return false;
  const {left, right, top, bottom, width, height} = element.getBoundingClientRect();
  // Without the size checks, an element that is not displayed, whose box is all zeros, would
  // contain the point 0, 0.
  return width > 0 && height > 0 && x >= left && x <= right && y >= top && y <= bottom;
};
