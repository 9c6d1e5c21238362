/*
 * Turns motor, sensor and sound blocks into direct commands for an EV3 brick and answers the
 * sensor blocks from a cached copy of its state. Once connected, a timer sends `pollCommand`, and
 * `#read` stores the reply in `#sensors` and `#positions`, so reporters give the last polled
 * values without waiting. Motor and sound commands ask for no reply; their blocks wait as long as
 * the action should last. `scan` must come first, because it creates the session that `connect`
 * uses.
 */
import {base64ToUint8Array, uint8ArrayToBase64} from '../../../common/base64';
import {Cast} from '../../../common/cast';
import {clamp} from '../../../common/numbers';
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {BTSession} from '../../io/bt-session';
import {ArgumentType} from '../constants';
import {wait} from './ble-device';
import {blocksOf, choice, icons, number, plainMenu} from './description';

/** Words of the brick's direct commands. */
const Op = {STOP: 0xa3, RUN_FOR: 0xaf, COUNT: 0xb3, SOUND: 0x94, TONE: 0x01, INPUT: 0x99, KIND: 0x05, READ: 0x9d};
const NO_REPLY = 0x80;
const WITH_REPLY = 0x00;
const Kind = {TOUCH: 16, COLOR: 29, ULTRASONIC: 30};
const PLACES = [0, 1, 2, 3];
const POLL_INTERVAL = 150;
/** The pairing number that every brick comes with; the user can set the brick back to it. */
const PAIRING = {pin: '1234'};
const brickIcons = icons('<path d="M9 5h22v30H9Z"/><path fill="#0fbd8c" d="M12 8h16v10H12zm5 14h6v4h-6z"/>');

/** Numbers as the commands take them: in one byte, after a mark in one byte, in two or in four. */
const small = (value: number): number => value & 0x3f;
/**
 * Negative numbers come out in two's complement, so -50 becomes 0xce. The longer forms put the low
 * byte first: a `word` of 262 is 0x06, 0x01 after its mark.
 */
const byte = (value: number): number[] => [0x81, value & 0xff];
const word = (value: number): number[] => [0x82, value & 0xff, (value >> 8) & 0xff];
const long = (value: number): number[] => [
  0x83,
  value & 0xff,
  (value >> 8) & 0xff,
  (value >> 16) & 0xff,
  (value >> 24) & 0xff
];
/** A place in the answer. */
const answerAt = (place: number): number[] => [0xe1, place];

/** Asks for the four sensors' kinds and values and the four motors' positions at once. */
const pollCommand = [
  ...PLACES.flatMap(port => [Op.INPUT, Op.KIND, 0, port, ...answerAt(port * 2), ...answerAt(port * 2 + 1)]),
  ...PLACES.flatMap(port => [Op.READ, 0, port, 0, small(-1), ...answerAt(8 + port * 4)]),
  ...PLACES.flatMap(port => [Op.COUNT, 0, port, ...answerAt(24 + port * 4)])
];
/**
 * Must match the layout that `pollCommand` asks for and `#read` unpacks: two bytes a port in 0 to
 * 7, sensor values in 8 to 23 and positions in 24 to 39. A new field means changing all three.
 */
const ANSWER_SIZE = 40;

export class Ev3Extension {
  #session: BTSession | null = null;
  #polling: ReturnType<typeof setInterval> | undefined;
  #counter = 0;
  #sensors = PLACES.map(() => ({kind: 0, value: 0}));
  #positions = PLACES.map(() => 0);
  /**
   * Kept here because the brick gets a power only along with a turn; `#forget` leaves it alone, so
   * a setting outlasts a lost connection.
   */
  readonly #powers = PLACES.map(() => 50);

  constructor(private readonly runtime: Runtime) {
    runtime.registerPeripheralExtension('ev3', this);
    runtime.on('PROJECT_STOP_ALL', this.#stopMotors);
  }

  dispose(): void {
    this.runtime.off('PROJECT_STOP_ALL', this.#stopMotors);
    this.disconnect();
  }

  // The runtime's way to the device

  scan(): void {
    this.#session?.disconnect();
    this.#session = new BTSession(
      this.runtime,
      'ev3',
      {majorDeviceClass: 8, minorDeviceClass: 1},
      () => {
        this.#polling = setInterval(() => this.#command(WITH_REPLY, ANSWER_SIZE, pollCommand), POLL_INTERVAL);
      },
      () => this.#forget(),
      ({message: text}) => this.#read(base64ToUint8Array(text))
    );
  }

  connect(peripheralId: string | number): void {
    this.#session?.connectPeripheral(peripheralId, PAIRING);
  }

  disconnect(): void {
    this.#session?.disconnect();
    this.#forget();
  }

  isConnected(): boolean {
    return this.#session?.isConnected() ?? false;
  }

  /**
   * Stops the polling and empties the cache, so that blocks read 0 and no sensor counts as
   * present. Running it twice does no harm.
   */
  #forget(): void {
    clearInterval(this.#polling);
    this.#sensors = PLACES.map(() => ({kind: 0, value: 0}));
    this.#positions = PLACES.map(() => 0);
  }

  getInfo() {
    const {boolean, command, hat, reporter} = blocksOf('ev3');
    const motor = {PORT: choice('motorPorts', '0')};
    const sensor = {PORT: choice('sensorPorts', '0')};
    // The value is the place counted from 0, whatever the text says: motor B and sensor port 2
    // both carry '1'.
    const places = (names: string) => plainMenu([...names].map((text, i) => ({text, value: String(i)})));
    return {
      id: 'ev3',
      name: 'LEGO EV3',
      ...brickIcons,
      showStatusButton: true,
      blocks: [
        command('motorTurnClockwise', 'motor [PORT] turn this way for [TIME] seconds', {...motor, TIME: number(1)}),
        command('motorTurnCounterClockwise', 'motor [PORT] turn that way for [TIME] seconds', {
          ...motor,
          TIME: number(1)
        }),
        command('motorSetPower', 'motor [PORT] set power [POWER] %', {...motor, POWER: number(100)}),
        reporter('getMotorPosition', 'motor [PORT] position', motor),
        hat('whenButtonPressed', 'when button [PORT] pressed', sensor),
        hat('whenDistanceLessThan', 'when distance < [DISTANCE]', {DISTANCE: number(5)}),
        hat('whenBrightnessLessThan', 'when brightness < [DISTANCE]', {DISTANCE: number(50)}),
        boolean('buttonPressed', 'button [PORT] pressed?', sensor),
        reporter('getDistance', 'distance'),
        reporter('getBrightness', 'brightness'),
        command('beep', 'beep note [NOTE] for [TIME] secs', {
          NOTE: {type: ArgumentType.NOTE, defaultValue: 60},
          TIME: number(0.5)
        })
      ],
      menus: {motorPorts: places('ABCD'), sensorPorts: places('1234')}
    };
  }

  // Messages: length, number, kind, size of the answer, and the commands

  #command(kind: number, answerSize: number, commands: readonly number[]): void {
    // Without a connection the command is dropped silently, yet `#turn` and `beep` still wait
    // their full time.
    if (!this.isConnected()) return;
    this.#counter = (this.#counter + 1) & 0xffff;
    // The length written in front counts the bytes after itself. Stopping the motors takes 4
    // command bytes, so the body has 2 + 1 + 2 + 4 = 9 bytes and the whole message 11.
    const body = [this.#counter & 0xff, this.#counter >> 8, kind, answerSize & 0xff, answerSize >> 8, ...commands];
    const bytes = Uint8Array.from([body.length & 0xff, body.length >> 8, ...body]);
    void this.#session!.sendMessage({message: uint8ArrayToBase64(bytes), encoding: 'base64'});
  }

  #read(bytes: Uint8Array): void {
    const HEAD = 5;
    // The answer starts after a head of 5 bytes, so a message under 45 bytes is ignored and the
    // old state stays.
    if (bytes.length < HEAD + ANSWER_SIZE) return;
    const view = new DataView(bytes.buffer, HEAD);
    this.#sensors = PLACES.map(port => ({
      kind: view.getUint8(port * 2),
      value: view.getFloat32(8 + port * 4, true) || 0
    }));
    this.#positions = PLACES.map(port => view.getInt32(24 + port * 4, true));
  }

  // Motors and sound

  motorTurnClockwise(args: BlockArguments): Promise<void> {
    return this.#turn(args, 1);
  }

  motorTurnCounterClockwise(args: BlockArguments): Promise<void> {
    return this.#turn(args, -1);
  }

  /**
   * Starts the motor for a fixed time and waits just as long here, since no reply tells when it is
   * done. Port 2 becomes the bit 1 << 2 = 4, a power of 50 turned that way becomes -50, and 1.5
   * seconds become 1500. Times beyond 15 seconds are cut, and 0 sends nothing.
   */
  async #turn(args: BlockArguments, direction: 1 | -1): Promise<void> {
    const port = place(args.PORT);
    const seconds = clamp(Cast.toNumber(args.TIME), 0, 15);
    if (!seconds) return;
    this.#command(NO_REPLY, 0, [
      Op.RUN_FOR,
      0,
      1 << port,
      ...byte(direction * this.#powers[port]),
      ...long(0),
      ...long(Math.round(seconds * 1000)),
      ...long(0),
      1
    ]);
    await wait(seconds);
  }

  motorSetPower(args: BlockArguments): void {
    this.#powers[place(args.PORT)] = clamp(Math.round(Cast.toNumber(args.POWER)), 0, 100);
  }

  getMotorPosition(args: BlockArguments): number {
    // A remainder keeps its sign in JavaScript, so a full turn is added before the second one: -90
    // gives 270, and 450 gives 90.
    return ((this.#positions[place(args.PORT)] % 360) + 360) % 360;
  }

  /**
   * An arrow function in a field, so that `on` and `off` get the same function and `this` stays
   * bound. 0x0f holds the bits of all four ports.
   */
  readonly #stopMotors = (): void => this.#command(NO_REPLY, 0, [Op.STOP, 0, 0x0f, 1]);

  async beep(args: BlockArguments): Promise<void> {
    const seconds = clamp(Cast.toNumber(args.TIME), 0, 3);
    if (!seconds) return;
    // Note 69 is 440 Hz and 12 notes more double it: note 60 gives 440 * 2 ** (-9 / 12), rounded
    // to 262.
    const frequency = Math.round(440 * 2 ** ((clamp(Cast.toNumber(args.NOTE), 47, 99) - 69) / 12));
    this.#command(NO_REPLY, 0, [Op.SOUND, Op.TONE, 2, ...word(frequency), ...word(Math.round(seconds * 1000))]);
    await wait(seconds);
  }

  // Sensors

  #valueOf(kind: number): number {
    // The first port with this kind wins, and a missing sensor reads 0. Hats that test for less
    // than a limit must therefore ask `#has` first.
    return Math.round(clamp(this.#sensors.find(sensor => sensor.kind === kind)?.value ?? 0, 0, 100));
  }

  getDistance(): number {
    return this.#valueOf(Kind.ULTRASONIC);
  }

  getBrightness(): number {
    return this.#valueOf(Kind.COLOR);
  }

  /** Without a sensor nothing is near. */
  whenDistanceLessThan(args: BlockArguments): boolean {
    return this.#has(Kind.ULTRASONIC) && this.getDistance() < Cast.toNumber(args.DISTANCE);
  }

  whenBrightnessLessThan(args: BlockArguments): boolean {
    return this.#has(Kind.COLOR) && this.getBrightness() < Cast.toNumber(args.DISTANCE);
  }

  #has(kind: number): boolean {
    return this.#sensors.some(sensor => sensor.kind === kind);
  }

  whenButtonPressed(args: BlockArguments): boolean {
    return this.buttonPressed(args);
  }

  buttonPressed(args: BlockArguments): boolean {
    const {kind, value} = this.#sensors[place(args.PORT)];
    return kind === Kind.TOUCH && value > 0;
  }
}

/** A port from its number, or from its letter. */
function place(port: unknown): number {
  // A single letter in either case gives its index, so 'b' is 1; a number is rounded and kept
  // within 0 to 3, so 9 becomes 3.
  const letter = 'ABCD'.indexOf(Cast.toString(port).toUpperCase());
  return letter >= 0 && port !== '' ? letter : clamp(Math.round(Cast.toNumber(port)), 0, 3);
}
