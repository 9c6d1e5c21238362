/*
 * Opens the editor with the telemetry window in a real browser and checks that two choices and the
 * closing reach the page's callbacks in that order. Before the first choice nothing may be checked
 * and Close must be disabled.
 */
import {expect, it} from 'vitest';
import {startBrowserBench} from '../../../testing/browser';

declare const bench: typeof import('../../testing/editor-page');

it('tells the page around the editor what the user chooses', async () => {
  const browser = await startBrowserBench();
  const page = await browser.open('gui/testing/editor-page.tsx');
  const calls: string[] = [];
  await page.exposeFunction('note', (call: string) => calls.push(call));
  await page.evaluate(() => {
    const {note} = window as unknown as {note: (call: string) => void};
    bench.showEditor({
      showTelemetryModal: true,
      onTelemetryModalOptIn: () => note('in'),
      onTelemetryModalOptOut: () => note('out'),
      onTelemetryModalCancel: () => note('cancel')
    });
  });
  const dialog = page.getByRole('dialog', {name: 'Report statistics'});
  const close = dialog.getByRole('button', {name: 'Close', exact: true}).last();
  await close.waitFor({timeout: 60_000});
  expect([
    await close.isDisabled(),
    await dialog.locator(':checked').count(),
    await dialog.locator('a').count()
  ]).toEqual([true, 0, 0]);
  // That goes by itself.
  const confirmed = dialog.getByText('Your setting was updated.').waitFor();
  await dialog.getByText('Do not share my usage data').click();
  await confirmed;
  // Text is matched without regard to case, so this also fits "Do not share my usage data"; the
  // first match is the button for sharing.
  await dialog.getByText('Share my usage data', {exact: false}).first().click();
  await dialog.locator('.addon-window-btn-close').click();
  // The calls cross from the browser to the test, so the last may arrive a little later.
  await expect.poll(() => calls).toEqual(['out', 'in', 'cancel']);
  await browser.close();
});
