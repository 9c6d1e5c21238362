/** Files for microcontrollers: lines ":", count, address, type, data and checksum, two hexadecimal digits a byte. */
export const RecordType = {
  Data: 0x00,
  EndOfFile: 0x01,
  ExtendedSegmentAddress: 0x02,
  StartSegmentAddress: 0x03,
  ExtendedLinearAddress: 0x04,
  StartLinearAddress: 0x05,
  BlockStart: 0x0a,
  BlockEnd: 0x0b,
  PaddedData: 0x0c,
  CustomData: 0x0d,
  OtherData: 0x0e
} as const;

/**
 * Closes each image that is put together, since the end record of the whole file is not copied.
 */
const END = ':00000001FF';
/**
 * A colon and five bytes of two digits: count, two of address, type and checksum, with no data.
 */
const SHORTEST = 11;
/**
 * A colon and 37 bytes of two digits, which leaves room for 32 bytes of data.
 */
const LONGEST = 75;

export type MicrobitVersion = 'V1' | 'V2';
const versions: Record<number, MicrobitVersion> = {
  0x9900: 'V1',
  0x9901: 'V1',
  0x9903: 'V2',
  0x9904: 'V2',
  0x9905: 'V2',
  0x9906: 'V2'
};

/**
 * Throws for ids outside the table, NaN included, where a plain lookup would hand on undefined as
 * if it were a version.
 */
export function boardIdToVersion({boardId}: {boardId: number}): MicrobitVersion {
  if (!Object.hasOwn(versions, boardId)) throw new Error('Could not identify hex version');
  return versions[boardId];
}

/**
 * The low byte of the negated sum, so that a whole record adds up to 0 modulo 256. Bytes 2, 0, 0,
 * 4 sum to 6, and -6 & 0xff is 0xfa. No bytes give 0.
 */
export const hexChecksum = (bytes: ArrayLike<number>): number =>
  -Array.from(bytes).reduce((sum, byte) => sum + byte, 0) & 0xff;

/**
 * Empty input gives an empty array: match returns null there, which the fallback replaces. Odd
 * lengths and other characters throw.
 */
function readBytes(digits: string): Uint8Array {
  if (digits.length % 2 || /[^\da-f]/i.test(digits)) throw new Error('These are not pairs of hexadecimal digits');
  return Uint8Array.from(digits.match(/../g) ?? [], pair => parseInt(pair, 16));
}

/**
 * Answers false for damage instead of throwing. The pattern and length come first because
 * readBytes would throw on such text; a length with the colon must be odd.
 */
function isWellFormed(record: string): boolean {
  if (!/^:[\da-f]+$/i.test(record) || record.length < SHORTEST || record.length > LONGEST || record.length % 2 === 0) {
    return false;
  }
  const bytes = readBytes(record.slice(1));
  // Five bytes are not data, so the count must be the total less five. The checksum covers
  // everything before itself.
  return bytes[0] === bytes.length - 5 && hexChecksum(bytes.subarray(0, -1)) === bytes.at(-1);
}

/**
 * Checks the whole record before trusting its type, so callers also learn of a bad count or
 * checksum. The type is the fourth byte, at characters 7 and 8 after the colon, count and address.
 */
export function getRecordType(record: string): number {
  if (!isWellFormed(record)) throw new Error(`Could not parse Intel Hex record "${record}": it is damaged`);
  const digits = record.slice(7, 9);
  const type = parseInt(digits, 16);
  if (!Object.values<number>(RecordType).includes(type)) {
    throw new Error(`Record type '${digits}' from record '${record}' is not valid.`);
  }
  return type;
}

/**
 * Cuts off the nine characters before the data and the checksum's two digits after it. Count and
 * checksum are not compared here; that happens in getRecordType.
 */
export function getRecordData(record: string): Uint8Array {
  try {
    return readBytes(record.slice(9, -2));
  } catch (error) {
    throw new Error(`Could not parse Intel Hex record "${record}": ${(error as Error).message}`, {cause: error});
  }
}

export const splitHexRecords = (text: string): string[] => text.replaceAll('\r', '').split('\n').filter(Boolean);

/**
 * The length is tested first, so the three records looked at exist. A damaged one among them
 * throws rather than giving false.
 */
export const hasUniversalHexFrame = (records: readonly string[]): boolean =>
  records.length > 2 &&
  getRecordType(records[0]) === RecordType.ExtendedLinearAddress &&
  getRecordType(records[1]) === RecordType.BlockStart &&
  getRecordType(records.at(-1)!) === RecordType.EndOfFile;

/** Data meant for one kind of board, as every tool reads it. */
function toData(record: string): string {
  const bytes = readBytes(record.slice(1));
  // The type counts towards the checksum, so that has to be computed anew: ':0200100D0708D2'
  // becomes ':020010000708DF'.
  bytes[3] = RecordType.Data;
  bytes[bytes.length - 1] = hexChecksum(bytes.subarray(0, -1));
  return `:${Array.from(bytes, byte => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase()}`;
}

export interface BoardImage {
  boardId: number;
  hex: string;
}

/**
 * Takes a file apart that holds an image for each kind of board, in one block or in many. Blocks begin with the upper
 * half of their address and the board's id.
 */
export function separateUniversalHex(text: string): BoardImage[] {
  const records = splitHexRecords(text);
  if (!records.length) throw new Error('Empty Universal Hex.');
  if (!hasUniversalHexFrame(records)) throw new Error('Universal Hex format invalid.');
  const boards = new Map<number, {lines: string[]; address: string}>();
  // Replaced in the first round, since the frame check guarantees that the file opens with an
  // address followed by a Block Start.
  let board = {lines: [] as string[], address: ''};
  for (const [i, record] of records.entries()) {
    switch (getRecordType(record)) {
      case RecordType.BlockStart:
        break;
      case RecordType.ExtendedLinearAddress: {
        const next = records[i + 1] ?? '';
        // The board is known only from the record after the address, so it is read ahead;
        // otherwise the address would land in the previous board's image. An address without a
        // Block Start behind it stays with the current board.
        if (next && getRecordType(next) === RecordType.BlockStart) {
          const id = readBoardId(next);
          if (!boards.has(id)) boards.set(id, {lines: [], address: ''});
          board = boards.get(id)!;
        }
        // A board's blocks may repeat the address it already has. Comparing per board keeps the
        // line when another board's block lay in between, but only if this board's own address
        // changed.
        if (board.address !== record) board.lines.push(record);
        board.address = record;
        break;
      }
      case RecordType.Data:
      case RecordType.ExtendedSegmentAddress:
      case RecordType.StartSegmentAddress:
      case RecordType.StartLinearAddress:
        board.lines.push(record);
        break;
      case RecordType.CustomData:
        board.lines.push(toData(record));
        break;
      // Block ends, padding, other data and the end of the file belong to no image.
      default:
        break;
    }
  }
  return [...boards].map(([boardId, {lines}]) => ({boardId, hex: [...lines, END, ''].join('\n')}));
}

function readBoardId(record: string): number {
  const data = getRecordData(record);
  if (data.length !== 4) throw new Error(`Block Start record invalid: ${record}`);
  // High byte first: 0x99 and 0x03 give 0x9903.
  return (data[0] << 8) | data[1];
}
