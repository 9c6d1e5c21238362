/*
 * Drives two browser pages that share one room and checks what happens to a project edited as
 * text. Both pages stay open for the whole run, and the tests build on each other in the order
 * written. The first leaves unsaved text with ben, which the second expects to find again, and the
 * second loads the sprite that the third draws on. Progress is read from the words in the footer,
 * and results from the VM of each page.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {editSprite} from '../../../testing/code-area';
import {openMeetingPlace, openRoomOfTwo, type MeetingPlace} from '../../../testing/collaboration';
import {loadSmallProject} from '../../../testing/small-project';

let place: MeetingPlace;
let ann: Page;
let ben: Page;

beforeAll(async () => {
  place = await openMeetingPlace();
  [ann, ben] = await openRoomOfTwo(place, 'wise-fox-014');
});
afterAll(() => place.close());

/**
 * Waits for the exact words, so a longer status that merely contains them does not count.
 */
const status = (page: Page, words: string): Promise<void> =>
  page.getByRole('contentinfo').getByText(words, {exact: true}).waitFor();
async function editAsText(page: Page): Promise<void> {
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name: 'Edit as text'}).click();
  await status(page, 'Plinken workspace ready');
}
/**
 * The cursor goes to the very end first, so the script is added after whatever text is there.
 */
async function addScript(page: Page, line: string): Promise<void> {
  await page.keyboard.press('Control+End');
  await page.keyboard.type(`\nwhen flag {\n${line}`);
}
const textOf = (page: Page): Promise<string> => page.locator('.view-lines').first().innerText();
/**
 * Sorted, because the order in which blocks are stored may differ between pages. Hats and other
 * categories are left out.
 */
const opcodes = (page: Page): Promise<string[]> =>
  page.evaluate(() =>
    window
      .vm!.runtime.targets.flatMap(({blocks}) => Object.values(blocks._blocks).map(({opcode}) => opcode))
      .filter(opcode => opcode.startsWith('motion_'))
      .toSorted()
  );

test('text of the host becomes the project of all, and that of a member stays text through every new copy', async () => {
  await editAsText(ben);
  await addScript(ben, 'turnRight 15;');
  await ben.keyboard.press('Control+S');
  await ben.getByRole('contentinfo').getByText('only the host can make text part').waitFor();
  await addScript(ben, 'say "typed";');
  await editAsText(ann);
  await addScript(ann, 'move 10;');
  await ann.keyboard.press('Control+S');
  await status(ann, 'Project updated');
  // A lone move block on both pages shows that ben's turnRight has not entered the project.
  for (const page of [ann, ben]) await expect.poll(() => opcodes(page)).toEqual(['motion_movesteps']);
  await status(ben, 'Unsaved changes');
  for (const words of ['turnRight', 'typed']) await expect.poll(() => textOf(ben)).toContain(words);
});

test('whoever has typed text is asked about it when the host opens another project', async () => {
  await loadSmallProject(ann, {sprites: [{name: 'Other'}, {name: 'Drawn'}]});
  await ben.getByRole('button', {name: 'Keep it'}).click();
  await status(ben, 'Plinken workspace ready');
  await expect.poll(() => textOf(ben)).toContain('typed');
});

test('a member draws on while the host saves text, and the stroke is there for both', async () => {
  const strokes = (page: Page): Promise<number> =>
    page.evaluate(() => {
      const {asset} = window.vm!.runtime.getSpriteTargetByName('Drawn')!.getCostumes()[0];
      // A drawing without paths gives no match at all, which counts as 0.
      return new TextDecoder().decode(asset!.data).match(/<path/g)?.length ?? 0;
    });
  await editSprite(ben, 'Drawn');
  await ben.getByRole('tab', {name: 'Costumes'}).click();
  await ben.getByRole('button', {name: 'Brush (B)'}).click();
  const before = await strokes(ben);
  // Kept to tell the load caused by the save from the one already shown.
  const loads = await ben.evaluate(() => window.vm!.lastLoad.number);
  await ben.mouse.move(300, 300);
  await ben.mouse.down();
  await ben.mouse.move(400, 300, {steps: 3});
  await addScript(ann, 'move 20;');
  await ann.keyboard.press('Control+S');
  // The button is still down here, so the following hundred steps of the stroke run while the
  // project is being replaced.
  await status(ann, 'Applying project…');
  await ben.mouse.move(500, 300, {steps: 100});
  await ben.mouse.up();
  await status(ann, 'Project updated');
  for (const page of [ann, ben]) await expect.poll(() => strokes(page)).toBeGreaterThan(before);
  await ben.waitForFunction(number => {
    const {projectState, collaboration} = window.ReduxStore!.getState().scratchGui;
    const isShown = projectState.loadingState.startsWith('SHOWING') && !collaboration.isCollabLoading;
    return isShown && window.vm!.lastLoad.number > number;
  }, loads);
  // The new load must not have moved ben to another sprite.
  expect(await ben.evaluate(() => window.vm!.editingTarget!.getName())).toBe('Drawn');
});
