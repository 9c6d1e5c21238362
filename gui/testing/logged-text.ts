import type {Page} from 'playwright-core';

/** Presses text in the window of an addon, which has no use for keys but may be copied from. */
export async function pressLoggedText(page: Page): Promise<void> {
  await page.evaluate(() => {
    const log = document.body.appendChild(document.createElement('p'));
    log.className = 'addon-window';
    log.textContent = 'what a script has logged';
    log.style.cssText = 'position: fixed; inset: 0 auto auto 0; z-index: 99999';
  });
  await page.getByText('what a script has logged').click();
}
