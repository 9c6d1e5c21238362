/*
 * Turns plain samples into audio buffers and plays pieces of them through the shared audio
 * context. A player has at most one source at a time: `play` stops the one before, then an
 * animation frame loop reports the position until the source ends or `stop` is called.
 */
import {guiLog} from '../../../ui/desktop/gui-log';
import {getSharedAudioContext} from '../../base/media/shared-audio-context';

/** One channel of a sound. */
export interface Samples {
  samples: Float32Array<ArrayBuffer>;
  sampleRate: number;
}

/**
 * Copies the samples, so later changes to the array do not reach the buffer. An empty array
 * throws, as a buffer needs a length.
 */
export function toAudioBuffer({samples, sampleRate}: Samples): AudioBuffer {
  const buffer = new AudioBuffer({length: samples.length, sampleRate, numberOfChannels: 1});
  buffer.copyToChannel(samples, 0);
  return buffer;
}

/** Plays pieces of a sound and tells how far it is, in fractions of the whole. */
export class SamplePlayer {
  readonly buffer: AudioBuffer;
  /**
   * Null when nothing is playing. A source node can be started only once, so each `play` makes a
   * new one.
   */
  #source: AudioBufferSourceNode | null = null;
  #frame = 0;

  constructor(samples: Samples | AudioBuffer) {
    this.buffer = samples instanceof AudioBuffer ? samples : toAudioBuffer(samples);
  }

  play(start: number, end: number, onPlayhead: (fraction: number) => void, onEnded: () => void): void {
    this.stop();
    const context = getSharedAudioContext();
    if (!context) return;
    void context.resume();
    const {duration} = this.buffer;
    const source = (this.#source = context.createBufferSource());
    source.buffer = this.buffer;
    source.connect(context.destination);
    source.onended = () => {
      this.stop();
      onEnded();
    };
    // The context's clock runs on between sounds, so the position is counted from here.
    const began = context.currentTime;
    source.start(0, duration * start, duration * (end - start));
    const follow = (): void => {
      // In a sound of 4 seconds started at 0.25, one second later this is 0.5.
      const fraction = start + (context.currentTime - began) / duration;
      if (fraction >= end) return;
      onPlayhead(fraction);
      this.#frame = requestAnimationFrame(follow);
    };
    this.#frame = requestAnimationFrame(follow);
  }

  /** Nobody is told that it ended. */
  stop(): void {
    cancelAnimationFrame(this.#frame);
    const source = this.#source;
    this.#source = null;
    if (!source) return;
    // Has to come before `source.stop()`, which would otherwise lead to `onEnded` as well.
    source.onended = null;
    try {
      source.stop();
      source.disconnect();
    } catch (error) {
      guiLog.error('Caught error while stopping buffer source node.', error);
    }
  }
}
