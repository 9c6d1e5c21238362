/*
 * Drives the built packager page in a browser the way a maker does: choosing or importing a
 * project, changing settings, packaging and previewing. Before each test a new context is made
 * whose routes answer the page's own addresses from the build folder, so the build has to exist
 * first. The small helpers find the page's parts by their roles and visible names, and tests chain
 * them as open(), load(), then clicks. Results are read from downloads, the shown text or
 * localStorage. Waits for downloads, popups and file choosers are set up before the click that
 * causes them.
 */
import {readFile} from 'node:fs/promises';
import {extname} from 'node:path';
import {text} from 'node:stream/consumers';
import type {Browser, BrowserContext, Download, Locator, Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, describe, expect, test} from 'vitest';
import {toWebUrl} from '../platform/desktop-runtime/addresses';
import {projectInFile} from '../serialization/unpackager';
import {readZipText, type Bytes} from '../storage/zip-archive';
import {openBrowser} from '../testing/browser';

/**
 * The content types for the files of the build. An ending that is not listed gets no type.
 */
const types: Record<string, string> = {'.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css'};
/**
 * Tests look for this exact text again: in the assets the page keeps, in the saved package and in
 * the first script of the preview.
 */
const PLAYER = 'window.Scaffolding = null;';

let browser: Browser;
let context: BrowserContext;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

/** The built page, with a small script in the place of the real player. */
beforeEach(async () => {
  // A new context starts with empty storage, so settings kept by one test can't reach the next.
  // Within a test they survive a reload, which several tests build on.
  context = await browser.newContext({viewport: {width: 700, height: 700}});
  await context.route(toWebUrl('zp-packager://./**'), async route => {
    const {pathname} = new URL(route.request().url());
    // Read as text, which suits the pages, scripts and styles served here; a binary file would be
    // damaged.
    let body = await readFile(new URL(`../dist/packager${pathname}`, import.meta.url), 'utf8');
    if (pathname === '/standalone.html') {
      const assets = Object.entries({player: PLAYER, 'player-fonts': '{}'});
      const scripts = assets.map(
        ([name, text]) => `<script type="p4-standalone-asset" data-name="${name}">${text}</script>`
      );
      // The pattern removes the built-in scripts, also those that span lines, each up to its own
      // end tag. The small ones are then put in front of the app element, where "$&" in the
      // replacement stands for the matched text itself. A "$" sequence in PLAYER could be read as
      // such a pattern too.
      body = body
        .replace(/<script type="p4-standalone-asset".*?<\/script>/gs, '')
        .replace('<div id="app">', `${scripts.join('')}$&`);
    }
    await route.fulfill({contentType: types[extname(pathname)], body});
  });
  // Whatever the path, the preview address gives the same page. It is a separate origin, which the
  // first preview test checks.
  await context.route(toWebUrl('zp-packager-preview://./**'), async route => {
    const file = new URL('../dist/src-renderer/packager-preview/preview.html', import.meta.url);
    await route.fulfill({contentType: 'text/html', body: await readFile(file, 'utf8')});
  });
  page = await context.newPage();
  // Vitest calls the function returned here after each test.
  return () => context.close();
});

/**
 * The heading shows that the page has started, so callers can act on it right away.
 */
const open = async (query = ''): Promise<void> => {
  await page.goto(toWebUrl(`zp-packager://./standalone.html${query}`));
  await page.getByRole('heading', {name: 'Ovelt Packager'}).waitFor();
};

/**
 * A project as bare JSON text, not a zip. Tests parse it again to add extensions or targets. The
 * cloud variable "☁ best" is what the test of cloud variables looks for.
 */
const game = (more = {}): string =>
  JSON.stringify({
    targets: [{isStage: true, variables: {v: ['☁ best', 0]}, blocks: {}, costumes: [], sounds: [], ...more}]
  });

async function choose(button: Locator, name: string, content: string): Promise<void> {
  // The wait comes first in the list, so the chooser can't open before something listens for it.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button.click()]);
  await chooser.setFiles({
    name,
    mimeType: extname(name) === '.svg' ? 'image/svg+xml' : '',
    buffer: Buffer.from(content)
  });
}
/**
 * The button changes its name from "Select or drop file" to "Selected" and the file name once
 * something is chosen, so both are matched. Image settings have buttons of the same name; when
 * they are on the page, first() picks the one for the project.
 */
const picker = (): Locator => page.getByRole('button', {name: /Select or drop file|Selected/});
const load = async (name = 'Maze.sb3', content = game()): Promise<void> => {
  await choose(picker().first(), name, content);
  await page.getByRole('heading', {name: 'Runtime Options'}).waitFor();
};
/**
 * Finds a section by the heading in it. Without exact, a heading that merely contains the name
 * would match too.
 */
const card = (name: string): Locator =>
  page.locator('section').filter({has: page.getByRole('heading', {name, exact: true})});
const textOf = async (file: Download): Promise<string> => text(await file.createReadStream());
const resultLink = (): Locator => page.getByRole('link', {name: /^Download /});
const dialog = (): Locator => page.getByRole('dialog', {name: 'Error'});

test('the page starts in its own look, and takes the parts of players out of its document', async () => {
  // Set before the page is opened, because the look is decided at the start.
  await page.emulateMedia({colorScheme: 'dark'});
  await open();
  // Given as text, since it uses globals of the page that TypeScript does not know here. The 0 for
  // elements with data-name shows that the asset scripts were taken out of the document, while
  // __ASSETS__ still has the player.
  const start = (): Promise<unknown> =>
    page.evaluate(`[document.body.getAttribute('p4-splash-theme'), __ASSETS__.player,
      document.querySelectorAll('[data-name]').length, document.documentElement.getAttribute('theme')]`);
  expect(await start()).toEqual(['dark', PLAYER, 0, 'dark']);
  await page.getByRole('button', {name: 'Light / Dark'}).click();
  await page.getByRole('menuitemradio', {name: 'Light'}).click();
  // The emulated system is still dark, so a light page after the reload has to come from the
  // stored choice.
  await page.reload();
  await expect.poll(start).toEqual(['light', PLAYER, 0, 'light']);
});

describe('a project', () => {
  // The answer is source text put behind an arrow, so it can be an expression or a body in braces
  // that throws. The script runs in each new document before the page's own, so the importer is
  // there when the page starts, also after a reload.
  const importer = (answer: string): Promise<unknown> =>
    page.addInitScript(`window.GlobalPackagerImporter = async () => ${answer}`);

  test('comes from the editor by itself', async () => {
    await importer(`({name: 'Maze.sb3', data: new TextEncoder().encode(${JSON.stringify(game())})})`);
    await open();
    await card('Runtime Options').waitFor();
    // The title takes the project's name without its file ending.
    expect(await page.title()).toBe('Maze - Ovelt Packager');
  });

  test('is fetched from the editor again for each package, as long as it is there', async () => {
    // Changes what the editor would answer from now on, in the page that is already open. The name
    // of the one sprite marks which version was fetched, and null makes the import fail.
    const inEditor = (name: string | null, sprite = '', extension = ''): Promise<unknown> => {
      const stage = {...JSON.parse(game()).targets[0], name: 'Stage'};
      const targets = [stage, {...stage, isStage: false, name: sprite}];
      const text = JSON.stringify({targets, extensionURLs: extension && {[extension]: `data:,${extension}`}});
      const answer = `({name: '${name}', data: new TextEncoder().encode(${JSON.stringify(text)}), refused: []})`;
      // The void matters: Playwright calls a function that evaluate gets as the result of a text,
      // and the importer would then run at once.
      return page.evaluate(`void (GlobalPackagerImporter = async () => ${name ? answer : 'Promise.reject()'})`);
    };
    // The first import waits for start() and then calls the global again. By then inEditor() has
    // replaced it, so the page gets "Old"; without the replacement it would call itself and wait
    // once more.
    await importer('(await new Promise(resolve => { window.start = resolve; }), GlobalPackagerImporter())');
    await open();
    await inEditor('Maze.sb3', 'Old');
    await page.evaluate('start()');
    await page.getByLabel('Framerate').fill('60');
    // Packages, takes the project back out of the saved page and returns the name of its sprite,
    // so a test sees which version really went into the file.
    const packaged = async (): Promise<string> => {
      const saved = page.waitForEvent('download');
      await page.getByRole('button', {name: 'Package'}).click();
      const project = await projectInFile(Buffer.from(await textOf(await saved)));
      return JSON.parse(await readZipText(new Blob([project as Bytes]), 'project.json')).targets[1].name;
    };
    const outdated = page.getByText('as it last came from the editor');
    // The same project has changed in the editor since it was loaded. The package has the new
    // sprite and the new extension, while the framerate set by hand stays.
    await inEditor('Maze.sb3', 'Mended', 'clock');
    expect(await packaged()).toBe('Mended');
    expect(await page.getByLabel('Framerate').inputValue()).toBe('60');
    await page.getByText("You probably don't want to change these.").click();
    expect(await page.getByRole('textbox', {name: 'Custom extensions'}).inputValue()).toBe('data:,clock');
    expect(await outdated.count()).toBe(0);

    // Another project in the editor, or an editor that doesn't answer, must not slip into the
    // package. Both times the last version that came is used, and the page says so.
    for (const gone of ['Pong.sb3', null]) {
      await inEditor(gone, 'Ball');
      expect(await packaged()).toBe('Mended');
      await outdated.waitFor();
    }
    // The editor still fails at this point, so loading again keeps "Mended". Once it offers Pong,
    // the same button takes that project over, and the notice goes away.
    await page.getByRole('button', {name: 'Load Project'}).click();
    expect(await packaged()).toBe('Mended');
    await inEditor('Pong.sb3', 'Ball');
    await page.getByRole('button', {name: 'Load Project'}).click();
    await page.getByText('Selected Pong.sb3').waitFor();
    expect(await packaged()).toBe('Ball');
    expect(await outdated.count()).toBe(0);
  });

  test('that was saved again since it was chosen is to be chosen again', async () => {
    await open();
    await load();
    // Makes the next read of a file fail the way a browser does when the file on disk was changed
    // after it was chosen. The original method is put back as soon as that failure has settled, so
    // the file chosen next can be read.
    await page.evaluate(`(read => {
      const changed = new DOMException('The requested file could not be read', 'NotReadableError');
      File.prototype.arrayBuffer = () => Promise.reject(changed).finally(() => { File.prototype.arrayBuffer = read; });
    })(File.prototype.arrayBuffer)`);
    await page.getByRole('button', {name: 'Load Project'}).click();
    await dialog().getByText('“Maze.sb3” has been changed').waitFor();
    await choose(dialog().getByRole('button', {name: 'Select File'}), 'Maze.sb3', game());
    await card('Runtime Options').waitFor();
  });

  test('that the editor cannot give is told of; one that was called off is dropped', async () => {
    await importer('{throw new Error("Failed to import")}');
    await open();
    await dialog().getByText('Message: Error: Failed to import').waitFor();
    // This import stays open until the test calls arrive(), which leaves time to press Cancel.
    await importer(
      `new Promise(resolve => { window.arrive = () => resolve({name: 'x.sb3', data: new Uint8Array()}) })`
    );
    await page.reload();
    await page.getByRole('dialog', {name: 'Importing project...'}).getByRole('button', {name: 'Cancel'}).click();
    // The answer comes after the cancel and must have no effect: the page still asks for a project
    // and shows no error.
    await page.evaluate('arrive()');
    await page.getByText('Load a project to continue').waitFor();
    expect(await dialog().isVisible()).toBe(false);
  });

  test('that is damaged is told of, and the page goes on where it was', async () => {
    await open();
    // There is one matching button before a project is loaded, so first() is not needed here.
    await choose(picker(), 'Maze.sb3', 'nothing');
    await dialog().getByText('Message: Error: Cannot parse project: not a zip or sb').waitFor();
    // The focus has moved into the dialog, onto its button, so it can be used from the keyboard;
    // Escape closes it as well.
    expect(await page.evaluate('document.activeElement.textContent')).toBe('Close');
    await page.keyboard.press('Escape');
    await expect.poll(() => dialog().isVisible()).toBe(false);
    await load();
  });

  test('at an address that is none is told of, also when that was entered by key', async () => {
    await open();
    await page.getByText('Other URL').click();
    await page.getByRole('textbox', {name: 'Other URL'}).fill('maze');
    await page.keyboard.press('Enter');
    await dialog().getByText('Invalid URL').waitFor();
  });

  test('is dropped anywhere on its card, and other files are not taken', async () => {
    await open();
    // A DataTransfer can't be handed over from the test, so it is made in the page and passed on
    // by its handle. The three events follow in the order of a real drag.
    const drop = async (name: string, onto: Locator): Promise<void> => {
      const dataTransfer = await page.evaluateHandle(
        ([name, content]) => {
          const data = new DataTransfer();
          data.items.add(new File([content], name));
          return data;
        },
        [name, game()]
      );
      for (const type of ['dragenter', 'dragover', 'drop']) await onto.dispatchEvent(type, {dataTransfer});
    };
    // The picture is refused on the card as well as on the button itself, and the page still asks
    // for a project. Both places then take an sb3 file, the second replacing the first.
    await drop('picture.png', page.getByText('Load Project'));
    await drop('picture.png', picker());
    await page.getByText('Load a project to continue').waitFor();
    await drop('Pong.sb3', page.getByText('Load Project'));
    await page.getByText('Selected Pong.sb3').waitFor();
    await drop('Maze.sb3', picker().first());
    await page.getByText('Selected Maze.sb3').waitFor();
  });

  test('comes from another website that opens the page for it', async () => {
    // This page plays the other website. It holds the packager in a frame, waits for
    // "ready-for-import" and answers with messages. The finish sent before any start has to be
    // ignored, or "Too early.sb3" would be taken. The project is sent as text here.
    await context.route('https://school.test/', route =>
      route.fulfill({
        contentType: 'text/html',
        body: `<iframe src="${toWebUrl('zp-packager://./standalone.html')}?import_from=https://school.test"></iframe>
          <script>onmessage = ({data: {p4}, source}) => {
            const send = message => source.postMessage({p4: message}, '*');
            if (p4?.type !== 'ready-for-import') return;
            send({type: 'finish-import', name: 'Too early.sb3', data: new ArrayBuffer(1)});
            send({type: 'start-import'});
            send({type: 'finish-import', name: 'Homework.sb3', data: ${JSON.stringify(game())}});
          }</script>`
      })
    );
    await page.goto('https://school.test/');
    await page.frameLocator('iframe').getByText('Selected Homework.sb3').waitFor();
  });
});

describe('settings', () => {
  test('are kept for each project, images too, and a reset asks first', async () => {
    await open();
    await load();
    await page.getByLabel('Turbo Mode').check();
    await page.getByLabel('Infinite Clones').check();
    await page.getByLabel('Close window when project stops').check();
    await page.getByLabel('Framerate').fill('241');
    await choose(
      card('Player Options').getByRole('button', {name: 'Select or drop file'}).first(),
      'ship.svg',
      '<svg xmlns="http://www.w3.org/2000/svg"/>'
    );
    await page.getByText('Selected ship.svg').waitFor();
    // After the reload no project is open; the settings return when one of the same name is
    // loaded.
    await page.reload();
    await load();
    expect(await page.getByLabel('Turbo Mode').isChecked()).toBe(true);
    expect(await page.getByLabel('Framerate').inputValue()).toBe('241');
    await page.getByText('Selected ship.svg').waitFor();
    const reset = card('Runtime Options').getByRole('button', {name: 'Reset'});
    await reset.click(); // Without an answer it is a no.
    expect(await page.getByLabel('Infinite Clones').isChecked()).toBe(true);
    // From here on questions are answered with yes. The reset of one card then clears Infinite
    // Clones but leaves the window setting, which is not among the settings of that card.
    page.on('dialog', question => question.accept());
    await reset.click();
    await expect.poll(() => page.getByLabel('Infinite Clones').isChecked()).toBe(false);
    expect(await page.getByLabel('Close window when project stops').isChecked()).toBe(true);
    await page.getByRole('button', {name: 'Reset All Settings'}).click();
    await expect.poll(() => page.getByText('Selected ship.svg').isVisible()).toBe(false);
    await load('Other.sb3');
    expect(await page.getByLabel('Framerate').inputValue()).toBe('30');
  });

  test('travel in a file, and one with scripts asks first', async () => {
    const questions: string[] = [];
    // The listener reads this at the time of each question, so the test can switch between yes and
    // no as it goes.
    let answer = false;
    page.on('dialog', async question => {
      questions.push(question.message());
      await (answer ? question.accept() : question.dismiss());
    });
    await open();
    await load();
    await page.getByLabel('Custom cursor').check();
    await choose(
      card('Input').getByRole('button', {name: 'Select or drop file'}),
      'net.svg',
      '<svg xmlns="http://www.w3.org/2000/svg" width="33" height="17"/>'
    );
    await page.getByRole('button', {name: 'Automatically center'}).click();
    const exported = page.waitForEvent('download');
    await page.getByRole('button', {name: 'Export Settings'}).click();
    const file = await exported;
    expect(file.suggestedFilename()).toBe('ovelt-packager-settings.json');
    const settings = JSON.parse(await textOf(file));
    // The picture is 33 by 17, so its middle is 16.5 and 8.5, rounded up to 17 and 9. The image
    // itself travels inside the JSON in a marked form.
    expect(settings.cursor).toMatchObject({center: {x: 17, y: 9}, custom: {__isBlob: true, name: 'net.svg'}});

    const extensionURLs = {clock: 'https://extensions.test/clock.js'};
    await load('Other.sb3', JSON.stringify({...JSON.parse(game()), extensionURLs}));
    // Reads what is stored for Other.sb3: its id and the title of its window, the two things that
    // say which project it is.
    const identity = (): Promise<unknown> =>
      page.evaluate(`(({projectId, app}) => [projectId, app.windowTitle])(
        JSON.parse(localStorage.getItem('PackagerOptions.@Other.sb3')))`);
    // Imports the exported file with some fields replaced. It comes from Maze but goes into
    // Other.sb3, which is why the page asks.
    const bringIn = (change: object): Promise<void> =>
      choose(page.getByRole('button', {name: 'Import Settings'}), 'a.json', JSON.stringify({...settings, ...change}));
    // A value of the wrong type is skipped and does not spoil the rest: turbo stays off, while the
    // framerate becomes 60.
    await bringIn({turbo: 'yes', framerate: 60});
    await page.getByText('Selected net.svg').waitFor();
    expect(await page.getByLabel('Turbo Mode').isChecked()).toBe(false);
    expect(await page.getByLabel('Framerate').inputValue()).toBe('60');
    // Two games with one id would write over each other's cloud variables.
    expect(questions.splice(0)).toEqual([expect.stringContaining('another project, “Maze”')]);
    // A no still takes the settings, but the project keeps its own id and title. After a yes they
    // are those of Maze. Each splice empties the list, so the next check counts from zero.
    expect(await identity()).toEqual(['p4-@Other.sb3', 'Other']);
    answer = true;
    await bringIn({});
    await expect.poll(identity).toEqual(['p4-@Maze.sb3', 'Maze']);
    expect(questions.splice(0)).toHaveLength(1);
    answer = false;
    // Other.sb3 has the id of Maze by now, so the question about another project does not come
    // again, just the one about scripts. A no here drops the whole import: the framerate stays at
    // the 30 of the file before it, and becomes 20 after a yes.
    await bringIn({framerate: 20, custom: {js: 'alert(1)'}});
    await expect.poll(() => questions).toEqual([expect.stringContaining('malicious code')]);
    expect(await page.getByLabel('Framerate').inputValue()).toBe('30');
    answer = true;
    await bringIn({framerate: 20, custom: {js: 'alert(1)'}});
    await expect.poll(() => page.getByLabel('Framerate').inputValue()).toBe('20');
    // A file that is not valid JSON ends in the error dialog.
    await choose(page.getByRole('button', {name: 'Import Settings'}), 'a.json', '{');
    await dialog()
      .getByText(/^Message: SyntaxError/)
      .waitFor();
  });

  test('of cloud variables are one for each', async () => {
    await open();
    await load();
    await page.getByRole('button', {name: 'Mode'}).click();
    await page.getByRole('menuitemradio', {name: 'Advanced'}).click();
    // The menu that closes has the same choices as the next one.
    await page.getByRole('menuitemradio', {name: 'Advanced'}).waitFor({state: 'detached'});
    await page.getByRole('button', {name: '☁ best'}).click();
    await page.getByRole('menuitemradio', {name: 'Store in local storage'}).click();
    // The choice "Advanced" is stored as "custom", with an entry for the one cloud variable under
    // its name, sign included.
    const stored = await page.evaluate(`JSON.parse(localStorage.getItem('PackagerOptions.@Maze.sb3')).cloudVariables`);
    expect(stored).toMatchObject({mode: 'custom', custom: {'☁ best': 'local'}});
  });
});

describe('a package', () => {
  test('is saved, offered again, and gone with the next change', async () => {
    await open();
    await load();
    // The download starts without a click on the link; the link with name and size offers the same
    // file again.
    const saved = page.waitForEvent('download');
    await page.getByRole('button', {name: 'Package'}).click();
    expect((await saved).suggestedFilename()).toBe('Maze.html');
    expect(await textOf(await saved)).toContain(PLAYER);
    expect(await resultLink().innerText()).toMatch(/^Download Maze.html \(0\.\d\dMB\)$/);
    // A changed setting makes the finished package outdated, so its link must go away until the
    // page is packaged again.
    await page.getByLabel('Zip (ideal for websites)').check();
    await page.getByText('Downloads will appear here').waitFor();
    await page.getByRole('heading', {name: 'Zip', exact: true}).waitFor();
    await page.getByRole('button', {name: 'Package'}).click();
    await resultLink().getByText('Maze.zip').waitFor();
  });

  test('that cannot be made is told of', async () => {
    await open();
    await load();
    await page.getByText("You probably don't want to change these.").click();
    // This text would end the script element it is placed in, and break the page. Packaging stops
    // with a message, and no result is offered.
    await page.getByLabel('Custom JS').fill('</script>');
    await page.getByRole('button', {name: 'Package'}).click();
    await dialog()
      .getByText(/script tags do not balance/)
      .waitFor();
    await page.getByRole('button', {name: 'Close'}).click();
    await page.getByText('Downloads will appear here').waitFor();
  });
});

describe('a preview', () => {
  // Returns the window that the button opens, while the packaging may still be going on; tests
  // wait for its address or its close.
  const preview = async (): Promise<Page> => {
    const opened = page.waitForEvent('popup');
    await page.getByRole('button', {name: 'Preview'}).click();
    return opened;
  };

  test('shows the page where it can reach nothing of the packager, whatever the environment', async () => {
    await open();
    await load();
    await page.getByLabel('Zip (ideal for websites)').check();
    const window = await preview();
    await window.waitForURL(/^blob:/);
    // The previewed page has the origin of the preview address and no opener, so it can reach
    // neither the packager's storage nor its window.
    expect(await window.evaluate(`[origin, opener, document.scripts[0].text]`)).toEqual([
      toWebUrl('zp-packager-preview://.'),
      null,
      PLAYER
    ]);
    // The environment is set to zip, but the preview is made as one HTML page. The choice of the
    // maker is left as it was.
    await resultLink().getByText('Maze.html').waitFor();
    expect(await page.getByLabel('Zip (ideal for websites)').isChecked()).toBe(true);
  });

  test('names the extensions that are not in it, and calls no address that only the project names', async () => {
    // Collects each request to the extension server, to prove which addresses were called and
    // which were not.
    const called: string[] = [];
    await context.route('https://extensions.test/**', route => {
      called.push(route.request().url());
      // The page has another origin than this server, so without the header the browser would
      // withhold the answer.
      return route.fulfill({headers: {'access-control-allow-origin': '*'}, body: 'Scratch;'});
    });
    await open();
    const extensionURLs = {strange: 'https://extensions.test/strange.js?token=secret'};
    await load('Maze.sb3', JSON.stringify({...JSON.parse(game()), extensionURLs}));
    const questions: string[] = [];
    page.on('dialog', question => {
      // The question is answered with no, so the extension is left out and named on the page. Its
      // address is shown with the value of the token replaced by "x".
      questions.push(question.message());
      void question.dismiss();
    });
    await preview();
    await page
      .getByText('Not copied into the package')
      .getByText('https://extensions.test/strange.js?token=x')
      .waitFor();
    expect([questions.length, called]).toEqual([1, []]);
    // A "no" can be taken back, a "yes" need not be said again.
    await preview();
    await expect.poll(() => questions.length).toBe(2);

    const typed = 'https://extensions.test/typed.js';
    // This address replaces the one from the project. It was typed by the maker, so it is fetched
    // without a question: the count stays at 2, and the list of calls has just this one.
    await page.getByRole('textbox', {name: 'Custom extensions'}).fill(typed);
    await preview();
    await resultLink().getByText('Maze.html').waitFor();
    expect([questions.length, called]).toEqual([2, [typed]]);
    expect(await page.getByText('Not copied into the package').count()).toBe(0);
  });

  test('closes without a word when a change ends its packaging', async () => {
    // The route never answers, so the packaging hangs at the download until something ends it.
    await context.route('https://slow.test/**', () => {});
    await open();
    await load();
    await page.getByText("You probably don't want to change these.").click();
    await page.getByRole('textbox', {name: 'Custom extensions'}).fill('https://slow.test/extension.js');
    const window = await preview();
    await page.getByText('Downloading custom extensions').waitFor();
    const closed = window.waitForEvent('close');
    // The change calls off the running packaging. Its window has to close, and the page must not
    // show this as an error.
    await page.getByLabel('Turbo Mode').check();
    await closed;
    await page.getByText('Downloads will appear here').waitFor();
    expect(await dialog().isVisible()).toBe(false);
  });
});

test('each environment has its settings and notes, and says when it cannot be made', async () => {
  await open();
  // The project uses the steamworks extension, which brings up the card that asks for an App ID
  // and for a fitting environment.
  await load('Maze.sb3', JSON.stringify({...JSON.parse(game()), extensions: ['steamworks']}));
  const headings = (): Promise<string[]> => page.locator('h2, h3').allInnerTexts();
  const steam = card('Steamworks Extension');
  const canPackage = (): Promise<boolean> => page.getByRole('button', {name: 'Package'}).isEnabled();
  await steam.getByText('you must use one of these environments').waitFor();
  await page.getByText('Other environments (Click to open)').click();
  await page.getByLabel('Electron Linux application (64-bit)').check();
  expect(await headings()).toEqual(expect.arrayContaining(['Application Settings', 'Linux', 'Electron']));
  await page.getByText('can be started by running start.sh').waitFor();
  // The field is marked as invalid, but that alone does not block the Package button.
  await steam.getByLabel('App ID').fill('480a');
  expect(await steam.locator(':invalid').count()).toBe(1);
  expect(await canPackage()).toBe(true);

  // This environment has settings to show but can't be packaged, so Package is disabled. The
  // preview stays enabled, and the Steamworks card asks again for another environment.
  await page.getByLabel('NW.js macOS application').check();
  expect(await headings()).toEqual(expect.arrayContaining(['Application Settings', 'macOS', 'NW.js']));
  await page.getByText('This application cannot be made yet').waitFor();
  expect(await canPackage()).toBe(false);
  expect(await page.getByRole('button', {name: 'Preview'}).isEnabled()).toBe(true);
  await steam.getByText('you must use one of these environments').waitFor();
  expect(await page.getByRole('button', {name: 'Initial window size'}).count()).toBe(0);
});

test('the page looks and speaks as the editor that opened it', async () => {
  // Theme and language come from the address here, with nothing chosen in the page before.
  await page.goto(toWebUrl('zp-packager://./standalone.html?theme=dark&locale=zh-cn'));
  await page.locator('html[lang=zh-cn][theme=dark]').waitFor();
  expect(await page.getByRole('button', {name: 'Language'}).textContent()).toBe('简体中文');
});

test('the page speaks Chinese, and the choice stays', async () => {
  await open();
  await load();
  await page.getByRole('button', {name: 'Language'}).click();
  await page.getByRole('menuitemradio', {name: '繁體中文'}).click();
  // The Package button in its new language shows that the change took effect without a reload.
  // After the reload the text can come just from the stored choice.
  await page.getByRole('button', {name: '封裝'}).waitFor();
  await page.reload();
  await page.getByText('選擇專案', {exact: true}).waitFor();
});
