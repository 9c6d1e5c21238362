/*
 * Runs the account modules in real browser pages against a local community server, and compares
 * what that server keeps with what the pages hold in localStorage. A computer is a browser context
 * with its own storage; windows of one context share it. Tests sign in through the popup, change
 * something through `modules` or directly in localStorage, and then poll, because changes are sent
 * in the background after a delay of 800 ms. One browser bench serves the whole run, while the
 * server is replaced before each test.
 */
import type {BrowserContext, Page, Route} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';
import {startCommunityServer, type CommunityServer} from '../../testing/community-server';
import type * as detectTheme from '../themes/detect-theme';
import type * as menuBar from '../themes/menu-bar-appearance';
import type * as accountSession from './account-session';
import type * as accountsClient from './accounts-client';
import type * as service from './service';
import type * as cloudSync from './settings-cloud-sync';

/**
 * Only a type: the value is the `window.modules` that openWindow sets in the page. It can
 * therefore be used just inside functions that run there, such as those given to evaluate.
 */
declare const modules: typeof accountSession &
  typeof cloudSync &
  typeof accountsClient &
  typeof service &
  typeof detectTheme &
  typeof menuBar;

let bench: BrowserBench;
/**
 * New for each test, so that users, switches and the list of calls start afresh.
 */
let server: CommunityServer;
beforeAll(async () => {
  bench = await startBrowserBench();
});
beforeEach(async () => {
  // Before the first test there is none to close.
  server?.close();
  server = await startCommunityServer();
});
afterAll(async () => {
  server.close();
  await bench.close();
});

/** Another computer, on which this is stored already. */
const openComputer = async (stored?: Record<string, string>): Promise<Page> =>
  openWindow(await bench.browser.newContext(), stored);

/**
 * Resolves once the modules are loaded and the restoring of the session has ended. Given the
 * context of an open page, it makes a second window with the same localStorage and the same locks.
 */
async function openWindow(computer: BrowserContext, stored: Record<string, string> = {}): Promise<Page> {
  const page = await computer.newPage();
  const first = {stored, addresses: server.addresses};
  // Has to be added before goto, so that addresses and stored texts are there when the modules
  // load. The function is sent to the page as text and sees no variables from here, hence the
  // argument. It would run again on a reload.
  await page.addInitScript(({stored: texts, addresses}) => {
    Object.assign(window, {PackagerPreload: {addresses}});
    for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text);
  }, first);
  await page.goto(`${bench.url}__bench?module=ui/accounts/account-session.ts`);
  // As a text, which the test's own modules leave alone.
  await page.evaluate(`(async () => {
    const load = async files => Object.assign({}, ...(await Promise.all(files.map(file => import('/ui/' + file)))));
    window.modules = await load([
      'accounts/account-session.ts',
      'accounts/accounts-client.ts',
      'accounts/service.ts',
      'accounts/settings-cloud-sync.ts',
      'themes/detect-theme.ts',
      'themes/menu-bar-appearance.ts'
    ]);
    modules.startAccount();
    await modules.restoreAccountSession();
  })()`);
  return page;
}

async function signIn(page: Page, username: string): Promise<void> {
  // The wait for the popup starts first, or its event could pass unheard. `void` keeps evaluate
  // from waiting for a login that needs the click below.
  const [login] = await Promise.all([
    page.waitForEvent('popup'),
    page.evaluate(() => void modules.loginAccount().catch(() => {}))
  ]);
  await login.getByRole('button', {name: username}).click();
  // A failed login is swallowed above and shows here as a timeout. The exchange of settings may
  // still be running after this, so tests poll for its results.
  await page.waitForFunction(() => ['ready', 'idle'].includes(modules.getAccountState().status));
}

const settingsOf = (username: string): any => server.users[username].settings;
/**
 * The name is also the id by which joinThemes matches, so theme('Sea') on two computers is one
 * theme.
 */
const theme = (name: string): object => ({name, uuid: name, gui: 'light', blocks: 'three', accent: 'red'});

test('settings follow the user, and themes made before signing in stay', async () => {
  const school = await openComputer({
    'zp:theme': '{"accent":"red"}',
    'zp:custom-themes': JSON.stringify([theme('Hills')])
  });
  await signIn(school, 'reefmaker');
  await expect.poll(() => settingsOf('reefmaker').theme).toEqual({accent: 'red'});

  const home = await openComputer({
    'zp:custom-themes': JSON.stringify([theme('Sea')]),
    'zp:theme': '{"accent":"blue"}'
  });
  await signIn(home, 'reefmaker');
  // The account's themes come first, then those that only this computer has: Hills was never
  // agreed on here and is taken, Sea is unknown to the account and is added.
  await expect.poll(() => settingsOf('reefmaker').customThemes.map((one: any) => one.name)).toEqual(['Hills', 'Sea']);
  // Blue was part of the first agreement, made from what was stored at sign-in. It is no change
  // since then, so the account's red holds.
  expect(await home.evaluate(() => localStorage.getItem('zp:theme'))).toBe('{"accent":"red"}');

  await home.evaluate(() => modules.accentMenuBar.set(false));
  await expect.poll(() => settingsOf('reefmaker').settings.menuBar.accent).toBe(false);
  // The mark goes only after the answer to the save, thus later than the server has the values.
  // Waiting for it keeps the next change out of this exchange.
  await expect.poll(() => home.evaluate(() => localStorage.getItem('zp:settings-dirty'))).toBeNull();

  // Both go on at the same time: what one has made or deleted is not undone by the other's next change.
  const names = (): string[] => settingsOf('reefmaker').customThemes.map((one: any) => one.name);
  // Writing to localStorage sends no event to the window that wrote. The setting is changed as
  // well to start an exchange, which then reads the themes, too.
  const change = (computer: Page, themes: object[]): Promise<void> =>
    computer.evaluate(text => {
      localStorage.setItem('zp:custom-themes', text);
      modules.accentMenuBar.set(false);
    }, JSON.stringify(themes));
  // Home had agreed on Hills and Sea. Hills is missing here now, which counts as deleted; Moon is
  // new.
  await change(home, [theme('Sea'), theme('Moon')]);
  await expect.poll(names).toEqual(['Sea', 'Moon']);
  // School still has Hills as agreed and unchanged, while the account has dropped it, so it goes
  // here as well. Only Snow is a change of school's own.
  await change(school, [theme('Hills'), theme('Snow')]);
  await expect.poll(names).toEqual(['Sea', 'Moon', 'Snow']);

  // The same holds for settings, and each computer takes over what the other has chosen.
  const carried = (): any[] => [settingsOf('reefmaker').theme, settingsOf('reefmaker').settings.menuBar.text];
  await home.evaluate(() => modules.storedTheme.set('{"accent":"green"}'));
  await expect.poll(carried).toEqual([{accent: 'green'}, 'auto']);
  // School's theme is still the red it agreed on, so the exchange started by this text brings it
  // green instead of sending red back.
  await school.evaluate(() => modules.menuBarText.set('dark'));
  await expect.poll(carried).toEqual([{accent: 'green'}, 'dark']);
  expect(await school.evaluate(() => localStorage.getItem('zp:theme'))).toBe('{"accent":"green"}');

  // A window that closes at once leaves its last change to those that stay.
  const settingsWindow = await school.context().newPage();
  await settingsWindow.goto(`${bench.url}__bench?module=ui/accounts/settings-cloud-sync.ts`);
  await settingsWindow.evaluate(`(async () => {
    const {sendLocalChanges} = await import('/ui/accounts/settings-cloud-sync.ts');
    const {menuBarText} = await import('/ui/themes/menu-bar-appearance.ts');
    sendLocalChanges();
    menuBarText.set('light');
  })()`);
  // Has to come within the 800 ms before the window would send the change itself.
  await settingsWindow.close();
  // The remaining window waits 5000 ms to see whether the mark is still the same, so this poll
  // needs more time than that.
  await expect.poll(carried, {timeout: 10_000}).toEqual([{accent: 'green'}, 'light']);
  await Promise.all([school.close(), home.close()]);
});

test('a line that is cut, or a service that is down, costs neither settings nor the login', async () => {
  const page = await openComputer({'zp:custom-themes': JSON.stringify([theme('Hills')])});
  await signIn(page, 'reefmaker');
  const [isUnsent, themes] = [
    () => page.evaluate(() => localStorage.getItem('zp:settings-dirty') !== null),
    () => settingsOf('reefmaker').customThemes.map((one: any) => one.name)
  ];
  // A missing mark alone could mean that the exchange has not begun, so the save is awaited first.
  await expect.poll(() => server.calls).toContain('PUT /me/settings');
  await expect.poll(isUnsent).toBe(false);
  for (const line of ['cut', 'down'] as const) {
    server.switches.line = line;
    // Emptied in place, so that the request awaited below must be a new one.
    server.calls.length = 0;
    await page.evaluate(() => modules.menuBarText.set('dark'));
    await expect.poll(() => server.calls).toContain('GET /me/settings');
    expect(await page.evaluate(async () => (await modules.restoreAccountSession())?.username)).toBe('reefmaker');
    expect(themes()).toEqual(['Hills']);
  }
  server.switches.line = 'good';

  // Another program has kept only its own settings there: that deletes nothing here.
  server.users.reefmaker.settings = {settings: {menuBar: {accent: false}}};
  // The account now lacks themes, and those last agreed on are put in for them, so Hills is not
  // taken for deleted. The text has changed here and holds, while accent, unchanged here, becomes
  // the account's false.
  await page.evaluate(() => modules.menuBarText.set('light'));
  await expect.poll(() => settingsOf('reefmaker').settings.menuBar).toMatchObject({accent: false, text: 'light'});
  expect(themes()).toEqual(['Hills']);
  await page.close();
});

test('on a shared computer, the looks of one user do not become those of the next', async () => {
  const page = await openComputer({'zp:custom-themes': JSON.stringify([theme('Made before')])});
  const stored = (): Promise<unknown[]> =>
    page.evaluate(() => {
      const read = (key: string): any => JSON.parse(localStorage.getItem(key) ?? 'null');
      return [read('zp:theme'), (read('zp:custom-themes') ?? []).map((one: any) => one.name)];
    });
  // Goes past the modules, so no change is noted and nothing is sent until something else starts
  // an exchange.
  const put = (key: string, value: unknown): Promise<void> =>
    page.evaluate(([at, text]) => localStorage.setItem(at, text), [key, JSON.stringify(value)]);
  const isSent = (): Promise<boolean> => page.evaluate(() => localStorage.getItem('zp:settings-dirty') === null);

  await signIn(page, 'reefmaker');
  await expect.poll(isSent).toBe(true);
  await put('zp:custom-themes', [theme('Made before'), theme('Reef')]);
  await page.evaluate(() => modules.storedTheme.set('{"isCustom":true,"customThemeUuid":"Reef"}'));
  await expect.poll(isSent).toBe(true);
  expect(settingsOf('reefmaker').customThemes).toHaveLength(2);

  // What has not reached the account stays, under an id of its own. The photos of before do not.
  await put('ov:wallpaper-history', ['ov-picture:1']);
  // The account still has the red Reef. This blue one is what has not reached it at sign-out.
  await put('zp:custom-themes', [theme('Made before'), {...theme('Reef'), accent: 'blue'}]);
  await page.evaluate(() => modules.logoutAccount());
  const [chosen, names] = await stored();
  // Made before equals its agreed form and leaves. Reef differs and stays under a new id, and the
  // chosen theme has to point to that id.
  expect(names).toEqual(['Reef']);
  expect(chosen).toMatchObject({isCustom: true, customThemeUuid: expect.stringMatching(/^custom-theme-/)});
  expect(await page.evaluate(() => localStorage.getItem('ov:wallpaper-history'))).toBeNull();
  // Clears what was left on purpose, so that anything found in the next account would have come
  // from reefmaker.
  await put('zp:custom-themes', []);
  await page.evaluate(() => localStorage.removeItem('zp:theme'));

  await signIn(page, 'pixelcat');
  await expect.poll(() => settingsOf('pixelcat').customThemes).toEqual([]);
  expect(settingsOf('pixelcat').theme).toBeNull();
  const wallpaper = {url: 'https://a.test/b.png'};
  await page.evaluate(text => modules.storedTheme.set(text), JSON.stringify({accent: 'red', wallpaper}));
  await expect.poll(() => settingsOf('pixelcat').theme).toEqual({accent: 'red', wallpaper});
  await expect.poll(isSent).toBe(true);
  // Only the accent differs from what was agreed: red became blue and stays at sign-out, while the
  // unchanged wallpaper leaves.
  await put('zp:theme', {accent: 'blue', wallpaper});
  await page.evaluate(() => modules.logoutAccount());
  expect(await stored()).toEqual([{accent: 'blue'}, []]);
  await page.evaluate(() => localStorage.removeItem('zp:theme'));
  // Empties the account, so that the last sign-in below brings no looks of its own.
  server.users.pixelcat.settings = {};

  await signIn(page, 'reefmaker');
  const all = [{isCustom: true, customThemeUuid: 'Reef'}, ['Made before', 'Reef']];
  await expect.poll(stored).toEqual(all);
  await expect.poll(isSent).toBe(true);

  // An expired login is no sign-out: all stays for the same user, and goes before another one comes.
  const expire = async (): Promise<void> => {
    server.endLogins();
    // Any request will do: its failure is how the page learns that the login has ended.
    await page.evaluate(() => modules.request('/me/quota').catch(() => {}));
    expect(await page.evaluate(() => modules.getAccountState().user)).toBeNull();
    expect(await stored()).toEqual(all);
  };
  await expire();
  await signIn(page, 'reefmaker');
  await expire();
  // The agreement still names reefmaker, so their looks are removed before pixelcat counts as
  // signed in. That is why the next line need not poll.
  await signIn(page, 'pixelcat');
  expect(await stored()).toEqual([null, []]);
  await page.close();
});

test('two computers change the look at the same time, and a save that was cut undoes nothing', async () => {
  const stored = {'zp:theme': '{"accent":"red"}'};
  const [school, home] = [await openComputer(stored), await openComputer(stored)];
  const isSent = (page: Page): Promise<boolean> =>
    page.evaluate(() => localStorage.getItem('zp:settings-dirty') === null);
  for (const page of [school, home]) {
    await signIn(page, 'reefmaker');
    await expect.poll(() => isSent(page)).toBe(true);
  }
  await school.evaluate(() => modules.storedTheme.set('{"accent":"red","wallpaper":{"url":"https://a.test/b.png"}}'));
  await expect.poll(() => isSent(school)).toBe(true);
  // Home has not seen the wallpaper yet. Fields are joined one by one: accent went from red to
  // blue here, and the wallpaper is the account's.
  await home.evaluate(() => modules.storedTheme.set('{"accent":"blue"}'));
  await expect
    .poll(() => settingsOf('reefmaker').theme)
    .toEqual({
      accent: 'blue',
      wallpaper: {url: 'https://a.test/b.png'}
    });

  // School hears of it, but its own save does not arrive.
  await expect.poll(() => isSent(home)).toBe(true);
  // Reading still works, so school takes over blue and notes it as agreed before its save fails.
  server.switches.refuseSettings = true;
  await school.evaluate(() => modules.menuBarText.set('dark'));
  await expect.poll(() => school.evaluate(() => localStorage.getItem('zp:theme'))).toContain('blue');
  server.switches.refuseSettings = false;
  await home.evaluate(() => modules.storedTheme.set('{"accent":"green"}'));
  await expect.poll(() => settingsOf('reefmaker').theme.accent).toBe('green');
  // Blue is already agreed on, so it does not count as school's choice and green holds. The text
  // differs from what the account had and is sent along with this change.
  await school.evaluate(() => modules.compactSave.set(true));
  await expect.poll(() => settingsOf('reefmaker').settings.menuBar).toMatchObject({text: 'dark', compactSave: true});
  expect(settingsOf('reefmaker').theme.accent).toBe('green');

  // Both have read the account before either has saved: the one whose save was replaced adds it again. Where both have
  // changed the same, the last save holds.
  await expect.poll(() => isSent(school)).toBe(true);
  // A promise runs its function at once, so `release` is the real one before anything can call it.
  let release = (): void => {};
  const held = new Promise<void>(resolve => (release = resolve));
  // Holds back only home's save; its reading goes through.
  await home.route('**/me/settings', async route => {
    if (route.request().method() === 'PUT') await held;
    await route.continue();
  });
  const make = (page: Page, name: string, text: 'auto' | 'light'): Promise<void> =>
    page.evaluate(
      ([themes, color]) => {
        localStorage.setItem('zp:custom-themes', themes);
        modules.menuBarText.set(color);
      },
      [JSON.stringify([theme(name)]), text] as const
    );
  // Once home's save is on its way, it has read the account, and school's change below comes too
  // late for it.
  await Promise.all([home.waitForRequest(request => request.method() === 'PUT'), make(home, 'Sea', 'light')]);
  await make(school, 'Hills', 'auto');
  await expect.poll(() => isSent(school)).toBe(true);
  release();
  await expect.poll(() => isSent(home)).toBe(true);
  const names = (): string[] => settingsOf('reefmaker').customThemes.map((one: any) => one.name);
  expect(names()).toEqual(['Sea']);
  // School finds a save whose time differs from its own but lies before its own answer, so it was
  // replaced unseen. Against the empty list from before, Hills and Sea are both additions.
  await school.evaluate(() => modules.exchangePreferences());
  await expect.poll(names).toEqual(['Hills', 'Sea']);
  // The text was dark before both changed it. School chose auto, but home's light was saved last.
  expect(settingsOf('reefmaker').settings.menuBar.text).toBe('light');
  await Promise.all([school.close(), home.close()]);
});

test('a late answer in another window does not undo what has changed since', async () => {
  const editor = await openComputer();
  await signIn(editor, 'reefmaker');
  const other = await openWindow(editor.context());
  await signIn(other, 'reefmaker');
  await expect.poll(() => editor.evaluate(() => localStorage.getItem('zp:settings-dirty'))).toBeNull();
  const answerLate = async (route: Route): Promise<void> => {
    // Fetched before the wait, so the answer is from before the editor's change.
    const answer = await route.fetch();
    const {settings} = await answer.json();
    await new Promise(resolve => setTimeout(resolve, 3000));
    await route.fulfill({response: answer, json: {settings: {...settings, theme: {accent: 'blue'}}}});
  };
  await other.route('**/me/settings', answerLate, {times: 1});
  await Promise.all([other.waitForRequest('**/me/settings'), other.evaluate(() => modules.exchangePreferences())]);
  // Made while the other window holds the lock. That window looks for the unsent mark only after
  // its answer has come, so it joins this change instead of overwriting it.
  await editor.evaluate(() => modules.menuBarText.set('dark'));
  await expect.poll(() => editor.evaluate(() => modules.storedTheme.get())).toContain('blue');
  expect(await editor.evaluate(() => modules.menuBarText.get())).toBe('dark');
  await editor.context().close();
});

test('a computer without room for the themes of the account does not delete them there', async () => {
  const page = await openComputer();
  // The descriptions alone are 20 times 1,500 characters, 30,000 in all, and do not fit into the
  // 20,000 left free below.
  const themes = Array.from({length: 20}, (_, i) => ({...theme(`Theme ${i}`), description: 'long '.repeat(300)}));
  server.users.reefmaker.settings = {theme: {accent: 'blue'}, customThemes: themes};
  await page.evaluate(() => {
    // All but 20,000 characters.
    for (let size = 2 ** 23, text = ''; size >= 1; size /= 2) {
      // A write that fails leaves the former value in place, so halving the size fills the storage
      // to the last character.
      try {
        localStorage.setItem('filling', text + 'x'.repeat(size));
        text += 'x'.repeat(size);
      } catch {
        // Less, then.
      }
    }
    localStorage.setItem('filling', localStorage.getItem('filling')!.slice(20_000));
  });
  // Listens before the sign-in starts. The warning tells that the exchange has given up, and only
  // then does the count below prove anything.
  const warned = page.waitForEvent('console', message => message.text().includes('[cloud-sync]'));
  await signIn(page, 'reefmaker');
  await warned;
  expect(settingsOf('reefmaker').customThemes).toHaveLength(20);
  await page.evaluate(() => {
    // The failed exchange agreed on nothing new, so the missing themes are not deletions and all
    // 20 come from the account again.
    localStorage.removeItem('filling');
    modules.menuBarText.set('dark');
  });
  await expect.poll(() => settingsOf('reefmaker').settings?.menuBar.text).toBe('dark');
  expect(settingsOf('reefmaker').customThemes).toHaveLength(20);
  await page.close();
});

test('a computer that can neither keep nor read pictures does not delete the photos of the account', async () => {
  const url = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"/>')}`;
  const accounts = {theme: {accent: 'blue', wallpaper: {url}}, customThemes: []};
  server.users.reefmaker.settings = accounts;
  const page = await openComputer();
  // Leaves `restore` on the window, since a function cannot be handed back out of the page.
  // Restore before breaking again, or the broken method would be kept as the working one.
  const breakPictures = (method: 'put' | 'get'): Promise<void> =>
    page.evaluate(name => {
      const {prototype} = IDBObjectStore;
      const works = prototype[name];
      const restore = (): void => void Object.assign(prototype, {[name]: works});
      Object.assign(window, {restore});
      prototype[name] = () => {
        throw new DOMException('No room', 'QuotaExceededError');
      };
    }, method);
  const restore = (): Promise<void> => page.evaluate(() => (window as any).restore());
  const fails = (): Promise<unknown> =>
    page.waitForEvent('console', message => message.text().includes('[cloud-sync]'));

  await breakPictures('put');
  // The listener is set up first, as the warning can come before signIn returns.
  await Promise.all([fails(), signIn(page, 'reefmaker')]);
  await Promise.all([fails(), page.evaluate(() => modules.menuBarText.set('dark'))]);
  expect(settingsOf('reefmaker')).toEqual(accounts);
  await restore();
  await page.evaluate(() => modules.menuBarText.set('light'));
  await expect.poll(() => settingsOf('reefmaker').settings?.menuBar.text).toBe('light');
  // Here the theme only refers to the picture, which is kept in IndexedDB; the account has the
  // whole data URL.
  expect(await page.evaluate(() => modules.storedTheme.get())).toContain('ov-picture:');

  // Now the reference cannot be turned back into the picture for the save. The save has to fail as
  // a whole rather than send the bare reference.
  await breakPictures('get');
  await Promise.all([fails(), page.evaluate(() => modules.menuBarText.set('dark'))]);
  await restore();
  expect(settingsOf('reefmaker').theme.wallpaper.url).toBe(url);
  await page.close();
});

test('a session that has ended comes back once for all who need it, but not for another user', async () => {
  const page = await openComputer();
  await signIn(page, 'reefmaker');
  // Lets the exchange after sign-in send its save, so that its requests do not mix with those
  // counted below.
  await expect.poll(() => server.calls).toContain('PUT /me/settings');
  server.endSessions();
  server.calls.length = 0;
  await page.evaluate(() => Promise.all(['/me/quota', '/me/stats'].map(path => modules.request(path))));
  expect(server.calls.filter(call => call === 'POST /auth')).toHaveLength(1);

  server.endSessions();
  server.switches.delay = 2000;
  // Not awaited yet, as the user is to change while it is under way. The catch turns the failure
  // into a text to compare later.
  const late = page.evaluate(() =>
    modules.request('/projects', {method: 'POST', body: {title: 'Mine'}}).catch(error => error.message)
  );
  await expect.poll(() => server.calls.at(-1)).toBe('POST /projects');
  await page.evaluate(() => modules.logoutAccount());
  server.switches.delay = 0;
  await signIn(page, 'pixelcat');
  // The request belonged to reefmaker and must not be repeated with pixelcat's session, which
  // would create the project in the wrong account.
  expect(await late).toBe('Sign in first');
  expect(server.projects.size).toBe(0);
  expect(await page.evaluate(() => modules.getAccountState().user?.username)).toBe('pixelcat');
  await page.close();
});

test('who is banned is told why, and nothing of them stays', async () => {
  const page = await openComputer();
  await signIn(page, 'reefmaker');
  server.users.reefmaker.isBanned = true;
  // Forces the next request to sign in anew, which now meets the ban.
  server.endSessions();
  await page.evaluate(() => modules.request('/me/quota').catch(() => {}));
  const {user, banMessage} = await page.evaluate(() => modules.getAccountState());
  expect([user, banMessage]).toEqual([null, 'You were banned for copying.']);
  expect(await page.evaluate(() => localStorage.getItem('vn:account-user'))).toBeNull();
  await page.close();
});

test('names are one part of an address, and lead nowhere else', async () => {
  const page = await openComputer();
  const paths = await page.evaluate(() => {
    const made = (name: string): string => {
      try {
        return modules.path`/users/${name}/loves`;
      } catch {
        return 'refused';
      }
    };
    return ['a b', '../me', '..', '.', ''].map(made);
  });
  // A slash is encoded, so "../me" stays one part. Dots are not changed by encoding, and a URL
  // would resolve "." and ".." as steps, so these are refused, as is an empty name.
  expect(paths).toEqual(['/users/a%20b/loves', '/users/..%2Fme/loves', 'refused', 'refused', 'refused']);
  await page.close();
});
