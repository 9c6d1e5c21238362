// IMA ADPCM, in which many older projects keep their recordings and which browsers do not read: four bits a sample tell
// how far it lies from the one before, in steps that grow and shrink with the sound.

const STEPS = [
  7, 8, 9, 10, 11, 12, 13, 14, 16, 17, 19, 21, 23, 25, 28, 31, 34, 37, 41, 45, 50, 55, 60, 66, 73, 80, 88, 97, 107, 118,
  130, 143, 157, 173, 190, 209, 230, 253, 279, 307, 337, 371, 408, 449, 494, 544, 598, 658, 724, 796, 876, 963, 1060,
  1166, 1282, 1411, 1552, 1707, 1878, 2066, 2272, 2499, 2749, 3024, 3327, 3660, 4026, 4428, 4871, 5358, 5894, 6484,
  7132, 7845, 8630, 9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767
];
const STEP_MOVES = [-1, -1, -1, -1, 2, 4, 6, 8];

/** The samples of each channel, -1 to 1. Blocks begin with one whole sample a channel. */
export function decodeAdpcm(data: Uint8Array, channels: number, blockSize: number): Float32Array<ArrayBuffer>[] {
  const header = 4 * channels;
  const countIn = (bytes: number): number => (bytes < header ? 0 : 1 + Math.floor((bytes - header) / header) * 8);
  const length = Math.floor(data.length / blockSize) * countIn(blockSize) + countIn(data.length % blockSize);
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  return Array.from({length: channels}, (_, channel) => {
    const samples = new Float32Array(length);
    let to = 0;
    for (let block = 0; block + header <= data.length; block += blockSize) {
      const end = Math.min(block + blockSize, data.length);
      let value = view.getInt16(block + 4 * channel, true),
        step = Math.min(data[block + 4 * channel + 2], 88);
      samples[to++] = value / 32768;
      // Words of eight samples, the channels in turn, each byte's lower half first.
      for (let word = block + header; word + header <= end; word += header) {
        for (let nibble = 0; nibble < 8; nibble++) {
          const code = (data[word + 4 * channel + (nibble >> 1)] >> ((nibble & 1) * 4)) & 15;
          const size = STEPS[step];
          const change = (size >> 3) + (code & 1 ? size >> 2 : 0) + (code & 2 ? size >> 1 : 0) + (code & 4 ? size : 0);
          value = Math.max(-32768, Math.min(32767, code & 8 ? value - change : value + change));
          step = Math.max(0, Math.min(88, step + STEP_MOVES[code & 7]));
          samples[to++] = value / 32768;
        }
      }
    }
    return samples;
  });
}
