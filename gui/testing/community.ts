import type {Page} from 'playwright-core';
import type {CommunityServer} from '../../testing/community-server';
import type {BuiltPage} from './built-page';

/** An editor whose user has signed in. */
export async function openSignedIn(
  built: BuiltPage,
  server: CommunityServer,
  username: string,
  query = ''
): Promise<Page> {
  const texts = JSON.stringify({addresses: server.addresses});
  // The function runs in the page, so the addresses have to stand in its text.
  const before = new Function(`window.PackagerPreload = ${texts}`) as () => void;
  const page = await built.open({before, query});
  await signIn(page, username);
  return page;
}

export async function signIn(page: Page, username: string): Promise<void> {
  await page.getByRole('button', {name: 'Sign in'}).click();
  const [login] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', {name: 'Continue with Ovelt Accounts'}).click()
  ]);
  await login.getByRole('button', {name: username}).click();
  await page.getByRole('button', {name: `Account of ${username}`}).waitFor();
}

/** Opens the File menu and chooses the entry. */
export async function chooseFromFile(page: Page, entry: string): Promise<void> {
  await page.getByRole('button', {name: 'File'}).click();
  await page.getByRole('menuitem', {name: entry, exact: true}).click();
}
