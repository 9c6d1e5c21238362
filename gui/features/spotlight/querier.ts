/*
 * Builds a web of readers from the palette's block types once, then lets it read each text and
 * sorts what comes back. The groups hold block readers by shape and refer to each other, which is
 * how blocks nest. For a text, the root group reads a fresh Query, which carries the limits of
 * time and tokens, and tokens that reach the end of the text are kept. Those that cannot become a
 * block give at most a completion; the others lose duplicates and misread free text before they
 * are measured and sorted.
 */
import {withoutFullWidth} from '../../../common/full-width';
import type {BlockInstance} from './block-instance';
import {BlockReader, measure} from './block-reader';
import type {BlockShape, BlockType, Part} from './block-types';
import {brackets, colorLiteral, numberLiteral, optional, textLiteral, words} from './literals';
import {Group, isNumber, Query, type Reader, type Token, type TokenReader} from './query';

/** From the operator that binds tightest. */
const operators = [
  'operator_join',
  'operator_round',
  'operator_mathop',
  'operator_mod',
  'operator_divide',
  'operator_multiply',
  'operator_subtract',
  'operator_add',
  'operator_equals',
  'operator_lt',
  'operator_gt',
  'operator_or',
  'operator_and',
  'operator_not'
];
/**
 * operator_join gets 1 and operator_not 14. For a type outside the list indexOf gives -1, the sum
 * is 0, and that turns into -1.
 */
const rankOf = ({opcode}: BlockType): number => operators.indexOf(opcode) + 1 || -1;

/** A block that the whole text may stand for. */
export interface Reading {
  block: BlockInstance;
  /** The block's whole text. */
  text: string;
  /** The query, as it would go on. */
  completion: string;
}

export interface Answer {
  readings: Reading[];
  /** When there are none: how the text would go on to something that is no block. */
  completion: string | null;
  /** There may be more. */
  isLimited: boolean;
}

/** Reads texts like "say hello for 2 seconds" as blocks of the palette. */
export function makeQuerier(types: readonly BlockType[]): (text: string) => Answer {
  // Built once and used for all texts: a group forgets what it has kept as soon as it meets
  // another Query.
  const blocks = readerOfBlocks(types);
  return text => ask(blocks, text);
}

function readerOfBlocks(types: readonly BlockType[]): Reader {
  const of = {round: new Group(), boolean: new Group(), hat: new Group(), stack: new Group()};
  const condition = new Group();
  // A condition has no literal of its own. Round blocks are read here too, but their tokens come
  // out marked as not legal.
  condition.add(of.boolean, false).add(brackets(condition), true).add(of.round, false, false);
  const values = (literal: Reader): Group => {
    const group = new Group();
    return group.add(literal, true).add(of.round, false).add(of.boolean, false).add(brackets(group), true);
  };
  const readers: Record<string, Reader> = {
    text: optional(values(textLiteral)),
    number: optional(values(numberLiteral)),
    boolean: optional(condition),
    blocks: optional(of.stack),
    color: optional(colorLiteral)
  };
  const readerOf = (part: Part): Reader => {
    if (typeof part === 'string') return words([{value: part, text: part}]);
    if (part.kind !== 'choice') return readers[part.kind];
    const menu = words(part.options);
    return part.isShadow ? new Group().add(menu, true).add(of.round, false) : menu;
  };
  // An operator finds those that bind tighter already read.
  const inOrder = [...types].sort((a, b) => rankOf(a) - rankOf(b));
  const groups: Record<BlockShape, Group> = {...of, end: of.stack};
  // Types without a rank (-1) come first, then 1 to 14. A group asks its members in the order they
  // were added, so this order must stay. The readers above already hold these groups, still empty
  // until here.
  for (const type of inOrder) groups[type.shape].add(new BlockReader(type, rankOf(type), readerOf), true);
  return new Group().add(of.stack, false).add(of.boolean, false).add(of.round, false).add(of.hat, false);
}

function ask(blocks: Reader, text: string): Answer {
  const query = new Query(text);
  if (!text.trim()) return {readings: [], completion: null, isLimited: false};
  const found = new Map<string, Token>();
  /** By block: several may have the words, each of them once. */
  const loose = new Map<TokenReader, Token>();
  let completion: string | null = null;
  for (const one of blocks.read(query, 0, 0)) {
    if (query.isLate) break;
    // A token that stops earlier stands for a part of the text and is dropped, though it counts as
    // a result below.
    if (one.end >= query.length) {
      const shown = one.reader.textOf(one, query, true);
      if (!one.isLegal) {
        if (completion === null || shown.length < completion.length) completion = shown;
      } else if (one.isLoose) {
        if (!loose.has(one.reader)) loose.set(one.reader, one);
      } else if (!found.has(shown)) found.set(shown, one);
    }
    query.results++;
    if (!query.canReadOn) break;
  }
  // The loop does not end at MAX_RESULTS; from there on canNest is false, so readings may be
  // lacking all the same.
  const isLimited = !query.canReadOn || query.results >= Query.MAX_RESULTS;
  const others = [...loose.values()].map((one): [string, Token] => [one.reader.textOf(one, query, true), one]);
  const tokens = withoutMisread([...found, ...others.filter(([shown]) => !found.has(shown))], query);
  const readings = tokens
    .map(([shown, one]): Reading & {lengths: ReturnType<typeof measure>} => {
      const block = one.reader.valueOf(one, query) as BlockInstance;
      return {block, text: one.reader.textOf(one, query, false), completion: shown, lengths: measure(block)};
    })
    .sort((a, b) => a.lengths.characters - b.lengths.characters || a.lengths.pieces - b.lengths.pieces);
  return {readings, completion: readings.length ? null : completion, isLimited};
}

/** Text that another reading took for words of a block is no free text. */
function withoutMisread(found: Array<[string, Token]>, query: Query): Array<[string, Token]> {
  // One byte for each character. If one reading of "say hello for 2 seconds" has "for" as a word,
  // 10 to 12 are marked, and a reading whose free text runs from 4 to the end is dropped.
  const covered = new Uint8Array(query.length);
  const isText = (leaf: Token): boolean => leaf.reader === textLiteral;
  for (const [, one] of found) {
    for (const leaf of leaves(one)) {
      if (!leaf.isLoose && !leaf.isTruncated && !isText(leaf)) covered.fill(1, leaf.start, leaf.end);
    }
  }
  // Free text that is a number stays, even where it overlaps marked characters.
  return found.filter(
    ([, one]) =>
      !leaves(one).some(
        leaf =>
          isText(leaf) &&
          !isNumber(withoutFullWidth(leaf.value as string)) &&
          covered.subarray(leaf.start, leaf.end).includes(1)
      )
  );
}

const leaves = (one: Token): Token[] => (one.parts?.length ? one.parts.flatMap(leaves) : [one]);
