/*
 * Drives the backpack of the built page in two windows, so that what is done in one has to show up
 * in the other. The windows and the stored items are shared by all tests, and the order matters:
 * the first test fills the backpack, and later ones insert, rename, delete and look for what it
 * left there. Saving and passing on changes take time, so such results are polled for instead of
 * read once.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {difference, drag, findBlock, settle} from '../../testing/code-area';
import {block, loadSmallProject} from '../../testing/small-project';

let built: BuiltPage;
/** Two windows of one user. */
let page: Page;
let other: Page;

/**
 * While there is no store yet the optional chain gives undefined, so the wait goes on. Inside,
 * globalThis.window is the browser's window, since the plain name is taken by the parameter.
 */
const ready = (window: Page) =>
  window.waitForFunction(() =>
    globalThis.window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
  );

beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
  // Waiting starts before the window is opened, or the event could pass unheard.
  const popup = page.waitForEvent('popup');
  // The void keeps evaluate from trying to hand the new window back as its result.
  await page.evaluate(() => void open(location.href, '_blank', 'popup,width=1280,height=800'));
  other = await popup;
  await ready(other);
  // Disc has one script of three blocks, and the frame Start lies around it: it spans x 60 to 360
  // and y 40 to 280, and the script begins at 90, 110.
  await loadSmallProject(page, {
    sprites: [
      {
        name: 'Disc',
        blocks: {
          flag: {...block('event_whenflagclicked', null, 'say'), x: 90, y: 110},
          say: block('looks_say', 'flag', 'hide', {MESSAGE: [1, [10, 'Hello']]}),
          hide: block('looks_hide', 'say', null)
        },
        frames: {f: {title: 'Start', x: 60, y: 40, width: 300, height: 240, collapsed: false, blocks: []}}
      },
      {name: 'Ring'}
    ]
  });
  // These sprites begin without blocks, so whatever code they have later came from the backpack.
  await loadSmallProject(other, {sprites: [{name: 'First'}, {name: 'Second'}]});
  for (const window of [page, other]) {
    await settle(window);
    // The button has this name only while the list is closed, so this also checks that both
    // windows start that way.
    await window.getByRole('button', {name: 'Show backpack items'}).click();
  }
});
afterAll(() => built.close());

const tile = (window: Page, name: string | RegExp) =>
  window.locator('[data-backpack-container]').getByRole('button', {name}).first();
const names = (window: Page) => window.locator('[data-backpack-container] [data-name]').allTextContents();
/**
 * Reads what a sprite or the stage holds. Shadow blocks are left out, so the text field inside the
 * say block does not count and the script of Disc has three blocks, not four.
 */
const content = (of: Page, sprite: string) =>
  of.evaluate(name => {
    const {runtime} = window.vm!;
    const target = name === 'Stage' ? runtime.getTargetForStage()! : runtime.getSpriteTargetByName(name)!;
    return {
      blocks: Object.values(target.blocks._blocks)
        .filter(({shadow}) => !shadow)
        .map(({opcode}) => opcode),
      frames: Object.values(target.frames).map(({title}) => title),
      costumes: target.getCostumes().map(costume => costume.name),
      sounds: target.getSounds().map(sound => sound.name)
    };
  }, sprite);
/**
 * Takes the last match. An element that is not visible has no box, and the destructuring then
 * throws.
 */
const middle = async (window: Page, selector: string) => {
  const {x, y, width, height} = (await window.locator(selector).last().boundingBox())!;
  return {x: x + width / 2, y: y + height / 2};
};
/**
 * The header has the same attribute, so :last-child is needed to get the list beneath it.
 */
const list = '[data-backpack-drop-zone]:last-child';
const select = (window: Page, sprite: string) => window.getByRole('button', {name: sprite, exact: true}).click();

describe('backpack', () => {
  it('takes what is dragged onto it or chosen in a menu, and shows it in every window', async () => {
    await drag(page, await findBlock(page, 'looks_hide'), await middle(page, list));
    await expect.poll(() => names(other)).toEqual(['hide · 1 block']);
    // Nothing has left the code.
    expect((await content(page, 'Disc')).blocks).toHaveLength(3);

    // The stage gets a copy, however quick the drop is.
    await drag(page, await findBlock(page, 'looks_hide'), await middle(page, '[class*="stage-selector_header"]'));
    await expect.poll(async () => (await content(page, 'Stage')).blocks).toEqual(['looks_hide']);

    const bar = await middle(page, '.blocklyFrameBar');
    await drag(page, {x: bar.x - 60, y: bar.y}, await middle(page, list));
    // The frame takes its whole script along, and the latest item stands first.
    await expect.poll(() => names(other)).toEqual([expect.stringContaining('3 blocks'), 'hide · 1 block']);
    // A drop on the backpack copies, so the script is back where it was before the drag.
    expect(await page.evaluate(() => window.vm!.editingTarget!.blocks.getBlock('flag')!.x)).toBe(90);

    const {x, y} = await findBlock(page, 'looks_say');
    await page.mouse.click(x, y, {button: 'right'});
    await page.getByText('Add to backpack').click();
    // An item made from say holds that block and what hangs below it, which is hide; the flag
    // block above stays out.
    await expect.poll(async () => (await names(other))[0]).toBe('say Hello · 2 blocks');

    await drag(page, await middle(page, '[data-hover-id][aria-label="Ring"]'), await middle(page, list));
    await expect.poll(async () => (await names(other))[0]).toBe('Ring');

    // The sound is the storage's own default, so the test need not supply a file.
    await page.evaluate(() => {
      const {storage} = window.vm!.runtime;
      return window.vm!.addSound({name: 'Pop', md5: `${storage!.getDefaultAssetId(storage!.AssetType.Sound)}.wav`});
    });
    // A sprite that has just arrived has its sounds.
    expect(
      await page.evaluate(async () => {
        // The added sprite becomes the editing target, so it is the one that is read and then
        // deleted. Disc is chosen again because the tabs below have to show its costumes and
        // sounds.
        const vm = window.vm!;
        await vm.addSprite(await vm.exportSprite(vm.editingTarget!.id, 'arraybuffer'));
        const sounds = vm.editingTarget!.getSounds().map(({name}) => name);
        vm.deleteSprite(vm.editingTarget!.id);
        vm.setEditingTarget(vm.runtime.getSpriteTargetByName('Disc')!.id);
        return sounds;
      })
    ).toEqual(['Pop']);
    for (const [tab, item] of [
      ['Costumes', 'disc'],
      ['Sounds', 'Pop']
    ]) {
      await page.getByRole('tab', {name: tab}).click();
      // Tiles in hidden tab panels must not match, hence the :not([hidden]).
      await page.locator(`[role="tabpanel"]:not([hidden]) [data-hover-id][aria-label="${item}"]`).waitFor();
      const dragged = await middle(page, `[role="tabpanel"]:not([hidden]) [aria-label="${item}"]`);
      await drag(page, dragged, await middle(page, list));
      await expect.poll(async () => (await names(other))[0]).toBe(item);
    }
    // The next tests expect this window on the Code tab.
    await page.getByRole('tab', {name: 'Code'}).click();
  });

  it('adds an item where it was clicked for, by mouse, by key and by drag', async () => {
    await select(other, 'First');
    await tile(other, /^hide/).click();
    // The sprite is changed right after the click; the script must still arrive in First, which
    // was chosen when the click came.
    await select(other, 'Second');
    await expect.poll(async () => (await content(other, 'First')).blocks).toEqual(['looks_hide']);
    // On its name a click waits for a second one.
    await tile(other, /3 blocks/)
      .locator('[data-name]')
      .click();
    // The sprite changes while the click may still be waiting for a second one. The frame has to
    // land in Second all the same.
    await select(other, 'First');
    await expect.poll(async () => (await content(other, 'Second')).frames).toEqual(['Start']);
    expect((await content(other, 'Second')).blocks).toHaveLength(3);

    await tile(other, /, costume/).press('Enter');
    await tile(other, /, sound/).press(' ');
    // Enter and Space insert just as a click does. First already had a disc, so the new costume is
    // called disc2.
    await expect.poll(() => content(other, 'First')).toMatchObject({costumes: ['disc', 'disc2'], sounds: ['Pop']});

    const move = async (from: string, to: string) => drag(other, await middle(other, from), await middle(other, to));
    await move('[aria-label^="disc, costume"] img', '[aria-label="Second"]');
    await expect.poll(async () => (await content(other, 'Second')).costumes).toEqual(['disc', 'disc2']);
    await move('[aria-label^="say"] img', '[aria-label="Second"]');
    // Three blocks came with the frame, and say with hide makes five.
    await expect.poll(async () => (await content(other, 'Second')).blocks).toHaveLength(5);
    await move('[aria-label^="hide"] img', '.blocklyMainBackground');
    // One hide block came by the click, the other by this drop on the code area.
    await expect.poll(async () => (await content(other, 'First')).blocks).toHaveLength(2);
    await move('[aria-label^="Ring, sprite"] img', '[aria-label="Second"]');
    await other.getByRole('button', {name: 'Ring', exact: true}).waitFor();
    await other.getByRole('tab', {name: 'Costumes'}).click();
    await move('[aria-label^="disc, costume"] img', '[aria-label="disc"]');
    // Ring has just been added and is now being edited, so a costume dropped among its costumes
    // goes to it.
    await expect.poll(async () => (await content(other, 'Ring')).costumes).toEqual(['disc', 'disc2']);
    await other.getByRole('tab', {name: 'Code'}).click();
  });

  it('keeps the centre of a bitmap', async () => {
    await page.evaluate(async () => {
      const {storage} = window.vm!.runtime;
      const canvas = new OffscreenCanvas(60, 40);
      canvas.getContext('2d')!.fillRect(0, 0, 60, 40);
      const picture = await canvas.convertToBlob();
      const bytes = new Uint8Array(await picture.arrayBuffer());
      const asset = storage!.createAsset(storage!.AssetType.ImageBitmap, 'png', bytes, null, true);
      const md5 = `${asset.assetId}.png`;
      // The centre lies well away from the middle of the 60 by 40 picture, so a costume that was
      // centred anew would not pass for one that kept its centre.
      const costume = {name: 'dot', asset, rotationCenterX: 8, rotationCenterY: 6, bitmapResolution: 2};
      await window.vm!.addCostume(md5, costume as never);
    });
    await page.getByRole('tab', {name: 'Costumes'}).click();
    await drag(
      page,
      await middle(page, '[role="tabpanel"]:not([hidden]) [aria-label="dot"]'),
      await middle(page, list)
    );
    await tile(other, /^dot/).press('Enter');
    const added = (): Promise<unknown> =>
      other.evaluate(() => {
        // An added costume goes to the end, so the last one is the one from the backpack.
        const {name, rotationCenterX, rotationCenterY} = window.vm!.editingTarget!.getCostumes().at(-1)!;
        return [name, rotationCenterX, rotationCenterY];
      });
    await expect.poll(added).toEqual(['dot', 8, 6]);
    await page.getByRole('tab', {name: 'Code'}).click();
  });

  it('renames and deletes in two windows at a time', async () => {
    await tile(page, /^hide/).press('F2');
    await page.keyboard.type('Away');
    // The other window deletes the item while its name is still being typed here.
    await tile(other, /^hide/).press('Delete');
    await expect.poll(() => names(page)).not.toContain('hide · 1 block');
    await page.keyboard.press('Enter');
    // Renaming an item that is gone leaves nothing to poll for, so a fixed pause lets it settle
    // before the next tile is used.
    await page.waitForTimeout(500);

    await tile(page, /^say/).locator('[data-name]').dblclick();
    await page.keyboard.type('Greeting');
    await page.keyboard.press('Enter');
    await expect.poll(() => names(other)).toContain('Greeting');
    await tile(page, 'Greeting').press('F2');
    await page.keyboard.type('No');
    await page.keyboard.press('Escape');
    // Escape drops what was typed, so the earlier name remains.
    expect(await names(page)).toContain('Greeting');
    // Keys meant for the name field must not have reached the code area.
    expect((await content(page, 'Disc')).blocks).toHaveLength(3);
  });

  it('keeps everything for the next start', async () => {
    const before = await names(page);
    await page.reload();
    await ready(page);
    // After the reload the list is opened by its shortcut, not by the button.
    await page.keyboard.press('Control+Shift+B');
    await expect.poll(() => names(page)).toEqual(before);
    await page.getByPlaceholder('Search backpack').fill('pop');
    // The small letters of the query also find the capital in Pop.
    expect(await names(page)).toEqual(['Pop']);
  });

  it('takes the comments of a script along, as a sprite does, and undo takes them back', async () => {
    // The search of the test before is still in the field and would hide everything but Pop.
    await page.getByPlaceholder('Search backpack').fill('');
    await loadSmallProject(page, {
      sprites: [
        {
          name: 'Disc',
          blocks: {show: {...block('looks_show', null, null), x: 90, y: 110, comment: 'c'}},
          comments: {c: {blockId: 'show', x: 300, y: 110, width: 200, height: 100, minimized: false, text: 'why'}}
        },
        {name: 'Ring'}
      ]
    });
    await settle(page);
    // Gives the text of each comment, whether its block points back to it, and how far right of
    // the block it stands. The distance is compared because a copy may land elsewhere: 300 - 90 is
    // 210.
    const comments = (sprite: string) =>
      page.evaluate(name => {
        const {comments: all, blocks} = window.vm!.runtime.getSpriteTargetByName(name)!;
        return Object.values(all).map(({text, blockId, id, x}) => {
          const script = blocks.getBlock(blockId)!;
          return [text, script.comment === id, Math.round(x! - script.x!)];
        });
      }, sprite);
    await drag(page, await findBlock(page, 'looks_show'), await middle(page, list));
    await expect.poll(async () => (await names(page))[0]).toBe('show · 1 block');
    await drag(page, await findBlock(page, 'looks_show'), await middle(page, '[data-hover-id][aria-label="Ring"]'));
    await expect.poll(() => comments('Ring')).toEqual([['why', true, 210]]);
    await select(page, 'Ring');
    await settle(page);
    await tile(page, /^show/).click();
    await expect
      .poll(() => comments('Ring'))
      .toEqual([
        ['why', true, 210],
        ['why', true, 210]
      ]);
    await settle(page);
    expect(await difference(page)).toBe('');
    // The click gave Ring a second script with its comment. One undo has to remove both and leave
    // the comment that came by the drop, as well as the one in Disc.
    await page.keyboard.press('Control+z');
    await settle(page);
    expect([await comments('Ring'), await comments('Disc'), await difference(page)]).toEqual([
      [['why', true, 210]],
      [['why', true, 210]],
      ''
    ]);
  });
});
