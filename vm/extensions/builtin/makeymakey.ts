/*
 * Provides two hat blocks for a Makey Makey board, whose keys are read as ordinary keyboard input.
 * `KEY_PRESSED` events fill a history of key names that `whenCodePressed` compares with its
 * sequence, while `AFTER_EXECUTE` events flip the flag that `whenMakeyKeyPressed` combines with
 * the live key state. Both listeners stay until `dispose` takes them off.
 */
import {Cast} from '../../../common/cast';
import {formatIfDescriptor} from '../../../common/format-descriptor';
import type {BlockArguments} from '../../blocks/block-package';
import type {BlockUtility} from '../../engine/block-utility';
import type {Runtime} from '../../engine/runtime';
import {blocksOf, choice, icons, message, plainMenu} from './description';

/** The board's names for keys, by the names of the keyboard. */
const arrows: Record<string, string> = {
  SPACE: 'space',
  UP: 'up arrow',
  DOWN: 'down arrow',
  RIGHT: 'right arrow',
  LEFT: 'left arrow'
};
const letters = ['w', 'a', 's', 'd', 'f', 'g'];
const sequences = [
  'LEFT UP RIGHT',
  'RIGHT UP LEFT',
  'LEFT RIGHT',
  'RIGHT LEFT',
  'UP DOWN',
  'DOWN UP',
  'UP RIGHT LEFT',
  'UP LEFT RIGHT',
  'UP UP DOWN DOWN LEFT RIGHT LEFT RIGHT'
];
/** How long a finished sequence counts, in milliseconds. */
const FINISHED_FOR = 100;
/**
 * Bounds the history, so a wanted sequence of more than 100 keys cannot match.
 */
const LONGEST_SEQUENCE = 100;
const boardIcons = icons(
  '<path fill-rule="evenodd" d="M4 8h32v24H4Zm7 8v4H8v3h3v3h3v-3h3v-3h-3v-4Zm14 1a3.500 3.500 0 1 0 .1 0Zm7 0a2 2 0 1 0 .1 0Z"/>'
);

export class MakeyMakeyExtension {
  /** The last pressed keys by their names on the board. */
  #pressed: string[] = [];
  /**
   * Puts the last press infinitely far back, so that no sequence counts as finished before the
   * first key.
   */
  #lastPress = -Infinity;
  #isEvenStep = false;

  constructor(private readonly runtime: Runtime) {
    runtime.on('KEY_PRESSED', this.#note);
    runtime.on('AFTER_EXECUTE', this.#countStep);
  }

  dispose(): void {
    this.runtime.off('KEY_PRESSED', this.#note);
    this.runtime.off('AFTER_EXECUTE', this.#countStep);
  }

  getInfo() {
    const {hat} = blocksOf('makeymakey');
    const shortWord = (key: string): string => formatIfDescriptor(message(`makeymakey.short.${key}`, key));
    return {
      id: 'makeymakey',
      name: 'Makey Makey',
      ...boardIcons,
      blocks: [
        hat('whenMakeyKeyPressed', 'when [KEY] key pressed', {KEY: choice('KEY', 'SPACE')}),
        hat('whenCodePressed', 'when [SEQUENCE] pressed in order', {SEQUENCE: choice('SEQUENCE', 'LEFT UP RIGHT')})
      ],
      menus: {
        KEY: plainMenu([
          ...Object.entries(arrows).map(([value, name]) => ({
            text: message(`makeymakey.${value.toLowerCase()}`, name),
            value
          })),
          ...letters
        ]),
        SEQUENCE: plainMenu(
          sequences.map(value => ({text: value.toLowerCase().split(' ').map(shortWord).join(' '), value}))
        )
      }
    };
  }

  /** True in every second step while the key is down, so that the script starts again and again. */
  whenMakeyKeyPressed(args: BlockArguments, util: BlockUtility): boolean {
    const key = Cast.toString(args.KEY);
    // Names such as 'up' become the keyboard's 'up arrow'; other keys, like 'w', pass unchanged.
    return this.#isEvenStep && util.ioQuery('keyboard', 'getKeyIsDown', [arrows[key.toUpperCase()] ?? key]);
  }

  whenCodePressed(args: BlockArguments): boolean {
    const wanted = Cast.toString(args.SEQUENCE).toUpperCase().split(' ').filter(Boolean);
    // The length test is needed because `every` is true for an empty list. Three wanted keys are
    // compared with places -3, -2 and -1 of the history; if that is shorter, `at` gives undefined,
    // which matches no key.
    return (
      wanted.length > 0 &&
      performance.now() - this.#lastPress < FINISHED_FOR &&
      wanted.every((key, i) => key === this.#pressed.at(i - wanted.length))
    );
  }

  readonly #note = (key: string): void => {
    // Brings both sides to one spelling: 'left arrow' becomes LEFT and 'w' becomes W, just as
    // `whenCodePressed` puts its sequence in capitals.
    const name = Object.keys(arrows).find(each => arrows[each] === key) ?? key.toUpperCase();
    this.#pressed = [...this.#pressed, name].slice(-LONGEST_SEQUENCE);
    this.#lastPress = performance.now();
  };

  readonly #countStep = (): void => {
    this.#isEvenStep = !this.#isEvenStep;
  };
}
