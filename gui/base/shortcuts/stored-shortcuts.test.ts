/*
 * Feeds stored texts to the reader: entries that are not strings are dropped, and broken JSON
 * gives an empty record.
 */
import {expect, it} from 'vitest';
import {storedShortcuts} from './stored-shortcuts';

it.each([
  ['{"save": 7, "undo": null, "redo": {}, "findBar": "Ctrl+J"}', {findBar: 'Ctrl+J'}],
  ['"Ctrl+J"', {}],
  ['null', {}],
  ['{"save": ', {}]
])('of %s only keys are read', (stored, keys) => expect(storedShortcuts.read(stored)).toEqual(keys));
