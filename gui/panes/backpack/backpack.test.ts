/*
 * Checks the search in the backpack and the names given to saved scripts, with tables of cases.
 * The expected ids are in order of rank, so the search cases test the sorting as well as the
 * filter.
 */
import {createIntl} from 'react-intl';
import {expect, it} from 'vitest';
import type {BackpackItem} from './storage/backpack-item';
import {getFilteredContents} from './filter-items';
import {getScriptName} from './script-name';

/**
 * The ids are the indexes: "fish" is '2' and comes before "Fishing" '3', then "Red fish" '0' and
 * the script '1', which keep their order as equals.
 */
const items = [
  ['costume', 'Red fish'],
  ['script', 'go to fish · 2 blocks'],
  ['costume', 'fish'],
  ['sound', 'Fishing'],
  ['sprite', 'Café'],
  ['script', '']
].map(([type, name], id) => ({id: String(id), type, name}) as BackpackItem);

it.each([
  ['all', ' FISH ', ['2', '3', '0', '1']],
  ['costume', 'fish', ['2', '0']],
  ['all', 'image', ['0', '2']],
  ['all', 'cafe char', ['4']],
  ['script', '', ['1', '5']],
  ['all', 'bird', []]
] as const)('finds in %s by "%s"', (filter, query, found) => {
  expect(getFilteredContents(items, filter, query).map(({id}) => id)).toEqual(found);
});

/**
 * Cases override just the fields they need; shadow blocks do not count, so three blocks with one
 * shadow make "2 blocks".
 */
const block = (opcode: string, more = {}): any => ({opcode, topLevel: false, shadow: false, ...more});

it.each([
  [
    'say\u00a0 Hello ',
    [block('looks_say', {topLevel: true}), block('text', {shadow: true}), block('looks_hide')],
    'say Hello · 2 blocks'
  ],
  ['', [block('pen_penDown', {topLevel: true})], 'pen down · 1 block'],
  ['', [block('other'), block('my_set__allOf', {topLevel: true})], 'set all of · 2 blocks'],
  ['', [block('x_')], 'Script · 1 block'],
  ['say', [], 'code']
])('names a script whose first block says "%s"', (text, blocks, name) => {
  expect(getScriptName(createIntl({locale: 'en'}), blocks, text)).toBe(name);
});
