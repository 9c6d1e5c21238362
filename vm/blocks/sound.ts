/*
 * Implements the sound blocks: it looks up a sound of the target's sprite, plays it through the
 * sprite's sound bank, and keeps pitch, pan and volume for each target. Effects live in the
 * target's custom state, and target.soundEffects points at that same object. Changes are written
 * there first and then handed to the bank by #apply. A separate map records which sounds were
 * started by blocks that wait, so that stopping a target's scripts ends those and leaves the
 * others playing. Runtime events reset, copy or drop this state.
 */
import {Cast} from '../../common/cast';
import {clamp} from '../../common/numbers';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import type {BlockArguments, BlockFunction, BlockPackage, MonitoredBlock} from './block-package';

type SoundEffects = {pitch: number; pan: number};
interface SoundState {
  effects: SoundEffects;
}

const STATE_KEY = 'Scratch.sound';
/**
 * The largest distance from zero in either direction. The miscLimits option selects the column, so
 * a pitch may reach 360 with it and 1000 without, while pan stops at 100 either way.
 */
const widest: Record<keyof SoundEffects, {limited: number; free: number}> = {
  pitch: {limited: 360, free: 1000},
  pan: {limited: 100, free: 100}
};

export class SoundBlocks implements BlockPackage {
  /** Target id to the sounds that its scripts wait for. */
  readonly waitingSounds = new Map<string, Set<string>>();

  constructor(private readonly runtime: Runtime) {
    runtime.on('PROJECT_STOP_ALL', () => {
      this.stopAllSounds();
      this.#clearAllEffects();
    });
    runtime.on('PROJECT_START', () => this.#clearAllEffects());
    runtime.on('STOP_FOR_TARGET', (target: DrawableTarget) => this.#stopWaitingSounds(target));
    runtime.on('targetWasRemoved', (target: DrawableTarget) => {
      // Stopping comes before the delete because it reads the target's entry in the map.
      this.#stopWaitingSounds(target);
      this.waitingSounds.delete(target.id);
    });
    runtime.on('targetWasCreated', (created: DrawableTarget, source?: DrawableTarget) => {
      const state: SoundState | undefined = source?.getCustomState(STATE_KEY);
      if (!state) return;
      // Effects are changed in place, so sharing the object would let a change on one target alter
      // the other as well.
      created.setCustomState(STATE_KEY, structuredClone(state));
      this.#apply(created);
    });
  }

  /**
   * The methods are handed over unbound and use this, so whoever calls them has to supply this
   * instance.
   */
  getPrimitives(): Record<string, BlockFunction> {
    return {
      sound_play: this.playSound,
      sound_playuntildone: this.playSoundAndWait,
      sound_stopallsounds: this.stopAllSounds,
      sound_seteffectto: this.setEffect,
      sound_changeeffectby: this.changeEffect,
      sound_cleareffects: this.clearEffects,
      sound_setvolumeto: this.setVolume,
      sound_changevolumeby: this.changeVolume,
      sound_volume: this.getVolume,
      sound_sounds_menu: args => args.SOUND_MENU,
      sound_beats_menu: args => args.BEATS,
      sound_effects_menu: args => args.EFFECT
    };
  }

  getMonitored(): Record<string, MonitoredBlock> {
    return {sound_volume: {isSpriteSpecific: true, getId: targetId => `${targetId}_volume`}};
  }

  playSound(args: BlockArguments, util: BlockUtility): void {
    // The promise is dropped here, so the script goes on while the sound plays.
    this._playSound(args.SOUND_MENU, util.target, false);
  }

  playSoundAndWait(args: BlockArguments, util: BlockUtility): Promise<void> | undefined {
    return this._playSound(args.SOUND_MENU, util.target, true);
  }

  _playSound(name: unknown, target: DrawableTarget, wait: boolean): Promise<void> | undefined {
    const {soundBank, sounds} = target.sprite;
    // An index of -1 finds no element, so a name that matches nothing ends quietly below, before
    // anything is registered.
    const soundId = sounds[this._getSoundIndex(name, target)]?.soundId;
    if (!soundBank || soundId === undefined) return undefined;
    let waiting = this.waitingSounds.get(target.id);
    if (!waiting) this.waitingSounds.set(target.id, (waiting = new Set()));
    // A plain play takes the sound out of the set again: if it was waited for and is then started
    // without waiting, stopping the target's scripts no longer cuts it off.
    if (wait) waiting.add(soundId);
    else waiting.delete(soundId);
    return soundBank.playSound(target, soundId);
  }

  /** By name, else by number, which wraps around the list; -1 for neither. */
  _getSoundIndex(name: unknown, target: DrawableTarget): number {
    const {sounds, formerSounds} = target.sprite;
    // Without this, the wrap-around below would divide by zero.
    if (!sounds.length) return -1;
    let named = sounds.findIndex(sound => sound.name === name);
    // An unknown name gives undefined here, which indexOf does not find, so the search falls
    // through to the number.
    if (named === -1) named = sounds.indexOf(formerSounds.get(name as string)!);
    if (named !== -1) return named;
    const position = parseInt(Cast.toString(name), 10) - 1;
    // Rounding down keeps the result in range for zero and negative numbers too. With three
    // sounds, 4 becomes position 3 and wraps to 0, the first; 0 becomes -1 and wraps to 2, the
    // last.
    return Number.isNaN(position) ? -1 : position - Math.floor(position / sounds.length) * sounds.length;
  }

  stopAllSounds(): void {
    for (const target of this.runtime.targets ?? []) {
      // All of the bank: what a deleted clone had begun still plays.
      if (target.isOriginal) target.sprite.soundBank?.stopAllSounds();
      this.waitingSounds.get(target.id)?.clear();
    }
  }

  #stopWaitingSounds(target: DrawableTarget): void {
    const waiting = this.waitingSounds.get(target.id);
    for (const soundId of waiting ?? []) target.sprite.soundBank?.stop(target, soundId);
    waiting?.clear();
  }

  setEffect(args: BlockArguments, util: BlockUtility): Promise<void> | undefined {
    return this._updateEffect(args, util.target, false);
  }

  changeEffect(args: BlockArguments, util: BlockUtility): Promise<void> | undefined {
    return this._updateEffect(args, util.target, true);
  }

  _updateEffect(args: BlockArguments, target: DrawableTarget, change: boolean): Promise<void> | undefined {
    const effect = Cast.toString(args.EFFECT).toLowerCase() as keyof SoundEffects;
    const {effects} = this.#stateOf(target);
    // Only the target's own effect names pass. A plain lookup would also find inherited ones such
    // as "constructor".
    if (!Object.hasOwn(effects, effect)) return undefined;
    const limit = widest[effect][this.runtime.runtimeOptions.miscLimits ? 'limited' : 'free'];
    // Setting adds 0, changing adds the present value. With limits on, a pitch of 350 changed by
    // 20 gives 370 and is held at 360.
    effects[effect] = clamp(Cast.toNumber(args.VALUE) + (change ? effects[effect] : 0), -limit, limit);
    this.#apply(target);
    return this.#nextTurn();
  }

  clearEffects(args: BlockArguments, util: BlockUtility): void {
    this.#clearEffects(util.target);
  }

  #clearEffects(target: DrawableTarget): void {
    // Overwrites the values inside the existing object, which target.soundEffects may already
    // refer to. Volume is left as it is.
    Object.assign(this.#stateOf(target).effects, {pitch: 0, pan: 0});
    this.#apply(target);
  }

  #clearAllEffects(): void {
    for (const target of this.runtime.targets ?? []) this.#clearEffects(target);
  }

  setVolume(args: BlockArguments, util: BlockUtility): Promise<void> | undefined {
    return this._updateVolume(Cast.toNumber(args.VOLUME), util.target);
  }

  changeVolume(args: BlockArguments, {target}: BlockUtility): Promise<void> | undefined {
    return this._updateVolume(target.volume + Cast.toNumber(args.VOLUME), target);
  }

  _updateVolume(volume: number, target: DrawableTarget): Promise<void> | undefined {
    // Both volume blocks end here, so a change from 90 by 20 stores 100, not 110.
    target.volume = clamp(volume, 0, 100);
    this.#apply(target);
    return this.#nextTurn();
  }

  getVolume(args: BlockArguments, util: BlockUtility): number {
    return util.target.volume;
  }

  /**
   * Creates the state on first use, with a fresh effects object for each target, and links
   * target.soundEffects to it.
   */
  #stateOf(target: DrawableTarget): SoundState {
    const present: SoundState | undefined = target.getCustomState(STATE_KEY);
    if (present) return present;
    const state: SoundState = {effects: {pitch: 0, pan: 0}};
    target.setCustomState(STATE_KEY, state);
    target.soundEffects = state.effects;
    return state;
  }

  #apply(target: DrawableTarget): void {
    // Needed although #stateOf links new state: for a state that was already present, such as one
    // copied to a created target, it returns early without linking.
    target.soundEffects = this.#stateOf(target).effects;
    target.sprite.soundBank?.setEffects(target);
  }

  /** A change is heard from the next turn on, as projects with fades in loops rely on. */
  #nextTurn(): Promise<void> | undefined {
    // With limits on, the block returns a promise that is already resolved; otherwise it returns
    // nothing and asks for a redraw instead.
    if (this.runtime.runtimeOptions.miscLimits) return Promise.resolve();
    this.runtime.requestRedraw();
    return undefined;
  }
}
