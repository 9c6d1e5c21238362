/*
 * Checks whole text, a missing comma noticed at the next key, and text that ends early.
 */
import {expect, it} from 'vitest';
import {badLine} from './json-text';

it.each([
  ['{\n  "a": 1\n}', null],
  ['{\n  "a": 1\n  "b": 2\n}', 3],
  ['{\n  "a": 1', 2]
])('finds where %j is broken', (text, line) => {
  expect(badLine(text)).toBe(line);
});
