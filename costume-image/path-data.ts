/*
 * Rewrites SVG path data so that a matrix is built into its coordinates. The commands are walked
 * once, with the pen, the subpath's start and the last control point kept in untransformed
 * coordinates; the matrix is applied only as text is written. Arcs take a path of their own, since
 * their flags need special reading and their radii, rotation and direction change with the matrix.
 */
import {apply, isIdentity, scaleFactors, type Matrix, type Point} from './matrix';

const COMMAND = /([mlhvcsqtaz])([^mlhvcsqtaz]*)/gi;
/**
 * Needs no separators: "1.5.5-2" reads as 1.5, .5 and -2.
 */
const NUMBER = /[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/gi;
const ARGUMENTS: Record<string, number> = {m: 2, l: 2, h: 1, v: 1, c: 6, s: 4, q: 4, t: 2, a: 7, z: 0};

export function round(value: number): number {
  return Math.round(10000 * value) / 10000;
}

/** Bakes the matrix into path data. The result has absolute M, L, C, Q, A and Z only. */
export function transformPath(data: string, matrix: Matrix | null): string {
  if (!matrix || isIdentity(matrix)) return data;
  let out = '';
  let current: Point = {x: 0, y: 0};
  let subpathStart = current;
  let control = current;
  let previous = '';
  const write = (letter: string, ...points: Point[]): void => {
    out += `${letter} `;
    for (const point of points) {
      const {x, y} = apply(matrix, point);
      out += `${round(x)} ${round(y)} `;
    }
  };
  // Mirrors the last control point at the pen, but only after a curve of the same family;
  // otherwise the pen itself serves. The second test is needed because every string includes the
  // empty one.
  const reflection = (of: string): Point =>
    of.includes(previous) && previous ? {x: 2 * current.x - control.x, y: 2 * current.y - control.y} : current;

  for (const [, letter, text] of data.matchAll(COMMAND)) {
    const kind = letter.toLowerCase();
    const isRelative = letter === kind;
    if (previous === 'z' && kind !== 'm' && kind !== 'z') write('M', current);
    if (kind === 'z') {
      out += 'Z ';
      // Relative commands that follow count from here.
      current = subpathStart;
      previous = kind;
      continue;
    }
    const numbers = kind === 'a' ? readArcs(text) : (text.match(NUMBER) ?? []).map(Number);
    const size = ARGUMENTS[kind];
    // One letter may serve several groups of numbers. An incomplete last group is dropped: "l1 2 3
    // 4 5" draws two lines.
    for (let at = 0; at + size <= numbers.length; at += size) {
      const group = numbers.slice(at, at + size);
      const origin = isRelative ? current : {x: 0, y: 0};
      const point = (i: number): Point => ({x: group[i] + origin.x, y: group[i + 1] + origin.y});
      let end: Point;
      switch (kind) {
        case 'm':
        case 'l':
          end = point(0);
          // Further pairs after a move are lines.
          write(kind === 'm' && at === 0 ? 'M' : 'L', end);
          if (kind === 'm' && at === 0) subpathStart = end;
          control = end;
          break;
        case 'h':
        case 'v':
          end = kind === 'h' ? {x: group[0] + origin.x, y: current.y} : {x: current.x, y: group[0] + origin.y};
          write('L', end);
          control = end;
          break;
        case 'c':
        case 's': {
          const first = kind === 'c' ? point(0) : reflection('cs');
          // Counted from the end, as the short form lacks the first control point: index 2 for c,
          // 0 for s.
          const second = point(size - 4);
          end = point(size - 2);
          write('C', first, second, end);
          control = second;
          break;
        }
        case 'q':
        case 't':
          control = kind === 'q' ? point(0) : reflection('qt');
          end = point(size - 2);
          write('Q', control, end);
          break;
        default: {
          end = point(5);
          // Writes everything but the end point, which follows below.
          out += arc(group, matrix);
          const {x, y} = apply(matrix, end);
          out += `${round(x)} ${round(y)} `;
          control = end;
        }
      }
      current = end;
      previous = kind;
    }
    previous = kind;
  }
  return out;
}

/** An arc's two flags may stand without anything between them and the next number. */
function readArcs(text: string): number[] {
  const numbers: number[] = [];
  let at = 0;
  for (;;) {
    // Places 3 and 4 of each seven are the flags, read as single digits: "5 5 0 0110 10" ends in
    // 0, 1, 10, 10.
    const isFlag = numbers.length % 7 === 3 || numbers.length % 7 === 4;
    // A copy, so that the shared pattern keeps its own lastIndex.
    const pattern = isFlag ? /[01]/g : new RegExp(NUMBER);
    pattern.lastIndex = at;
    const match = pattern.exec(text);
    if (!match) return numbers;
    numbers.push(Number(match[0]));
    at = pattern.lastIndex;
  }
}

function arc([rx, ry, rotation, isLarge, sweep]: number[], matrix: Matrix): string {
  const ellipse = transformEllipse(rx, ry, rotation, matrix);
  // A collapsed arc becomes a straight line to the end point that the caller adds.
  if (!ellipse) return 'L ';
  const {x, y} = scaleFactors(matrix);
  // A mirroring matrix reverses the direction of the sweep.
  const flipped = x < 0 !== y < 0 ? 1 - sweep : sweep;
  const [width, height, angle] = [Math.abs(ellipse.rx), Math.abs(ellipse.ry), ellipse.rotation].map(round);
  return `A ${width} ${height} ${angle} ${isLarge} ${flipped} `;
}

/** Radii and rotation in degrees of the ellipse that the matrix makes of an ellipse; none when it collapses. */
export function transformEllipse(
  rx: number,
  ry: number,
  rotation: number,
  {a, b, c, d}: Matrix
): {rx: number; ry: number; rotation: number} | null {
  const determinant = a * d - b * c;
  if (!determinant || !rx || !ry) return null;
  // The ellipse is the unit circle under T = matrix · rotate · scale; its axes are those of T·Tᵀ.
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [xx, yx] = [(a * cos + c * sin) * rx, (b * cos + d * sin) * rx];
  const [xy, yy] = [(c * cos - a * sin) * ry, (d * cos - b * sin) * ry];
  // The entries of the symmetric T·Tᵀ, whose eigenvalues, mean ± spread, are the squared radii. A
  // circle of radius 10 under scale(2, 1) has p = 400 and r = 100, so mean 250, spread 150 and a
  // long radius of 20.
  const [p, q, r] = [xx * xx + xy * xy, xx * yx + xy * yy, yx * yx + yy * yy];
  const mean = (p + r) / 2;
  const spread = Math.hypot((p - r) / 2, q);
  const long = Math.sqrt(mean + spread);
  if (!Number.isFinite(long)) return null;
  // The radii's product is the determinant's size times rx and ry, here 200, which leaves 10 for
  // the short one. A near circle has no meaningful direction, so its rotation is 0.
  return {
    rx: long,
    ry: Math.abs(determinant * rx * ry) / long,
    rotation: spread < 1e-12 * mean ? 0 : (Math.atan2(q, (p - r) / 2) * 90) / Math.PI
  };
}
