/*
 * Readers for the values and fixed words in a query. Each read is a generator that yields the
 * tokens which can start at a position, so that a caller can try another one if the rest of the
 * query doesn't fit. A token points back to its reader, which then supplies its value and its
 * text. optional and brackets wrap another reader, and the token of nothing stands for an input
 * left empty.
 */
import type {Option} from './block-types';
import {isNumber, plainWord, token, type Query, type Reader, type Token, type TokenReader} from './query';

/** Where typed values may end. Chinese is written without spaces. Of its wide signs, letters and digits are values. */
const TERMINATOR = /[ +\-*/=<>)\u2e80-\u9fff\uff00-\uff0d\uff0f\uff1a-\uff20\uff3b-\uff40\uff5b-\uffef]/;
const isTerminator = (query: Query, at: number): boolean => at >= query.length || TERMINATOR.test(query.text[at]);

const typed = (one: Token, query: Query): string => query.text.slice(one.start, one.end);

const nothing: TokenReader = {
  *read(_query, at) {
    yield token(nothing, at, at);
  },
  valueOf: () => undefined,
  textOf: () => ''
};

/** An input may be left as it is. */
export const optional = (reader: Reader): Reader => ({
  *read(query, at, depth) {
    // The empty token comes first, so a caller that takes tokens in order meets it before any
    // value.
    yield token(nothing, at, at);
    yield* reader.read(query, at, depth);
  }
});

/** One of several fixed texts, or how one begins where the query ends. */
export const words = (options: readonly Option[]): TokenReader => {
  const lower = options.map(({text}) => plainWord(text));
  const self: TokenReader = {
    *read(query, at) {
      const rest = query.length - at;
      for (const [i, text] of lower.entries()) {
        // With "dir" left in the query, "direction" matches as truncated and its token runs to the
        // end of the query. If nothing is left, every option that has a text matches this way.
        const isTruncated = rest < text.length && text.startsWith(query.lower.slice(at));
        if (!isTruncated && !query.lower.startsWith(text, at)) continue;
        yield token(self, at, isTruncated ? query.length : at + text.length, {
          value: options[i],
          isTruncated,
          isTelling: !query.isRestNumber(at)
        });
      }
    },
    valueOf: ({value}) => value as Option,
    textOf: ({value}) => (value as Option).text.toLowerCase()
  };
  return self;
};

/** A longer text was pasted: trying where in it the value may end would use up all that a query may read. */
const LONGEST_TYPED = 1000;

export const textLiteral: TokenReader = {
  *read(query, at) {
    // The quoted reading is offered first. The loop below still offers plain readings that include
    // the quote sign, but skips the end already used here so that it isn't yielded twice.
    const quoted = readQuoted(query.text, at);
    if (quoted) yield token(textLiteral, at, quoted.end, {value: quoted.value});
    const isPasted = query.length - at > LONGEST_TYPED;
    // For a long text the search starts at the end of its last word, which leaves hardly any ends
    // to try.
    for (let end = isPasted ? query.text.trimEnd().length : at + 1; end <= query.length; end++) {
      if (query.text[end - 1] === ' ' || end === quoted?.end) continue;
      // A value can end where ordinary characters meet terminators, in either direction. "10+5"
      // gives "10", "10+" and "10+5", but not "1".
      const isEdge = end === query.length || isTerminator(query, end - 1) !== isTerminator(query, end);
      if (!isEdge) continue;
      // Blocks take wide digits for letters.
      const plain = query.plain.slice(at, end);
      yield token(textLiteral, at, end, {value: isNumber(plain) ? plain : query.text.slice(at, end)});
    }
  },
  valueOf: ({value}) => value as string,
  textOf: typed
};

function readQuoted(text: string, at: number): {end: number; value: string} | null {
  const quote = text[at];
  if (quote !== '"' && quote !== "'") return null;
  let value = '';
  for (let i = at + 1; i < text.length; i++) {
    if (text[i] === quote) return {end: i + 1, value};
    // A backslash is dropped and the sign after it is taken as it is, so an escaped quote doesn't
    // close the text. At the very end of the query there is no such sign, and nothing is added.
    if (text[i] === '\\') i++;
    value += text[i] ?? '';
  }
  return null;
}

/** No number is longer. */
const LONGEST_NUMBER = 400;

export const numberLiteral: TokenReader = {
  *read(query, at) {
    // Tries the nearest end first and stops at the first number, so there is at most one token:
    // "10-5" gives 10. In "-5" the minus is no end, because a digit follows it.
    for (let end = at + 1; end <= Math.min(query.length, at + LONGEST_NUMBER); end++) {
      if (!isTerminator(query, end)) continue;
      const value = query.plain.slice(at, end);
      if (!isNumber(value)) continue;
      yield token(numberLiteral, at, end, {value});
      return;
    }
  },
  valueOf: ({value}) => value as string,
  textOf: typed
};

export const colorLiteral: TokenReader = {
  *read(query, at) {
    // The sign # and six hex digits make seven characters. Near the end of the query the slice is
    // shorter and fails the test.
    const value = query.plain.slice(at, at + 7);
    if (/^#[0-9a-f]{6}$/i.test(value)) yield token(colorLiteral, at, at + 7, {value});
  },
  valueOf: ({value}) => value as string,
  textOf: typed
};

/** Something in parentheses; the closing one may be missing at the end. */
export const brackets = (inner: Reader): TokenReader => {
  const self: TokenReader = {
    *read(query, at, depth) {
      if (query.plain[at] !== '(') return;
      for (const one of inner.read(query, query.skipSpaces(at + 1), depth)) {
        // Empty brackets are no value, even if the inner reader may be left empty.
        if (one.reader === nothing) continue;
        const after = query.skipSpaces(one.end);
        // Brackets count as open if the inner token is cut off or only spaces follow it. The token
        // then reaches to the end of those spaces, and otherwise includes the closing sign.
        const isOpen = one.isTruncated || after >= query.length;
        if (!isOpen && query.plain[after] !== ')') continue;
        yield token(self, at, isOpen ? after : after + 1, {
          parts: [one],
          rank: 0,
          isLegal: one.isLegal,
          isTruncated: isOpen
        });
      }
    },
    valueOf: ({parts}, query) => parts![0].reader.valueOf(parts![0], query),
    textOf({parts, start, end}, query, isCompletion) {
      const [one] = parts!;
      const text = one.reader.textOf(one, query, isCompletion);
      // The spaces typed inside the brackets are kept, so that the text still lines up with the
      // query: "( 3" becomes "( 3)". A closing sign already typed is taken out below, as the
      // template adds its own.
      const before = query.text.slice(start + 1, one.start);
      const after = query.text.slice(one.end, end).replace(/[)\uff09]/, '');
      return `(${before}${text}${after})`;
    }
  };
  return self;
};
