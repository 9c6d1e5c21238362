/*
 * Drives several browser pages in one shared room and checks after their actions that the pages
 * hold the same project. Two pages are opened once for the file, and most tests go on from what
 * earlier ones left in them, so the order of the tests matters: the second test looks for a block
 * that the first one dropped. `expectSame` closes most steps, first comparing the pages with each
 * other, then asking `difference` about the pages one by one. Errors that pages throw are gathered
 * in one shared array and looked at in that same place, so an error may show up in a later test
 * than the one that caused it.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {difference, drag, dragFromPalette, findBlock} from '../../../testing/code-area';
import {
  contentsOf,
  host,
  join,
  openMeetingPlace,
  openRoomOfTwo,
  type MeetingPlace
} from '../../../testing/collaboration';

const ROOM = 'cool-cat-042';
let place: MeetingPlace;
let ann: Page;
let ben: Page;
/**
 * Is not emptied between tests: once a page has thrown, the comparison that follows and those
 * after it fail, too.
 */
const errors: string[] = [];

/**
 * Stands between the tests and `place` so that a page has its error listener before anything is
 * done in it. A page that is opened directly from `place` would fail unnoticed.
 */
async function open(name: string): Promise<Page> {
  const page = await place.open(name);
  page.on('pageerror', error => errors.push(`${name}: ${error.stack}`));
  return page;
}

beforeAll(async () => {
  place = await openMeetingPlace();
  // Hands in the wrapper above in the role of the meeting place, so that the pages of these two
  // report their errors as well.
  [ann, ben] = await openRoomOfTwo({open}, ROOM);
});
afterAll(() => place.close());

/**
 * Takes the first page as the measure and looks for another one whose text differs. The answer is
 * at most five lines of the first page that do not stand at the same index in the other, so a
 * failing poll prints a short excerpt and not two projects. After an inserted line the following
 * ones are shifted and differ as well; the topmost line is the one to look at.
 */
async function expectSame(...pages: Page[]): Promise<void> {
  const differing = async (): Promise<string> => {
    const [first, ...others] = (await Promise.all(pages.map(contentsOf))).map(one => JSON.stringify(one, null, 1));
    const other = others.find(one => one !== first);
    return other === undefined
      ? ''
      : first
          .split('\n')
          .filter((line, i) => line !== other.split('\n')[i])
          .slice(0, 5)
          .join('\n');
  };
  // Edits need time to cross, so the comparison is repeated until the text of the differences is
  // empty.
  await expect.poll(differing, {interval: 300}).toBe('');
  for (const page of pages) await expect.poll(() => difference(page)).toBe('');
  expect(errors).toEqual([]);
}

test('two build in one sprite, take back what they did, and a third who comes sees it all', async () => {
  await dragFromPalette(ann, 'motion_movesteps', {x: 450, y: 250});
  await expectSame(ann, ben);
  await dragFromPalette(ben, 'motion_turnright', 'motion_movesteps');
  await expectSame(ann, ben);
  // One script and not two: the block of ben has been attached below that of ann.
  expect(await ann.evaluate(() => window.vm!.editingTarget!.blocks.getScripts().length)).toBe(1);
  // Ann takes back her own block although the edit of ben came after it. His block stays, with the
  // number inside it, which makes the two opcodes expected below.
  await ann.keyboard.press('Control+z');
  await expectSame(ann, ben);
  expect(
    await ann.evaluate(() => Object.values(window.vm!.editingTarget!.blocks._blocks).map(({opcode}) => opcode))
  ).toEqual(['motion_turnright', 'math_number']);
  await ann.keyboard.press('Control+Shift+z');
  await expectSame(ann, ben);
  const cleo = await open('cleo');
  await join(cleo, ROOM);
  await expectSame(ann, ben, cleo);
  // The notice goes by itself, on a busy machine before the page has closed. Without a goodbye it comes later.
  await Promise.all([ann.getByText('cleo disconnected').waitFor({timeout: 60_000}), cleo.close()]);
});

// Needs the script that the first test has left. The three positions are looked up before the
// drags begin, as both run at once and a block that is already gone could not be found any more.
test('a block goes into a script that the other deletes', async () => {
  const from = await findBlock(ben, 'motion_movesteps');
  const above = await findBlock(ann, 'motion_movesteps');
  const flag = await findBlock(ann, 'motion_gotoxy', 'palette');
  await Promise.all([
    drag(ann, flag, {x: above.x + 2, y: above.y + above.height * 2.5}),
    drag(ben, from, {x: 150, y: 500})
  ]);
  // A poll is content with the first moment in which the pages agree. The wait lets later
  // corrections arrive before that.
  await ann.waitForTimeout(6000);
  await expectSame(ann, ben);
});

test('what one builds while the edits of the other pour in is not lost', async () => {
  // Leaves out shadows, as a dropped block brings one for its number: six drags add exactly six to
  // this count.
  const count = (page: Page): Promise<number> =>
    page.evaluate(() => Object.values(window.vm!.editingTarget!.blocks._blocks).filter(({shadow}) => !shadow).length);
  const before = await count(ben);
  const timer = await ann.evaluate(() => {
    const vm = window.vm!;
    let i = 0;
    // The handle is made a plain number so that it can leave the page and be handed back to
    // `clearInterval` later.
    return Number(
      setInterval(() => {
        const size = {xy: {x: 0, y: 0}, width: 100, height: 100};
        vm.blockListener(
          {type: 'comment_create', commentId: `note ${i++}`, text: '', ...size},
          vm.runtime.getTargetForStage()!.id
        );
      }, 60)
    );
  });
  for (let i = 0; i < 6; i++) await dragFromPalette(ben, 'motion_movesteps', {x: 650, y: 120 + 60 * i});
  // Has to stop before the comparison, since new comments would go on making the pages differ.
  await ann.evaluate(id => clearInterval(id), timer);
  await expectSame(ann, ben);
  // The count before was taken at ben and this one at ann, so the six blocks have not just
  // survived where they were built but have also arrived.
  expect(await count(ann)).toBe(before + 6);
});

test('sprites, costumes and sounds', async () => {
  const countLoads = (): Promise<number> => ben.evaluate(() => window.vm!.lastLoad.number);
  // Compared again at the end of the test: the same number means that ben got these changes as
  // edits and not through a new copy of the project.
  const loads = await countLoads();
  await ann.evaluate(async () => {
    const vm = window.vm!;
    const {id} = vm.editingTarget!;
    await vm.duplicateSprite(id);
    const restore = vm.deleteSprite(vm.editingTarget!.id);
    await restore!();
    vm.renameSprite(vm.editingTarget!.id, 'Cat');
    await vm.duplicateCostume(0);
    vm.renameCostume(1, 'second');
    // The drawing comes before the file of the bitmap is made.
    vm.updateBitmap(1, new ImageData(9, 9), 0, 0);
    vm.updateSvg(
      1,
      '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><rect width="20" height="20" fill="red"/></svg>',
      10,
      10
    );
  });
  await expectSame(ann, ben);
  await ben.evaluate(async () => {
    const vm = window.vm!;
    vm.setEditingTarget(vm.runtime.getSpriteTargetByName('Cat')!.id);
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = 40;
    canvas.getContext('2d')!.fillRect(3, 3, 20, 20);
    vm.updateBitmap(0, canvas, 20, 20, 2);
    const context = new AudioContext();
    const buffer = context.createBuffer(1, context.sampleRate * 60, context.sampleRate);
    const data = buffer.getChannelData(0);
    // A quiet sine wave over 60 seconds. The sound was added with another file, so the length that
    // ann sees in the end tells which of the two has reached her.
    for (let i = 0; i < data.length; i++) data[i] = Math.sin(i / 30) / 4;
    const storage = vm.runtime.storage!;
    const asset = storage.createAsset(
      storage.AssetType.Sound,
      'wav',
      new Uint8Array(
        await (
          await fetch('data:audio/wav;base64,UklGRiQAAABXQVZFZm10IBAAAAABAAEARKwAAIhYAQACABAAZGF0YQAAAAA=')
        ).arrayBuffer()
      ),
      null,
      true
    );
    await vm.addSound({
      name: 'minute',
      asset,
      assetId: asset.assetId,
      md5: `${asset.assetId}.wav`,
      dataFormat: 'wav',
      format: ''
    });
    const sound = vm.editingTarget!.getSounds().at(-1)!;
    const index = vm.editingTarget!.getSounds().indexOf(sound);
    vm.updateSoundBuffer(index, buffer);
    // As when a sound gets the file back that it had before it was edited.
    const file = storage.createAsset(storage.AssetType.Sound, 'mp3', sound.asset!.data, null, true);
    vm.updateSoundBuffer(index, buffer, {asset: file});
  });
  await expectSame(ann, ben);
  const heard = await ann.evaluate(() =>
    window
      .vm!.runtime.getSpriteTargetByName('Cat')!
      .getSounds()
      .map(({name, sampleCount, rate}) => [name, Math.round(sampleCount! / rate!)])
  );
  // Samples divided by samples per second gives the seconds; rounding forgives the few samples by
  // which an encoded file may differ.
  expect(heard.at(-1)).toEqual(['minute', 60]);
  expect(await countLoads()).toBe(loads);
});

test('two who paint new costumes in one sprite at the same moment each stay in the own one', async () => {
  const countCostumes = (): Promise<number> => ben.evaluate(() => window.vm!.editingTarget!.getCostumes().length);
  for (const page of [ann, ben]) {
    // Both have to edit the same sprite, or their new costumes could not get into each other's
    // way.
    await page.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.targets[1].id));
    await page.getByRole('tab', {name: 'Costumes'}).click();
    await page.locator('[class*="action-menu"] button').first().hover();
  }
  const before = await countCostumes();
  await Promise.all([ann, ben].map(page => page.getByRole('button', {name: 'Paint'}).click()));
  await expect.poll(countCostumes).toBe(before + 2);
  // Clicks at fixed points of the page, so it depends on the layout and the window size. The drag
  // covers 40 by 40 pixels and goes in steps, as a hand would move.
  const drawSquare = async (page: Page, x: number): Promise<void> => {
    await page.mouse.click(144, 562);
    await page.mouse.move(x, 300);
    await page.mouse.down();
    await page.mouse.move(x + 40, 340, {steps: 5});
    await page.mouse.up();
  };
  // One of them gets a new copy of the project meanwhile.
  await ben.waitForTimeout(5000);
  await Promise.all([drawSquare(ann, 300), drawSquare(ben, 500)]);
  await expectSame(ann, ben);
  // The last two costumes are the new ones. Had both squares landed in one of them, the counts
  // would be 2 and undefined, as `match` gives null where there is no path.
  const drawings = await ann.evaluate(() =>
    window
      .vm!.editingTarget!.getCostumes()
      .slice(-2)
      .map(({asset}) => new TextDecoder().decode(asset!.data).match(/<path/g)?.length)
  );
  expect(drawings).toEqual([1, 1]);
});

test('who joins takes nothing of an extension from the host that is too long to be sent on', async () => {
  const script = `class Long {
    getInfo() { return {id: 'long', name: 'Long', blocks: [{opcode: 'go', blockType: 'command', text: 'go'}]}; }
    go() {}
  }
  Scratch.extensions.register(new Long()); // ${'x'.repeat(2000)}`;
  const address = `data:application/javascript,${encodeURIComponent(script)}`;
  const load = (page: Page): Promise<unknown> =>
    page.evaluate(url => window.vm!.extensionManager.loadExtensionURL(url), address);
  const isLoaded = (page: Page): Promise<boolean> =>
    page.evaluate(() => window.vm!.extensionManager.isExtensionLoaded('long'));
  // These three use a room of their own, so the extension does not touch the project that ann and
  // ben share with the other tests.
  const [dan, eve] = [await open('dan'), await open('eve')];
  await load(dan);
  await host(dan, 'tall-elk-011');
  await join(eve, 'tall-elk-011');
  await eve.getByRole('button', {name: 'Run extension'}).click();
  await expect.poll(() => isLoaded(eve)).toBe(true);
  // The next one refuses it, and then loads it by hand.
  const fay = await open('fay');
  await join(fay, 'tall-elk-011');
  await fay.getByRole('button', {name: "Don't run"}).click();
  await load(fay);
  // `load` was awaited, so this waits for the extension to disappear again at the one who had
  // refused it.
  await expect.poll(() => isLoaded(fay)).toBe(false);
  // Gives the removal at fay time to reach the other two, if it were sent on, before they are
  // looked at.
  await dan.waitForTimeout(1000);
  expect([await isLoaded(dan), await isLoaded(eve)]).toEqual([true, true]);
  await Promise.all([dan, eve, fay].map(page => page.close()));
});

test('who replaces the project of a room is asked for everybody, and the host keeps the former one under its title', async () => {
  const startNew = async (page: Page, answer: string): Promise<void> => {
    await page.getByRole('button', {name: 'File', exact: true}).click();
    await page.getByRole('menuitem', {name: 'New', exact: true}).click();
    await page.getByText('for everybody in the room?').waitFor();
    await page.getByRole('button', {name: answer, exact: true}).click();
  };
  // The former project is looked up by this title further down, so it has to be set before ben
  // replaces it.
  await ann.evaluate(() => window.ReduxStore!.dispatch({type: 'projectTitle/SET_PROJECT_TITLE', title: 'Our game'}));
  await startNew(ben, 'OK');
  await ann.getByText('ben has opened another project').waitFor();
  await ann.keyboard.press('Control+Shift+p');
  await ann.getByRole('row', {name: 'Our game'}).waitFor();
  await ann.keyboard.press('Escape');
  await startNew(ann, 'OK');
  // The last question must appear for a project without unsaved changes, so the test waits until
  // the store says that there are none.
  await ann.waitForFunction(() => !window.ReduxStore!.getState().scratchGui.projectChanged);
  // Also when nothing is unsaved.
  await startNew(ann, 'Cancel');
});
