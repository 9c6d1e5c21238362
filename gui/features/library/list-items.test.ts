/*
 * Checks the order and the filter of lists by their names, with the divider written as `---`. Tag
 * labels are left at the default, so tags are searched as they stand.
 */
import {expect, it} from 'vitest';
import {findItems} from './list-items';

const item = (name: string, ...tags: string[]) => ({name, tags});
/**
 * Only the first item has a `key`, so a star or a search by `Bird` must find it under its other
 * name.
 */
const data = [{...item('小鸟', 'animals'), key: 'Bird'}, item('Ann', 'people', 'dance'), item('Crab', 'animals')];
const find = (...args: [favorites: unknown[], tag: 'all' | 'animals', query: string]) =>
  findItems(data, ...args).map(found => found?.name ?? '---');

it.each([
  ['everything', find([], 'all', ''), ['小鸟', 'Ann', 'Crab']],
  ['favourites first, and again in their place', find(['Crab', 7], 'all', ''), ['Crab', '---', '小鸟', 'Ann', 'Crab']],
  ['a tag, favourites first', find(['Crab'], 'animals', ''), ['Crab', '小鸟']],
  ['favourites and finds by their English names, too', find(['Bird'], 'animals', 'bir'), ['小鸟']],
  ['what a tag says', find([], 'all', 'DANC'), ['Ann']],
  ['what has the English name', find(['Bird'], 'all', 'bird'), ['小鸟']],
  ['nothing', find(['Crab'], 'all', 'zebra'), []]
])('lists %s', (_, found, names) => expect(found).toEqual(names));
