/*
 * Runs the spotlight search in a built page, from typing a text to the block in the workspace. All
 * tests share one page, so those that place a block also remove it, by undoing, by Escape or by
 * dropping it on the list, and wait until the workspace is empty. ask is the common way in: it
 * opens the search if needed, types a text and returns the labels of the blocks listed.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it, vi} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {difference, settle} from '../../testing/code-area';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
  await page.waitForFunction(() => (window as any).ScratchBlocks?.getMainWorkspace());
  await settle(page);
});
afterAll(() => built.close());

/**
 * Only block rows carry a label; headers and items are left out by this.
 */
const blocks = () => page.locator('.kq-mcp-preview-container [role=option][aria-label]');
const inWorkspace = () =>
  page.evaluate(() =>
    (window as any).ScratchBlocks.getMainWorkspace()
      .getAllBlocks()
      .map(({type}: {type: string}) => type)
  );
const messages = () =>
  page.evaluate(() => Object.values(window.vm!.runtime.getTargetForStage()!.variables).map(({name}) => name));

async function ask(text: string): Promise<string[]> {
  const input = page.locator('.kq-mcp-input');
  // Undoing gives the code area the focus a moment later, which closes the search.
  await vi.waitFor(async () => {
    if (!(await input.count())) await page.keyboard.press('Control+k');
    await input.fill('@', {timeout: 2000});
    // No block reads "@", so an empty list shows that the rows of the text before are gone.
    // Otherwise they could pass for the new answer. If the search closes on the way, waitFor
    // starts again from the top.
    await expect.poll(() => blocks().count()).toBe(0);
    await input.fill(text, {timeout: 2000});
    await page.locator('#kq-mcp-list[aria-busy=false]').waitFor({state: 'attached', timeout: 20_000});
  }, 60_000);
  return (await blocks().all()).length
    ? blocks().evaluateAll(all => all.map(one => one.getAttribute('aria-label')!))
    : [];
}

// The last two have no reading: a number input takes no free text, and a condition takes no
// number.
it.each([
  ['mov', ['move']],
  ['say hello for 2 seconds', ['say hello for 2 seconds']],
  ['go random', ['go to random position']],
  ['clone', ['delete this clone', 'create clone of myself', 'when i start as a clone']],
  ['1 + 2 * 3', ['1 + 2 * 3']],
  ['1+1', ['1 + 1']],
  ['move \uff12\uff10 steps', ['move \uff12\uff10 steps']],
  ['move abc steps', []],
  ['wait until 5', []]
])('reads "%s"', async (text, expected) => {
  // The whole list is compared, so a reading too many or another order fails as well.
  expect((await ask(text)).map(one => one.trim())).toEqual(expected);
});

it.each([
  ['hide', /^hide$/],
  ['say', /^say/],
  ['stop', /^Stop All/],
  ['sprite1', /^Sprite1/]
])('has what is called "%s" chosen first, above help that mentions it', async (text, expected) => {
  await ask(text);
  const chosen = page.locator('#kq-mcp-selected');
  // Blocks are known by their label; items have none, so their visible text is used, which begins
  // with the name.
  expect((await chosen.getAttribute('aria-label'))?.trim() ?? (await chosen.innerText())).toMatch(expected);
});

it('takes a long text that somebody pastes', async () => {
  const start = Date.now();
  // 19 characters 5000 times, so 95,000, with brackets that are never closed.
  const text = 'one "two" + (three '.repeat(5000);
  await ask(`say ${text}`);
  await expect.poll(() => blocks().first().getAttribute('aria-label')).toBe(`say ${text}`.trim());
  // A short text afterwards shows that the search still works; the time limit covers both.
  await ask('show');
  expect(await blocks().count()).toBe(1);
  expect(Date.now() - start).toBeLessThan(20_000);
});

it.each([
  ['1 - 2 - 3 * 4', '(subtract 1 2) (multiply 3 4)'],
  ['\uff11\uff0d\uff12\uff0d\uff13\uff0a\uff14', '(subtract 1 2) (multiply 3 4)'],
  ['\uff15\uff1e\uff11\uff10', '5 10']
])('groups operators as their ranks say, also in wide signs: %s', async (text, expected) => {
  await ask(text);
  await page.keyboard.press('Enter');
  const shape = await page.evaluate(() => {
    // Lists the inputs of a block without its own name. Shadows give their value, other blocks
    // their type without "operator_", which is 9 characters, and their own inputs. So "1 - 2 - 3 *
    // 4" is a subtraction of (1 - 2) and (3 * 4).
    const textOf = (block: any): string =>
      block.inputList
        .map(({connection}: any) => connection?.targetBlock())
        .filter(Boolean)
        .map((inside: any) =>
          inside.isShadow() ? [...inside.getFields()][0].getValue() : `(${inside.type.slice(9)} ${textOf(inside)})`
        )
        .join(' ');
    return textOf((window as any).ScratchBlocks.getMainWorkspace().getTopBlocks()[0]);
  });
  expect(shape).toBe(expected);
  // The editor hears of a new block a moment later.
  await settle(page);
  await page.keyboard.press('Control+z');
  await expect.poll(inWorkspace).toEqual([]);
});

it('makes a block with a new message, which is taken back with it', async () => {
  expect(await ask('broadcast message1')).toContain('broadcast message1');
  // Listing the block must not create the message yet.
  expect([await messages(), await inWorkspace()]).toEqual([[], []]);
  await page.keyboard.press('Enter');
  // The new block hangs on the pointer until the click puts it down.
  await page.mouse.move(560, 400);
  await page.mouse.click(560, 400);
  await expect.poll(messages).toEqual(['message1']);
  // The second one is the menu inside the block's input.
  expect(await inWorkspace()).toEqual(['event_broadcast', 'event_broadcast_menu']);
  expect(await difference(page)).toBe('');
  // A single undo has to remove both the block and the message.
  await page.keyboard.press('Control+z');
  await expect.poll(inWorkspace).toEqual([]);
  await expect.poll(messages).toEqual([]);
});

it.each([
  ['Enter', ['looks_show']],
  ['Escape', []]
])('ends the drag by %s where no pointer is', async (key, left) => {
  await page.mouse.click(560, 500, {button: 'middle'});
  await page.mouse.move(1000, 300);
  await ask('show');
  await page.keyboard.press('Enter');
  // The block is in the workspace during the drag already; the key decides whether it stays.
  expect(await inWorkspace()).toEqual(['looks_show']);
  await page.keyboard.press(key);
  await expect.poll(inWorkspace).toEqual(left);
  expect(await difference(page)).toBe('');
  // After Escape there is nothing of this test left to undo.
  if (left.length) await page.keyboard.press('Control+z');
  await expect.poll(inWorkspace).toEqual([]);
});

it('places a block where the keyboard is, which stays there', async () => {
  await page.getByRole('tree', {name: 'Scripts'}).focus();
  const said = () => page.evaluate(() => document.activeElement!.ariaLabel);
  // Each new block gets the focus, and the next one is placed from there.
  for (const text of ['next costume', 'move 10 steps', 'turn clockwise 15 degrees']) {
    await ask(text);
    await page.keyboard.press('Enter');
    await expect.poll(said).toContain(text);
  }
  await ask('next');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  // Leaving the search without a choice gives the focus back to the block placed last.
  expect(await said()).toBe('turn clockwise 15 degrees');
  await page.keyboard.press('ArrowUp');
  expect(await said()).toBe('move 10 steps');
  for (let i = 0; i < 3; i++) await page.keyboard.press('Control+z');
  await expect.poll(inWorkspace).toEqual([]);
});

it('offers recent blocks below an empty field', async () => {
  await ask('next costume');
  await page.keyboard.press('Enter');
  await settle(page);
  // Undoing removes the block from the workspace, but it remains a recent choice.
  await page.keyboard.press('Control+z');
  await expect.poll(inWorkspace).toEqual([]);
  await ask('show');
  await page.locator('.kq-mcp-input').fill('');
  await page.locator('.kq-mcp-section-header').getByText('Recent', {exact: true}).waitFor();
  expect(await blocks().count()).toBeGreaterThan(0);
  // An empty text has no completion either.
  expect(await page.locator('.kq-mcp-input-suggestion').inputValue()).toBe('');
  await page.keyboard.press('Escape');
});

it('takes back a block that is dropped on the list', async () => {
  await page.mouse.click(560, 500, {button: 'middle'});
  await ask('show');
  const {x, y} = (await page.locator('.kq-mcp-preview-container .blocklyPicture').first().boundingBox())!;
  await page.mouse.move(x + 5, y + 5);
  await page.mouse.down();
  // Several small moves start the drag, yet the pointer stays over the list, where the release
  // takes the block back.
  await page.mouse.move(x + 40, y + 10, {steps: 3});
  expect(await inWorkspace()).toEqual(['looks_show']);
  await page.mouse.up();
  await expect.poll(inWorkspace).toEqual([]);
});

it('shows blocks as they look in the code area now', async () => {
  const widthOf = async (text: string): Promise<number> => {
    await ask(text);
    const box = await page.locator('.kq-mcp-preview-container .blocklyPicture').first().getAttribute('viewBox');
    await page.keyboard.press('Escape');
    // A viewBox is "x y width height", so the third number is the width.
    return Number(box!.split(' ')[2]);
  };
  const [show, sum] = [await widthOf('show'), await widthOf('1 + 2')];
  await page.evaluate(() => {
    const library = (window as any).ScratchBlocks;
    library.changeShape(library.getMainWorkspace(), {text: 2});
  });
  expect(await widthOf('show')).toBeGreaterThan(show * 1.3);
  await page.evaluate(() => {
    const library = (window as any).ScratchBlocks;
    // Back to the size at which the sum was measured, so that the comparison below shows the
    // missing arrows alone.
    library.changeShape(library.getMainWorkspace(), {text: 1});
    localStorage.setItem('vn:hide-operator-arrows', 'true');
    // Browsers send this event to other documents, not to the one that wrote, so the page has to
    // be told by hand.
    window.dispatchEvent(new StorageEvent('storage', {key: 'vn:hide-operator-arrows'}));
  });
  expect(await widthOf('1 + 2')).toBeLessThan(sum * 0.9);
});
