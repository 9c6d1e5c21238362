/*
 * Pins units and rounding of sizeText, including zero, which has no finite logarithm.
 */
import {expect, it} from 'vitest';
import {sizeText} from './size-text';

it.each([
  [0, '0 B'],
  [500, '500 B'],
  [1536, '1.5 KB'],
  [2 ** 20, '1 MB'],
  [3 * 2 ** 30, '3 GB']
])('%i bytes are %s', (bytes, text) => expect(sizeText(bytes)).toBe(text));
