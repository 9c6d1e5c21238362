import {clamp} from '../../common/numbers';
import type {DrawableId} from './types';

/** Drawables from back to front between `start` and `end`; places that were left hold -1. */
export interface Layer {
  name: string;
  slots: Int32Array;
  start: number;
  end: number;
  count: number;
}

/**
 * The drawing order: layers from back to front. Going to the front or the back only leaves one place and takes another,
 * because thousands of clones do it in one frame; places are counted when somebody asks for an index.
 */
export class Layers {
  layers: Layer[] = [];
  #slotOf = new Int32Array(64);
  #layerOf: Array<Layer | undefined> = [];
  /** With real indexes: each drawable's own, never falling from back to front. */
  #real: Float64Array | null = null;

  setOrdering(names: readonly string[]): void {
    const present = new Map(this.layers.map(layer => [layer.name, layer]));
    const named = names.map(name => present.get(name) ?? createLayer(name));
    this.layers = [...named, ...this.layers.filter(layer => !names.includes(layer.name))];
  }

  /** Real indexes are kept as given, however few drawables there are. */
  get hasRealIndexes(): boolean {
    return this.#real !== null;
  }

  set hasRealIndexes(isOn: boolean) {
    if (isOn === this.hasRealIndexes) return;
    const real = isOn ? new Float64Array(this.#slotOf.length) : null;
    if (real)
      this.#layerOf.forEach((layer, id) => {
        if (layer) real[id] = this.indexOf(id);
      });
    this.#real = real;
  }

  add(id: DrawableId, name: string): void {
    let layer = this.layers.find(l => l.name === name);
    if (!layer) this.layers.push((layer = createLayer(name)));
    if (id >= this.#slotOf.length) this.#grow(id);
    this.#layerOf[id] = layer;
    this.#append(layer, id);
  }

  remove(id: DrawableId): void {
    const layer = this.#layerOf[id];
    if (!layer) return;
    this.#leave(layer, id);
    this.#layerOf[id] = undefined;
  }

  indexOf(id: DrawableId): number {
    const layer = this.#layerOf[id];
    if (!layer) return -1;
    if (this.#real) return this.#real[id];
    let index = this.#countBelow(layer);
    for (let slot = layer.start; slot < this.#slotOf[id]; slot++) if (layer.slots[slot] >= 0) index++;
    return index;
  }

  /**
   * Moves within the drawable's layer and answers the new index. An absolute index puts it right below the drawable
   * that holds this index now, so that "behind another one" is the same from above and from below.
   */
  move(id: DrawableId, order: number, isRelative: boolean): number {
    const layer = this.#layerOf[id];
    if (!layer || Number.isNaN(order)) return this.indexOf(id);
    if (order === Infinity) {
      this.#leave(layer, id);
      this.#append(layer, id);
      return this.#real ? this.#real[id] : this.#countBelow(layer) + layer.count - 1;
    }
    if (order === -Infinity && !this.#real) {
      this.#leave(layer, id);
      this.#prepend(layer, id);
      return this.#countBelow(layer);
    }
    if (isRelative && order === 0) return this.indexOf(id);
    return this.#real
      ? this.#moveReal(layer, id, order, isRelative, this.#real)
      : this.#moveTo(layer, id, order, isRelative);
  }

  #moveTo(layer: Layer, id: DrawableId, order: number, isRelative: boolean): number {
    this.#pack(layer);
    const from = this.#slotOf[id] - layer.start,
      below = this.#countBelow(layer);
    const asked = Math.round(isRelative ? from + order : order - below);
    const to = clamp(isRelative || asked <= from ? asked : asked - 1, 0, layer.count - 1);
    this.#shift(layer, id, layer.start + to);
    return below + to;
  }

  #moveReal(layer: Layer, id: DrawableId, order: number, isRelative: boolean, real: Float64Array): number {
    this.#pack(layer);
    const others = layer.slots.subarray(layer.start, layer.end).filter(other => other !== id);
    const index = Math.max(this.#countBelow(layer), Math.round(isRelative ? real[id] + order : order));
    const passesEquals = isRelative && order > 0;
    let to = others.findIndex(other => (passesEquals ? real[other] > index : real[other] >= index));
    if (to < 0) to = others.length;
    real[id] = index;
    this.#shift(layer, id, layer.start + to);
    return index;
  }

  /** Puts the drawable into a place of a packed layer and moves those between up or down. */
  #shift(layer: Layer, id: DrawableId, to: number): void {
    const {slots} = layer,
      from = this.#slotOf[id];
    if (to < from) slots.copyWithin(to + 1, to, from);
    else slots.copyWithin(from, from + 1, to + 1);
    slots[to] = id;
    for (let slot = Math.min(from, to); slot <= Math.max(from, to); slot++) this.#slotOf[slots[slot]] = slot;
  }

  #append(layer: Layer, id: DrawableId): void {
    if (layer.end === layer.slots.length) this.#pack(layer);
    if (this.#real) {
      const top = layer.slots.subarray(layer.start, layer.end).findLast(other => other >= 0);
      this.#real[id] = top === undefined ? this.#countBelow(layer) : this.#real[top] + 1;
    }
    layer.slots[layer.end] = id;
    this.#slotOf[id] = layer.end++;
    layer.count++;
  }

  #prepend(layer: Layer, id: DrawableId): void {
    if (layer.start === 0) this.#pack(layer);
    layer.slots[--layer.start] = id;
    this.#slotOf[id] = layer.start;
    layer.count++;
  }

  #leave(layer: Layer, id: DrawableId): void {
    layer.slots[this.#slotOf[id]] = -1;
    layer.count--;
  }

  /** Closes the gaps, with as much room at either end as there are drawables. */
  #pack(layer: Layer): void {
    const {slots, start, end, count} = layer;
    if (end - start === count && start > 0 && end < slots.length) return;
    const room = Math.max(32, count);
    const packed = new Int32Array(count + 2 * room);
    let to = room;
    for (let slot = start; slot < end; slot++) {
      if (slots[slot] < 0) continue;
      packed[to] = slots[slot];
      this.#slotOf[slots[slot]] = to++;
    }
    Object.assign(layer, {slots: packed, start: room, end: to});
  }

  #countBelow(layer: Layer): number {
    let count = 0;
    for (const other of this.layers) {
      if (other === layer) break;
      count += other.count;
    }
    return count;
  }

  #grow(id: DrawableId): void {
    const length = Math.max(id + 1, this.#slotOf.length * 2);
    const slotOf = new Int32Array(length);
    slotOf.set(this.#slotOf);
    this.#slotOf = slotOf;
    if (!this.#real) return;
    const real = new Float64Array(length);
    real.set(this.#real);
    this.#real = real;
  }
}

function createLayer(name: string): Layer {
  return {name, slots: new Int32Array(64), start: 32, end: 32, count: 0};
}
