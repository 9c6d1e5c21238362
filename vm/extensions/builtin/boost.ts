/*
 * Drives a motor, light, colour and tilt hub over Bluetooth for the blocks listed in getInfo. What
 * the hub tells arrives in #read, which keeps the kind of each attached port, the motor positions,
 * the tilt and the colour; reporters and hats answer from this stored state without asking the
 * hub. Commands go out through #send, for motors mostly by way of a HubMotor made when its port is
 * attached. A block therefore finds a motor or the light only after the attach message has come.
 * Losing the connection puts the whole state back to its start.
 */
import {Cast} from '../../../common/cast';
import {clamp} from '../../../common/numbers';
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {BleDevice, wait} from './ble-device';
import {blocksOf, choice, icons, isTilted, menu, number, plainMenu, tiltAngles} from './description';
import {HubMotor, hueToRgb} from './hub-motors';

const SERVICE = '00001623-1212-efde-1623-785feabcd123';
const CHARACTERISTIC = '00001624-1212-efde-1623-785feabcd123';

/**
 * Values of the third byte, which tells the type of a message in both directions.
 */
const Message = {ATTACHED: 0x04, INPUT_SETUP: 0x41, VALUE: 0x45, OUTPUT: 0x81, FEEDBACK: 0x82};
/**
 * What hangs on a port, as the 16-bit number in the attach message.
 */
const Kind = {MOTOR: 1, LIGHT: 0x17, COLOR: 0x25, MOTOR_OUTSIDE: 0x26, MOTOR_INSIDE: 0x27, TILT: 0x28};
const motorKinds = [Kind.MOTOR, Kind.MOTOR_OUTSIDE, Kind.MOTOR_INSIDE];
const Output = {TURN: 0x0b, DIRECT: 0x51};
/** Run at once, and tell when it is done. */
const AT_ONCE = 0x11;
/** Feedback: the port has nothing left to do. */
const IDLE = 0x08;
/** Number of the sensor's colours; anything else is no colour. */
const colors: Record<string, number> = {black: 0, blue: 3, green: 5, yellow: 7, red: 9, white: 10};
/**
 * Serves both as the list of letters that #chosenMotors looks for and as the way from a letter to
 * the port number in messages.
 */
const ports: Record<string, number> = {A: 0, B: 1, C: 2, D: 3};
/**
 * Shared start value for the tilt. It can be reused after each loss because a new reading replaces
 * #angles whole and does not change the object.
 */
const level = tiltAngles(0, 0, 'up', 'down');
/**
 * Limits the turn to 36000 degrees and, with it, the time a script may wait for a blocked motor.
 */
const MOST_TURNS = 100;
const hubIcons = icons(
  '<path d="M5 14h30v16H5Z"/><path d="M9 9h5v5H9zm8.500 0h5v5h-5zM26 9h5v5h-5z"/><circle cx="20" cy="22" r="4" fill="#0fbd8c"/>'
);

export class BoostExtension {
  readonly #device: BleDevice;
  readonly #attached = new Map<number, number>();
  readonly #motors = new Map<number, HubMotor>();
  /**
   * Last reported position in degrees by port, not reduced to one turn and possibly negative.
   */
  readonly #positions = new Map<number, number>();
  /** Scripts that wait for a port to finish. */
  readonly #busy = new Map<number, () => void>();
  #angles = level;
  /**
   * Last number from the colour sensor; -1 matches none of the colours, so nothing counts as seen
   * before the first reading.
   */
  #color = -1;

  constructor(private readonly runtime: Runtime) {
    this.#device = new BleDevice(runtime, 'boost', {
      discovery: {
        filters: [{services: [SERVICE], manufacturerData: {0x0397: {dataPrefix: [0x00, 0x40], mask: [0x00, 0xff]}}}],
        optionalServices: []
      },
      // The last argument skips the first read, so values come from notifications alone.
      onConnect: () => void this.#device.watch(SERVICE, CHARACTERISTIC, bytes => this.#read(bytes), false),
      onLost: () => {
        // Waiting scripts must be let go before the maps are cleared, since #busy holds the only
        // way to end their promises early.
        for (const finish of this.#busy.values()) finish();
        for (const map of [this.#attached, this.#motors, this.#positions, this.#busy]) map.clear();
        this.#angles = level;
        this.#color = -1;
      }
    });
    runtime.on('PROJECT_STOP_ALL', this.#stopMotors);
  }

  dispose(): void {
    this.runtime.off('PROJECT_STOP_ALL', this.#stopMotors);
    // Also runs onLost, so scripts that still wait for a turn go on.
    this.#device.disconnect();
  }

  /**
   * Each opcode is the name of a method below, and the argument names are the keys which that
   * method reads, so they have to change together.
   */
  getInfo() {
    const {boolean, command, hat, reporter} = blocksOf('boost');
    const motor = {MOTOR_ID: choice('MOTOR_ID', 'A')};
    // The keys must stay those that tiltAngles gives back, because the chosen value is looked up
    // there.
    const directions = {up: 'up', down: 'down', left: 'left', right: 'right'};
    return {
      id: 'boost',
      name: 'BOOST',
      ...hubIcons,
      showStatusButton: true,
      blocks: [
        command('motorOnFor', 'turn motor [MOTOR_ID] for [DURATION] seconds', {...motor, DURATION: number(1)}),
        command('motorOnForRotation', 'turn motor [MOTOR_ID] for [ROTATION] rotations', {
          ...motor,
          ROTATION: number(1)
        }),
        command('motorOn', 'turn motor [MOTOR_ID] on', motor),
        command('motorOff', 'turn motor [MOTOR_ID] off', motor),
        command('setMotorPower', 'set motor [MOTOR_ID] speed to [POWER] %', {
          MOTOR_ID: choice('MOTOR_ID', 'ABCD'),
          POWER: number(100)
        }),
        command('setMotorDirection', 'set motor [MOTOR_ID] direction [MOTOR_DIRECTION]', {
          ...motor,
          MOTOR_DIRECTION: choice('MOTOR_DIRECTION', 'this way')
        }),
        reporter('getMotorPosition', 'motor [MOTOR_REPORTER_ID] position', {
          MOTOR_REPORTER_ID: choice('MOTOR_REPORTER_ID', 'A')
        }),
        hat('whenColor', 'when [COLOR] brick seen', {COLOR: choice('COLOR', 'any')}),
        boolean('seeingColor', 'seeing [COLOR] brick?', {COLOR: choice('COLOR', 'any')}),
        hat('whenTilted', 'when tilted [TILT_DIRECTION_ANY]', {
          TILT_DIRECTION_ANY: choice('TILT_DIRECTION_ANY', 'any')
        }),
        reporter('getTiltAngle', 'tilt angle [TILT_DIRECTION]', {TILT_DIRECTION: choice('TILT_DIRECTION', 'up')}),
        command('setLightHue', 'set light color to [HUE]', {HUE: number(50)})
      ],
      menus: {
        MOTOR_ID: plainMenu(['A', 'B', 'C', 'D', 'AB', 'ABCD']),
        MOTOR_REPORTER_ID: plainMenu(['A', 'B', 'C', 'D']),
        MOTOR_DIRECTION: menu('boost.motorDirection', {
          'this way': 'this way',
          'that way': 'that way',
          reverse: 'reverse'
        }),
        TILT_DIRECTION: menu('boost.tiltDirection', directions),
        TILT_DIRECTION_ANY: menu('boost.tiltDirection', {...directions, any: 'any'}),
        COLOR: menu('boost.color', {
          red: 'red',
          blue: 'blue',
          green: 'green',
          yellow: 'yellow',
          white: 'white',
          black: 'black',
          any: 'any color'
        })
      }
    };
  }

  // Messages: length, hub, type, port, and what belongs to the type

  #send(type: number, port: number, ...values: number[]): void {
    // The length counts the four leading bytes too: six values make a message of 10. Without a
    // connection the device drops the message.
    void this.#device.write(SERVICE, CHARACTERISTIC, [values.length + 4, 0, type, port, ...values]);
  }

  #read(bytes: Uint8Array): void {
    // Offsets count from the start of the underlying buffer, so the bytes must begin there as
    // well.
    const view = new DataView(bytes.buffer);
    const port = bytes[3];
    switch (bytes[2]) {
      case Message.ATTACHED:
        // A zero in the fifth byte means that the port was emptied; otherwise the kind follows,
        // low byte first, as in 0x27, 0 for an inside motor.
        if (bytes[4]) this.#attach(port, view.getUint16(5, true));
        else for (const map of [this.#attached, this.#motors, this.#positions]) map.delete(port);
        break;
      case Message.VALUE: {
        // Value messages don't say what they measure, so the kind stored on attaching decides how
        // they are read.
        const kind = this.#attached.get(port);
        if (kind === Kind.TILT) this.#angles = tiltAngles(view.getInt8(4), view.getInt8(5), 'up', 'down');
        else if (kind === Kind.COLOR) this.#color = bytes[4];
        else if (bytes.length >= 8) this.#positions.set(port, view.getInt32(4, true));
        break;
      }
      case Message.FEEDBACK:
        // Other bits may be set beside it: 0x0a contains 0x08 and ends the wait. A second call for
        // the same port does no harm, as a promise settles once.
        if (bytes[4] & IDLE) this.#busy.get(port)?.();
        break;
      default:
    }
  }

  #attach(port: number, kind: number): void {
    // Has to come first, as setLightHue below finds the light's port in this map.
    this.#attached.set(port, kind);
    const tell = (mode: number): void => this.#send(Message.INPUT_SETUP, port, mode, 1, 0, 0, 0, 1);
    if (motorKinds.includes(kind)) {
      // The mask turns a negative power into a signed byte: -40 becomes 216.
      this.#motors.set(
        port,
        new HubMotor(power => this.#send(Message.OUTPUT, port, AT_ONCE, Output.DIRECT, 0, power & 0xff))
      );
      // Asks for position reports. A plain motor is not asked, and its position reads 0 as long as
      // none arrives.
      if (kind !== Kind.MOTOR) tell(2);
    } else if (kind === Kind.TILT || kind === Kind.COLOR) {
      tell(0);
    } else if (kind === Kind.LIGHT) {
      // The mode must match the 1 that setLightHue sends before the colour.
      tell(1);
      this.setLightHue({HUE: 50});
    }
  }

  #portOf(kind: number): number | undefined {
    return [...this.#attached].find(([, attached]) => attached === kind)?.[0];
  }

  // Motors and light

  #chosenMotors(args: BlockArguments): Array<[port: number, motor: HubMotor]> {
    const names = Cast.toString(args.MOTOR_ID).toUpperCase();
    // Each letter found in the text picks its port, so "AB" gives two motors. Ports without a
    // motor are left out silently, and lower case works as well.
    return [...this.#motors].filter(([port]) =>
      Object.keys(ports).some(name => names.includes(name) && ports[name] === port)
    );
  }

  /**
   * A field with an arrow function, so that on and off get the very same function and dispose can
   * remove the listener.
   */
  readonly #stopMotors = (): void => this.#motors.forEach(motor => motor.stop());

  async motorOnFor(args: BlockArguments): Promise<void> {
    const seconds = Cast.toNumber(args.DURATION);
    await Promise.all(this.#chosenMotors(args).map(([, motor]) => motor.run(seconds)));
  }

  async motorOnForRotation(args: BlockArguments): Promise<void> {
    const turns = clamp(Cast.toNumber(args.ROTATION), -MOST_TURNS, MOST_TURNS);
    // No rotation means no message and no wait.
    if (!turns) return;
    const degrees = Math.round(Math.abs(turns) * 360);
    await Promise.all(
      this.#chosenMotors(args).map(([port, motor]) => {
        // The sign of the rotation goes into the speed, as the degrees are sent without one: power
        // 40 and -2 turns give speed -40 and 720 degrees.
        const speed = motor.power * Math.sign(turns);
        // A motor at zero power would never finish, and the time limit below would divide by zero.
        if (!speed) return undefined;
        const finished = new Promise<void>(resolve => {
          // Lets an earlier script on this port go on, since its entry is about to be replaced and
          // feedback could no longer reach it.
          this.#busy.get(port)?.();
          this.#busy.set(port, resolve);
        });
        // Sent after the entry in #busy is set, so the feedback finds it. The degrees go low byte
        // first: 720 is 0x2d0, hence 0xd0, 2, 0, 0. With 2 turns at speed 40 the wait ends after 2
        // + 200 / 40 = 7 seconds at the latest.
        this.#send(
          Message.OUTPUT,
          port,
          AT_ONCE,
          Output.TURN,
          degrees & 0xff,
          (degrees >> 8) & 0xff,
          (degrees >> 16) & 0xff,
          (degrees >> 24) & 0xff,
          speed & 0xff,
          100,
          127,
          3
        );
        // A blocked motor never arrives.
        return Promise.race([finished, wait(2 + (100 * Math.abs(turns)) / Math.abs(speed))]);
      })
    );
  }

  motorOn(args: BlockArguments): void {
    this.#chosenMotors(args).forEach(([, motor]) => motor.start());
  }

  motorOff(args: BlockArguments): void {
    this.#chosenMotors(args).forEach(([, motor]) => motor.stop());
  }

  setMotorPower(args: BlockArguments): void {
    this.#chosenMotors(args).forEach(([, motor]) => motor.setPower(Cast.toNumber(args.POWER)));
  }

  setMotorDirection(args: BlockArguments): void {
    this.#chosenMotors(args).forEach(([, motor]) => motor.turn(args.MOTOR_DIRECTION));
  }

  getMotorPosition(args: BlockArguments): number {
    const position = this.#positions.get(ports[Cast.toString(args.MOTOR_REPORTER_ID)]) ?? 0;
    // Brings the position into 0 to 359, also below zero: -90 gives 270 and 450 gives 90.
    return ((position % 360) + 360) % 360;
  }

  setLightHue(args: BlockArguments): void {
    // Without a light attached the block does nothing.
    const port = this.#portOf(Kind.LIGHT);
    if (port !== undefined)
      this.#send(Message.OUTPUT, port, AT_ONCE, Output.DIRECT, 1, ...hueToRgb(Cast.toNumber(args.HUE)));
  }

  // Sensors

  whenColor(args: BlockArguments): boolean {
    return this.seeingColor(args);
  }

  seeingColor(args: BlockArguments): boolean {
    // "any" needs one of the listed numbers, so a reading outside them is no brick. An unknown
    // name gives undefined and matches nothing.
    return args.COLOR === 'any' ? Object.values(colors).includes(this.#color) : colors[args.COLOR] === this.#color;
  }

  whenTilted(args: BlockArguments): boolean {
    return isTilted(this.#angles, args.TILT_DIRECTION_ANY);
  }

  getTiltAngle(args: BlockArguments): number {
    // A direction that is not among the angles reads as 0.
    return this.#angles[args.TILT_DIRECTION] ?? 0;
  }
}
