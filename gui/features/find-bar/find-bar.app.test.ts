/*
 * Drives the find bar in a built page, through keys and mouse, against a small project with the
 * sprites Cat and Dog. One built page server is shared by the tests, while `open` gives each test
 * a page of its own with the same scripts, so no search carries over. What a test expects is
 * mostly polled, because lists, scrolling and the drawing of blocks follow a key only after some
 * time. The helpers read the block workspace through the page's globals to tell what is drawn and
 * which sprite is edited.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {difference} from '../../testing/code-area';
import {block, loadSmallProject} from '../../testing/small-project';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/**
 * In the running code the proccode reads `jump 5\% %s`: an escaped percent sign, then one
 * argument. The search has to show it as `jump 5% ()`, which the last test checks.
 */
const signature = {
  tagName: 'mutation',
  children: [],
  proccode: 'jump 5\\% %s',
  argumentids: '["a"]',
  argumentnames: '["height"]',
  argumentdefaults: '[""]',
  warp: 'false'
};
/**
 * Has the same proccode and argument ids as the signature, which ties the call to its definition.
 */
const call = {tagName: 'mutation', children: [], proccode: 'jump 5\\% %s', argumentids: '["a"]', warp: 'false'};
/**
 * The name and id agree with Cat's `broadcasts` and with the field of Dog's hat block, so both
 * sprites use one message.
 */
const broadcast = [1, [11, 'start', 'm1']];

/** Scripts far below the view wait until it comes near. */
function manyScripts() {
  // The flag, the call and the broadcast form one stack near the top, linked by parent and next
  // ids. The definition stands apart at y 400, and its prototype points back to it.
  const scripts: Record<string, object> = {
    definition: {...block('procedures_definition', null, null, {custom_block: [1, 'prototype']}), x: 20, y: 400},
    prototype: {...block('procedures_prototype', 'definition', null), shadow: true, mutation: signature},
    flag: {...block('event_whenflagclicked', null, 'call'), x: 20, y: 20},
    call: {...block('procedures_call', 'flag', 'send', {a: [1, [10, '7']]}), mutation: call},
    send: block('event_broadcast', 'call', null, {BROADCAST_INPUT: broadcast})
  };
  // Single blocks 1000 units apart: `say0` is at y 1000 and `say57` at y 58000, far enough down to
  // stay undrawn at first.
  for (let i = 0; i < 60; i++) {
    scripts[`say${i}`] = {
      ...block('looks_say', null, null, {MESSAGE: [1, [10, `word ${i}`]]}),
      x: 20,
      y: 1000 * (i + 1)
    };
  }
  return scripts;
}

/**
 * Resolves only once Cat is edited and its flag block is in the workspace, so tests can press
 * blocks near the top at once.
 */
async function open(): Promise<Page> {
  const page = await built.open({
    before: () => {
      localStorage.setItem('vn:script-lazy-loading', 'true');
      // That addon takes the clicks on calls.
      localStorage.setItem('zp:addons', JSON.stringify({'jump-to-def': {enabled: false}}));
    }
  });
  await loadSmallProject(page, {
    sprites: [
      {name: 'Cat', blocks: manyScripts(), broadcasts: {m1: 'start'}},
      {
        name: 'Dog',
        blocks: {hat: block('event_whenbroadcastreceived', null, null, {}, {BROADCAST_OPTION: ['start', 'm1']})}
      }
    ]
  });
  // Loading may leave another target selected, and the tests start from Cat's scripts.
  await page.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName('Cat')!.id));
  await page.waitForFunction(() => (window as any).ScratchBlocks?.getMainWorkspace()?.getBlockById('flag'));
  return page;
}

const field = (page: Page) => page.locator('#kq-find-input');
const rows = (page: Page) => page.locator('.kq-find-dropdown [role=option]');
/**
 * A script that still waits has no block in the workspace, so the lookup gives null although the
 * project holds the block.
 */
const isDrawn = (page: Page, id: string) =>
  page.evaluate(one => (window as any).ScratchBlocks.getMainWorkspace().getBlockById(one) !== null, id);
const edited = (page: Page) => page.evaluate(() => window.vm!.editingTarget!.getName());

/**
 * Presses the first drawn block of a type with the middle button, which opens the find bar on what
 * the block stands for. The point is 8 pixels from the left edge and at 70% of the height, so 28
 * pixels down in a block 40 high. The block must be drawn already, or `found` is undefined and the
 * evaluation throws.
 */
async function press(page: Page, type: string): Promise<void> {
  const {x, y} = await page.evaluate(kind => {
    const found = (window as any).ScratchBlocks.getMainWorkspace()
      .getAllBlocks()
      .find((one: any) => one.type === kind);
    const box = found.svgPath_.getBoundingClientRect();
    return {x: box.x + 8, y: box.y + box.height * 0.7};
  }, type);
  await page.mouse.click(x, y, {button: 'middle'});
}

it('finds what was typed into a block that is not drawn yet, and leaves nothing behind', async () => {
  const page = await open();
  // Without this the later check that the block is drawn would prove nothing.
  expect(await isDrawn(page, 'say57')).toBe(false);
  await page.keyboard.press('Control+f');
  await page.evaluate(() => navigator.clipboard.writeText('word 57').catch(() => {}));
  // As pasting by mouse does: no key is released.
  await page.keyboard.insertText('word 57');
  // The label is made of the block's text and the content of its field, and no other block
  // contains `word 57`.
  await expect.poll(() => rows(page).allTextContents()).toEqual(['say (): word 57']);
  // Nothing is chosen yet, so Enter goes to the first match.
  await page.keyboard.press('Enter');
  await expect.poll(() => isDrawn(page, 'say57')).toBe(true);
  await page.keyboard.press('Control+f');
  // Ctrl+F has selected the old text, so this replaces it and is not added to it.
  await page.keyboard.insertText('word 33');
  await page.keyboard.press('Enter');
  await expect.poll(() => isDrawn(page, 'say33')).toBe(true);
  await page.keyboard.press('Control+f');
  // An open bracket is no complete regular expression. Once that mode is on, the text is searched
  // for literally, and no label contains it.
  await page.keyboard.insertText('word (');
  // Past the buttons that clear the field and match the case.
  for (let i = 0; i < 3; i++) await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  await expect.poll(() => rows(page).count()).toBe(0);
  // Fits only as an expression, so it also proves that the mode is on. The `$` keeps out `word 10`
  // to `word 29`.
  await field(page).fill('word [12]$');
  await expect.poll(() => rows(page).allTextContents()).toEqual(['say (): word 1', 'say (): word 2']);
  // Without a text everything but field texts is listed, which makes the list draw blocks as
  // pictures. The checks below then cover that drawing too.
  await field(page).fill('');
  await page.locator('.kq-find-block-preview').first().waitFor();
  expect(await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().hasUndoStack())).toBe(false);
  expect(await difference(page)).toBe('');
  await page.close();
});

it('steps through all uses of a message, across sprites and into folded frames', async () => {
  const page = await open();
  await page.evaluate(() => {
    const dog = window.vm!.runtime.getSpriteTargetByName('Dog')!;
    // Puts Dog's scripts into a frame that starts folded, so the hat block can be shown only if
    // the search unfolds it.
    dog.createFrame('frame', 'parts', 0, 0, 300, 200, true, dog.blocks.getScripts());
  });
  // The press also puts the focus into the field, so the arrow keys below need no Ctrl+F.
  await press(page, 'event_broadcast');
  await page.getByText('1 / 2').waitFor();
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => edited(page)).toBe('Dog');
  const isFolded = () =>
    page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().getFrameById('frame')?.isCollapsed());
  await expect.poll(isFolded).toBe(false);
  // From the second of two uses a step forward wraps round: (1 + 1 + 2) % 2 is 0, the broadcast in
  // Cat.
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => edited(page)).toBe('Cat');
  await page.close();
});

it('leaves the keyboard at the block that was found last', async () => {
  const page = await open();
  await page.getByRole('tree', {name: 'Scripts'}).focus();
  await page.keyboard.press('Control+f');
  await page.keyboard.insertText('word 57');
  await page.keyboard.press('Enter');
  await expect.poll(() => isDrawn(page, 'say57')).toBe(true);
  // The first Escape empties the field, and the second one leaves it and gives the focus back.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect.poll(() => page.evaluate(() => document.activeElement!.ariaLabel)).toBe('say word 57');

  // A block that was pressed is selected again, unless the search has led away from it.
  const selected = () => page.evaluate(() => document.activeElement instanceof SVGElement);
  await page.locator('[data-id="say57"]').getByText('say').click();
  // The order matters. `nothing` has no match, so Enter chooses nothing and the block gets its
  // focus back, which the second round needs as its start. `word 57` chooses a result, and that
  // drops the remembered block.
  for (const [text, isSelected] of Object.entries({nothing: true, 'word 57': false})) {
    await page.keyboard.press('Control+f');
    await page.keyboard.insertText(text);
    await page.keyboard.press('Enter');
    await page.keyboard.press('Escape');
    await page.keyboard.press('Escape');
    expect(await selected()).toBe(isSelected);
  }
  await page.close();
});

it('leads from a call of a custom block to its definition', async () => {
  const page = await open();
  await press(page, 'procedures_call');
  // The definition and the call are both uses of the item. The pressed call is the second, and
  // counting begins with it.
  await page.getByText('2 / 2').waitFor();
  expect(await rows(page).first().getAttribute('aria-label')).toBe('define jump 5% ()');
  // One Escape is enough here, because pressing a block leaves the field empty.
  await page.keyboard.press('Escape');
  await expect.poll(() => rows(page).count()).toBe(0);
  await page.close();
});
