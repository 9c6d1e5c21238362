/*
 * Runs the built page in a browser, with the project file and the live socket answered by the
 * test, and checks what an announced rebuild does to the running project. The file is packed at
 * each request from `steps` and `hasDog`, so a test sets these first, then announces and waits for
 * the status. Both tests share the page; the second leaves it without Dog and with a failing file,
 * so it has to come last.
 */
import type {Page, WebSocketRoute} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../../testing/built-page';
import {forever, smallProjectFile} from '../../../testing/small-project';

let built: BuiltPage;
let page: Page;
let server: WebSocketRoute;
let steps = 10;
let hasDog = true;

const turning = (degrees: number) => forever(['motion_turnright', {DEGREES: [1, [4, String(degrees)]]}]);
const project = () =>
  smallProjectFile({
    sprites: [{name: 'Cat', blocks: turning(steps)}, ...(hasDog ? [{name: 'Dog', blocks: turning(1)}] : [])]
  });

beforeAll(async () => {
  built = await startBuiltPage();
  const context = await built.browser.newContext();
  page = await context.newPage();
  await page.routeWebSocket('**/live', socket => {
    // Not connected to any real server, so the page hears just what announce sends.
    server = socket;
  });
  await page.route('**/game.sb3', async route => route.fulfill({body: Buffer.from(await project())}));
  const address = new URL('/game.sb3', built.url).href;
  await page.goto(`${built.url}?project_url=${encodeURIComponent(address)}&plinken_live=1`);
  // The stage, Cat and Dog.
  await page.waitForFunction(() => window.vm?.runtime.targets.length === 3);
});
afterAll(() => built.close());

const announce = (): void => server.send(JSON.stringify({type: 'packed'}));
const status = (text: string): Promise<void> =>
  page.locator('#vn-plinken-live-status', {hasText: `[plinken] ${text}`}).waitFor();
const direction = (name: string): Promise<number> =>
  page.evaluate(sprite => window.vm!.runtime.targets.find(target => target.getName() === sprite)!.direction, name);

it('exchanges the scripts that changed while those of other sprites run on', async () => {
  await page.waitForTimeout(500);
  await page.evaluate(() => window.vm!.greenFlag());
  steps = 20;
  announce();
  await status('hot patched Cat (1 stack)');
  const number = await page.evaluate(
    () => window.vm!.runtime.targets[1].blocks.getBlock('body0')!.inputs.DEGREES.block
  );
  expect(await page.evaluate(id => window.vm!.runtime.targets[1].blocks.getBlock(id)!.fields.NUM.value, number)).toBe(
    '20'
  );
  // Cat's old script ended with the exchange and the new one has not been started, so Cat stands
  // still. Waiting until Dog has turned shows that the project ran on in the meantime; without
  // that, an equal direction would prove nothing.
  const [cat, dog] = [await direction('Cat'), await direction('Dog')];
  await expect.poll(() => direction('Dog')).not.toBe(dog);
  expect(await direction('Cat')).toBe(cat);
  // The file is the same as at the last patch, so this also checks that the patched project has
  // become the one to compare with.
  announce();
  await status('no source changes');
});

it('loads a project anew of which more has changed, and says why a rebuild is no project', async () => {
  hasDog = false;
  announce();
  await status('soft reload: target list changed');
  expect(await page.evaluate(() => window.vm!.runtime.targets.length)).toBe(2);
  // The working answer goes first, so that the next request gets the error.
  await page.unroute('**/game.sb3');
  await page.route('**/game.sb3', route => route.fulfill({status: 500}));
  announce();
  await status('reload failed: fetch 500');
});
