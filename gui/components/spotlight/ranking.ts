import {normalizeSearchText} from '../../../common/search-text';

/** How well a text fits what was typed; 0 and less: not at all. Of two that fit alike, the shorter is better. */
export function spotlightScore(candidate: unknown, query: unknown): number {
  const text = normalizeSearchText(candidate);
  const wanted = normalizeSearchText(query);
  if (!text || !wanted) return 0;
  if (text === wanted) return 4000;
  if (text.startsWith(wanted)) return 3200 - text.length;
  const words = text.split(/[^\p{L}\p{N}]+/u).filter(Boolean);
  if (words.some(word => word.startsWith(wanted))) return 2600 - text.length;
  if (text.includes(wanted)) return 2000 - text.length;
  const pieces = wanted.split(/\s+/);
  const fits = (test: (word: string, piece: string) => boolean): boolean =>
    pieces.every(piece => words.some(word => test(word, piece)));
  if (fits((word, piece) => word.includes(piece))) return 1400 - text.length;
  if (fits(hasInOrder)) return 600 - text.length;
  const initials = words.map(word => [...word][0]).join('');
  return initials.length > 1 && initials.startsWith(wanted) ? 500 - text.length : 0;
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

/** The items that fit, the best first. */
export function rankItems<T>(
  items: readonly T[],
  query: string,
  textOf: (item: T) => string,
  bonusOf: (item: T) => number
): T[] {
  const scored = items.map(item => {
    const score = spotlightScore(textOf(item), query);
    return {item, score: score > 0 ? score + bonusOf(item) : 0};
  });
  return scored
    .filter(({score}) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({item}) => item);
}
