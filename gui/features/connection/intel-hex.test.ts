/*
 * Checks reading, checking and splitting of hex records, mostly on records that the tests build
 * themselves. The helper record computes its checksum with hexChecksum, the function under test,
 * so literal records with known checksums stand beside it to check that function on its own. The
 * larger test mixes two boards and two block styles in one file and compares the separated images
 * line by line.
 */
import {describe, expect, it} from 'vitest';
import {
  boardIdToVersion,
  getRecordData,
  getRecordType,
  hasUniversalHexFrame,
  hexChecksum,
  separateUniversalHex,
  splitHexRecords
} from './intel-hex';

const START = ':020000040000FA';
const END = ':00000001FF';
/**
 * Puts count, address (high byte first), type and data in order and appends their checksum.
 * record(0x0f, []) sums to 15 and so ends in F1, giving ':0000000FF1'.
 */
const record = (type: number, data: number[], address = 0): string => {
  const bytes = [data.length, address >> 8, address & 255, type, ...data];
  return `:${[...bytes, hexChecksum(bytes)]
    .map(byte => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase()}`;
};
/**
 * The id fills the first two data bytes, high byte first. The other two only bring the data to the
 * four bytes that a Block Start must have.
 */
const blockStart = (id: number): string => record(0x0a, [id >> 8, id & 255, 0xc0, 0xde]);

describe('firmware files', () => {
  it('read records', () => {
    expect([hexChecksum([2, 0, 0, 4]), hexChecksum([])]).toEqual([0xfa, 0]);
    expect(getRecordType(':0400000A9900C0DEBB')).toBe(0x0a);
    expect([...getRecordData(':0400000A9900C0DEBB')]).toEqual([0x99, 0, 0xc0, 0xde]);
    expect(splitHexRecords(`${START}\r\n\r\n${END}\r\n`)).toEqual([START, END]);
    expect(() => getRecordType(record(0x0f, []))).toThrow("Record type '0F' from record ':0000000FF1' is not valid.");
    expect(() => getRecordType(':0400000A9900C0DEBC')).toThrow('damaged');
    // Between the type and the last two digits stands a lone 'X', which is no pair of digits.
    expect(() => getRecordData(':00000001XFF')).toThrow('Could not parse Intel Hex record ":00000001XFF"');
    expect([0x9901, 0x9905].map(boardId => boardIdToVersion({boardId}))).toEqual(['V1', 'V2']);
    expect(() => boardIdToVersion({boardId: 0x9902})).toThrow('Could not identify hex version');
  });

  it('are taken apart by board, be the blocks large or small', () => {
    const [a, b, c] = [[1, 2], [3, 4], [5]].map(data => record(0, data));
    const custom = record(0x0d, [7, 8], 16);
    const file = [
      START,
      blockStart(0x9900),
      a,
      record(0x0b, []),
      START,
      blockStart(0x9903),
      custom,
      record(0x0c, [0]),
      START,
      blockStart(0x9900),
      b,
      record(0x0b, []),
      record(4, [0, 1]),
      blockStart(0x9903),
      c,
      END
    ];
    // START occurs twice for 0x9900 but is written once, since the address has not changed for
    // that board in between.
    expect(separateUniversalHex(file.join('\r\n'))).toEqual([
      {boardId: 0x9900, hex: [START, a, b, END, ''].join('\n')},
      {boardId: 0x9903, hex: [START, record(0, [7, 8], 16), record(4, [0, 1]), c, END, ''].join('\n')}
    ]);
    expect(() => separateUniversalHex('')).toThrow('Empty Universal Hex.');
    expect(() => separateUniversalHex([START, a, END].join('\n'))).toThrow('Universal Hex format invalid.');
    expect(() => separateUniversalHex([START, record(0x0a, [1]), END].join('\n'))).toThrow(
      'Block Start record invalid'
    );
    expect(hasUniversalHexFrame([START, blockStart(0x9900), a])).toBe(false);
  });
});
