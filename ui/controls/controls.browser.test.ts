/*
 * Drives a select menu in a real browser: by mouse and keys, while it is closing, and with little
 * room below. The tests share one bench, but each opens its own page and closes it at the end, so
 * focus and window size do not carry over.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

let bench: BrowserBench;
beforeAll(async () => {
  bench = await startBrowserBench();
});
afterAll(() => bench.close());

const openControls = async (size?: {width: number; height: number}): Promise<Page> => {
  const page = await bench.open('ui/testing/controls-page.tsx', size);
  await page.evaluate(() => (window as any).bench.showControls());
  return page;
};
const menu = '[data-vn-dropdown]';

it('chooses from a select menu by mouse and by keys', async () => {
  const page = await openControls();
  const trigger = page.getByLabel('Editing data for');
  await trigger.click();
  expect(await page.locator(`${menu} [aria-checked="true"]`).innerText()).toBe('Submarine');
  await page.getByRole('menuitemradio', {name: 'Shell'}).click();
  expect(await trigger.innerText()).toBe('Shell');

  await trigger.press('Enter');
  // Shell is chosen by now, and one step up from it has to reach Submarine.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  expect(await trigger.innerText()).toBe('Submarine');
  expect(await trigger.evaluate(element => element === document.activeElement)).toBe(true);
  await page.close();
});

it('opens again while the menu closes, and then stays', async () => {
  const page = await openControls();
  // This opens the menu. Of the two clicks below, the first closes it and the second, 30 ms later,
  // has to bring it back; the 300 ms then give a leftover close time to show.
  await page.getByLabel('Editing data for').click();
  // Within one turn of the page, so that no time passes.
  await page.evaluate(async () => {
    const trigger = document.querySelector<HTMLElement>('[aria-label="Editing data for"]')!;
    const pause = (time: number) => new Promise(resolve => setTimeout(resolve, time));
    trigger.click();
    await pause(30);
    trigger.click();
    await pause(300);
  });
  // Playwright waits for the element here, so a menu that had gone would fail as well.
  expect(await page.locator(menu).getAttribute('data-closing')).toBeNull();

  // The first Escape is the menu's, and the next one is for what stands around it, though the menu still closes.
  const heard = await page.evaluate(async () => {
    let count = 0;
    // Listens on the window while the event bubbles, so an Escape that is stopped on its way is
    // not counted.
    window.addEventListener('keydown', () => count++);
    const press = () =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', {key: 'Escape', bubbles: true}));
    press();
    // Lets the page act on the first Escape before the second is sent.
    await new Promise(resolve => setTimeout(resolve));
    press();
    return count;
  });
  expect(heard).toBe(1);
  await page.locator(menu).waitFor({state: 'detached'});
  await page.close();
});

it('opens upwards only where there is room above alone', async () => {
  const page = await openControls({width: 1200, height: 330});
  await page.getByLabel('Editing data for').click();
  expect(await page.locator(menu).getAttribute('data-flipped')).toBe('true');
  await page.setViewportSize({width: 1200, height: 800});
  // The direction is checked on a fresh opening, so the old menu has to be gone first.
  await page.keyboard.press('Escape');
  await page.locator(menu).waitFor({state: 'detached'});
  await page.getByLabel('Editing data for').click();
  expect(await page.locator(menu).getAttribute('data-flipped')).toBeNull();
  await page.close();
});
