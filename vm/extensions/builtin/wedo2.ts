/*
 * Drives a WeDo 2.0 hub over Bluetooth Low Energy, with its motors, light, speaker, tilt and
 * distance sensors. Once connected, it watches for news of what is plugged in, and #read sorts the
 * messages into attachments and sensor values. Attachments fill the two maps by port, and the
 * motor blocks find their motors there. Commands go out as bytes without waiting for the hub,
 * while sensor blocks return the values that arrived last. When the connection is lost, all of
 * this is emptied.
 */
import {Cast} from '../../../common/cast';
import {clamp} from '../../../common/numbers';
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {BleDevice, wait} from './ble-device';
import {blocksOf, choice, icons, isTilted, menu, number, plainMenu, tiltAngles} from './description';
import {HubMotor, hueToRgb} from './hub-motors';

const DEVICE_SERVICE = '00001523-1212-efde-1523-785feabcd123';
const IO_SERVICE = '00004f0e-1212-efde-1523-785feabcd123';
const ATTACHED = '00001527-1212-efde-1523-785feabcd123';
const INPUT_VALUES = '00001560-1212-efde-1523-785feabcd123';
const INPUT_COMMAND = '00001563-1212-efde-1523-785feabcd123';
const OUTPUT_COMMAND = '00001565-1212-efde-1523-785feabcd123';

/**
 * The hub names a plugged-in part by these numbers in the fourth byte of its news, and the same
 * number goes back to it when the part's input is set up.
 */
const Kind = {MOTOR: 1, LIGHT: 23, TILT: 34, DISTANCE: 35};
const Output = {MOTOR_POWER: 1, PLAY_TONE: 2, WRITE_RGB: 4};
const SPEAKER_PORT = 5;
const LIGHT_PORT = 6;
/**
 * Stands for a hub that lies flat, until a tilt sensor reports and again after the connection is
 * lost.
 */
const level = tiltAngles(0, 0, 'up', 'down');
/** The sensor's ten steps on the blocks' scale to 100. */
const DISTANCE_SCALE = 10;
const brickIcons = icons(
  '<path d="M5 15h4v-4h8v4h6v-4h8v4h4v16H5Z"/><circle cx="14" cy="23" r="4" fill="#0fbd8c"/><circle cx="26" cy="23" r="4" fill="#0fbd8c"/>'
);

export class WeDo2Extension {
  readonly #device: BleDevice;
  /** Port to what is plugged into it. */
  readonly #attached = new Map<number, number>();
  /**
   * Uses the same ports as #attached, but holds only those with a motor.
   */
  readonly #motors = new Map<number, HubMotor>();
  #angles = level;
  #distance = 0;

  constructor(private readonly runtime: Runtime) {
    this.#device = new BleDevice(runtime, 'wedo2', {
      discovery: {filters: [{services: [DEVICE_SERVICE]}], optionalServices: [IO_SERVICE]},
      onConnect: () => {
        // The light begins with the same hue that its block offers by default.
        this.setLightHue({HUE: 50});
        void this.#device.watch(DEVICE_SERVICE, ATTACHED, this.#read, false);
      },
      // Otherwise the blocks would go on reporting the readings of a hub that is gone.
      onLost: () => {
        this.#attached.clear();
        this.#motors.clear();
        this.#angles = level;
        this.#distance = 0;
      }
    });
    runtime.on('PROJECT_STOP_ALL', this.#stopMotors);
  }

  dispose(): void {
    this.runtime.off('PROJECT_STOP_ALL', this.#stopMotors);
    this.#device.disconnect();
  }

  getInfo() {
    const {boolean, command, hat, reporter} = blocksOf('wedo2');
    const motor = {MOTOR_ID: choice('MOTOR_ID', 'motor')};
    const directions = {up: 'up', down: 'down', left: 'left', right: 'right'};
    return {
      id: 'wedo2',
      name: 'WeDo 2.0',
      ...brickIcons,
      showStatusButton: true,
      blocks: [
        command('motorOnFor', 'turn [MOTOR_ID] on for [DURATION] seconds', {...motor, DURATION: number(1)}),
        command('motorOn', 'turn [MOTOR_ID] on', motor),
        command('motorOff', 'turn [MOTOR_ID] off', motor),
        command('startMotorPower', 'set [MOTOR_ID] power to [POWER]', {...motor, POWER: number(100)}),
        command('setMotorDirection', 'set [MOTOR_ID] direction to [MOTOR_DIRECTION]', {
          ...motor,
          MOTOR_DIRECTION: choice('MOTOR_DIRECTION', 'this way')
        }),
        command('setLightHue', 'set light color to [HUE]', {HUE: number(50)}),
        command(
          'playNoteFor',
          'play note [NOTE] for [DURATION] seconds',
          {NOTE: number(60), DURATION: number(0.5)},
          {hideFromPalette: true}
        ),
        hat('whenDistance', 'when distance [OP] [REFERENCE]', {OP: choice('OP', '<'), REFERENCE: number(50)}),
        hat('whenTilted', 'when tilted [TILT_DIRECTION_ANY]', {
          TILT_DIRECTION_ANY: choice('TILT_DIRECTION_ANY', 'any')
        }),
        reporter('getDistance', 'distance'),
        boolean('isTilted', 'tilted [TILT_DIRECTION_ANY]?', {TILT_DIRECTION_ANY: choice('TILT_DIRECTION_ANY', 'any')}),
        reporter('getTiltAngle', 'tilt angle [TILT_DIRECTION]', {TILT_DIRECTION: choice('TILT_DIRECTION', 'up')})
      ],
      menus: {
        MOTOR_ID: menu('wedo2.motorId', {
          motor: 'motor',
          'motor A': 'motor A',
          'motor B': 'motor B',
          'all motors': 'all motors'
        }),
        MOTOR_DIRECTION: menu('wedo2.motorDirection', {
          'this way': 'this way',
          'that way': 'that way',
          reverse: 'reverse'
        }),
        TILT_DIRECTION: menu('wedo2.tiltDirection', directions),
        TILT_DIRECTION_ANY: menu('wedo2.tiltDirection', {...directions, any: 'any'}),
        OP: plainMenu(['<', '>'])
      }
    };
  }

  // What the hub tells

  /** News of what is plugged in, and the values of sensors, which are three or four bytes long. */
  readonly #read = (bytes: Uint8Array): void => {
    // Both watches share this callback, so the length alone tells the two sorts of message apart.
    if (bytes.length === 3 || bytes.length === 4) this.#readValue(bytes);
    else this.#readAttached(bytes);
  };

  /**
   * The third byte is skipped. When something is unplugged only the port matters, so the kind may
   * then be absent.
   */
  #readAttached([port, isAttached, , kind]: Uint8Array): void {
    if (!isAttached) {
      this.#attached.delete(port);
      this.#motors.delete(port);
      return;
    }
    this.#attached.set(port, kind);
    if (kind === Kind.MOTOR) {
      // Power can be negative, and the mask turns it into one byte of two's complement: -100 is
      // sent as 156.
      this.#motors.set(port, new HubMotor(power => this.#output(port, Output.MOTOR_POWER, [power & 0xff])));
    } else if (kind === Kind.TILT || kind === Kind.DISTANCE) {
      // Mode 0, told with every change by one.
      void this.#device.write(IO_SERVICE, INPUT_COMMAND, [
        1,
        2,
        port,
        kind,
        0,
        1,
        0,
        0,
        0,
        kind === Kind.TILT ? 0 : 1,
        1
      ]);
      void this.#device.watch(IO_SERVICE, INPUT_VALUES, this.#read, false);
    }
  }

  #readValue([, port, first, second]: Uint8Array): void {
    // Shifting the byte to the top of a 32-bit integer and back spreads its sign: 211 becomes -45,
    // while 45 stays 45.
    const signed = (byte: number): number => (byte << 24) >> 24;
    // The message carries only the port, so the kind noted in #readAttached decides what the bytes
    // mean. Values from a port not known as a sensor are dropped.
    if (this.#attached.get(port) === Kind.DISTANCE) this.#distance = first;
    else if (this.#attached.get(port) === Kind.TILT)
      this.#angles = tiltAngles(signed(first), signed(second), 'up', 'down');
  }

  #output(port: number, command: number, values: readonly number[]): void {
    // The count goes before the values. Power 100 for the motor on port 1 is sent as 1, 1, 1, 100.
    void this.#device.write(IO_SERVICE, OUTPUT_COMMAND, [port, command, values.length, ...values]);
  }

  // Motors, light and sound

  #chosenMotors(args: BlockArguments): HubMotor[] {
    // The map keeps the order of plugging in, so sorting by port makes the order independent of
    // it. Motors A and B are ports 1 and 2. Every other choice, "motor" as well as "all motors",
    // means all of them.
    const all = [...this.#motors].sort(([a], [b]) => a - b);
    switch (args.MOTOR_ID) {
      case 'motor A':
        return all.filter(([port]) => port === 1).map(([, motor]) => motor);
      case 'motor B':
        return all.filter(([port]) => port === 2).map(([, motor]) => motor);
      default:
        return all.map(([, motor]) => motor);
    }
  }

  readonly #stopMotors = (): void => this.#motors.forEach(motor => motor.stop());

  async motorOnFor(args: BlockArguments): Promise<void> {
    const seconds = Cast.toNumber(args.DURATION);
    // The motors run side by side, and the block ends with the last of them. With no motor plugged
    // in it ends at once.
    await Promise.all(this.#chosenMotors(args).map(motor => motor.run(seconds)));
  }

  motorOn(args: BlockArguments): void {
    this.#chosenMotors(args).forEach(motor => motor.start());
  }

  motorOff(args: BlockArguments): void {
    this.#chosenMotors(args).forEach(motor => motor.stop());
  }

  startMotorPower(args: BlockArguments): void {
    for (const motor of this.#chosenMotors(args)) {
      // The power is set first, so that the motor starts with the new value. A motor at rest is
      // started by this block too.
      motor.setPower(Cast.toNumber(args.POWER));
      motor.start();
    }
  }

  setMotorDirection(args: BlockArguments): void {
    this.#chosenMotors(args).forEach(motor => motor.turn(args.MOTOR_DIRECTION));
  }

  setLightHue(args: BlockArguments): void {
    // Puts the light into mode 1, the fifth byte here, just as #readAttached puts sensors into
    // mode 0. The colour that follows is written as RGB.
    void this.#device.write(IO_SERVICE, INPUT_COMMAND, [1, 2, LIGHT_PORT, Kind.LIGHT, 1, 0, 0, 0, 0, 2, 0]);
    this.#output(LIGHT_PORT, Output.WRITE_RGB, hueToRgb(Cast.toNumber(args.HUE)));
  }

  async playNoteFor(args: BlockArguments): Promise<void> {
    // At most 3 seconds make 3000 milliseconds, which fit into the two bytes sent below.
    const seconds = clamp(Cast.toNumber(args.DURATION), 0, 3);
    // Note 69 is the A of 440 Hz, and twelve steps double the frequency: note 60 gives 262 Hz. The
    // upper limit of 125 gives about 11175 Hz, which still fits into two bytes.
    const frequency = Math.round(440 * 2 ** ((clamp(Cast.toNumber(args.NOTE), 25, 125) - 69) / 12));
    const milliseconds = Math.round(seconds * 1000);
    // Zero, negative and tiny durations round to nothing, and then no tone is sent.
    if (!milliseconds) return;
    // Both numbers go low byte first: 262 Hz as 6 and 1, 500 milliseconds as 244 and 1.
    this.#output(SPEAKER_PORT, Output.PLAY_TONE, [
      frequency & 0xff,
      frequency >> 8,
      milliseconds & 0xff,
      milliseconds >> 8
    ]);
    // The write itself is not awaited, so the block has to wait out the length of the tone here.
    await wait(seconds);
  }

  // Sensors

  whenDistance(args: BlockArguments): boolean {
    const reference = Cast.toNumber(args.REFERENCE);
    // Old projects hold the signs as they were written in XML.
    switch (args.OP) {
      case '<':
      case '&lt;':
        // A distance equal to the reference satisfies neither sign.
        return this.getDistance() < reference;
      case '>':
      case '&gt;':
        return this.getDistance() > reference;
      default:
        return false;
    }
  }

  getDistance(): number {
    // A reading of 7 is reported as 70.
    return this.#distance * DISTANCE_SCALE;
  }

  whenTilted(args: BlockArguments): boolean {
    return this.isTilted(args);
  }

  isTilted(args: BlockArguments): boolean {
    // This calls the imported function, not the method of the same name.
    return isTilted(this.#angles, args.TILT_DIRECTION_ANY);
  }

  getTiltAngle(args: BlockArguments): number {
    // An unknown direction counts as no tilt.
    return this.#angles[args.TILT_DIRECTION] ?? 0;
  }
}
