/*
 * Drives the built page with raw touch points, and in places with the mouse, to check that taps,
 * drags, scrolling and pinches do what they should. The tests share one page and one session;
 * before each test the project is loaded anew, but what lies outside the project, such as an open
 * backpack, stays. Gestures start at places measured on the page, and their outcome is mostly read
 * from `window.vm`.
 */
import type {CDPSession, Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';
import {drag, findBlock, settle} from '../testing/code-area';
import {block, loadSmallProject} from '../testing/small-project';

interface Place {
  x: number;
  y: number;
}

let built: BuiltPage;
let page: Page;
let session: CDPSession;
beforeAll(async () => {
  built = await startBuiltPage();
  // A small laptop with a touch screen and a mouse.
  page = await built.open({hasTouch: true, viewport: {width: 1366, height: 768}});
  // Playwright's own touchscreen can only tap; moving fingers, or several at once, need the
  // browser's protocol.
  session = await page.context().newCDPSession(page);
});
afterAll(() => built.close());

/**
 * A script of a single block. Disc starts with this one script, Ring and the stage with none, and
 * the counts in the tests build on that.
 */
const script = {show: {...block('looks_show', null, null), x: 90, y: 110}};
beforeEach(async () => {
  // The test of the costumes leaves its own tab open, while the others look for blocks.
  await page.getByRole('tab', {name: 'Code'}).click();
  await loadSmallProject(page, {sprites: [{name: 'Disc', blocks: script}, {name: 'Ring'}]});
  await settle(page);
});

/** Fingers on the screen; none is all lifted. */
const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Place[]): Promise<unknown> =>
  session.send('Input.dispatchTouchEvent', {type, touchPoints: touchPoints.map((place, id) => ({...place, id}))});

async function dragByFinger(from: Place, to: Place): Promise<void> {
  await touch('touchStart', from);
  // The last step lands exactly on the target, which matters because lifting the finger carries no
  // position. From x 100 to 180 the moves go to 110, 120 and so on up to 180.
  for (let step = 1; step <= 8; step++) {
    await touch('touchMove', {x: from.x + ((to.x - from.x) * step) / 8, y: from.y + ((to.y - from.y) * step) / 8});
  }
  await touch('touchEnd');
}

async function middle(selector: string): Promise<Place> {
  // An element that is not visible has no box, and the test then fails here.
  const {x, y, width, height} = (await page.locator(selector).first().boundingBox())!;
  return {x: x + width / 2, y: y + height / 2};
}

it('offers all ways to add something at the first tap on the round button', async () => {
  const add = page.locator('[class*="sprite-selector_sprite-selector_"] [class*="action-menu_main-button"]');
  const paint = page.locator('[class*="sprite-selector_sprite-selector_"]').getByRole('button', {name: 'Paint'});
  await add.tap();
  await paint.tap();
  // The stage, Disc, Ring and the newly painted sprite.
  await expect.poll(() => page.evaluate(() => window.vm!.runtime.targets.length)).toBe(4);
  // No dialog may be there before either tap, so the first one must have opened only the menu. The
  // second then opens the library, which is the dialog awaited below.
  for (const tap of ['opens the menu', 'opens the library']) {
    expect(await page.getByRole('dialog').count(), tap).toBe(0);
    await add.tap();
  }
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
});

it('copies scripts to the tile on which they are dropped, and only there, by finger and by mouse', async () => {
  const scripts = (): Promise<number[]> =>
    page.evaluate(() => window.vm!.runtime.targets.map(({blocks}) => blocks.getScripts().length));
  const ring = await middle('[data-hover-id][aria-label="Ring"]');
  const elsewhere = await middle('[class*="stage_stage_"] canvas');
  const dragByMouse = (from: Place, to: Place): Promise<void> => drag(page, from, to);
  // Each drop on the tile is followed by one elsewhere, made in the way of the next turn: by
  // mouse, by finger, and by mouse again when the list has run out. Both places thus see both
  // ways.
  const turns = [dragByFinger, dragByMouse, dragByFinger];
  for (const [i, dragThere] of turns.entries()) {
    await dragThere(await findBlock(page, 'looks_show'), ring);
    // In the order stage, Disc, Ring. Disc keeps its one script because the drop copies it, and
    // Ring gains one a turn: 1, 2, 3.
    await expect.poll(scripts).toEqual([0, 1, i + 1]);
    await (turns[i + 1] ?? dragByMouse)(await findBlock(page, 'looks_show'), elsewhere);
    await settle(page);
    // Polling would succeed at once, before an unwanted copy had time to arrive; hence the wait
    // first and a single look after it.
    expect(await scripts()).toEqual([0, 1, i + 1]);
  }
});

it('takes the tap that follows a quick drag at once', async () => {
  const stage = await middle('[class*="stage-selector_header"]');
  const sprite = await middle('[data-hover-id][aria-label="Disc"]');
  const {x, y} = await middle('[class*="gui_separator"]');
  const flicks = {
    'of a block out of the palette': [await findBlock(page, 'control_wait', 'palette'), {x: 600, y: 450}],
    'of the code area': [
      {x: 600, y: 600},
      {x: 400, y: 300}
    ],
    'of the edge of a pane': [
      {x, y},
      {x, y: y - 200}
    ]
  };
  for (const [name, [from, to]] of Object.entries(flicks)) {
    // Nothing waits between the end of the drag and the tap, since a tap swallowed right after a
    // drag is what this test would catch.
    await dragByFinger(from, to);
    await page.touchscreen.tap(stage.x, stage.y);
    await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.isStage), {message: name}).toBe(true);
    // Back to the sprite, so that the next flick also has to bring about a change to the stage.
    await page.touchscreen.tap(sprite.x, sprite.y);
    await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.isStage)).toBe(false);
  }
});

it('drags blocks also after two fingers were on the palette', async () => {
  const scripts = (): Promise<number> => page.evaluate(() => window.vm!.editingTarget!.blocks.getScripts().length);
  const {x, y} = await findBlock(page, 'control_wait', 'palette');
  await touch('touchStart', {x, y});
  // An event lists all fingers that are down, and their position in the list is their id: the
  // first finger stays, the second is new.
  await touch('touchStart', {x, y}, {x, y: y + 100});
  await touch('touchMove', {x, y: y - 20}, {x, y: y + 120});
  await touch('touchEnd');
  for (const [i, dragThere] of [dragByFinger, (from: Place, to: Place) => drag(page, from, to)].entries()) {
    // The second block is dropped 100 pixels beside the first; on top of it, the two could join
    // into one script and spoil the count.
    await dragThere(await findBlock(page, 'control_wait', 'palette'), {x: 500 + 100 * i, y: 500});
    await expect.poll(scripts).toBe(i + 2);
  }
});

it('scrolls a long backpack to the side, and takes scripts out of it upwards', async () => {
  await page.getByRole('button', {name: 'Show backpack items'}).press('Enter');
  const list = page.locator('[data-backpack-drop-zone] [class*="backpack_list"]');
  const items = list.locator('[data-name]');
  await list.waitFor();
  for (let count = 1; count <= 8; count++) {
    // The script stays in the code area, so the same block can be dragged eight times.
    await dragByFinger(await findBlock(page, 'looks_show'), await middle('[data-backpack-drop-zone]:last-child'));
    await expect.poll(() => items.count()).toBe(count);
  }
  const {x, y} = await middle('[data-backpack-drop-zone]:last-child');
  // Almost level, 300 pixels sideways and 5 down, so it counts as scrolling. The later drag from
  // the same point goes mainly upwards and takes a script out.
  await dragByFinger({x, y}, {x: x - 300, y: y + 5});
  await expect.poll(() => list.evaluate(({scrollLeft}) => scrollLeft)).toBeGreaterThan(50);
  await dragByFinger({x, y}, {x: x + 50, y: y - 300});
  await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.blocks.getScripts().length)).toBe(2);
  // The page is shared and loading a project does not close the backpack, so it is closed here for
  // the tests that follow.
  await page.getByRole('button', {name: 'Hide backpack items'}).press('Enter');
});

it('sorts costumes straight up while all of them are in view', async () => {
  const costumes = (): Promise<string[]> =>
    page.evaluate(() => window.vm!.editingTarget!.getCostumes().map(({name}) => name));
  await page.getByRole('tab', {name: 'Costumes'}).click();
  await page.evaluate(() => window.vm!.duplicateCostume(0));
  const before = await costumes();
  const tile = (name: string): Promise<Place> => middle(`[role="tabpanel"] [data-hover-id][aria-label="${name}"]`);
  const {x, y} = await tile(before[0]);
  // The second tile goes to 30 pixels above the middle of the first. With only two costumes, the
  // swapped order is the reversed one.
  await dragByFinger(await tile(before[1]), {x, y: y - 30});
  await expect.poll(costumes).toEqual(before.toReversed());
});

it('keeps its size under two fingers', async () => {
  const {x, y} = await middle('[class*="stage-selector_header"]');
  await touch('touchStart', {x: x - 10, y}, {x: x + 10, y});
  // One finger moves left and the other down, from 20 pixels apart to about 149, which would zoom
  // a page that allows it.
  for (let away = 20; away <= 100; away += 10) await touch('touchMove', {x: x - 10 - away, y}, {x, y: y + away});
  await touch('touchEnd');
  expect(await page.evaluate(() => visualViewport!.scale)).toBe(1);
});
