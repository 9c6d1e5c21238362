/** What the shapes tool draws, as SVG path data on a field of about 100 units. Inner outlines are holes. */

const circle = (x: number, y: number, radius: number, height = radius): string =>
  `M${x - radius} ${y}a${radius} ${height} 0 1 1 ${2 * radius} 0a${radius} ${height} 0 1 1 ${-2 * radius} 0z`;

const textLine = (x: number, y: number, width: number): string => `M${x} ${y}h${width}v6h${-width}z`;

/** Corners on circles of the radii, in turn, around the middle of the field. */
function burst(count: number, ...radii: readonly (readonly [radius: number, turn: number])[]): string {
  // Each step yields one corner per ring, and `flat` puts them in a single row: 5 steps with 2
  // radii make the 10 corners of a star, outer and inner in turn. Turns have to be given in rising
  // order, or the outline doubles back on itself.
  const corners = Array.from({length: count}, (_, i) =>
    radii.map(([radius, turn]) => {
      // A turn is a share of the step between two corners of a ring, not of the whole circle. In
      // `gear` a step is 45 degrees, so -0.16 and 0.16 put the edges of a tooth 7.2 degrees to
      // either side of its middle.
      const angle = (2 * Math.PI * (i + turn)) / count;
      // Angle 0 points straight up and larger angles go clockwise, as y grows downwards. The star
      // begins at 50.00 0.00; its first inner corner, at 36 degrees, is 61.76 33.82.
      return `${(50 + radius * Math.sin(angle)).toFixed(2)} ${(50 - radius * Math.cos(angle)).toFixed(2)}`;
    })
  ).flat();
  return `M${corners.join('L')}z`;
}

/**
 * `smile` and `frown` append the mouth. All three circles run the same way round, so the eyes are
 * holes under the even-odd rule but would be filled under the nonzero rule.
 */
const FACE = `${circle(50, 50, 50)}${circle(33, 36, 6, 9)}${circle(67, 36, 6, 9)}`;
/**
 * The last arc spans 46 units with radius 23, an exact half circle that reaches x = 103. `z` then
 * draws the flat base along y = 80.
 */
const CLOUD = 'M22 80A22 22 0 0 1 17 37A20 20 0 0 1 37 22A27 27 0 0 1 80 34A23 23 0 0 1 80 80z';
/**
 * Goes on from a shackle that has arrived at y = 46, as it has no `M` of its own, and its first
 * `z` returns to where that shackle began, 24 46. The second outline is the keyhole. `lock` adds
 * the opening of the shackle as another hole, while `lockOpened` traces the inside of the shackle
 * itself.
 */
const LOCK_BODY =
  'H82A6 6 0 0 1 88 52V90A6 6 0 0 1 82 96H18A6 6 0 0 1 12 90V52A6 6 0 0 1 18 46z' +
  'M50 58A8 8 0 0 0 46 73V84H54V73A8 8 0 0 0 50 58z';
/** The outline of a block from its lower right corner on: with the plug that fits the next block, or flat. */
const BLOCK_END = 'A4 4 0 0 1 96 54H36L31 60H17L12 54H4A4 4 0 0 1 0 50';
/**
 * Stops at 100 50, where `BLOCK_END` takes over. The notch has the same x values, 12, 17, 31 and
 * 36, and the same depth of 6 as the plug there, 40 units lower, so change both together or
 * stacked blocks no longer fit.
 */
const BLOCK_START = 'M4 14H12L17 20H31L36 14H96A4 4 0 0 1 100 18V50';
/**
 * Four closed outlines. The curves are relative, so changing one number shifts everything after it
 * up to the next `z`; each `M` is absolute and starts afresh.
 */
const TREBLE_CLEF =
  'M48.2 73.4c-0.1 0.1 -3.5 -2 -3.5 -2.1c-3.6 -2.3 -8.5 -5.4 -7.6 -10.3c0.7 -3.7 3.6 -7.6 6.5 -10' +
  'c1 -0.8 2.1 -1.6 3.3 -2.1c0.5 -0.2 1 -0.4 1.5 -0.5c0.4 -0.1 1.2 0.2 1.1 -0.2c-0.5 -2.3 -1 -4.6 -1.5 -6.9' +
  'c-0.1 -0.7 -0.3 -1.3 -0.4 -2c-0.1 -0.3 0.1 -1 -0.2 -1c-1.2 0.1 -1.8 1.6 -2.7 2.4c-2.4 2.2 -4.3 4.9 -6.4 7.3' +
  'c-2.9 3.3 -6.1 6.7 -8.3 10.5c-0.8 1.4 -2.5 3.8 -2.1 5.7c1 4.2 4.9 7.2 8.2 9.6c1.9 1.4 4.1 2.8 6.2 3.7' +
  'c3.1 1.3 6.4 1.9 9.8 1.6c0.2 0 3.2 -0.2 3.4 -0.4c0.3 -0.2 0 -0.6 -0.1 -0.9c-0.2 -1.9 -0.5 -3.8 -0.8 -5.7' +
  'c-0.7 -4.5 -1.7 -9 -2.8 -13.4c-0.4 -1.6 -0.5 -3.7 -1.2 -5.1c-0.5 -1 -3.7 1.3 -4 1.5' +
  'c-2.5 1.7 -4.8 4.7 -5.6 7.7c-0.3 1 2.2 2.8 2.6 3.2c1.4 1.3 3 2.4 4.5 3.5c0.5 0.4 1.6 0.6 1.6 1.1' +
  'c0 1.1 -0.7 2.2 -1.6 2.8zM60.2 77.3c1.2 -0.5 2.1 -1.6 2.7 -2.7c1.6 -3.3 3.8 -8.9 2.4 -12.5' +
  'c-1.3 -3.3 -5.3 -5.2 -8.3 -6.6c-0.5 -0.3 -1.1 -0.5 -1.6 -0.7c-0.3 -0.1 -0.7 -0.5 -0.8 -0.3' +
  'c-0.5 1.6 1.3 5.7 1.7 7.3c1.2 5.3 3.6 15.7 4 15.5zM53 48.2c0.1 0.1 1.6 0.3 2.1 0.4c2 0.5 3.8 1.1 5.7 1.9' +
  'c5.4 2.3 10.7 6.2 11.3 12.5c0.6 6.2 -1.1 14.2 -5.8 18.6c-1.5 1.4 -3.4 2.5 -5.4 3.2c-0.7 0.3 -2 -0.1 -2.2 0.7' +
  'c-1.7 5.7 -4.4 15.2 -12.1 14.2c-3.5 -0.4 -6.8 -2.5 -9.8 -4.2c-1.2 -0.7 -2 -1 -2.6 -2.3' +
  'c-1.1 -2.7 -2.4 -7.7 4.2 -7.7c2.4 0 4.2 2.8 5 5c0.5 1.3 -1.2 2.5 -1.7 3.8c-0.1 0.3 4.8 1.9 5.2 2' +
  'c4.1 1.1 8.1 -6.9 8.2 -10.1c0 -0.2 -0.5 0.1 -0.7 0.1c-0.6 0.1 -1.1 0.1 -1.7 0.1c-0.7 0.1 -1.6 0 -2.2 0.1' +
  'c-3 0.1 -6 -0.5 -8.8 -1.5c-7.8 -2.8 -17.5 -10.2 -19.4 -18.6c-0.9 -3.9 1.1 -7.5 3.2 -10.6' +
  'c4 -5.9 10 -11.3 15.2 -16.2c1.4 -1.3 5.3 -3.1 6.1 -4.7c0 -0.1 -0.1 -0.9 -0.2 -1.3' +
  'c-0.2 -2 -0.4 -3.9 -0.5 -5.9c-0.4 -5.7 -2 -13.7 1.6 -18.7c2.2 -3 6.8 -8 11 -7.8c1.5 0.1 3.5 1.6 4.5 2.3' +
  'c1.5 1.2 2 4.5 2.3 6.3c1 7.7 -0.3 15.2 -6.2 20.6c-2 1.8 -4.4 3.3 -6.8 4.7c-0.5 0.3 -1.9 0.7 -2 1.2' +
  'c-0.2 0.9 0.3 1.7 0.5 2.6c0.6 3.1 1.6 9 2 9.4zM49.9 31.9c0.2 0.7 1 -1 1.5 -1.4c1.2 -1.2 2.5 -2.5 3.6 -3.8' +
  'c3.7 -4.2 4.1 -9.1 4.1 -14.5c0 -0.5 -0.1 -5.5 -0.7 -5.6c-1.6 -0.3 -4.4 1.4 -5.7 2.2' +
  'c-6.3 4.4 -2.9 22.9 -2.8 23.1z';

/**
 * Outlines can nest deeper than one hole: in `sun` the disc of radius 25 is filled, the ring up to
 * about 29 is empty and the rays around it are filled again. Figures need not fill the field:
 * `bookmark` is 64 wide, `trapezoid` 60 high.
 */
export const figureOutlines = {
  triangleRightAngle: 'M0 0V100H100z',
  chevronArrow: 'M0 0H60L100 50L60 100H0L40 50z',
  heart: 'M50 92C20 68 2 50 2 29C2 13 14 3 27 3C37 3 46 9 50 18C54 9 63 3 73 3C86 3 98 13 98 29C98 50 80 68 50 92z',
  smile: `${FACE}M20 57H80A30.5 30.5 0 0 1 20 57z`,
  sun: `${circle(50, 50, 25)}${burst(10, [50, 0], [32, 0.28], [32, 0.72])}${burst(10, [29, 0], [29, 0.5])}`,
  cloud: CLOUD,
  lightningBolt: 'M58 0L14 56H44L34 100L86 38H54L72 0z',
  pentagonArrow: 'M0 0H65L100 50L65 100H0z',
  trapezoid: 'M22 0H78L100 60H0z',
  parallelogram: 'M25 0H100L75 60H0z',
  kite: 'M35 0L70 36L35 100L0 36z',
  check: 'M0 52L16 36L37 57L84 10L100 26L37 89z',
  cross: 'M16 0L50 34L84 0L100 16L66 50L100 84L84 100L50 66L16 100L0 84L34 50L0 16z',
  pin: `M50 100C32 74 16 56 16 34A34 34 0 0 1 84 34C84 56 68 74 50 100z${circle(50, 34, 13)}`,
  frown: `${FACE}M24 82A27 27 0 0 1 76 82z`,
  person: `${circle(50, 20, 20)}M50 46C80 46 90 64 90 100H10C10 64 20 46 50 46z`,
  star: burst(5, [50, 0], [20, 0.5]),
  moon: `${circle(50, 50, 50)}${circle(34, 34, 13)}${circle(70, 48, 8)}${circle(44, 74, 10)}`,
  crescentMoon: 'M62 0A50 50 0 1 0 100 66A42 42 0 0 1 62 0z',
  musicNote: 'M46 0H56C58 18 84 24 80 54C74 41 66 35 56 34V84A18 15 0 1 1 46 70.6z',
  musicNote2: 'M28 8L92 0V76A16 13 0 1 1 84 64.7V26L36 32V86A16 13 0 1 1 28 74.7z',
  musicNote3: TREBLE_CLEF,
  sussy:
    `${circle(50, 50, 50)}M16 36H46A15 15 0 0 1 16 36z${circle(39, 42, 4.5)}M54 36H84A15 15 0 0 1 54 36z` +
    `${circle(77, 42, 4.5)}M32 76L68 67L70 74L34 83z`,
  fineman:
    `M28 0H72V26H88V35H12V26H28zM21 41H79V62A29 36 0 0 1 21 62z${circle(38, 53, 4)}${circle(62, 53, 4)}` +
    'M50 68C44 62 36 66 28 74C38 81 46 79 50 73C54 79 62 81 72 74C64 66 56 62 50 68z',
  gear: `${burst(8, [50, -0.16], [50, 0.16], [38, 0.28], [38, 0.72])}${circle(50, 50, 16)}`,
  lightningBolt2: 'M30 0H74L58 34H84L26 100L42 52H16z',
  cloud2: 'M14 84A14 14 0 0 1 12 56A17 17 0 0 1 30 38A20 20 0 0 1 64 30A16 16 0 0 1 82 52A16.2 16.2 0 0 1 84 84z',
  pinPush: 'M30 0H70V8L64 13V40C76 44 82 52 82 60H54V90L50 100L46 90V60H18C18 52 24 44 36 40V13L30 8z',
  bookmark: 'M6 0H58A6 6 0 0 1 64 6V100L32 74L0 100V6A6 6 0 0 1 6 0z',
  note: 'M6 0H94A6 6 0 0 1 100 6V66H72A6 6 0 0 0 66 72V100H6A6 6 0 0 1 0 94V6A6 6 0 0 1 6 0zM73 98V73H98z',
  paper:
    `M6 0H46V30H76V94A6 6 0 0 1 70 100H6A6 6 0 0 1 0 94V6A6 6 0 0 1 6 0zM53 0L76 23H53z` +
    `${textLine(14, 46, 48)}${textLine(14, 60, 48)}${textLine(14, 74, 30)}`,
  eye: `M0 50C22 14 78 14 100 50C78 86 22 86 0 50z${circle(50, 50, 21)}${circle(50, 50, 11)}`,
  lock: `M24 46V30A26 26 0 0 1 76 30V46${LOCK_BODY}M36 46V30A14 14 0 0 1 64 30V46z`,
  lockOpened: `M24 46V26A26 26 0 0 1 76 26V36H64V26A14 14 0 0 0 36 26V46${LOCK_BODY}`,
  inbox: 'M16 0H84L100 56V94A6 6 0 0 1 94 100H6A6 6 0 0 1 0 94V56zM25 12L13 54H34A16 16 0 0 0 66 54H87L75 12z',
  speechBubble:
    'M50 0C78 0 100 17 100 39C100 61 78 78 50 78C45 78 40 77.5 36 76.5L10 100L17 67C6 60 0 50 0 39C0 17 22 0 50 0z',
  thinkingBubble:
    `M24 66A18 18 0 0 1 18 31A17 17 0 0 1 36 14A23 23 0 0 1 76 18A16 16 0 0 1 88 38A15 15 0 0 1 80 66z` +
    `${circle(24, 80, 8)}${circle(9, 95, 5)}`,
  shoutBubble:
    'M50 0L59 17L76 5L78 23L98 21L89 37L100 50L86 58L92 76L73 72L66 88L54 76L24 100L34 74L16 80L19 64L0 60' +
    'L13 46L2 30L20 29L20 10L38 19z',
  squareBubble: 'M8 0H92A8 8 0 0 1 100 8V66A8 8 0 0 1 92 74H44L20 98V74H8A8 8 0 0 1 0 66V8A8 8 0 0 1 8 0z',
  codeblock: `${BLOCK_START}${BLOCK_END}V18A4 4 0 0 1 4 14z`,
  codeblockHat: `M0 14C16 -5 44 -5 60 14H96A4 4 0 0 1 100 18V50${BLOCK_END}z`,
  codeblockEndCap: `${BLOCK_START}A4 4 0 0 1 96 54H4A4 4 0 0 1 0 50V18A4 4 0 0 1 4 14z`,
  codeblockReporter: 'M20 0H80A20 20 0 0 1 80 40H20A20 20 0 0 1 20 0z',
  codeblockBoolean: 'M20 0H80L100 20L80 40H20L0 20z'
};

/**
 * Follows the keys above, so a new entry needs no second edit here. It exists only at compile time
 * and does not check a string that arrives at run time.
 */
export type FigureName = keyof typeof figureOutlines;
