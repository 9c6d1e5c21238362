/*
 * Picks the items that fit the chosen type and the search text and puts the best matches first.
 * Without search text the order of the contents stays, and with "all" the very same array comes
 * back.
 */
import {normalizeSearchText} from '../../../common/search-text';
import type {BackpackItem, BackpackItemType} from './storage/backpack-item';

export type Filter = 'all' | BackpackItemType;

/** Further words by which items are found. */
const words: Record<BackpackItemType, string> = {
  costume: 'costumes image images',
  script: 'scripts block blocks code',
  sound: 'sounds audio',
  sprite: 'sprites character characters'
};

/** Those whose name is or begins with the text come first. */
export function getFilteredContents(
  contents: readonly BackpackItem[],
  filter: Filter,
  query: string
): readonly BackpackItem[] {
  const items = filter === 'all' ? contents : contents.filter(({type}) => type === filter);
  const text = normalizeSearchText(query);
  if (!text) return items;
  // Each term must occur somewhere, in any order: "cafe char" finds the sprite "Café" through
  // "character".
  const terms = text.split(/\s+/);
  const rank = (name: string): number => {
    if (name === text) return 0;
    if (name.startsWith(text)) return 1;
    // Rank 2 has a later word that begins with the text; rank 3 matched inside a word, by
    // scattered terms or by type. Equal ranks keep their order, as sort is stable.
    return name.split(' ').some(word => word.startsWith(text)) ? 2 : 3;
  };
  return items
    .flatMap(item => {
      const name = normalizeSearchText(item.name || item.type);
      const all = `${name} ${item.type} ${words[item.type]}`;
      return terms.every(term => all.includes(term)) ? {item, rank: rank(name)} : [];
    })
    .sort((a, b) => a.rank - b.rank)
    .map(({item}) => item);
}
