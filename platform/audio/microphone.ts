import {createLogger} from '../../common/logger';

export const audioLog = createLogger('scratch-audioengine');

const SAMPLES = 2048;
/** Loudness falls to no less than this share of the reading before. */
const SLOWEST_FALL = 0.6;
/** Speech close to the microphone should come near the upper end. */
const GAIN = 1.63;

/**
 * Tells how loud it is in the room. Asks for the microphone when it is read first, and again only after that was pulled
 * out or another device has come.
 */
export class Microphone {
  #stream: MediaStream | null = null;
  #source: MediaStreamAudioSourceNode | null = null;
  #analyser: AnalyserNode | null = null;
  #isAsked = false;
  #level = 0;
  readonly #samples = new Float32Array(SAMPLES);

  constructor(
    readonly context: () => AudioContext,
    readonly onChange: (isListening: boolean) => void
  ) {}

  /** 0 to 100; -1 without a microphone. */
  read(): number {
    if (!this.#isAsked) void this.#ask();
    if (!this.#analyser) return -1;
    this.#analyser.getFloatTimeDomainData(this.#samples);
    let sum = 0;
    for (const sample of this.#samples) sum += sample * sample;
    this.#level = Math.max(Math.sqrt(sum / SAMPLES), this.#level * SLOWEST_FALL);
    return Math.min(100, Math.round(Math.sqrt(this.#level * GAIN) * 100));
  }

  /** Lets go of the microphone; the next reading asks for it again. */
  release(): void {
    const wasListening = this.#stream !== null;
    this.#stream?.getTracks().forEach(track => track.stop());
    this.#source?.disconnect();
    this.#stream = this.#source = this.#analyser = null;
    this.#isAsked = false;
    this.#level = 0;
    if (wasListening) this.onChange(false);
  }

  async #ask(): Promise<void> {
    this.#isAsked = true;
    try {
      // Not there on pages without a secure address, and in some views inside other programs.
      const stream = await navigator.mediaDevices.getUserMedia({audio: true});
      if (!this.#isAsked || this.#stream) return stream.getTracks().forEach(track => track.stop());
      this.#stream = stream;
      // Our own end of it tells nothing.
      for (const track of stream.getTracks()) track.addEventListener('ended', () => this.release(), {once: true});
      const context = this.context();
      this.#source = context.createMediaStreamSource(stream);
      this.#analyser = context.createAnalyser();
      this.#analyser.fftSize = SAMPLES;
      this.#source.connect(this.#analyser);
      this.onChange(true);
    } catch (error) {
      audioLog.warn('There is no microphone to listen to:', error);
      // Who has refused is not asked again.
      if ((error as Error).name === 'NotAllowedError') return;
      navigator.mediaDevices?.addEventListener('devicechange', () => (this.#isAsked = false), {once: true});
    }
  }
}
