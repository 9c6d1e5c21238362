import {normalizeSearchText} from '../common/search-text';
import type {Listed} from './listed';
import {manifestText} from './texts';

type Weighted = ReadonlyArray<readonly [weight: number, texts: readonly string[]]>;
interface Item {
  words: Array<{word: string; weight: number}>;
}

/** A term at the beginning of a word counts so much more than inside it. */
const BEGINNING = 1.5;

const wordsOf = (text: string): string[] =>
  normalizeSearchText(text)
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);

/** Finds items that hold every word of a query, the best first. */
export class AddonSearch {
  readonly #items: Item[];

  constructor(items: readonly Weighted[]) {
    this.#items = items.map(texts => ({
      words: texts.flatMap(([weight, list]) => list.flatMap(text => wordsOf(text).map(word => ({word, weight}))))
    }));
  }

  search(query: string): Array<{index: number; score: number}> {
    const terms = wordsOf(query);
    return this.#items
      .flatMap(({words}, index) => {
        const scores = terms.map(term =>
          Math.max(
            0,
            ...words.map(({word, weight}) =>
              word.startsWith(term) ? weight * BEGINNING : word.includes(term) ? weight : 0
            )
          )
        );
        return scores.every(score => score > 0) ? {index, score: scores.reduce((sum, score) => sum + score, 0)} : [];
      })
      .sort((a, b) => b.score - a.score);
  }
}

const MOST_RESULTS = 20;

/** The addons that a search text means, the best first. `tagLabel` tells how the page calls a tag. */
export function findAddons(query: string, addons: readonly Listed[], tagLabel: (tag: string) => string): Listed[] {
  const search = new AddonSearch(addons.map(addon => textsOf(addon, tagLabel)));
  return search
    .search(query)
    .slice(0, MOST_RESULTS)
    .map(({index}) => addons[index]);
}

/** All by which an addon can be found, in English and in the page's language. */
function textsOf({id, manifest}: Listed, tagLabel: (tag: string) => string): Weighted {
  const {name, description, tags, settings = [], info = [], presets = []} = manifest;
  const both = (key: string, english = ''): string[] => [english, manifestText(id, key, english)];
  return [
    [1, [id, ...both('@name', name)]],
    [0.5, both('@description', description)],
    [
      0.25,
      [
        ...settings.flatMap(setting => both(`@settings-name-${setting.id}`, setting.name)),
        ...tags.map(tagLabel),
        ...info.flatMap(one => both(`@info-${one.id}`, one.text))
      ]
    ],
    [
      0.1,
      presets.flatMap(preset => [
        ...both(`@preset-name-${preset.id}`, preset.name),
        ...both(`@preset-description-${preset.id}`, preset.description)
      ])
    ]
  ];
}
