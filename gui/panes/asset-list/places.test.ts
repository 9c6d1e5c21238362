import {expect, it} from 'vitest';
import {placeAfterDrop, type Place} from './places';

/** a, an open folder f with b and c, a closed folder g with d, and e. */
const places: Place[] = [
  {index: 0, label: 'a'},
  {folder: 'f', isOpen: true, members: [1, 2]},
  {index: 1, label: 'b', folder: 'f'},
  {index: 2, label: 'c', folder: 'f'},
  {folder: 'g', isOpen: false, members: [3]},
  {index: 4, label: 'e'}
];

it.each([
  ['a behind the heading of f', 0, 1, 0, 'f'],
  ['a between b and c', 0, 2, 1, 'f'],
  ['a behind c', 0, 3, 2, 'f'],
  ['a to the end', 0, 5, 4, undefined],
  ['b behind c', 2, 3, 2, 'f'],
  ['b to the beginning', 2, 0, 0, undefined],
  ['c behind g', 3, 4, 3, undefined],
  ['e to the beginning', 5, 0, 0, undefined],
  ['e behind the heading of f', 5, 2, 1, 'f']
])('%s', (_, from, to, newIndex, folder) => {
  expect(placeAfterDrop(places, from, to)).toEqual({newIndex, folder});
});
