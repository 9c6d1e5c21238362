/**
 * Draws the icons of the player's controls as SVG. The launch flag is plain markup to be placed in
 * a page, while the others become data addresses that can stand wherever an image's address can.
 * Their shapes are percent-encoded, because a "#", as in the colors, would otherwise end the
 * address and begin a fragment.
 */
const address = (size: string, shapes: string): string =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="${size}">${shapes}</svg>`)}`;

/**
 * The cloth comes second and so covers the edge of the pole. It names no stroke width, which makes
 * its outline 1 unit wide.
 */
const flag = (pole: string, cloth: string, poleWidth: number): string =>
  `<path d="${pole}" fill="none" stroke="#45993d" stroke-width="${poleWidth}" stroke-linecap="round" stroke-linejoin="round"/>` +
  `<path d="${cloth}" fill="#4cbf56" stroke="#45993d" stroke-linecap="round" stroke-linejoin="round"/>`;

/** On the launch screen. */
export const LAUNCH_FLAG =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16.63 17.5" width="42" height="44">' +
  `${flag('M.9 1.1v15.5', 'M.9 2.1c2.5-1.8 4.9-1.4 7.3-.2 2.4 1.2 4.9 1.7 7.8.1v8.7c-2.9 1.6-5.4 1.1-7.8-.1-2.4-1.2-4.8-1.6-7.3.2z', 1.5)}</svg>`;

/**
 * The box of 17 by 18 is scaled evenly into 24 by 24 pixels, by 24 / 18 = 1.33. The flag thus
 * fills the height and is centered in the width.
 */
export const GREEN_FLAG = address(
  '0 0 17 18',
  flag(
    'M1.1 1.3v15.5',
    'M1.1 2.3c2.5-1.8 4.9-1.4 7.3-.2 2.4 1.2 4.9 1.7 7.5.1v8.7c-2.6 1.6-5.1 1.1-7.5-.1-2.4-1.2-4.8-1.6-7.3.2z',
    1.5
  )
);
/**
 * An octagon from 3 to 21. Half of the outline lies outside of it, so it reaches from 2.2 to 21.8
 * and is not cut off.
 */
export const STOP_ALL = address(
  '0 0 24 24',
  '<path d="M8.3 3h7.4L21 8.3v7.4L15.7 21H8.3L3 15.7V8.3z" fill="#ec5959" stroke="#b83535" stroke-width="1.6" stroke-linejoin="round"/>'
);
export const PAUSE = address(
  '0 0 24 24',
  '<path d="M5 4h5v16H5zM14 4h5v16h-5z" fill="#ffab19" stroke="#cf8b17" stroke-width="1.2" stroke-linejoin="round"/>'
);
export const RESUME = address(
  '0 0 24 24',
  '<path d="M6 3.5v17L20.5 12z" fill="#ffab19" stroke="#cf8b17" stroke-width="1.2" stroke-linejoin="round"/>'
);

const corners = (path: string, color: string): string =>
  address(
    '0 0 24 24',
    `<path d="${path}" fill="none" stroke="${color}" stroke-width="2.4" stroke-linecap="round" stroke-linejoin="round"/>`
  );
/**
 * The bends lie at the outer corners, such as 4,4, and the arms run along the edges. In the icon
 * for leaving, the bends lie further in, such as at 9,9.
 */
export const enterFullScreen = (color: string): string => corners('M4 9V4h5M15 4h5v5M20 15v5h-5M9 20H4v-5', color);
export const leaveFullScreen = (color: string): string => corners('M9 4v5H4M20 9h-5V4M15 20v-5h5M4 15h5v5', color);
