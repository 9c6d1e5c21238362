import {expect, it} from 'vitest';
import {checkTextOfSeed} from './soak';

it('brings random projects back from their text', async () => {
  for (let seed = 0; seed < 25; seed++) await expect(checkTextOfSeed(seed)).resolves.toContain('lines of text');
});
