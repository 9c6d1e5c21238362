import {clamp} from '../../common/numbers';
import type {EffectName} from './types';

// The graphic effects, once for the graphics card and once for questions that are answered without it. The two must
// give the same picture: change them together.

/** A look is eight numbers: these seven and a spare one, so that looks lie in one array. */
export const LOOK = 8;
const HUE = 0,
  FISHEYE = 1,
  WHIRL = 2,
  PIXELATE = 3,
  MOSAIC = 4,
  BRIGHTNESS = 5;
export const OPACITY = 6;
export const plainLook: readonly number[] = [0, 1, 0, 0, 1, 0, 1, 0];

const MOST_COPIES = 512;
/** Blacker and greyer colours than these are lifted to them, so that they take on a hue as well. */
const LEAST_VALUE = 0.055;
const LEAST_SATURATION = 0.09;

/** Where each effect stands in a look, and its number there from the blocks' number. */
export const effects: Record<EffectName, {at: number; from: (value: number) => number}> = {
  color: {at: HUE, from: v => v / 200 - Math.floor(v / 200)},
  fisheye: {at: FISHEYE, from: v => Math.max(0, (v + 100) / 100)},
  whirl: {at: WHIRL, from: v => (v * Math.PI) / 180},
  pixelate: {at: PIXELATE, from: v => Math.abs(v) / 10},
  mosaic: {at: MOSAIC, from: v => clamp(Math.round((Math.abs(v) + 10) / 10), 1, MOST_COPIES)},
  brightness: {at: BRIGHTNESS, from: v => clamp(v, -100, 100) / 100},
  ghost: {at: OPACITY, from: v => 1 - clamp(v, 0, 100) / 100}
};

export function isWarped(looks: Float32Array, at: number): boolean {
  return looks[at + FISHEYE] !== 1 || looks[at + WHIRL] !== 0 || looks[at + PIXELATE] !== 0 || looks[at + MOSAIC] !== 1;
}

export function isTinted(looks: Float32Array, at: number): boolean {
  return looks[at + HUE] !== 0 || looks[at + BRIGHTNESS] !== 0;
}

export function copiesAcross(looks: Float32Array, at: number): number {
  return looks[at + MOSAIC];
}

/** GLSL: `warp` finds the place in the costume that a point shows, `tint` its colour there. */
export const effectFunctions = `
vec2 warp(vec2 p, vec2 size, vec4 a, vec4 b) {
  if (b.x != 1.0) p = fract(p * b.x);
  if (a.w > 0.0) p = min((floor(p * size / a.w) + 0.5) * a.w / size, 1.0);
  if (a.z != 0.0) {
    vec2 d = p - 0.5;
    float inside = 1.0 - length(d) * 2.0;
    if (inside > 0.0) {
      float turn = a.z * inside * inside;
      p = 0.5 + vec2(cos(turn) * d.x - sin(turn) * d.y, sin(turn) * d.x + cos(turn) * d.y);
    }
  }
  if (a.y != 1.0) {
    vec2 d = p - 0.5;
    float r = length(d) * 2.0;
    if (r > 0.0 && r < 1.0) p = 0.5 + d * pow(r, a.y - 1.0);
  }
  return p;
}

vec3 tint(vec3 c, vec4 a, vec4 b) {
  if (a.x != 0.0) {
    float value = max(c.r, max(c.g, c.b));
    float span = value - min(c.r, min(c.g, c.b));
    float saturation = value == 0.0 ? 0.0 : span / value;
    float hue = 0.0;
    if (value < ${LEAST_VALUE}) {
      value = ${LEAST_VALUE};
      saturation = 1.0;
    } else if (saturation < ${LEAST_SATURATION}) {
      saturation = ${LEAST_SATURATION};
    } else {
      hue = value == c.r ? (c.g - c.b) / span : value == c.g ? 2.0 + (c.b - c.r) / span : 4.0 + (c.r - c.g) / span;
    }
    vec3 wheel = clamp(abs(fract(hue / 6.0 + a.x + vec3(0.0, 2.0, 1.0) / 3.0) * 6.0 - 3.0) - 1.0, 0.0, 1.0);
    c = value * mix(vec3(1.0), wheel, saturation);
  }
  return clamp(c + b.y, 0.0, 1.0);
}`;

/** `place` holds the point's u and v, 0 to 1 across the costume, and receives those of the place that it shows. */
export function warp(place: Float64Array, width: number, height: number, looks: Float32Array, at: number): void {
  let u = place[0],
    v = place[1];
  const copies = looks[at + MOSAIC],
    block = looks[at + PIXELATE],
    turn = looks[at + WHIRL],
    bulge = looks[at + FISHEYE];
  if (copies !== 1) {
    u = u * copies - Math.floor(u * copies);
    v = v * copies - Math.floor(v * copies);
  }
  if (block > 0) {
    u = Math.min(((Math.floor((u * width) / block) + 0.5) * block) / width, 1);
    v = Math.min(((Math.floor((v * height) / block) + 0.5) * block) / height, 1);
  }
  if (turn !== 0) {
    const x = u - 0.5,
      y = v - 0.5,
      inside = 1 - Math.sqrt(x * x + y * y) * 2;
    if (inside > 0) {
      const cosine = Math.cos(turn * inside * inside),
        sine = Math.sin(turn * inside * inside);
      u = 0.5 + cosine * x - sine * y;
      v = 0.5 + sine * x + cosine * y;
    }
  }
  if (bulge !== 1) {
    const x = u - 0.5,
      y = v - 0.5,
      r = Math.sqrt(x * x + y * y) * 2;
    if (r > 0 && r < 1) {
      const stretch = r ** (bulge - 1);
      u = 0.5 + x * stretch;
      v = 0.5 + y * stretch;
    }
  }
  place[0] = u;
  place[1] = v;
}

/** `color` holds red, green and blue, 0 to 1, and receives them changed. */
export function tint(color: Float64Array, looks: Float32Array, at: number): void {
  const turn = looks[at + HUE],
    light = looks[at + BRIGHTNESS];
  let r = color[0],
    g = color[1],
    b = color[2];
  if (turn !== 0) {
    let value = Math.max(r, g, b);
    const span = value - Math.min(r, g, b);
    let saturation = value === 0 ? 0 : span / value;
    let hue = 0;
    if (value < LEAST_VALUE) {
      value = LEAST_VALUE;
      saturation = 1;
    } else if (saturation < LEAST_SATURATION) {
      saturation = LEAST_SATURATION;
    } else {
      hue = value === r ? (g - b) / span : value === g ? 2 + (b - r) / span : 4 + (r - g) / span;
    }
    hue = hue / 6 + turn;
    r = value * (1 - saturation + saturation * wheel(hue));
    g = value * (1 - saturation + saturation * wheel(hue + 2 / 3));
    b = value * (1 - saturation + saturation * wheel(hue + 1 / 3));
  }
  color[0] = clamp(r + light, 0, 1);
  color[1] = clamp(g + light, 0, 1);
  color[2] = clamp(b + light, 0, 1);
}

/** How much of one primary colour the hue has. */
function wheel(hue: number): number {
  return clamp(Math.abs((hue - Math.floor(hue)) * 6 - 3) - 1, 0, 1);
}
