/*
 * Sends 25 seeds through each of two round-trip checks, which throw where a project or its text
 * changes.
 */
import {expect, it} from 'vitest';
import {checkScriptsOfSeed, checkTextOfSeed} from './soak';

it.each([
  ['random projects', checkTextOfSeed],
  ['all blocks of the editor', checkScriptsOfSeed]
])('brings %s back from their text', async (_, check) => {
  for (let seed = 0; seed < 25; seed++) await expect(check(seed)).resolves.toContain('lines of text');
});
