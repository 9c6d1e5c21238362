/*
 * Opens the addon pages twice in one browser context and checks that a switch turned on one page
 * is followed by the other, and survives the other's own write.
 */
import {expect, it} from 'vitest';
import {startAddonPages} from '../gui/testing/addon-pages';

it('keeps what was switched off on another page, also when that told no editor', async () => {
  const {built, context, addons, turn} = await startAddonPages();
  const other = await context.newPage();
  await other.goto(addons.url());
  const pins = other.getByRole('switch', {name: 'Block Pinning', exact: true});
  for (const on of [true, false]) {
    await turn('Block Pinning');
    await expect.poll(() => pins.isChecked()).toBe(on);
  }
  // This page writes only after it has followed both turns; if it still held Block Pinning as on,
  // its write could store that again.
  await other.getByRole('switch', {name: 'Cat blocks', exact: true}).click();
  const stored = await addons.evaluate(() => JSON.parse(localStorage.getItem('zp:addons')!));
  expect([stored['block-pins']?.enabled, stored['cat-blocks'].enabled]).toEqual([false, true]);
  await built.close();
});
