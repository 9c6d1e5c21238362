/*
 * Drives the built migration, update and editor pages in a real browser. Every test gets a new
 * context, so storage starts empty, and a route there answers requests for the pages' web
 * addresses from the dist folder, which must have been built beforehand. Where a page talks to the
 * main process, an init script puts a fake preload object on window before the page's own code
 * runs. The tests then check the page's text and the storage left behind.
 */
import {readFile} from 'node:fs/promises';
import type {Browser, BrowserContext, Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, test} from 'vitest';
import {fromWebUrl, toWebUrl} from '../platform/desktop-runtime';
import {openBrowser} from '../testing/browser';

// The built pages under their own addresses, with a stand-in for the main process.
const folders: Record<string, string> = {
  'zp-legacy': 'migrate',
  'zp-editor': 'editor',
  'zp-packager': 'packager',
  'zp-update': 'update'
};
let browser: Browser;
let context: BrowserContext;
let page: Page;

beforeAll(async () => {
  browser = await openBrowser();
});
beforeEach(async () => {
  context = await browser.newContext();
  await context.route(/^https:\/\/[\w-]+\.ovelt\.invalid\//, async route => {
    const url = new URL(fromWebUrl(route.request().url()));
    // An empty page gives a test access to an origin's storage without starting a built page
    // there.
    if (url.pathname === '/blank') return route.fulfill({contentType: 'text/html', body: ''});
    const file = new URL(`../dist/src-renderer/${folders[url.protocol.slice(0, -1)]}${url.pathname}`, import.meta.url);
    return route.fulfill({contentType: 'text/html', body: await readFile(file, 'utf8')});
  });
  page = await context.newPage();
});
afterAll(() => browser.close());

const at = (url: string) => page.goto(toWebUrl(url));

/** Every record of a store, as text where it is bytes. */
function readAll(database: string, store: string): Promise<unknown[]> {
  return page.evaluate(
    ([name, from]) =>
      new Promise(resolve => {
        // Opened without a version, so an existing database is taken at the version it has.
        const open = indexedDB.open(name);
        open.onsuccess = () => {
          const all = open.result.transaction(from).objectStore(from).getAll();
          all.onsuccess = () =>
            resolve(all.result.map(record => ({...record, body: new TextDecoder().decode(record.body)})));
        };
      }),
    [database, store]
  );
}

test('the migration page moves what is worth keeping, and deletes the rest', async () => {
  await at('zp-legacy://./blank');
  await page.evaluate(
    () =>
      new Promise<void>(resolve => {
        // Two keys for the editor, two for the packager, and a last one that neither filter
        // accepts and that must vanish.
        const keys = ['zp:theme', 'extensions.test/local-storage:x', 'P4.theme', 'PackagerOptions1', 'zpd:audio_id'];
        for (const key of keys) localStorage.setItem(key, `old ${key}`);
        const open = indexedDB.open('ZP_Backpack', 1);
        open.onupgradeneeded = () => {
          const store = open.result.createObjectStore('backpack', {keyPath: 'id', autoIncrement: true});
          // One body is a plain buffer and the other a Blob, to cover both ways in which
          // readRecord obtains bytes.
          store.add({name: 'one', body: new TextEncoder().encode('bytes').buffer});
          store.add({name: 'two', body: new Blob(['blob'])});
        };
        open.onsuccess = () => {
          open.result.close();
          resolve();
        };
      })
  );
  // Registered after the seeding, it takes effect from the next navigation on.
  await page.addInitScript(() => {
    Object.assign(window, {
      MigratePreload: {
        // Version 0 makes the page run both transfers and the deletion. Only the editor step has a
        // text, by which its row is found below.
        getInfo: () => ({
          oldDataVersion: 0,
          locale: 'en',
          supportEmail: '',
          strings: {'migrate.transfer-editor': 'Editor'}
        }),
        done: async () => Object.assign(window, {isDone: true})
      }
    });
  });
  await at('zp-legacy://./migrate.html');
  // The fake done() sets this flag, and it is called only when no step has failed.
  await page.waitForFunction('window.isDone');
  expect(await page.getByText('Editor').innerText()).toBe('Editor (2/2)');
  expect(await page.evaluate(async () => [localStorage.length, (await indexedDB.databases()).length])).toEqual([0, 0]);

  await at('zp-editor://./blank');
  expect(await page.evaluate(() => ({...localStorage}))).toEqual({
    'zp:theme': 'old zp:theme',
    'extensions.test/local-storage:x': 'old extensions.test/local-storage:x'
  });
  // The ids are those the old store generated, so records keep their keys. The second body decodes
  // as text because the Blob has become a buffer on the way.
  expect(await readAll('ZP_Backpack', 'backpack')).toEqual([
    {id: 1, name: 'one', body: 'bytes'},
    {id: 2, name: 'two', body: 'blob'}
  ]);
  await at('zp-packager://./blank');
  expect(await page.evaluate(() => Object.keys(localStorage).sort())).toEqual(['P4.theme', 'PackagerOptions1']);
});

test('a step that fails keeps the old data and offers to go on', async () => {
  await page.addInitScript(() => {
    Object.assign(window, {
      MigratePreload: {
        // Version 1 still calls for both transfers. There is no done() here, as the page must not
        // get that far.
        getInfo: () => ({oldDataVersion: 1, locale: 'en', supportEmail: 'help@ovelt.test', strings: {}}),
        continueAnyways: async () => Object.assign(window, {goesOn: true})
      }
    });
    localStorage.setItem('zp:theme', 'dark');
  });
  // The latest matching route wins, so this replaces the editor's helper with one that reports an
  // error at once. The packager's helper has no gui folder in its address and still comes from
  // dist.
  await context.route('**/gui/migrate-helper.html', route =>
    route.fulfill({contentType: 'text/html', body: `<script>parent.postMessage({error: 'Disk full'}, '*')</script>`})
  );
  await at('zp-legacy://./migrate.html');
  // The click waits for the button to become visible, which also proves that the error panel was
  // revealed.
  await page.locator('#error button').click();
  expect(await page.evaluate('goesOn')).toBe(true);
  // The packager step follows the failure, while the rows for deleting and finalizing are absent.
  expect(await page.locator('li').allInnerTexts()).toEqual([
    'Missing string: migrate.preparing',
    'Missing string: migrate.transfer-editor',
    'Disk full',
    'Missing string: migrate.transfer-packager'
  ]);
  expect(await page.evaluate(() => localStorage.getItem('zp:theme'))).toBe('dark');
});

test('the update page shows the notes between the two versions', async () => {
  await page.addInitScript(() => {
    Object.assign(window, {
      UpdatePreload: {
        getStrings: () => ({appName: 'Ovelt', locale: 'en', strings: {'update.changelog-error': 'Error: {error}'}}),
        getInfo: () => ({currentVersion: '2.0.0', latestVersion: '2.2.0', security: false, site: 'https://site.test'})
      }
    });
  });
  const notes = async (body: unknown, status = 200): Promise<string> => {
    // Added on each call and taking precedence over the earlier ones, so a later call gets its own
    // answer. The header is needed because the page fetches from another origin.
    await context.route('https://site.test/changelog.json?version=2.2.0', route =>
      route.fulfill({status, json: body, headers: {'access-control-allow-origin': '*'}})
    );
    await at('zp-update://./update.html');
    const area = page.locator('#changelog');
    // The loading text goes away with either outcome, so this wait serves releases and errors
    // alike.
    await area.getByText('Missing string: update.loading').waitFor({state: 'detached'});
    return area.innerText();
  };
  // With 2.0.0 installed and 2.2.0 on offer, 2.2.1 is too new and 2.0.0 is already there; the beta
  // counts as older than 2.2.0 and stays.
  const releases = ['2.2.1', '2.2.0', '2.2.0-beta', '2.1.0', '2.0.0'].map(version => ({
    version,
    date: 'today',
    notes: [`<i>${version}</i>`]
  }));
  // Finding the tags in the visible text shows that notes are inserted as text, not as markup.
  expect((await notes(releases)).match(/^v\S+|<i>\S+/gm)).toEqual([
    'v2.2.0',
    '<i>2.2.0</i>',
    'v2.2.0-beta',
    '<i>2.2.0-beta</i>',
    'v2.1.0',
    '<i>2.1.0</i>'
  ]);
  expect(await notes([])).toBe('Missing string: update.not-available');
  // The first "Error:" comes from the translated template, the second from turning the Error
  // object into a string.
  expect(await notes([], 404)).toBe('Error: Error: HTTP error 404');
});

// Each row holds the stored text, the system's scheme, and the expected theme and splash colour.
// Without a usable light or dark choice in the stored text, the system decides.
test.each([
  ['light', 'dark', 'light', 'rgb(117, 193, 196)'],
  ['{"accent": "blue"}', 'dark', 'dark', 'rgb(51, 51, 51)'],
  ['{"accent": "purple", "gui": "light"}', 'dark', 'light', 'rgb(133, 92, 214)'],
  ['no JSON', 'light', 'light', 'rgb(117, 193, 196)']
] as const)('the editor starts in the colours of %s on a %s system', async (stored, system, theme, color) => {
  const html = await readFile(new URL('../dist/editor/gui/gui.html', import.meta.url), 'utf8');
  await context.route('**/gui.html', route => route.fulfill({contentType: 'text/html', body: html}));
  // With external scripts and styles blocked, the splash depends on what the HTML itself contains.
  await context.route('**/*.{js,css,svg}', route => route.abort());
  await page.emulateMedia({colorScheme: system});
  await page.addInitScript(text => localStorage.setItem('zp:theme', text), stored);
  await at('zp-editor://./gui/gui.html');
  const splash = page.locator('#splash');
  expect(await splash.getAttribute('theme')).toBe(theme);
  expect(await splash.evaluate(element => getComputedStyle(element).backgroundColor)).toBe(color);
  await page.evaluate(() => document.body.classList.add('zp-loaded'));
  expect(await splash.isVisible()).toBe(false);
});
