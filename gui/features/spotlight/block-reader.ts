/*
 * Reads typed text as one particular block and turns a chosen reading back into a block instance
 * or into text. A strict reading goes through the block's parts in order, each by its own reader,
 * so blocks nest by recursion; only when that finds nothing are the beginnings of the block's
 * words matched loosely. A strict token carries its child tokens, a loose one the matched form,
 * and the value and text methods branch on this. The measuring function at the end works on
 * finished instances, not on tokens.
 */
import {isInstance, makeInstance, type BlockInstance, type Value} from './block-instance';
import {inputsOf, type BlockType, type Option, type Part} from './block-types';
import {isNumber, plainWord, token, type Query, type Reader, type Token, type TokenReader} from './query';

/** Of a block's parts, so many are read. */
const MAX_PARTS = 12;
const CHINESE = /\p{Script=Han}/u;

/** Words of a block in one of the forms that its first menu gives it. */
interface Form {
  words: string[];
  values: Value[];
}

/** Reads the text of one block with all that stands in its inputs. */
export class BlockReader implements TokenReader {
  /**
   * One reader for each entry of `type.parts`, at the same index; the truncation test and
   * `valueOf` rely on that.
   */
  readonly #readers: Reader[];
  readonly #forms: Form[];

  constructor(
    readonly type: BlockType,
    private readonly rank: number,
    readerOf: (part: Part) => Reader
  ) {
    this.#readers = type.parts.map(readerOf);
    this.#forms = formsOf(type);
  }

  *read(query: Query, at: number, depth: number): Generator<Token> {
    if (depth && !query.canNest) return;
    let isFound = false;
    for (const parts of this.#readParts(query, 0, at, depth, true)) {
      // A reading counts only if a telling part starts within the typed text. Parts that merely
      // complete the query prove nothing.
      const isTold = parts.some(({isTelling, start}) => isTelling && start < query.length);
      if (!isTold) continue;
      isFound = true;
      const isTruncated = parts.length < this.#readers.length || parts.some(part => part.isTruncated);
      yield token(this, at, query.skipSpaces(parts.at(-1)!.end), {
        parts,
        rank: this.rank,
        isTruncated,
        isLegal: parts.every(part => part.isLegal)
      });
    }
    if (!isFound) yield* this.#readLoosely(query, at);
  }

  /** Part by part; what was read before a part that the query ends in is completed by the next one alone. */
  *#readParts(query: Query, index: number, from: number, depth: number, goesOn: boolean): Generator<Token[]> {
    if (index >= MAX_PARTS || index >= this.#readers.length) return;
    const {rank} = this;
    const part = this.type.parts[index];
    const isFirstInput = typeof part !== 'string' && part.index === 0;
    // With parts "move", a number and "steps", the query "mo" leaves "move" truncated. The number
    // is then read with `goesOn` false and yielded without "steps", so `read` sees two parts of
    // three and marks the token truncated.
    for (const one of this.#readers[index].read(query, query.skipSpaces(from), depth + 1)) {
      query.tokens++;
      if (!query.canReadOn || (depth && !query.canNest)) return;
      // A negative rank switches the precedence test off. Otherwise an operand may not have a
      // higher rank than this block, and an equal rank is allowed in the first input alone: "1 - 2
      // - 3" becomes (1 - 2) - 3. A `not` behind the first part may rank higher, since it stands
      // before its own operand.
      if (rank >= 0) {
        const isNegation = index > 0 && one.reader instanceof BlockReader && one.reader.type.opcode === 'operator_not';
        // Of equal operators the left one is inside.
        if ((one.rank > rank && !isNegation) || (one.rank === rank && !isFirstInput)) continue;
      }
      // An illegal part ends the reading but is still yielded, which makes the whole token
      // illegal.
      if (!goesOn || !one.isLegal || index === this.#readers.length - 1) yield [one];
      else {
        for (const rest of this.#readParts(query, index + 1, one.end, depth, !one.isTruncated)) yield [one, ...rest];
      }
    }
  }

  /** The beginnings of some of the block's words, in their order: "go random". */
  *#readLoosely(query: Query, at: number): Generator<Token> {
    for (const form of this.#forms) {
      let last = -1;
      let isTelling = false;
      for (let place = query.skipSpaces(at); ;) {
        const make = (end: number): Token =>
          token(this, at, end, {value: {form, last}, rank: this.rank, isLoose: true});
        // Text that is used up gives one token with `last` set to -1; the earlier ones, yielded
        // while text remains, hold the index of the last matched word.
        if (place >= query.length) {
          if (isTelling) yield {...make(query.length), value: {form, last: -1}};
          break;
        }
        const end = query.wordEnd(place);
        const word = query.lower.slice(place, end);
        // Chinese is written without spaces: what was typed may stand anywhere.
        const fits = (candidate: string): boolean =>
          candidate.length >= word.length &&
          (CHINESE.test(word) ? candidate.includes(word) : candidate.startsWith(word));
        // Words may be skipped but not reordered: in "go to random position", "go random" matches
        // index 0, then 2. Numbers can match, too, but are not telling by themselves.
        last = form.words.findIndex((candidate, i) => i > last && fits(candidate));
        if (last < 0) break;
        isTelling ||= !isNumber(word);
        place = query.skipSpaces(end);
        if (place < query.length && isTelling) yield make(end);
      }
    }
  }

  valueOf(one: Token, query: Query): BlockInstance {
    if (!one.isLegal) throw new Error('Cannot create a block from an illegal token.');
    // A loose token takes its values from the form: the menu entries that shaped it, and undefined
    // for free inputs.
    if (one.isLoose) return makeInstance(this.type, (one.value as {form: Form}).form.values);
    const values = this.type.parts.flatMap((part, i): Value[] => {
      if (typeof part === 'string') return [];
      const inside = one.parts![i];
      return [inside ? inside.reader.valueOf(inside, query) : undefined];
    });
    // Labels add no value and unread inputs add undefined, so the values stay aligned with the
    // inputs and `makeInstance` can fill in menus.
    return makeInstance(this.type, values);
  }

  textOf(one: Token, query: Query, isCompletion: boolean): string {
    const typed = query.text.slice(one.start, one.end);
    if (one.isLoose) return isCompletion ? typed : (one.value as {form: Form}).form.words.join(' ');
    if (isCompletion && !one.isTruncated) return typed;
    // An illegal token shows just the parts that the query reaches, without any completion behind
    // them.
    const parts = one.isLegal ? one.parts! : one.parts!.filter(({start}) => start < query.length);
    let text = query.text.slice(one.start, parts[0]?.start);
    let before: Token | null = null;
    for (const part of parts) {
      // Typed gaps are copied as they are. Where parts touch, a space is added, but a completion
      // gets one only before parts beyond the query, so that what was typed stays unchanged.
      if (before && part.start > before.end) text += query.text.slice(before.end, part.start);
      else if (before && text && !text.endsWith(' ') && (!isCompletion || part.start >= query.length)) text += ' ';
      text += part.reader.textOf(part, query, isCompletion);
      before = part;
    }
    return text;
  }
}

function formsOf(type: BlockType): Form[] {
  let forms: Form[] = [{words: [], values: []}];
  let hasMenu = false;
  const add =
    (text: string, value?: Option) =>
    ({words, values}: Form): Form => ({
      words: [...words, ...plainWord(text).split(' ')],
      values: value ? [...values, value] : values
    });
  for (const part of type.parts) {
    if (typeof part === 'string') forms = forms.map(add(part));
    else if (part.kind === 'choice' && part.options.length) {
      // Only the first menu with entries multiplies the forms; later ones give their first entry.
      // Menus of 3 and 4 entries make 3 forms, not 12.
      const options = hasMenu ? part.options.slice(0, 1) : part.options;
      forms = forms.flatMap(form => options.map(option => add(option.text, option)(form)));
      hasMenu = true;
    } else forms = forms.map(({words, values}) => ({words, values: [...values, undefined]}));
  }
  return forms;
}

export interface Lengths {
  characters: number;
  pieces: number;
}

/**
 * How much text and how many parts a block has: the shorter reading is the better one. Typed text in a free input
 * counts a hundredfold, so that readings rank first in which the text matched words.
 */
export function measure({type, values}: BlockInstance): Lengths {
  const inputs = inputsOf(type);
  // Starts with one space between neighbouring parts. "move", 10 and "steps" have 2 + 4 + 5 + 2 =
  // 13 characters and 3 pieces; a nested block adds its own counts to both.
  const total = {characters: type.parts.length - 1, pieces: type.parts.length};
  for (const part of type.parts) if (typeof part === 'string') total.characters += part.length;
  for (const [i, value] of values.entries()) {
    const input = inputs[i];
    if (value === undefined) continue;
    if (isInstance(value)) {
      const inside = measure(value);
      total.characters += inside.characters;
      total.pieces += inside.pieces;
    } else if (typeof value === 'object') total.characters += value.text.length;
    else total.characters += value.length * (input.kind === 'text' && value !== input.start ? 100 : 1);
  }
  return total;
}
