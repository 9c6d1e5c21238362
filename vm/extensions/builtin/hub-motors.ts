import {clamp} from '../../../common/numbers';
import {wait} from './ble-device';

/** A motor on a hub: what the blocks set, sent as one power from -100 to 100. */
export class HubMotor {
  #power = 100;
  #direction = 1;
  #isOn = false;
  /** Grows with each order, so that a timed one ends only itself. */
  #order = 0;

  constructor(private readonly send: (power: number) => void) {}

  setPower(power: number): void {
    this.#power = clamp(power, 0, 100);
  }

  get power(): number {
    return Math.round(this.#power * this.#direction);
  }

  turn(direction: 'this way' | 'that way' | 'reverse'): void {
    this.#direction = direction === 'reverse' ? -this.#direction : direction === 'this way' ? 1 : -1;
    if (this.#isOn) this.start();
  }

  start(): void {
    this.#order++;
    this.#isOn = true;
    this.send(this.power);
  }

  stop(): void {
    this.#order++;
    this.#isOn = false;
    this.send(0);
  }

  async run(seconds: number): Promise<void> {
    this.start();
    const order = this.#order;
    await wait(clamp(seconds, 0, 15));
    if (order === this.#order) this.stop();
  }
}

/** A hue from 0 to 100 as red, green and blue from 0 to 255. */
export function hueToRgb(hue: number): [r: number, g: number, b: number] {
  const part = (shift: number): number => {
    const position = ((((hue / 100) * 6 + shift) % 6) + 6) % 6;
    return Math.round(255 * clamp(Math.min(position, 4 - position), 0, 1));
  };
  return [part(2), part(0), part(4)];
}
