/*
 * Drives the pulse with fake timers through an excused minute, a silence and a late answer.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {takePulse} from './pulse';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a page is silent when it has not answered for long, unless it waits itself', async () => {
  const silent = vi.fn();
  let answer = (): void => {};
  let isExcused = true;
  const ask = (): Promise<void> =>
    new Promise(resolve => {
      answer = resolve;
    });
  const taken = takePulse({ask, isExcused: () => isExcused, silent});
  await vi.advanceTimersByTimeAsync(60_000);
  isExcused = false;
  // Excused seconds reset the count, so this reaches 14, one short of the limit. The next minute
  // passes 15 and still reports once.
  await vi.advanceTimersByTimeAsync(14_000);
  expect(silent).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(silent).toHaveBeenCalledOnce();
  answer();
  await silent.mock.calls[0][0];
  await taken;
});
