/*
 * Reads force, acceleration and spin from a Go Direct sensor over Bluetooth Low Energy and answers
 * the blocks from the latest values. On connection `#open` ties the device to a `GoDirect` object:
 * incoming bytes go to `receive`, which hands back single values by channel, and these land in
 * `#measured`. Tilt, falling and gestures are computed from that record on demand. Losing the
 * connection puts back `still`, so the blocks then see zeros.
 */
import {Cast} from '../../../common/cast';
import {vmLog as log} from '../../../common/logger';
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {BleDevice} from './ble-device';
import {blocksOf, choice, icons, isTilted, menu, plainMenu, tiltAngles} from './description';
import {GoDirect} from './go-direct';

const SERVICE = 'd91714ef-28b9-4f91-ba16-f0d9a604f112';
const COMMANDS = 'f4bf14a6-c7d5-4b6d-8aa8-df1a7c83adcb';
const ANSWERS = 'b41e6675-a329-40e0-aa01-44d2f444babe';
/** The device's own numbers for what it measures. */
const Channel = {force: 1, x: 2, y: 3, z: 4, spinX: 5, spinY: 6, spinZ: 7};
type Channels = Record<keyof typeof Channel, number>;

const MEASUREMENT_PERIOD = 100;
const SILENCE = 4500;
/** In newtons, and in metres a second squared. */
const PUSH = 5;
const SHAKEN = 30;
/**
 * Gravity alone gives about 9.8 on an axis that stands upright, so a limit of 9 leaves room for a
 * tilt of some 23 degrees.
 */
const FLAT = 9;
const FALLING = 1;
/**
 * Serves as both the starting and the reset value, so `#measured` must be replaced by a copy and
 * not changed in place.
 */
const still: Channels = {force: 0, x: 0, y: 0, z: 0, spinX: 0, spinY: 0, spinZ: 0};
const sensorIcons = icons(
  '<rect x="6" y="12" width="22" height="16" rx="3"/><path d="M28 18h6v4h-6z"/><circle cx="17" cy="20" r="4" fill="#0fbd8c"/>'
);

export class GdxForExtension {
  readonly #device: BleDevice;
  #measured = still;

  constructor(runtime: Runtime) {
    this.#device = new BleDevice(runtime, 'gdxfor', {
      discovery: {filters: [{namePrefix: 'GDX-FOR'}], optionalServices: [SERVICE]},
      onConnect: () => {
        // Without the disconnect after a failed start, the sensor would stay connected while the
        // blocks kept reading zeros.
        this.#open().catch(error => {
          log.warn('The sensor could not be started:', error);
          this.#device.disconnect();
        });
      },
      onLost: () => {
        this.#measured = still;
      }
    });
  }

  dispose(): void {
    this.#device.disconnect();
  }

  getInfo() {
    const {boolean, hat, reporter} = blocksOf('gdxfor');
    const directions = {front: 'front', back: 'back', left: 'left', right: 'right'};
    return {
      id: 'gdxfor',
      name: 'Go Direct Force & Acceleration',
      ...sensorIcons,
      showStatusButton: true,
      blocks: [
        hat('whenGesture', 'when [GESTURE]', {GESTURE: choice('gestureOptions', 'shaken')}),
        hat('whenForcePushedOrPulled', 'when force sensor [PUSH_PULL]', {
          PUSH_PULL: choice('pushPullOptions', 'pushed')
        }),
        reporter('getForce', 'force'),
        '---',
        hat('whenTilted', 'when tilted [TILT]', {TILT: choice('tiltAnyOptions', 'any')}),
        boolean('isTilted', 'tilted [TILT]?', {TILT: choice('tiltAnyOptions', 'any')}),
        reporter('getTilt', 'tilt angle [TILT]', {TILT: choice('tiltOptions', 'front')}),
        '---',
        boolean('isFreeFalling', 'falling?'),
        reporter('getSpinSpeed', 'spin speed [DIRECTION]', {DIRECTION: choice('axisOptions', 'z')}),
        reporter('getAcceleration', 'acceleration [DIRECTION]', {DIRECTION: choice('axisOptions', 'x')})
      ],
      menus: {
        gestureOptions: menu('gdxfor.gesture', {
          shaken: 'shaken',
          'started falling': 'started falling',
          'turned face up': 'turned face up',
          'turned face down': 'turned face down'
        }),
        pushPullOptions: menu('gdxfor.force', {pushed: 'pushed', pulled: 'pulled'}),
        tiltOptions: menu('gdxfor.tilt', directions),
        tiltAnyOptions: menu('gdxfor.tilt', {...directions, any: 'any'}),
        axisOptions: plainMenu(['x', 'y', 'z'])
      }
    };
  }

  async #open(): Promise<void> {
    // Turns channel numbers back into the keys of `#measured`, so that a value for channel 4 lands
    // in `z`.
    const names = new Map(Object.entries(Channel).map(([name, channel]) => [channel, name]));
    const sensor = new GoDirect(
      bytes => this.#device.write(SERVICE, COMMANDS, bytes),
      (channel, value) => {
        this.#measured = {...this.#measured, [names.get(channel)!]: value};
      }
    );
    // Listening has to begin before `start`, since each of its commands waits for an answer that
    // arrives through this callback.
    await this.#device.watch(
      SERVICE,
      ANSWERS,
      bytes => {
        this.#device.expectWordWithin(SILENCE);
        sensor.receive(bytes);
      },
      false
    );
    await sensor.start(Object.values(Channel), MEASUREMENT_PERIOD);
  }

  // Force: a push counts as positive for the blocks, and as negative for the device

  getForce(): number {
    // Adding 0 turns the -0 that comes from negating a zero force into a plain 0.
    return round(-this.#measured.force) + 0;
  }

  whenForcePushedOrPulled(args: BlockArguments): boolean {
    return args.PUSH_PULL === 'pulled'
      ? this.getForce() < -PUSH
      : args.PUSH_PULL === 'pushed' && this.getForce() > PUSH;
  }

  // Movement

  whenGesture(args: BlockArguments): boolean {
    switch (args.GESTURE) {
      case 'shaken':
        return this.#acceleration > SHAKEN;
      case 'started falling':
        return this.isFreeFalling();
      case 'turned face up':
        return this.#measured.z > FLAT;
      case 'turned face down':
        return this.#measured.z < -FLAT;
      default:
        return false;
    }
  }

  /**
   * Length of the acceleration vector, whichever way the sensor is turned: about 9.8 at rest, near
   * 0 in a fall and above `SHAKEN` in a hard shake.
   */
  get #acceleration(): number {
    const {x, y, z} = this.#measured;
    return Math.hypot(x, y, z);
  }

  /** Whatever falls feels no weight. Exactly none at all means that nothing was measured yet. */
  isFreeFalling(): boolean {
    return this.#acceleration > 0 && this.#acceleration < FALLING;
  }

  getAcceleration(args: BlockArguments): number {
    // A direction that is no key of the record, such as a capital 'X', gives 0.
    return round(this.#measured[Cast.toString(args.DIRECTION) as 'x'] ?? 0);
  }

  /** In degrees a second. */
  getSpinSpeed(args: BlockArguments): number {
    // 'z' becomes `spinZ`. The stored value is in radians, so pi a second reads as 180.
    const channel = `spin${Cast.toString(args.DIRECTION).toUpperCase()}` as 'spinX';
    return round(((this.#measured[channel] ?? 0) * 180) / Math.PI);
  }

  whenTilted(args: BlockArguments): boolean {
    return this.isTilted(args);
  }

  isTilted(args: BlockArguments): boolean {
    return isTilted(this.#angles, args.TILT);
  }

  getTilt(args: BlockArguments): number {
    return this.#angles[args.TILT] ?? 0;
  }

  /**
   * Each angle sets one axis against the other two together, so it runs from -90 to 90. With x =
   * 4.9, y = 0 and z = 8.49 the first is atan2(4.9, 8.49), or 30 degrees, and the second is 0. A
   * record of zeros gives 0 for both, because `Math.atan2(0, 0)` is 0.
   */
  get #angles(): Record<string, number> {
    const {x, y, z} = this.#measured;
    const angle = (up: number, a: number, b: number): number =>
      Math.round((Math.atan2(up, Math.hypot(a, b)) * 180) / Math.PI);
    return tiltAngles(angle(x, y, z), angle(y, x, z), 'back', 'front');
  }
}

/**
 * Keeps two decimals; halves go towards the larger number, so 0.125 gives 0.13 and -0.125 gives
 * -0.12.
 */
function round(value: number): number {
  return Math.round(value * 100) / 100;
}
