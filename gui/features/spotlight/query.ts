import {withoutFullWidth} from '../../../common/full-width';
import type {Value} from './block-instance';

/** One text that is being read, and how far its reading may still go. */
export class Query {
  static readonly MAX_RESULTS = 1000;
  static readonly MAX_TOKENS = 8000;
  static readonly TIME = 250;

  readonly text: string;
  /** As long as the text, for comparing: an input method may have written wide signs. */
  readonly plain: string;
  readonly lower: string;
  tokens = 0;
  results = 0;
  #isLate = false;
  readonly #end = performance.now() + Query.TIME;
  readonly #numeric = new Map<number, boolean>();
  readonly #wordEnds = new Map<number, number>();

  constructor(text: string) {
    this.text = text.replaceAll('\u00a0', ' ');
    this.plain = withoutFullWidth(this.text);
    this.lower = this.plain.toLowerCase();
  }

  get length(): number {
    return this.text.length;
  }

  /** Looked at inside of readings too: a single one can be long. */
  get isLate(): boolean {
    return (this.#isLate ||= performance.now() > this.#end);
  }
  get canReadOn(): boolean {
    return this.tokens < Query.MAX_TOKENS && !this.isLate;
  }
  get canNest(): boolean {
    return this.canReadOn && this.results < Query.MAX_RESULTS;
  }

  /** The first place from here on that is not a space. */
  skipSpaces(at: number): number {
    while (this.text[at] === ' ') at++;
    return at;
  }

  /** Every block asks for the same few. */
  wordEnd(at: number): number {
    let end = this.#wordEnds.get(at);
    if (end === undefined) {
      end = this.text.indexOf(' ', at);
      if (end < 0) end = this.length;
      this.#wordEnds.set(at, end);
    }
    return end;
  }

  /** Whether all the rest reads as a number. Right after a value, a sign is an operator: "1+1". */
  isRestNumber(at: number): boolean {
    if (at > 0 && '+-'.includes(this.plain[at]) && this.text[at - 1] !== ' ') return false;
    let known = this.#numeric.get(at);
    if (known === undefined) this.#numeric.set(at, (known = isNumber(this.plain.slice(at))));
    return known;
  }
}

/** How the words of blocks are compared with the text. */
export const plainWord = (text: string): string => withoutFullWidth(text).toLowerCase();

export const isNumber = (text: string): boolean => !Number.isNaN(Number(text));

/** A piece of the text, read as something. */
export interface Token {
  start: number;
  end: number;
  /** Who made it, and knows what it stands for. */
  reader: TokenReader;
  value?: unknown;
  /** What stands inside, from left to right. */
  parts?: readonly Token[];
  /** The rank of its operator; -1 for everything else. */
  rank: number;
  /** It may become a block. */
  isLegal: boolean;
  /** The text ends inside it. */
  isTruncated: boolean;
  /** Words tell which block is meant, values do not. */
  isTelling: boolean;
  /** Only some of the block's words were typed. */
  isLoose: boolean;
}

export interface Reader {
  read(query: Query, at: number, depth: number): Iterable<Token>;
}

export interface TokenReader extends Reader {
  /** What the token means as a value of an input. */
  valueOf(token: Token, query: Query): Value;
  /** The whole text that it stands for, or as far as it continues what was typed. */
  textOf(token: Token, query: Query, isCompletion: boolean): string;
}

export const token = (reader: TokenReader, start: number, end: number, more: Partial<Token> = {}): Token => ({
  start,
  end,
  reader,
  rank: -1,
  isLegal: true,
  isTruncated: false,
  isTelling: false,
  isLoose: false,
  ...more
});

/**
 * Several readers for one place. What has been read at a place is kept and read again from there. This also ends the
 * circle of blocks that begin with an input: the inner reading gets what the outer one has found so far.
 */
export class Group implements Reader {
  readonly #members: Array<{reader: Reader; isKept: boolean; isLegal: boolean}> = [];
  #query: Query | null = null;
  #known = new Map<number, Array<Token | Reader>>();

  /** `isKept` for readers of tokens; groups keep their own. */
  add(reader: Reader, isKept: boolean, isLegal = true): this {
    this.#members.push({reader, isKept, isLegal});
    return this;
  }

  *read(query: Query, at: number, depth: number): Generator<Token> {
    if (this.#query !== query) {
      this.#query = query;
      this.#known = new Map();
    }
    const known = this.#known.get(at);
    if (known) {
      // It may still grow meanwhile.
      for (let i = 0; i < known.length; i++) {
        const entry = known[i];
        if ('read' in entry) yield* entry.read(query, at, depth);
        else yield entry;
      }
      return;
    }
    const found: Array<Token | Reader> = [];
    this.#known.set(at, found);
    for (const {reader, isKept, isLegal} of this.#members) {
      const own = isLegal ? reader : illegal(reader);
      if (!isKept) found.push(own);
      for (const one of own.read(query, at, depth)) {
        if (isKept) found.push(one);
        yield one;
      }
    }
  }
}

const illegal = (reader: Reader): Reader => ({
  *read(query, at, depth) {
    for (const one of reader.read(query, at, depth)) yield {...one, isLegal: false};
  }
});
