/*
 * Renders a changed copy of a sound, as fast as the machine can, in an offline audio context. An
 * effect works in one of three ways: through a graph of nodes, through the playback rate, or, for
 * reverse, on the samples before they are played. `applyEffect` first works out how long the
 * result will be, because the context needs its length up front, then wires the source and
 * renders.
 */
import {toAudioBuffer, type Samples} from '../sample-player';
import {EchoNode, FadeNode, MuteNode, RobotNode, VolumeNode, type EffectNode} from './effect-nodes';

export const SOUND_EFFECT_TYPES = {
  ROBOT: 'robot',
  REVERSE: 'reverse',
  LOUDER: 'higher',
  SOFTER: 'lower',
  FASTER: 'faster',
  SLOWER: 'slower',
  ECHO: 'echo',
  FADEIN: 'fade in',
  FADEOUT: 'fade out',
  MUTE: 'mute'
} as const;
/**
 * The values, such as 'higher', not the keys, such as LOUDER.
 */
export type SoundEffect = (typeof SOUND_EFFECT_TYPES)[keyof typeof SOUND_EFFECT_TYPES];

/**
 * Builds its nodes in the given context; the caller connects both ends.
 */
type Graph = (context: OfflineAudioContext, start: number, end: number) => EffectNode;

/** What the sound passes, for the seconds from start to end. The others change the samples or their speed. */
const graphs: Partial<Record<SoundEffect, Graph>> = {
  higher: (context, start, end) => VolumeNode(context, start, end, 1.25),
  lower: (context, start, end) => VolumeNode(context, start, end, 0.75),
  'fade in': (context, start, end) => FadeNode(context, start, end, true),
  'fade out': (context, start, end) => FadeNode(context, start, end, false),
  mute: MuteNode,
  echo: EchoNode,
  robot: RobotNode
};
/** Four half tones up or down. */
const speeds: Partial<Record<SoundEffect, number>> = {faster: 2 ** (4 / 12), slower: 2 ** (-4 / 12)};
/** Seconds that an echo goes on after the sound. */
const TAIL_SECONDS = 0.75;

/**
 * Start and end are fractions of the new length, not of the old one.
 */
export interface Processed extends Samples {
  start: number;
  end: number;
}

/** Applies the effect between two fractions of the sound. The answer tells where that piece is afterwards. */
export async function applyEffect(
  buffer: AudioBuffer,
  effect: SoundEffect,
  from: number,
  to: number
): Promise<Processed> {
  const {length, sampleRate} = buffer;
  const start = (from * length) / sampleRate;
  const end = (to * length) / sampleRate;
  const speed = speeds[effect] ?? 1;
  // Counted in samples. Making 10000 of 20000 samples faster leaves 7937 of them, so `total` is
  // 20000 - 10000 + 7937 = 17937.
  const affected = Math.floor((end - start) * sampleRate);
  const affectedAfter = speed === 1 ? affected : Math.floor(affected / speed);
  // An echo lengthens the sound only when its tail goes past the end: after a piece that ends at 1
  // second of 4, the length stays.
  const total =
    effect === 'echo'
      ? Math.max(length, Math.floor((end + TAIL_SECONDS) * sampleRate))
      : length - affected + affectedAfter;
  const endAfter = start + affectedAfter / sampleRate;

  const context = new OfflineAudioContext(1, total, sampleRate);
  const source = context.createBufferSource();
  source.buffer = effect === 'reverse' ? reverse(buffer, start, end) : buffer;
  if (speed !== 1) {
    // These are times of the output, so the normal speed returns at `endAfter`, when the piece has
    // been played at its new speed, and not at `end`.
    source.playbackRate.setValueAtTime(speed, start);
    source.playbackRate.setValueAtTime(1, endAfter);
  }
  // No effect has both a graph and a speed, so here `endAfter` is the old end, give or take a
  // sample.
  const graph = graphs[effect]?.(context, start, endAfter);
  if (graph) {
    source.connect(graph.input);
    graph.output.connect(context.destination);
  } else source.connect(context.destination);
  source.start();
  const rendered = await context.startRendering();
  const duration = total / sampleRate;
  return {samples: rendered.getChannelData(0), sampleRate, start: start / duration, end: endAfter / duration};
}

function reverse(buffer: AudioBuffer, start: number, end: number): AudioBuffer {
  const {sampleRate} = buffer;
  // A copy, so that the caller's buffer stays as it was. The `subarray` below is a view of it,
  // which is why reversing that changes `samples`.
  const samples = buffer.getChannelData(0).slice();
  samples.subarray(Math.floor(start * sampleRate), Math.floor(end * sampleRate)).reverse();
  return toAudioBuffer({samples, sampleRate});
}
