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

test('every asset that a list names is there, and every tag of the library windows has something', () => {
  const named = JSON.stringify(lists).match(/[0-9a-f]{32}\.\w+/g)!;
  expect(named.filter(file => !assets.has(file))).toEqual([]);
  const tagsOf = (list: Array<{tags: string[]}>): string[] => [...new Set(list.flatMap(item => item.tags))];
  expect(tagsOf(lists.sprites)).toEqual(expect.arrayContaining(
    ['animals', 'people', 'fantasy', 'dance', 'music', 'sports', 'food', 'fashion', 'letters']));
  expect(tagsOf(lists.backdrops)).toEqual(expect.arrayContaining(
    ['fantasy', 'music', 'sports', 'outdoors', 'indoors', 'space', 'underwater', 'patterns']));
});
