import {effects, LOOK, OPACITY, plainLook} from './effects';
import type {Skin} from './skin';
import type {DrawableId, EffectName} from './types';

/**
 * From a costume's units, counted from its top left corner downwards, to the stage:
 * x = a u + c v + e, y = b u + d v + f. Six numbers a drawable.
 */
export const MATRIX = 6;
/** Left, right, bottom and top of the costume's whole rectangle. */
export const BOX = 4;

/**
 * Everything that can be shown, as columns of numbers: there may be thousands, and each frame reads them all. Changes
 * write numbers and nothing else; matrices and boxes follow when somebody asks. Those are of the whole unit that is
 * nearest to the position, where projects expect to touch and to bounce.
 */
export class Drawables {
  capacity = 0;
  x = new Float64Array(0);
  y = new Float64Array(0);
  direction = new Float64Array(0);
  scaleX = new Float64Array(0);
  scaleY = new Float64Array(0);
  looks = new Float32Array(0);
  isVisible = new Uint8Array(0);
  isInteractive = new Uint8Array(0);
  skins: Array<Skin | null> = [];
  #matrices = new Float64Array(0);
  #boxes = new Float64Array(0);
  #isCurrent = new Uint8Array(0);
  #isUsed = new Uint8Array(0);
  readonly #free: DrawableId[] = [];

  create(): DrawableId {
    if (!this.#free.length) this.#grow();
    const id = this.#free.pop()!;
    this.x[id] = this.y[id] = 0;
    this.direction[id] = 90;
    this.scaleX[id] = this.scaleY[id] = 1;
    this.looks.set(plainLook, id * LOOK);
    this.isVisible[id] = this.isInteractive[id] = this.#isUsed[id] = 1;
    this.skins[id] = null;
    this.#isCurrent[id] = 0;
    return id;
  }

  destroy(id: DrawableId): void {
    this.skins[id] = null;
    this.isVisible[id] = this.#isUsed[id] = 0;
    this.#free.push(id);
  }

  has(id: DrawableId): boolean {
    return this.#isUsed[id] === 1;
  }

  /** True when the value changed something. */
  move(id: DrawableId, x: number, y: number): boolean {
    if (!Number.isFinite(x + y) || (this.x[id] === x && this.y[id] === y)) return false;
    this.x[id] = x;
    this.y[id] = y;
    this.#isCurrent[id] = 0;
    return true;
  }

  turn(id: DrawableId, direction: number, scaleX: number, scaleY: number): boolean {
    if (!Number.isFinite(direction + scaleX + scaleY)) return false;
    if (this.direction[id] === direction && this.scaleX[id] === scaleX && this.scaleY[id] === scaleY) return false;
    this.direction[id] = direction;
    this.scaleX[id] = scaleX;
    this.scaleY[id] = scaleY;
    this.#isCurrent[id] = 0;
    return true;
  }

  setEffect(id: DrawableId, name: EffectName, value: number): boolean {
    if (!Object.hasOwn(effects, name) || !Number.isFinite(value)) return false;
    const at = id * LOOK + effects[name].at,
      before = this.looks[at];
    this.looks[at] = effects[name].from(value);
    return this.looks[at] !== before;
  }

  setSkin(id: DrawableId, skin: Skin): boolean {
    if (this.skins[id] === skin) return false;
    this.skins[id] = skin;
    this.#isCurrent[id] = 0;
    return true;
  }

  /** To be called when the skin's drawn size or centre changed. */
  refresh(skin: Skin): boolean {
    let isShown = false;
    for (let id = 0; id < this.capacity; id++) {
      if (this.skins[id] !== skin) continue;
      this.#isCurrent[id] = 0;
      isShown ||= this.isVisible[id] === 1;
    }
    return isShown;
  }

  /** How far from its whole unit the drawable is seen, in one of the columns of positions. Texts stay sharp on it. */
  offset(id: DrawableId, positions: Float64Array): number {
    return this.skins[id]!.isBubble ? 0 : positions[id] - Math.round(positions[id]);
  }

  /** The columns of matrices, of which this drawable's is brought up to date. */
  matrices(id: DrawableId): Float64Array {
    if (!this.#isCurrent[id]) this.#update(id);
    return this.#matrices;
  }

  boxes(id: DrawableId): Float64Array {
    if (!this.#isCurrent[id]) this.#update(id);
    return this.#boxes;
  }

  /** False for what no frame shows: hidden, see-through, without a picture or without size. */
  isSeen(id: DrawableId): boolean {
    return this.isVisible[id] === 1 && this.looks[id * LOOK + OPACITY] > 0 && this.hasSize(id);
  }

  hasSize(id: DrawableId): boolean {
    const skin = this.skins[id];
    return skin !== null && this.scaleX[id] * this.scaleY[id] * skin.width * skin.height !== 0;
  }

  #update(id: DrawableId): void {
    const skin = this.skins[id];
    const width = skin?.width ?? 0,
      height = skin?.height ?? 0,
      centreX = skin?.centreX ?? 0,
      centreY = skin?.centreY ?? 0;
    const direction = this.direction[id];
    const sine = sineOf(90 - direction),
      cosine = sineOf(180 - direction);
    const a = cosine * this.scaleX[id],
      b = sine * this.scaleX[id];
    const c = sine * this.scaleY[id],
      d = -cosine * this.scaleY[id];
    const e = Math.round(this.x[id]) - a * centreX - c * centreY,
      f = Math.round(this.y[id]) - b * centreX - d * centreY;
    const m = this.#matrices,
      at = id * MATRIX;
    m[at] = a;
    m[at + 1] = b;
    m[at + 2] = c;
    m[at + 3] = d;
    m[at + 4] = e;
    m[at + 5] = f;
    const across = a * width,
      rising = b * width,
      leaning = c * height,
      falling = d * height;
    const boxes = this.#boxes,
      box = id * BOX;
    boxes[box] = e + Math.min(0, across) + Math.min(0, leaning);
    boxes[box + 1] = e + Math.max(0, across) + Math.max(0, leaning);
    boxes[box + 2] = f + Math.min(0, rising) + Math.min(0, falling);
    boxes[box + 3] = f + Math.max(0, rising) + Math.max(0, falling);
    this.#isCurrent[id] = 1;
  }

  #grow(): void {
    const before = this.capacity,
      capacity = (this.capacity = Math.max(64, before * 2));
    const longer = <T extends Float64Array | Float32Array | Uint8Array>(column: T, each = 1): T => {
      const result = new (column.constructor as new (length: number) => T)(capacity * each);
      result.set(column);
      return result;
    };
    this.x = longer(this.x);
    this.y = longer(this.y);
    this.direction = longer(this.direction);
    this.scaleX = longer(this.scaleX);
    this.scaleY = longer(this.scaleY);
    this.looks = longer(this.looks, LOOK);
    this.isVisible = longer(this.isVisible);
    this.isInteractive = longer(this.isInteractive);
    this.#matrices = longer(this.#matrices, MATRIX);
    this.#boxes = longer(this.#boxes, BOX);
    this.#isCurrent = longer(this.#isCurrent);
    this.#isUsed = longer(this.#isUsed);
    for (let id = capacity - 1; id >= before; id--) {
      this.#free.push(id);
      this.skins[id] = null;
    }
  }
}

/** Exact for quarter turns, whose costumes must lie on whole pixels. */
function sineOf(degrees: number): number {
  if (degrees % 90 !== 0) return Math.sin((degrees * Math.PI) / 180);
  const quarter = (((degrees / 90) % 4) + 4) % 4;
  return quarter === 1 ? 1 : quarter === 3 ? -1 : 0;
}
