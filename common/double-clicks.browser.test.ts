/*
 * Makes real mouse clicks on two buttons stacked in one corner, where the upper one removes
 * itself. Each click that reaches the lower button adds a "!" to the title, so the title counts
 * the clicks let through. The steps share one page and build on the press before, so their order
 * matters.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../testing/browser';

let bench: BrowserBench;
beforeAll(async () => {
  bench = await startBrowserBench();
});
afterAll(() => bench.close());

it('lets the second click of a double click reach nothing behind what the first one closed', async () => {
  const page = await bench.open('common/double-clicks.ts');
  await page.evaluate(() => {
    document.body.innerHTML = '<button id="below">below</button><button id="above">above</button>';
    const [below, above] = document.querySelectorAll('button');
    for (const button of [below, above])
      button.style.cssText = 'position:fixed;inset:0 auto auto 0;width:90px;height:90px';
    above.onclick = () => {
      // A busy page: the second click is made before anything closes.
      const end = performance.now() + 500;
      // Half a second outlasts the 400 ms span, so the second press is handled late although its
      // own timestamp is within the span.
      while (performance.now() < end);
      above.remove();
      (window as any).bench.endDoubleClick();
    };
    below.onclick = () => {
      document.title += '!';
    };
    document.title = 'clicks';
  });
  await page.mouse.dblclick(40, 40);
  // The empty id is the body's: the swallowed press has not focused the lower button either.
  expect([await page.title(), await page.evaluate(() => document.activeElement?.id)]).toEqual(['clicks', '']);
  await page.mouse.click(60, 60);
  expect(await page.title()).toBe('clicks!');
  await page.waitForTimeout(450);
  await page.mouse.click(40, 40);
  expect(await page.title()).toBe('clicks!!');
  await page.evaluate(() => (window as any).bench.endDoubleClick());
  // The key press clears the remembered press, so the click at the same spot counts at once.
  await page.keyboard.press('Escape');
  await page.mouse.click(40, 40);
  expect(await page.title()).toBe('clicks!!!');

  // A dialog in a window of its own was above the page, wherever in it.
  const answer = () => page.evaluate(() => dispatchEvent(new Event('dialog-answered-by-click')));
  await answer();
  // Swallowed although it is 28 pixels from the last press; that uses the answer up, and the next
  // click counts.
  await page.mouse.click(60, 20);
  expect(await page.title()).toBe('clicks!!!');
  await page.mouse.click(60, 20);
  expect(await page.title()).toBe('clicks!!!!');
  await answer();
  await page.waitForTimeout(450);
  await page.mouse.click(40, 40);
  expect(await page.title()).toBe('clicks!!!!!');
  await page.close();
});
