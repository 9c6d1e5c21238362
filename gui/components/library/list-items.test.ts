/*
 * Checks which items findItems lists and in what order, comparing names only, with the divider
 * written as '---'.
 */
import {expect, it} from 'vitest';
import {findItems} from './list-items';

const item = (name: string, ...tags: string[]) => ({name, tags});
const data = [item('Bird', 'animals'), item('Ann', 'people', 'dance'), item('Crab', 'animals')];
const find = (...args: [favorites: unknown[], tag: 'all' | 'animals', query: string]) =>
  findItems(data, ...args).map(found => found?.name ?? '---');

// The favourite 7 matches no item and is passed over. 'DANC' finds Ann by the tag 'dance',
// whatever the case of the letters.
it.each([
  ['everything', find([], 'all', ''), ['Bird', 'Ann', 'Crab']],
  ['favourites first, and again in their place', find(['Crab', 7], 'all', ''), ['Crab', '---', 'Bird', 'Ann', 'Crab']],
  ['a tag, favourites first', find(['Crab'], 'animals', ''), ['Crab', 'Bird']],
  ['what a tag says', find([], 'all', 'DANC'), ['Ann']],
  ['nothing', find(['Crab'], 'all', 'zebra'), []]
])('lists %s', (_, found, names) => expect(found).toEqual(names));
