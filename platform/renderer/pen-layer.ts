import {clamp} from '../../common/numbers';
import {Batch} from './batch';
import type {Graphics, Surface, View} from './graphics';
import type {Place} from './picture-store';
import type {Shape} from './skin';
import type {PenStyle} from './types';

/** Beyond this, positions lose the precision that drawing needs. */
const FARTHEST = 1e5;

type Canvas = Surface & {texture: WebGLTexture};

/**
 * What the pens have drawn. Marks and stamps wait until somebody looks, and erasing drops those still waiting. The layer
 * has one pixel a unit, which is where colours are sensed; at high quality a second one, with the pixels of the canvas,
 * is what is shown. So what a project does never depends on the window.
 */
export class PenLayer {
  /** What is shown, and what scripts see. */
  readonly place = createPlace();
  readonly sensedPlace = createPlace();
  #graphics: Graphics;
  #batch: Batch;
  #view: View;
  #plain: Canvas;
  #fine: Canvas | null = null;
  /** The size that the fine layer takes when it is erased next. */
  #fineSize: readonly [width: number, height: number] = [0, 0];
  #isClearing = false;
  #shape: Shape | null = null;
  /** The part of the shape's pixels that is out of date, in pixels: left, top, right, bottom. */
  readonly #stale = new Float64Array(4);

  constructor(graphics: Graphics, view: View) {
    this.#graphics = graphics;
    this.#batch = new Batch(graphics);
    this.#view = view;
    this.#plain = this.#createPlain();
    this.#applyPlaces();
  }

  /** Pixels a unit of what is shown. */
  get density(): number {
    return (this.#fine ?? this.#plain).height / (this.#view.top - this.#view.bottom);
  }

  line({color, diameter}: PenStyle, x0: number, y0: number, x1: number, y1: number): void {
    if (!Number.isFinite(x0 + y0 + x1 + y1) || !(diameter > 0)) return;
    x0 = near(x0);
    y0 = near(y0);
    x1 = near(x1);
    y1 = near(y1);
    if (this.#batch.isFull) this.flush();
    this.#batch.addMark(x0, y0, x1, y1, diameter, colorNumber(color), color[3], 0);
    const reach = diameter / 2 + 1;
    this.#spoil(Math.min(x0, x1) - reach, Math.max(x0, x1) + reach, Math.min(y0, y1) - reach, Math.max(y0, y1) + reach);
  }

  triangle({color}: PenStyle, x0: number, y0: number, x1: number, y1: number, x2: number, y2: number): void {
    if (!Number.isFinite(x0 + y0 + x1 + y1 + x2 + y2)) return;
    if (this.#batch.isFull) this.flush();
    this.#batch.addMark(near(x0), near(y0), near(x1), near(y1), -1 - color[3], colorNumber(color), near(x2), near(y2));
    this.#spoil(Math.min(x0, x1, x2), Math.max(x0, x1, x2), Math.min(y0, y1, y2), Math.max(y0, y1, y2));
  }

  /** `add` puts sprites into the batch; the box is what they can cover. */
  stamp(add: (batch: Batch) => void, left: number, right: number, bottom: number, top: number): void {
    if (this.#batch.isFull) this.flush();
    add(this.#batch);
    this.#spoil(left, right, bottom, top);
  }

  erase(): void {
    this.#batch.clear();
    this.#isClearing = true;
    this.#shape?.pixels!.fill(0);
    this.#stale.fill(0);
  }

  /** Draws what waits. */
  flush(): void {
    if (this.#isClearing) {
      this.#isClearing = false;
      this.#graphics.clear(this.#plain, 0, 0, 0, 0);
      if (this.#fine && !hasSize(this.#fine, this.#fineSize)) this.#replaceFine(this.#fineSize);
      else if (this.#fine) this.#graphics.clear(this.#fine, 0, 0, 0, 0);
    }
    this.#batch.draw(this.#view, this.#plain, this.#fine);
  }

  /**
   * Fits the layer to a new stage, or to the canvas, which follows the stage. At high quality it gets coarser only when it
   * is erased, so that going to the full screen and back loses nothing.
   */
  fit(view: View, isHighQuality: boolean, canvas: {width: number; height: number}): void {
    this.flush();
    const before = this.#view,
      isSameStage = sameView(before, view);
    this.#view = view;
    if (!isSameStage) {
      const old = this.#plain;
      this.#plain = this.#createPlain();
      this.#copy(old, before, this.#plain);
      this.#graphics.deleteSurface(old);
      this.#shape = null;
    }
    const most = this.#graphics.mostTexels;
    this.#fineSize = [clamp(canvas.width, this.#plain.width, most), clamp(canvas.height, this.#plain.height, most)];
    if (!isHighQuality) {
      if (this.#fine) this.#graphics.deleteSurface(this.#fine);
      this.#fine = null;
    } else if (!this.#fine) {
      this.#replaceFine(this.#fineSize, this.#plain, view);
    } else {
      // Every copy at another density smooths the picture. While somebody widens the canvas or the stage step by step,
      // there are few.
      const {width, height} = this.#fine,
        [least] = this.#fineSize;
      const across = (width * (view.right - view.left)) / (before.right - before.left),
        up = (height * (view.top - view.bottom)) / (before.top - before.bottom);
      const times = isSameStage ? Math.max(1, 2 ** Math.ceil(Math.log2(least / Math.round(across)))) : 1;
      if (!isSameStage && across > 4 * least) {
        // A much larger stage would take up the memory of the graphics card.
        this.#replaceFine(this.#fineSize, this.#fine, before);
      } else if (!isSameStage || times > 1) {
        const [columns, rows] = [across, up].map(side => clamp(times * Math.round(side), 1, most));
        this.#replaceFine([columns, rows], this.#fine, before);
      }
    }
    this.#applyPlaces();
  }

  /** Brings the pixels in a part of the stage up to date, which reads from the graphics card only if it must. */
  sense(left: number, right: number, bottom: number, top: number): void {
    const {width, pixels} = this.shape(),
      [x0, y0, x1, y1] = this.#stale;
    const columns = this.#columns,
      rows = this.#rows;
    if (x1 <= x0 || y1 <= y0 || this.#graphics.gl.isContextLost()) return;
    if (
      (right - this.#view.left) * columns <= x0 ||
      (left - this.#view.left) * columns >= x1 ||
      (this.#view.top - bottom) * rows <= y0 ||
      (this.#view.top - top) * rows >= y1
    )
      return;
    this.flush();
    const across = x1 - x0,
      part = new Uint8Array(across * (y1 - y0) * 4);
    this.#graphics.read(this.#plain, x0, y0, across, y1 - y0, part);
    for (let y = y0, from = 0; y < y1; y++) {
      for (let x = x0, to = (y * width + x0) * 4; x < x1; x++, from += 4, to += 4) {
        const alpha = part[from + 3],
          gain = alpha ? 255 / alpha : 0;
        for (let i = 0; i < 3; i++) pixels![to + i] = part[from + i] * gain;
        pixels![to + 3] = alpha;
      }
    }
    this.#stale.fill(0);
  }

  /** Its pixels are only as new as the latest `sense`. */
  shape(): Shape {
    if (!this.#shape) {
      const {width, height} = this.#plain;
      const pixels = new Uint8ClampedArray(width * height * 4);
      this.#shape = {width, height, pixels, bits: new Uint32Array(0), hull: new Float64Array(0)};
      this.#stale.set([0, 0, width, height]);
    }
    return this.#shape;
  }

  /** After a lost context: what was sensed comes back, the rest is gone. */
  restore(graphics: Graphics): void {
    const {gl} = (this.#graphics = graphics);
    this.#batch = new Batch(graphics);
    this.#plain = this.#createPlain();
    if (this.#shape) {
      const {width, height, pixels} = this.#shape;
      graphics.bindPicture(this.#plain.texture);
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
      gl.texSubImage3D(
        gl.TEXTURE_2D_ARRAY,
        0,
        0,
        0,
        0,
        width,
        height,
        1,
        gl.RGBA,
        gl.UNSIGNED_BYTE,
        new ImageData(pixels!, width, height)
      );
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
      this.#stale.fill(0);
    }
    const isFine = this.#fine !== null;
    this.#fine = null;
    if (isFine) this.#replaceFine(this.#fineSize, this.#plain, this.#view);
    this.#applyPlaces();
  }

  dispose(): void {
    this.#graphics.deleteSurface(this.#plain);
    if (this.#fine) this.#graphics.deleteSurface(this.#fine);
  }

  #createPlain(): Canvas {
    const {left, right, bottom, top} = this.#view,
      most = this.#graphics.mostTexels;
    return this.#create(clamp(Math.round(right - left), 1, most), clamp(Math.round(top - bottom), 1, most));
  }

  /**
   * Thin lines move to cover whole pixels, unless they do already: because whole units lie in the middle of pixels, or
   * because a unit has an even number of them.
   */
  #create(width: number, height: number): Canvas {
    const {left, right, bottom} = this.#view,
      density = Math.round(width / (right - left)),
      half = density % 2 ? 0.5 / density : 0;
    const shift = [Number.isInteger(left) ? half : 0, Number.isInteger(bottom) ? half : 0] as const;
    return {...this.#graphics.createSurface(width, height), shift};
  }

  /** With another surface and its view, the new layer takes over that one's picture. */
  #replaceFine(size: readonly [width: number, height: number], from?: Canvas, view?: View): void {
    const old = this.#fine;
    this.#fine = this.#create(...size);
    if (from && view) this.#copy(from, view, this.#fine);
    if (old) this.#graphics.deleteSurface(old);
    this.#applyPlaces();
  }

  #applyPlaces(): void {
    for (const [place, {texture: handle, width, height}] of [
      [this.place, this.#fine ?? this.#plain],
      [this.sensedPlace, this.#plain]
    ] as const) {
      Object.assign(place.texture, {handle, width, height});
      Object.assign(place, {width, height});
    }
  }

  /** Pixels a unit where colours are sensed: 1, unless the stage is larger than any texture. */
  get #columns(): number {
    return this.#plain.width / (this.#view.right - this.#view.left);
  }

  get #rows(): number {
    return this.#plain.height / (this.#view.top - this.#view.bottom);
  }

  #spoil(left: number, right: number, bottom: number, top: number): void {
    if (!this.#shape) return;
    const {width, height} = this.#shape,
      columns = this.#columns,
      rows = this.#rows;
    const x0 = Math.max(0, Math.floor((left - this.#view.left) * columns)),
      y0 = Math.max(0, Math.floor((this.#view.top - top) * rows));
    const x1 = Math.min(width, Math.ceil((right - this.#view.left) * columns)),
      y1 = Math.min(height, Math.ceil((this.#view.top - bottom) * rows));
    if (x0 >= x1 || y0 >= y1) return;
    const stale = this.#stale,
      isClean = stale[2] <= stale[0];
    stale[0] = isClean ? x0 : Math.min(stale[0], x0);
    stale[1] = isClean ? y0 : Math.min(stale[1], y0);
    stale[2] = isClean ? x1 : Math.max(stale[2], x1);
    stale[3] = isClean ? y1 : Math.max(stale[3], y1);
  }

  /** What both surfaces show of the stage, scaled smoothly. */
  #copy(from: Canvas, fromView: View, to: Canvas): void {
    const {gl} = this.#graphics,
      view = this.#view;
    const left = Math.max(fromView.left, view.left),
      right = Math.min(fromView.right, view.right);
    const bottom = Math.max(fromView.bottom, view.bottom),
      top = Math.min(fromView.top, view.top);
    if (left >= right || bottom >= top) return;
    const corners = (surface: Canvas, of: View): [number, number, number, number] => {
      const columns = surface.width / (of.right - of.left),
        rows = surface.height / (of.top - of.bottom);
      return [
        Math.round((left - of.left) * columns),
        Math.round((of.top - top) * rows),
        Math.round((right - of.left) * columns),
        Math.round((of.top - bottom) * rows)
      ];
    };
    gl.bindFramebuffer(gl.READ_FRAMEBUFFER, from.framebuffer);
    gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, to.framebuffer);
    gl.blitFramebuffer(...corners(from, fromView), ...corners(to, view), gl.COLOR_BUFFER_BIT, gl.LINEAR);
  }
}

function createPlace(): Place {
  const texture = {handle: null as unknown as WebGLTexture, width: 0, height: 0, layers: 1};
  return {texture, layer: 0, x: 0, y: 0, width: 0, height: 0, usedAt: 0, isHeld: true};
}

function near(value: number): number {
  return clamp(value, -FARTHEST, FARTHEST);
}

/** Red, green and blue as one whole number, which a float holds exactly. */
function colorNumber([r, g, b]: PenStyle['color']): number {
  return Math.round(r * 255) + Math.round(g * 255) * 256 + Math.round(b * 255) * 65536;
}

function hasSize(surface: Surface, [width, height]: readonly [width: number, height: number]): boolean {
  return surface.width === width && surface.height === height;
}

function sameView(a: View, b: View): boolean {
  return a.left === b.left && a.right === b.right && a.bottom === b.bottom && a.top === b.top;
}
