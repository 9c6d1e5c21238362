/*
 * Plays a burst on fake timers: 1 runs at once, 2 is replaced by 3, which runs when the window
 * ends.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {throttle} from './throttle';

afterEach(() => void vi.useRealTimers());

it('calls at once, and once more at the end of a burst', () => {
  vi.useFakeTimers();
  const calls: number[] = [];
  const call = throttle((value: number) => calls.push(value), 50);
  [1, 2, 3].forEach(call);
  vi.advanceTimersByTime(50);
  // The late run of 3 has opened a new window, so 4 waits for its end.
  call(4);
  vi.advanceTimersByTime(200);
  expect(calls).toEqual([1, 3, 4]);
});
