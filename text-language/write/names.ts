import {keywords} from '../words';

/** Words that mean something else where a value may stand, or behind one. */
const RESERVED = new Set(
  (
    'true false null shadow var list broadcast arg vars menu at for fallthrough else import field warp color returns ' +
    'not round raw'
  ).split(' ')
);

export const isIdentifier = (text: string): boolean => /^[A-Za-z_][A-Za-z0-9_]*$/.test(text);
export const isReserved = (name: string): boolean => RESERVED.has(name);
/** Whether a variable or list of this name may be written without quotes. */
export const isFreeName = (name: string): boolean => isIdentifier(name) && !RESERVED.has(name) && !keywords.has(name);

const ESCAPES: Record<string, string> = {'"': '\\"', '\\': '\\\\', '\n': '\\n', '\r': '\\r', '\t': '\\t'};

/** A text in quotes. The language has no other escapes: all other characters stand as they are. */
export function quote(text: string): string {
  return /["\\\n\r\t]/.test(text) ? `"${text.replace(/["\\\n\r\t]/g, c => ESCAPES[c])}"` : `"${text}"`;
}

export const bareOrQuoted = (name: string, isBare: boolean): string => (isBare ? name : quote(name));

/** The name of an input or field in front of its value. */
export const keyText = (key: string): string => (isIdentifier(key) ? key : `[${quote(key)}]`);

/** A number of the project, such as a position. */
export function numberText(value: unknown): string {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? String(number) : '0';
}

const NUMBER = /^-?(\d+(\.\d+)?|\.\d+)([eE][+-]?\d+)?$/;
export const isNumberText = (text: string): boolean => NUMBER.test(text);
