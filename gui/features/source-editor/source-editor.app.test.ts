/*
 * Drives the built page in a browser and checks that the text of a project and the running project
 * stay joined: saved text becomes the project, and changes made to the project by hand find their
 * way into the text. The tests type with real keys, make the changes by hand through window.vm,
 * and read results from the VM, the text and the status line. One server is shared by all tests,
 * while each gets a page of its own. Saving runs on in the background, so nearly every step is
 * followed by a wait for its effect.
 */
import type {Page} from 'playwright-core';
import {afterAll, afterEach, beforeAll, beforeEach, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {loadSmallProject} from '../../testing/small-project';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());
beforeEach(async () => {
  page = await built.open();
});
afterEach(() => page.close());

/**
 * Works as an assertion, since waitFor throws when the words don't appear in time. It returns at
 * once if they are there already, so a second save needs another sign that it has finished.
 */
const status = (words: string): Promise<void> =>
  page.getByRole('contentinfo').getByText(words, {exact: true}).waitFor();
/**
 * The exact name keeps "Rename" from matching a longer label.
 */
const press = (name: string, role: 'button' | 'treeitem' | 'menuitem' | 'tab' = 'button'): Promise<void> =>
  page.getByRole(role, {name, exact: true}).click();

/**
 * Afterwards the focus is in the text, and tests type right away.
 */
async function editAsText(): Promise<void> {
  await press('Tools');
  await press('Edit as text', 'menuitem');
  await status('Plinken workspace ready');
}
/** The editor itself closes what is opened. */
const addScript = async (line: string): Promise<void> => {
  // Goes to the end of the text, so that the new script follows all others.
  await page.keyboard.press('Control+End');
  // With "move 10;" the text gets a "when flag {" line, that line and the closing brace from the
  // editor. The cursor stays before that brace.
  await page.keyboard.type(`\nwhen flag {\n${line}`);
};
/**
 * Returns once the key is pressed, not when the project is saved.
 */
const save = async (): Promise<void> => {
  await page.keyboard.press('Control+S');
};
/**
 * Reads the lines as they are drawn, with non-breaking spaces, and Monaco draws only those near
 * the visible part.
 */
const text = (): Promise<string> => page.locator('.view-lines').first().innerText();
/**
 * Gives the number of costumes by name, such as Stage: 1 and Sprite1: 2. Clones are left out.
 */
const sprites = (): Promise<Record<string, number>> =>
  page.evaluate(() =>
    Object.fromEntries(
      window
        .vm!.runtime.targets.filter(target => target.isOriginal)
        .map(target => [target.getName(), target.getCostumes().length])
    )
  );

it('makes text the running project with each save, unless it has errors', async () => {
  await editAsText();
  // Within the text, Tab types an indent instead of moving the focus; undoing it makes the text
  // count as saved again.
  await page.keyboard.press('Tab');
  await status('Unsaved changes');
  await page.keyboard.press('Control+Z');
  await status('Plinken workspace ready');
  const isInText = (): Promise<boolean> =>
    page.evaluate(() => document.activeElement!.closest('.monaco-editor') !== null);
  // The keyboard can leave the text.
  await page.keyboard.press('Escape');
  // After Escape, Tab moves the focus again, and the next Tab leads back into the text.
  await page.keyboard.press('Shift+Tab');
  expect(await isInText()).toBe(false);
  await page.keyboard.press('Tab');
  expect(await isInText()).toBe(true);
  await addScript('score = 7;');
  await status('Unsaved changes');
  await save();
  await status('Project updated');
  await page.evaluate(() => window.vm!.greenFlag());
  const score = (): Promise<unknown> =>
    page.evaluate(() => window.vm!.runtime.targets[1].lookupVariableByNameAndType('score', '')?.value);
  // The script runs some time after the flag, hence the polling. The stage is the first target, so
  // the sprite has index 1.
  await expect.poll(score).toBe(7);

  await addScript('score = 8;');
  // Removes the line break and the brace that the editor had added, which leaves the block
  // unclosed.
  for (let i = 0; i < 2; i++) await page.keyboard.press('Delete');
  await save();
  await status('Project has errors');
  // Column 11 is the place of the brace in "when flag {", so the error points to where the block
  // opens.
  expect(await page.getByRole('contentinfo').getByRole('alert').innerText()).toMatch(
    /^Sprite1\/main\.plinken:\d+:11: unclosed/
  );
  // Text with errors doesn't reach the project, so the value of the last good save is still there.
  expect(await score()).toBe(7);
  // The blocks come back without that text, which waits.
  await press('Back to blocks');
  // The button in the dialog has the same name as the one that opened it, so it is looked up
  // within the dialog.
  await page.getByRole('dialog').getByRole('button', {name: 'Back to blocks'}).click();
  await expect.poll(() => page.locator('.blocklyBlockCanvas').first().isVisible()).toBe(true);
  // No selection of the hidden text may remain in the page.
  await expect.poll(() => page.evaluate(() => getSelection()!.rangeCount)).toBe(0);
  await editAsText();
  await expect.poll(text).toContain('8;');
});

it('opens the text of the selected sprite, and leads to all that is wrong there', async () => {
  await page.evaluate(async () => {
    const vm = window.vm!;
    await vm.duplicateSprite(vm.editingTarget!.id);
    vm.renameSprite(vm.editingTarget!.id, '猫');
  });
  await editAsText();
  // The tab has the name of the file, and its title has the path. The folder for 猫 is "_", while
  // the errors below name the sprite itself.
  await page.getByRole('tab', {name: 'main.plinken'}).and(page.getByTitle('_/main.plinken')).waitFor();
  // The first and the third line are wrong and the middle one is right, which shows that reading
  // goes on after an error.
  await addScript('mvoe 10;\nhide;\ntrun 15;');
  await save();
  await status('Project has errors');
  const problem = page.getByRole('contentinfo').getByRole('alert').getByRole('button').first();
  // The title lists one problem per line; the button shows the first and how many more there are,
  // here (+1).
  const [first, second] = (await problem.getAttribute('title'))!.split('\n');
  expect(first).toMatch(/^猫\/main\.plinken:\d+: 'mvoe' is no block/);
  expect(second).toContain("'trun' is no block");
  expect(await problem.innerText()).toBe(`${first} (+1)`);
  await problem.click();
  // The second part between colons is the line number, so the click must have put the cursor
  // there.
  await status(`Ln ${first.split(':')[1]}, Col 1`);
  // Whoever mends one still sees what else there is.
  expect(await problem.innerText()).toBe(`${first} (+1)`);
});

it('joins typed text with what was drawn, added and moved meanwhile', async () => {
  await editAsText();
  await addScript('move 10;');
  // Sprite1 starts with two costumes and gets a third before it is duplicated, so both sprites
  // have three.
  await page.evaluate(async () => {
    const vm = window.vm!;
    await vm.duplicateCostume(0);
    await vm.duplicateSprite(vm.editingTarget!.id);
    vm.runtime.targets[1].setXY(50, 60);
  });
  const before = await sprites();
  expect(before).toEqual({Stage: 1, Sprite1: 3, Sprite2: 3});
  // Brings the focus back into the text for the save.
  await page.locator('.view-lines').click();
  await save();
  await status('Project updated');
  expect(await sprites()).toEqual(before);
  expect(await page.evaluate(() => window.vm!.runtime.targets[1].x)).toBe(50);
  await expect.poll(text).toContain('move');
  // Who takes that back sees it.
  await page.keyboard.press('Control+Z');
  // A single digit after Ln means one of the first nine lines: undoing moved the cursor up to what
  // was joined in.
  await page
    .getByRole('contentinfo')
    .getByText(/^Ln \d,/)
    .waitFor();
  await page.keyboard.press('Control+Shift+Z');
  await status('Plinken workspace ready');

  // The project is read before its text is put together, which takes a while.
  await page.evaluate(() => {
    // Hooks in after the project is written and unhooks itself at once, so the rename happens
    // exactly once, in the middle of the save.
    const {points, runtime} = window.vm!;
    const stop = points.writeProject.after(() => {
      stop();
      window.vm!.renameSprite(runtime.targets[2].id, 'Late');
    });
  });
  await addScript('move 20;');
  await save();
  // Both must survive: the line typed before the save and the name given during it.
  await expect.poll(sprites).toEqual({Stage: 1, Sprite1: 3, Late: 3});
  await status('Project updated');
  await expect.poll(text).toContain('20');
  expect(Object.keys(await sprites())).toContain('Late');
});

it('keeps what was done by hand when one saves twice in a row', async () => {
  await editAsText();
  await addScript('move 10;');
  await page.evaluate(async () => {
    const vm = window.vm!;
    await vm.duplicateCostume(0);
    vm.runtime.targets[1].setXY(50, 60);
  });
  // Each load raises this number, which tells the two saves apart where the status line could not.
  const before = await page.evaluate(() => window.vm!.lastLoad.number);
  for (let i = 0; i < 2; i++) await save();
  // If it was 3 before, this waits for 5, that is, until both saves have loaded.
  await page.waitForFunction(number => window.vm!.lastLoad.number > number + 1, before);
  await status('Project updated');
  expect(await sprites()).toEqual({Stage: 1, Sprite1: 3});
  expect(await page.evaluate(() => window.vm!.runtime.targets[1].x)).toBe(50);
});

it('keeps what is done by hand right before the saved text takes the place of the project', async () => {
  await editAsText();
  await addScript('move 10;');
  await page.evaluate(() => {
    const {subscribe, getState} = window.ReduxStore!;
    const stop = subscribe(() => {
      // This state comes shortly before the saved text replaces the project, which is the last
      // moment for a change by hand.
      if (getState().scratchGui.projectState.loadingState !== 'LOADING_VM_FILE_UPLOAD') return;
      // Unsubscribed first, so that changes of the store that follow don't move the sprite again.
      stop();
      window.vm!.postSpriteInfo({x: 50, y: 60});
    });
  });
  await save();
  await status('Project updated');
  expect(await page.evaluate(() => window.vm!.runtime.targets[1].x)).toBe(50);
});

it('takes back what was typed, and nothing that was done by hand', async () => {
  // Answers the number of scripts, the x position and the values of the variables: [1, 50, [[50]]]
  // is one script at x 50 with a list that holds 50.
  const state = (): Promise<unknown> =>
    page.evaluate(() => {
      const {blocks, x, variables} = window.vm!.runtime.targets[1];
      return [blocks.getScripts().length, x, Object.values(variables).map(({value}) => value)];
    });
  // void keeps the page from having to send a result back to the test.
  await page.evaluate(() => void window.vm!.runtime.targets[1].createVariable('l', 'items', 'list'));
  await editAsText();
  await addScript('move 10;');
  // Sets position and list straight in the VM, as a running game or a drag would.
  const change = (to: number): Promise<void> =>
    page.evaluate(value => {
      const [, sprite] = window.vm!.runtime.targets;
      sprite.setXY(value, 0);
      sprite.variables.l.value = [value];
    }, to);
  await change(50);
  await page.locator('.view-lines').click();
  await save();
  await status('Project updated');
  expect(await state()).toEqual([1, 50, [[50]]]);
  // "Project updated" may still stand there from the save before, so this waits for another load
  // first.
  const saveAgain = async (): Promise<void> => {
    const before = await page.evaluate(() => window.vm!.lastLoad.number);
    await save();
    await page.waitForFunction(number => window.vm!.lastLoad.number > number, before);
    await status('Project updated');
  };
  // The values came later, and are no step of their own.
  await page.keyboard.press('Control+Z');
  await expect.poll(text).not.toContain('10;');
  // Undoes step by step until the typed script is gone from the text.
  while ((await text()).includes('when')) await page.keyboard.press('Control+Z');
  await saveAgain();
  // The script is gone, but position and list remain, though they were joined in after the typing.
  expect(await state()).toEqual([0, 50, [[50]]]);
  // Who has only tried the game without it gets it back.
  while (!(await text()).includes('10;')) await page.keyboard.press('Control+Y');
  await saveAgain();
  expect(await state()).toEqual([1, 50, [[50]]]);

  // Who types the former value means it.
  await change(60);
  await addScript('move 20;');
  await saveAgain();
  expect(await state()).toEqual([2, 60, [[60]]]);
  // Splitting at "when" gives one part more than there are scripts, so this stops when one script
  // is left.
  while ((await text()).split('when').length > 2) await page.keyboard.press('Control+Z');
  const lines = (await text()).split('\n');
  const at = lines.findIndex(line => line.startsWith('sprite'));
  // Undoing has brought the former position back into the text, while the project is at 60.
  expect(lines[at].replaceAll('\u00a0', ' ')).toContain('at 50,0');
  await page.keyboard.press('Control+Home');
  // Walks down to the line of the sprite, which the next two steps select and replace.
  for (let i = 0; i < at; i++) await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Shift+End');
  // The same words as before, but now typed, which makes them a wish of the user and not a
  // leftover of undoing.
  await page.keyboard.insertText('sprite "Sprite1" at 50,0 layer 1;');
  await saveAgain();
  // The typed 50 wins over the 60 of the project; the list was not typed and keeps its 60.
  expect(await state()).toEqual([1, 50, [[60]]]);
});

it('keeps lines apart that are typed on while the former ones are saved', async () => {
  await editAsText();
  await page.evaluate(() => window.vm!.duplicateCostume(0));
  // The menu looks for changes, which brings the costume into the text.
  await press('File');
  // Gives the search for changes time to finish, as it has no sign of its own to wait for here.
  await page.waitForTimeout(500);
  await page.keyboard.press('Escape');
  await page.locator('.view-lines').click();
  await addScript('move 10;');
  await save();
  // Typed without waiting, so that it falls into the save that is still running.
  await addScript('move 20;');
  await status('Project updated');
  await save();
  // Counts the blocks in the project itself, where both lines must have arrived as separate ones.
  const moves = (): Promise<number> =>
    page.evaluate(
      () =>
        Object.values(window.vm!.runtime.targets[1].blocks._blocks).filter(({opcode}) => opcode === 'motion_movesteps')
          .length
    );
  await expect.poll(moves).toBe(2);
  // Conflict marks would mean that the two lines were taken for rival versions of one place.
  expect(await text()).not.toContain('<<<');
});

it('renames a folder with unsaved text in it, and never over another file', async () => {
  await editAsText();
  await addScript('move 10;');
  // F2 opens the menu of the focused item, and the name is typed into the field that Rename
  // brings.
  const rename = async (item: string, name: string): Promise<void> => {
    await page.getByRole('treeitem', {name: item, exact: true}).focus();
    await page.keyboard.press('F2');
    await press('Rename', 'menuitem');
    await page.keyboard.type(name);
    await page.keyboard.press('Enter');
  };
  await rename('Sprite1', 'Stage');
  // The target exists, so the rename is refused and the folder is still called Sprite1 for the
  // next attempt.
  await page.getByRole('contentinfo').getByRole('alert').getByText('There is a file Stage/').waitFor();
  await rename('Sprite1', 'Bird');
  await status('Project updated');
  await page.getByTitle('Bird/main.plinken').first().waitFor();
  await expect.poll(text).toContain('move');
  // Renaming the folder doesn't rename the sprite.
  expect(await sprites()).toEqual({Stage: 1, Sprite1: 2});

  // The folder stays, and becomes no part of another one without a question.
  await page.locator('.view-lines').click();
  await addScript('move 20;');
  await save();
  await status('Project updated');
  // A folder dropped on another would make its sprite part of that one, so a question has to come
  // first.
  await page.getByRole('treeitem', {name: 'Bird'}).dragTo(page.getByRole('treeitem', {name: 'Stage'}));
  await page.getByText('Make “Sprite1” part of “Stage”?').waitFor();
  await press('Cancel');
  expect(await sprites()).toEqual({Stage: 1, Sprite1: 2});
});

it('takes text along when its sprite is renamed, and asks when it is deleted', async () => {
  await editAsText();
  await addScript('move 10;');
  // The unsaved text belongs to the old name; it has to follow the sprite to its new folder.
  await page.evaluate(() => window.vm!.renameSprite(window.vm!.editingTarget!.id, '猫'));
  await save();
  await status('Project updated');
  await page.getByTitle('_/main.plinken').first().waitFor();
  await expect.poll(text).toContain('move');
  // Keeping comes first, because the second round needs the sprite to be there again to delete it
  // once more.
  for (const [answer, left] of [
    ['Keep the sprite', {Stage: 1, 猫: 2}],
    ['Delete its text', {Stage: 1}]
  ] as const) {
    await page.locator('.view-lines').click();
    // Typed before the sprite is deleted, so that there is unsaved text to ask about.
    await addScript('move 20;');
    await page.evaluate(() => window.vm!.deleteSprite(window.vm!.runtime.targets[1].id));
    await save();
    await page.getByRole('dialog').getByRole('button', {name: answer}).click();
    await expect.poll(sprites).toEqual(left);
    await status('Project updated');
  }
});

it('finds text in all files', async () => {
  await editAsText();
  await addScript('');
  // insertText enters characters for which a keyboard may have no keys.
  await page.keyboard.insertText('say 速度');
  await page.keyboard.press('Control+F');
  // These words land in the search field of the page, to which Control+F has moved the focus.
  await page.keyboard.insertText('速度');
  await status('1 result for "速度"');
  await page.keyboard.insertText('x');
  // The x is added to what stands in the field, so the search is now for 速度x, which occurs
  // nowhere.
  await status('0 results for "速度x"');
});

it('stays with the project that is shown', async () => {
  await editAsText();
  // A sprite of the same name, so that the path of the open file stays while its contents must
  // change.
  await loadSmallProject(page, {sprites: [{name: 'Sprite1'}]});
  await expect.poll(text).toContain('disc');
  // Showing another project as text must not mark it as changed.
  expect(await page.evaluate(() => window.ReduxStore!.getState().scratchGui.projectChanged)).toBe(false);
  // Now the open file is gone with its sprite, and that of the new sprite has to be opened
  // instead.
  await loadSmallProject(page, {sprites: [{name: 'Dog'}]});
  await page.getByRole('treeitem', {name: 'Dog'}).waitFor();
  await page.getByTitle('Dog/main.plinken').first().waitFor();
  await page.locator('.view-lines').click();
  await addScript('move 10;');
  await save();
  await status('Project updated');
  // Nothing of the former projects may come back with the save.
  expect(Object.keys(await sprites())).toEqual(['Stage', 'Dog']);
});

it('takes unsaved text along in a restore point, and asks before one replaces it', async () => {
  await editAsText();
  await addScript('move 33;');
  await press('File');
  await press('Create restore point', 'menuitem');
  // Making a restore point has saved the typed text, which the project then contains.
  await status('Project updated');
  await page.keyboard.press('Escape');
  await page.locator('.view-lines').click();
  await addScript('move 44;');
  // Now only a restore point would bring back the first line after a crash.
  await page.waitForTimeout(2500);
  // Opens the list of restore points through the store instead of the menu.
  await page.evaluate(() =>
    window.ReduxStore!.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'restorePointModal'} as any)
  );
  // The row made by that save; restoring it would discard the line typed last, so a question
  // appears.
  await page.getByRole('row', {name: 'After text was saved'}).getByRole('button', {name: 'Restore'}).click();
  await press('Cancel');
  // After Cancel the unsaved line is still in the text.
  await expect.poll(text).toContain('44');
});
