import type {Page} from 'playwright-core';

/**
 * Does what closes a page, and waits until it is gone. It may go in the middle of a click, or before a key is up again:
 * then the click or key itself fails, and has still done its work.
 */
export async function closeBy(page: Page, act: () => Promise<unknown>): Promise<void> {
  await Promise.all([page.waitForEvent('close'), act().catch(() => {})]);
}
