import {joinBytes} from '../common/join-bytes';

/** The part "pHYs" of a PNG file, when it says 144 dots an inch: two pixels for each that is shown. */
const DOUBLE = Uint8Array.of(0, 0, 0, 9, 112, 72, 89, 115, 0, 0, 22, 37, 0, 0, 22, 37, 1, 73, 82, 36, 240);
const SIGNATURE_END = 8;
const HEADER_END = 33;

/** The same in a JPEG file, which has the unit and both numbers always at this place. */
const DOUBLE_IN_JPEG = Uint8Array.of(1, 0, 144, 0, 144);
const JPEG_DENSITY = 13;

/**
 * Says in the file that it has two pixels a unit, so that it keeps its size where it is opened, here and elsewhere. Goes by
 * the content: some projects have pictures of other kinds under the name of a PNG file.
 */
export function markDoubleDensity(file: Uint8Array): Uint8Array {
  const replace = (from: number, to: number, part: Uint8Array): Uint8Array =>
    joinBytes([file.subarray(0, from), part, file.subarray(to)]);
  if (isJpeg(file)) return replace(JPEG_DENSITY, JPEG_DENSITY + DOUBLE_IN_JPEG.length, DOUBLE_IN_JPEG);
  if (!isPng(file)) return file;
  const at = findDensity(file);
  return at ? replace(at, at + DOUBLE.length, DOUBLE) : replace(HEADER_END, HEADER_END, DOUBLE);
}

export function hasDoubleDensity(file: Uint8Array): boolean {
  if (isJpeg(file)) return isAt(file, JPEG_DENSITY, DOUBLE_IN_JPEG);
  const at = isPng(file) ? findDensity(file) : null;
  return at !== null && isAt(file, at, DOUBLE);
}

const isAt = (file: Uint8Array, at: number, part: Uint8Array): boolean =>
  part.every((byte, i) => file[at + i] === byte);
const nameAt = (file: Uint8Array, at: number): string => String.fromCharCode(...file.subarray(at, at + 4));

const isPng = (file: Uint8Array): boolean => nameAt(file, SIGNATURE_END + 4) === 'IHDR';
/** As drawing programs write them. Those of cameras begin in other ways. */
const isJpeg = (file: Uint8Array): boolean => nameAt(file, 6) === 'JFIF';

function findDensity(png: Uint8Array): number | null {
  const view = new DataView(png.buffer, png.byteOffset, png.length);
  for (let at = SIGNATURE_END; at + DOUBLE.length <= png.length; at += 12 + view.getUint32(at)) {
    const name = nameAt(png, at + 4);
    if (name === 'pHYs') return at;
    if (name === 'IDAT') break;
  }
  return null;
}
