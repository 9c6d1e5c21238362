import {setTimeout as wait} from 'node:timers/promises';

const PATIENCE_MS = 1500;

/**
 * What a drive answers, or what stands in for that: one in a network may answer much later, or never, and nobody waits so
 * long for a window or a save.
 */
export const inTime = <T, S>(answer: Promise<T>, standIn: S): Promise<T | S> =>
  Promise.race([answer, wait(PATIENCE_MS, standIn, {ref: false})]);
