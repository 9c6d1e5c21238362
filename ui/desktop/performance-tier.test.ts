/*
 * Rates one device per tier; their scores are 7, 3 and 2, so the second is just enough for medium.
 */
import {expect, it} from 'vitest';
import {rateDevice} from './performance-tier';

it('rates devices by memory, cores and line', () => {
  expect(rateDevice({deviceMemory: 8, hardwareConcurrency: 8, connection: {effectiveType: '4g'}}, 2)).toBe('high');
  expect(rateDevice({deviceMemory: 4, hardwareConcurrency: 4, connection: {effectiveType: '3g'}}, 1)).toBe('medium');
  expect(rateDevice({}, 1)).toBe('low');
});
