const CHUNK = 1024;

/** Loudness from 0 for silence; a full sine wave has 1, and above 1.2 the sound is cut off at its peaks. */
export function measureLevel(samples: Float32Array, from = 0, to = samples.length): number {
  if (to <= from) return 0;
  let sum = 0;
  for (let i = from; i < to; i++) sum += samples[i] * samples[i];
  return Math.sqrt((2 * sum) / (to - from));
}

/** One level for each piece of that many samples. */
export const measureChunkLevels = (samples: Float32Array, size = CHUNK): number[] =>
  Array.from({length: Math.ceil(samples.length / size)}, (_, i) =>
    measureLevel(samples, i * size, Math.min(samples.length, (i + 1) * size))
  );
