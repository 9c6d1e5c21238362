/** Squares along each side of a layer, so that one number holds a row of them. */
const SQUARES = 32;

export interface Corner {
  layer: number;
  x: number;
  y: number;
}

/** Which squares of a texture's layers are free, for rectangles of any size. */
export class FreeSquares {
  /** For each row of each layer, a bit for each square that is taken. */
  #taken = new Uint32Array();
  /** Free squares of each layer. */
  readonly #free: number[] = [];

  addLayers(count: number): void {
    for (let i = 0; i < count; i++) this.#free.push(SQUARES * SQUARES);
    const taken = new Uint32Array(this.#free.length * SQUARES);
    taken.set(this.#taken);
    this.#taken = taken;
  }

  take(columns: number, rows: number): Corner | null {
    const corner = this.find(columns, rows);
    if (corner) this.#change(corner, columns, rows, -1);
    return corner;
  }

  giveBack(corner: Corner, columns: number, rows: number): void {
    this.#change(corner, columns, rows, 1);
  }

  find(columns: number, rows: number): Corner | null {
    for (let layer = 0; layer < this.#free.length; layer++) {
      if (this.#free[layer] < columns * rows) continue;
      for (let y = 0; y + rows <= SQUARES; y++) {
        let taken = 0;
        for (let row = y; row < y + rows; row++) taken |= this.#taken[layer * SQUARES + row];
        // After so many steps, the bits left are those where a run of free squares begins.
        let starts = ~taken;
        for (let column = 1; column < columns; column++) starts &= starts >>> 1;
        if (starts) return {layer, x: 31 - Math.clz32(starts & -starts), y};
      }
    }
    return null;
  }

  #change({layer, x, y}: Corner, columns: number, rows: number, sign: 1 | -1): void {
    const bits = (columns === SQUARES ? -1 : (1 << columns) - 1) << x;
    for (let row = y; row < y + rows; row++) this.#taken[layer * SQUARES + row] ^= bits;
    this.#free[layer] += sign * columns * rows;
  }
}
