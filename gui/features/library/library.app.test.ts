/*
 * Runs the libraries in the built application, which both tests share; each test opens and closes
 * a page of its own. The first goes through the sound library by keyboard, the second adds an item
 * from each of three libraries and looks at the VM. The steps poll or wait for elements, since
 * windows, sounds and pictures arrive later.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';

let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

it('finds, plays, stars and chooses a sound by keys alone', async () => {
  const page = await built.open();
  const press = async (...keys: string[]): Promise<void> => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const {keyboard} = page;
  await press('Control+Shift+m');
  await page.getByRole('searchbox').waitFor();
  // Typing before the field has the focus would send the letters elsewhere.
  await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe('INPUT');
  await keyboard.type('drum beat');
  // ArrowDown leads to the first tile, Tab to its play button.
  await press('ArrowDown', 'Tab', 'Enter');
  await page.getByRole('button', {name: 'Stop', exact: true}).last().waitFor();
  await press('Tab', ' ');
  await page.getByRole('button', {name: 'Unfavorite'}).waitFor();
  // Two steps back lead from the star past the play button to the tile itself, where Enter chooses
  // the sound.
  await press('Shift+Tab', 'Shift+Tab', 'Enter');
  await page.getByRole('searchbox').waitFor({state: 'detached'});
  await expect
    .poll(() => page.evaluate(() => window.vm!.editingTarget!.getSounds().map(({name}) => name)))
    .toEqual(['pop', 'Drum Beat']);

  await press('Control+Shift+m');
  // Favourites stand first, and in their place as well.
  await expect.poll(() => page.getByRole('button', {name: 'Drum Beat', exact: true}).count()).toBe(2);
  await page.close();
});

it('adds a sprite, a costume and a backdrop, with their pictures from the application itself', async () => {
  const page = await built.open();
  const choose = async (library: string, tag: string, name: string): Promise<void> => {
    await page.evaluate(modal => window.ReduxStore!.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal}), library);
    await page.getByRole('navigation').last().getByRole('button', {name: tag, exact: true}).click();
    const item = page.getByRole('button', {name, exact: true});
    const picture = item.locator('img');
    // An image has a natural width of 0 until it has loaded.
    await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0);
    expect(new URL((await picture.getAttribute('src'))!).origin).toBe(new URL(built.url).origin);
    await item.click();
  };
  await choose('spriteLibrary', 'Fantasy', 'Robot');
  await expect.poll(() => page.evaluate(() => window.vm!.editingTarget!.getName())).toBe('Robot');
  await choose('costumeLibrary', 'Food', 'pizza');
  await choose('backdropLibrary', 'Space', 'Moon');
  // The stage comes first with its new backdrop. The sprite that was there keeps its costume, and
  // the pizza went to the Robot, which was being edited.
  await expect
    .poll(() => page.evaluate(() => window.vm!.runtime.targets.map(target => target.getCurrentCostume().name)))
    .toEqual(['Moon', 'costume1', 'pizza']);
  await page.close();
});
