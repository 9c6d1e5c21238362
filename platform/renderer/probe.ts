import {BOX, MATRIX, type Drawables} from './drawables';
import {copiesAcross, isTinted, isWarped, LOOK, OPACITY, tint, warp} from './effects';
import type {Shape, Skin} from './skin';
import type {DrawableId} from './types';

/** Room for the place in a costume, and for one colour. */
const place = new Float64Array(2);
const changed = new Float64Array(3);

/**
 * Answers what one drawable covers, and in which colour, from its pixels in the page's own memory. A probe is aimed at
 * a drawable and then asked about many points of the stage. It sees the pixels of a costume that is drawn at one pixel a
 * unit, unmixed, whatever the size of the canvas and wherever between two pixels the sprite stands.
 */
export class Probe {
  shape: Shape | null = null;
  isWarped = false;
  /** From the stage to the shape's pixels: x' = a x + c y + e, y' = b x + d y + f. */
  a = 0;
  b = 0;
  c = 0;
  d = 0;
  e = 0;
  f = 0;
  left = 0;
  right = 0;
  bottom = 0;
  top = 0;
  #skin!: Skin;
  #looks = new Float32Array(0);
  #look = 0;
  #isTinted = false;
  #opacity = 1;
  #isEmpty = true;

  aim(drawables: Drawables, id: DrawableId, withPixels: boolean): this {
    const skin = (this.#skin = drawables.skins[id]!);
    const m = drawables.matrices(id),
      at = id * MATRIX,
      boxes = drawables.boxes(id),
      box = id * BOX;
    this.left = boxes[box];
    this.right = boxes[box + 1];
    this.bottom = boxes[box + 2];
    this.top = boxes[box + 3];
    this.#looks = drawables.looks;
    this.#look = id * LOOK;
    this.isWarped = isWarped(this.#looks, this.#look);
    this.#isTinted = isTinted(this.#looks, this.#look);
    this.#opacity = this.#looks[this.#look + OPACITY];
    const scaleX = Math.abs(drawables.scaleX[id]),
      scaleY = Math.abs(drawables.scaleY[id]);
    const area = m[at] * m[at + 3] - m[at + 1] * m[at + 2];
    this.#isEmpty = !skin || area === 0 || !skin.width || !skin.height;
    this.shape = null;
    if (this.#isEmpty) return this;
    const shape = (this.shape = skin.shape(
      Math.max(scaleX, scaleY) / copiesAcross(this.#looks, this.#look),
      withPixels
    ));
    const width = shape?.width ?? skin.width,
      height = shape?.height ?? skin.height;
    const acrossX = width / skin.width / area,
      acrossY = height / skin.height / area;
    this.a = m[at + 3] * acrossX;
    this.c = -m[at + 2] * acrossX;
    this.b = -m[at + 1] * acrossY;
    this.d = m[at] * acrossY;
    this.e = -(this.a * m[at + 4] + this.c * m[at + 5]);
    this.f = -(this.b * m[at + 4] + this.d * m[at + 5]);
    return this;
  }

  /** Whether the picture covers the point; being see-through by effect changes nothing. */
  covers(x: number, y: number): boolean {
    if (this.#isEmpty) return false;
    const {shape} = this;
    const width = shape ? shape.width : this.#skin.width,
      height = shape ? shape.height : this.#skin.height;
    const u = this.a * x + this.c * y + this.e,
      v = this.b * x + this.d * y + this.f;
    if (!(u >= 0 && v >= 0 && u < width && v < height)) return false;
    return this.isWarped ? this.coversPlace(u / width, v / height) : !shape || isCovered(shape, u, v);
  }

  /** The same for a place in the costume's rectangle, 0 to 1 on both axes. */
  coversPlace(u: number, v: number): boolean {
    const {shape} = this;
    if (!shape) return true;
    this.#warp(u, v);
    return isCovered(
      shape,
      Math.min(place[0] * shape.width, shape.width - 1),
      Math.min(place[1] * shape.height, shape.height - 1)
    );
  }

  /** Adds the colour at the point behind what `color` holds: red, green, blue and opacity, 0 to 1, premultiplied. */
  blend(x: number, y: number, color: Float64Array): void {
    const pixels = this.shape?.pixels;
    if (this.#isEmpty || !pixels) return;
    const {width, height} = this.shape!;
    let u = this.a * x + this.c * y + this.e,
      v = this.b * x + this.d * y + this.f;
    if (!(u >= 0 && v >= 0 && u < width && v < height)) return;
    if (this.isWarped) {
      this.#warp(u / width, v / height);
      u = Math.min(place[0] * width, width - 1);
      v = Math.min(place[1] * height, height - 1);
    }
    const at = ((v | 0) * width + (u | 0)) * 4;
    if (pixels[at + 3] === 0) return;
    const strength = (pixels[at + 3] / 255) * this.#opacity * (1 - color[3]);
    let r = pixels[at] / 255,
      g = pixels[at + 1] / 255,
      b = pixels[at + 2] / 255;
    if (this.#isTinted) {
      changed[0] = r;
      changed[1] = g;
      changed[2] = b;
      tint(changed, this.#looks, this.#look);
      [r, g, b] = changed;
    }
    color[0] += r * strength;
    color[1] += g * strength;
    color[2] += b * strength;
    color[3] += strength;
  }

  /** The drawable's own colour at the point, as if nothing were see-through. */
  ownColor(x: number, y: number, color: Float64Array): void {
    const opacity = this.#opacity;
    this.#opacity = 1;
    color.fill(0);
    this.blend(x, y, color);
    this.#opacity = opacity;
    if (color[3] > 0) for (let i = 0; i < 3; i++) color[i] /= color[3];
  }

  #warp(u: number, v: number): void {
    place[0] = u;
    place[1] = v;
    warp(place, this.#skin.width, this.#skin.height, this.#looks, this.#look);
  }
}

function isCovered(shape: Shape, u: number, v: number): boolean {
  return ((shape.bits[(v | 0) * ((shape.width + 31) >> 5) + (u >> 5)] >>> (u & 31)) & 1) === 1;
}
