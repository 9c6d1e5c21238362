/*
 * Sends a fixed range of seeds through `checkSeed`, so each run tries the same projects.
 */
import {beforeAll, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import {checkSeed} from './soak';

describe('random projects', () => {
  beforeAll(() => {
    for (const channel of ['warn', 'error'] as const) vi.spyOn(vmLog, channel).mockImplementation(() => {});
  });

  // `node tools/soak.mjs` tries thousands.
  it.each([
    ['whole', false, 40],
    ['damaged', true, 100]
  ])('that are %s open or say why not, and change with no second save', async (_kind, isDamaged, count) => {
    let opened = 0;
    for (let seed = 0; seed < count; seed++) {
      try {
        if (await checkSeed(seed, isDamaged)) opened++;
      } catch (error) {
        // The seed is all that is needed to build the failing project again.
        throw new Error(`seed ${seed}`, {cause: error});
      }
    }
    // All 40 whole projects must open, but only 25 of the 100 damaged ones.
    expect(opened).toBeGreaterThanOrEqual(isDamaged ? count / 4 : count);
  });
});
