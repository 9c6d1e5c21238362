/*
 * Checks that hex, rgb and rgba colours reach one uppercase form, where an alpha of 0.5 becomes
 * 80, and that a colour word gives null.
 */
import {expect, it} from 'vitest';
import {normalColor} from './tools';

it.each([
  ['#9966ff', '#9966FF'],
  ['rgb(1,2,3)', '#010203'],
  ['rgba(255, 0, 16, 0.5)', '#FF001080'],
  ['red', null],
  [null, null]
])('%s is %s', (color, normal) => expect(normalColor(color)).toBe(normal));
