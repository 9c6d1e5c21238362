import {FreeSquares, type Corner} from './free-squares';
import type {Graphics} from './graphics';

/** A texture array that pictures share, or that one large picture has to itself. Growth replaces the handle. */
export interface PictureTexture {
  handle: WebGLTexture;
  width: number;
  height: number;
  layers: number;
}
/** Where a picture lies on the graphics card, in texels. */
export interface Place {
  readonly texture: PictureTexture;
  readonly layer: number;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** The frame that last showed it. */
  usedAt: number;
  /** False once the place went to another picture. */
  isHeld: boolean;
}

/** Of the shared texture's layers, and the longest of the pictures in them: larger ones have a texture of their own. */
const SIDE = 1024;
/** Pictures take whole squares of this side. */
const SQUARE = 32;
const MOST_LAYERS = 64;
/** Layers up to which pictures are put in before they are shown. */
const MOST_PREPARED_LAYERS = 32;
/** Layers that are added at once when nobody knows how many more will be needed. */
const MOST_NEW_LAYERS = 8;
/** Expected pictures may be somewhat larger than those that are there. */
const SLACK = 1.1;
/** Bytes of large pictures that stay although nothing shows them. */
const LARGE_BUDGET = 256 * 2 ** 20;
/** Frames after which a place may be taken before the shared texture grows. */
const LONG_UNUSED = 600;

/**
 * The pictures on the graphics card. Nearly all share one texture, so that sprites of any mix of costumes can be drawn
 * together.
 */
export class PictureStore {
  frame = 0;
  /** A coarser raster stood in for one that there was no time to make. */
  hasSubstitutes = false;
  /** How many pictures there will be soon, as far as it is known. */
  expected = 0;
  readonly #shared: PictureTexture;
  readonly #free = new FreeSquares();
  readonly #places = new Set<Place>();
  #largeBytes = 0;

  constructor(readonly graphics: Graphics) {
    // Small at first: without a graphics card, the first frame waits until all of it has been cleared.
    this.#shared = {handle: graphics.createTexture(SIDE, SIDE, 1), width: SIDE, height: SIDE, layers: 1};
    this.#free.addLayers(1);
  }

  /** Whether a picture with such a side may be put in although nothing shows it yet. */
  hasRoom(side: number): boolean {
    return this.#shared.layers < MOST_PREPARED_LAYERS || this.#free.find(squares(side), squares(side)) !== null;
  }

  get size(): number {
    return this.#places.size;
  }

  allocate(width: number, height: number): Place {
    const isSmall = Math.max(width, height) <= SIDE;
    const place = (isSmall && this.#allocateShared(width, height)) || this.#allocateLarge(width, height);
    this.#places.add(place);
    return place;
  }

  release(place: Place): void {
    if (!place.isHeld) return;
    place.isHeld = false;
    this.#places.delete(place);
    if (place.texture === this.#shared) {
      const {layer, x, y, width, height} = place;
      this.#free.giveBack({layer, x: x / SQUARE, y: y / SQUARE}, squares(width), squares(height));
    } else {
      this.graphics.gl.deleteTexture(place.texture.handle);
      this.#largeBytes -= place.width * place.height * 4;
    }
  }

  upload(place: Place, source: TexImageSource): void {
    const {gl} = this.graphics;
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
    this.#write(place, source);
    // The same switch would change the records of sprites and pen marks, which are no colours.
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
  }

  /** Colours that are not multiplied by their opacity, as an image holds them. */
  uploadPixels(place: Place, pixels: Uint8ClampedArray): void {
    this.#write(place, multiplied(pixels));
  }

  #write(place: Place, source: TexImageSource | Uint8Array): void {
    const {gl, stats} = this.graphics;
    const {texture, x, y, layer, width, height} = place;
    this.graphics.bindPicture(texture.handle);
    // The same for both kinds of sources, which the types hold apart.
    const data = source as Uint8Array;
    gl.texSubImage3D(gl.TEXTURE_2D_ARRAY, 0, x, y, layer, width, height, 1, gl.RGBA, gl.UNSIGNED_BYTE, data);
    stats.uploads++;
  }

  #allocateShared(width: number, height: number): Place | null {
    const take = (): Corner | null => this.#free.take(squares(width), squares(height));
    let corner = take();
    if (!corner && this.#releaseOld(this.frame - LONG_UNUSED, true)) corner = take();
    if (!corner && this.#shared.layers < MOST_LAYERS) {
      this.#grow();
      corner = take();
    }
    if (!corner && this.#releaseOld(this.frame, true)) corner = take();
    if (!corner) return null;
    return {
      texture: this.#shared,
      layer: corner.layer,
      x: corner.x * SQUARE,
      y: corner.y * SQUARE,
      width,
      height,
      usedAt: this.frame,
      isHeld: true
    };
  }

  #allocateLarge(width: number, height: number): Place {
    const bytes = width * height * 4;
    if (this.#largeBytes + bytes > LARGE_BUDGET) this.#releaseOld(this.frame, false);
    this.#largeBytes += bytes;
    const texture = {handle: this.graphics.createTexture(width, height, 1), width, height, layers: 1};
    return {texture, layer: 0, x: 0, y: 0, width, height, usedAt: this.frame, isHeld: true};
  }

  /** Gives up the places that no frame since this one has shown. */
  #releaseOld(frame: number, isShared: boolean): boolean {
    const old = [...this.#places].filter(p => p.usedAt < frame && (p.texture === this.#shared) === isShared);
    old.forEach(place => this.release(place));
    return old.length > 0;
  }

  /** To the size that the expected pictures need: each growth copies all, and new memory takes long. */
  #grow(): void {
    const {gl} = this.graphics;
    const {handle, layers} = this.#shared;
    const expected = Math.ceil(((SLACK * layers) / this.#places.size) * this.expected);
    const more = Math.max(Math.min(layers, MOST_NEW_LAYERS), Math.min(expected, MOST_PREPARED_LAYERS) - layers);
    const larger = this.graphics.createTexture(SIDE, SIDE, layers + more);
    const reader = gl.createFramebuffer();
    gl.bindFramebuffer(gl.READ_FRAMEBUFFER, reader);
    for (let layer = 0; layer < layers; layer++) {
      gl.framebufferTextureLayer(gl.READ_FRAMEBUFFER, gl.COLOR_ATTACHMENT0, handle, 0, layer);
      gl.copyTexSubImage3D(gl.TEXTURE_2D_ARRAY, 0, 0, 0, layer, 0, 0, SIDE, SIDE);
    }
    gl.deleteFramebuffer(reader);
    gl.deleteTexture(handle);
    this.#free.addLayers(more);
    Object.assign(this.#shared, {handle: larger, layers: layers + more});
  }
}

/** The graphics card has copied it by the time that the next picture comes. */
let scratch = new Uint8Array();

/** Rounded, which gives exactly the bytes that the canvas held: browsers cut off what lies behind the point. */
function multiplied(pixels: Uint8ClampedArray): Uint8Array {
  if (scratch.length < pixels.length) scratch = new Uint8Array(pixels.length);
  const bytes = scratch.subarray(0, pixels.length);
  bytes.set(pixels);
  for (let at = 3; at < bytes.length; at += 4) {
    const alpha = bytes[at];
    if (alpha === 255 || alpha === 0) continue;
    for (let i = at - 3; i < at; i++) bytes[i] = (bytes[i] * alpha) / 255 + 0.5;
  }
  return bytes;
}

function squares(length: number): number {
  return Math.ceil(length / SQUARE);
}
