const HEADER = 44;

/** The samples as a WAV file of 16 bits. */
export function encodeWav(buffer: AudioBuffer): Uint8Array {
  const {numberOfChannels, length, sampleRate} = buffer;
  const frameSize = numberOfChannels * 2;
  const bytes = new Uint8Array(HEADER + length * frameSize);
  const view = new DataView(bytes.buffer);
  const text = (at: number, letters: string): void => {
    bytes.set(new TextEncoder().encode(letters), at);
  };
  text(0, 'RIFF');
  view.setUint32(4, bytes.length - 8, true);
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, numberOfChannels, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * frameSize, true);
  view.setUint16(32, frameSize, true);
  view.setUint16(34, 16, true);
  text(36, 'data');
  view.setUint32(40, length * frameSize, true);
  for (let channel = 0; channel < numberOfChannels; channel++) {
    const samples = buffer.getChannelData(channel);
    for (let i = 0; i < length; i++) {
      // As browsers decode it, so that a sound that was read comes out as it was.
      const sample = Math.max(-0x8000, Math.min(0x7fff, Math.round(samples[i] * 0x8000)));
      view.setInt16(HEADER + i * frameSize + channel * 2, sample, true);
    }
  }
  return bytes;
}
