import type {Box, Size} from './api';

/** The screen that shows most of the window; the first one when none does. */
export function mostOf(window: Box, screens: readonly Box[]): Box {
  const shared = (a: number, length: number, b: number, other: number): number =>
    Math.max(0, Math.min(a + length, b + other) - Math.max(a, b));
  const seen = ({x, y, width, height}: Box): number =>
    shared(window.x, window.width, x, width) * shared(window.y, window.height, y, height);
  return screens.reduce((most, screen) => (seen(screen) > seen(most) ? screen : most));
}

/** In the middle of the window, and yet whole on the screen. */
export function centredOn(window: Box, size: Size, screen: Box): Box {
  const place = (start: number, length: number, own: number, edge: number, room: number): number =>
    Math.round(Math.max(edge, Math.min(start + (length - own) / 2, edge + room - own)));
  return {
    ...size,
    x: place(window.x, window.width, size.width, screen.x, screen.width),
    y: place(window.y, window.height, size.height, screen.y, screen.height)
  };
}
