import {expect, it} from 'vitest';
import {addDecimals, readAmount} from './decimals';

it.each([
  ['0.1', '0.2', '0.3'],
  ['9.99', '0.01', '10'],
  ['-0.5', '1', '0.5'],
  ['-.5', '-0.25', '-0.75'],
  ['1.50', '0', '1.5'],
  ['0', '-0.01', '-0.01'],
  ['100', '10', '110'],
  ['123456789012345678901', '1', '123456789012345678902'],
  ['1e5', '1', null],
  ['1.2.3', '1', null],
  ['5.', '1', null],
  ['', '1', null]
])('%s and %s make %s', (text, amount, sum) => {
  expect(addDecimals(text, amount)).toBe(sum);
});

it('reads amounts that can be used', () => {
  expect(['-5', '', '0.000001', '100000000', 'many'].map(readAmount)).toEqual(['5', '0', '0.000001', null, null]);
});
