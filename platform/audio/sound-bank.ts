import {clamp} from '../../common/numbers';
import {FADE, type SoundPlayer} from './sound-player';
import type {SoundTarget} from './types';

/** Pitch that doubles the speed: twelve half tones of ten. */
const OCTAVE = 120;

/** What a sound passes on its way to the speakers. */
interface Chain {
  volume: GainNode;
  pan: StereoPannerNode;
}

/**
 * The sounds of a sprite, which its clones share: each plays once at a time, for the target that started it last, whose
 * volume and effects hold.
 */
export class SoundBank {
  readonly players = new Map<string, SoundPlayer>();
  readonly #targets = new Map<string, string>();
  readonly #chains = new Map<string, Chain>();

  constructor(
    readonly output: () => AudioNode,
    readonly wake: () => void
  ) {}

  /** Under the id of a sound that was removed, it takes that one's place. */
  addSoundPlayer(player: SoundPlayer, soundId = player.id): void {
    this.players.set(soundId, player);
  }

  removeSound(soundId: string): void {
    this.players.get(soundId)?.dispose();
    const chain = this.#chains.get(soundId);
    chain?.volume.disconnect();
    chain?.pan.disconnect();
    for (const known of [this.players, this.#targets, this.#chains]) known.delete(soundId);
  }

  /** Settles when this playback is over, also by being stopped or started again. */
  playSound(target: SoundTarget, soundId: string): Promise<void> {
    const player = this.players.get(soundId);
    if (!player) return Promise.resolve();
    this.wake();
    // Before its effects change: the playback that is cut off keeps its own.
    this.#targets.set(soundId, target.id);
    player.connect(this.#chain(soundId).volume);
    this.#apply(target, soundId, player, !player.isPlaying);
    player.play();
    return player.finished();
  }

  stop(target: SoundTarget, soundId: string): void {
    if (this.#targets.get(soundId) === target.id) this.players.get(soundId)?.stop();
  }

  /** Without a target, every sound of the bank. */
  stopAllSounds(target?: SoundTarget): void {
    for (const [soundId, player] of this.players) {
      if (!target || this.#targets.get(soundId) === target.id) player.stop();
    }
  }

  /** Applies the target's volume and effects to what it plays. */
  setEffects(target: SoundTarget): void {
    for (const [soundId, player] of this.players) {
      if (player.isPlaying && this.#targets.get(soundId) === target.id) this.#apply(target, soundId, player, false);
    }
  }

  dispose(): void {
    for (const soundId of this.players.keys()) this.removeSound(soundId);
  }

  #apply({volume, soundEffects}: SoundTarget, soundId: string, player: SoundPlayer, isAtOnce: boolean): void {
    const chain = this.#chain(soundId),
      now = this.output().context.currentTime;
    const side = clamp(finite(soundEffects?.pan, 0) / 100, -1, 1);
    // The panner adds what leaves one speaker to the other, which must not get louder by it.
    const gathered = 1 + Math.sin((Math.abs(side) * Math.PI) / 2);
    change(chain.volume.gain, clamp(finite(volume, 100) / 100, 0, 1) / gathered, now, isAtOnce);
    change(chain.pan.pan, side, now, isAtOnce);
    player.setRate(2 ** (finite(soundEffects?.pitch, 0) / OCTAVE));
  }

  /** Always with a panner: putting one in later would change the loudness. */
  #chain(soundId: string): Chain {
    let chain = this.#chains.get(soundId);
    if (!chain) {
      const output = this.output();
      const {context} = output;
      this.#chains.set(soundId, (chain = {volume: context.createGain(), pan: context.createStereoPanner()}));
      // Sounds of one channel are as loud as those of two.
      chain.pan.channelCountMode = 'explicit';
      chain.volume.connect(chain.pan).connect(output);
    }
    return chain;
  }
}

function change(parameter: AudioParam, value: number, now: number, isAtOnce: boolean): void {
  parameter.cancelScheduledValues(now);
  if (isAtOnce) parameter.setValueAtTime(value, now);
  else parameter.setTargetAtTime(value, now, FADE / 3);
}

function finite(value: number | undefined, otherwise: number): number {
  return Number.isFinite(value) ? value! : otherwise;
}
