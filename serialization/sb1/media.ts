/*
 * Turns raw Scratch 1 pictures and sounds into the bytes of PNG and WAV files. A picture goes from
 * packed or plain words to RGBA pixels, then to compressed rows inside checksummed chunks. Sounds
 * reach toWav as samples with the higher byte first, which is also what unpackSound gives, so its
 * result can be passed straight on.
 */
import {wavHeader} from '../../common/wav-header';
import type {Bytes} from '../../storage/zip-archive';
import {ByteReader, TRANSPARENT, type Form} from './object-store';

/** Pictures and sounds of Scratch 1 as files of today. */

export async function toPng(form: Form): Promise<Bytes> {
  const {width, height} = form;
  const pixels = toRgba(form);
  // Each row starts with the PNG filter type, left at 0 for no filter. With a width of 2 a row has
  // 9 bytes, and the second row's pixels begin at byte 10.
  const rows = new Uint8Array((width * 4 + 1) * height);
  for (let y = 0; y < height; y++)
    rows.set(pixels.subarray(y * width * 4, (y + 1) * width * 4), y * (width * 4 + 1) + 1);
  // 'deflate' means the zlib format here, which IDAT needs; 'deflate-raw' would lack its header
  // and checksum.
  const packed = await new Response(
    new Blob([rows]).stream().pipeThrough(new CompressionStream('deflate'))
  ).arrayBuffer();
  const header = new DataView(new ArrayBuffer(13));
  header.setUint32(0, width);
  header.setUint32(4, height);
  // Two bytes at once: 8 bits a channel and colour type 6, RGBA. The last three bytes stay 0, for
  // no interlacing among others.
  header.setUint16(8, 0x0806);
  return join([
    Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10),
    pngChunk('IHDR', new Uint8Array(header.buffer)),
    pngChunk('IDAT', new Uint8Array(packed)),
    pngChunk('IEND', new Uint8Array())
  ]);
}

function join(parts: readonly Uint8Array[]): Bytes {
  const all = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}

function pngChunk(type: string, data: Uint8Array): Uint8Array {
  // The checksum covers the type and the data but not the length.
  const body = join([new TextEncoder().encode(type), data]);
  const [length, checksum] = [data.length, crc32(body)].map(value => {
    const bytes = new DataView(new ArrayBuffer(4));
    bytes.setUint32(0, value);
    return new Uint8Array(bytes.buffer);
  });
  return join([length, body, checksum]);
}

const CRC_TABLE = Uint32Array.from({length: 256}, (_, n) => {
  let c = n;
  for (let bit = 0; bit < 8; bit++) c = c & 1 ? 0xedb88320 ^ (c >>> 1) : c >>> 1;
  return c;
});

function crc32(bytes: Uint8Array): number {
  let c = ~0;
  for (const byte of bytes) c = CRC_TABLE[(c ^ byte) & 255] ^ (c >>> 8);
  return ~c >>> 0;
}

const MAX_PIXELS = 16_000_000;

function toRgba({width, height, depth, bits, isPacked, colors}: Form): Uint8Array {
  // Put as a negation so that NaN or a missing size fails too, before the pixels are allocated.
  if (!(width >= 0 && height >= 0 && width * height <= MAX_PIXELS)) {
    throw new Error('A picture has an impossible size.');
  }
  // Rows fill whole words of 32 bits: 5 pixels of 8 bits take 40 bits, so 2 words, the last 24
  // bits being padding.
  const wordsInRow = Math.ceil((width * depth) / 32);
  const words = isPacked ? unpackWords(bits, wordsInRow * height) : bits;
  const view = new DataView(words.buffer, words.byteOffset, words.byteLength);
  const palette = depth <= 8 ? (colors ?? defaultPalette()) : null;
  const pixels = new Uint8Array(width * height * 4);
  const mask = 2 ** depth - 1;
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const bit = x * depth;
      // Pixels lie from the highest bit down. At depth 8, x = 5 gives bit 40: word 1 of the row,
      // shifted by 32 - 8 - 8 = 16, which leaves its second byte.
      const word = view.getUint32(4 * (y * wordsInRow + (bit >> 5)));
      const value = depth === 32 ? word : (word >>> (32 - depth - (bit & 31))) & mask;
      const [color, alpha] = toColor(value, depth, palette);
      pixels.set([(color >> 16) & 255, (color >> 8) & 255, color & 255, alpha], 4 * (y * width + x));
    }
  }
  return pixels;
}

/**
 * With a palette, an index past its end gives black. Without one, 0 is transparent, and a 32-bit
 * colour whose alpha is 0 counts as opaque. Other depths are read as 5 bits a channel: 31 becomes
 * 255, 16 becomes 132.
 */
function toColor(value: number, depth: number, palette: readonly number[] | null): [color: number, alpha: number] {
  if (palette) return palette[value] === TRANSPARENT ? [0, 0] : [palette[value] ?? 0, 255];
  if (value === 0) return [0, 0];
  if (depth === 32) return [value & 0xffffff, value >>> 24 || 255];
  const part = (shift: number): number => Math.round((((value >> shift) & 31) * 255) / 31);
  return [(part(10) << 16) | (part(5) << 8) | part(0), 255];
}

/** The colours that pictures without a table of their own mean: a few names, greys, and a cube of 6 by 6 by 6. */
function defaultPalette(): number[] {
  const grey = (share: number): number => Math.round(share * 255) * 0x010101;
  const eighths = [1, 2, 3, 5, 6, 7].map(n => grey(n / 8));
  // Multiples of 4 are greys that the table has already. The remaining 24 bring it to 10 + 6 + 24
  // + 216 = 256 colours.
  const fine = Array.from({length: 31}, (_, i) => i + 1)
    .filter(n => n % 4)
    .map(n => grey(n / 32));
  const cube = Array.from({length: 216}, (_, i) => {
    const [r, b, g] = [Math.floor(i / 36), Math.floor(i / 6) % 6, i % 6].map(n => n * 51);
    return (r << 16) | (g << 8) | b;
  });
  return [
    TRANSPARENT,
    0,
    0xffffff,
    0x808080,
    0xff0000,
    0x00ff00,
    0x0000ff,
    0x00ffff,
    0xffff00,
    0xff00ff,
    ...eighths,
    ...fine,
    ...cube
  ];
}

/** Runs of equal bytes and words, and stretches without any. */
function unpackWords(bits: Uint8Array, length: number): Uint8Array {
  const reader = new ByteReader(bits);
  // One byte holds counts up to 223. From 224 to 254 a second byte joins in: 225 and then 4 make 1
  // * 256 + 4 = 260. After 255 comes a full 32-bit count.
  const readCount = (): number => {
    const first = reader.uint8();
    if (first <= 223) return first;
    return first === 255 ? reader.uint32() : (first - 224) * 256 + reader.uint8();
  };
  const out = new Uint8Array(4 * length);
  const end = Math.min(length, readCount());
  for (let at = 0; at < end;) {
    // The low two bits are the kind of run, the rest its length in words: 10 is kind 2 with length
    // 2, one word written twice. Kind 0 reads nothing more and leaves its words zero.
    const code = readCount();
    const run = Math.min(code >>> 2, end - at);
    switch (code & 3) {
      case 1:
        out.fill(reader.uint8(), 4 * at, 4 * (at + run));
        break;
      case 2: {
        const word = reader.take(4);
        for (let i = 0; i < run; i++) out.set(word, 4 * (at + i));
        break;
      }
      case 3:
        out.set(reader.take(4 * run), 4 * at);
    }
    // An empty run would never end.
    at += Math.max(run, 1);
  }
  return out;
}

/** Samples of 16 bits, the higher byte first, as a WAV file. */
export function toWav(samples: Uint8Array, rate: number): Bytes {
  const swapped = new Uint8Array(samples.length);
  for (let i = 0; i + 1 < samples.length; i += 2) {
    swapped[i] = samples[i + 1];
    swapped[i + 1] = samples[i];
  }
  return join([wavHeader(samples.length, rate), swapped]);
}

const STEPS = [
  7, 8, 9, 10, 11, 12, 13, 14, 16, 17, 19, 21, 23, 25, 28, 31, 34, 37, 41, 45, 50, 55, 60, 66, 73, 80, 88, 97, 107, 118,
  130, 143, 157, 173, 190, 209, 230, 253, 279, 307, 337, 371, 408, 449, 494, 544, 598, 658, 724, 796, 876, 963, 1060,
  1166, 1282, 1411, 1552, 1707, 1878, 2066, 2272, 2499, 2749, 3024, 3327, 3660, 4026, 4428, 4871, 5358, 5894, 6484,
  7132, 7845, 8630, 9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767
];
/**
 * One change for each code without its sign bit, so 2 bits need 2 entries and 5 bits need 16.
 */
const INDEX_CHANGES: Record<number, number[]> = {
  2: [-1, 2],
  3: [-1, -1, 2, 4],
  4: [-1, -1, -1, -1, 2, 4, 6, 8],
  5: [-1, -1, -1, -1, -1, -1, -1, -1, 1, 2, 4, 6, 8, 10, 13, 16]
};

/** Differences of 2 to 5 bits (ADPCM) as samples of 16 bits. */
export function unpackSound(data: Uint8Array, bitsPerSample: number): Uint8Array {
  const changes = INDEX_CHANGES[bitsPerSample];
  if (!changes) throw new Error(`A sound has ${bitsPerSample} bits a sample.`);
  const count = Math.floor((data.length * 8) / bitsPerSample);
  const out = new DataView(new ArrayBuffer(2 * count));
  const sign = 1 << (bitsPerSample - 1);
  let [sample, index, bits, held, at] = [0, 0, 0, 0, 0];
  for (let i = 0; i < count; i++) {
    while (held < bitsPerSample) {
      bits = ((bits << 8) | data[at++]) & 0xffff;
      held += 8;
    }
    held -= bitsPerSample;
    const code = (bits >> held) & (2 * sign - 1);
    let step = STEPS[index];
    let difference = 0;
    // Each lower bit of the code adds half as much as the one before, and the last remainder is
    // added regardless. With 4 bits, code 5 and step 7: 7 for the first bit, nothing for the
    // second, 1 for the third, then 0, so the sample rises by 8. Code 13 has the sign bit as well
    // and lowers it by 8.
    for (let bit = sign >> 1; bit; bit >>= 1) {
      if (code & bit) difference += step;
      step >>= 1;
    }
    difference += step;
    sample = Math.max(-32768, Math.min(sample + (code & sign ? -difference : difference), 32767));
    index = Math.max(0, Math.min(index + changes[code & (sign - 1)], 88));
    out.setInt16(2 * i, sample);
  }
  return new Uint8Array(out.buffer);
}
