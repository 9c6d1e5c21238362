/** A tone that slides from one frequency to another, or a band of noise. Decays are seconds to a third of the level. */
type Sound =
  | {kind: 'tone'; from: number; to?: number; slide?: number; decay: number; level: number}
  | {kind: 'noise'; low: number; high: number; decay: number; level: number; hits?: readonly number[]};

/**
 * The sounds are added together into one buffer, and since the result is scaled to a fixed peak,
 * their levels matter only in relation to each other.
 */
export interface Drum {
  name: string;
  sounds: readonly Sound[];
}

/**
 * Without `to` the pitch holds still. `slide` is the time in seconds in which about two thirds of
 * the way from `from` to `to` is covered.
 */
const tone = (from: number, decay: number, level: number, to = from, slide = 0.04): Sound => ({
  kind: 'tone',
  from,
  to,
  slide,
  decay,
  level
});
/**
 * `hits` are start times in seconds, and without them the noise sounds once at 0. They must
 * ascend, because the length of the drum is taken from the last one.
 */
const noise = (low: number, high: number, decay: number, level: number, hits?: readonly number[]): Sound => ({
  kind: 'noise',
  low,
  high,
  decay,
  level,
  hits
});
/**
 * Each further frequency is shorter and quieter than the first. With a decay of 0.4 and a level of
 * 0.06, the second gets about 0.31 and 0.043, the third 0.25 and 0.033.
 */
const metal = (decay: number, level: number, ...frequencies: number[]): Sound[] =>
  frequencies.map((frequency, i) => tone(frequency, decay / (1 + i * 0.3), level / (1 + i * 0.4)));

/** In the order of the menu. */
export const drums: readonly Drum[] = [
  {name: 'Snare Drum', sounds: [tone(330, 0.05, 0.5, 180), noise(900, 7000, 0.07, 0.8)]},
  {name: 'Bass Drum', sounds: [tone(150, 0.12, 1, 48, 0.05), noise(40, 900, 0.008, 0.3)]},
  {name: 'Side Stick', sounds: [tone(1700, 0.012, 0.6), tone(820, 0.02, 0.4), noise(1500, 6000, 0.008, 0.5)]},
  {name: 'Crash Cymbal', sounds: [noise(3000, 14000, 0.5, 0.6), ...metal(0.4, 0.06, 3110, 4370, 5830)]},
  {name: 'Open Hi-Hat', sounds: [noise(6000, 15000, 0.17, 0.6), ...metal(0.12, 0.05, 6300, 8210)]},
  {name: 'Closed Hi-Hat', sounds: [noise(7000, 15000, 0.025, 0.7)]},
  {
    name: 'Tambourine',
    sounds: [noise(5000, 14000, 0.07, 0.6, [0, 0.025, 0.05]), ...metal(0.08, 0.07, 5200, 7150, 9300)]
  },
  {name: 'Hand Clap', sounds: [noise(800, 4200, 0.035, 0.9, [0, 0.011, 0.023])]},
  {name: 'Claves', sounds: [tone(2500, 0.025, 0.9)]},
  {name: 'Wood Block', sounds: [tone(830, 0.025, 0.8), tone(1360, 0.015, 0.4)]},
  {name: 'Cowbell', sounds: [...metal(0.11, 0.5, 562, 845, 1690)]},
  {name: 'Triangle', sounds: [...metal(0.7, 0.3, 4100, 5230, 8720)]},
  {name: 'Bongo', sounds: [tone(420, 0.06, 0.9, 360, 0.02), noise(500, 2500, 0.008, 0.3)]},
  {name: 'Conga', sounds: [tone(230, 0.12, 0.9, 195, 0.03), noise(400, 2000, 0.01, 0.3)]},
  {name: 'Cabasa', sounds: [noise(5500, 13000, 0.035, 0.7, [0, 0.04])]},
  {
    name: 'Guiro',
    sounds: [
      noise(
        1800,
        5500,
        0.006,
        0.8,
        Array.from({length: 14}, (_, i) => i * 0.018)
      )
    ]
  },
  {
    name: 'Vibraslap',
    sounds: [
      noise(
        1800,
        4200,
        0.007,
        0.8,
        Array.from({length: 24}, (_, i) => i * 0.026)
      ),
      tone(2300, 0.1, 0.2)
    ]
  },
  {name: 'Cuica', sounds: [tone(310, 0.14, 0.7, 620, 0.12), tone(620, 0.1, 0.25, 1240, 0.12)]}
];

/** The drum's sound from its first sample until it can no longer be heard. */
export function renderDrum(drum: Drum, sampleRate: number): Float32Array<ArrayBuffer> {
  // After six decays a sound is down to about 0.25% of its level. A hand clap, whose last hit
  // comes at 0.023, takes 6 * 0.035 + 0.023 = 0.233 seconds.
  const seconds = Math.max(
    ...drum.sounds.map(sound => 6 * sound.decay + (sound.kind === 'noise' ? (sound.hits?.at(-1) ?? 0) : 0))
  );
  // Three seconds are the limit, which cuts the triangle short: its first tone would ask for 6 *
  // 0.7 = 4.2.
  const samples = new Float32Array(Math.ceil(Math.min(seconds, 3) * sampleRate));
  for (const sound of drum.sounds) {
    // The subarray is a view of the same memory, so a later hit is added over the tail of the
    // earlier ones.
    if (sound.kind === 'tone') addTone(samples, sampleRate, sound);
    else for (const at of sound.hits ?? [0]) addNoise(samples.subarray(Math.floor(at * sampleRate)), sampleRate, sound);
  }
  // Reducing avoids spreading the samples into arguments of `Math.max`, of which there can be more
  // than a call takes.
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  return samples.map(sample => (sample * 0.8) / peak);
}

function addTone(
  samples: Float32Array,
  sampleRate: number,
  {from, to = from, slide = 1, decay, level}: Sound & {kind: 'tone'}
): void {
  // The phase is summed up step by step because the frequency changes; multiplying the present
  // frequency by the time would bend the pitch wrongly.
  let phase = 0;
  for (let i = 0; i < samples.length; i++) {
    const t = i / sampleRate;
    // The bass drum goes from 150 to 48 with a slide of 0.05, so after 0.05 seconds it is at 48 +
    // 102 * 0.37, about 86 Hz.
    phase += (2 * Math.PI * (to + (from - to) * Math.exp(-t / slide))) / sampleRate;
    samples[i] += level * Math.exp(-t / decay) * Math.sin(phase);
  }
}

function addNoise(samples: Float32Array, sampleRate: number, {low, high, decay, level}: Sound & {kind: 'noise'}): void {
  // Two simple filters after each other: what stays below `high`, less what stays below `low`.
  const keepHigh = 1 - Math.exp((-2 * Math.PI * high) / sampleRate);
  // The share of the distance to its input that the filter covers per sample: for 900 Hz at 48000
  // samples a second about 0.11.
  const keepLow = 1 - Math.exp((-2 * Math.PI * low) / sampleRate);
  let below = 0;
  let belowLow = 0;
  let seed = 12345;
  for (let i = 0; i < samples.length; i++) {
    // The mask keeps the seed from 0 to 2^31 - 1, which the next line turns into a value from -1
    // to just below 1. As the seed starts the same each time, a drum always renders alike.
    seed = (seed * 1103515245 + 12345) & 0x7fffffff;
    below += keepHigh * (seed / 0x40000000 - 1 - below);
    belowLow += keepLow * (below - belowLow);
    samples[i] += level * Math.exp(-i / sampleRate / decay) * (below - belowLow);
  }
}
