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
    const options = {x: 700, y: 400, width: 400, height: 300, title: 'Tool', msg: () => language};
    WindowManager.createWindow(options).show().maximize();
    language = 'Schliessen';
    document.documentElement.lang = 'de';
  });
  await page.setViewportSize({width: 950, height: 600});
  await page.getByTitle('Schliessen').nth(1).click();
  await page.waitForTimeout(400);
  expect(await page.getByRole('dialog', {name: 'Tool'}).boundingBox()).toEqual({
    x: 550,
    y: 300,
    width: 400,
    height: 300
  });
  await page.close();
});
