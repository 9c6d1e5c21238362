import {decodeSound, WaitingSound} from './decode';
import {Microphone} from './microphone';
import {SoundBank} from './sound-bank';
import {FADE, SoundPlayer} from './sound-player';
import type {SoundSource} from './types';

const GESTURES = ['pointerdown', 'pointerup', 'keydown', 'touchend'] as const;

interface Output {
  context: AudioContext;
  input: GainNode;
  master: GainNode;
}

/**
 * Plays the sounds of a project and listens to the room. Without a context it makes one of its own when the first sound
 * needs it: the page stands still until the browser has started its audio process.
 */
export class AudioEngine {
  /** To show that the microphone is in use. */
  onMicrophoneChange?: (listening: boolean) => void;

  readonly #given?: AudioContext;
  readonly #microphone = new Microphone(
    () => this.audioContext,
    listening => this.onMicrophoneChange?.(listening)
  );
  #output?: Output;
  #masterVolume = 1;
  /** Whether sound has ever come out: browsers hold it back until somebody presses something in the page. */
  hasStarted = false;

  constructor(context?: AudioContext) {
    this.#given = context;
    for (const gesture of GESTURES) globalThis.addEventListener?.(gesture, this.#wake, {capture: true, passive: true});
  }

  get audioContext(): AudioContext {
    return this.#open().context;
  }

  /** All project sound passes here; recorders connect to it. The speakers' volume comes after it. */
  get inputNode(): GainNode {
    return this.#open().input;
  }

  #open(): Output {
    if (this.#output) return this.#output;
    const context = this.#given ?? new AudioContext();
    const [input, master] = [context.createGain(), context.createGain()];
    master.gain.value = this.#masterVolume;
    input.connect(master).connect(context.destination);
    this.hasStarted = context.state === 'running';
    context.addEventListener('statechange', this.#noteState);
    return (this.#output = {context, input, master});
  }

  /** 0 to 1. */
  get masterVolume(): number {
    return this.#masterVolume;
  }

  set masterVolume(volume: number) {
    if (!Number.isFinite(volume)) return;
    this.#masterVolume = Math.max(0, Math.min(1, volume));
    const {master, context} = this.#output ?? {};
    master?.gain.setTargetAtTime(this.#masterVolume, context!.currentTime, FADE / 3);
  }

  createBank(): SoundBank {
    return new SoundBank(() => this.inputNode, this.#wake);
  }

  /** Rejects with a message for the user when the file cannot be read. */
  decodeSoundBuffer(sound: SoundSource): Promise<AudioBuffer> {
    return decodeSound(sound.data, () => this.audioContext.sampleRate);
  }

  /** As `decodeSoundBuffer`, for players: short plain sounds are decoded when they first play. */
  async openSound(sound: SoundSource): Promise<AudioBuffer | WaitingSound> {
    return WaitingSound.of(sound.data) ?? this.decodeSoundBuffer(sound);
  }

  createSoundPlayer(sound: AudioBuffer | WaitingSound): SoundPlayer {
    return new SoundPlayer(sound, this);
  }

  async decodeSoundPlayer(sound: SoundSource): Promise<SoundPlayer> {
    return this.createSoundPlayer(await this.openSound(sound));
  }

  /** 0 to 100; -1 without a microphone, which the first call asks for. */
  getLoudness(): number {
    return this.#microphone.read();
  }

  /** For when a project that has listened is closed. */
  releaseMicrophone(): void {
    this.#microphone.release();
  }

  dispose(): void {
    this.#microphone.release();
    for (const gesture of GESTURES) globalThis.removeEventListener?.(gesture, this.#wake, {capture: true});
    if (!this.#output) return;
    const {context, input, master} = this.#output;
    context.removeEventListener('statechange', this.#noteState);
    input.disconnect();
    master.disconnect();
    if (!this.#given) void context.close();
  }

  readonly #noteState = (): void => {
    this.hasStarted ||= this.audioContext.state === 'running';
  };

  /** Browsers start sound only with a gesture. Later suspensions are meant, except where the system interrupted it. */
  readonly #wake = (): void => {
    if (!this.#output) return;
    const {context} = this.#output;
    const state = context.state as AudioContextState | 'interrupted';
    if (state === 'interrupted' || (state === 'suspended' && !this.hasStarted)) context.resume().catch(() => {});
  };
}
