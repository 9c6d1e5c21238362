/**
 * Cuts image data into tiles of 64 by 64 pixels and joins them again. Both directions walk the
 * picture row by row from the top left, so a tile's index alone tells its place. Tiles are shared
 * between pictures and must not be written to after cutting.
 */
const SIZE = 64;

/** A picture cut into squares, so that pictures which follow each other share what did not change. */
export interface Tiles {
  readonly width: number;
  readonly height: number;
  /**
   * Those at the right and bottom edges are smaller: a width of 100 gives columns of 64 and 36
   * pixels.
   */
  readonly tiles: readonly Uint32Array[];
}

/** Costs memory only for the squares that differ from those of `before`. */
export function cutTiles({data, width, height}: ImageData, before?: Tiles | null): Tiles {
  // One number per pixel compares all four channels at once. This is a view of the image's memory,
  // not a copy.
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height);
  // At another size the same index could mean another place, so nothing is shared.
  const known = before?.width === width && before.height === height ? before.tiles : undefined;
  const tiles: Uint32Array[] = [];
  for (let y = 0; y < height; y += SIZE) {
    for (let x = 0; x < width; x += SIZE) {
      const columns = Math.min(SIZE, width - x);
      const rows = Math.min(SIZE, height - y);
      const old = known?.[tiles.length];
      tiles.push(
        old && isSame(old, pixels, y * width + x, width, columns, rows)
          ? old
          : cut(pixels, y * width + x, width, columns, rows)
      );
    }
  }
  return {width, height, tiles};
}

export function joinTiles({width, height, tiles}: Tiles): ImageData {
  const image = new ImageData(width, height);
  const pixels = new Uint32Array(image.data.buffer);
  let index = 0;
  for (let y = 0; y < height; y += SIZE) {
    for (let x = 0; x < width; x += SIZE) {
      const columns = Math.min(SIZE, width - x);
      const tile = tiles[index++];
      // The tile's length gives its rows: 2304 pixels in 36 columns are 64 rows.
      for (let row = 0; row * columns < tile.length; row++) {
        pixels.set(tile.subarray(row * columns, (row + 1) * columns), (y + row) * width + x);
      }
    }
  }
  return image;
}

function isSame(
  tile: Uint32Array,
  pixels: Uint32Array,
  from: number,
  width: number,
  columns: number,
  rows: number
): boolean {
  for (let row = 0, i = 0; row < rows; row++) {
    const start = from + row * width;
    for (let column = 0; column < columns; column++) if (tile[i++] !== pixels[start + column]) return false;
  }
  return true;
}

function cut(pixels: Uint32Array, from: number, width: number, columns: number, rows: number): Uint32Array {
  // Copied, since a subarray would change with the image and keep its whole buffer alive.
  const tile = new Uint32Array(columns * rows);
  for (let row = 0; row < rows; row++) {
    tile.set(pixels.subarray(from + row * width, from + row * width + columns), row * columns);
  }
  return tile;
}
