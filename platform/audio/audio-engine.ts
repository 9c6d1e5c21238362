import {decodeSound} from './decode';
import {Microphone} from './microphone';
import {SoundBank} from './sound-bank';
import {FADE, SoundPlayer} from './sound-player';
import type {SoundSource} from './types';

const GESTURES = ['pointerdown', 'pointerup', 'keydown', 'touchend'] as const;

/** Plays the sounds of a project and listens to the room. Without a context it makes one of its own. */
export class AudioEngine {
  readonly audioContext: AudioContext;
  /** All project sound passes here; recorders connect to it. The speakers' volume comes after it. */
  readonly inputNode: GainNode;
  /** To show that the microphone is in use. */
  onMicrophoneChange?: (listening: boolean) => void;

  readonly #ownsContext: boolean;
  readonly #master: GainNode;
  readonly #microphone: Microphone;
  #masterVolume = 1;
  #hasStarted: boolean;

  constructor(context?: AudioContext) {
    this.#ownsContext = !context;
    this.audioContext = context ?? new AudioContext();
    this.inputNode = this.audioContext.createGain();
    this.#master = this.audioContext.createGain();
    this.inputNode.connect(this.#master).connect(this.audioContext.destination);
    this.#microphone = new Microphone(this.audioContext, listening => this.onMicrophoneChange?.(listening));
    this.#hasStarted = this.audioContext.state === 'running';
    this.audioContext.addEventListener('statechange', this.#noteState);
    for (const gesture of GESTURES) globalThis.addEventListener?.(gesture, this.#wake, {capture: true, passive: true});
  }

  /** 0 to 1. */
  get masterVolume(): number {
    return this.#masterVolume;
  }

  set masterVolume(volume: number) {
    if (!Number.isFinite(volume)) return;
    this.#masterVolume = Math.max(0, Math.min(1, volume));
    this.#master.gain.setTargetAtTime(this.#masterVolume, this.audioContext.currentTime, FADE / 3);
  }

  createBank(): SoundBank {
    return new SoundBank(this.inputNode, this.#wake);
  }

  /** Rejects with a message for the user when the file cannot be read. */
  decodeSoundBuffer(sound: SoundSource): Promise<AudioBuffer> {
    return decodeSound(sound.data, this.audioContext.sampleRate);
  }

  createSoundPlayer(buffer: AudioBuffer): SoundPlayer {
    const player = new SoundPlayer(buffer, this.audioContext, () => this.#hasStarted);
    player.connect(this.inputNode);
    return player;
  }

  async decodeSoundPlayer(sound: SoundSource): Promise<SoundPlayer> {
    return this.createSoundPlayer(await this.decodeSoundBuffer(sound));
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
    this.audioContext.removeEventListener('statechange', this.#noteState);
    for (const gesture of GESTURES) globalThis.removeEventListener?.(gesture, this.#wake, {capture: true});
    this.inputNode.disconnect();
    this.#master.disconnect();
    if (this.#ownsContext) void this.audioContext.close();
  }

  readonly #noteState = (): void => {
    this.#hasStarted ||= this.audioContext.state === 'running';
  };

  /** Browsers start sound only with a gesture. Later suspensions are meant, except where the system interrupted it. */
  readonly #wake = (): void => {
    const state = this.audioContext.state as AudioContextState | 'interrupted';
    if (state === 'interrupted' || (state === 'suspended' && !this.#hasStarted)) this.audioContext.resume().catch(() => {});
  };
}
