import {addonText} from '../gui/addons/addon-texts';
import type {AddonManifest} from '../gui/addons/manifest';

type Weighted = ReadonlyArray<readonly [weight: number, texts: ReadonlyArray<string | undefined>]>;
interface Item {
  words: Array<{word: string; weight: number}>;
}

/** A term at the beginning of a word counts so much more than inside it. */
const BEGINNING = 1.5;

const wordsOf = (text: string): string[] =>
  text
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);

/** Finds items that hold every word of a query, the best first. */
export class AddonSearch {
  readonly #items: Item[];

  constructor(items: readonly Weighted[]) {
    this.#items = items.map(texts => ({
      words: texts.flatMap(([weight, list]) => list.flatMap(text => wordsOf(text ?? '').map(word => ({word, weight}))))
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

/** All by which an addon can be found, in English and in the page's language. */
export function textsToFind(
  id: string,
  manifest: AddonManifest,
  locale: string,
  tagLabels: readonly string[]
): Weighted {
  const {name, description, settings = [], info = [], presets = []} = manifest;
  const text = (key: string): string | undefined => addonText(locale, id, key);
  return [
    [1, [id, name, text('@name')]],
    [0.5, [description, text('@description')]],
    [
      0.25,
      [
        ...settings.flatMap(setting => [setting.name, text(`@settings-name-${setting.id}`)]),
        ...tagLabels,
        ...info.flatMap(one => [one.text, text(`@info-${one.id}`)])
      ]
    ],
    [
      0.1,
      presets.flatMap(preset => [
        preset.name,
        text(`@preset-name-${preset.id}`),
        preset.description,
        text(`@preset-description-${preset.id}`)
      ])
    ]
  ];
}
