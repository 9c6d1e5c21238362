/*
 * Drives the built page in a browser and checks the costume tab from end to end: importing files,
 * reordering, copying, deleting and restoring, exporting, selecting, drawing and the way of the
 * keyboard focus. One built page server is started before the tests and shared by them, while each
 * test opens a page of its own and closes it at the end. The tests act through the visible
 * controls and read the outcome from `window.vm` or the Redux store, mostly by polling, because an
 * edit reaches the project some time after the gesture.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {pressLoggedText} from '../../testing/logged-text';
import {forever, loadSmallProject} from '../../testing/small-project';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/**
 * Matches only the beginning of the class, so that whatever a build appends to the prefix does not
 * matter.
 */
const panelOf = (page: Page) => page.locator('[class^="asset-panel_wrapper_"]');
/**
 * Without `exact` a name matches as a substring: 'b' would also find 'b2', and 'theirs' also
 * 'theirs too', and a click that finds two elements throws.
 */
const tile = (page: Page, name: string) => panelOf(page).getByRole('button', {name, exact: true});
const costumes = (page: Page) => page.evaluate(() => window.vm!.editingTarget!.getCostumes().map(({name}) => name));
/**
 * Compares the whole list in its order, so a costume too many or in the wrong place fails as well
 * as a missing one.
 */
const becomes = (page: Page, names: string[]) => expect.poll(() => costumes(page)).toEqual(names);
/** Once they stand in the list, which follows the project at intervals. */
const isSelected = (page: Page, name: string) =>
  panelOf(page).getByRole('button', {name, exact: true, pressed: true}).waitFor();

/**
 * Text is encoded as UTF-8 and a buffer is copied as it is; the cast only picks one of the
 * overloads.
 */
const file = (name: string, mimeType: string, content: string | Buffer) => ({
  name,
  mimeType,
  buffer: Buffer.from(content as string)
});
/**
 * The drawing test turns each `"9"` in here into `"90"` and later looks for `<rect width="90"`, so
 * the attributes have to stay written this way.
 */
const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>';
/** Red, green and blue. */
const gif = Buffer.from(
  'R0lGODlhCAAGAPAAAP8AAAAAACH5BAAKAAAAIf8LTkVUU0NBUEUyLjADAQAAACwAAAAACAAGAAACBoSPqct9BQAh+Q' +
    'QACgAAACwAAAAACAAGAIAA/wAAAAACBoSPqct9BQAh+QQACgAAACwAAAAACAAGAIAAAP8AAAACBoSPqct9BQA7',
  'base64'
);

it('adds every picture that can be read, and nothing for the others', async () => {
  const page = await built.open();
  await page.getByRole('tab', {name: 'Costumes'}).click();
  // The unreadable files come first and in the same choice as the GIF, so a failure must not stop
  // what comes after it.
  await panelOf(page)
    .locator('input[type=file]')
    .setInputFiles([
      file('text.png', 'image/png', 'no picture'),
      file('text.svg', 'image/svg+xml', 'no drawing'),
      file('page.svg', 'image/svg+xml', '<html><p>no drawing</p></html>'),
      file('walk.cycle.gif', 'image/gif', gif)
    ]);
  // The first two were there before. The GIF gives one costume for each of its three frames; the
  // name ends at the first dot of 'walk.cycle.gif', and the later frames get 2 and 3 behind it.
  await becomes(page, ['costume1', 'costume2', 'walk', 'walk2', 'walk3']);
  // An alert that stayed behind after the failed files would hold this until it times out.
  await page.waitForFunction(() => window.ReduxStore!.getState().scratchGui.alerts.alertsList.length === 0);
  await panelOf(page)
    .locator('input[type=file]')
    .setInputFiles([file('box.svg', 'image/svg+xml', svg)]);
  await isSelected(page, 'box');
  expect(await page.evaluate(() => window.vm!.editingTarget!.getCostumes().filter(({broken}) => broken))).toEqual([]);
  await page.close();
});

it('moves, copies, deletes, brings back and exports costumes while the project changes them', async () => {
  const page = await built.open();
  await page.getByRole('tab', {name: 'Costumes'}).click();
  // The script changes what the sprite wears all the time, so each operation below has to go by
  // the tile that was used and not by the current costume.
  await loadSmallProject(page, {sprites: [{name: 'Cat', blocks: forever(['looks_nextcostume'])}]});
  await page.evaluate(async text => {
    const vm = window.vm!;
    vm.setEditingTarget(vm.runtime.targets[1].id);
    const {storage} = vm.runtime;
    // Added one after the other, which fixes the order as disc, a, b, c. All three have the same
    // bytes and so the same generated asset id; only their names tell them apart.
    for (const name of ['a', 'b', 'c']) {
      const bytes = new TextEncoder().encode(text);
      const asset = storage!.createAsset(storage!.AssetType.ImageVector, 'svg', bytes, null, true);
      await vm.addCostume(`${asset.assetId}.svg`, {name, asset});
    }
  }, svg);
  await page.getByRole('button', {name: 'Go', exact: true}).click();

  await tile(page, 'a').click();
  // Measured before the drag begins, because tiles may shift while one is being moved.
  const [from, to] = await Promise.all(['a', 'c'].map(async name => (await tile(page, name).boundingBox())!));
  await page.mouse.move(from.x + 40, from.y + 30);
  await page.mouse.down();
  // Several steps give the list pointer moves between the two tiles. The drop lies at 40 pixels
  // into 'c', where 'a' was gripped at 30, so it ends behind 'c'.
  await page.mouse.move(to.x + 40, to.y + 40, {steps: 8});
  await page.mouse.up();
  await becomes(page, ['disc', 'b', 'c', 'a']);
  // The selection belongs to the costume and not to the place: 'a' went from index 1 to index 3
  // and is still selected.
  await isSelected(page, 'a');

  await tile(page, 'b').click({button: 'right'});
  await page.getByRole('menuitem', {name: 'duplicate'}).click();
  // A copy stands right behind its original and gets the next free number.
  await becomes(page, ['disc', 'b', 'b2', 'c', 'a']);
  await tile(page, 'c').click();
  await tile(page, 'c').getByRole('button', {name: 'delete'}).click();
  await becomes(page, ['disc', 'b', 'b2', 'a']);
  await page.getByText('Edit', {exact: true}).click();
  await page.getByText('Restore Costume').click();
  // 'c' returns to index 3, between 'b2' and 'a', and not to the end of the list.
  await becomes(page, ['disc', 'b', 'b2', 'c', 'a']);

  await tile(page, 'a').click({button: 'right'});
  // The wait for the download begins before the click, since an event that fires earlier would be
  // missed.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('menuitem', {name: 'export'}).click()
  ]);
  expect(download.suggestedFilename()).toBe('a.svg');
  await page.close();
});

it('keeps the selected costume while scripts and others change what the sprite wears, and what was typed on it', async () => {
  const page = await built.open();
  await page.getByRole('tab', {name: 'Costumes'}).click();
  await loadSmallProject(page, {sprites: [{name: 'Cat', blocks: forever(['looks_nextcostume'])}]});
  // Adds a costume to the sprite as if it came from the given source. With 'replay' it counts as
  // somebody else's change, which must not take over the selection. The cast only satisfies the
  // type.
  const add = (name: string, source: 'user' | 'replay') =>
    page.evaluate(
      ([text, name, source]) => {
        const vm = window.vm!;
        vm.setEditingTarget(vm.runtime.targets[1].id);
        const {storage} = vm.runtime;
        const asset = storage!.createAsset(
          storage!.AssetType.ImageVector,
          'svg',
          new TextEncoder().encode(text),
          null,
          true
        );
        return vm.withChangeSource(source as 'user', () => vm.addCostume(`${asset.assetId}.svg`, {name, asset}));
      },
      [svg, name, source]
    );
  // The list selects what is added once it shows the project.
  await isSelected(page, 'disc');
  await add('mine', 'user');
  await isSelected(page, 'mine');
  await page.getByRole('button', {name: 'Go', exact: true}).click();
  // Waiting for the new tile first matters: otherwise the check of 'mine' could pass before the
  // list has taken the addition in.
  for (const name of ['theirs', 'theirs too', 'and this']) {
    await add(name, 'replay');
    await tile(page, name).waitFor();
    await isSelected(page, 'mine');
  }

  const canvas = panelOf(page).locator('canvas').first();
  const typed = page.locator('textarea:focus');
  // The paint editor gets ready later than the list, so the first key or click may come to
  // nothing. Both are repeated until a text field has the focus.
  await expect
    .poll(async () => {
      await page.keyboard.press('t');
      await canvas.click({position: {x: 60, y: 60}});
      return typed.count();
    })
    .toBe(1);
  await page.keyboard.type('Hello');
  // Deletes while the text is still being typed. The edit has to be finished before the costume
  // goes, or the restored one would lack 'Hello'.
  await tile(page, 'mine').getByRole('button', {name: 'delete'}).click();
  await becomes(page, ['disc', 'theirs', 'theirs too', 'and this']);
  await page.getByText('Edit', {exact: true}).click();
  await page.getByText('Restore Costume').click();
  await isSelected(page, 'mine');
  // Index 1 is the place of 'mine', right behind 'disc', both before it was deleted and after it
  // came back.
  const text = () => page.evaluate(() => window.vm!.getCostume(1));
  expect(await text()).toContain('Hello');

  // With its only sprite gone the editor turns to the stage, and restoring the sprite turns it
  // back. The typed text must have survived inside the sprite.
  await page.getByRole('button', {name: 'Cat', exact: true}).getByRole('button', {name: 'delete'}).click();
  await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.isStage)).toBe(true);
  await page.getByText('Edit', {exact: true}).click();
  await page.getByText('Restore Sprite').click();
  await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.isStage)).toBe(false);
  expect(await text()).toContain('Hello');
  await page.close();
});

it('holds the window while typed text, a colour or a name has not reached the project', async () => {
  const page = await built.open();
  await page.getByRole('tab', {name: 'Costumes'}).click();
  const canvas = panelOf(page).locator('canvas').first();
  // `dispatchEvent` returns false when a listener has called `preventDefault` on a cancelable
  // event, so the negation is true exactly when the page asks to stay open.
  const isHeld = () => page.evaluate(() => !window.dispatchEvent(new Event('beforeunload', {cancelable: true})));
  // Clears the changed mark, makes sure that nothing holds the window, does the work and checks
  // again at once. There is no polling on purpose: the hold must exist before the edit arrives in
  // the project.
  const change = async (work: () => Promise<void>): Promise<void> => {
    await page.evaluate(() =>
      window.ReduxStore!.dispatch({type: 'scratch-gui/project-changed/SET_PROJECT_CHANGED', changed: false})
    );
    expect(await isHeld()).toBe(false);
    await work();
    expect(await isHeld()).toBe(true);
  };
  const typed = page.locator('textarea:focus');
  await expect
    .poll(async () => {
      await page.keyboard.press('t');
      await canvas.click({position: {x: 60, y: 60}});
      return typed.count();
    })
    .toBe(1);
  // Two rounds, as the first letter begins the text and the others continue it. The mark is
  // cleared in between, so the second round has to raise the hold anew.
  for (const text of ['H', 'ello']) await change(() => page.keyboard.type(text));
  await page.getByRole('button', {name: 'Fill', exact: true, expanded: false}).click();
  await change(() => page.getByRole('slider', {name: 'Color'}).press('ArrowRight'));
  await page.keyboard.press('Escape');
  const name = page.getByRole('textbox', {name: 'Sprite', exact: true});
  // The focus is set outside `change`, so that only the typed letter can account for the hold.
  await name.click();
  await change(() => page.keyboard.type('x'));
  // Who stays goes on typing.
  await page.keyboard.type('y');
  await name.press('Enter');
  // The name had both letters added to 'Sprite1', so asking whether the window is held did not end
  // the typing.
  expect(await page.evaluate(() => window.vm!.editingTarget!.getName())).toBe('Sprite1xy');
  await page.close();
});

it('draws on the costume that is shown, and shows what others change in it', async () => {
  const page = await built.open();
  await page.getByRole('tab', {name: 'Costumes'}).click();
  const canvas = panelOf(page).locator('canvas').first();
  const {x, y, width, height} = (await canvas.boundingBox())!;
  // Rounded to whole numbers, so that tiny differences in the measured size do not count as a
  // change.
  const sizes = () =>
    page.evaluate(() => window.vm!.editingTarget!.getCostumes().map(({size}) => size!.map(Math.round)));
  const [before, other] = await sizes();
  const drag = async (): Promise<void> => {
    await page.mouse.move(x + width / 2, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width / 2 + 60, y + height / 2 + 60, {steps: 5});
    await page.mouse.up();
  };
  // Repeats the stroke until the first costume has another size, because the editor may not take
  // strokes yet when the tab has just opened.
  await expect
    .poll(async () => {
      await drag();
      return (await sizes())[0];
    })
    .not.toEqual(before);
  // The stroke belongs to the costume that is shown; the second one keeps its size.
  expect((await sizes())[1]).toEqual(other);

  // The page's menu takes it back, and leaves the keys to the drawing when it closes.
  const drawn = (await sizes())[0];
  await page.getByText('Edit', {exact: true}).click();
  await page.getByRole('menuitem', {name: 'Undo'}).click();
  await expect.poll(async () => (await sizes())[0]).not.toEqual(drawn);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+y');
  await expect.poll(async () => (await sizes())[0]).toEqual(drawn);

  // A stroke on the old picture would bring that back.
  await page.evaluate(text => window.vm!.updateSvg(0, text.replaceAll('"9"', '"90"'), 45, 45), svg);
  // Gives the editor time to take over the new picture before the next stroke.
  await page.waitForTimeout(500);
  await drag();
  // The editor writes the drawing out in its own form, so the original tag disappears as soon as
  // the stroke has been saved.
  await expect.poll(() => page.evaluate(() => window.vm!.getCostume(0))).not.toContain('<rect width="90"');
  // The size is that of the new square. Had the stroke been made on the old drawing, that one's
  // size would have come back.
  expect((await sizes())[0]).toEqual([90, 90]);

  // Who leaves a bitmap in the middle of a stroke leaves that there, beside what others have painted meanwhile.
  await page.getByRole('button', {name: 'Bitmap', exact: true}).click();
  await expect.poll(() => page.evaluate(() => window.vm!.getCostume(0))).toContain('image/png');
  await page.getByRole('button', {name: 'Show the whole stage'}).click();
  await page.keyboard.press('b');
  // The button stays down from here until after the costume has been left, so the stroke is
  // unfinished when the picture changes beneath it.
  await page.mouse.move(x + width / 2 + 130, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width / 2 + 160, y + height / 2, {steps: 5});
  // A white, opaque square whose rotation centre lies at 400, 300, far outside its 40 pixels. It
  // therefore stands well to the upper left of the stroke. `whenEncoded` makes sure that it is
  // stored before the costume is left.
  await page.evaluate(() => {
    const square = new ImageData(40, 40);
    square.data.fill(255);
    window.vm!.updateBitmap(0, square, 400, 300);
    return window.vm!.whenEncoded();
  });
  // Clicks through the DOM, as a click with the mouse would move the pointer and release the
  // button that is still held.
  await tile(page, 'costume2').evaluate(button => (button as HTMLElement).click());
  await page.mouse.up();
  // The square alone is 40 wide, so more than 300 means that the stroke was joined to it. The
  // centre stays at 400 because the square still forms the left edge.
  await expect.poll(async () => (await sizes())[0][0]).toBeGreaterThan(300);
  expect(await page.evaluate(() => window.vm!.editingTarget!.getCostumes()[0].rotationCenterX)).toBe(400);
  await page.close();
});

it('leaves keys to the drawing, and to menus that were opened with the mouse', async () => {
  const page = await built.open();
  await page.getByRole('tab', {name: 'Costumes'}).click();
  const canvas = panelOf(page).locator('canvas').first();
  // Presses a key and tells what has the focus afterwards, by its label or else by its text.
  const pressed = async (key: string): Promise<string | null> => {
    await page.keyboard.press(key);
    return page.evaluate(() => document.activeElement!.ariaLabel ?? document.activeElement!.textContent);
  };
  const size = () => page.evaluate(() => window.vm!.editingTarget!.getCostumes()[0].size);
  const look = () => page.evaluate(() => window.vm!.getCostume(0));
  const selected = () => page.evaluate(() => window.ReduxStore!.getState().scratchPaint.selectedItems!.length);
  // The click into the corner brings the keyboard to the drawing first; without it Control+a might
  // go to another part of the page.
  const selectAll = async (): Promise<void> => {
    await canvas.click({position: {x: 5, y: 5}});
    await page.keyboard.press('Control+a');
  };

  // Whoever plays steers the project, and not what is selected in the drawing.
  await expect
    .poll(async () => {
      await selectAll();
      return selected();
    })
    .toBeGreaterThan(0);
  const drawn = await look();
  // The arrow and Delete would move or remove the selection if the drawing took them. The picture
  // is compared as a whole string, so even a small shift shows.
  const play = async (): Promise<void> => {
    for (const key of ['ArrowRight', 'Delete', 'b']) await page.keyboard.press(key);
    expect(await look()).toBe(drawn);
  };
  await page.getByRole('button', {name: 'Go', exact: true}).click();
  await play();
  await page.getByRole('button', {name: 'Full screen'}).first().click();
  await play();
  await page.keyboard.press('Escape');
  await pressLoggedText(page);
  await page.keyboard.press('Control+x');
  await play();
  // The counterpart: with the drawing in use again the same arrow does change it, which shows that
  // the selection could have been moved all along.
  await selectAll();
  await page.keyboard.press('ArrowRight');
  await expect.poll(look).not.toBe(drawn);

  await expect
    .poll(async () => {
      await selectAll();
      await page.keyboard.press('Backspace');
      return size();
    })
    .toEqual([0, 0]);

  await page.keyboard.press('t');
  await page.getByRole('button', {name: 'Font: Sans Serif'}).click();
  expect(await pressed('ArrowDown')).toBe('Serif');
  await page.keyboard.press('Escape');

  // The ways to add a costume show for whoever comes by key, until the focus leaves them.
  const ways = panelOf(page).getByRole('button', {name: 'Upload Costume'});
  // 'costume2' is the last tile, so the next Tab leaves the list for the button that adds
  // costumes.
  await tile(page, 'costume2').focus();
  expect(await pressed('Tab')).toBe('Choose a Costume');
  await ways.waitFor();
  expect(await pressed('Tab')).toBe('Upload Costume');
  // Escape returns the focus to the main button, and the other ways hide again.
  expect(await pressed('Escape')).toBe('Choose a Costume');
  await ways.waitFor({state: 'hidden'});
  await page.close();
});
