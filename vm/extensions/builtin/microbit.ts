/*
 * Connects a micro:bit over Bluetooth Low Energy, keeps its last reported state and draws on its
 * display. The board sends messages that `#read` unpacks into `#state`, and the button, gesture,
 * tilt and pin blocks look only there. In the other direction the display blocks build their data
 * and pass it through `#send`, which puts the command byte in front. A lost connection resets the
 * state to `nothing`, so no button, pin or gesture stays on.
 */
import {Cast} from '../../../common/cast';
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {ArgumentType} from '../constants';
import {BleDevice, wait} from './ble-device';
import {blocksOf, choice, icons, isTilted, menu, message, plainMenu, tiltAngles, words} from './description';

const SERVICE = 0xf005;
const STATE = '5261da01-fa7e-42ab-850b-7c80220097cc';
const COMMANDS = '5261da02-fa7e-42ab-850b-7c80220097cc';
const DISPLAY_TEXT = 0x81;
const DISPLAY_LED = 0x82;
/** The board tells its state many times a second. */
const SILENCE = 4500;
/**
 * Together with the command byte this makes at most 20 bytes a message.
 */
const MOST_LETTERS = 19;
/** The board moves its text by one column in this time; a letter is six columns wide. */
const SECONDS_PER_COLUMN = 0.12;

const nothing = {tiltX: 0, tiltY: 0, buttons: {A: false, B: false}, pins: [false, false, false], gestures: 0};
/**
 * Bits that can be set together: a report of 5 means both moved and shaken.
 */
const gestures: Record<string, number> = {moved: 4, shaken: 1, jumped: 2};
const boardIcons = icons(
  '<rect x="5" y="9" width="30" height="22" rx="4"/><path fill="#0fbd8c" d="M14 14h3v3h-3zm5 0h3v3h-3zm5 0h3v3h-3zm-10 5h3v3h-3zm10 0h3v3h-3zm-5 5h3v3h-3z"/>'
);

export class MicroBitExtension {
  readonly #device: BleDevice;
  #state = nothing;
  /** The lights, row by row from the top; the lowest bit is the left one. */
  #lights = [0, 0, 0, 0, 0];

  constructor(runtime: Runtime) {
    this.#device = new BleDevice(runtime, 'microbit', {
      discovery: {filters: [{services: [SERVICE]}]},
      onConnect: () => {
        // Called here as well as in `#read`, to cover a board that connects but then sends
        // nothing.
        this.#device.expectWordWithin(SILENCE);
        void this.#device.watch(SERVICE, STATE, bytes => this.#read(bytes));
      },
      onLost: () => {
        this.#state = nothing;
      }
    });
  }

  dispose(): void {
    this.#device.disconnect();
  }

  getInfo() {
    const {boolean, command, hat, reporter} = blocksOf('microbit');
    const directions = {front: 'front', back: 'back', left: 'left', right: 'right'};
    return {
      id: 'microbit',
      name: 'micro:bit',
      ...boardIcons,
      showStatusButton: true,
      blocks: [
        hat('whenButtonPressed', 'when [BTN] button pressed', {BTN: choice('buttons', 'A')}),
        boolean('isButtonPressed', '[BTN] button pressed?', {BTN: choice('buttons', 'A')}),
        '---',
        hat('whenGesture', 'when [GESTURE]', {GESTURE: choice('gestures', 'moved')}),
        '---',
        command('displaySymbol', 'display [MATRIX]', {
          MATRIX: {type: ArgumentType.MATRIX, defaultValue: '0101010101100010101000100'}
        }),
        command('displayText', 'display text [TEXT]', {TEXT: words('microbit.defaultTextToDisplay', 'Hello!')}),
        command('displayClear', 'clear display'),
        '---',
        hat('whenTilted', 'when tilted [DIRECTION]', {DIRECTION: choice('tiltDirectionAny', 'any')}),
        boolean('isTilted', 'tilted [DIRECTION]?', {DIRECTION: choice('tiltDirectionAny', 'any')}),
        reporter('getTiltAngle', 'tilt angle [DIRECTION]', {DIRECTION: choice('tiltDirection', 'front')}),
        '---',
        hat('whenPinConnected', 'when pin [PIN] connected', {PIN: choice('touchPins', '0')})
      ],
      menus: {
        buttons: plainMenu(['A', 'B', {text: message('microbit.buttonsMenu.any', 'any'), value: 'any'}]),
        gestures: menu('microbit.gesturesMenu', {moved: 'moved', shaken: 'shaken', jumped: 'jumped'}),
        tiltDirection: menu('microbit.tiltDirectionMenu', directions),
        tiltDirectionAny: menu('microbit.tiltDirectionMenu', {...directions, any: 'any'}),
        touchPins: plainMenu(['0', '1', '2'])
      }
    };
  }

  #read(bytes: Uint8Array): void {
    // Ten bytes are read: two signed 16-bit tilts with the high byte first, one byte each for
    // buttons A and B and for the three pins, then the gesture bits.
    const view = new DataView(bytes.buffer);
    this.#state = {
      tiltX: view.getInt16(0),
      tiltY: view.getInt16(2),
      buttons: {A: bytes[4] !== 0, B: bytes[5] !== 0},
      pins: [...bytes.subarray(6, 9)].map(pin => pin !== 0),
      gestures: bytes[9]
    };
    this.#device.expectWordWithin(SILENCE);
  }

  whenButtonPressed(args: BlockArguments): boolean {
    return this.isButtonPressed(args);
  }

  isButtonPressed(args: BlockArguments): boolean {
    const {A, B} = this.#state.buttons;
    // A choice other than 'any' or 'B' counts as A.
    return args.BTN === 'any' ? A || B : args.BTN === 'B' ? B : A;
  }

  whenGesture(args: BlockArguments): boolean {
    // An unknown gesture has no bits and so gives false.
    return (this.#state.gestures & (gestures[args.GESTURE] ?? 0)) !== 0;
  }

  displaySymbol(args: BlockArguments): Promise<void> {
    const dots = Cast.toString(args.MATRIX).replace(/\s/g, '');
    // Five characters make a row, and column 0 goes into the lowest bit: '01010' gives 2 + 8 = 10
    // and '10101' gives 1 + 4 + 16 = 21. Missing characters leave a light off, and a character
    // other than '0' turns it on.
    this.#lights = this.#lights.map((_, row) =>
      [0, 1, 2, 3, 4].reduce(
        (bits, column) => (dots[row * 5 + column] && dots[row * 5 + column] !== '0' ? bits | (1 << column) : bits),
        0
      )
    );
    return this.#send(DISPLAY_LED, this.#lights);
  }

  async displayText(args: BlockArguments): Promise<void> {
    const text = Cast.toString(args.TEXT).slice(0, MOST_LETTERS);
    // With nothing to show or no board the block ends at once instead of waiting for text that
    // will not move.
    if (!text || !this.#device.isConnected()) return;
    // Not awaited, because the time the block takes is set by the wait below and not by the write.
    void this.#send(
      DISPLAY_TEXT,
      [...text].map(letter => letter.charCodeAt(0) & 0xff)
    );
    // 'Hello!' has 6 letters, so the wait is 0.12 * (36 + 5) = 4.92 seconds.
    await wait(SECONDS_PER_COLUMN * (6 * text.length + 5));
  }

  displayClear(): Promise<void> {
    this.#lights = [0, 0, 0, 0, 0];
    return this.#send(DISPLAY_LED, this.#lights);
  }

  #send(command: number, data: readonly number[]): Promise<void> {
    return this.#device.writeWhenFree(SERVICE, COMMANDS, [command, ...data]);
  }

  whenTilted(args: BlockArguments): boolean {
    return this.isTilted(args);
  }

  isTilted(args: BlockArguments): boolean {
    return isTilted(this.#angles, args.DIRECTION);
  }

  getTiltAngle(args: BlockArguments): number {
    return this.#angles[args.DIRECTION] ?? 0;
  }

  /** In degrees; the board tells tenths. */
  get #angles(): Record<string, number> {
    const {tiltX, tiltY} = this.#state;
    // Rounded to whole degrees, so a report of 123 is passed on as 12.
    return tiltAngles(Math.round(tiltX / 10), Math.round(tiltY / 10), 'front', 'back');
  }

  whenPinConnected(args: BlockArguments): boolean {
    // A number other than 0, 1 or 2 has no entry and reads as not connected.
    return this.#state.pins[Cast.toNumber(args.PIN)] ?? false;
  }
}
