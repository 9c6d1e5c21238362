/*
 * Checks the countdown with faked timers: its text, the end of a period, pausing, and a window
 * whose ticks come rarely.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {Countdown, formatTimeRemaining} from './countdown';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it('counts down, ends, and begins again; a pause stands still', () => {
  const end = vi.fn();
  const countdown = new Countdown(end);
  const textAfter = (seconds: number): string => {
    vi.advanceTimersByTime(seconds * 1000);
    return formatTimeRemaining(countdown.secondsLeft);
  };
  countdown.start(300);
  // One second leaves 299, shown as 4:59, and 240 more leave 59.
  expect([textAfter(0), textAfter(1), textAfter(240)]).toEqual(['5:00', '4:59', '59s']);
  countdown.togglePause();
  expect(textAfter(1000)).toBe('59s');
  countdown.togglePause();
  expect([textAfter(58), end.mock.calls.length]).toEqual(['1s', 0]);
  expect([textAfter(1), end.mock.calls.length]).toEqual(['5:00', 1]);
  // Another interval restarts a paused one too, which waits on.
  countdown.togglePause();
  countdown.start(61);
  // Starting while paused sets the full 61 seconds, and the 30 that pass change nothing.
  expect(textAfter(30)).toBe('1:01');
  countdown.start(0);
  expect([textAfter(1000), end.mock.calls.length]).toEqual(['', 1]);
});

it('keeps time in a hidden window, which gets a tick a minute', () => {
  const end = vi.fn();
  // The clock is set apart from the timers, so one tick can stand for many seconds.
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  const countdown = new Countdown(end);
  countdown.start(120);
  const tickAt = (seconds: number): number => {
    now.mockReturnValue(seconds * 1000);
    vi.advanceTimersByTime(1000);
    return end.mock.calls.length;
  };
  // At 121 the period is over and a new one runs to 241. So 239 ends nothing, and 300 ends the
  // second.
  expect([tickAt(60), tickAt(119), tickAt(121), tickAt(239), tickAt(300)]).toEqual([0, 0, 1, 1, 2]);
});
