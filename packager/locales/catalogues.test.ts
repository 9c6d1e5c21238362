/*
 * Compares the Chinese catalogues with the English one, text by text, after flattening each to ids
 * such as `group.key`.
 */
import {expect, test} from 'vitest';
import english from './en.json';
import zhCn from './zh-cn.json';
import zhTw from './zh-tw.json';

type Catalogue = Record<string, Record<string, string>>;

/** "App ID" is what Steam calls it everywhere. */
const UNTRANSLATED = 'options.steamworksAppId';
const byId = (catalogue: Catalogue): Map<string, string> =>
  new Map(
    Object.entries(catalogue).flatMap(([group, texts]) =>
      Object.entries(texts).map(([key, text]) => [`${group}.${key}`, text])
    )
  );
/**
 * Sorted, because a translation may need another word order: "{b} of {a}" and "{a}: {b}" both give
 * `{a}`, `{b}`.
 */
const placeholders = (text = ''): string[] => (text.match(/\{\w+\}/g) ?? []).toSorted();

test.each<[string, Catalogue]>([
  ['simplified', zhCn],
  ['traditional', zhTw]
])('%s Chinese has every text, with the same places for values', (_, catalogue) => {
  const [texts, originals] = [byId(catalogue), byId(english)];
  // Removed from the English side only, so a catalogue that does contain this text fails.
  originals.delete(UNTRANSLATED);
  expect([...texts.keys()].toSorted()).toEqual([...originals.keys()].toSorted());
  for (const [id, text] of texts) {
    expect(text, id).not.toBe('');
    expect(placeholders(text), id).toEqual(placeholders(originals.get(id)));
  }
});
