import {clamp} from '../../common/numbers';
import type {PenLayer} from './pen-layer';
import {renderLog, type Picture} from './pictures';
import type {Place, PictureStore} from './picture-store';
import type {Point, SkinId} from './types';

/** The covered pixels of a picture, and its colours once somebody asked for them. */
export interface Shape {
  readonly width: number;
  readonly height: number;
  /** One bit a pixel, rows of whole words. */
  readonly bits: Uint32Array;
  pixels: Uint8ClampedArray<ArrayBuffer> | null;
  /** Corners of the convex hull, see `hullOf`. */
  readonly hull: Float64Array;
}

/** Rasters are made at the picture's own grain, or at one pixel a unit, times 2 to the power of -6 to 6. */
const LEVELS = 13,
  LEVEL_ZERO = 6;
/** Sides of the rasters that touching is tested with. */
const MOST_SHAPE_PIXELS = 1024;
/** Of positions that should be whole numbers. */
const ROUNDING = 1e-6;
/** Side up to which a raster goes to the graphics card as bytes: with a canvas the page waits for the card's answer. */
const MOST_BYTEWISE = 256;
/** Bytes of rasters that are kept for whoever needs them next: of all costumes that hundreds of sprites put on at once. */
const RECENT_BUDGET = 48 * 2 ** 20;
/** Milliseconds of a frame that may go into finer rasters while coarser ones are at hand. */
const LEVEL_TIME = 4;

export class Skin {
  /** What is drawn; none until the first picture was decoded. */
  picture: Picture | null = null;
  /** Size and centre of the costume as drawn. While a new vector picture is decoded, the old one keeps its own. */
  width = 0;
  height = 0;
  centreX = 0;
  centreY = 0;
  /** As the latest text or image gives them. */
  size: [width: number, height: number] = [0, 0];
  centre: [x: number, y: number] = [0, 0];
  ready: Promise<void> = Promise.resolve();
  /** Starts to decode the picture, where that has not begun. */
  begin?: () => void;
  /** Counts the pictures given, so that one decoded late does not replace a newer one. */
  edition = 0;
  isPrivate = false;
  /** What sprites say is there for people: scripts do not notice it. */
  isBubble = false;
  pen: PenLayer | null = null;
  /** The SVG text and centre as given, for when fonts change, and where the drawing's own coordinates begin. */
  svg: {text: string; centre?: Point; left: number; top: number} | null = null;
  readonly #places: Array<Place | undefined> = Array(LEVELS);
  readonly #shapes: Array<Shape | undefined> = Array(LEVELS);

  constructor(readonly id: SkinId) {}

  /** Announces a size and a centre from the top left corner. */
  measure(width: number, height: number, centre: Point | undefined): void {
    this.size = [width, height];
    this.centre = centre && centre.every(Number.isFinite) ? [centre[0], centre[1]] : [width / 2, height / 2];
    if (!this.picture) this.#applySize();
  }

  show(picture: Picture): void {
    this.picture = picture;
    this.#applySize();
    this.#shapes.fill(undefined);
  }

  /** Gives up the picture's rasters. */
  forgetPlaces(store?: PictureStore): void {
    for (const place of this.#places) {
      if (place) store?.release(place);
    }
    this.#places.fill(undefined);
    if (this.picture) forget(this.picture);
  }

  /** The raster on the graphics card for so many pixels a unit. `until` is the time at which making finer ones ends. */
  place(store: PictureStore, density: number, mostTexels: number, until: number): Place | null {
    const {picture} = this;
    if (!picture || !picture.width || !picture.height) return null;
    const level = this.#level(picture, density, mostTexels);
    let place = this.#places[level];
    if (!place?.isHeld) {
      place = performance.now() > until ? this.#nearestPlace(level) : undefined;
      if (place) store.hasSubstitutes = true;
      else
        place = this.#places[level] = this.#attempt(() =>
          upload(store, picture, ...rasterSize(picture, level, mostTexels))
        );
    }
    if (place) place.usedAt = store.frame;
    return place ?? null;
  }

  /** Makes the raster for so many pixels a unit beside the page, where that is possible, for whoever needs it next. */
  async rasterise(density: number, mostTexels: number): Promise<void> {
    const {picture} = this;
    if (!picture?.rasterise) return;
    const [width, height] = rasterSize(picture, this.#level(picture, density, mostTexels), mostTexels);
    if (Math.max(width, height) > MOST_BYTEWISE) return;
    const bitmap = await picture.rasterise(width, height).catch(() => null);
    if (!bitmap) return;
    if (picture === this.picture) {
      remember(
        picture,
        readSmall(context => context.drawImage(bitmap, 0, 0), width, height),
        2
      );
    }
    bitmap.close();
  }

  /** The covered pixels at so many pixels a unit; none for a picture that is still being decoded or has no size. */
  shape(density: number, withPixels: boolean): Shape | null {
    const {picture} = this;
    if (this.pen) return this.pen.shape();
    if (!picture || !picture.width || !picture.height) return null;
    const level = this.#level(picture, density, MOST_SHAPE_PIXELS);
    const shape = this.#shapes[level];
    if (shape && (!withPixels || shape.pixels)) return shape;
    const [width, height] = rasterSize(picture, level, MOST_SHAPE_PIXELS);
    const pixels = this.#attempt(() => pixelsOf(picture, width, height));
    if (!pixels) return null;
    if (shape) shape.pixels = pixels;
    return shape ?? (this.#shapes[level] = outline(picture, pixels, width, height, withPixels));
  }

  /** Images can be closed by their owner or forbid reading: such a skin shows nothing, and the others go on. */
  #attempt<T>(work: () => T): T | undefined {
    try {
      return work();
    } catch (error) {
      renderLog.warn('A picture cannot be used:', error);
      this.picture = null;
      // It may have become unreadable with the picture.
      scratch = small = undefined;
    }
  }

  /** The coarsest raster with at least so many pixels a unit, as far as its sides allow. */
  #level({width, height, grain}: Picture, density: number, mostTexels: number): number {
    const finest = Math.ceil(Math.log2(mostTexels / Math.max(width, height) / (grain || 1)));
    const level = Math.min(Math.ceil(Math.log2(density / (grain || 1)) - 1e-6), grain ? Math.min(finest, 0) : finest);
    return clamp(level + LEVEL_ZERO, 0, LEVELS - 1);
  }

  #nearestPlace(level: number): Place | undefined {
    for (let away = 1; away < LEVELS; away++) {
      for (const place of [this.#places[level + away], this.#places[level - away]]) {
        if (place?.isHeld) return place;
      }
    }
  }

  #applySize(): void {
    [this.width, this.height] = this.size;
    [this.centreX, this.centreY] = this.centre;
  }
}

export function levelDeadline(): number {
  return performance.now() + LEVEL_TIME;
}

let scratch: CanvasRenderingContext2D | undefined;

/** Stretched by a part of a pixel to fill whole ones, so that tiles meet without seams. */
function rasterise(picture: Picture, width: number, height: number): CanvasRenderingContext2D {
  scratch ??= document.createElement('canvas').getContext('2d', {willReadFrequently: true})!;
  scratch.canvas.width = width;
  scratch.canvas.height = height;
  picture.paint(scratch, width, height);
  return scratch;
}

let small: CanvasRenderingContext2D | undefined;

/** On one canvas for all: a new size takes longer than most drawings. */
function readSmall(paint: (context: CanvasRenderingContext2D) => void, width: number, height: number): ImageData {
  if (!small) {
    small = document.createElement('canvas').getContext('2d', {willReadFrequently: true})!;
    small.canvas.width = small.canvas.height = MOST_BYTEWISE;
  }
  small.save();
  small.clearRect(0, 0, MOST_BYTEWISE, MOST_BYTEWISE);
  try {
    paint(small);
  } finally {
    small.restore();
  }
  return small.getImageData(0, 0, width, height);
}

function upload(store: PictureStore, picture: Picture, width: number, height: number): Place {
  const place = store.allocate(width, height);
  if (isWhole(picture, width, height)) store.upload(place, picture.source!);
  else if (Math.max(width, height) > MOST_BYTEWISE) store.upload(place, rasterise(picture, width, height).canvas);
  else store.uploadPixels(place, pixelsOf(picture, width, height));
  return place;
}

function pixelsOf(picture: Picture, width: number, height: number): Uint8ClampedArray<ArrayBuffer> {
  if (picture.source instanceof ImageData && isWhole(picture, width, height))
    return picture.source.data as Uint8ClampedArray<ArrayBuffer>;
  const known = recent.get(picture);
  if (known?.image.width === width && known.image.height === height) {
    if (!--known.uses) forget(picture);
    return known.image.data;
  }
  if (Math.max(width, height) > MOST_BYTEWISE)
    return rasterise(picture, width, height).getImageData(0, 0, width, height).data;
  const image = readSmall(context => picture.paint(context, width, height), width, height);
  remember(picture, image, 1);
  return image.data;
}

/**
 * Rasters that will be asked for so many times more. What a sprite covers and what is drawn of it are mostly the same one,
 * and asked for within a frame.
 */
const recent = new Map<Picture, {image: ImageData; uses: number}>();
let recentBytes = 0;

function remember(picture: Picture, image: ImageData, uses: number): void {
  forget(picture);
  recent.set(picture, {image, uses});
  recentBytes += image.data.length;
  for (const oldest of recent.keys()) {
    if (recentBytes <= RECENT_BUDGET) break;
    forget(oldest);
  }
}

function forget(picture: Picture): void {
  recentBytes -= recent.get(picture)?.image.data.length ?? 0;
  recent.delete(picture);
}

function rasterSize(
  {width, height, grain}: Picture,
  level: number,
  mostTexels: number
): [width: number, height: number] {
  const scale = Math.min((grain || 1) * 2 ** (level - LEVEL_ZERO), mostTexels / Math.max(width, height));
  return [Math.max(1, Math.ceil(width * scale - 1e-6)), Math.max(1, Math.ceil(height * scale - 1e-6))];
}

function isWhole({source, grain, ...picture}: Picture, width: number, height: number): boolean {
  return (
    source !== undefined && width === Math.round(picture.width * grain) && height === Math.round(picture.height * grain)
  );
}

function outline(
  picture: Picture,
  pixels: Uint8ClampedArray<ArrayBuffer>,
  width: number,
  height: number,
  keepsPixels: boolean
): Shape {
  const words = (width + 31) >> 5;
  const bits = new Uint32Array(words * height);
  // Units, unless they are too many.
  const columns = Math.min(picture.width, MOST_SHAPE_PIXELS),
    rows = Math.min(picture.height, MOST_SHAPE_PIXELS);
  const across = columns / width,
    down = rows / height;
  const left = new Float64Array(Math.ceil(rows)).fill(Infinity),
    right = left.map(() => -Infinity);
  for (let y = 0, at = 3; y < height; y++) {
    let first = width,
      last = -1;
    for (let x = 0; x < width; x++, at += 4) {
      if (pixels[at] === 0) continue;
      bits[y * words + (x >> 5)] |= 1 << (x & 31);
      if (first > x) first = x;
      last = x;
    }
    if (last < 0) continue;
    const end = Math.min(left.length, Math.ceil((y + 1) * down - ROUNDING));
    for (let row = Math.floor(y * down + ROUNDING); row < end; row++) {
      left[row] = Math.min(left[row], Math.floor(first * across + ROUNDING));
      right[row] = Math.max(right[row], Math.ceil((last + 1) * across - ROUNDING) - 1);
    }
  }
  return {width, height, bits, pixels: keepsPixels ? pixels : null, hull: hullOf(left, right, columns, rows)};
}

/**
 * The convex hull, all the way round, around the middles of the costume's units: half a unit smaller on each side than
 * what is seen, which is where projects expect their sprites to bounce. `left` and `right` are the first and the last
 * unit in each row, infinite in empty ones. Pairs of u and v, 0 to 1 across the costume.
 */
export function hullOf(left: Float64Array, right: Float64Array, width: number, height: number): Float64Array {
  const down = chain(left, -1),
    up = chain(right, 1);
  const hull = new Float64Array(down.length + up.length);
  hull.set(down);
  for (let from = 0, to = hull.length - 2; from < up.length; from += 2, to -= 2) hull.set([up[from], up[from + 1]], to);
  return hull.map((value, at) => (value + 0.5) / (at % 2 ? height : width));
}

/** The outermost points of one side, which `side` says: -1 left, 1 right. */
function chain(reach: Float64Array, side: number): number[] {
  const points: number[] = [];
  for (let y = 0; y < reach.length; y++) {
    const x = reach[y];
    if (!Number.isFinite(x)) continue;
    while (points.length >= 4) {
      const [ax, ay, bx, by] = points.slice(-4);
      if (((bx - ax) * (y - ay) - (x - ax) * (by - ay)) * side > 0) break;
      points.length -= 2;
    }
    points.push(x, y);
  }
  return points;
}
