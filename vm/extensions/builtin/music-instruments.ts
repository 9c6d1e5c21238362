/** How an instrument sounds. Times are seconds, `brightness` is the highest tone let through, in multiples of the note. */
export interface Instrument {
  /**
   * Shown in the menu, where its letters alone also make up the id of the message to translate.
   */
  name: string;
  /** Levels of the note's first, second, third … multiple. */
  harmonics: readonly number[];
  /**
   * Also the shortest time a note is held, so that even a very short one reaches its full level.
   */
  attack: number;
  /** In which a plucked or struck note falls to about a third; others hold as long as they are played. */
  decay?: number;
  /**
   * The fade to silence is a straight line that begins when the note's time is over.
   */
  release: number;
  /**
   * Loudness of the whole note; the levels in `strike` are multiplied by it, and two chorus voices
   * share it.
   */
  level: number;
  brightness?: number;
  /** What a struck body adds: [multiple of the note, level, decay]. */
  strike?: ReadonlyArray<readonly [multiple: number, level: number, decay: number]>;
  /** A second voice this many cents beside the first. */
  chorus?: number;
  /** How far the pitch swings, in cents. */
  vibrato?: number;
}

/**
 * The multiples of a sawtooth wave, each as loud as one divided by its number: 1, 1/2, 1/3 and so
 * on.
 */
const saw = Array.from({length: 16}, (_, i) => 1 / (i + 1));
/**
 * Index 1 is the second multiple, so odd indexes are the even multiples, which a square wave
 * lacks: 1, 0, 1/3, 0, 1/5.
 */
const square = saw.map((level, i) => (i % 2 ? 0 : level));

/** In the order of the menu. */
export const instruments: readonly Instrument[] = [
  {
    name: 'Piano',
    harmonics: [1, 0.55, 0.3, 0.22, 0.12, 0.1, 0.06, 0.04],
    attack: 0.004,
    decay: 1.1,
    release: 0.25,
    level: 0.55,
    brightness: 7
  },
  {
    name: 'Electric Piano',
    harmonics: [1, 0.12, 0.16, 0.03],
    attack: 0.004,
    decay: 1.3,
    release: 0.3,
    level: 0.6,
    strike: [[7, 0.16, 0.12]]
  },
  {name: 'Organ', harmonics: [1, 0.85, 0.6, 0.5, 0, 0.35, 0, 0.3], attack: 0.015, release: 0.06, level: 0.28},
  {
    name: 'Guitar',
    harmonics: [1, 0.7, 0.5, 0.34, 0.26, 0.18, 0.14, 0.1],
    attack: 0.003,
    decay: 0.7,
    release: 0.2,
    level: 0.45,
    brightness: 6
  },
  {
    name: 'Electric Guitar',
    harmonics: saw,
    attack: 0.004,
    decay: 1.8,
    release: 0.15,
    level: 0.34,
    brightness: 6,
    chorus: 6
  },
  {
    name: 'Bass',
    harmonics: [1, 0.75, 0.4, 0.22, 0.12, 0.08],
    attack: 0.005,
    decay: 0.9,
    release: 0.12,
    level: 0.6,
    brightness: 5
  },
  {
    name: 'Pizzicato',
    harmonics: [1, 0.5, 0.3, 0.15, 0.1],
    attack: 0.003,
    decay: 0.16,
    release: 0.1,
    level: 0.6,
    brightness: 5
  },
  {name: 'Cello', harmonics: saw, attack: 0.09, release: 0.2, level: 0.3, brightness: 7, vibrato: 12},
  {
    name: 'Trombone',
    harmonics: [0.8, 1, 0.85, 0.7, 0.5, 0.35, 0.24, 0.16, 0.1],
    attack: 0.06,
    release: 0.1,
    level: 0.27,
    brightness: 8
  },
  {
    name: 'Clarinet',
    harmonics: [1, 0.04, 0.7, 0.05, 0.42, 0.06, 0.22, 0.05, 0.1],
    attack: 0.04,
    release: 0.08,
    level: 0.38
  },
  {
    name: 'Saxophone',
    harmonics: [0.9, 1, 0.7, 0.6, 0.42, 0.3, 0.24, 0.18, 0.1],
    attack: 0.04,
    release: 0.1,
    level: 0.26,
    brightness: 7,
    vibrato: 10
  },
  {name: 'Flute', harmonics: [1, 0.28, 0.1, 0.04], attack: 0.07, release: 0.1, level: 0.5, vibrato: 9},
  {name: 'Wooden Flute', harmonics: [1, 0.06, 0.18, 0.02, 0.05], attack: 0.05, release: 0.12, level: 0.55, vibrato: 5},
  {name: 'Bassoon', harmonics: [0.55, 1, 0.85, 0.5, 0.3, 0.2, 0.1], attack: 0.05, release: 0.08, level: 0.32},
  {
    name: 'Choir',
    harmonics: [1, 0.6, 0.42, 0.16, 0.1, 0.06],
    attack: 0.16,
    release: 0.35,
    level: 0.24,
    chorus: 14,
    vibrato: 12
  },
  {
    name: 'Vibraphone',
    harmonics: [1],
    attack: 0.003,
    decay: 1.8,
    release: 0.6,
    level: 0.5,
    strike: [
      [4, 0.25, 0.5],
      [10, 0.06, 0.08]
    ]
  },
  {
    name: 'Music Box',
    harmonics: [1, 0.1, 0.08],
    attack: 0.002,
    decay: 0.8,
    release: 0.8,
    level: 0.55,
    strike: [
      [5.2, 0.25, 0.25],
      [9.1, 0.08, 0.1]
    ]
  },
  {
    name: 'Steel Drum',
    harmonics: [1, 0.75, 0.35, 0.1],
    attack: 0.006,
    decay: 0.5,
    release: 0.3,
    level: 0.5,
    strike: [[4.1, 0.2, 0.15]],
    vibrato: 6
  },
  {
    name: 'Marimba',
    harmonics: [1],
    attack: 0.002,
    decay: 0.28,
    release: 0.25,
    level: 0.58,
    strike: [
      [3.9, 0.3, 0.07],
      [9.2, 0.08, 0.03]
    ]
  },
  {name: 'Synth Lead', harmonics: square, attack: 0.006, release: 0.08, level: 0.26, brightness: 12, chorus: 5},
  {name: 'Synth Pad', harmonics: saw, attack: 0.3, release: 0.6, level: 0.2, brightness: 4, chorus: 12}
];

/**
 * A sound under way. `ended` resolves both when it runs out and when `stop` cuts it off.
 */
export interface Voice {
  stop(): void;
  ended: Promise<void>;
}

/** Plays a note (60 is the middle C) for some seconds, and then lets it fade. */
export function playNote(destination: AudioNode, instrument: Instrument, note: number, seconds: number): Voice {
  const context = destination.context;
  const start = context.currentTime;
  // A Synth Pad note of 0.1 seconds is held for its attack of 0.3, and with its release of 0.6 it
  // ends after 0.9.
  const end = start + Math.max(seconds, instrument.attack);
  const last = end + instrument.release;
  // Note 69 is the A of 440 Hz and twelve notes make an octave, so 60 gives 440 * 2^(-9/12), about
  // 261.6 Hz. Fractions of a note work too.
  const frequency = 440 * 2 ** ((note - 69) / 12);
  const {attack, decay, brightness, chorus, vibrato, level, strike = []} = instrument;

  const output = new GainNode(context);
  // A ramp starts from the event before it, so the gain is pinned at 1 here; otherwise the fade
  // would not wait for `end`.
  output.gain.setValueAtTime(1, end);
  output.gain.linearRampToValueAtTime(0, last);
  output.connect(destination);

  const tones: OscillatorNode[] = [];
  // Adds an oscillator with its own envelope: up to `loudness` within `rise`, then falling if
  // `fall` is given. The fall is scaled by pitch: two octaves above middle C it takes half as
  // long, and two octaves below or deeper twice as long. It reads `filter`, so it must not be
  // called before that constant is set.
  const addTone = (options: OscillatorOptions, loudness: number, fall: number | undefined, rise: number): void => {
    const envelope = new GainNode(context, {gain: 0});
    envelope.gain.setValueAtTime(0, start);
    envelope.gain.linearRampToValueAtTime(loudness, start + rise);
    // High notes die away sooner.
    if (fall) envelope.gain.setTargetAtTime(0, start + rise, fall * Math.min(2, (261.6 / frequency) ** 0.5));
    const tone = new OscillatorNode(context, options);
    tone.connect(envelope).connect(filter ?? output);
    tones.push(tone);
  };

  // The limit moves with the note but stays at or under 12000 Hz. Without `brightness` the tones
  // go straight to the output.
  const filter = brightness
    ? new BiquadFilterNode(context, {type: 'lowpass', frequency: Math.min(frequency * brightness, 12000), Q: 0.5})
    : null;
  filter?.connect(output);
  const wave = waveOf(context, instrument);
  // The two voices lie half the distance to each side, so the note stays in tune on average: a
  // chorus of 6 gives -3 and 3 cents. Each takes half of the level, to keep the sum as loud as one
  // voice.
  for (const detune of chorus ? [-chorus / 2, chorus / 2] : [0]) {
    addTone({type: 'custom', periodicWave: wave, frequency, detune}, chorus ? level / 2 : level, decay, attack);
  }
  // These are plain sine tones, as no type is given, and each dies away at its own pace.
  for (const [multiple, loudness, fall] of strike)
    addTone({frequency: frequency * multiple}, loudness * level, fall, 0.002);

  // The vibrato is a slow oscillator whose output, scaled to cents, moves the pitch of the tones.
  // It sets in after 0.15 seconds and reaches its full depth at 0.5, so short notes stay steady.
  if (vibrato) {
    const swing = new OscillatorNode(context, {frequency: 5.2});
    const depth = new GainNode(context, {gain: 0});
    depth.gain.setValueAtTime(0, start + 0.15);
    depth.gain.linearRampToValueAtTime(vibrato, start + 0.5);
    swing.connect(depth);
    // What is connected to a parameter is added to its own value, so the chorus keeps its
    // distance.
    for (const tone of tones) depth.connect(tone.detune);
    // Added only after the loop, so that it does not swing itself, yet starts and stops with the
    // others.
    tones.push(swing);
  }
  // The loop over `detune` has made at least one tone, and all tones stop at the same moment, so
  // the first one speaks for them all.
  const ended = new Promise<void>(resolve => {
    tones[0].onended = () => resolve();
  });
  for (const tone of tones) {
    tone.start(start);
    tone.stop(last);
  }
  return {
    ended: ended.then(() => output.disconnect()),
    // Cuts the note at once, without its release, replacing the stop set for later.
    stop: () => tones.forEach(tone => tone.stop())
  };
}

/**
 * The weak keys let the waves go together with their context.
 */
const waves = new WeakMap<BaseAudioContext, Map<Instrument, PeriodicWave>>();

/**
 * Builds the wave of an instrument once per context, since notes of the same instrument can share
 * it.
 */
function waveOf(context: BaseAudioContext, instrument: Instrument): PeriodicWave {
  let ofContext = waves.get(context);
  if (!ofContext) waves.set(context, (ofContext = new Map()));
  let wave = ofContext.get(instrument);
  if (!wave) {
    // Index 0 is the constant part, which has no sound, so the first harmonic belongs at 1. The
    // imaginary parts are the sines. The browser scales the wave to a peak of 1 by default, so the
    // harmonics set only the timbre, and `level` the loudness.
    const imag = Float32Array.from([0, ...instrument.harmonics]);
    wave = new PeriodicWave(context, {real: new Float32Array(imag.length), imag});
    ofContext.set(instrument, wave);
  }
  return wave;
}
