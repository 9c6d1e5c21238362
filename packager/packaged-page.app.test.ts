/*
 * Packages small projects and plays the results in a real browser, checking what the finished page
 * does on its own. In the single-page tests, open() builds the page, writes it to a temporary
 * folder and loads it by file URL in an offline context. The tests then act as a player with
 * clicks, keys and touches, and read the outcome from the vm inside the page, often through
 * variable(). The site test unpacks the zip and plays it from a local server, then tries the same
 * files from disk. The last test plays in Firefox. Browser and folder are shared by the tests, so
 * file names must differ.
 */
import {createHash} from 'node:crypto';
import {mkdirSync, mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import {tmpdir} from 'node:os';
import {dirname, join} from 'node:path';
import {pathToFileURL} from 'node:url';
import type {Browser, Page} from 'playwright-core';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import {block, forever, listMonitor, smallProjectFile, variableMonitor} from '../gui/testing/small-project';
// @ts-expect-error A tool without types.
import {renderWav} from '../static/library/sounds.mjs';
import type {Scaffolding} from '../player/scaffolding/scaffolding';
import {ZipArchive} from '../storage/zip-archive';
import {openBrowser} from '../testing/browser';
import {findFirefox, openFirefox} from '../testing/firefox';
import type {PackagerOptions} from './options';
import {packageProject} from './testing/package-project';

/**
 * The asset id in the sprite, its md5ext and the name of the file given to smallProjectFile are
 * all built from this one value, because they have to agree for the sound to be found.
 */
const SOUND = '0123456789abcdef0123456789abcdef';
const text = (value: string) => [1, [10, value]];

/** Counts, draws, clones, plays a sound and asks; each with a sprite or a variable that tells. */
const game = smallProjectFile(
  {
    variables: {count: ['count', 0], score: ['☁ score', 0], name: ['name', '']},
    lists: {names: ['names', ['one', 'two', 'three']]},
    monitors: [
      variableMonitor('count', 'count'),
      variableMonitor('score', '☁ score', {mode: 'slider', y: 40}),
      listMonitor('names', 'names', {x: 350, height: 150})
    ],
    blocks: forever(
      ['data_changevariableby', {VALUE: [1, [4, 1]]}, {VARIABLE: ['count', 'count']}],
      ['control_wait', {DURATION: [1, [5, 0.02]]}]
    ),
    extensions: ['pen'],
    sprites: [
      {
        name: 'Asks',
        x: -100,
        sounds: [
          {
            assetId: SOUND,
            name: 'beep',
            md5ext: `${SOUND}.wav`,
            dataFormat: 'wav',
            format: '',
            rate: 22050,
            sampleCount: 2205
          }
        ],
        blocks: {
          flag: block('event_whenflagclicked', null, 'play'),
          play: block('sound_playuntildone', 'flag', 'ask', {SOUND_MENU: [1, 'menu']}),
          menu: {...block('sound_sounds_menu', 'play', null, {}, {SOUND_MENU: ['beep', null]}), shadow: true},
          ask: block('sensing_askandwait', 'play', 'set', {QUESTION: text('Who?')}),
          set: block('data_setvariableto', 'ask', null, {VALUE: [3, 'answer', [10, '']]}, {VARIABLE: ['name', 'name']}),
          answer: block('sensing_answer', 'set', null)
        }
      },
      {
        name: 'Draws',
        x: 100,
        blocks: {
          flag: block('event_whenflagclicked', null, 'down'),
          down: block('pen_penDown', 'flag', 'clone'),
          clone: block('control_create_clone_of', 'down', 'go', {CLONE_OPTION: [1, 'menu']}),
          menu: {
            ...block('control_create_clone_of_menu', 'clone', null, {}, {CLONE_OPTION: ['_myself_', null]}),
            shadow: true
          },
          go: block('motion_gotoxy', 'clone', null, {X: [1, [4, 100]], Y: [1, [4, 120]]})
        }
      }
    ]
  },
  {[`${SOUND}.wav`]: renderWav(0.1, (time: number) => Math.sin(time * 2000)).wav}
);

/**
 * One folder for the whole run. The name passed to open() becomes the file name here, so two tests
 * with the same name would write over each other.
 */
const folder = mkdtempSync(join(tmpdir(), 'ovelt-packaged-'));
let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
// This also runs when beforeAll failed. Without the question mark the missing browser would throw
// here, and the folder would stay behind.
afterAll(async () => {
  await browser?.close();
  rmSync(folder, {recursive: true, force: true});
});

/**
 * Builds, writes and loads one page, and gives it back while it may still be loading its project.
 * Callers therefore wait for something visible or poll the vm. They also close the context, since
 * each call makes a new one.
 */
async function open(
  name: string,
  change?: (options: PackagerOptions) => unknown,
  {file = game, online}: {file?: Uint8Array | Promise<Uint8Array>; online?: Record<string, string>} = {}
): Promise<Page> {
  // Offline makes requests to the network fail while file URLs still load, so a page plays just
  // with what was packed into it. At 640 by 480 the 480 by 360 stage is scaled by 4/3, which the
  // touch and mouse numbers below rely on. hasTouch is for the test with two fingers.
  const context = await browser.newContext({viewport: {width: 640, height: 480}, offline: true, hasTouch: true});
  const page = await context.newPage();
  // An error in the page is printed but does not fail the test by itself; it helps to explain an
  // expectation that fails later.
  page.on('pageerror', error => console.error(error));
  const path = join(folder, `${name}.html`);
  writeFileSync(path, (await packageProject(await file, change, online)).data);
  await page.goto(pathToFileURL(path).href);
  return page;
}
/**
 * Looks the variable up by its name on the stage, not by its id. It throws while there is no vm,
 * no stage or no such variable, so tests that read during loading turn the failure into a plain
 * value with catch.
 */
const variable = (page: Page, name: string): Promise<unknown> =>
  page.evaluate(wanted => {
    // This function runs inside the page and can't see the variables of the test; the name has to
    // be handed over as an argument.
    const variables = Object.values<any>(window.vm!.runtime.getTargetForStage()!.variables);
    return variables.find(each => each.name === wanted).value;
  }, name);

describe('a packaged page', () => {
  it('plays without a network and answers its player', async () => {
    const page = await open('plays');
    // Autoplay is off here, so the click starts the game. The question comes after
    // sound_playuntildone, so a text box that appears also shows that the sound came to its end.
    await page.click('#launch');
    await page.getByRole('textbox').fill('Ada');
    await page.keyboard.press('Enter');
    // Polled, because the script takes the answer and sets the variable in a later step than the
    // key press.
    await expect.poll(() => variable(page, 'name')).toBe('Ada');
    expect(await variable(page, 'count')).toBeGreaterThan(0);
    // Label and value are separate parts of the monitor, and textContent joins them without a
    // space, as in "count12".
    expect(await page.textContent('[data-id="count"]')).toMatch(/^count\d+$/);
    expect(await page.textContent('[data-id="names"]')).toContain('length 3');
    // The stage, Asks, Draws and the one clone that Draws makes of itself: 1 + 2 + 1 = 4.
    expect(await page.evaluate(() => window.vm!.runtime.targets.length)).toBe(4);
    // Index 0 is the stage, so index 1 is Asks, the sprite that has the beep.
    expect(await page.evaluate(() => window.vm!.runtime.targets[1].getSounds()[0].broken)).toBeUndefined();
    await page.context().close();
  });

  it('lets lists and sliders be changed where its maker allows it', async () => {
    const page = await open('edits', options => {
      options.autoplay = true;
      options.monitors.editableLists = true;
    });
    // The game's question takes the focus when it comes.
    await page.getByRole('textbox').waitFor();
    const list = page.locator('[data-id="names"]');
    // The list goes from one, two, three to one, zwei, three. Enter then adds an entry below,
    // which becomes "drittens"; the arrow key moves on to "three", which is deleted; and the add
    // button puts "new" at the end.
    await list.getByText('two').click();
    await page.keyboard.type('zwei');
    await page.keyboard.press('Enter');
    await page.keyboard.type('drittens');
    await page.keyboard.press('ArrowDown');
    await list.getByRole('button', {name: 'Delete list item'}).click();
    await list.getByRole('button', {name: 'Add list item'}).click();
    await page.keyboard.type('new');
    // A click on the stage, left of the list, ends the edit of "new" before the variable is read.
    await page.mouse.click(200, 300);
    expect(await variable(page, 'names')).toEqual(['one', 'zwei', 'drittens', 'new']);

    const slider = page.getByRole('slider');
    // The score starts at 0, so one step to the right makes it 1, and as a number, not as the text
    // "1".
    await slider.focus();
    await page.keyboard.press('ArrowRight');
    await expect.poll(() => variable(page, '☁ score')).toBe(1);
    await page.context().close();
  });

  it('shares local cloud variables with its other windows, and keeps them', async () => {
    const page = await open('shares', options => (options.autoplay = true));
    // The second page is opened in the same context, because pages of different contexts share no
    // storage and could not hear of each other's values.
    const other = await page.context().newPage();
    await other.goto(page.url());
    // Both games have to be up before the value changes. Otherwise the second could simply read
    // the stored value at its start, and the sharing between running windows would not be tested.
    for (const each of [page, other]) await each.getByRole('slider').waitFor();
    await page.getByRole('slider').fill('7');
    await expect.poll(() => variable(other, '☁ score')).toBe(7);
    // Now the value has to come from storage. While the page loads anew, reading throws, and the
    // null stands for "not there yet".
    await other.reload();
    await expect.poll(() => variable(other, '☁ score').catch(() => null)).toBe(7);
    await page.context().close();
  });

  it('follows its window in the way that was chosen', async () => {
    // The green flag brings in a bar of controls. Of the window height of 408 the stage gets 360,
    // which leaves 48 for the bar.
    const page = await open('resizes', options => (options.controls.greenFlag.enabled = true));
    const resize = async (mode: PackagerOptions['resizeMode'], width: number): Promise<void> => {
      // The mode is set before the size changes, so that the resize that follows is worked out in
      // the new mode.
      await page.evaluate(chosen => {
        (window as unknown as {scaffolding: Scaffolding}).scaffolding.resizeMode = chosen;
      }, mode);
      await page.setViewportSize({width, height: 408});
    };
    const sizes = (): Promise<number[]> =>
      page.evaluate(() => {
        // The first two numbers are the size on the screen, the last two the size of the stage as
        // the project sees it.
        const {clientWidth, clientHeight} = document.querySelector('.sc-layers')!;
        return [clientWidth, clientHeight, window.vm!.runtime.stageWidth, window.vm!.runtime.stageHeight];
      });
    // With 960 by 360 to fill, preserve-ratio shows 480 by 360, stretch widens the picture but not
    // the stage, and dynamic-resize widens the stage too. The width goes from 960 to 970 and back
    // so that each step really changes the window; setting the same size again would cause no
    // resize.
    for (const [mode, width, expected] of [
      ['preserve-ratio', 960, [480, 360, 480, 360]],
      ['stretch', 970, [970, 360, 480, 360]],
      ['dynamic-resize', 960, [960, 360, 960, 360]]
    ] as const) {
      await resize(mode, width);
      await expect.poll(sizes).toEqual(expected);
    }
    await page.context().close();
  });

  it('has the extensions of its project in itself', async () => {
    // The source ends in a line comment without a line break, so code put behind it on the same
    // line would be swallowed. The block reads the name of the stage from the vm, which shows that
    // the extension can reach the running project.
    const script = `Scratch.extensions.register({
      getInfo: () => ({id: 'greets', name: 'Greets', blocks: [{opcode: 'hello', blockType: 'reporter', text: 'hello'}]}),
      hello: () => 'hello from ' + Scratch.vm.runtime.getTargetForStage().getName()
    }); // the end`;
    const url = 'https://extensions.example/greets.js';
    // As they come from a text or a file.
    const own = (id: string): string =>
      `data:text/javascript,${encodeURIComponent(`class Extension { getInfo() { return {id: '${id}', blocks: []}; } }
        Scratch.extensions.register(new Extension()) // the end`)}`;
    const file = await smallProjectFile({
      variables: {name: ['name', '']},
      extensions: ['greets', 'one', 'two'],
      extensionURLs: {greets: url, one: own('one'), two: own('two')},
      blocks: {
        flag: block('event_whenflagclicked', null, 'set'),
        set: block('data_setvariableto', 'flag', null, {VALUE: [3, 'hello', [10, '']]}, {VARIABLE: ['name', 'name']}),
        hello: block('greets_hello', 'set', null)
      }
    });
    // The browser is offline, so the source behind the address has to be put into the page while
    // it is packaged; the map gives the packager its content.
    const page = await open('extends', options => (options.autoplay = true), {file, online: {[url]: script}});
    await expect.poll(() => variable(page, 'name').catch(() => null)).toBe('hello from Stage');
    // Sorted, because the order in which the extensions finish loading is not what is tested.
    expect(await page.evaluate(() => [...window.vm!.extensionManager._loadedExtensions.keys()].toSorted())).toEqual([
      'greets',
      'one',
      'two'
    ]);
    await page.context().close();
  });

  it('is played with two fingers, and no button stays down', async () => {
    // Both sprites add to the same stage variable, so the count tells how many clicks reached a
    // sprite.
    const clicked = {
      hat: block('event_whenthisspriteclicked', null, 'add'),
      add: block('data_changevariableby', 'hat', null, {VALUE: [1, [4, 1]]}, {VARIABLE: ['count', 'count']})
    };
    const file = await smallProjectFile({
      variables: {count: ['count', 0]},
      sprites: [
        {name: 'Left', x: -100, blocks: clicked},
        {name: 'Right', x: 100, blocks: clicked}
      ]
    });
    const page = await open('fingers', options => (options.autoplay = true), {file});
    // The stage and two sprites. A touch before they are loaded would hit nothing.
    await page.waitForFunction(() => window.vm?.runtime.targets.length === 3);
    const state = (): Promise<unknown[]> =>
      page.evaluate(() => {
        const {mouse} = window.vm!.runtime.ioDevices;
        return [mouse.getScratchX(), mouse.getIsDown()];
      });
    // Playwright's own touchscreen can just tap with one finger, so the events are sent through
    // the DevTools protocol of Chromium.
    const session = await page.context().newCDPSession(page);
    const touch = async (type: string, ...fingers: Array<[id: number, x: number]>): Promise<unknown[]> => {
      // From stage to window coordinates: the middle is 320, and a stage unit is 640 / 480 pixels,
      // so -100 lands at about 187. The height of 240 is the middle, where both sprites stand.
      const touchPoints = fingers.map(([id, x]) => ({id, x: 320 + (x * 640) / 480, y: 240}));
      await session.send('Input.dispatchTouchEvent', {type: type as 'touchStart', touchPoints});
      // Gives the vm time to run the clicked scripts before the state is read.
      await page.waitForTimeout(50);
      return [...(await state()), await variable(page, 'count')];
    };
    // Read as pointer x, button down, count. The second finger takes over the pointer at 100, and
    // moving the first to -60 does not take it back. When the second is lifted, the pointer falls
    // to the first at -60 with the button still down; it goes up with the last finger. The count
    // rises with the two touches and not with moves or releases.
    expect(await touch('touchStart', [1, -100])).toEqual([-100, true, 1]);
    expect(await touch('touchStart', [1, -100], [2, 100])).toEqual([100, true, 2]);
    expect(await touch('touchMove', [1, -60], [2, 100])).toEqual([100, true, 2]);
    expect(await touch('touchEnd', [2, 100])).toEqual([-60, true, 2]);
    expect(await touch('touchEnd')).toEqual([-60, false, 2]);

    // A menu, or another window, would take the release.
    const menu = await page.evaluateHandle(() => {
      // The object stays in the page and is held by a handle, so what the listener writes later
      // can still be read with jsonValue.
      const noted = {wasPrevented: false};
      addEventListener('contextmenu', event => (noted.wasPrevented = event.defaultPrevented));
      return noted;
    });
    await page.mouse.click(320, 100, {button: 'right'});
    expect(await menu.jsonValue()).toEqual({wasPrevented: true});
    // No mouse up follows: the blur alone has to release the button. The pointer is still at 320,
    // the middle of the window, which is 0 on the stage.
    await page.mouse.down();
    await page.evaluate(() => window.dispatchEvent(new Event('blur')));
    expect(await state()).toEqual([0, false]);
    await page.context().close();
  });

  it('plays with a gamepad, and takes the pointer', async () => {
    const page = await open('controls', options => {
      options.autoplay = true;
      options.chunks = {gamepad: true, pointerlock: true};
    });
    await page.waitForFunction(() => window.vm?.runtime.targets.length);
    await page.evaluate(() => {
      // In the standard gamepad layout button 12 is up on the direction pad. The first axis at 1
      // stands for the right arrow, and the third at 0.5 keeps pushing the pointer until it stops
      // at the right edge, 240.
      const buttons = Array.from({length: 16}, (_, i) => ({pressed: i === 12, value: Number(i === 12)}));
      navigator.getGamepads = () => [{connected: true, buttons, axes: [1, 0, 0.5, 0]}] as unknown as Gamepad[];
    });
    const isDown = (key: string): Promise<boolean> =>
      page.evaluate(name => window.vm!.runtime.ioDevices.keyboard.getKeyIsDown(name), key);
    await expect.poll(() => isDown('up arrow')).toBe(true);
    expect([await isDown('right arrow'), await isDown('left arrow')]).toEqual([true, false]);
    const mouseX = (): Promise<number> => page.evaluate(() => window.vm!.runtime.ioDevices.mouse.getScratchX());
    await expect.poll(mouseX).toBe(240);
    // A gamepad that is gone sends no release, so the page has to let go of its keys by itself.
    await page.evaluate(() => {
      navigator.getGamepads = () => [];
    });
    await expect.poll(() => isDown('up arrow')).toBe(false);

    await page.mouse.click(320, 240);
    await page.waitForFunction(() => document.pointerLockElement);
    // The click put the pointer at 0. Moving 32 pixels at 640 pixels for 480 units gives 32 × 480
    // / 640 = 24.
    await page.mouse.move(352, 240);
    await expect.poll(mouseX).toBe(24);
    await page.context().close();
  });
});

describe('a packaged site', () => {
  it.each(['zip', 'zip-one-asset'] as const)('(%s) plays from a server, and says why not from a file', async target => {
    const {data} = await packageProject(await game, options => {
      options.target = target;
      options.autoplay = true;
    });
    const {entries} = await ZipArchive.open(data);
    // The keys start with a slash, so that the path of a request can be looked up as it is. A name
    // that is not in the zip gets a 404.
    const files = new Map(
      await Promise.all(entries.map(async entry => [`/${entry.name}`, await entry.read()] as [string, Uint8Array]))
    );
    const server = createServer((request, response) => {
      const body = files.get(request.url!);
      const type = request.url!.endsWith('.html') ? 'text/html' : 'application/octet-stream';
      response.writeHead(body ? 200 : 404, {'content-type': type}).end(body);
    });
    // Port 0 lets the system choose a free one; the address is read after listening has begun.
    await new Promise<void>(resolve => server.listen(0, 'localhost', resolve));
    // Not made by open(), since this page needs a network. Closing a page made this way closes its
    // context too.
    const page = await browser.newPage();
    await page.goto(`http://localhost:${(server.address() as AddressInfo).port}/index.html`);
    await expect.poll(() => variable(page, 'count').catch(() => 0)).toBeGreaterThan(0);
    expect(await page.evaluate(() => window.vm!.runtime.targets[1].getCostumes()[0].broken)).toBeUndefined();
    server.close();

    for (const [name, content] of files) {
      // Entries of the zip can lie in folders, which have to exist before a file is written.
      // Joining copes with the slash at the start of the name.
      mkdirSync(dirname(join(folder, target, name)), {recursive: true});
      writeFileSync(join(folder, target, name), content);
    }
    await page.goto(pathToFileURL(join(folder, target, 'index.html')).href);
    await page.getByText('Zip environment must be used from a website, not from a file URL.').first().waitFor();
    await page.close();
  });
});

/** So many drawings are decoded together. */
const palette = Array.from({length: 8}, (_, i) => {
  // The colors differ for each index and stay within 0 to 255: index 3 gives 90, 165, 200. A
  // drawing that is missing or swapped with another therefore shows.
  const color = [i * 30, 255 - i * 30, i % 2 ? 200 : 0];
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><path fill="rgb(${color})" d="M0 0h40v40H0z"/></svg>`;
  // The id is the hash of the content, so each drawing is an asset of its own.
  return {color, svg, assetId: createHash('md5').update(svg).digest('hex')};
});

it.runIf(findFirefox())('a packaged page plays in Firefox', async () => {
  // The counterpart of open() for Firefox: it writes the page and returns the address, because
  // this browser is not driven by Playwright.
  const write = async (name: string, content: Uint8Array): Promise<string> => {
    const file = join(folder, name);
    writeFileSync(file, (await packageProject(content, options => (options.monitors.editableLists = true))).data);
    return pathToFileURL(file).href;
  };
  // The squares are 40 wide and stand 50 apart, from -175 to 175, so none covers another.
  const drawings = smallProjectFile(
    {
      sprites: palette.map(({assetId}, i) => ({
        name: `Square ${i}`,
        x: i * 50 - 175,
        costumes: [
          {
            assetId,
            name: 'square',
            md5ext: `${assetId}.svg`,
            dataFormat: 'svg',
            rotationCenterX: 20,
            rotationCenterY: 20
          }
        ]
      }))
    },
    Object.fromEntries(palette.map(({assetId, svg}) => [`${assetId}.svg`, new TextEncoder().encode(svg)]))
  );
  const firefox = await openFirefox();
  try {
    await firefox.open(await write('drawings.html', await drawings));
    await expect.poll(() => firefox.run('return !document.getElementById("launch").hidden')).toBe(true);
    // The script draws first and then takes the middle pixel of each sprite, leaving out the
    // stage. With four bytes for a pixel, an image of 40 by 40 has it at (40 × 20 + 20) × 4 =
    // 3280; the three bytes from there are red, green and blue.
    const shown = `vm.renderer.draw(); return vm.runtime.targets.slice(1).map(({drawableID}) => {
      const {imageData: {width, height, data}} = vm.renderer.extractDrawableScreenSpace(drawableID);
      const middle = (width * Math.floor(height / 2) + Math.floor(width / 2)) * 4;
      return Array.from(data.slice(middle, middle + 3));
    })`;
    await expect.poll(() => firefox.run(shown)).toEqual(palette.map(({color}) => color));

    await firefox.open(await write('firefox.html', await game));
    await expect.poll(() => firefox.run('return !document.getElementById("launch").hidden')).toBe(true);
    await firefox.click(300, 300);
    await expect.poll(() => firefox.run('return document.querySelector("form input") !== null')).toBe(true);
    // The last character is the code for Enter in the WebDriver standard.
    await firefox.press('A', 'd', 'a', '\uE007');
    const name = 'return Object.values(vm.runtime.getTargetForStage().variables).find(v => v.name === "name").value';
    await expect.poll(() => firefox.run(name)).toBe('Ada');
    expect(await firefox.run('return document.querySelector("[data-id=names]").textContent')).toContain('length 3');
  } finally {
    await firefox.close();
  }
});
