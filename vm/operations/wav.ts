import {WAV_HEADER, wavHeader} from '../../common/wav-header';

/** The samples as a WAV file of 16 bits. */
export function encodeWav(buffer: AudioBuffer): Uint8Array {
  const {numberOfChannels, length, sampleRate} = buffer;
  const frameSize = numberOfChannels * 2;
  const bytes = new Uint8Array(WAV_HEADER + length * frameSize);
  const view = new DataView(bytes.buffer);
  bytes.set(wavHeader(length * frameSize, sampleRate, numberOfChannels));
  for (let channel = 0; channel < numberOfChannels; channel++) {
    const samples = buffer.getChannelData(channel);
    for (let i = 0; i < length; i++) {
      // As browsers decode it, so that a sound that was read comes out as it was.
      const sample = Math.max(-0x8000, Math.min(0x7fff, Math.round(samples[i] * 0x8000)));
      view.setInt16(WAV_HEADER + i * frameSize + channel * 2, sample, true);
    }
  }
  return bytes;
}
