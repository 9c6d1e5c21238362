/*
 * Searches four names, two of them in the folder `pets`, without regard to case; folders that are
 * found appear in brackets, items by their label.
 */
import {expect, it} from 'vitest';
import {arrangeFolders} from '../../tile-folders';
import {findPlaces} from './find-places';

it.each([
  ['cat', 'Cat Bobcat cat 2'],
  ['pets', '[pets]'],
  ['2', 'cat 2'],
  ['zebra', '']
])('finds %s', (query, found) => {
  const names = ['Cat', 'Dog', 'pets//Bobcat', 'pets//cat 2'];
  const places = findPlaces(
    names,
    query,
    arrangeFolders(names, () => false)
  );
  expect(places.map(place => ('members' in place ? `[${place.folder}]` : place.label)).join(' ')).toBe(found);
});
