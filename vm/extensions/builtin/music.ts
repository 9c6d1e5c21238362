/*
 * Adds the blocks that play drums and notes in time with a tempo. A timed block goes through
 * `#forBeats`, which starts its sound on the first run and then keeps yielding until the beats are
 * over. Sounds go through `#play`, which builds the path to the audio engine and keeps track of
 * what is sounding, so that stopping the project can silence it. The instrument belongs to each
 * target and is copied to its clones, while the tempo is kept on the stage and shared by all.
 */
import {Cast} from '../../../common/cast';
import {clamp} from '../../../common/numbers';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockArguments} from '../../blocks/block-package';
import type {BlockUtility} from '../../engine/block-utility';
import type {Runtime} from '../../engine/runtime';
import {ArgumentType} from '../constants';
import {blocksOf, choice, icons, message, number, plainMenu} from './description';
import {drums, renderDrum} from './music-drums';
import {instruments, playNote} from './music-instruments';

const STATE_KEY = 'Scratch.music';
/**
 * Beats per minute. The minimum above 0 also keeps the division in `#forBeats` finite.
 */
const TEMPO_RANGE = {min: 20, max: 500};
/**
 * At the slowest tempo, 100 beats hold a script for 300 seconds.
 */
const BEAT_RANGE = {min: 0, max: 100};
const NOTE_RANGE = {min: 0, max: 130};
/** Sounds at once. Above that, notes pass in silence. */
const MOST_VOICES = 30;
const musicIcons = icons('<path d="M14 9 32 5v20.5a5 4 0 1 1-3-3.6V11.5L17 14v15.500a5 4 0 1 1-3-3.600Z"/>');

/** MIDI drums 35 to 81 as places in our menu, from 0. */
const midiDrums = [
  1, 1, 2, 0, 7, 0, 13, 5, 13, 5, 13, 4, 13, 13, 3, 13, 3, 3, 3, 6, 3, 10, 3, 16, 3, 12, 12, 13, 13, 13, 12, 13, 10, 10,
  14, 14, 11, 11, 15, 15, 8, 9, 9, 17, 17, 11, 11
];
/** The first MIDI instrument of each run that one of our instruments (from 0) stands for. */
const midiInstruments: ReadonlyArray<readonly [first: number, instrument: number]> = [
  [0, 0],
  [4, 1],
  [6, 0],
  [8, 16],
  [11, 15],
  [12, 18],
  [14, 15],
  [16, 2],
  [24, 3],
  [26, 4],
  [32, 5],
  [40, 7],
  [45, 6],
  [46, 3],
  [48, 7],
  [52, 14],
  [56, 8],
  [64, 10],
  [70, 13],
  [71, 9],
  [72, 11],
  [75, 12],
  [80, 19],
  [88, 20],
  [104, 3],
  [108, 18],
  [110, 7],
  [112, 17]
];

export class MusicExtension {
  /**
   * What is sounding now. A voice leaves when its `ended` resolves, not when it is told to stop.
   */
  readonly #voices = new Set<{stop(): void}>();
  /**
   * Rendered drums by their place in `drums`, filled as each is first played and then reused.
   */
  readonly #drumBuffers = new Map<number, AudioBuffer>();

  /**
   * The listeners are arrow functions kept in fields, so `dispose` can hand the very same ones to
   * `off`.
   */
  constructor(private readonly runtime: Runtime) {
    runtime.on('PROJECT_STOP_ALL', this.#silence);
    runtime.on('targetWasCreated', this.#copyInstrument);
  }

  dispose(): void {
    this.#silence();
    this.runtime.off('PROJECT_STOP_ALL', this.#silence);
    this.runtime.off('targetWasCreated', this.#copyInstrument);
  }

  /**
   * The values in both menus count from 1, which `place` turns back into places from 0.
   */
  getInfo() {
    const {command, reporter} = blocksOf('music');
    const numbered = (id: string, entries: ReadonlyArray<{name: string}>) =>
      plainMenu(
        entries.map(({name}, i) => ({
          text: message(`music.${id}${name.replace(/[^A-Za-z]/g, '')}`, `(${i + 1}) ${name}`),
          value: String(i + 1)
        }))
      );
    const midi = {hideFromPalette: true};
    return {
      id: 'music',
      name: message('music.categoryName', 'Music'),
      ...musicIcons,
      blocks: [
        command('playDrumForBeats', 'play drum [DRUM] for [BEATS] beats', {
          DRUM: choice('DRUM', 1),
          BEATS: number(0.25)
        }),
        command(
          'midiPlayDrumForBeats',
          'play drum [DRUM] for [BEATS] beats',
          {DRUM: choice('DRUM', 1), BEATS: number(0.25)},
          midi
        ),
        command('restForBeats', 'rest for [BEATS] beats', {BEATS: number(0.25)}),
        command('playNoteForBeats', 'play note [NOTE] for [BEATS] beats', {
          NOTE: {type: ArgumentType.NOTE, defaultValue: 60},
          BEATS: number(0.25)
        }),
        command('setInstrument', 'set instrument to [INSTRUMENT]', {INSTRUMENT: choice('INSTRUMENT', 1)}),
        command('midiSetInstrument', 'set instrument to [INSTRUMENT]', {INSTRUMENT: number(1)}, midi),
        command('setTempo', 'set tempo to [TEMPO]', {TEMPO: number(60)}),
        command('changeTempo', 'change tempo by [TEMPO]', {TEMPO: number(20)}),
        reporter('getTempo', 'tempo')
      ],
      menus: {DRUM: numbered('drum', drums), INSTRUMENT: numbered('instrument', instruments)}
    };
  }

  playDrumForBeats(args: BlockArguments, util: BlockUtility): void {
    this.#forBeats(args, util, () => this.#playDrum(place(args.DRUM, drums.length), util.target));
  }

  midiPlayDrumForBeats(args: BlockArguments, util: BlockUtility): void {
    // MIDI drum 38 is at index 3, which holds 0, the snare drum. Outside 35 to 81 there is no
    // drum, but the block still waits out its beats.
    const drum = midiDrums[Math.round(Cast.toNumber(args.DRUM)) - 35];
    this.#forBeats(args, util, () => {
      if (drum !== undefined) this.#playDrum(drum, util.target);
    });
  }

  restForBeats(args: BlockArguments, util: BlockUtility): void {
    this.#forBeats(args, util, () => {});
  }

  playNoteForBeats(args: BlockArguments, util: BlockUtility): void {
    // The note is not rounded, so 60.5 sounds between two keys.
    const note = clamp(Cast.toNumber(args.NOTE), NOTE_RANGE.min, NOTE_RANGE.max);
    this.#forBeats(args, util, seconds => {
      // A note of no beats is left out, since `playNote` would hold it for its attack anyway.
      // Drums ignore the length and do sound.
      if (seconds === 0) return;
      const {instrument} = this.#stateOf(util.target);
      this.#play(util.target, output => playNote(output, instruments[instrument], note, seconds));
    });
  }

  setInstrument(args: BlockArguments, util: BlockUtility): void {
    this.#stateOf(util.target).instrument = place(args.INSTRUMENT, instruments.length);
  }

  midiSetInstrument(args: BlockArguments, util: BlockUtility): void {
    // MIDI instruments count from 1 in the block and from 0 in the table: 1 becomes 0 and 128
    // becomes 127, while 129 starts over at 0.
    const midi = (Math.round(Cast.toNumber(args.INSTRUMENT)) + 127) % 128;
    // The last run that begins at or before the number wins, so the table must ascend: 27 falls in
    // the run from 26, the electric guitar. A number still negative after the remainder finds no
    // run and gets the piano.
    this.#stateOf(util.target).instrument = midiInstruments.findLast(([first]) => first <= midi)?.[1] ?? 0;
  }

  setTempo(args: BlockArguments): void {
    this.#stage.tempo = clamp(Cast.toNumber(args.TEMPO), TEMPO_RANGE.min, TEMPO_RANGE.max);
  }

  changeTempo(args: BlockArguments): void {
    // Going through `setTempo` keeps the sum in range: 490 changed by 20 gives 500.
    this.setTempo({TEMPO: this.getTempo() + Cast.toNumber(args.TEMPO)});
  }

  getTempo(): number {
    return this.#stage.tempo;
  }

  get #stage(): DrawableTarget {
    return this.runtime.getTargetForStage()!;
  }

  /** Starts the sound in the block's first run and holds the script until the beats are over. */
  #forBeats(args: BlockArguments, util: BlockUtility, play: (seconds: number) => void): void {
    if (util.stackTimerNeedsInit()) {
      // A quarter beat at tempo 120 is 0.25 * 60 / 120 = 0.125 seconds. This is worked out once,
      // so a later change of tempo does not affect a block that is already waiting.
      const seconds = (clamp(Cast.toNumber(args.BEATS), BEAT_RANGE.min, BEAT_RANGE.max) * 60) / this.getTempo();
      play(seconds);
      util.startStackTimer(seconds * 1000);
      // Yields even for 0 beats; the timer is looked at from the next run on.
      util.yield();
    } else if (!util.stackTimerFinished()) {
      // Once the timer has finished, nothing yields and the script moves on.
      util.yield();
    }
  }

  #playDrum(index: number, target: DrawableTarget): void {
    this.#play(target, output => {
      const {context} = output;
      let buffer = this.#drumBuffers.get(index);
      if (!buffer) {
        const samples = renderDrum(drums[index], context.sampleRate);
        buffer = new AudioBuffer({length: samples.length, sampleRate: context.sampleRate});
        buffer.copyToChannel(samples, 0);
        this.#drumBuffers.set(index, buffer);
      }
      // A source node can be started only once, so each stroke needs a new one, while the buffer
      // is shared.
      const source = new AudioBufferSourceNode(context, {buffer});
      source.connect(output);
      source.start();
      return {
        stop: () => source.stop(),
        ended: new Promise<void>(resolve => {
          source.onended = () => resolve();
        })
      };
    });
  }

  /** With the target's volume and place between left and right. */
  #play(target: DrawableTarget, start: (output: AudioNode) => {stop(): void; ended: Promise<void>}): void {
    const engine = this.runtime.audioEngine;
    // Without audio there is no sound, but `#forBeats` keeps its time all the same.
    if (!engine) return;
    if (engine.audioContext.state !== 'running') {
      // Its time stands still: all that is played meanwhile would sound at once. The last sound is enough.
      this.#silence();
      // While the clock stands still, stopped voices do not report their end, so they are dropped
      // by hand; otherwise they would pile up to the limit.
      this.#voices.clear();
    }
    if (this.#voices.size >= MOST_VOICES) return;
    // Volume and pan are read when the sound starts, so later changes apply only to the next one.
    const volume = new GainNode(engine.audioContext, {gain: target.volume / 100});
    const panner = new StereoPannerNode(engine.audioContext, {pan: (target.soundEffects?.pan ?? 0) / 100});
    volume.connect(panner).connect(engine.inputNode);
    const voice = start(volume);
    this.#voices.add(voice);
    // Frees the place for another voice and takes the panner off the engine's input.
    void voice.ended.then(() => {
      this.#voices.delete(voice);
      panner.disconnect();
    });
  }

  #stateOf(target: DrawableTarget): {instrument: number} {
    let state = target.getCustomState(STATE_KEY);
    if (!state) target.setCustomState(STATE_KEY, (state = {instrument: 0}));
    return state;
  }

  readonly #silence = (): void => this.#voices.forEach(voice => voice.stop());

  readonly #copyInstrument = (created: DrawableTarget, source?: DrawableTarget): void => {
    // The clone gets an object of its own, so choosing an instrument there leaves the source's
    // alone. A source that has no state yet passes nothing on, and both start from the default.
    if (source?.getCustomState(STATE_KEY)) created.setCustomState(STATE_KEY, {...this.#stateOf(source)});
  };
}

/** A number from 1 up as a place in a list, around which it wraps. */
function place(value: unknown, length: number): number {
  const index = Math.round(Cast.toNumber(value)) - 1;
  if (!Number.isFinite(index)) return 0;
  // The remainder of a negative number is negative in JavaScript, hence the added length: with 18
  // drums, 19 gives the first and 0 the last.
  return ((index % length) + length) % length;
}
