/** The part "pHYs" of a PNG file, when it says 144 dots an inch: two pixels for each that is shown. */
const DOUBLE = Uint8Array.of(0, 0, 0, 9, 112, 72, 89, 115, 0, 0, 22, 37, 0, 0, 22, 37, 1, 73, 82, 36, 240);
const SIGNATURE_END = 8;
const HEADER_END = 33;

/** Says in the file that it has two pixels a unit, so that it keeps its size where it is opened, here and elsewhere. */
export function markDoubleDensity(png: Uint8Array): Uint8Array {
  // Some projects have pictures of other kinds under the name of a PNG file.
  if (nameAt(png, SIGNATURE_END) !== 'IHDR') return png;
  const at = findDensity(png);
  const [from, to] = at ? [at, at + DOUBLE.length] : [HEADER_END, HEADER_END];
  const marked = new Uint8Array(png.length + DOUBLE.length - (to - from));
  marked.set(png.subarray(0, from));
  marked.set(DOUBLE, from);
  marked.set(png.subarray(to), from + DOUBLE.length);
  return marked;
}

export function hasDoubleDensity(png: Uint8Array): boolean {
  const at = findDensity(png);
  return at !== null && DOUBLE.every((byte, i) => png[at + i] === byte);
}

const nameAt = (png: Uint8Array, at: number): string => String.fromCharCode(...png.subarray(at + 4, at + 8));

function findDensity(png: Uint8Array): number | null {
  const view = new DataView(png.buffer, png.byteOffset, png.length);
  for (let at = SIGNATURE_END; at + DOUBLE.length <= png.length; at += 12 + view.getUint32(at)) {
    const name = nameAt(png, at);
    if (name === 'pHYs') return at;
    if (name === 'IDAT') break;
  }
  return null;
}
