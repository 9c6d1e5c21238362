import {wrapClamp} from '../../../common/numbers';

export interface Area {
  left: number;
  right: number;
  top: number;
  bottom: number;
}
export interface Motion {
  amount: number;
  direction: number;
}

const WIDTH = 96;
const HEIGHT = 72;
/** From pixels of the small picture to the blocks' scale, where a wave of the hand is about 50. */
const SCALE = 25;
const NOISE = 3;

/** Finds out how the picture of a camera moves, by comparing it with the one before. */
export class MotionDetector {
  static readonly size = [WIDTH, HEIGHT] as const;
  #last: Float32Array | null = null;
  #current: Float32Array | null = null;

  reset(): void {
    this.#last = this.#current = null;
  }

  /** Pixels of a picture of the detector's size. */
  addFrame(pixels: Uint8ClampedArray): void {
    const grey = this.#last ?? new Float32Array(WIDTH * HEIGHT);
    this.#last = this.#current;
    for (let i = 0; i < grey.length; i++)
      grey[i] = 0.3 * pixels[4 * i] + 0.59 * pixels[4 * i + 1] + 0.11 * pixels[4 * i + 2];
    this.#current = grey;
  }

  /**
   * Within an area given in parts of the picture, from 0 to 1: the one movement that explains best how brightness
   * changed over time, given how it changes from place to place. Directions are those of sprites.
   */
  measure({left, right, top, bottom}: Area = {left: 0, right: 1, top: 0, bottom: 1}): Motion {
    const now = this.#current;
    const before = this.#last;
    if (!now || !before) return {amount: 0, direction: 0};
    const [x0, x1] = [Math.max(1, Math.floor(left * WIDTH)), Math.min(WIDTH - 1, Math.ceil(right * WIDTH))];
    const [y0, y1] = [Math.max(1, Math.floor(top * HEIGHT)), Math.min(HEIGHT - 1, Math.ceil(bottom * HEIGHT))];
    let xx = 0;
    let xy = 0;
    let yy = 0;
    let xt = 0;
    let yt = 0;
    let changed = 0;
    for (let y = y0; y < y1; y++) {
      for (let x = x0; x < x1; x++) {
        const i = y * WIDTH + x;
        const overTime = now[i] - before[i];
        if (Math.abs(overTime) < NOISE) continue;
        changed++;
        const overX = (before[i + 1] - before[i - 1]) / 2;
        const overY = (before[i + WIDTH] - before[i - WIDTH]) / 2;
        xx += overX * overX;
        xy += overX * overY;
        yy += overY * overY;
        xt += overX * overTime;
        yt += overY * overTime;
      }
    }
    if (!changed) return {amount: 0, direction: 0};
    // A little is added so that edges in one direction only, which leave the other open, do not count for much there.
    const steady = 1e-3 * (xx + yy) + 1;
    const determinant = (xx + steady) * (yy + steady) - xy * xy;
    const dx = (xy * yt - (yy + steady) * xt) / determinant;
    const dy = (xy * xt - (xx + steady) * yt) / determinant;
    const amount = Math.min(100, Math.round(SCALE * Math.hypot(dx, dy)));
    return {
      amount,
      direction: amount ? wrapClamp(Math.round(90 + (Math.atan2(dy, dx) * 180) / Math.PI), -179, 180) : 0
    };
  }
}
