// Small sounds, computed. Each is a function from seconds to a value between -1 and 1.
export const RATE = 22050;

const {sin, exp, PI, floor, sign} = Math;
const tone = (t, hertz) => sin(2 * PI * hertz * t);
/** Phase of a tone that slides, over `length` seconds. */
const slide = (t, from, to, length) => 2 * PI * (from * t + (to - from) * t * t / (2 * length));

/** The same noise each time, so that a sound keeps its name. */
function createNoise() {
  // The start must not be 0, since multiplying would then give 0 forever.
  let state = 1;
  return () => {
    // The product stays below about 3.7e13, well within the integers that a double holds exactly,
    // so the sequence is the same on every machine.
    state = state * 16807 % 2147483647;
    // The state runs from 1 to 2147483646, and dividing by half the modulus maps that to just
    // above -1 up to just below 1.
    return state / 1073741823.5 - 1;
  };
}

/**
 * The slide does not stop after 0.18 seconds. The pitch falls on to 0 Hz at about 0.26 seconds,
 * where the decay has left less than a twentieth of the volume.
 */
const kick = t => sin(slide(t, 150, 45, 0.18)) * exp(-t * 12);
const snare = (t, noise) => (noise() * 0.7 + tone(t, 190) * 0.4) * exp(-t * 16);
const hat = (t, noise) => noise() * exp(-t * 45) * 0.5;
/**
 * Takes a pitch and returns the wave for it. The overtone has a decay of its own on top of the
 * common one, so it colours only the stroke. The peak is at most 1.3 * 0.75 = 0.975, within range
 * without clipping.
 */
const xylophone = hertz => t => (tone(t, hertz) + tone(t, hertz * 4) * 0.3 * exp(-t * 18)) * exp(-t * 5) * 0.75;

/** Plays parts of a bar, each at its moment. */
const loop = (length, parts) => (t, noise) => parts.reduce((sum, [start, play]) =>
  sum + (t >= start ? play(t - start, noise) : 0), 0) * 0.7;
/**
 * Pairs of a start in seconds and a wave, whose own time begins at 0 there. At t = 0.6 the snare
 * is asked for its value at 0.1, while the first kick and hat still add their tails.
 */
const beat = loop(2, [[0, kick], [0.25, hat], [0.5, snare], [0.75, hat], [1, kick], [1.125, kick], [1.25, hat],
  [1.5, snare], [1.75, hat]]);
/**
 * Eight notes at steps of a quarter second fill the two seconds, the last one starting at 1.75.
 */
const tune = loop(2, [262, 330, 392, 523, 440, 392, 330, 294].map((hertz, i) => [i * 0.25, xylophone(hertz)]));
const bass = hertz => t => (tone(t, hertz) + 0.4 * tone(t, hertz * 2) + 0.2 * tone(t, hertz * 3)) * exp(-t * 6) * 0.9;
const bassLine = loop(2, [65, 65, 98, 65, 78, 78, 98, 117].map((hertz, i) => [i * 0.25, bass(hertz)]));

/**
 * Pitches in hertz. The keys become part of the sound names, such as 'C2 Xylophone', and their
 * order here is the order in the list.
 */
const notes = {C: 261.63, D: 293.66, E: 329.63, F: 349.23, G: 392, A: 440, B: 493.88, 'C2': 523.25};

/** name, tags, seconds, wave */
export const sounds = [
  ['pop', ['effects'], 0.08, t => sin(slide(t, 300, 1100, 0.08)) * exp(-t * 30)],
  ['Coin', ['effects'], 0.5, t => sign(tone(t, t < 0.08 ? 988 : 1319)) * exp(-t * 7) * 0.35],
  ['Jump', ['effects'], 0.3, t => sin(slide(t, 220, 880, 0.3)) * exp(-t * 6)],
  ['Whoosh', ['effects'], 0.6, (t, noise) => noise() * sin(PI * t / 0.6) ** 2 * 0.4],
  ['Bubbles', ['effects', 'animals'], 0.9, t =>
    sin(slide(t % 0.15, 400 + 90 * floor(t / 0.15), 900, 0.15)) * exp(-(t % 0.15) * 22) * 0.8],
  ['Chirp', ['animals'], 0.5, t => sin(slide(t % 0.17, 2100, 3300, 0.17)) * sin(PI * (t % 0.17) / 0.17) * 0.5],
  ['Frog', ['animals'], 0.7, t =>
    sin(2 * PI * 210 * t + 4 * tone(t, 52)) * sin(PI * (t % 0.35) / 0.35) ** 2 * (0.6 + 0.4 * sign(tone(t, 26))) * 0.8],
  ['Laser', ['space', 'effects'], 0.35, t => sign(sin(slide(t, 1600, 120, 0.35))) * exp(-t * 6) * 0.4],
  ['Spaceship', ['space'], 1.2, t =>
    (tone(t, 70) + 0.6 * sin(2 * PI * 105 * t + 3 * tone(t, 5))) * sin(PI * t / 1.2) * 0.55],
  ['Alien Signal', ['space'], 1, t =>
    sin(2 * PI * [880, 1175, 660, 1568][floor(t * 8) % 4] * t + 2 * tone(t, 31)) * (1 - t) * 0.5],
  ['Whistle', ['sports'], 0.6, t =>
    (tone(t, 2300) + tone(t, 2360)) * 0.35 * (1 + 0.5 * tone(t, 28)) * (1 - exp(-t * 60)) * 0.7],
  ['Bounce', ['sports'], 0.35, t => sin(slide(t, 190, 90, 0.2)) * exp(-t * 14)],
  ['Racket Hit', ['sports'], 0.25, (t, noise) => (noise() * exp(-t * 90) + tone(t, 540) * exp(-t * 30)) * 0.6],
  ['Wobble', ['wacky'], 0.9, t => sin(2 * PI * 260 * t + 9 * tone(t, 7)) * exp(-t * 2.5) * 0.7],
  ['Boing', ['wacky'], 0.8, t => sin(2 * PI * 180 * t + 6 * tone(t, 14) * exp(-t * 3)) * exp(-t * 4)],
  ['Slide Whistle', ['wacky'], 1, t =>
    sin(slide(t, 500, 1500, 1) + 0.8 * tone(t, 6)) * sin(PI * t) ** 0.5 * 0.5],
  ['Kick Drum', ['percussion'], 0.4, kick],
  ['Snare Drum', ['percussion'], 0.3, snare],
  ['Hi-Hat', ['percussion'], 0.12, hat],
  ['Drum Beat', ['loops', 'percussion'], 2, beat],
  ['Xylophone Tune', ['loops'], 2, tune],
  ['Bass Line', ['loops'], 2, bassLine],
  ...Object.entries(notes).map(([name, hertz]) => [`${name} Xylophone`, ['notes'], 0.8, xylophone(hertz)])
];

/** One channel, 16 bits. */
export function renderWav(seconds, wave) {
  // The pop of 0.08 seconds has 1764 samples, which makes a file of 44 + 3528 = 3572 bytes.
  const count = Math.round(seconds * RATE);
  const wav = Buffer.alloc(44 + count * 2);
  wav.write('RIFF');
  // The RIFF size leaves out the first 8 bytes of the file, hence 36 and not 44 for the header.
  wav.writeUInt32LE(36 + count * 2, 4);
  wav.write('WAVEfmt ', 8);
  // The format chunk: 16 bytes long, plain PCM, one channel, samples per second, bytes per second,
  // bytes per sample and bits per sample. Another sample width or channel count has to change the
  // last four together, and the size of the buffer.
  wav.writeUInt32LE(16, 16);
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(RATE, 24);
  wav.writeUInt32LE(RATE * 2, 28);
  wav.writeUInt16LE(2, 32);
  wav.writeUInt16LE(16, 34);
  wav.write('data', 36);
  wav.writeUInt32LE(count * 2, 40);
  // A fresh generator for each sound keeps its samples, and so its MD5 name, independent of what
  // was rendered before it.
  const noise = createNoise();
  for (let i = 0; i < count; i++) {
    // No click at the end.
    const fade = Math.min(1, (count - i) / 200);
    // The wave is clamped first, as sums like those of the snare can pass 1. The fade covers the
    // last 200 samples, about 9 milliseconds. The scale of 30000 stays below 32767, beyond which
    // writeInt16LE would throw.
    wav.writeInt16LE(Math.round(Math.max(-1, Math.min(1, wave(i / RATE, noise))) * fade * 30000), 44 + i * 2);
  }
  return {wav, count};
}
