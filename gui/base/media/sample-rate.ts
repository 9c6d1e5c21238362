/** Samples a second by the index that AAC files have for them. */
const AAC_RATES = [96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000, 7350];
/** Opus is decoded at this rate, whatever was recorded. */
const OPUS_RATE = 48000;
/** What the audio interfaces of browsers take. */
const SLOWEST = 8000;
const FASTEST = 96000;

/** Decoders convert to the rate that they are asked for. This is the one that loses nothing, if the header tells it. */
export function sampleRateOf(bytes: Uint8Array): number | undefined {
  const rate = readRate(bytes, new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength));
  return rate && rate >= SLOWEST && rate <= FASTEST ? rate : undefined;
}

function readRate(bytes: Uint8Array, view: DataView): number | undefined {
  const head = String.fromCharCode(...bytes.subarray(0, 256));
  const after = (name: string, size: number, from = 0): number | null => {
    const at = head.indexOf(name, from);
    return at < 0 || at + size > head.length ? null : at;
  };
  if (head.startsWith('OggS')) {
    const vorbis = after('\x01vorbis', 16);
    if (vorbis !== null) return view.getUint32(vorbis + 12, true);
    return after('OpusHead', 8) === null ? flacRate(bytes, after('fLaC', 21)) : OPUS_RATE;
  }
  if (head.startsWith('fLaC')) return flacRate(bytes, 0);
  if (head.startsWith('ftyp', 4)) return mp4Rate(bytes, view);
  // Every frame of a plain AAC file begins with twelve bits that are set.
  const isAac = bytes[0] === 0xff && (bytes[1] & 0xf6) === 0xf0;
  return isAac ? AAC_RATES[(bytes[2] >> 2) & 15] : undefined;
}

/** Twenty bits, behind the name, the head of the block, and the sizes of blocks and frames. */
function flacRate(bytes: Uint8Array, at: number | null): number | undefined {
  return at === null ? undefined : (bytes[at + 18] << 12) | (bytes[at + 19] << 4) | (bytes[at + 20] >> 4);
}

/** The description of the sound may stand before or behind the sound itself. */
function mp4Rate(bytes: Uint8Array, view: DataView): number | undefined {
  const name = [...'mp4a'].map(letter => letter.charCodeAt(0));
  for (let at = bytes.indexOf(name[0]); at >= 0 && at + 30 <= bytes.length; at = bytes.indexOf(name[0], at + 1)) {
    // Six reserved bytes and the number of the data's place follow; by chance that is rare.
    const isEntry =
      name.every((letter, i) => bytes[at + i] === letter) &&
      view.getUint32(at + 4) === 0 &&
      view.getUint32(at + 8) === 1;
    if (isEntry) return view.getUint16(at + 28);
  }
  return undefined;
}
