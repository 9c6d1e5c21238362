/*
 * Checks the texts and numbers made by the figures helpers, with the clock and the page language
 * fixed so that the results do not depend on when the tests run.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {dateOf, formatBytes, lastDaysRows, relativeTimeLabel, roundCredits} from './figures';

/**
 * Months count from 0, so this is noon on 10 March.
 */
const now = Date.UTC(2026, 2, 10, 12);
beforeEach(() => {
  vi.useFakeTimers({now});
  vi.stubGlobal('document', {documentElement: {lang: 'en'}});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('writes sizes, ages, credits and dates as people read them', () => {
  // 1536 bytes are 1.5 KB, rounded to 2; one byte below a megabyte still counts as 1024 KB.
  expect([0, 1023, 1536, 1_048_575, 5_242_880, 'x'].map(formatBytes)).toEqual([
    '0 B',
    '1023 B',
    '2 KB',
    '1024 KB',
    '5.0 MB',
    '0 B'
  ]);
  const minutes = [-5, 0.9, 1, 59, 60, 24 * 60 - 1, 24 * 60, 364 * 24 * 60, 730 * 24 * 60];
  expect(minutes.map(ago => relativeTimeLabel(now - ago * 60_000))).toEqual([
    'just now',
    'just now',
    '1m',
    '59m',
    '1h',
    '23h',
    '1d',
    '364d',
    '2y'
  ]);
  expect([12.5, 0.126, null].map(roundCredits)).toEqual([12.5, 0.13, 0]);
  // Seconds and milliseconds of the same moment give the same date.
  expect([1_700_000_000, 1_700_000_000_000, 0, -1].map(dateOf)).toEqual(['11/14/2023', '11/14/2023', null, null]);
});

it('has a row for each of the last days, today at the end', () => {
  const today = Math.floor(now / 86_400_000);
  // The rows cover today and the 13 days before; the value 14 days back is left out, and 'x'
  // becomes 0.
  const rows = lastDaysRows({[today]: 3, [today - 13]: '2', [today - 14]: 9, [today - 1]: 'x'});
  expect(rows.map(({value}) => value)).toEqual([2, ...Array(12).fill(0), 3]);
  expect(rows.at(-1)!.label).toBe('Mar 10');
});
