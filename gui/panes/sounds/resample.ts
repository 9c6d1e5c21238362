/*
 * Converts a sound to another sample rate by playing it into an offline context that runs at that
 * rate.
 */
import {toAudioBuffer, type Samples} from './sample-player';

export async function resampleBufferToRate(samples: Samples, rate: number): Promise<Samples> {
  // At least 1, as a context without length throws. From 44100 to 22050, 1000 samples become 500.
  const length = Math.max(1, Math.floor((rate / samples.sampleRate) * samples.samples.length));
  const context = new OfflineAudioContext(1, length, rate);
  const source = context.createBufferSource();
  source.buffer = toAudioBuffer(samples);
  source.connect(context.destination);
  source.start();
  return {samples: (await context.startRendering()).getChannelData(0), sampleRate: rate};
}
