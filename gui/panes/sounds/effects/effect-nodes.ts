/** What a sound goes through. Between start and end, in seconds, it is changed. */
export interface EffectNode {
  /**
   * The same node as `output` when one gain does the whole change.
   */
  input: AudioNode;
  output: AudioNode;
}

/**
 * Connects the sources to a new gain node, which adds them up, so nested calls build a graph from
 * its sources onwards.
 */
const gain = (context: BaseAudioContext, value = 1, ...sources: AudioNode[]): GainNode => {
  const node = new GainNode(context, {gain: value});
  for (const source of sources) source.connect(node);
  return node;
};
/** Evens out the loudness. */
const compressor = (context: BaseAudioContext): DynamicsCompressorNode =>
  new DynamicsCompressorNode(context, {threshold: -5, knee: 15, ratio: 12, attack: 0, release: 0.25});

/**
 * Jumps between two gains without a ramp. The value for time 0 has to be set first: when `start`
 * is 0 as well, the later call wins and the effect still begins at once.
 */
function switchGain({gain: value}: GainNode, start: number, end: number, within: number, outside: number): void {
  value.setValueAtTime(outside, 0);
  value.setValueAtTime(within, start);
  value.setValueAtTime(outside, end);
}

/** Seconds in which the loudness changes: at once would click. */
const VOLUME_RAMP = 0.01;
/**
 * Shorter than the volume ramp, so that less of the sound next to the muted piece is touched.
 */
const MUTE_RAMP = 0.001;

/**
 * A ramp begins at the event before it, so each one needs a `setValueAtTime` to hold the gain
 * until then. With start 0.3, end 0.7 and volume 1.25, the gain is 1 until 0.29, 1.25 from 0.3 to
 * 0.7, and 1 again at 0.71. The volume must be above 0, which an exponential ramp cannot reach.
 */
export function VolumeNode(context: BaseAudioContext, start: number, end: number, volume: number): EffectNode {
  const node = gain(context);
  // A negative time would throw when the piece starts at the very beginning.
  node.gain.setValueAtTime(1, Math.max(0, start - VOLUME_RAMP));
  node.gain.exponentialRampToValueAtTime(volume, start);
  node.gain.setValueAtTime(volume, end);
  node.gain.exponentialRampToValueAtTime(1, end + VOLUME_RAMP);
  return {input: node, output: node};
}

export function FadeNode(context: BaseAudioContext, start: number, end: number, isIn: boolean): EffectNode {
  const node = gain(context);
  node.gain.setValueAtTime(1, 0);
  node.gain.setValueAtTime(isIn ? 0 : 1, start);
  node.gain.linearRampToValueAtTime(isIn ? 1 : 0, end);
  // Has to follow the ramp to the same moment: what comes after a fade out is at full loudness
  // again.
  node.gain.setValueAtTime(1, end);
  return {input: node, output: node};
}

export function MuteNode(context: BaseAudioContext, start: number, end: number): EffectNode {
  const node = gain(context);
  node.gain.setValueAtTime(1, Math.max(0, start - MUTE_RAMP));
  // Linear, because an exponential ramp cannot end at 0.
  node.gain.linearRampToValueAtTime(0, start);
  node.gain.setValueAtTime(0, end);
  node.gain.linearRampToValueAtTime(1, end + MUTE_RAMP);
  return {input: node, output: node};
}

const DELAY_TIME = 0.25;

export function EchoNode(context: BaseAudioContext, start: number, end: number): EffectNode {
  const input = gain(context);
  const output = compressor(context);
  const wet = gain(context, 0, input);
  // Switches what enters the delay, not what leaves it, so echoes of the piece still sound after
  // `end`.
  switchGain(wet, start, end, 0.75, 0);
  const delay = new DelayNode(context, {maxDelayTime: 1, delayTime: DELAY_TIME});
  wet.connect(delay);
  // Feeds the delay back into itself. A full-scale click comes back at 0.75, then 0.225, then
  // 0.0675, each 0.25 seconds later. The factor must stay below 1 or the echo would grow. Web
  // Audio allows such a loop only with a delay node in it.
  gain(context, 0.3, delay).connect(delay);
  input.connect(output);
  delay.connect(output);
  return {input, output};
}

/** Multiplies the voice with a low tone, by way of four diodes as old radio equipment did it. */
export function RobotNode(context: BaseAudioContext, start: number, end: number): EffectNode {
  const input = gain(context);
  // Carries the untouched sound around the effect; it is closed exactly while `voice` is open.
  const past = gain(context, 1, input);
  switchGain(past, start, end, 0, 1);
  const voice = gain(context, 0, input);
  switchGain(voice, start, end, 1, 0);

  const tone = new OscillatorNode(context, {frequency: 50});
  tone.start();
  const carrier = gain(context, 0.5, tone);
  const inverterA = gain(context, -1, carrier);
  const inverterB = gain(context, -1, inverterA);
  const voiceInverter = gain(context, -1, voice, carrier);
  // With voice v and carrier c, the mix gets D(v + c) + D(-v - c) - D(c) - D(-c), where D is the
  // diode curve. Without a voice the terms cancel out, so the carrier is not heard alone.
  const diodes = gain(context, -1, diode(context, inverterB), diode(context, inverterA));
  const treble = new BiquadFilterNode(context, {type: 'highpass', frequency: 1000, gain: 1.25});
  voice.connect(treble);
  const mixed = compressor(context);
  for (const part of [diodes, diode(context, voiceInverter), diode(context, voice, carrier), treble]) {
    part.connect(mixed);
  }
  return {input, output: gain(context, 1, mixed, past)};
}

/**
 * The sources are added up before the curve is applied, which is not the same as shaping each one
 * by itself.
 */
function diode(context: BaseAudioContext, ...sources: AudioNode[]): WaveShaperNode {
  const node = new WaveShaperNode(context, {curve: diodeCurve});
  for (const source of sources) source.connect(node);
  return node;
}

const POINTS = 1024;
/**
 * A wave shaper spreads the curve over inputs from -1 to 1, so index 512 stands for 0. Nothing
 * passes up to 0.2, then it bends upwards. At 0.4 the bend is 0.65 * 0.04 / 0.4 = 0.065 and the
 * straight part starts from 0, so the two pieces meet without a jump.
 */
export const diodeCurve = Float32Array.from({length: POINTS}, (_, i) => {
  const x = (i / POINTS) * 2 - 1;
  if (x <= 0.2) return 0;
  const bend = (0.65 * (x - 0.2) ** 2) / 0.4;
  return x <= 0.4 ? bend : 0.65 * (x - 0.4) + bend;
});
