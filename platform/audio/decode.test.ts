/*
 * Checks the ADPCM decoder and the WAV reader on bytes written out by hand, so no sound files are
 * needed. One small ADPCM block serves both as input for the decoder and as the sound data inside
 * the WAV files.
 */
import {expect, test} from 'vitest';
import {decodeAdpcm} from './adpcm';
import {decodePcm, readWav} from './decode';

// One block: first sample 0, step 20, eight more samples as another decoder reads them.
const block = [0, 0, 20, 0, 0x77, 0x77, 0x77, 0xa0];
const samples = [0, 93, 292, 722, 1647, 3634, 7894, 8502, 5735];

test('ADPCM gives the samples that were packed, in whole and in cut blocks and for each channel', () => {
  // Scaled back by 32768, the samples can be compared as whole numbers.
  const decode = (bytes: number[], channels: number, size: number): number[][] =>
    decodeAdpcm(new Uint8Array(bytes), channels, size).map(channel => Array.from(channel, sample => sample * 32768));
  expect(decode(block, 1, 8)).toEqual([samples]);
  // The second block ends after its four-byte header, which still holds one sample, 0.
  expect(decode([...block, ...block.slice(0, 4)], 1, 8)).toEqual([[...samples, 0]]);
  // Two bytes are less than a header and add no sample.
  expect(decode([...block, 0, 0], 1, 8)).toEqual([samples]);
  const [start, rest] = [block.slice(0, 4), block.slice(4)];
  // With two channels both headers come first, then four bytes for each channel in turn.
  expect(decode([...start, ...start, ...rest, ...rest.map(() => 0)], 2, 16)[0]).toEqual(samples);
});

test('WAV files are read past chunks that have no sound and up to where they were cut off', () => {
  // The size takes one byte here, so the content must stay below 256 bytes. Odd content gets a
  // padding byte that the size leaves out.
  const chunk = (name: string, ...bytes: number[]): number[] => [
    ...Buffer.from(name),
    bytes.length,
    0,
    0,
    0,
    ...bytes,
    ...(bytes.length % 2 ? [0] : [])
  ];
  // Low bytes come first: 0x11, 0x2b is 0x2b11, or 11025, and 0, 1 is 256.
  const format = chunk('fmt ', 17, 0, 1, 0, 0x11, 0x2b, 0, 0, 0, 0, 0, 0, 0, 1, 4, 0);
  const file = (...chunks: number[][]): Uint8Array =>
    new Uint8Array([...Buffer.from('RIFF'), 0, 0, 0, 0, ...Buffer.from('WAVE'), ...chunks.flat()]);
  expect(readWav(file(format, chunk('LIST', 1, 2, 3), chunk('data', ...block)))).toMatchObject({
    format: 17,
    channels: 1,
    rate: 11025,
    blockSize: 256,
    data: new Uint8Array(block)
  });
  expect(readWav(file(format, chunk('data', ...block)).subarray(0, -3))?.data).toHaveLength(5);
  // Size 0 with bytes behind it that cannot be a chunk name: the data runs to the end.
  const unfinished = [...chunk('data'), ...block];
  expect(readWav(file(format, unfinished))?.data).toEqual(new Uint8Array(block));
  expect(readWav(file(format, chunk('data'), chunk('LIST', 1, 2)))?.data).toHaveLength(0);
  // Null rather than undefined shows that the format was still returned.
  expect(readWav(file(format))?.data).toBeNull();
  expect(readWav(new Uint8Array([1, 2, 3]))).toBeNull();
});

test('plain samples of one and two bytes are read channel by channel', () => {
  const read = (format: number, bits: number, channels: number, ...data: number[]): number[][] | undefined =>
    decodePcm({format, bits, channels, rate: 11025, blockSize: 4, data: new Uint8Array(data)})?.map(channel =>
      Array.from(channel)
    );
  expect(read(1, 8, 1, 0, 128, 192)).toEqual([[-1, 0, 0.5]]);
  // Nine bytes make two whole frames of four, so the 7 is dropped. 0x8000 is -32768, which gives
  // -1.
  expect(read(1, 16, 2, 0, 0x80, 0, 0x40, 0, 0x20, 0, 0, 7)).toEqual([
    [-1, 0.25],
    [0.5, 0]
  ]);
  // Three-byte samples, and other forms, are the browser's.
  expect(read(1, 24, 1, 0, 0, 0)).toBeUndefined();
  expect(read(3, 16, 1, 0, 0)).toBeUndefined();
});
