export const WAV_HEADER = 44;

/** What stands in front of samples of 16 bits in a WAV file; `length` is that of all samples in bytes. */
export function wavHeader(length: number, sampleRate: number, channels = 1): Uint8Array<ArrayBuffer> {
  const view = new DataView(new ArrayBuffer(WAV_HEADER));
  const text = (at: number, letters: string): void => {
    for (let i = 0; i < letters.length; i++) view.setUint8(at + i, letters.charCodeAt(i));
  };
  const frameSize = channels * 2;
  text(0, 'RIFF');
  view.setUint32(4, WAV_HEADER - 8 + length, true);
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, channels, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * frameSize, true);
  view.setUint16(32, frameSize, true);
  view.setUint16(34, 16, true);
  text(36, 'data');
  view.setUint32(40, length, true);
  return new Uint8Array(view.buffer);
}
