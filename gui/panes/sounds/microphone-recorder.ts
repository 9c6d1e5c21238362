import {measureChunkLevels, measureLevel} from '../../base/media/levels';
import {getSharedAudioContext} from '../../base/media/shared-audio-context';
import type {Samples} from './sample-player';

/** Samples that arrive at a time. */
const BUFFER_LENGTH = 8192;
const ANALYSED = 2048;

export interface Recording extends Samples {
  /** What is left without the silence around it, in fractions. */
  trimStart: number;
  trimEnd: number;
}

/** Listens to the microphone from `startListening` to `dispose`, and keeps what it hears from `startRecording` on. */
export class MicrophoneRecorder {
  readonly #buffers: Float32Array[] = [];
  #isRecording = false;
  #isDisposed = false;
  #release = (): void => {};

  async startListening(
    onStarted: () => void,
    onLevel: (level: number) => void,
    onError: (error: unknown) => void
  ): Promise<void> {
    try {
      const context = getSharedAudioContext();
      if (!context) throw new Error('There is no audio context');
      // Not there on pages without a secure address.
      const stream = await navigator.mediaDevices.getUserMedia({audio: true});
      if (this.#isDisposed) {
        stopStream(stream);
        return;
      }
      await context.resume();
      onStarted();
      this.#attach(context, stream, onLevel);
    } catch (error) {
      if (!this.#isDisposed) onError(error);
    }
  }

  startRecording(): void {
    this.#isRecording = true;
  }

  /** Null as long as nothing has been captured; recording goes on then. */
  stop(): Recording | null {
    const count = this.#buffers.length;
    if (!count) return null;
    const samples = new Float32Array(count * BUFFER_LENGTH);
    for (const [i, buffer] of this.#buffers.entries()) samples.set(buffer, i * BUFFER_LENGTH);
    const {sampleRate} = getSharedAudioContext()!;
    return {samples, sampleRate, ...findSound(measureChunkLevels(samples, BUFFER_LENGTH))};
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#release();
  }

  #attach(context: AudioContext, stream: MediaStream, onLevel: (level: number) => void): void {
    const source = context.createMediaStreamSource(stream);
    const gain = context.createGain();
    const analyser = new AnalyserNode(context, {fftSize: ANALYSED});
    const processor = context.createScriptProcessor(BUFFER_LENGTH, 1, 1);
    source.connect(gain).connect(analyser).connect(processor).connect(context.destination);
    processor.onaudioprocess = ({inputBuffer}) => {
      if (this.#isRecording) this.#buffers.push(inputBuffer.getChannelData(0).slice());
    };
    const heard = new Float32Array(ANALYSED / 2);
    let frame = 0;
    const measure = (): void => {
      analyser.getFloatTimeDomainData(heard);
      onLevel(measureLevel(heard));
      frame = requestAnimationFrame(measure);
    };
    frame = requestAnimationFrame(measure);
    this.#release = () => {
      cancelAnimationFrame(frame);
      processor.onaudioprocess = null;
      for (const node of [processor, analyser, gain, source]) node.disconnect();
      stopStream(stream);
    };
  }
}

function stopStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/** Leaves out what is quiet at both ends, but for a little. Everything stays when hardly anything would. */
export function findSound(levels: readonly number[]): Pick<Recording, 'trimStart' | 'trimEnd'> {
  const count = levels.length;
  const threshold = levels.reduce((most, level) => Math.max(most, level), 0) / 8;
  const first = levels.findIndex(level => level > threshold) + 1;
  const last = levels.findLastIndex(level => level > threshold) + 1;
  const trimStart = Math.max(2, first - 2) / count;
  const trimEnd = Math.min(count - 2, last + 2) / count;
  return trimStart < trimEnd ? {trimStart, trimEnd} : {trimStart: 0, trimEnd: 1};
}
