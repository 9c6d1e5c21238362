/*
 * Checks undo and simultaneous edits between two browser pages in one room. Before each test both
 * pages open a fresh sprite with a three-block script, and a second, empty sprite stands by for
 * work elsewhere. A test then lets the pages edit in turn or at once, through real mouse and key
 * input or directly through the workspace. Between steps it waits until both hold the same
 * project, since an undo is only meaningful once the other member's edits have arrived. What is
 * finally compared is the order of block types, or the VM's own records.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, test} from 'vitest';
import {addSprite, difference, drag, dragFromPalette, editSprite, findBlock, settle} from '../../../testing/code-area';
import {contentsOf, openMeetingPlace, openRoomOfTwo, type MeetingPlace} from '../../../testing/collaboration';
import {block} from '../../../testing/small-project';

let place: MeetingPlace;
let ann: Page;
let ben: Page;

beforeAll(async () => {
  place = await openMeetingPlace();
  [ann, ben] = await openRoomOfTwo(place, 'calm-owl-007');
});
afterAll(() => place.close());

/** Resolves when both have the same project and show it. Fails when one of them hangs. */
async function meet(): Promise<void> {
  // Pending work has to finish first; otherwise two pages that are both still behind could look
  // equal.
  for (const page of [ann, ben]) await settle(page);
  const texts = (): Promise<string[]> =>
    Promise.all([ann, ben].map(async page => JSON.stringify(await contentsOf(page), null, 1)));
  // A set of two equal texts has size 1, so this polls until the projects agree.
  await expect.poll(async () => new Set(await texts()).size, {interval: 300}).toBe(1);
  // Equal projects are not enough: the difference reported for each page has to be empty as well.
  for (const page of [ann, ben]) await expect.poll(() => difference(page)).toBe('');
}

/** Puts these scripts into the workspace, as if they had been dragged there, and answers their first block's id. */
const build = (page: Page, xml: string): Promise<string> =>
  page.evaluate(text => {
    // Events of one group are undone in one step, so a block with its inputs goes and comes back
    // as a whole.
    const {getMainWorkspace, Xml, Events} = (window as any).ScratchBlocks;
    Events.setGroup(true);
    const {id} = Xml.domToBlock(Xml.textToDom(text), getMainWorkspace());
    Events.setGroup(false);
    return id;
  }, xml);
async function undo(page: Page, key = 'Control+z'): Promise<void> {
  // A click on the workspace gives it the keyboard focus, so the key reaches its undo and not some
  // other field. The same helper serves redo with another key.
  await page
    .locator('.blocklySvg')
    .first()
    .click({position: {x: 600, y: 20}});
  await page.keyboard.press(key);
  await meet();
}
/**
 * One string per script, from top to bottom. Shadows are listed too, so a turn block is followed
 * by math_number.
 */
const scripts = (page: Page): Promise<string[]> =>
  page.evaluate(() =>
    (window as any).ScratchBlocks.getMainWorkspace()
      .getTopBlocks(true)
      .map((top: any) =>
        top
          .getDescendants(true)
          .map(({type}: any) => type)
          .join(' ')
      )
  );

beforeEach(async ({task}) => {
  // Names carry the task id, so scripts left by earlier tests are in other sprites. The links give
  // hide, show, next from top to bottom.
  await addSprite(ann, `${task.id} 1`, {
    hide: block('looks_hide', null, 'show'),
    show: block('looks_show', 'hide', 'next'),
    next: block('looks_nextcostume', 'show', null)
  });
  await addSprite(ann, `${task.id} 2`);
  // The sprites reach ben through the room, so each page waits for the later one before it opens
  // the first.
  for (const page of [ann, ben]) {
    await expect
      .poll(() => page.evaluate(name => !!window.vm!.runtime.getSpriteTargetByName(name), `${task.id} 2`))
      .toBe(true);
    await editSprite(page, `${task.id} 1`);
  }
  await meet();
});

test('a deleted block comes back above the one that another member has put in its place', async () => {
  const {x, y} = await findBlock(ann, 'looks_show');
  await ann.mouse.click(x, y);
  await ann.keyboard.press('Delete');
  await meet();
  // After the deletion, next stands directly below hide. The two are parted and the new block goes
  // between them, exactly where ann's undo wants to put hers back.
  await ben.evaluate(() => {
    const {getMainWorkspace, Xml} = (window as any).ScratchBlocks;
    const workspace = getMainWorkspace();
    const added = Xml.domToBlock(Xml.textToDom('<block type="looks_cleargraphiceffects"/>'), workspace);
    const [above, below] = ['hide', 'next'].map(id => workspace.getBlockById(id));
    below.unplug();
    above.nextConnection.connect(added.previousConnection);
    added.nextConnection.connect(below.previousConnection);
  });
  await meet();
  await undo(ann);
  expect(await scripts(ben)).toEqual(['looks_hide looks_show looks_cleargraphiceffects looks_nextcostume']);
});

test('a block that one takes back leaves together what another member has built above and below it', async () => {
  await dragFromPalette(ann, 'motion_ifonedgebounce', 'looks_hide');
  await meet();
  // Both drops surround ann's block: one pushes it down from hide, the other goes right beneath
  // it.
  await dragFromPalette(ben, 'motion_turnright', 'looks_hide');
  await dragFromPalette(ben, 'motion_turnleft', 'motion_ifonedgebounce');
  await meet();
  const both = 'looks_hide motion_turnright math_number motion_ifonedgebounce motion_turnleft math_number looks_show';
  expect(await scripts(ann)).toEqual([`${both} looks_nextcostume`]);
  await undo(ann);
  // Only motion_ifonedgebounce is missing; the neighbours close up, and redo has to find the gap
  // between them again.
  const left = 'looks_hide motion_turnright math_number motion_turnleft math_number looks_show looks_nextcostume';
  for (const page of [ann, ben]) expect(await scripts(page)).toEqual([left]);
  await undo(ann, 'Control+Shift+z');
  for (const page of [ann, ben]) expect(await scripts(page)).toEqual([`${both} looks_nextcostume`]);
});

test('what others use by now stays: a variable, and a custom block', async ({task}) => {
  const variable: string = await ann.evaluate(
    () => (window as any).ScratchBlocks.getMainWorkspace().createVariable('score').id
  );
  const signature = 'proccode="jump" argumentids="[]" argumentnames="[]" argumentdefaults="[]" warp="false"';
  await build(
    ann,
    '<block type="procedures_definition" x="300" y="200"><value name="custom_block">' +
      `<shadow type="procedures_prototype"><mutation ${signature}/></shadow></value></block>`
  );
  await meet();
  const call = await build(ben, `<block type="procedures_call" x="300" y="300"><mutation ${signature}/></block>`);
  // The variable is used in a sprite that ann does not have open, so her own workspace shows no
  // sign of that use.
  await editSprite(ben, `${task.id} 2`);
  await settle(ben);
  const use = `<block type="data_setvariableto"><field name="VARIABLE" id="${variable}">score</field></block>`;
  const setter = await build(ben, use);
  const present = (): Promise<unknown[]> =>
    ann.evaluate(id => {
      const vm = window.vm!;
      // The definition is answered by its id, hence any string means that it is still there.
      return [!!vm.runtime.getTargetForStage()!.variables[id], vm.editingTarget!.blocks.getProcedureDefinition('jump')];
    }, variable);
  await meet();
  await undo(ann);
  expect(await present()).toEqual([true, expect.any(String)]);
  // The blocks that use them must survive as well, each in the sprite where ben built it.
  for (const [name, id] of [
    [`${task.id} 1`, call],
    [`${task.id} 2`, setter]
  ])
    expect(
      await ben.evaluate(
        ([sprite, block]) => !!window.vm!.runtime.getSpriteTargetByName(sprite)!.blocks.getBlock(block),
        [name, id]
      )
    ).toBe(true);
});

test('a variable that one deletes comes back when another member is busy with blocks that use it', async ({task}) => {
  const variable: string = await ann.evaluate(
    () => (window as any).ScratchBlocks.getMainWorkspace().createVariable('speed').id
  );
  await meet();
  await editSprite(ben, `${task.id} 2`);
  await settle(ben);
  await build(ben, `<block type="data_showvariable"><field name="VARIABLE" id="${variable}">speed</field></block>`);
  await meet();
  // Ann deletes from the sprite in which nothing uses the variable; the use is only in ben's.
  await ann.evaluate(id => (window as any).ScratchBlocks.getMainWorkspace().deleteVariableById(id), variable);
  await meet();
  expect(await scripts(ben)).toEqual(['data_showvariable']);
  // The variable is looked up under its old id, to which ben's field refers; a new one of the same
  // name would not do.
  expect(await ann.evaluate(id => !!window.vm!.runtime.getTargetForStage()!.variables[id], variable)).toBe(true);
});

test('a comment that another member writes on a new block comes back with it', async () => {
  const id = await build(ann, '<block type="looks_cleargraphiceffects" x="300" y="200"/>');
  await meet();
  await ben.evaluate(blockId => {
    const block = (window as any).ScratchBlocks.getMainWorkspace().getBlockById(blockId);
    block.setCommentText('Why?');
  }, id);
  await meet();
  const comments = (): Promise<string[]> =>
    ben.evaluate(() => Object.values(window.vm!.editingTarget!.comments).map(({text}) => text));
  await undo(ann);
  expect(await comments()).toEqual([]);
  await undo(ann, 'Control+Shift+z');
  // The text was never part of ann's own step, so redo has to bring back more than she once built.
  expect(await comments()).toEqual(['Why?']);
});

test('a block that one drops in the moment in which a costume of another arrives is there for both', async () => {
  await ben.evaluate(() => {
    const {runtime} = window.vm!;
    // Wraps one call: the function it hands out first drops a block into ben's workspace and then
    // applies the incoming work. The original is put back at that moment, so this happens once.
    const keep = runtime.keepChangeSource.bind(runtime);
    runtime.keepChangeSource = () => {
      const apply = keep();
      return work => {
        (window as any).ScratchBlocks.getMainWorkspace().newBlock('looks_cleargraphiceffects').initSvg();
        runtime.keepChangeSource = keep;
        return apply(work);
      };
    };
  });
  await ann.evaluate(() => window.vm!.duplicateCostume(0));
  // Waiting for the block on ann's page comes first, because before the costume arrives the
  // projects could already be equal and meet would pass too early.
  await expect.poll(() => scripts(ann)).toContain('looks_cleargraphiceffects');
  await meet();
});

test('of two comments that are written on one block at once, one stays there and the other lies free', async () => {
  const id = await build(ann, '<block type="looks_cleargraphiceffects" x="300" y="200"/>');
  await meet();
  const write = ([blockId, text]: string[]): void =>
    (window as any).ScratchBlocks.getMainWorkspace().getBlockById(blockId).setCommentText(text);
  // Sent together, so neither page has seen the other's comment when it writes its own.
  await Promise.all([ann.evaluate(write, [id, 'Ann']), ben.evaluate(write, [id, 'Ben'])]);
  await meet();
  const shown = (page: Page): Promise<string[]> =>
    page.evaluate(() =>
      (window as any).ScratchBlocks.getMainWorkspace()
        .getTopComments()
        .map((comment: any) => `${comment.getText()} ${comment.blockId}`)
        .sort()
    );
  const [first, second] = await Promise.all([ann, ben].map(shown));
  expect(first).toEqual(second);
  // Either member may win, but both pages have to agree. A comment that lies free has null as its
  // blockId.
  expect([
    [`Ann ${id}`, 'Ben null'],
    ['Ann null', `Ben ${id}`]
  ]).toContainEqual(first);
});

test('a block that has lost its place to another one follows that script also while the own edits are on their way', async () => {
  // What ben sends waits.
  await ben.evaluate(() => {
    // Patching the prototype catches every data channel of the page. Each call keeps its channel
    // and arguments, so release can send them in the original order.
    const {prototype} = RTCDataChannel;
    const {send} = prototype;
    const waiting: Array<() => void> = [];
    prototype.send = function (...args: [any]) {
      waiting.push(() => send.apply(this, args));
    };
    Object.assign(window, {
      release() {
        prototype.send = send;
        for (const go of waiting) go();
      }
    });
  });
  // Gives a number only for a block that exists and has no parent, so polling for one waits until
  // the block lies free.
  const shown = (type: string): Promise<unknown> =>
    ben.evaluate(wanted => {
      const blocks = (window as any).ScratchBlocks.getMainWorkspace().getAllBlocks();
      const block = blocks.find((one: any) => one.type === wanted);
      return block && !block.getParent() && Math.round(block.getRelativeToSurfaceXY().x);
    }, type);
  // Nothing can follow the one that comes first.
  await dragFromPalette(ben, 'motion_ifonedgebounce', 'looks_nextcostume');
  await dragFromPalette(ann, 'control_delete_this_clone', 'looks_nextcostume');
  await expect.poll(() => shown('control_delete_this_clone')).toEqual(expect.any(Number));
  const {x, y} = await findBlock(ann, 'looks_hide');
  // Dragging the top block takes the whole script along while ben's edits are still held back.
  await drag(ann, {x, y}, {x: x + 150, y: y + 200});
  await settle(ben);
  // Checked before the release: ben's page has to be consistent already, not only after his edits
  // have gone out.
  expect(await difference(ben)).toBe('');
  await ben.evaluate(() => (window as any).release());
  await meet();
});
