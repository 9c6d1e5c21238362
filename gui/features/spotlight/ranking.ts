import {normalizeSearchText} from '../../../common/search-text';

/** How well a text fits what was typed; 0 and less: not at all. Of two that fit alike, the shorter is better. */
export const spotlightScore = (candidate: unknown, query: unknown): number =>
  scoreOf(candidate, normalizeSearchText(query));

/** `wanted` has been normalized: it may be long, and many texts are compared with it. */
export function scoreOf(candidate: unknown, wanted: string): number {
  const text = normalizeSearchText(candidate);
  if (!text || !wanted) return 0;
  if (text === wanted) return 4000;
  if (text.startsWith(wanted)) return 3200 - text.length;
  const words = text.split(/[^\p{L}\p{N}]+/u).filter(Boolean);
  if (words.some(word => word.startsWith(wanted))) return 2600 - text.length;
  if (text.includes(wanted)) return 2000 - text.length;
  const fits = (test: (word: string, piece: string) => boolean): boolean => {
    // One by one: most texts fail at the first.
    for (const [piece] of wanted.matchAll(/\S+/g)) if (!words.some(word => test(word, piece))) return false;
    return true;
  };
  if (fits((word, piece) => word.includes(piece))) return 1400 - text.length;
  if (fits(hasInOrder)) return 600 - text.length;
  const initials = words.map(word => [...word][0]).join('');
  return initials.length > 1 && initials.startsWith(wanted) ? 500 - text.length : 0;
}

/** A name is found by any part of it, further words by their beginnings: "move" does not mean "remove". */
export function scoreOfItem(name: string, words: string, wanted: string): number {
  const known = normalizeSearchText(`${name} ${words}`);
  const startsWord = (piece: string): boolean => known.startsWith(piece) || known.includes(` ${piece}`);
  return wanted.split(/\s+/).every(startsWord) ? scoreOf(known, wanted) : scoreOf(name, wanted);
}

/** "gtr" is in "gutter". */
function hasInOrder(word: string, letters: string): boolean {
  let at = 0;
  for (const letter of letters) {
    at = word.indexOf(letter, at) + 1;
    if (!at) return false;
  }
  return true;
}

/** The items that fit what was typed; the best first. */
export function rankItems<T>(items: readonly T[], scoreOfOne: (item: T) => number, bonusOf: (item: T) => number): T[] {
  const scored = items.map(item => {
    const score = scoreOfOne(item);
    return {item, score: score > 0 ? score + bonusOf(item) : 0};
  });
  return scored
    .filter(({score}) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({item}) => item);
}
