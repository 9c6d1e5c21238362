/*
 * Runs the whole update against a simulated board and a stubbed fetch, with the real flashing
 * library in between. The board collects the bytes written to it, so a test can compare them with
 * the image expected for its version. A board can also be told to refuse one command, which shows
 * how failures surface and that the connection is closed again.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {microbitFirmwareUpdate} from './microbit-firmware-update';

// Gives back the real fetch, which serve replaces.
afterEach(() => vi.unstubAllGlobals());

const CONNECT = 0x02;
const OPEN = 0x8a;
const CLOSE = 0x8b;
const WRITE = 0x8c;

/** A board at the USB port, as far as flashing needs one. */
function makeBoard(serialNumber: string, refused?: number) {
  const file: number[] = [];
  let last = 0;
  const endpoint = {endpointNumber: 1};
  return {
    file: () => new TextDecoder().decode(Uint8Array.from(file)),
    serialNumber,
    configuration: {
      interfaces: [
        {
          interfaceNumber: 4,
          alternates: [
            {
              interfaceClass: 0xff,
              endpoints: [
                {...endpoint, direction: 'in'},
                {...endpoint, direction: 'out'}
              ]
            }
          ]
        }
      ]
    },
    open: vi.fn(async () => {}),
    close: vi.fn(async () => {}),
    selectConfiguration: async () => {},
    claimInterface: async () => {},
    // Byte 0 is the command, kept for the answer that follows. In a write, byte 1 tells how many
    // bytes of the file come after it; the rest of the packet is not part of the file.
    async transferOut(_: number, data: Uint8Array) {
      last = data[0];
      if (last === WRITE) file.push(...data.subarray(2, 2 + data[1]));
    },
    async transferIn() {
      const answer = new DataView(new ArrayBuffer(64));
      answer.setUint8(0, last);
      // The second byte is 1 in answer to CONNECT and to the refused command, and 0 otherwise. The
      // tests expect a 1 after OPEN or CLOSE to end in 'Flash error'.
      answer.setUint8(1, Number(last === CONNECT || last === refused));
      return {data: answer};
    }
  };
}

const data = (digits: string): string => `:10000000${digits.repeat(16)}`;
/**
 * The sum over ':10000000' and sixteen times 11 is 0x120, so E0 is appended; with 22 it is 0x230,
 * which gives D0.
 */
const withChecksum = (record: string): string => {
  const sum = record
    .slice(1)
    .match(/../g)!
    .reduce((total, pair) => total + parseInt(pair, 16), 0);
  return record + (-sum & 0xff).toString(16).padStart(2, '0').toUpperCase();
};
const START = ':020000040000FA';
const END = ':00000001FF';
const [one, two] = [withChecksum(data('11')), withChecksum(data('22'))];
const firmware = [
  START,
  ':0400000A9900C0DEBB',
  one,
  one,
  one,
  START,
  withChecksum(':0400000A9903C0DE'),
  two,
  two,
  two,
  END,
  ''
].join('\n');
const serve = (text: string) => vi.stubGlobal('fetch', async () => new Response(text));

it('writes the image of its version onto a board', async () => {
  // The file names board 0x9903 while the serial number begins with 9904. Both are V2, so the
  // image is found by version and not by equal ids.
  serve(firmware);
  const board = makeBoard('9904360254');
  const progress: number[] = [];
  await microbitFirmwareUpdate(board, share => progress.push(share));
  expect(board.file()).toBe([START, two, two, two, END, ''].join('\n'));
  expect(progress.at(-1)).toBe(1);
  expect(board.close).toHaveBeenCalled();
});

it.each([
  ['9902000', firmware, undefined, 'Could not identify micro:bit board version'],
  ['9900000', [START, one, END].join('\n'), undefined, 'Hex file must be in universal format'],
  [
    '9903000',
    [START, ':0400000A9900C0DEBB', one, END].join('\n'),
    undefined,
    'Could not find hex file for micro:bit V2'
  ],
  ['9900000', firmware, OPEN, 'Flash error'],
  ['9900000', firmware, CLOSE, 'Flash error']
])('tells what is wrong with %s', async (serialNumber, text, refused, message) => {
  serve(text);
  const board = makeBoard(serialNumber, refused);
  await expect(microbitFirmwareUpdate(board)).rejects.toThrow(message);
  // The first three cases fail before connecting, so neither is called. The refused commands come
  // later, and there the board must be closed as often as it was opened.
  expect(board.close.mock.calls.length).toBe(board.open.mock.calls.length);
});
