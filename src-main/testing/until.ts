import {vi} from 'vitest';

/** Waits for an expectation to come true, on a busy machine too. */
export const until = <T>(check: () => T | Promise<T>): Promise<T> => vi.waitFor(check, 15_000);
