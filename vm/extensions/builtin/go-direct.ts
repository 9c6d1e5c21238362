/**
 * Speaks the message format of Go Direct sensors through two callbacks: `write` carries bytes out
 * and `onValue` takes each measured number. `start` sends three commands in turn, each waiting
 * until `receive` sees an answer with the same counter or the time runs out. `receive` also joins
 * the pieces of measurement messages, which `#readValues` then splits into values. `#answered`
 * holds a single waiting command, so commands must not overlap.
 */
const START_OF_COMMAND = 0x58;
const MEASUREMENT = 0x20;
/** Kinds of measurements: the channels as 16 or as 32 bits, then the values of each. */
const SHORT_MASK = 6;
const LONG_MASK = 7;
const Command = {
  INIT: [
    0x1a, 0xa5, 0x4a, 0x06, 0x49, 0x07, 0x48, 0x08, 0x47, 0x09, 0x46, 0x0a, 0x45, 0x0b, 0x44, 0x0c, 0x43, 0x0d, 0x42,
    0x0e, 0x41
  ],
  PERIOD: [0x1b, 0xff, 0x00],
  START: [0x18, 0xff, 0x01]
};
const MOST_BYTES = 20;
const ANSWER_TIMEOUT = 5000;

const long = (value: number): number[] => [
  value & 0xff,
  (value >> 8) & 0xff,
  (value >> 16) & 0xff,
  (value >> 24) & 0xff
];

/** The language of Go Direct sensors, which measure several things at once and number them from 0. */
export class GoDirect {
  #counter = 0xff;
  #answered: ((counter: number) => void) | null = null;
  /** Longer messages arrive in pieces. */
  #received: number[] = [];

  constructor(
    private readonly write: (bytes: number[]) => Promise<void>,
    private readonly onValue: (channel: number, value: number) => void
  ) {}

  async start(channels: readonly number[], milliseconds: number): Promise<void> {
    // One bit for each channel: channels 1 to 7 give 0xfe.
    const mask = channels.reduce((bits, channel) => bits | (1 << channel), 0);
    await this.#send(Command.INIT);
    await this.#send([...Command.PERIOD, ...long(milliseconds * 1000), 0, 0, 0, 0]);
    await this.#send([...Command.START, ...long(mask), 0, 0, 0, 0, 0, 0, 0, 0]);
  }

  async #send(command: readonly number[]): Promise<void> {
    const counter = (this.#counter = (this.#counter - 1) & 0xff);
    const bytes = [START_OF_COMMAND, command.length + 4, counter, 0, ...command];
    // The checksum is the low byte of the sum, taken while its own place still holds 0.
    bytes[3] = bytes.reduce((sum, byte) => sum + byte, 0) & 0xff;
    // Set up before writing, so that a quick answer already finds the command waiting.
    const answered = new Promise<void>((resolve, reject) => {
      const timeout = setTimeout(() => reject(new Error('The sensor does not answer')), ANSWER_TIMEOUT);
      this.#answered = other => {
        if (other !== counter) return;
        clearTimeout(timeout);
        resolve();
      };
    });
    // The first command has 25 bytes with its head, so it goes out as 20 and 5.
    for (let i = 0; i < bytes.length; i += MOST_BYTES) await this.write(bytes.slice(i, i + MOST_BYTES));
    return answered;
  }

  receive(piece: Uint8Array): void {
    this.#received.push(...piece);
    if (this.#received.length < this.#received[1]) return;
    const message = Uint8Array.from(this.#received);
    this.#received = [];
    if (message[0] === MEASUREMENT) this.#readValues(new DataView(message.buffer));
    else this.#answered?.(message[5]);
  }

  #readValues(view: DataView): void {
    const kind = view.getUint8(4);
    if (kind !== SHORT_MASK && kind !== LONG_MASK) return;
    const mask = kind === SHORT_MASK ? view.getUint16(5, true) : view.getUint32(5, true);
    // Rising order matters, because the values of a round are matched to the channels by position
    // alone.
    const channels = Array.from({length: 32}, (_, channel) => channel).filter(channel => mask & (1 << channel));
    // The number of rounds stands two bytes before the first value: at 7 after a 16-bit mask, at 9
    // after a 32-bit one.
    let at = kind === SHORT_MASK ? 9 : 11;
    for (let rounds = view.getUint8(at - 2); rounds > 0; rounds--) {
      for (const channel of channels) {
        this.onValue(channel, view.getFloat32(at, true));
        at += 4;
      }
    }
  }
}
