/*
 * Reads, combines and writes the affine transforms of SVG. An attribute's functions are folded
 * into one matrix, which can then map points, be written back as text or be reduced to its
 * stretch. No function here changes a matrix it is given, and parsing an empty attribute returns
 * the shared IDENTITY itself, so results must not be altered in place.
 */
import {log} from './log';

/** x' = a·x + c·y + e, y' = b·x + d·y + f. */
export interface Matrix {
  a: number;
  b: number;
  c: number;
  d: number;
  e: number;
  f: number;
}
export interface Point {
  x: number;
  y: number;
}

export const IDENTITY: Matrix = {a: 1, b: 0, c: 0, d: 1, e: 0, f: 0};

const radians = (degrees: number): number => (degrees * Math.PI) / 180;
const translation = (e: number, f: number): Matrix => ({...IDENTITY, e, f});

/** The child's points pass its own matrix first. */
export function compose(parent: Matrix, child: Matrix): Matrix {
  return {
    a: parent.a * child.a + parent.c * child.b,
    b: parent.b * child.a + parent.d * child.b,
    c: parent.a * child.c + parent.c * child.d,
    d: parent.b * child.c + parent.d * child.d,
    e: parent.a * child.e + parent.c * child.f + parent.e,
    f: parent.b * child.e + parent.d * child.f + parent.f
  };
}

export function apply({a, b, c, d, e, f}: Matrix, {x, y}: Point): Point {
  return {x: a * x + c * y + e, y: b * x + d * y + f};
}

export function matrixText({a, b, c, d, e, f}: Matrix): string {
  return `matrix(${[a, b, c, d, e, f].join(',')})`;
}

/**
 * Exact, without tolerance: rotate(360) leaves a sine of about -2e-16 and does not count.
 */
export function isIdentity(matrix: Matrix): boolean {
  return matrixText(matrix) === matrixText(IDENTITY);
}

const functions: Record<string, (...values: number[]) => Matrix> = {
  matrix: (a, b, c, d, e, f) => ({a, b, c, d, e, f}),
  translate: (x, y = 0) => translation(x, y),
  scale: (x, y = x) => ({...IDENTITY, a: x, d: y}),
  skewX: angle => ({...IDENTITY, c: Math.tan(radians(angle))}),
  skewY: angle => ({...IDENTITY, b: Math.tan(radians(angle))}),
  rotate(angle, x = 0, y = 0) {
    const [cos, sin] = [Math.cos(radians(angle)), Math.sin(radians(angle))];
    // The rightmost goes first: the centre moves to the origin, the turn follows, then the way
    // back. Under rotate(90, 10, 0) the point (20, 0) becomes (10, 10).
    return compose(compose(translation(x, y), {a: cos, b: sin, c: -sin, d: cos, e: 0, f: 0}), translation(-x, -y));
  }
};

/** The matrix of a transform attribute. What cannot be read is skipped. */
export function parseTransform(text: string | null): Matrix {
  let matrix = IDENTITY;
  for (const piece of (text ?? '').split(/(?<=\))\s*/)) {
    if (!piece) break;
    const [name, values = ''] = piece.split('(');
    // Own keys only, so that a name such as "constructor" finds no inherited function.
    const make = Object.hasOwn(functions, name.trim()) ? functions[name.trim()] : null;
    if (make)
      matrix = compose(
        matrix,
        make(
          ...values
            .replace(')', '')
            .trim()
            .split(/[\s,]+/)
            .filter(Boolean)
            .map(parseFloat)
        )
      );
    else log.warn(`Couldn't parse: ${name.trim()}`);
  }
  return matrix;
}

/** How far the matrix stretches along its two axes; negative where it mirrors. */
export function scaleFactors({a, b, c, d}: Matrix): Point {
  const determinant = a * d - b * c;
  if (a || b) {
    // A length, so a mirror shows in y alone: scale(-2, 3) gives x = 2 and y = -3.
    const x = Math.hypot(a, b);
    return {x, y: determinant / x};
  }
  const y = Math.hypot(c, d);
  return y ? {x: determinant / y, y} : {x: 0, y: 0};
}

/**
 * The root mean square, in which signs vanish: 1 and 7 give 5.
 */
export function meanScale({x, y}: Point): number {
  return Math.sqrt((x * x + y * y) / 2);
}
