// Letters as strokes, so that they look the same whatever fonts there are. Each stands on a field of 40 by 56.
const strokes = {
  A: 'M4 52 20 4 36 52M10 36h20',
  B: 'M6 4v48h16a13 13 0 0 0 0-26H6h14a11 11 0 0 0 0-22z',
  C: 'M35 14a16 16 0 0 0-29 8v12a16 16 0 0 0 29 8',
  D: 'M6 4v48h10a18 18 0 0 0 18-18V22A18 18 0 0 0 16 4z',
  E: 'M34 4H6v48h28M6 27h22',
  F: 'M34 4H6v48M6 28h22',
  G: 'M35 14a16 16 0 0 0-29 8v12a16 16 0 0 0 29 8V30H22',
  H: 'M6 4v48M34 4v48M6 28h28',
  I: 'M8 4h24M20 4v48M8 52h24',
  J: 'M30 4v34a13 13 0 0 1-26 0',
  K: 'M6 4v48M34 4 6 30M16 21l19 31',
  L: 'M6 4v48h28',
  M: 'M4 52V4l16 28L36 4v48',
  N: 'M6 52V4l28 48V4',
  O: 'M20 4a15 15 0 0 0-15 15v18a15 15 0 0 0 30 0V19A15 15 0 0 0 20 4z',
  P: 'M6 52V4h15a14 14 0 0 1 0 28H6',
  Q: 'M20 4a15 15 0 0 0-15 15v18a15 15 0 0 0 30 0V19A15 15 0 0 0 20 4zM25 40l10 11',
  R: 'M6 52V4h15a13 13 0 0 1 0 26H6M20 30l15 22',
  S: 'M33 13C30 6 25 4 20 4 11 4 6 9 6 16c0 16 29 8 29 24 0 8-6 12-15 12-7 0-12-3-15-10',
  T: 'M4 4h32M20 4v48',
  U: 'M6 4v33a14 14 0 0 0 28 0V4',
  V: 'M4 4l16 48L36 4',
  W: 'M3 4l8 48 9-30 9 30 8-48',
  X: 'M5 4l30 48M35 4 5 52',
  Y: 'M4 4l16 26L36 4M20 30v22',
  Z: 'M6 4h28L5 52h30'
};
/**
 * Used in turn: with seven colours, H, the eighth letter, has the same one as A.
 */
const colors = ['#e5484d', '#f08a3c', '#59a84b', '#2b8a8e', '#4a7fd4', '#7c5bd0', '#d9508f'];

/**
 * Gives one SVG text per letter, in the order of the table, so inserting an entry would shift the
 * colours of those after it.
 */
export const letters = Object.entries(strokes).map(([letter, path], i) => {
  const line = `fill="none" stroke-linecap="round" stroke-linejoin="round"`;
  // The 40 by 56 field gets a margin of 4 on each side, making 48 by 64, which scaled by 1.5 fills
  // the 72 by 96 image. The white stroke is drawn first and is 6 units wider, so it shows as an
  // edge of 3 units around the coloured one.
  return {letter, svg: `<svg xmlns="http://www.w3.org/2000/svg" width="72" height="96" viewBox="0 0 72 96"><g transform="scale(1.5) translate(4 4)">
  <path d="${path}" ${line} stroke="#fff" stroke-width="15"/>
  <path d="${path}" ${line} stroke="${colors[i % colors.length]}" stroke-width="9"/>
</g></svg>
`};
});
