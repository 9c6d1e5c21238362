import {decodeAdpcm} from './adpcm';

interface Wav {
  format: number;
  channels: number;
  rate: number;
  blockSize: number;
  /** Of each sample. */
  bits: number;
  data: Uint8Array | null;
}

const PCM = 1;
const ADPCM = 17;
/** Samples a second by the two version bits of an MP3 frame, then by its two rate bits. */
const MP3_RATES: Record<number, readonly number[]> = {
  0: [11025, 12000, 8000],
  2: [22050, 24000, 16000],
  3: [44100, 48000, 32000]
};

/** Samples up to which a sound can wait for its first use: decoding so many is not heard. */
const MOST_WAITING = 2 ** 18;

/** A sound that is decoded when somebody first needs its samples. Large projects have hundreds, and most never play. */
export class WaitingSound {
  readonly sampleRate: number;
  readonly length: number;
  readonly #wav: Wav;
  #buffer?: AudioBuffer;

  private constructor(wav: Wav, length: number) {
    this.#wav = wav;
    this.sampleRate = wav.rate;
    this.length = length;
  }

  /** Only for files in which nothing can be wrong. */
  static of(bytes: Uint8Array): WaitingSound | null {
    const wav = readWav(bytes);
    if (wav?.format !== PCM || !wav.data || (wav.bits !== 8 && wav.bits !== 16)) return null;
    const {channels, rate, bits, data} = wav;
    const length = Math.floor(data.length / ((bits / 8) * channels));
    const isPlain = length > 0 && channels <= 2 && rate >= 8000 && rate <= 96_000;
    return isPlain && length * channels <= MOST_WAITING ? new WaitingSound(wav, length) : null;
  }

  get buffer(): AudioBuffer {
    return (this.#buffer ??= bufferOf(decodePcm(this.#wav)!, this.sampleRate));
  }
}

/**
 * Decodes at the file's own rate: converting would cost memory, and the sound editor shows the rate. Sounds without
 * samples become one silent sample. Rejects what no decoder reads.
 */
export async function decodeSound(bytes: Uint8Array, usualRate: () => number): Promise<AudioBuffer> {
  const wav = readWav(bytes);
  if (!bytes.length || wav?.data?.length === 0) return bufferOf([new Float32Array(1)], wav?.rate || usualRate());
  if (wav?.format === ADPCM && wav.data) return bufferOf(decodeAdpcm(wav.data, wav.channels, wav.blockSize), wav.rate);
  const samples = wav && decodePcm(wav);
  if (samples) {
    try {
      return bufferOf(samples, wav.rate);
    } catch {
      // No buffer of that rate or with so many channels: the browser's decoder finds another form.
    }
  }
  const ownRate = wav?.rate ?? mp3Rate(bytes) ?? usualRate();
  // Browsers differ in the rates that they offer.
  return decodeAt(ownRate, bytes)
    .catch(() => decodeAt(usualRate(), bytes))
    .catch(() => {
      throw new Error('The sound could not be read.');
    });
}

/** Most sounds of projects are plain samples, for which the browser's decoder takes far longer. Null for others. */
export function decodePcm({format, channels, bits, data}: Wav): Float32Array<ArrayBuffer>[] | null {
  if (format !== PCM || !data || (bits !== 8 && bits !== 16)) return null;
  const step = (bits / 8) * channels,
    length = Math.floor(data.length / step);
  return Array.from({length: channels}, (_, channel) => {
    const samples = new Float32Array(length);
    let at = channel * (bits / 8);
    if (bits === 8) for (let i = 0; i < length; i++, at += step) samples[i] = (data[at] - 128) / 128;
    else
      for (let i = 0; i < length; i++, at += step)
        samples[i] = (((data[at] | (data[at + 1] << 8)) << 16) >> 16) / 32768;
    return samples;
  });
}

/** Decoding empties the buffer that it is given, and the file is still to be saved. */
async function decodeAt(rate: number, bytes: Uint8Array): Promise<AudioBuffer> {
  return new OfflineAudioContext(1, 1, rate).decodeAudioData(bytes.slice().buffer);
}

export function readWav(bytes: Uint8Array): Wav | null {
  const text = (at: number): string => String.fromCharCode(...bytes.subarray(at, at + 4));
  if (text(0) !== 'RIFF' || text(8) !== 'WAVE') return null;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const wav: Wav = {format: 0, channels: 1, rate: 0, blockSize: 1, bits: 0, data: null};
  for (let at = 12; at + 8 <= bytes.length;) {
    const name = text(at),
      size = view.getUint32(at + 4, true),
      start = at + 8;
    if (name === 'fmt ' && start + 16 <= bytes.length) {
      wav.format = view.getUint16(start, true);
      wav.channels = Math.max(1, view.getUint16(start + 2, true));
      wav.rate = view.getUint32(start + 4, true);
      wav.blockSize = Math.max(4 * wav.channels, view.getUint16(start + 12, true));
      wav.bits = view.getUint16(start + 14, true);
    } else if (name === 'data') {
      // Programs that write while they record leave the size at 0. An empty sound may have other parts behind it.
      const isOpenEnded = size === 0 && !/^[\w ]{4}$/.test(text(start));
      wav.data = bytes.subarray(start, isOpenEnded ? undefined : start + size);
      break;
    }
    at = start + size + (size % 2);
  }
  return wav.rate ? wav : null;
}

function mp3Rate(bytes: Uint8Array): number | undefined {
  let at = 0;
  // A tag before the sound says its length in four times seven bits.
  if (bytes[0] === 0x49 && bytes[1] === 0x44 && bytes[2] === 0x33) {
    at = 10 + ((bytes[6] << 21) | (bytes[7] << 14) | (bytes[8] << 7) | bytes[9]);
  }
  for (const end = Math.min(bytes.length - 2, at + 4096); at < end; at++) {
    if (bytes[at] === 0xff && (bytes[at + 1] & 0xe6) === 0xe2)
      return MP3_RATES[(bytes[at + 1] >> 3) & 3]?.[(bytes[at + 2] >> 2) & 3];
  }
}

function bufferOf(channels: Float32Array<ArrayBuffer>[], sampleRate: number): AudioBuffer {
  if (!channels[0].length) channels = [new Float32Array(1)];
  const buffer = new AudioBuffer({length: channels[0].length, numberOfChannels: channels.length, sampleRate});
  channels.forEach((samples, channel) => buffer.copyToChannel(samples, channel));
  return buffer;
}
