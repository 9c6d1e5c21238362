/*
 * Types whole sequences of keys into the calculator by folding press over them from the cleared
 * state, then compares the display.
 */
import {expect, it} from 'vitest';
import {cleared, press} from './calculation';

it.each([
  ['7/0=', 'NaN'],
  ['2+3*', '5'],
  ['2+3*4=', '20'],
  ['1..5', '1.5'],
  ['8-.5=', '7.5'],
  ['0.1+0.2=', '0.3'],
  ['50%', '0.5'],
  ['9/0=C4', '4']
])('%s shows %s', (keys, shown) => {
  expect([...keys].reduce(press, cleared).display).toBe(shown);
});

it('keeps a number while others are calculated', () => {
  // 5 goes into memory, 2 is taken off, C leaves memory alone, and MR shows 3.
  expect(['5', 'M+', '2', 'M-', 'C', 'MR'].reduce(press, cleared).display).toBe('3');
});
