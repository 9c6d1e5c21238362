import {ParseError} from './parse-error';
import type {SourceParser} from './source-parser';
import type {Json, NumberValue} from './syntax';

const NUMBER = /-?(?:\d+(?:\.\d+)?|\.\d+)(?:[eE](?=[\d+-])[+-]?\d*)?/y;

/** Directly at the cursor. */
export function parseNumberLiteral(source: SourceParser): NumberValue {
  NUMBER.lastIndex = source.snapshot();
  const raw = NUMBER.exec(source.text)?.[0];
  if (raw === undefined) {
    if (source.peek() === '-') source.next();
    return source.failExpecting('a number');
  }
  source.restore(source.snapshot() + raw.length);
  return {type: 'number', value: Number(raw), raw};
}

/** Of a place, a size or the like: projects have no infinite ones. */
export function parseFiniteNumber(source: SourceParser): number {
  const {value, raw} = parseNumberLiteral(source);
  return Number.isFinite(value) ? value : source.fail(`${raw} is too large a number`);
}

/** What these letters mean behind a backslash. Other characters mean themselves there. */
export const ESCAPES: Record<string, string> = {n: '\n', t: '\t', r: '\r'};
/** What a string consists of, up to its end, a line break or an escape. */
const PLAIN_TEXT = /[^"\\\n]*/y;

/** Answers the text. Three quotes open a string without escapes that may span lines. */
export function parseStringLiteral(source: SourceParser): string {
  source.skipWS();
  if (source.peek() !== '"') source.failExpecting('a "quoted string"');
  const {text} = source;
  const start = source.snapshot();
  if (source.isAt('"""')) {
    const end = text.indexOf('"""', start + 3);
    if (end < 0) {
      source.fail(
        `this """ string never closes - missing the ending '"""'`,
        'triple-quoted strings are raw: no escapes, closed by """'
      );
    }
    source.restore(end + 3);
    return text.slice(start + 3, end);
  }
  let at = start + 1;
  let result = '';
  for (;;) {
    PLAIN_TEXT.lastIndex = at;
    const plain = PLAIN_TEXT.exec(text)![0];
    result += plain;
    at += plain.length;
    source.restore(at);
    const end = text[at];
    if (end === '"') break;
    if (end === '\n') {
      source.fail(
        `this string never closes - missing the ending '"' before the end of the line`,
        'strings cannot contain raw line breaks; use \\n for a newline character'
      );
    }
    if (end === undefined || at + 1 >= text.length) {
      source.fail(
        `this string never closes - missing the ending '"'`,
        'strings use double quotes: "like this"; escape inner quotes as \\"'
      );
    }
    const escaped = text[at + 1];
    result += ESCAPES[escaped] ?? escaped;
    at += 2;
  }
  source.next();
  return result;
}

/** At "[" or "{". */
export function readJSONValue(source: SourceParser): Json {
  const start = source.snapshot();
  skipBalancedJSON(source);
  try {
    return JSON.parse(source.text.slice(start, source.snapshot()));
  } catch (error) {
    source.restore(start);
    throw new ParseError((error as Error).message);
  }
}

/** Moves behind the closing bracket. Brackets of the other kind are inside, so that only one kind counts. */
function skipBalancedJSON(source: SourceParser): void {
  const {text} = source;
  const open = source.peek();
  const close = open === '[' ? ']' : '}';
  let depth = 0;
  for (let at = source.snapshot(); at < text.length; at++) {
    const c = text[at];
    if (c === '"') {
      for (at++; at < text.length && text[at] !== '"'; at++) if (text[at] === '\\') at++;
    } else if (c === open) {
      depth++;
    } else if (c === close && --depth === 0) {
      source.restore(at + 1);
      return;
    }
  }
  source.fail(`this JSON ${open === '[' ? 'array' : 'object'} never closes - missing '${close}'`);
}
