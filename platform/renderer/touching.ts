import {BOX, type Drawables} from './drawables';
import type {Layers} from './layers';
import {Probe} from './probe';
import type {Shape} from './skin';
import type {Bounds, DrawableId, Rgb} from './types';

/** Colours agree when these bits of red, green and blue do; one's own colour is held to finer ones. */
const SEEN_BITS = [0xf8, 0xf8, 0xf0] as const;
const OWN_BITS = [0xfc, 0xfc, 0xfc] as const;
/** Points of a colour test beyond which only the stage counts, even where touching reaches further. */
const MOST_POINTS = 4_000_000;
/**
 * Points lie a hair right of and below the middle of the stage's pixels, so that of two shapes which meet exactly there
 * only one has it.
 */
const HAIR = 1 / 1024;
/** Points times sprites above which the graphics card is asked after all. */
const MOST_SAMPLES = 200_000;

/** Bytes of a part of the stage at one pixel a unit, top row first. */
export type StageReader = (part: Bounds, except: DrawableId) => Uint8Array | null;

/**
 * Whether drawables touch each other or a colour, pixel by pixel of a stage with one pixel a unit. Scripts ask this
 * thousands of times a frame, and the graphics card would have to finish all its work before each answer.
 */
export class Touching {
  isPrivateReadable = true;
  readonly #asker = new Probe();
  readonly #other = new Probe();
  readonly #others: Probe[] = [];
  readonly #color = new Float64Array(4);
  /** What is being compared, in whole pixels of the stage. */
  readonly #part: Bounds = {left: 0, right: 0, bottom: 0, top: 0};

  constructor(
    readonly drawables: Drawables,
    readonly layers: Layers,
    readonly readStage: StageReader
  ) {}

  /** Unless limited to the stage, sprites meet beyond it as well. */
  touchesAny(id: DrawableId, others: readonly DrawableId[], stage: Bounds, isLimited: boolean): boolean {
    const {drawables} = this;
    if (!drawables.isVisible[id] || !drawables.skins[id]) return false;
    const boxes = drawables.boxes(id),
      mine = id * BOX;
    const left = boxes[mine],
      right = boxes[mine + 1],
      bottom = boxes[mine + 2],
      top = boxes[mine + 3];
    let isAimed = false;
    for (const other of others) {
      if (other === id || !drawables.has(other) || !drawables.isVisible[other]) continue;
      const theirs = drawables.boxes(other),
        at = other * BOX;
      if (theirs[at] >= right || theirs[at + 1] <= left || theirs[at + 2] >= top || theirs[at + 3] <= bottom) continue;
      if (!drawables.skins[other]) continue;
      if (!isAimed) this.#asker.aim(drawables, id, false);
      isAimed = true;
      this.#other.aim(drawables, other, false);
      this.#meet(this.#asker, this.#other, stage, isLimited);
      if (this.#shareAPoint()) return true;
    }
    return false;
  }

  /** Whether the drawable covers a point where everything else shows the colour; with a mask, only where it shows that. */
  touchesColor(id: DrawableId, color: Rgb, mask: Rgb | undefined, stage: Bounds, isLimited: boolean): boolean {
    const {drawables} = this;
    if (!drawables.skins[id]) return false;
    const asker = this.#asker.aim(drawables, id, mask !== undefined);
    const part = this.#meet(asker, asker, stage, isLimited);
    if ((part.right - part.left) * (part.top - part.bottom) > MOST_POINTS) this.#meet(asker, asker, stage, true);
    const width = part.right - part.left,
      height = part.top - part.bottom;
    if (!(width > 0 && height > 0)) return false;
    const count = this.#aimOthers(id, part);
    const pixels = count * width * height > MOST_SAMPLES ? this.readStage(part, id) : null;
    const seen = this.#color;
    for (let row = 0; row < height; row++) {
      for (let column = 0; column < width; column++) {
        const x = part.left + column + 0.5 + HAIR,
          y = part.top - row - 0.5 - HAIR;
        if (!asker.covers(x, y)) continue;
        if (mask) {
          asker.ownColor(x, y, seen);
          if (!agrees(seen, mask, OWN_BITS)) continue;
        }
        if (pixels) {
          const at = (row * width + column) * 4;
          for (let i = 0; i < 3; i++) seen[i] = pixels[at + i] / 255;
        } else this.#look(x, y, count);
        if (agrees(seen, color, SEEN_BITS)) return true;
      }
    }
    return false;
  }

  /** The colour that the stage shows at a point, on white, without one of the drawables. */
  colorAt(x: number, y: number, except: DrawableId = -1): Float64Array {
    this.#look(x, y, this.#aimOthers(except, {left: x, right: x, bottom: y, top: y}));
    return this.#color;
  }

  #look(x: number, y: number, count: number): void {
    const color = this.#color.fill(0);
    for (let i = 0; i < count && color[3] < 0.999; i++) {
      const probe = this.#others[i];
      if (x >= probe.left && x <= probe.right && y >= probe.bottom && y <= probe.top) probe.blend(x, y, color);
    }
    for (let i = 0; i < 3; i++) color[i] += 1 - color[3];
  }

  /** Aims at everything else that is seen in the part, from front to back, and answers how many there are. */
  #aimOthers(id: DrawableId, part: Bounds): number {
    const {drawables} = this;
    let count = 0;
    for (let layer = this.layers.layers.length - 1; layer >= 0; layer--) {
      const {slots, start, end} = this.layers.layers[layer];
      for (let slot = end - 1; slot >= start; slot--) {
        const other = slots[slot];
        if (other < 0 || other === id || !drawables.isSeen(other)) continue;
        const boxes = drawables.boxes(other),
          at = other * BOX;
        if (
          boxes[at] > part.right ||
          boxes[at + 1] < part.left ||
          boxes[at + 2] > part.top ||
          boxes[at + 3] < part.bottom
        )
          continue;
        const skin = drawables.skins[other]!;
        if (skin.isBubble || (skin.isPrivate && !this.isPrivateReadable)) continue;
        skin.pen?.sense(part.left, part.right, part.bottom, part.top);
        (this.#others[count++] ??= new Probe()).aim(drawables, other, true);
      }
    }
    return count;
  }

  #meet(a: Probe, b: Probe, stage: Bounds, isLimited: boolean): Bounds {
    const part = this.#part,
      {left, bottom} = stage;
    part.left = left + Math.floor(Math.max(a.left, b.left, isLimited ? left : -Infinity) - left);
    part.right = left + Math.ceil(Math.min(a.right, b.right, isLimited ? stage.right : Infinity) - left);
    part.bottom = bottom + Math.floor(Math.max(a.bottom, b.bottom, isLimited ? bottom : -Infinity) - bottom);
    part.top = bottom + Math.ceil(Math.min(a.top, b.top, isLimited ? stage.top : Infinity) - bottom);
    return part;
  }

  #shareAPoint(): boolean {
    const a = this.#asker,
      b = this.#other,
      {left, right, bottom, top} = this.#part;
    if (a.shape && b.shape && !a.isWarped && !b.isWarped) return sharePixels(a, b, a.shape, b.shape, this.#part);
    for (let y = top - 0.5 - HAIR; y > bottom; y--) {
      for (let x = left + 0.5 + HAIR; x < right; x++) {
        if (a.covers(x, y) && b.covers(x, y)) return true;
      }
    }
    return false;
  }
}

/** The same as asking both probes, which this most frequent case is too slow for. */
function sharePixels(a: Probe, b: Probe, shapeA: Shape, shapeB: Shape, {left, right, bottom, top}: Bounds): boolean {
  const bitsA = shapeA.bits,
    widthA = shapeA.width,
    heightA = shapeA.height,
    wordsA = (widthA + 31) >> 5;
  const bitsB = shapeB.bits,
    widthB = shapeB.width,
    heightB = shapeB.height,
    wordsB = (widthB + 31) >> 5;
  const acrossA = a.a,
    downA = a.b,
    acrossB = b.a,
    downB = b.b,
    first = left + 0.5 + HAIR;
  for (let y = top - 0.5 - HAIR; y > bottom; y--) {
    let uA = a.a * first + a.c * y + a.e,
      vA = a.b * first + a.d * y + a.f;
    let uB = b.a * first + b.c * y + b.e,
      vB = b.b * first + b.d * y + b.f;
    for (let x = first; x < right; x++, uA += acrossA, vA += downA, uB += acrossB, vB += downB) {
      if (
        uA >= 0 &&
        vA >= 0 &&
        uA < widthA &&
        vA < heightA &&
        ((bitsA[(vA | 0) * wordsA + (uA >> 5)] >>> (uA & 31)) & 1) === 1 &&
        uB >= 0 &&
        vB >= 0 &&
        uB < widthB &&
        vB < heightB &&
        ((bitsB[(vB | 0) * wordsB + (uB >> 5)] >>> (uB & 31)) & 1) === 1
      )
        return true;
    }
  }
  return false;
}

function agrees(seen: Float64Array, wanted: Rgb, bits: readonly [number, number, number]): boolean {
  for (let i = 0; i < 3; i++) {
    if ((Math.round(seen[i] * 255) & bits[i]) !== (wanted[i] & bits[i])) return false;
  }
  return true;
}
