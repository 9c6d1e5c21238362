/*
 * Opens the composition module in a real browser and presses Enter twice, once during a
 * composition and once after it. The DevTools protocol starts the composition, since ordinary key
 * presses cannot.
 */
import {expect, it} from 'vitest';
import {startBrowserBench} from '../testing/browser';

it('leaves Enter to the input method while that composes', async () => {
  const bench = await startBrowserBench();
  const page = await bench.open('common/composition.ts');
  await page.evaluate(() => {
    (window as any).bench.leaveKeysToInputMethod();
    const field = document.body.appendChild(document.createElement('input'));
    field.onkeydown = ({key}) => (document.title += `${key} `);
    document.title = '';
    field.focus();
  });
  const keyboard = await page.context().newCDPSession(page);
  await keyboard.send('Input.imeSetComposition', {text: 'ni', selectionStart: 2, selectionEnd: 2});
  await page.keyboard.press('Enter');
  await keyboard.send('Input.insertText', {text: '\u4f60'});
  await page.keyboard.press('Enter');
  // The title drops its trailing space, so one heard press reads "Enter"; two would read "Enter
  // Enter".
  expect([await page.title(), await page.locator('input').inputValue()]).toEqual(['Enter', '\u4f60']);
  await bench.close();
});
