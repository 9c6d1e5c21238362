import {Batch} from './batch';
import {BOX, type Drawables} from './drawables';
import {copiesAcross, LOOK} from './effects';
import {Graphics, type Surface, type View} from './graphics';
import type {Layers} from './layers';
import {PictureStore, type Place} from './picture-store';
import type {Skin} from './skin';
import type {Bounds, DrawableId, RenderStats} from './types';

/** Texels of a costume for each pixel of the canvas, at least: sprites between two pixels stay sharp. */
const FINENESS = 1.25;

export interface PaintOptions {
  /** Time at which making finer rasters ends where coarser ones are at hand; by default never. */
  until?: number;
  except?: DrawableId;
  withoutPrivate?: boolean;
}

/** Draws the drawables. All that it holds lives on the graphics card: a lost context needs a new painter. */
export class Painter {
  readonly graphics: Graphics;
  readonly store: PictureStore;
  /** The longest side, in texels, at which vector costumes are drawn. */
  mostTexels = 2048;
  readonly #batch: Batch;

  constructor(
    readonly gl: WebGL2RenderingContext,
    readonly drawables: Drawables,
    readonly layers: Layers,
    readonly stats: RenderStats
  ) {
    this.graphics = new Graphics(gl, stats);
    this.store = new PictureStore(this.graphics);
    this.#batch = new Batch(this.graphics);
  }

  /** Everything that is seen in the part of the stage, from back to front. False when finer rasters are still to come. */
  paint(surface: Surface, view: View, options: PaintOptions = {}): boolean {
    this.store.hasSubstitutes = false;
    const {drawables} = this,
      density = surface.height / (view.top - view.bottom);
    // Sprites are seen up to half a unit beside their boxes.
    const left = view.left - 0.5,
      right = view.right + 0.5,
      bottom = view.bottom - 0.5,
      top = view.top + 0.5;
    for (const {slots, start, end} of this.layers.layers) {
      for (let slot = start; slot < end; slot++) {
        const id = slots[slot];
        if (id < 0 || id === options.except || !drawables.isSeen(id)) continue;
        const boxes = drawables.boxes(id),
          at = id * BOX,
          {pen, isPrivate, isBubble} = drawables.skins[id]!;
        if (boxes[at] > right || boxes[at + 1] < left || boxes[at + 2] > top || boxes[at + 3] < bottom) continue;
        if ((options.withoutPrivate && isPrivate) || (surface.isExact && isBubble)) continue;
        if (this.#batch.isFull) this.#batch.draw(view, surface);
        if (pen) this.#batch.addSprite(drawables, id, surface.isExact ? pen.sensedPlace : pen.place);
        else this.add(this.#batch, id, surface.isExact ? density : density * FINENESS, options.until, surface.isExact);
      }
    }
    this.#batch.draw(view, surface);
    return !this.store.hasSubstitutes;
  }

  paintOne(surface: Surface, view: View, id: DrawableId): void {
    this.add(this.#batch, id, (surface.height / (view.top - view.bottom)) * FINENESS);
    this.#batch.draw(view, surface);
  }

  /** Puts a drawable that has a skin and a size into a batch, with a raster of at least so many pixels a unit. */
  add(batch: Batch, id: DrawableId, density: number, until = Infinity, isExact = false): void {
    const place = this.#placeOf(id, this.drawables.skins[id]!, density, until);
    if (place) batch.addSprite(this.drawables, id, place, isExact);
  }

  /** Puts a costume on the graphics card as the drawable would show it on a canvas of so many pixels a unit. */
  prepare(id: DrawableId, skin: Skin, density: number): void {
    this.#placeOf(id, skin, density * FINENESS, Infinity);
  }

  /** Does beside the page what `prepare` would take longest for. */
  rasterise(id: DrawableId, skin: Skin, density: number): Promise<void> {
    return skin.rasterise(...this.#texels(id, skin, density * FINENESS));
  }

  #placeOf(id: DrawableId, skin: Skin, density: number, until: number): Place | null {
    return skin.place(this.store, ...this.#texels(id, skin, density), until);
  }

  /** How many a unit the drawable needs of this skin, and how many a side may have. */
  #texels(id: DrawableId, skin: Skin, density: number): [density: number, most: number] {
    const {drawables} = this;
    const scale = Math.max(Math.abs(drawables.scaleX[id]), Math.abs(drawables.scaleY[id]));
    const most = this.graphics.mostTexels;
    return [
      (scale * density) / copiesAcross(drawables.looks, id * LOOK),
      skin.picture?.grain ? most : Math.min(most, this.mostTexels)
    ];
  }

  /** The part of the stage at one pixel a unit, top row first; null when the graphics card cannot tell. */
  readStage(part: Bounds, options: PaintOptions): Uint8Array | null {
    const width = part.right - part.left,
      height = part.top - part.bottom;
    if (this.gl.isContextLost() || Math.max(width, height) > this.graphics.mostTexels) return null;
    return this.read(width, height, surface => {
      this.graphics.clear(surface, 1, 1, 1, 1);
      this.paint({...surface, isExact: true}, part, options);
    });
  }

  /** The bytes of what `paint` draws on a see-through surface, colours multiplied by their opacity. */
  read(width: number, height: number, paint: (surface: Surface) => void): Uint8Array<ArrayBuffer> {
    const bytes = new Uint8Array(width * height * 4);
    if (this.gl.isContextLost()) return bytes;
    const surface = this.graphics.createSurface(width, height);
    paint(surface);
    this.graphics.read(surface, 0, 0, width, height, bytes);
    this.graphics.deleteSurface(surface);
    return bytes;
  }
}
