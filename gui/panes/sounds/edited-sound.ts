import {Listeners} from '../../../common/listeners';
import type {SoundRecord} from '../../../project/records';
import {guiLog} from '../../../ui/desktop/gui-log';
import type {SoundFile} from '../../../vm/operations/media';
import {encodeWav} from '../../../vm/operations/wav';
import type {VM} from '../../../vm/virtual-machine';
import {EditHistory, type Selection, type Step} from './edit-history';
import {applyEffect, type SoundEffect} from './effects/sound-effects';
import {resampleBufferToRate} from './resample';
import {SamplePlayer, type Samples} from './sample-player';

export interface SoundState extends Samples {
  selection: Selection | null;
  /** The place that is being played. */
  playhead: number | null;
  canUndo: boolean;
  canRedo: boolean;
}

type Edit = Samples & Partial<Step>;

/** From so many samples on, sounds are kept at the lower rate. */
const LARGE = 5_000_000;
const LARGE_RATE = 22050;
const WHOLE: Selection = {start: 0, end: 1};

/**
 * A sound of the project while the sound editor shows it: what is selected and played, its edits and their history.
 * Edits follow one another and reach this sound, wherever it stands by then and whatever is shown.
 */
export class EditedSound {
  state: SoundState;
  /** As the project has it. */
  #buffer: AudioBuffer;
  /** All that it was. Components hear of edits a little later than the project. */
  readonly #known = new WeakSet<AudioBuffer>();
  #player: SamplePlayer;
  /** Until the first edit, and when all edits are taken back. */
  #file?: SoundFile;
  readonly #history = new EditHistory();
  readonly #listeners = new Listeners();
  #lastEdit: Promise<unknown> = Promise.resolve();
  #isShown = true;

  constructor(
    readonly vm: VM,
    readonly targetId: string,
    readonly soundId: string,
    buffer: AudioBuffer
  ) {
    const {sampleRate} = buffer;
    const samples = mixChannels(buffer);
    this.#buffer = buffer;
    this.#known.add(buffer);
    this.#player = new SamplePlayer(buffer.numberOfChannels === 1 ? buffer : {samples, sampleRate});
    const {asset, format, broken} = this.#sounds[this.#index] ?? {};
    if (asset) this.#file = {asset, format, broken};
    this.state = {samples, sampleRate, selection: null, playhead: null, canUndo: false, canRedo: false};
  }

  /** False when this is another sound, or when somebody else has changed it. */
  isStill(soundId: string, buffer: AudioBuffer): boolean {
    return soundId === this.soundId && this.#known.has(buffer);
  }

  get #sounds(): readonly SoundRecord[] {
    return this.vm.runtime.getTargetById(this.targetId)?.getSounds() ?? [];
  }

  get #index(): number {
    return this.#sounds.findIndex(({soundId}) => soundId === this.soundId);
  }

  readonly subscribe = this.#listeners.subscribe;

  /** What comes back is called when the editor shows something else. */
  show(): () => void {
    this.#isShown = true;
    return () => {
      this.#isShown = false;
      this.stop();
    };
  }

  readonly play = (): void => {
    if (!this.#isShown) return;
    const {start, end} = pieceOf(this.state);
    this.#player.play(
      start,
      end,
      playhead => this.#set({playhead}),
      () => this.#set({playhead: null})
    );
    this.#set({playhead: start});
  };

  readonly stop = (): void => {
    this.#player.stop();
    if (this.state.playhead !== null) this.#set({playhead: null});
  };

  readonly select = (selection: Selection | null): void => {
    this.stop();
    this.#set({selection});
  };

  /** The selected samples, or all of them. */
  copy(): Samples {
    const {samples, sampleRate} = this.state;
    const {start, end} = pieceOf(this.state);
    return {samples: samples.slice(Math.trunc(start * samples.length), Math.trunc(end * samples.length)), sampleRate};
  }

  /** Removes the selection. */
  async delete(): Promise<void> {
    const isDone = await this.#edit(({samples, sampleRate, selection}) => {
      if (!isPiece(selection)) return null;
      const [from, to] = bounds(samples, selection);
      return {samples: join(samples.subarray(0, from), samples.subarray(to)), sampleRate};
    });
    if (!isDone) this.#set({selection: null});
  }

  /** Removes everything else. */
  async crop(): Promise<void> {
    await this.#edit(({samples, sampleRate, selection}) =>
      isPiece(selection) ? {samples: join(samples.subarray(...bounds(samples, selection))), sampleRate} : null
    );
  }

  /** In place of the selection, or at the end. */
  async paste(copied: Samples): Promise<void> {
    const isDone = await this.#edit(async ({samples, sampleRate, selection}) => {
      const {samples: added} =
        copied.sampleRate === sampleRate ? copied : await resampleBufferToRate(copied, sampleRate);
      if (!selection) return {samples: join(samples, added), sampleRate};
      const [from, to] = [selection.start, selection.end].map(at => Math.trunc(at * samples.length));
      const pasted = join(samples.subarray(0, from), added, samples.subarray(to));
      const place = {start: from / pasted.length, end: (from + added.length) / pasted.length};
      return {samples: pasted, sampleRate, selection: place};
    });
    if (isDone) this.play();
  }

  async apply(effect: SoundEffect): Promise<void> {
    const isDone = await this.#edit(async now => {
      if (now.samples.length < 2) return null;
      const piece = pieceOf(now);
      const {start, end, ...changed} = await applyEffect(this.#player.buffer, effect, piece.start, piece.end);
      return {...changed, selection: piece === WHOLE ? null : {start, end}};
    });
    if (isDone) this.play();
  }

  readonly undo = (): Promise<void> => this.#move('undo');
  readonly redo = (): Promise<void> => this.#move('redo');

  async #move(way: 'undo' | 'redo'): Promise<void> {
    const isDone = await this.#edit(
      () => this.#history.read(way),
      before => this.#history.move(way, before)
    );
    if (isDone) this.play();
  }

  /** True when the project has taken the new samples. `move` goes through the history instead of adding to it. */
  #edit(
    make: (now: SoundState) => Edit | null | Promise<Edit | null>,
    move?: (before: Step) => void
  ): Promise<boolean> {
    const edit = this.#lastEdit
      .then(async () => {
        const made = await make(this.state);
        if (!made) return false;
        const {selection = null, file, ...edited} = made;
        const {samples, sampleRate, selection: selected} = this.state;
        const before = {samples, sampleRate, selection: selected, file: this.#file};
        // What comes back has the rate that it had.
        const isLarge = !move && edited.samples.length >= LARGE;
        const taken = isLarge ? await resampleBufferToRate(edited, LARGE_RATE) : edited;
        // The file may have more channels than are edited.
        const whole = file && (await this.vm.runtime.audioEngine!.decodeSoundBuffer(file.asset));
        if (!this.#submit(taken, whole, file)) return false;
        if (move) move(before);
        else this.#history.add(before);
        this.#set({selection, canUndo: this.#history.has('undo'), canRedo: this.#history.has('redo')});
        return true;
      })
      .catch(error => {
        guiLog.error(`Encountered error while trying to encode sound update: ${(error as Error).message}`);
        return false;
      });
    this.#lastEdit = edit;
    return edit;
  }

  /** Gives the samples to the project. Nothing changes when that fails, or when the sound is no longer there. */
  #submit(samples: Samples, whole?: AudioBuffer, file?: SoundFile): boolean {
    const index = this.#index;
    if (index < 0 || this.vm.getSoundBuffer(index, this.targetId) !== this.#buffer) return false;
    const player = new SamplePlayer(samples);
    const buffer = whole ?? player.buffer;
    this.vm.updateSoundBuffer(index, buffer, file ?? encodeWav(buffer), this.targetId);
    this.stop();
    this.#player = player;
    this.#buffer = buffer;
    this.#file = file;
    this.#known.add(buffer);
    this.#set({samples: player.buffer.getChannelData(0), sampleRate: samples.sampleRate});
    return true;
  }

  #set(change: Partial<SoundState>): void {
    this.state = {...this.state, ...change};
    this.#listeners.tell();
  }
}

/** A press that lasts selects a place without length, where something can be pasted. */
const isPiece = (selection: Selection | null): selection is Selection =>
  selection !== null && selection.end > selection.start;

/** What is played, copied and changed: the selection, or else everything. */
export const pieceOf = ({selection}: Pick<SoundState, 'selection'>): Selection =>
  isPiece(selection) ? selection : WHOLE;

const bounds = ({length}: Float32Array, {start, end}: Selection): [from: number, to: number] => [
  Math.floor(start * length),
  Math.floor(end * length)
];

/** The editor works on one channel. It has what is heard in each. */
function mixChannels(buffer: AudioBuffer): Float32Array<ArrayBuffer> {
  const [first, ...others] = Array.from({length: buffer.numberOfChannels}, (_, i) => buffer.getChannelData(i));
  if (!others.length) return first;
  const mixed = first.slice();
  for (const channel of others) for (let i = 0; i < mixed.length; i++) mixed[i] += channel[i];
  for (let i = 0; i < mixed.length; i++) mixed[i] /= buffer.numberOfChannels;
  return mixed;
}

/** Without any samples, one of silence. */
function join(...parts: Float32Array[]): Float32Array<ArrayBuffer> {
  const joined = new Float32Array(
    Math.max(
      1,
      parts.reduce((sum, {length}) => sum + length, 0)
    )
  );
  let at = 0;
  for (const part of parts) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
}
