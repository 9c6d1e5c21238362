/*
 * Drives real windows in a browser page and checks what a user would notice: position, focus and
 * stacking order. The bench starts once for the file, while each test opens the window manager in
 * a page of its own and closes it at the end. Setup runs inside the page through `evaluate`, and
 * input then comes from real clicks and keys. Results that settle after an event or animation are
 * polled.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

let bench: BrowserBench;
beforeAll(async () => {
  bench = await startBrowserBench();
});
afterAll(() => bench.close());

it('comes back inside a page that became smaller, with buttons in its language', async () => {
  const page = await bench.open('ui/windows/window-manager.ts');
  await page.setViewportSize({width: 1200, height: 800});
  await page.evaluate(() => {
    const {installWindowManager, WindowManager} = (window as any).bench;
    installWindowManager();
    let language = 'Close';
    // `msg` is a function that reads `language` when called, so labels made after the change below
    // get the new text.
    const options = {x: 700, y: 400, width: 400, height: 300, title: 'Tool', msg: () => language};
    WindowManager.createWindow(options).show().maximize();
    language = 'Schliessen';
    document.documentElement.lang = 'de';
  });
  await page.setViewportSize({width: 950, height: 600});
  // `msg` ignores its id and gives all buttons the same title. They stand in the order minimize,
  // maximize, close, so index 1 is the one that restores.
  await page.getByTitle('Schliessen').nth(1).click();
  // The old place no longer fits: 950 - 400 = 550 is less than 700, and 600 - 300 = 300 is less
  // than 400. Polling waits out the animation, which distorts the box.
  await expect
    .poll(() => page.getByRole('dialog', {name: 'Tool'}).boundingBox())
    .toEqual({x: 550, y: 300, width: 400, height: 300});
  await page.close();
});

it('keeps the keyboard where it is seen: in a window that fills the page, and afterwards where it was', async () => {
  const page = await bench.open('ui/windows/window-manager.ts');
  await page.evaluate(() => {
    const {installWindowManager, WindowManager} = (window as any).bench;
    installWindowManager();
    document.body.innerHTML = '<div id="app"><button>Open</button><button>Behind</button></div>';
    // Focused before the window opens, so this is the element that should get the focus back.
    document.querySelector('button')!.focus();
    const tool = WindowManager.createWindow({title: 'Tool'}).show().maximize();
    tool.setContent('<button id="last">Go</button>');
  });
  const behind = (): Promise<string | undefined> =>
    page.evaluate(() => document.activeElement!.closest('#app button')?.textContent ?? undefined);
  await page.locator('#last').focus();
  // Eight presses are more than the window has stops, so the focus has to pass its end and still
  // not reach the buttons behind.
  for (let i = 0; i < 8; i++) {
    await page.keyboard.press('Tab');
    expect(await behind()).toBeUndefined();
  }
  await page.locator('#last').press('Escape');
  expect(await behind()).toBe('Open');

  // Also when what was pressed there can be pressed only once.
  await page.evaluate(() => {
    const once = (window as any).bench.WindowManager.createWindow({title: 'Once'}).show();
    once.setContent('<button id="once" onclick="this.disabled = true">Go</button>');
  });
  await page.locator('#once').press('Enter');
  // The disabled button gives up the focus with a delay. Escape has to be pressed when the body
  // has it, or the case is not tested.
  await page.waitForFunction(() => document.activeElement === document.body);
  await page.keyboard.press('Escape');
  expect(await behind()).toBe('Open');
  await page.close();
});

it('comes to the front when the page inside it is pressed', async () => {
  const page = await bench.open('ui/windows/window-manager.ts');
  await page.evaluate(() => {
    const {installWindowManager, WindowManager} = (window as any).bench;
    installWindowManager();
    const place = {width: 400, height: 300, y: 50};
    const framed = WindowManager.createWindow({title: 'Framed', x: 50, ...place}).show();
    framed.setContent(document.createElement('iframe'));
    WindowManager.createWindow({title: 'Other', x: 300, ...place}).show();
  });
  const top = (): Promise<string> => page.evaluate(() => (window as any).wm.getTopWindow().title);
  expect(await top()).toBe('Other');
  // The second round shows that a press in the frame still counts after the focus has been there
  // once. Pointer events inside an iframe do not reach the page around it.
  for (let i = 0; i < 2; i++) {
    await page.locator('iframe').click({position: {x: 40, y: 40}});
    await expect.poll(top).toBe('Framed');
    await page.getByText('Other').click();
    expect(await top()).toBe('Other');
  }
  await page.close();
});

it('opens where all of it is seen, and is no larger than the page', async () => {
  const page = await bench.open('ui/windows/window-manager.ts');
  await page.setViewportSize({width: 1024, height: 640});
  const boxes = await page.evaluate(() => {
    const {WindowManager} = (window as any).bench;
    return [560, 900].map(height => {
      const {element} = WindowManager.createWindow({x: 140, y: 150, width: 900, height}).show();
      // Offsets ignore transforms, so the opening animation, which starts at a smaller scale, does
      // not falsify them.
      return [element.offsetLeft, element.offsetTop, element.offsetWidth, element.offsetHeight];
    });
  });
  // 1024 - 900 = 124 and 640 - 560 = 80. A height of 900 exceeds the page, so the top becomes 0
  // and the height 640.
  expect(boxes).toEqual([
    [124, 80, 900, 560],
    [124, 0, 900, 640]
  ]);
  await page.close();
});
