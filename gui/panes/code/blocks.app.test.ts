/*
 * Drives the built editor in a browser and checks that scripts, variables, custom blocks and the
 * palette agree with the project in the virtual machine, whether the user, another person or the
 * test itself makes the edit. One server is started for all tests, while each test opens its own
 * pages and closes them at its end. Functions given to `evaluate` run inside the page, so they
 * reach its globals and what is passed to them, but none of the variables around them here. Edits
 * need a moment to travel between the code area and the virtual machine, so tests call `settle` or
 * poll before they compare both sides. Where both steps share a single `evaluate`, or nothing
 * waits between them, the missing pause is what is being tested.
 */
import type {Locator, Page} from 'playwright-core';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {addSprite, difference, drag, dragFromPalette, editSprite, findBlock, settle} from '../../testing/code-area';
import {loadSmallProject} from '../../testing/small-project';

/**
 * Assigned in `beforeAll`, so it has no value yet while the tests are being declared. Helpers may
 * read it inside a function that a test calls, but not at the top level.
 */
let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
// The arrow function puts off reading `built` until the tests are over. Passing `built.close`
// itself would read it at declaration, when it is still undefined.
afterAll(() => built.close());

/**
 * Both permissions are granted beforehand because nobody is there to answer a prompt. Tests read
 * and write the clipboard from page code, and `systemBlocksClipboard` stops writing copied blocks
 * once a write fails and the permission turns out not to be granted.
 */
const openPage = (): Promise<Page> => built.open({permissions: ['clipboard-read', 'clipboard-write']});
/**
 * Picks a category through the library instead of clicking it. The id is handed over as an
 * argument because the inner function is sent to the page as text and cannot see `id`.
 */
const category = (page: Page, id: string): Promise<void> =>
  page.evaluate(name => {
    (window as any).ScratchBlocks.getMainWorkspace().getToolbox().setSelectedCategoryById(name);
  }, id);
/**
 * Lists the blocks of a sprite from the virtual machine, not from what is drawn, so it works for
 * sprites that are not shown. Shadow blocks are dropped: a sprite with `walker` gives three
 * opcodes, although the number in its last block is stored as a block too.
 */
const opcodes = (page: Page, sprite: string): Promise<string[]> =>
  page.evaluate(
    name =>
      Object.values(window.vm!.runtime.getSpriteTargetByName(name)!.blocks._blocks).flatMap(({opcode, shadow}) =>
        shadow ? [] : opcode
      ),
    sprite
  );

/**
 * Makes one block as a saved project holds it. `topLevel` follows from the missing parent, but
 * links are not checked: whoever names a `next` must give that block the matching `parent`.
 * Callers spread the result and put their own keys after it to replace `shadow`, `fields` or `y`.
 */
const block = (opcode: string, parent: string | null, next: string | null, inputs = {}, x = 40, y = 40) => ({
  opcode,
  next,
  parent,
  inputs,
  fields: {},
  shadow: false,
  topLevel: parent === null,
  x,
  y
});
/**
 * The loop has no `next`, as the moving block hangs in its SUBSTACK and names the loop as its
 * parent. It moves by '0' at first, so the sprite stands still until a test types another number.
 */
const walker = {
  flag: block('event_whenflagclicked', null, 'loop'),
  loop: block('control_forever', 'flag', null, {SUBSTACK: [2, 'move']}),
  move: block('motion_changexby', 'loop', null, {DX: [1, [4, '0']]})
};
/** Scripts of ten stacked blocks. */
const manyScripts = (count: number) =>
  Object.fromEntries(
    Array.from({length: count}, (_, script) =>
      Array.from(
        {length: 10},
        (__, i) =>
          [
            `${script}/${i}`,
            i === 0
              ? block(
                  'event_whenflagclicked',
                  null,
                  `${script}/1`,
                  {},
                  (script % 10) * 300,
                  Math.floor(script / 10) * 500
                )
              : block('motion_movesteps', `${script}/${i - 1}`, i < 9 ? `${script}/${i + 1}` : null, {
                  STEPS: [1, [4, String(i)]]
                })
          ] as const
      )
    ).flat()
  );

describe('a project that runs', () => {
  it('has every edit at once', async () => {
    const page = await openPage();
    await addSprite(page, 'Diver', walker);
    const run = () => page.evaluate(() => window.vm!.greenFlag());
    // Tells whether a script is moving the sprite, by comparing its x before and after 200
    // milliseconds. The wait happens inside the page, so the time that calls between test and
    // browser take does not count.
    const moves = () =>
      page.evaluate(async () => {
        const {x} = window.vm!.editingTarget!;
        await new Promise(resolve => setTimeout(resolve, 200));
        return window.vm!.editingTarget!.x !== x;
      });

    const field = await findBlock(page, 'math_number');
    await page.mouse.click(field.x + 4, field.y);
    await page.keyboard.type('5');
    // There is no Enter and no `settle` after the typing: the field is still open when the flag is
    // clicked. The sprite moves only if starting the project first delivers the pending edit,
    // which is what the hook on `greenFlag` in `BlocksWorkspace` does through `flush`.
    await run();
    expect([await moves(), await difference(page)]).toEqual([true, '']);
    await page.keyboard.press('Escape');
    await settle(page);
    await run();
    // Escape takes the typed 5 back although the project has already run with it. The sprite
    // stands still again, so the virtual machine must have heard of the return to 0 as well.
    expect([await moves(), await difference(page)]).toEqual([false, '']);

    // Saving, opening and finding work while a field is open, which then hands over what was typed.
    await page.mouse.click(field.x + 4, field.y);
    await page.keyboard.type('0');
    await page.keyboard.press('Control+f');
    await settle(page);
    // The shortcut has to work although a number field has the focus, and the typed 0 must have
    // reached the virtual machine by the time the find box takes over.
    expect(await page.evaluate(() => document.activeElement?.id)).toBe('kq-find-input');
    expect(await difference(page)).toBe('');
    await page.keyboard.press('Escape');

    await category(page, 'variables');
    await page.getByText('Make a Variable').click();
    await page.getByLabel('New variable name:').fill('pearls');
    await page.getByLabel('For this sprite only').click();
    await page.keyboard.press('Enter');
    await settle(page);
    await dragFromPalette(page, 'data_changevariableby', 'motion_changexby');
    expect(await difference(page)).toBe('');
    await run();
    // The new block was dropped at the moving block inside the endless loop. Waiting for more than
    // 3 rather than for any change shows that it runs again and again, if each run adds 1.
    await page.waitForFunction(() => Number(Object.values(window.vm!.editingTarget!.variables)[0]?.value) > 3);

    // Undo comes first and redo second, so the block is back after the loop. The check for its
    // opcode below depends on that order.
    for (const keys of ['Control+z', 'Control+Shift+z']) {
      await page.keyboard.press(keys);
      expect(await difference(page)).toBe('');
    }
    expect(await opcodes(page, 'Diver')).toContain('data_changevariableby');

    const flag = await findBlock(page, 'event_whenflagclicked');
    await page.mouse.click(flag.x, flag.y, {button: 'right'});
    await page.getByText('Add Comment').click();
    // Text is set and the project written in one go, so no timer can run in between. The words are
    // saved only if writing first asks open comments for what was typed, as `flush` does with
    // `reportTyping`.
    const saved = await page.locator('.scratchCommentBody textarea').evaluate((area: HTMLTextAreaElement) => {
      area.value = 'last words';
      area.dispatchEvent(new Event('input'));
      return window.vm!.toJSON();
    });
    expect(saved).toContain('last words');
    // `dispatchEvent` returns false when a listener has cancelled the event. The negation
    // therefore gives true when the page wants to keep the user from leaving with unsaved changes.
    const isHeld = () => page.evaluate(() => !window.dispatchEvent(new Event('beforeunload', {cancelable: true})));
    await page.evaluate(() =>
      window.ReduxStore!.dispatch({type: 'scratch-gui/project-changed/SET_PROJECT_CHANGED', changed: false})
    );
    expect(await isHeld()).toBe(false);
    await page.keyboard.type('!');
    // The store was told just before that nothing had changed, and one more character in the open
    // comment must turn that round. There is no `settle` here, so the page has to know of the edit
    // by the time it is asked.
    expect(await isHeld()).toBe(true);
    await page.close();
  });

  it('asks about the sprite that is edited, and nothing more once another one is', async () => {
    const page = await openPage();
    // Both blocks use the same variable, so deleting it has to remove two scripts. The second one
    // stands 100 lower to keep them apart.
    const uses = {
      one: block('data_showvariable', null, null),
      two: block('data_hidevariable', null, null, {}, 40, 140)
    };
    for (const use of Object.values(uses)) Object.assign(use, {fields: {VARIABLE: ['depth', 'v']}});
    // `createVariable` of a target takes the id first and the name second, while the field above
    // has them the other way round: 'depth' is the name and 'v' the id. The variable exists before
    // the sprites do, so both refer to the one on the stage.
    await page.evaluate(() => window.vm!.runtime.getTargetForStage()!.createVariable('v', 'depth', '', false));
    await addSprite(page, 'Crab', uses);
    await addSprite(page, 'Diver', uses);
    await category(page, 'variables');
    // Waits first, because choosing another sprite redraws the palette and a reporter found too
    // early would no longer be where the mouse clicks.
    const ask = async (entry: string): Promise<void> => {
      await settle(page);
      const reporter = await findBlock(page, 'data_variable', 'palette');
      await page.mouse.click(reporter.x, reporter.y, {button: 'right'});
      await page.getByRole('menuitem', {name: entry}).click();
    };
    // A window that is `inert` does not count as open, so a count of 0 means that no question can
    // still be answered.
    const questions = page.locator('.modal-window:not([inert])');
    // Four ways to open a window, each of which must close when another sprite is chosen. The last
    // one leaves the palette at the custom blocks, which is why the variables are chosen again
    // after the loop.
    for (const open of [
      () => ask('Delete the'),
      () => ask('Rename'),
      () => page.evaluate(() => (window as any).ScratchBlocks.dialog.alert('Taken')),
      async () => {
        await category(page, 'myBlocks');
        await page.getByText('Make a Block').click();
      }
    ]) {
      await open();
      await questions.waitFor();
      // An answer given now would concern a sprite that is no longer shown. Going back to Diver
      // afterwards gives each round the same start.
      await editSprite(page, 'Crab');
      await expect.poll(() => questions.count()).toBe(0);
      await editSprite(page, 'Diver');
    }
    await category(page, 'variables');
    await ask('Delete the');
    await page.keyboard.press('Enter');
    // Enter alone does not delete: both blocks are still there, and the question has to be asked
    // again. The click on the button then removes the variable with its two uses.
    expect(await opcodes(page, 'Diver')).toHaveLength(2);
    await ask('Delete the');
    await page.getByRole('button', {name: 'Delete', exact: true}).click();
    await expect.poll(() => opcodes(page, 'Diver')).toEqual([]);
    await page.close();
  });

  it('gets custom blocks, but no two of one name', async () => {
    const page = await openPage();
    await addSprite(page, 'Diver');
    await category(page, 'myBlocks');
    await page.getByText('Make a Block').click();
    const ok = page.getByRole('button', {name: 'OK', exact: true});
    await settle(page);
    await page.keyboard.type('dive to');
    await page.getByText('number or text').click();
    await settle(page);
    await page.keyboard.type('depth');
    await page.getByTitle('Pen', {exact: true}).click();
    await page.getByLabel('Run without screen refresh').click();
    await ok.click();
    await settle(page);
    expect(await difference(page)).toBe('');
    // The name, the inputs and the colour of a custom block are kept in the mutation of its
    // prototype, so that is the block to look for. The input typed as 'depth' appears in
    // `proccode` as %s and by name in `argumentnames`.
    const mutation = await page.evaluate(
      () =>
        Object.values(window.vm!.editingTarget!.blocks._blocks).find(({opcode}) => opcode === 'procedures_prototype')!
          .mutation
    );
    expect(mutation).toMatchObject({
      proccode: 'dive to %s',
      argumentnames: '["depth"]',
      warp: 'true',
      customcolor: '#0FBD8C'
    });

    await page.getByText('Make a Block').click();
    await settle(page);
    await page.keyboard.type(' ');
    await settle(page);
    // A blank is typed so that the name is not empty as text, yet it still does not count as a
    // name.
    expect(await ok.isEnabled()).toBe(false);
    await page.keyboard.type('Dive to');
    await settle(page);
    // 'Dive to' alone is free, because the existing block is 'dive to %s' with its input. Adding
    // an input below makes both the same but for the capital letter, and then the name is refused.
    expect(await ok.isEnabled()).toBe(true);
    await page.getByText('number or text').click();
    await page.getByText('A block with this name already exists').waitFor();
    expect(await ok.isEnabled()).toBe(false);
    await page.getByRole('button', {name: 'Cancel'}).click();
    // The name that every new block begins with is taken once, too.
    for (const isFree of [true, false]) {
      await page.getByText('Make a Block').first().click();
      await settle(page);
      // In the first round the suggested name is free and OK makes a block of it. In the second
      // the same suggestion is taken, so the window has to begin with OK disabled and is left by
      // Cancel.
      expect(await ok.isEnabled()).toBe(isFree);
      await page.getByRole('button', {name: isFree ? 'OK' : 'Cancel', exact: true}).click();
      await settle(page);
    }
    // Somebody else takes the name while it is being typed.
    await page.getByText('Make a Block').first().click();
    await settle(page);
    await page.keyboard.type('swim');
    await settle(page);
    await page.evaluate(() => {
      const {blocks} = window.vm!.editingTarget!;
      const shape = {next: null, parent: null, fields: {}, inputs: {}, shadow: true, topLevel: false, x: 0, y: 0};
      const mutation = {tagName: 'mutation', children: [], proccode: 'swim'};
      // The prototype is put into the virtual machine directly, past the open window, after the
      // name 'swim' had been accepted there. Pressing OK must therefore check the name once more
      // instead of relying on the check made while typing.
      blocks.createBlocks([{...shape, id: 'theirs', opcode: 'procedures_prototype', mutation}]);
    });
    await ok.click();
    await page.getByText('A block with this name already exists').waitFor();
    await page.close();
  });

  it('gets custom blocks that were written by keys alone', async () => {
    const page = await openPage();
    await addSprite(page, 'Diver');
    // A window that a block's menu has opened leads back to the block.
    await page.getByRole('tree', {name: 'Scripts: none yet'}).focus();
    await page.keyboard.press('Enter');
    await page.keyboard.type('broadcast');
    for (const key of ['Enter', 'ArrowRight', 'Enter', 'ArrowDown', 'Enter']) await page.keyboard.press(key);
    await page.getByRole('dialog', {name: 'New Message'}).waitFor();
    await page.keyboard.type('up');
    await page.keyboard.press('Enter');
    // Requiring `:focus` makes this a check of where the keys go after the window has closed, not
    // just of whether the block exists. It waits for 'attached' because the element need not be
    // visible.
    const field = page.getByRole('button', {name: 'broadcast up'}).and(page.locator(':focus'));
    await field.waitFor({state: 'attached'});
    await page.keyboard.press('Control+z');
    // Settles once after the whole row of keys, not between them, so the keys follow each other as
    // they do with a quick typist.
    const press = async (...keys: string[]): Promise<void> => {
      for (const key of keys) await page.keyboard.press(key);
      await settle(page);
    };
    await category(page, 'myBlocks');
    await page.getByText('Make a Block').click();
    await page.getByRole('textbox', {name: 'Text on the block'}).waitFor();
    await settle(page);
    await page.keyboard.type('dive');
    await press('Tab', 'Enter');
    await page.getByRole('textbox', {name: 'Name of an input: number or text'}).waitFor();
    await page.keyboard.type('depth');
    await page.getByRole('button', {name: 'plain text'}).press('Enter');
    await settle(page);
    // Past the button that removes the input, into the label before it
    await press('Shift+Tab', 'Shift+Tab');
    await page.keyboard.type('sink');
    await page.getByRole('button', {name: 'boolean'}).focus();
    await press('Shift+Tab', 'Shift+Tab', 'Tab');
    const remove = page.getByRole('button', {name: 'Remove from the block'}).and(page.locator(':focus'));
    await remove.waitFor();
    await press('Escape', 'Tab');
    await remove.press('Enter');
    await page.getByRole('button', {name: 'OK', exact: true}).press('Enter');
    await settle(page);
    // Blocks without a mutation add nothing to the list. The comparison below thus also shows that
    // exactly one block of the sprite has a `proccode`.
    const codes = await page.evaluate(() =>
      Object.values(window.vm!.editingTarget!.blocks._blocks).flatMap(({mutation}) => mutation?.proccode ?? [])
    );
    // The label typed as 'dive' now reads 'sink', the input is still there as %s, and the plain
    // text behind it was removed by its button. Any label left over would show up in this text.
    expect(codes).toEqual(['sink %s']);
    await page.close();
  });

  it('shares custom blocks among all sprites, wherever they are made and edited', async () => {
    const page = await openPage();
    await addSprite(page, 'Crab');
    await addSprite(page, 'Diver');
    const pressed = (text: string) => page.getByRole('button', {name: text, exact: true}).click();
    // Reads the calls that the palette offers for the sprite being shown. The filter keeps those
    // that begin with 'dive', so other calls in the palette do not disturb the comparison.
    const ofPalette = () =>
      page.evaluate(() =>
        (window as any).ScratchBlocks.getMainWorkspace()
          .getFlyout()
          .getWorkspace()
          .getBlocksByType('procedures_call')
          .map((call: any) => call.getProcCode())
          .filter((code: string) => code.startsWith('dive'))
      );
    const edit = async (sprite: string): Promise<void> => {
      await editSprite(page, sprite);
      await settle(page);
      const {x, y} = await findBlock(page, 'procedures_call', 'palette');
      await page.mouse.click(x, y, {button: 'right'});
      await page.getByRole('menuitem', {name: 'Edit'}).click();
      await settle(page);
    };
    // Shared definitions are kept among the blocks of the stage. The whole code has to match,
    // inputs included: 'dive' is no longer found once the block has become 'dive %s'.
    const isOnStage = (name: string) =>
      page.evaluate(code => !!window.vm!.runtime.getTargetForStage()!.blocks.getProcedureDefinition(code), name);

    await category(page, 'myBlocks');
    await page.getByText('Make a Block').click();
    await settle(page);
    await page.keyboard.type('dive');
    await pressed('OK');
    await settle(page);
    const definition = await findBlock(page, 'procedures_definition');
    await page.mouse.click(definition.x, definition.y, {button: 'right'});
    await page.getByText('Add Comment').click();
    await page.locator('.scratchCommentText:focus').pressSequentially('for everybody');
    await edit('Diver');
    await page.getByText('Make this block global').click();
    await pressed('OK');
    await settle(page);
    // Sharing moves the definition and does not copy it: the stage has it, Diver has no blocks
    // left, and the palette still offers the call once.
    expect([await isOnStage('dive'), await opcodes(page, 'Diver'), await ofPalette()]).toEqual([true, [], ['dive']]);
    // The comment was attached to the definition, so it has to move to the stage with it.
    expect(
      await page.evaluate(() => Object.values(window.vm!.runtime.getTargetForStage()!.comments).map(({text}) => text))
    ).toEqual(['for everybody']);

    // This call in Diver matters twice. It must follow when the block is edited from another
    // sprite, and later it is the use that keeps the definition from being taken away.
    await dragFromPalette(page, 'procedures_call', {x: 600, y: 300});
    await edit('Crab');
    await page.getByText('number or text').click();
    await settle(page);
    await page.keyboard.type('depth');
    await pressed('OK');
    await settle(page);
    expect(await ofPalette()).toEqual(['dive %s']);
    await page.keyboard.press('Control+z');
    await settle(page);
    // Undo is pressed in Crab, while the definition that changes belongs to the stage. It takes
    // back the input but not the sharing, which was done in an earlier step.
    expect([await isOnStage('dive'), await ofPalette()]).toEqual([true, ['dive']]);
    await page.keyboard.press('Control+Shift+z');
    await settle(page);
    await editSprite(page, 'Diver');
    await settle(page);
    expect([await difference(page), await ofPalette()]).toEqual(['', ['dive %s']]);
    // The new input can be typed in.
    const field = await findBlock(page, 'text');
    await page.mouse.click(field.x, field.y);
    await page.keyboard.type('9');
    await page.keyboard.press('Enter');
    expect(await difference(page)).toBe('');

    // Where a call is in sight, every box belongs to an input.
    const looseBoxes = () =>
      page.evaluate(() => {
        // Collects the shadows that inputs refer to and counts those that none does. If two inputs
        // hold the boxes a and b while a third box c is still stored, the result is 1, which means
        // that an edit left c behind.
        const blocks = Object.values(window.vm!.runtime.getSpriteTargetByName('Diver')!.blocks._blocks);
        const held = new Set(blocks.flatMap(({inputs}) => Object.values(inputs).map(({shadow}) => shadow)));
        return blocks.filter(({id, shadow}) => shadow && !held.has(id)).length;
      });
    await edit('Diver');
    await page.getByText('number or text').click();
    await settle(page);
    await page.keyboard.type('speed');
    await pressed('OK');
    await settle(page);
    expect([await difference(page), await ofPalette(), await looseBoxes()]).toEqual(['', ['dive %s %s'], 0]);
    // Goes back, forth and back again, because a box could get lost or doubled in either
    // direction. It ends at 'dive %s', the code for which the end of this test asks the stage.
    for (const [keys, code] of [
      ['Control+z', 'dive %s'],
      ['Control+Shift+z', 'dive %s %s'],
      ['Control+z', 'dive %s']
    ]) {
      await page.keyboard.press(keys);
      await settle(page);
      expect([await difference(page), await ofPalette(), await looseBoxes()]).toEqual(['', [code], 0]);
    }

    await edit('Crab');
    // The block is shared already, so this click takes the sharing away. That has to be refused
    // while Diver has a call, which would otherwise lose its definition.
    await page.getByText('Make this block global').click();
    await pressed('OK');
    const refusal = page.getByText('first remove all uses of the block');
    await refusal.waitFor();
    await pressed('OK');
    const call = await findBlock(page, 'procedures_call', 'palette');
    await page.mouse.click(call.x, call.y, {button: 'right'});
    await page.getByRole('menuitem', {name: 'Go to Definition'}).click();
    await settle(page);
    const shared = await findBlock(page, 'procedures_definition');
    await page.mouse.click(shared.x, shared.y);
    // Deleting the definition by key has to meet the same refusal as the window did, and the check
    // below makes sure that it is still on the stage.
    await page.keyboard.press('Delete');
    await refusal.waitFor();
    await pressed('OK');
    expect(await isOnStage('dive %s')).toBe(true);
    await page.close();
  });
});

it('undo gives the calls of other sprites back what was in an input that a shared block had lost', async () => {
  const page = await openPage();
  // What definition and calls have in common. The lists are texts in JSON, not arrays, and the id
  // 'depth' is also the key under which a call keeps its input.
  const signature = {
    tagName: 'mutation',
    children: [],
    proccode: 'dive %s',
    argumentids: '["depth"]',
    argumentnames: '["depth"]',
    argumentdefaults: '[""]',
    warp: 'false',
    global: 'true'
  };
  const call = (DEPTH: unknown) => ({...block('procedures_call', null, null, {depth: DEPTH}), mutation: signature});
  await addSprite(page, 'Crab', {typed: call([1, [10, '10']])});
  // Two kinds of content that removing the input could lose: a typed 10, and a timer block that
  // covers a typed 20.
  await addSprite(page, 'Diver', {
    typed: call([1, [10, '10']]),
    covered: {...call([3, 'timer', [10, '20']]), y: 200},
    timer: block('sensing_timer', 'covered', null)
  });
  await page.evaluate(async mutation => {
    const vm = window.vm!;
    const shape = {fields: {}, inputs: {}, next: null, parent: null, topLevel: false, x: 0, y: 0, shadow: false};
    // The prototype is itself the shadow in its input, so it is named both as the block that is
    // there and as the shadow below it.
    const custom_block = {name: 'custom_block', block: 'prototype', shadow: 'prototype'};
    vm.runtime.getTargetForStage()!.blocks.createBlocks([
      {...shape, id: 'definition', opcode: 'procedures_definition', topLevel: true, inputs: {custom_block}},
      {...shape, id: 'prototype', opcode: 'procedures_prototype', parent: 'definition', shadow: true, mutation}
    ]);
    // The sprite is chosen after the definition has been created past the code area, so that its
    // calls are drawn with the definition known. Crab is the one shown and Diver stays in the
    // background.
    vm.setEditingTarget(vm.runtime.getSpriteTargetByName('Crab')!.id);
  }, signature);
  await settle(page);
  // Writes each script of Diver as its opcode with the content of its input. A typed value gives
  // 'procedures_call(10)', a reporter 'procedures_call(sensing_timer)', and a block without that
  // input gives empty brackets.
  const held = () =>
    page.evaluate(() => {
      const {blocks} = window.vm!.runtime.getSpriteTargetByName('Diver')!;
      return blocks.getScripts().map(id => {
        const {opcode, inputs} = blocks.getBlock(id)!;
        const inside = blocks.getBlock(inputs.depth?.block);
        return `${opcode}(${inside?.fields.TEXT?.value ?? inside?.opcode ?? ''})`;
      });
    });
  const calls = ['procedures_call(10)', 'procedures_call(sensing_timer)'];
  expect(await held()).toEqual(calls);
  await page.evaluate(() => {
    const {Procedures} = (window as any).ScratchBlocks;
    const ask = Procedures.externalProcedureDefCallback;
    Procedures.externalProcedureDefCallback = (old: Element, done: (mutation: Element) => void) => {
      // The real callback is put back before anything else, so the replacement serves a single
      // edit. It answers at once with a signature without inputs, and no window has to be
      // operated.
      Procedures.externalProcedureDefCallback = ask;
      old.setAttribute('proccode', 'dive');
      for (const name of ['ids', 'names', 'defaults']) old.setAttribute(`argument${name}`, '[]');
      done(old);
    };
  });
  const {x, y} = await findBlock(page, 'procedures_call');
  await page.mouse.click(x, y, {button: 'right'});
  await page.getByRole('menuitem', {name: 'Edit'}).click();
  await settle(page);
  // Diver is not shown, yet its call has lost the input. The timer that was in it must remain as a
  // script of its own instead of vanishing.
  expect((await held()).toSorted()).toContain('sensing_timer()');
  await page.keyboard.press('Control+z');
  await settle(page);
  expect((await held()).toSorted()).toEqual(calls);
  expect(await difference(page)).toBe('');
  await page.keyboard.press('Control+Shift+z');
  await settle(page);
  // Redo takes the input away a second time, so what was in it must be kept again for this undo,
  // not just for the first one.
  await page.keyboard.press('Control+z');
  await settle(page);
  await editSprite(page, 'Diver');
  await settle(page);
  // Up to here Diver was changed in the background. It is shown now so that its drawn scripts are
  // compared with the project too.
  expect([(await held()).toSorted(), await difference(page)]).toEqual([calls, '']);
  await page.close();
});

describe('scripts', () => {
  it('go from window to window with their extensions, and no other text is taken for blocks', async () => {
    const page = await openPage();
    await addSprite(page, 'Diver');
    await page.getByText('Add Extension').click();
    await page.getByRole('button', {name: 'Pen', exact: true}).click();
    await page.getByRole('img', {name: 'Loaded'}).waitFor();
    await page.keyboard.press('Escape');
    await settle(page);
    await dragFromPalette(page, 'pen_penDown', {x: 450, y: 300});
    await dragFromPalette(page, 'pen_stamp', 'pen_penDown');
    const pen = await findBlock(page, 'pen_penDown');
    await page.mouse.click(pen.x, pen.y);
    await page.keyboard.press('Control+c');

    // A second page stands for another window. It has its own virtual machine, in which nobody has
    // added the pen, and shares just the system's clipboard with the first.
    const other = await openPage();
    await addSprite(other, 'Crab');
    const paste = async (): Promise<string[]> => {
      await other.keyboard.press('Control+v');
      await settle(other);
      expect(await difference(other)).toBe('');
      return opcodes(other, 'Crab');
    };
    const script = ['pen_penDown', 'pen_stamp'];
    expect(await paste()).toEqual(script);
    await other.evaluate(() => navigator.clipboard.writeText('<block type="looks_show"/>'));
    // Bare block XML is not accepted, so the library keeps the blocks it pasted last and pastes
    // them again. That is why the pen script is there twice and no 'looks_show' has come.
    expect(await paste()).toEqual([...script, ...script]);
    await other.evaluate(() => navigator.clipboard.writeText('<!--ovelt--><block type="looks_show"/>'));
    // The same block is accepted once the text begins with the mark that tells copied scripts from
    // other text. It becomes the library's own clipboard and adds one block.
    expect(await paste()).toEqual([...script, ...script, 'looks_show']);
    await other.close();
    await page.close();
  });

  it('name the same variable when they are pasted into another project, where its id stands for another one', async () => {
    const [page, other] = await Promise.all([openPage(), openPage()]);
    // Gives the variable the id 'first' in either project and then a name of its own. The id thus
    // means 'points' in one window and 'score' in the other, as happens with projects that began
    // alike.
    const call = (one: Page, name: string): Promise<void> =>
      one.evaluate(newName => {
        const workspace = (window as any).ScratchBlocks.getMainWorkspace();
        workspace.renameVariableById(workspace.createVariable('my variable', '', 'first').getId(), newName);
      }, name);
    await call(page, 'points');
    await call(other, 'score');
    await category(page, 'variables');
    await settle(page);
    await dragFromPalette(page, 'data_changevariableby', {x: 450, y: 300});
    const change = await findBlock(page, 'data_changevariableby');
    // Only the page in front may write to the clipboard.
    await page.bringToFront();
    await page.mouse.click(change.x, change.y);
    await page.keyboard.press('Control+c');
    // Copying writes to the system's clipboard without waiting for it. Going to the other window
    // before the text has arrived would paste something older.
    await page.waitForFunction(async () => (await navigator.clipboard.readText()).includes('data_changevariableby'));
    await other.bringToFront();
    // Shows the name written in the field next to the name of the variable that its id leads to.
    // If the id had been taken over unchanged, the other project would give 'points = score'.
    const used = (one: Page): Promise<string[]> =>
      one.evaluate(() => {
        const {editingTarget} = window.vm!;
        return Object.values(editingTarget!.blocks._blocks).flatMap(({fields: {VARIABLE}}) =>
          VARIABLE ? `${VARIABLE.value} = ${editingTarget!.lookupVariableById(VARIABLE.id!)!.name}` : []
        );
      });
    // Waits for one more block than before, because a paste first loads the extensions it needs
    // and inserts the blocks later.
    const paste = async (one: Page): Promise<void> => {
      const {length} = await used(one);
      await one.keyboard.press('Control+v');
      await expect.poll(async () => (await used(one)).length).toBe(length + 1);
    };
    await paste(other);
    await paste(other);
    // The first paste finds no 'points' and `adoptVariables` creates it, although the id 'first'
    // is known there as 'score'. The second paste finds that new variable by its name, so no other
    // one is made.
    expect(await used(other)).toEqual(['points = points', 'points = points']);
    // In its own project, the block goes on meaning its variable.
    await page.bringToFront();
    await call(page, 'coins');
    await paste(page);
    // The clipboard still says 'points', but its text is the one copied in this project. The
    // blocks are then not marked as foreign, and their id leads to the variable under its new
    // name.
    expect(await used(page)).toEqual(['coins = coins', 'coins = coins']);
    expect([await difference(page), await difference(other)]).toEqual(['', '']);
    await Promise.all([page.close(), other.close()]);
  });

  it('stay as they are while somebody copies and pastes text in a code editor above them', async () => {
    const page = await openPage();
    await addSprite(page, 'Diver', {show: block('looks_show', null, null)});
    const {x, y} = await findBlock(page, 'looks_show');
    await page.mouse.click(x, y);
    await page.keyboard.press('Control+c');
    await page.mouse.click(x, y, {button: 'right'});
    await page.getByRole('menuitem', {name: 'Inspect'}).click();
    await page.getByText('Block JSON').click();
    await page.locator('.monaco-editor .view-line').first().click();
    // The block copied before is still on the library's clipboard. A paste that got past the code
    // editor to the scripts could therefore add a second 'looks_show', which the last check would
    // find.
    for (const key of ['Control+a', 'Control+c', 'Control+v']) await page.keyboard.press(key);
    await settle(page);
    expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('"opcode": "looks_show"');
    expect(await opcodes(page, 'Diver')).toEqual(['looks_show']);
    await page.close();
  });

  it('take a variable of their sprite with them', async () => {
    const page = await openPage();
    const set = block('data_setvariableto', null, null, {VALUE: [1, [10, '0']]});
    await addSprite(page, 'Diver', {set: {...set, fields: {VARIABLE: ['air', 'air-id']}}});
    await page.evaluate(() => {
      const {editingTarget} = window.vm!;
      // Moves the variable from the stage to Diver under the same id, so that Crab cannot see it.
      // The refresh lets the code area notice what was changed past it.
      window.vm!.runtime.getTargetForStage()!.deleteVariable('air-id');
      editingTarget!.createVariable('air-id', 'air', '', false);
      window.vm!.refreshWorkspace();
    });
    const {x, y} = await findBlock(page, 'data_setvariableto');
    await page.mouse.click(x, y);
    await page.keyboard.press('Control+c');
    await addSprite(page, 'Crab');
    await page.keyboard.press('Control+v');
    await settle(page);
    expect(await difference(page)).toBe('');
    const owners = await page.evaluate(() =>
      window.vm!.runtime.targets.flatMap(target =>
        Object.values(target.variables).some(({name}) => name === 'air') ? target.getName() : []
      )
    );
    // Crab does not know the name, but another target has it, so `adoptVariables` creates a local
    // variable of that name. The stage must not be in this list, and Diver keeps its own.
    expect(owners).toEqual(['Diver', 'Crab']);
    await page.close();
  });

  it('bring back a variable that was deleted while another sprite was shown', async () => {
    const page = await openPage();
    const show = {...block('data_showvariable', null, null), fields: {VARIABLE: ['air', 'air-id']}};
    await addSprite(page, 'Diver', {show});
    await addSprite(page, 'Crab');
    await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().deleteVariableById('air-id'));
    await settle(page);
    // Makes sure that the variable is really gone before Diver is shown. Otherwise the next check
    // would pass without anything having been brought back.
    expect(await page.evaluate(() => window.vm!.runtime.getTargetForStage()!.variables['air-id'])).toBeUndefined();
    await editSprite(page, 'Diver');
    await settle(page);
    expect(await difference(page)).toBe('');

    // Also when they run, and undo finds it there.
    await editSprite(page, 'Crab');
    await settle(page);
    await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().deleteVariableById('air-id'));
    await settle(page);
    await page.evaluate(() => {
      const {runtime} = window.vm!;
      const diver = runtime.getSpriteTargetByName('Diver')!;
      // Starts the script of a sprite that is not shown. Running it must bring the variable back
      // just as showing the sprite did before.
      runtime.toggleScript(diver.blocks.getScripts()[0], {target: diver});
    });
    await settle(page);
    expect(await difference(page)).toBe('');
    await page.locator('.blocklyMainBackground').first().click();
    // The undo of the deletion comes when the variable already exists again. It must neither fail
    // nor create it twice.
    await page.keyboard.press('Control+z');
    await settle(page);
    expect(await difference(page)).toBe('');
    // The targets are the stage, Sprite1, Diver and Crab. One variable on the stage and none
    // elsewhere means that it came back for all sprites, and once.
    expect(
      await page.evaluate(() => window.vm!.runtime.targets.map(({variables}) => Object.values(variables).length))
    ).toEqual([1, 0, 0, 0]);
    await page.close();
  });

  it('know what was made or taken back right before the code area shows another sprite, or the same anew', async () => {
    const page = await openPage();
    await addSprite(page, 'Diver');
    // Edits and changes the sprite in one call, so the events of the edit are still waiting when
    // the next sprite is to be drawn. They must be delivered before that, or the code area would
    // be filled from an outdated project.
    const edit = (step: 'make' | 'undo', next: string) =>
      page.evaluate(
        ([what, sprite]) => {
          const workspace = (window as any).ScratchBlocks.getMainWorkspace();
          if (what === 'make') workspace.createVariable('air');
          else workspace.undo();
          window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName(sprite)!.id);
        },
        [step, next] as const
      );
    const names = () =>
      page.evaluate(() =>
        (window as any).ScratchBlocks.getMainWorkspace()
          .getVariableMap()
          .getAllVariables()
          .map(({name}: {name: string}) => name)
      );
    const before = await names();
    await edit('make', 'Sprite1');
    expect(await names()).toEqual([...before, 'air']);
    await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().createVariable('water'));
    await settle(page);
    await edit('undo', 'Diver');
    // 'water' was made for all sprites and taken back right before Diver was chosen. If the undo
    // came too late, the variable would still be listed here.
    expect(await names()).toEqual([...before, 'air']);
    expect(await difference(page)).toBe('');
    // So are comments and frames when the sprite is drawn anew.
    const counts = await page.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      workspace.addComment(null, null, 'note', {x: 300, y: 300}).fireCreated();
      workspace.addFrame(null, 'Frame', {x: 300, y: 600}).fireCreated();
      // The sprite is drawn anew from the project immediately after the comment and the frame were
      // made. Had the virtual machine not heard of them yet, the redrawing would wipe them out.
      window.vm!.refreshWorkspace();
      const {comments, frames} = window.vm!.editingTarget!;
      return [workspace.getTopComments(), [...workspace.frames_], comments, frames].map(all => Object.keys(all).length);
    });
    expect(counts).toEqual([1, 1, 1, 1]);
    // A variable that is deleted comes back for the sprite that uses it.
    const use = {...block('data_showvariable', null, null), fields: {VARIABLE: ['tide', 'tide']}};
    await addSprite(page, 'Reef', {use});
    await editSprite(page, 'Diver');
    await page.evaluate(() => {
      (window as any).ScratchBlocks.getMainWorkspace().deleteVariableById('tide');
      window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName('Reef')!.id);
    });
    // The deletion reaches the project before Reef is shown, and Reef still has a block that names
    // 'tide'. The variable is therefore back and stands last in the list.
    expect([await names(), await difference(page)]).toEqual([[...before, 'air', 'tide'], '']);
    await page.close();
  });

  it('bring variables into the palette, whose boxes undo ticks again', async () => {
    const page = await openPage();
    const ticked = page.locator('.blocklyFlyout .blocklyFlyoutCheckboxGroup.checked');
    const listed = () =>
      page.evaluate(() =>
        (window as any).ScratchBlocks.getMainWorkspace()
          .getFlyout()
          .getWorkspace()
          .getTopBlocks()
          .flatMap((top: any) => (top.type === 'data_variable' ? top.toString() : []))
      );
    await category(page, 'variables');
    expect(await listed()).toEqual([]);
    // The first palette has only the first categories.
    await settle(page);
    const forEach = await findBlock(page, 'control_for_each', 'palette');
    await page.mouse.click(forEach.x, forEach.y - forEach.height * 0.5);
    await expect.poll(listed).toEqual(['my variable']);
    await dragFromPalette(page, 'control_for_each', {x: 550, y: 300});
    await settle(page);
    expect([await listed(), await difference(page)]).toEqual([['my variable'], '']);
    // Dragging the block out creates no second variable: the stage has one and the sprite none.
    expect(await page.evaluate(() => window.vm!.runtime.targets.map(t => Object.keys(t.variables).length))).toEqual([
      1, 0
    ]);

    await category(page, 'variables');
    await page.getByText('Make a Variable').click();
    await page.keyboard.type('air');
    await page.keyboard.press('Enter');
    await expect.poll(() => ticked.count()).toBe(1);
    // The click on an empty place gives the keys back to the code area, so that undo acts on the
    // scripts.
    await page.mouse.click(600, 500);
    await page.keyboard.press('Control+z');
    await expect.poll(() => ticked.count()).toBe(0);
    await settle(page);
    await page.keyboard.press('Control+y');
    await expect.poll(() => ticked.count()).toBe(1);
    await page.close();
  });

  it('follow new names, also where a reporter covers the menu', async () => {
    const page = await openPage();
    // Makes two costume menus that differ just in the block they belong to. The first is visible
    // in its block, the second will lie under a reporter.
    const [name, covered] = ['free', 'covered'].map(parent => ({
      ...block('looks_costume', parent, null),
      shadow: true,
      fields: {COSTUME: ['backdrop1', null]}
    }));
    await addSprite(page, 'Diver', {
      free: block('looks_switchcostumeto', null, null, {COSTUME: [1, 'bare']}),
      bare: name,
      covered: block('looks_switchcostumeto', null, null, {COSTUME: [3, 'x', 'menu']}, 40, 140),
      menu: covered,
      x: block('motion_xposition', 'covered', null),
      of: {
        ...block('sensing_of', null, null, {OBJECT: [1, 'whose']}, 40, 240),
        fields: {PROPERTY: ['costume name', null]}
      },
      whose: {...block('sensing_of_object_menu', 'of', null), shadow: true, fields: {OBJECT: ['Diver', null]}}
    });
    await page.evaluate(() => {
      window.vm!.renameCostume(0, 'flippers');
      window.vm!.renameSprite(window.vm!.editingTarget!.id, 'Frog');
    });
    await settle(page);
    const {x, y} = await findBlock(page, 'motion_xposition');
    // The covered menu cannot be seen, so the reporter is pulled out of it. A menu that had missed
    // the new name would now come to light with 'backdrop1'.
    await drag(page, {x: x + 8, y: y - 2}, {x: 600, y: 500});
    await settle(page);
    const texts = await page.evaluate(() =>
      (window as any).ScratchBlocks.getMainWorkspace()
        .getTopBlocks(true)
        .map((top: any) => top.toString())
    );
    expect(texts).toEqual([
      'switch costume to flippers',
      'switch costume to flippers',
      'costume name of Frog',
      'x position'
    ]);
    // A block dragged out of the palette must name a costume that is there.
    const offered = (): Promise<string[]> =>
      page.evaluate(() =>
        (window as any).ScratchBlocks.getMainWorkspace()
          .getFlyout()
          .getWorkspace()
          .getAllBlocks()
          .filter(({type}: any) => type === 'looks_costume')
          .map((menu: any) => menu.getFieldValue('COSTUME'))
      );
    await expect.poll(offered).toEqual(['flippers']);
    await page.evaluate(() => window.vm!.duplicateCostume(0));
    // The palette has to offer the costume that the duplication has added, not the one it was
    // drawn with.
    await expect.poll(offered).toEqual(['flippers2']);
    // Also when that is the first thing that happens to a sprite after another one was shown.
    await editSprite(page, 'Sprite1');
    await settle(page);
    await editSprite(page, 'Frog');
    await settle(page);
    await page.evaluate(() => window.vm!.renameCostume(1, 'fins'));
    await expect.poll(offered).toEqual(['fins']);
    expect(await difference(page)).toBe('');
    await page.close();
  });

  it('stay whole however quickly large sprites are chosen, and while they load', async () => {
    const page = await openPage();
    await addSprite(page, 'Whale', manyScripts(600));
    await addSprite(page, 'Shark', manyScripts(200));
    await addSprite(page, 'Crab', walker);
    // Parses the project and keeps the targets alone, so that other parts of the file cannot make
    // two equal sets of sprites look different.
    const project = () => page.evaluate(() => JSON.stringify(JSON.parse(window.vm!.toJSON()).targets));
    const before = await project();
    // Three rounds through the three sprites, with pauses that grow from 0 to 80 milliseconds. The
    // next choice thus meets the drawing of a large sprite at different stages, and none of them
    // may change the project.
    for (let i = 0; i < 9; i++) {
      await editSprite(page, ['Whale', 'Shark', 'Crab'][i % 3]);
      await page.waitForTimeout(i * 10);
    }
    expect(await project()).toBe(before);

    await editSprite(page, 'Whale');
    // Proves that scripts are still waiting to be drawn. Without that, the drag below would not
    // test an edit during loading.
    expect(
      await page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().getDeferredScripts().size)
    ).toBeGreaterThan(0);
    await drag(page, await findBlock(page, 'event_whenflagclicked', 1), {x: 700, y: 600});
    await page.waitForFunction(() => (window as any).ScratchBlocks.getMainWorkspace().getDeferredScripts().size === 0);
    expect(await difference(page)).toBe('');

    // The last edit belongs to the sprite in which it was made.
    await editSprite(page, 'Crab');
    await page.evaluate(() => {
      // Disposes of the script with all that hangs on it and chooses Shark in the same call. The
      // pending deletion has to be applied to Crab: its 3 blocks are gone, while Shark keeps 200
      // scripts of 10, which makes 2000.
      (window as any).ScratchBlocks.getMainWorkspace().getTopBlocks(false)[0].dispose(false);
      window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName('Shark')!.id);
    });
    expect([(await opcodes(page, 'Crab')).length, (await opcodes(page, 'Shark')).length]).toEqual([0, 2000]);
    await page.close();
  });

  it('change by the hands of others, but not under a comment that is being written', async () => {
    const page = await openPage();
    await addSprite(page, 'Crab', {hide: block('looks_hide', null, 'show'), show: block('looks_show', 'hide', null)});
    await page.evaluate(() =>
      (window as any).ScratchBlocks.getMainWorkspace().getBlockById('hide').setCommentText('one')
    );
    await page.locator('.scratchCommentText').click();
    await page.keyboard.press('End');
    await page.keyboard.type(' and');
    await page.evaluate(() => {
      const {id} = window.vm!.editingTarget!;
      const next = {id: 'next', opcode: 'looks_nextcostume', inputs: {}, fields: {}, shadow: false, topLevel: true};
      window.vm!.replayScripts({blocks: [{...next, next: null, parent: null, x: 0, y: 0}], frames: []}, id);
      // The new block goes under 'hide', the very block whose comment has the cursor. Redrawing it
      // at once would close the comment in the middle of a sentence.
      window.vm!.replayScripts({type: 'move', blockId: 'next', newParentId: 'hide'}, id);
    });
    await settle(page);
    await page.keyboard.type(' two');
    await page.keyboard.press('Escape');
    await expect.poll(() => difference(page)).toBe('');
    const comments = await page.evaluate(() => Object.values(window.vm!.editingTarget!.comments).map(({text}) => text));
    // Both halves of the typing are in one comment, and the block of the others is there too.
    // Neither side's edit was dropped for the other.
    expect([comments, await opcodes(page, 'Crab')]).toEqual([
      ['one and two'],
      ['looks_hide', 'looks_show', 'looks_nextcostume']
    ]);
    await page.close();
  });

  it('are there when others have put a block in their place while the costumes were shown', async () => {
    const page = await openPage();
    await addSprite(page, 'Shark');
    await page.getByRole('tab', {name: 'Costumes'}).click();
    // So many that they are drawn once they are seen.
    const others = Array.from({length: 40}, (_, i) => [`${i}`, block('looks_hide', null, null, {}, 400, 60 * i)]);
    await addSprite(page, 'Crab', {
      hide: block('looks_hide', null, 'show'),
      show: block('looks_show', 'hide', null),
      next: block('looks_nextcostume', null, null, {}, 40, 300),
      ...Object.fromEntries(others)
    });
    // The block is moved between 'hide' and 'show' while the code area is hidden, and 'hide' may
    // not have been drawn by then. The edit must still be there when the tab is opened.
    await page.evaluate(() =>
      window.vm!.replayScripts({type: 'move', blockId: 'next', newParentId: 'hide'}, window.vm!.editingTarget!.id)
    );
    await settle(page);
    await page.getByRole('tab', {name: 'Code'}).click();
    await expect.poll(() => difference(page)).toBe('');
    await page.close();
  });

  it('lose nothing when a block is dropped that others have moved meanwhile, or where they have put another one', async () => {
    const page = await openPage();
    // What others do while the user holds "show" with what hangs on it, where that is dropped, and the scripts then.
    const cases: Array<[moved: string, to: string, target: string, scripts: string[]]> = [
      ['show', 'clear', 'looks_nextbackdrop', ['clear', 'hide', 'last show next']],
      ['next', 'clear', 'looks_cleargraphiceffects', ['clear next show', 'hide', 'last']],
      ['clear', 'hide', 'looks_hide', ['hide clear show next', 'last']]
    ];
    for (const [i, [blockId, newParentId, target, expected]] of cases.entries()) {
      await addSprite(page, `Crab ${i}`, {
        hide: block('looks_hide', null, 'show'),
        show: block('looks_show', 'hide', 'next'),
        next: block('looks_nextcostume', 'show', null),
        clear: block('looks_cleargraphiceffects', null, null, {}, 40, 300),
        last: block('looks_nextbackdrop', null, null, {}, 40, 400)
      });
      const {x, y} = await findBlock(page, 'looks_show');
      await page.mouse.move(x, y);
      await page.mouse.down();
      await page.mouse.move(x + 200, y + 20, {steps: 5});
      // This edit comes while the mouse button is held, so the virtual machine changes the very
      // scripts from which the user has just pulled a block.
      await page.evaluate(edit => window.vm!.replayScripts({type: 'move', ...edit}, window.vm!.editingTarget!.id), {
        blockId,
        newParentId
      });
      const above = await findBlock(page, target);
      await page.mouse.move(above.x + 2, above.y + above.height, {steps: 5});
      await page.mouse.up();
      await settle(page);
      const scripts = await page.evaluate(() => {
        const {blocks} = window.vm!.editingTarget!;
        // Follows `next` from the first block down and stops at null. A stack of clear, next and
        // show is thus read as 'clear next show'.
        const read = (id: string | null): string[] => (id ? [id, ...read(blocks.getBlock(id)!.next)] : []);
        return blocks.getScripts().map(id => read(id).join(' '));
      });
      // In the first case the user's drop decides, and 'show' ends under 'last'. In the other two,
      // the block that others put under the target stays right there and the dropped one follows
      // it, as in 'hide clear show next'. All five blocks are still present each time.
      expect(scripts.toSorted()).toEqual(expected);
      expect(await difference(page)).toBe('');
    }
    await page.close();
  });

  it('wait with the edits of others while a menu is open, or a value is being typed by keys alone', async () => {
    const page = await openPage();
    await addSprite(page, 'Crab', {
      move: block('motion_changexby', null, 'show', {DX: [1, [4, '10']]}),
      show: block('looks_show', 'move', null),
      hide: block('looks_hide', null, null, {}, 40, 300)
    });
    const replay = (...edits: object[]) =>
      page.evaluate(all => {
        for (const edit of all) window.vm!.replayScripts(edit as any, window.vm!.editingTarget!.id);
      }, edits);
    const {x, y} = await findBlock(page, 'motion_changexby');
    await page.mouse.click(x, y, {button: 'right'});
    // The menu is open, so `isHeld` is true and the deletion has to wait. Choosing an entry closes
    // the menu, after which the code area must catch up.
    await replay({type: 'delete', blockId: 'hide'});
    await settle(page);
    await page.getByRole('menuitem', {name: 'Copy', exact: true}).click();
    await expect.poll(() => difference(page)).toBe('');

    await page.getByRole('tree', {name: 'Scripts', exact: true}).focus();
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    await page.keyboard.type('1');
    const next = {id: 'next', opcode: 'looks_nextcostume', inputs: {}, fields: {}, shadow: false, topLevel: true};
    // The value is half typed when a block is inserted under the one that holds it. Should that
    // redraw the field, the 2 typed afterwards would be lost or start a new number.
    await replay(
      {blocks: [{...next, next: null, parent: null, x: 0, y: 0}], frames: []},
      {type: 'move', blockId: 'next', newParentId: 'move'}
    );
    await settle(page);
    await page.keyboard.type('2');
    await page.keyboard.press('Enter');
    await expect.poll(() => difference(page)).toBe('');
    const typed = await page.evaluate(() => {
      const {blocks} = window.vm!.editingTarget!;
      return blocks.getBlock(blocks.getBlock('move')!.inputs.DX.block)!.fields.NUM.value;
    });
    expect(typed).toBe('12');
    await page.close();
  });

  it('show what others do to variables, and to what the user has just covered or deleted', async () => {
    const page = await openPage();
    await addSprite(page, 'Crab', {
      move: block('motion_changexby', null, null, {DX: [3, 'sum', [4, '10']]}),
      sum: block('operator_add', 'move', null),
      wait: block('control_wait', null, null, {DURATION: [1, [4, '1']]}, 40, 300),
      join: block('operator_join', null, null, {}, 40, 500)
    });
    const replay = async (...edits: object[]): Promise<void> => {
      await page.evaluate(all => {
        for (const edit of all) window.vm!.replayScripts(edit as any, window.vm!.editingTarget!.id);
      }, edits);
      await settle(page);
    };
    const variable = {varId: 'v', varName: 'score', varType: '', isLocal: true, isCloud: false};
    await replay({type: 'var_create', ...variable});
    const newScope = {name: 'score', isLocal: false, isCloud: false};
    await replay({type: 'var_scope', varId: 'v', newScope}, {type: 'var_rename', varId: 'v', newName: 'points'});
    expect(await difference(page)).toBe('');

    const covered = await page.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      // As when the user drags it there.
      const [holder, sum] = ['move', 'sum'].map(id => workspace.getBlockById(id));
      sum.unplug();
      holder.getInput('DX').connection.connect(sum.outputConnection);
      workspace.getBlockById('wait').getInputTargetBlock('DURATION').setFieldValue('2', 'NUM');
      workspace.deleteVariableById('v');
      window.vm!.toJSON();
      // Putting the reporter back in may have left another box under it than before. Its id is
      // therefore read after writing the project has delivered all edits, and the others then
      // change that box.
      return window.vm!.editingTarget!.blocks.getBlock('move')!.inputs.DX.shadow!;
    });
    await replay({type: 'change', blockId: covered, element: 'field', name: 'NUM', newValue: '60'});
    expect(await difference(page)).toBe('');

    await page.evaluate(() => {
      const join = (window as any).ScratchBlocks.getMainWorkspace().getBlockById('join');
      // Opens the editor of one of the block's fields, so that the deletion that follows hits a
      // block in which something is being typed.
      [...join.getFields()].find(field => 'by' in field).showEditor_();
    });
    const former = '<block type="operator_join" id="join" x="40" y="500"/>';
    // The block is deleted and comes back under the same id. The open editor belongs to the old
    // one and must not keep the new one from being shown.
    await replay({type: 'delete', blockId: 'join'}, {type: 'create', blockId: 'join', ids: ['join'], xml: former});
    expect(await difference(page)).toBe('');

    // Somebody else still uses the variable that was deleted here.
    const field = {name: 'VARIABLE', id: 'v', value: 'points', variableType: ''};
    const show = {opcode: 'data_showvariable', inputs: {}, fields: {VARIABLE: field}, next: null, parent: null};
    await replay({blocks: [{...show, id: 'show', shadow: false, topLevel: true, x: 0, y: 0}], frames: []});
    await replay({type: 'delete', blockId: 'wait'}, {type: 'var_create', ...variable, varId: 'w', varName: 'other'});
    await replay({type: 'var_create', ...variable, isLocal: false});
    await page.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      // Undoes all that the user did, although others have since deleted, created or changed the
      // scope of the things concerned. What can no longer be undone as it was must still leave
      // code area and project alike.
      while (workspace.hasUndoStack()) workspace.undo(false);
    });
    await expect.poll(() => difference(page)).toBe('');
    await page.close();
  });

  it('are copied to the sprite on which they are dropped', async () => {
    const page = await openPage();
    await addSprite(page, 'Crab');
    await addSprite(page, 'Diver', walker);
    const tile = (await page.getByText('Crab', {exact: true}).boundingBox())!;
    // The point lies 15 above the name, on the sprite's tile itself. The position is taken before
    // the drag, because the tile has to be aimed at while the script is held.
    await drag(page, await findBlock(page, 'event_whenflagclicked'), {x: tile.x + 5, y: tile.y - 15});
    await settle(page);
    expect(await difference(page)).toBe('');
    expect(await opcodes(page, 'Crab')).toEqual(await opcodes(page, 'Diver'));

    // A duplicate is put down by a click, which is not for the tile or its bin.
    const shown = () =>
      page.evaluate(() => [window.vm!.editingTarget!.getName(), window.vm!.runtime.targets.length] as const);
    const before = await shown();
    // A duplicate sticks to the mouse without a button being held. The pointer is moved to the
    // middle of the given element and nothing is pressed, so the caller decides whether the copy
    // is put down or given up.
    const carryCopyTo = async (below: Locator): Promise<void> => {
      const script = await findBlock(page, 'event_whenflagclicked');
      await page.mouse.click(script.x, script.y, {button: 'right'});
      await page.getByRole('menuitem', {name: 'Duplicate'}).first().click();
      const {x, y, width, height} = (await below.boundingBox())!;
      await page.mouse.move(x + width / 2, y + height / 2, {steps: 5});
    };
    const crab = page.getByText('Crab', {exact: true});
    for (const below of [crab, page.getByRole('button', {name: 'delete'}).first()]) {
      await carryCopyTo(below);
      await page.mouse.down();
      await page.mouse.up();
      await settle(page);
    }
    // Escape takes it away instead.
    await carryCopyTo(crab);
    await page.keyboard.press('Escape');
    await settle(page);
    // The same sprite is shown and none has been deleted, so the clicks did not reach the tile or
    // the bin. Crab has 6 blocks, 3 from the first drop and 3 from a copy, and the one that Escape
    // took away adds none.
    expect([await shown(), (await opcodes(page, 'Crab')).length]).toEqual([before, 6]);
    // One out of the backpack may bring a variable for all sprites.
    await page.evaluate(async () => {
      const field = {name: 'VARIABLE', id: 'air-id', value: 'air', variableType: ''};
      const show = {opcode: 'data_showvariable', inputs: {}, fields: {VARIABLE: field}, next: null, parent: null};
      const blocks = [{...show, id: 'show', shadow: false, topLevel: true, x: 0, y: 0}];
      // The block names a variable that no sprite has yet. It arrives in a sprite that is not
      // shown, yet the code area must learn of the new variable, as it is for all sprites.
      await window.vm!.shareBlocksToTarget({blocks} as any, window.vm!.runtime.getSpriteTargetByName('Crab')!.id);
    });
    await settle(page);
    expect(await difference(page)).toBe('');
    await page.close();
  });
});

it('shows new variables on the stage, and brings a deleted sprite back to its place with them', async () => {
  const page = await openPage();
  await addSprite(page, 'Diver');
  await addSprite(page, 'Crab');
  await editSprite(page, 'Diver');
  await settle(page);
  await category(page, 'variables');
  await page.getByText('Make a Variable').click();
  await page.getByLabel('New variable name:').fill('air');
  await page.getByLabel('For this sprite only').click();
  await page.keyboard.press('Enter');
  await settle(page);
  // Holds the order of the sprites, the layer of Diver and the monitors with their visibility.
  // These are what deleting a sprite could upset beyond the sprite itself.
  const state = () =>
    page.evaluate(() => {
      const {runtime} = window.vm!;
      const names = runtime.targets.map(target => target.getName()).join();
      return [
        names,
        runtime.getSpriteTargetByName('Diver')?.getLayerOrder(),
        [...runtime.getMonitorState().values()].map(({spriteName, visible}) => `${spriteName} ${visible}`).join()
      ];
    });
  const before = await state();
  expect(before[2]).toBe('Diver true');
  // `deleteSprite` returns a function that brings the sprite back, and it is called at once.
  // Comparing the whole state then shows that its place, its layer and the monitor of its variable
  // have returned.
  await page.evaluate(() => window.vm!.deleteSprite(window.vm!.editingTarget!.id)!());
  expect(await state()).toEqual(before);
  await page.close();
});

it('begins with a folded frame where all scripts are in one', async () => {
  const page = await openPage();
  const frame = {title: 'parts', x: 20, y: 900, width: 400, height: 500, collapsed: true, blocks: ['show']};
  const show = block('looks_show', null, null, {}, 60, 1000);
  await loadSmallProject(page, {sprites: [{name: 'Crab', blocks: {show}, frames: {frame}}]});
  await editSprite(page, 'Crab');
  await settle(page);
  const bar = (await page.locator('.blocklyFrameTitle').boundingBox())!;
  // The script lies inside the folded frame, far down at 1000, so no visible block can lead the
  // view there. The title of the frame has to be within the code area nevertheless.
  expect(bar.y).toBeGreaterThan((await page.locator('.injectionDiv').boundingBox())!.y);
  await page.close();
});

it('shows the settings that are stored in the project while the code of the stage is open', async () => {
  const page = await openPage();
  await page.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.getTargetForStage()!.id));
  await settle(page);
  const comments = () => page.evaluate(() => [...document.querySelectorAll('textarea')].map(({value}) => value).join());
  // The first rate may create the comment that stores the settings. The second has to change the
  // one that is already on display.
  for (const framerate of [60, 90]) {
    await page.evaluate(rate => {
      window.vm!.setFramerate(rate);
      window.vm!.storeProjectOptions();
    }, framerate);
    await expect.poll(comments).toContain(`{"framerate":${framerate},`);
  }
  await page.close();
});

it('change their colours in place, those of extensions too', async () => {
  const page = await openPage();
  await page.evaluate(() => window.vm!.extensionManager.loadExtensionURL('pen'));
  await addSprite(page, 'Painter', {...walker, stamp: block('pen_stamp', null, null, {}, 300)});
  // Gathers what a change of colours may alter (fills, filter of the icon, folder of the arrow)
  // and what it must leave alone (view, number of different pictures). The folder is the last but
  // one part of the picture's address, as `mediaFolder` puts it before the file name.
  const looks = () =>
    page.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      const {scale, scrollX, scrollY} = workspace;
      const palette = workspace.getFlyout().getWorkspace();
      return {
        view: [scale, scrollX, scrollY],
        fills: [
          workspace.getBlockById('move'),
          workspace.getBlockById('stamp'),
          palette.getBlocksByType('pen_stamp')[0]
        ]
          .map(({svgPath_}) => svgPath_.getAttribute('fill'))
          .join(' '),
        icon: getComputedStyle(workspace.getBlockById('stamp').getSvgRoot().querySelector('image')).filter,
        pictures: new Set([...workspace.getCanvas().querySelectorAll('image')].map(image => image.href.baseVal)).size,
        arrow: workspace.getCanvas().querySelector('image[*|href*="repeat"]').href.baseVal.split('/').at(-2)
      };
    });
  const choose = async (blocks: string): Promise<void> => {
    await page.evaluate(id => {
      const store = window.ReduxStore!;
      const {theme} = store.getState().scratchGui.theme;
      store.dispatch({type: 'scratch-gui/theme/SET_THEME', theme: theme.set('blocks', id)});
    }, blocks);
    await settle(page);
  };
  // Leaves one step to undo and a view that is not the initial one. Rebuilding the workspace
  // instead of recolouring it would lose both.
  await drag(page, await findBlock(page, 'pen_stamp'), {x: 700, y: 500});
  await page.mouse.wheel(0, 30);
  await settle(page);
  const before = await looks();
  await choose('high-contrast');
  // Spreading `before` first means that the view and the number of pictures have to be the same as
  // ever. The two pen blocks share a colour, one among the scripts and one in the palette.
  expect(await looks()).toEqual({
    ...before,
    fills: '#80B5FF #13ECAF #13ECAF',
    icon: 'invert(1) hue-rotate(180deg)',
    arrow: 'high-contrast'
  });
  await choose('three');
  expect(await looks()).toEqual(before);
  await page.keyboard.press('Control+z');
  await settle(page);
  // The drag from before the two changes of colour can still be undone: the block is back at 300,
  // where it was created.
  expect(await page.evaluate(() => window.vm!.editingTarget!.blocks.getBlock('stamp')!.x)).toBe(300);
  await page.close();
});

it('keeps the place in the palette, and speaks another language at once', async () => {
  const page = await openPage();
  await addSprite(page, 'Diver');
  // The offset is rounded because a redrawn palette may stand a fraction of a pixel elsewhere.
  const state = () =>
    page.evaluate(() => {
      const toolbox = (window as any).ScratchBlocks.getMainWorkspace().getToolbox();
      return [toolbox.getSelectedCategoryId(), Math.round(toolbox.getCategoryScrollOffset())];
    });
  await findBlock(page, 'operator_random', 'palette');
  await settle(page);
  const before = await state();
  await page.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.getTargetForStage()!.id));
  await settle(page);
  expect(await state()).toEqual(before);
  // Whatever palettes came and went, monitors have their blocks and no others.
  const monitored = () =>
    page.evaluate(() => Object.values(window.vm!.runtime.monitorBlocks._blocks).map(({opcode}) => opcode));
  const first = await monitored();
  // One block that can be shown as a monitor and one that cannot: the list must be filled from the
  // palette, but not with everything in it.
  expect(first).toContain('motion_xposition');
  expect(first).not.toContain('motion_movesteps');
  for (const name of ['Sprite1', 'Diver']) {
    await editSprite(page, name);
    await settle(page);
  }
  expect(await monitored()).toEqual(first);
  await page.evaluate(() => window.ReduxStore!.dispatch({type: 'scratch-gui/locales/SELECT_LOCALE', locale: 'zh-cn'}));
  await page.locator('.blocklyFlyout').getByText('在').filter({visible: true}).first().waitFor();
  await page.close();
});

it('shows scripts and blocks of the palette for which a smaller window had no room', async () => {
  const page = await built.open({viewport: {width: 1280, height: 480}});
  const scripts = Array.from({length: 12}, (_, i) => [
    `${i}`,
    block('motion_ifonedgebounce', null, null, {}, 40, i * 100)
  ]);
  await addSprite(page, 'Diver', Object.fromEntries(scripts));
  await page.setViewportSize({width: 1280, height: 1300});
  // A block that is not displayed has no client rectangles, so this gives the types of those left
  // out. Of the palette just the first 20 are asked about, while the 12 scripts reach down to 1100
  // and did not fit the first height of 480.
  const missing = (): Promise<string[]> =>
    page.evaluate(() => {
      const main = (window as any).ScratchBlocks.getMainWorkspace();
      const code = main.getTopBlocks(true);
      const palette = main.getFlyout().getWorkspace().getTopBlocks(true).slice(0, 20);
      return [...code, ...palette].flatMap(one => (one.getSvgRoot().getClientRects().length ? [] : one.type));
    });
  await expect.poll(missing).toEqual([]);
  await page.close();
});
