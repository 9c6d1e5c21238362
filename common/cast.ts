import {ColorConversion, type RgbColor} from './color-conversion';

export type ListIndex = number | 'ALL' | 'INVALID';

/** How project values are read: the same rules for the interpreter, compiled scripts and extensions. */
export class Cast {
  static readonly LIST_INVALID = 'INVALID';
  static readonly LIST_ALL = 'ALL';

  static toNumber(value: unknown): number {
    if (typeof value === 'number') return Number.isNaN(value) ? 0 : value;
    const n = readNumber(value);
    return Number.isNaN(n) ? 0 : n;
  }

  static toBoolean(value: unknown): boolean {
    if (typeof value === 'boolean') return value;
    if (typeof value === 'string') return value !== '' && value !== '0' && value.toLowerCase() !== 'false';
    return Boolean(value);
  }

  static toString(value: unknown): string {
    if (typeof value !== 'object' || value === null) return String(value);
    return Array.isArray(value) ? joinItems(value, []) : '[object Object]';
  }

  static toRgbColorList(value: unknown): [r: number, g: number, b: number] {
    const {r, g, b} = Cast.toRgbColorObject(value);
    return [r, g, b];
  }

  static toRgbColorObject(value: unknown): RgbColor {
    if (typeof value === 'string' && value.startsWith('#')) {
      return ColorConversion.hexToRgb(value) ?? {r: 0, g: 0, b: 0, a: 255};
    }
    return ColorConversion.decimalToRgb(Cast.toNumber(value));
  }

  static isWhiteSpace(value: unknown): boolean {
    return value === null || (typeof value === 'string' && value.trim().length === 0);
  }

  /** Negative when the first value is smaller, 0 when they are equal: the order behind "<", ">" and "=". */
  static compare(first: unknown, second: unknown): number {
    let a = readNumber(first);
    let b = readNumber(second);
    if (a === 0 && isNoZero(first)) a = NaN;
    if (b === 0 && isNoZero(second)) b = NaN;
    if (Number.isNaN(a) || Number.isNaN(b)) {
      const x = Cast.toString(first).toLowerCase();
      const y = Cast.toString(second).toLowerCase();
      return x < y ? -1 : x > y ? 1 : 0;
    }
    // Infinity minus itself would be NaN.
    return a === b ? 0 : a - b;
  }

  static isInt(value: unknown): boolean {
    if (typeof value === 'number') return Number.isNaN(value) || Math.floor(value) === value;
    if (typeof value === 'boolean') return true;
    return typeof value === 'string' && !value.includes('.');
  }

  /** A position from 1 to the length, or one of the two constants. */
  static toListIndex(index: unknown, length: number, acceptAll: boolean): ListIndex {
    if (typeof index !== 'number') {
      if (index === 'all') return acceptAll ? Cast.LIST_ALL : Cast.LIST_INVALID;
      if (index === 'last') return length > 0 ? length : Cast.LIST_INVALID;
      if (index === 'random' || index === 'any') {
        return length > 0 ? 1 + Math.floor(Math.random() * length) : Cast.LIST_INVALID;
      }
    }
    const position = Math.floor(Cast.toNumber(index));
    return position < 1 || position > length ? Cast.LIST_INVALID : position;
  }
}

/** As lists join themselves, which would fail for records without a prototype. What holds itself is left out there. */
function joinItems(list: readonly unknown[], around: readonly unknown[]): string {
  if (around.includes(list)) return '';
  const here = [...around, list];
  const toText = (item: unknown): string => {
    if (Array.isArray(item)) return joinItems(item, here);
    return typeof item?.toString === 'function' ? String(item) : Cast.toString(item ?? '');
  };
  return list.map(toText).join(',');
}

function readNumber(value: unknown): number {
  if (typeof value === 'object' && value !== null) return Array.isArray(value) ? Number(Cast.toString(value)) : NaN;
  return typeof value === 'symbol' ? NaN : Number(value);
}

/** Texts such as "" and "  " read as 0 but are no number to the comparison blocks. */
function isNoZero(value: unknown): boolean {
  if (typeof value !== 'string') return false;
  for (let i = 0; i < value.length; i++) {
    const code = value.charCodeAt(i);
    if (code === 48 || code === 9) return false;
  }
  return true;
}
