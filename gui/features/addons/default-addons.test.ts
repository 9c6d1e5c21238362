/*
 * Checks that each addon's file name fits its manifest's default.
 */
import {expect, test} from 'vitest';
import {addonManifests} from '../../base/addon-settings/addon-manifests';

test('the common file has the addons that are on from the start, and no others', () => {
  const scripts = Object.keys(import.meta.glob('./entries/*/{default-,}addon.{ts,tsx}'));
  // An empty match would let the check below pass without testing anything.
  expect(scripts.length).toBeGreaterThan(0);
  const misplaced = scripts.filter(path => {
    // `./entries/x/default-addon.ts` gives `x` and `default-addon.ts`.
    const [, , id, name] = path.split('/');
    return name.startsWith('default-') !== Boolean(addonManifests.get(id)!.enabledByDefault);
  });
  expect(misplaced).toEqual([]);
});
