/** The serialised objects of a Scratch 1 file: a table of them, whose members are values or refer to the table. */

export interface Point {
  x: number;
  y: number;
}
export interface Form {
  width: number;
  height: number;
  depth: number;
  bits: Uint8Array;
  isPacked: boolean;
  colors: number[] | null;
}
/** An object of one of Scratch's own classes, with its members by position. */
export interface ClassObject {
  classId: number;
  fields: unknown[];
}

const REFERENCE = 99;
/** In a picture's table of colours: nothing to see. */
export const TRANSPARENT = -1;
const MAX_OBJECTS = 1_000_000;

export class Dictionary {
  constructor(public entries: Array<[key: unknown, value: unknown]>) {}
}

class Reference {
  constructor(readonly index: number) {}
}

const macRoman = new TextDecoder('macintosh');
const utf8 = new TextDecoder();

export class ByteReader {
  private readonly view: DataView;
  constructor(
    private readonly bytes: Uint8Array,
    public at = 0
  ) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  uint8(): number {
    return this.view.getUint8(this.at++);
  }
  int16(): number {
    return this.view.getInt16(this.skip(2));
  }
  uint16(): number {
    return this.view.getUint16(this.skip(2));
  }
  int32(): number {
    return this.view.getInt32(this.skip(4));
  }
  uint32(): number {
    return this.view.getUint32(this.skip(4));
  }
  float64(): number {
    return this.view.getFloat64(this.skip(8));
  }

  take(length: number): Uint8Array {
    if (this.at + length > this.bytes.length) throw new RangeError('The file ends too early.');
    return this.bytes.subarray(this.at, (this.at += length));
  }

  private skip(length: number): number {
    this.at += length;
    return this.at - length;
  }
}

/** Reads one store; answers its first object, from which all others hang. */
export function readObjectStore(reader: ByteReader): unknown {
  if (utf8.decode(reader.take(10)) !== 'ObjS\u0001Stch\u0001') throw new Error('The file is not a Scratch 1 project.');
  const count = reader.uint32();
  if (count > MAX_OBJECTS) throw new Error('The file says that it holds more objects than a project can have.');
  const table: unknown[] = [];
  for (let i = 0; i < count; i++) table.push(readObject(reader));
  const resolve = (value: unknown): unknown => (value instanceof Reference ? table[value.index - 1] : value);
  // References may point forwards, so members are set when the table is whole.
  for (const object of table) {
    if (Array.isArray(object))
      object.forEach((member, i) => {
        object[i] = resolve(member);
      });
    else if (isClassObject(object)) object.fields = object.fields.map(resolve);
    else if (object instanceof Dictionary)
      object.entries = object.entries.map(pair => pair.map(resolve) as [unknown, unknown]);
  }
  return table[0];
}

export function isClassObject(value: unknown): value is ClassObject {
  return typeof value === 'object' && value !== null && 'classId' in value;
}

/** Points, rectangles and pictures have members that may refer to the table, as Scratch's own classes do. */
const MEMBERS: Record<number, number> = {32: 2, 33: 4, 34: 5, 35: 6};
const FORMS = [34, 35];

function readObject(reader: ByteReader): unknown {
  const classId = reader.uint8();
  if (classId < REFERENCE) return readFixed(reader, classId);
  const [, length] = [reader.uint8(), reader.uint8()];
  return {classId, fields: Array.from({length}, () => readField(reader))};
}

function readField(reader: ByteReader): unknown {
  const classId = reader.uint8();
  if (classId !== REFERENCE) return readFixed(reader, classId);
  return new Reference((reader.uint8() << 16) | reader.uint16());
}

function readFixed(reader: ByteReader, classId: number): unknown {
  const members = (length: number): unknown[] => {
    const list: unknown[] = [];
    // Not made in one go: a damaged count must run into the file's end, not into the memory's.
    for (let i = 0; i < length; i++) list.push(readField(reader));
    return list;
  };
  switch (classId) {
    case 1:
      return null;
    case 2:
      return true;
    case 3:
      return false;
    case 4:
      return reader.int32();
    case 5:
      return reader.int16();
    case 6:
    case 7: {
      const digits = reader.take(reader.uint16());
      const value = digits.reduceRight((sum, digit) => sum * 256 + digit, 0);
      return classId === 6 ? value : -value;
    }
    case 8:
      return reader.float64();
    case 9:
    case 10:
      return macRoman.decode(reader.take(reader.uint32()));
    case 11:
      return reader.take(reader.uint32());
    case 12:
      return reader.take(2 * reader.uint32());
    case 13:
      return reader.take(4 * reader.uint32());
    case 14:
      return utf8.decode(reader.take(reader.uint32()));
    case 20:
    case 21:
    case 22:
    case 23:
      return members(reader.uint32());
    case 24:
    case 25: {
      const pairs = members(2 * reader.uint32());
      return new Dictionary(pairs.flatMap((key, i) => (i % 2 ? [] : [[key, pairs[i + 1]]])));
    }
    case 30:
    case 31: {
      const color = reader.uint32();
      if (classId === 31 && reader.uint8() === 0) return TRANSPARENT;
      const part = (shift: number): number => ((color >> shift) & 0x3ff) >> 2;
      return (part(20) << 16) | (part(10) << 8) | part(0);
    }
  }
  if (!Object.hasOwn(MEMBERS, classId)) throw new Error(`The file holds an object of the unknown class ${classId}.`);
  return {classId, fields: members(MEMBERS[classId])};
}

export function toPoint(value: unknown): Point {
  const [x, y] = isClassObject(value) ? (value.fields as number[]) : [0, 0];
  return {x: Number(x) || 0, y: Number(y) || 0};
}

export function toForm(value: unknown): Form | null {
  if (!isClassObject(value) || !FORMS.includes(value.classId)) return null;
  const [width, height, depth, , bits, colors] = value.fields as [number, number, number, unknown, unknown, unknown];
  if (!(bits instanceof Uint8Array)) return null;
  // A plain bitmap has one word for every 32 bits of a row; everything else is packed.
  const isPacked = bits.length !== 4 * Math.ceil((width * depth) / 32) * height;
  return {width, height, depth, bits, isPacked, colors: Array.isArray(colors) ? (colors as number[]) : null};
}
