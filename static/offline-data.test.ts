/*
 * Compares the JSON lists on disk with the library as its sources make it now, then checks the
 * library in itself. It is built once while the module loads, and both tests read that result, so
 * an unreadable picture fails the whole file.
 */
import {readFileSync} from 'node:fs';
import {expect, test} from 'vitest';
// @ts-expect-error The build's own script, plain JavaScript.
import {createLibrary} from './library/library.mjs';

const {assets, lists} = createLibrary();

test('the lists that the editor imports are those of the library', () => {
  for (const [name, list] of Object.entries(lists)) {
    expect(JSON.parse(readFileSync(new URL(`library/${name}.json`, import.meta.url), 'utf8')), `run update-lists.mjs for ${name}`).toEqual(list);
  }
});

test('every asset that a list names is there, and every tag of the library windows has three items', () => {
  // Searching the serialized lists finds file names at any depth, under `md5ext` as well as
  // `_md5`. A bare `assetId` has no ending and does not match.
  const named = JSON.stringify(lists).match(/[0-9a-f]{32}\.\w+/g)!;
  expect(named.filter(file => !assets.has(file))).toEqual([]);
  // Returns the tags with fewer than three items, so that a failure shows which ones they are.
  const missing = (list: Array<{tags: string[]}>, tags: string[]): string[] =>
    tags.filter(tag => list.filter(item => item.tags.includes(tag)).length < 3);
  // These tags are written out, so a new one in the tables goes unchecked until it is added here.
  // The sounds below supply their own.
  expect(missing(lists.sprites,
    ['animals', 'people', 'fantasy', 'dance', 'music', 'sports', 'food', 'fashion', 'letters'])).toEqual([]);
  expect(missing(lists.backdrops,
    ['fantasy', 'music', 'sports', 'outdoors', 'indoors', 'space', 'underwater', 'patterns'])).toEqual([]);
  expect(missing(lists.sounds, [...new Set<string>(lists.sounds.flatMap((sound: {tags: string[]}) => sound.tags))])).toEqual([]);
});
