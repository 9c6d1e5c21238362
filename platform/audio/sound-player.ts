import {EventEmitter} from '../../common/event-emitter';
import {randomId} from '../../common/random-id';
import {WaitingSound} from './decode';

/** Seconds over which volumes change and sounds are cut off: at once would click. */
export const FADE = 0.01;

interface Playback {
  source: AudioBufferSourceNode;
  gate: GainNode;
  /** Where in the sound the source was at a time of the context. */
  offset: number;
  since: number;
  finished: Promise<void>;
  settle(): void;
  timer?: ReturnType<typeof setTimeout>;
}

/** What a player needs once it plays, not before. */
interface PlayerEngine {
  readonly audioContext: BaseAudioContext;
  readonly inputNode: AudioNode;
  /** Whether the context has run: it does not before somebody has pressed something in the page. */
  readonly hasStarted: boolean;
}

/** Plays one sound, one playback at a time. Emits "stop" when a playback ended or was stopped. */
export class SoundPlayer {
  readonly id = randomId();
  readonly #events = new EventEmitter();
  #output: AudioNode | null = null;
  #playback: Playback | null = null;
  #rate = 1;

  constructor(
    private readonly sound: AudioBuffer | WaitingSound,
    private readonly engine: PlayerEngine
  ) {}

  get buffer(): AudioBuffer {
    return this.sound instanceof WaitingSound ? this.sound.buffer : this.sound;
  }

  get context(): BaseAudioContext {
    return this.engine.audioContext;
  }

  get isPlaying(): boolean {
    return this.#playback !== null;
  }

  connect(to: {readonly inputNode: AudioNode} | AudioNode): void {
    this.#output = 'inputNode' in to ? to.inputNode : to;
  }

  /** From the beginning, also when it plays already. */
  play(): void {
    this.#end(true);
    let settle = (): void => {};
    const finished = new Promise<void>(resolve => {
      settle = resolve;
    });
    this.#playback = {...this.#start(0), finished, settle};
    if (!this.engine.hasStarted) this.#endByClock(this.#playback);
  }

  stop(): void {
    if (!this.#playback) return;
    this.#end(true);
    this.#events.emit('stop');
  }

  stopImmediately(): void {
    if (!this.#playback) return;
    this.#end(false);
    this.#events.emit('stop');
  }

  /** Settles when the present playback is over in whatever way. */
  finished(): Promise<void> {
    return this.#playback?.finished ?? Promise.resolve();
  }

  /** Goes on so much further in the sound; for single steps while the context is suspended. */
  skip(seconds: number): void {
    const playback = this.#playback;
    if (!playback) return;
    const offset = this.#position(playback) + seconds * this.#rate;
    silence(playback, this.context, false);
    if (offset < this.buffer.duration) Object.assign(playback, this.#start(offset));
    else this.#finish(playback.source);
  }

  /** 1 is the sound's own speed and pitch. */
  setRate(rate: number): void {
    const playback = this.#playback;
    if (playback) {
      playback.offset = this.#position(playback);
      playback.since = this.context.currentTime;
      playback.source.playbackRate.value = rate;
    }
    this.#rate = rate;
  }

  addListener(event: 'stop', listener: () => void): void {
    this.#events.on(event, listener);
  }

  removeListener(event: 'stop', listener: () => void): void {
    this.#events.off(event, listener);
  }

  dispose(): void {
    this.stopImmediately();
    this.#events.removeAllListeners();
    this.#output = null;
  }

  #start(offset: number): Pick<Playback, 'source' | 'gate' | 'offset' | 'since'> {
    const {context} = this,
      source = context.createBufferSource(),
      gate = context.createGain();
    source.buffer = this.buffer;
    source.playbackRate.value = this.#rate;
    source.connect(gate);
    gate.connect(this.#output ?? this.engine.inputNode);
    source.onended = () => this.#finish(source);
    source.start(0, offset);
    return {source, gate, offset, since: context.currentTime};
  }

  #finish(source: AudioBufferSourceNode): void {
    if (this.#playback?.source !== source) return;
    this.#end(false);
    this.#events.emit('stop');
  }

  #end(isFading: boolean): void {
    const playback = this.#playback;
    if (!playback) return;
    this.#playback = null;
    clearTimeout(playback.timer);
    silence(playback, this.context, isFading);
    playback.settle();
  }

  /** A context that has never run ends nothing, and scripts would wait for ever. */
  #endByClock(playback: Playback): void {
    playback.timer = setTimeout(
      () => {
        if (!this.engine.hasStarted) this.#finish(playback.source);
      },
      (this.buffer.duration / this.#rate) * 1000
    );
  }

  #position({offset, since}: Playback): number {
    return offset + (this.context.currentTime - since) * this.#rate;
  }
}

function silence({source, gate}: Playback, {currentTime}: BaseAudioContext, isFading: boolean): void {
  source.onended = () => gate.disconnect();
  if (isFading) {
    gate.gain.setValueAtTime(1, currentTime);
    gate.gain.linearRampToValueAtTime(0, currentTime + FADE);
  } else gate.disconnect();
  source.stop(isFading ? currentTime + FADE : 0);
}
