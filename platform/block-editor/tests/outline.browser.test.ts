/*
 * Tests that scripts can be built, read, changed and run with the keyboard alone, and that a
 * screen reader would be told the right thing at each step. One page serves all tests, and a new
 * workspace is opened before each. The tests follow the focus: a key is pressed, and the role and
 * label of the focused element are compared with what should be announced. The resulting scripts
 * are read through the mouse helper, which also checks them against the block container. Steps
 * within a test build on one another, since both the focus and the scripts carry over.
 */
import type {BlockSvg} from 'blockly/core';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../testing/browser';
import {Hands} from './hands';

declare const window: {bench: typeof import('./page')};

let browser: BrowserBench;
let page: Page;
let hands: Hands;
beforeAll(async () => {
  browser = await startBrowserBench();
  page = await browser.open('platform/block-editor/tests/page.ts', {width: 1300, height: 800});
  hands = new Hands(page);
});
afterAll(() => browser.close());
// Gives every test an empty workspace and a new block container, while the page and the loaded
// library stay.
beforeEach(() => page.evaluate(() => window.bench.open()));

/**
 * What a screen reader would start from: the role and the label of the focused element. An element
 * without a role is written as "null", as the number editor is below.
 */
const said = (): Promise<string> =>
  page.evaluate(() => `${document.activeElement!.role} ${document.activeElement!.ariaLabel}`);
const press = async (...keys: string[]): Promise<string> => {
  for (const key of keys) await page.keyboard.press(key);
  return said();
};
/** Goes to the palette, finds a block by the letters with which it begins, and comes back with it. */
const add = async (text: string): Promise<string> => {
  // Relies on the focus being in the scripts, from where one step back leads to the palette. The
  // text must be enough to make the wanted block the one found.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.type(text);
  return press('Enter');
};

test('a script is built, read, changed and run without a mouse', async () => {
  // The third Tab reaches the tree of scripts, which says by its name that it is empty.
  expect(await press('Tab', 'Tab', 'Tab')).toBe('tree Scripts: none yet');
  expect(await add('when flag')).toBe('treeitem when flag clicked');
  await add('repeat 10');
  // From a block with a mouth, the arrow goes to the empty place inside it. What is added next
  // lands there and not below the block.
  await press('ArrowDown');
  expect(await add('move')).toBe('treeitem move 10 steps');
  // The right arrow goes from the block to its first input, and Enter opens the editor for it.
  expect(await press('ArrowRight', 'Enter')).toBe('null move 10');
  await page.keyboard.type('7');
  await press('Enter');
  // The focus comes back to the input only after the editor has closed, so this waits for the new
  // label instead of reading it at once.
  await page.waitForFunction(() => document.activeElement!.ariaLabel === 'move 7');
  await add('if empty then');
  expect(await press('ArrowRight')).toBe('button if empty');
  // With the focus on an input, an added block fills that input, and the input's label then speaks
  // the new content.
  expect(await add('mouse down')).toBe('button if mouse down?');
  expect(await press('ArrowDown')).toBe('treeitem inside if then empty');
  await add('say hello! for');
  await add('next costume');
  // Below the "if", not inside it
  await press('ArrowLeft');
  await add('turn cl');
  // One step left leads from the turn block out to the repeat, so wait and hide follow on the
  // outer level.
  await press('ArrowLeft');
  await add('wait');
  await add('hide');
  const script =
    'whenflagclicked repeat(10, movesteps(7) if(mousedown, sayforsecs(Hello!, 2) nextcostume) turnright(15)) wait(1) hide';
  expect(await hands.scripts()).toEqual([script]);
  // The accessibility tree is what assistive technology gets. Only lines that end in a level are
  // picked, which leaves out the inputs. The levels show the nesting: the say block is inside the
  // "if", which is inside the repeat, and so has level 3.
  const read = await page.getByRole('tree', {name: 'Scripts'}).ariaSnapshot();
  expect(read.match(/treeitem .*\]/g)).toEqual([
    'treeitem "when flag clicked" [level=1]',
    'treeitem "repeat 10" [level=1]',
    'treeitem "move 7 steps" [level=2]',
    'treeitem "if mouse down? then" [level=2]',
    'treeitem "say Hello! for 2 seconds" [level=3]',
    'treeitem "next costume" [level=3]',
    'treeitem "turn clockwise 15 degrees" [level=2]',
    'treeitem "wait 1 seconds" [level=1]',
    'treeitem "hide" [level=1]'
  ]);

  // Deleting the last block leaves the focus on the one before it.
  expect(await press('Delete')).toBe('treeitem wait 1 seconds');
  await press('Control+z');
  await page.evaluate(() => window.bench.settle());
  expect(await hands.scripts()).toEqual([script]);
  // The script has nine entries, so eight steps up are enough to get from the last to the first.
  for (let i = 0; i < 8; i++) await press('ArrowUp');
  expect(await said()).toBe('treeitem when flag clicked');
  await press('Enter');
  await page.evaluate(() => window.bench.settle());
  expect(await page.evaluate(() => window.bench.model.runtime.calls.at(-1)[0])).toBe('toggleScript');
  expect(await page.evaluate(() => window.bench.difference())).toBe('');

  // A menu gives the focus back, whether something was chosen or not.
  await add('go to random');
  // The first round leaves the menu with Escape after moving in it, so the old value must stay.
  // The second chooses the next entry.
  await press('ArrowRight', 'Enter', 'ArrowDown', 'Escape');
  await page.waitForFunction(() => document.activeElement!.ariaLabel === 'go to random position');
  await press('Enter', 'ArrowDown', 'Enter');
  await page.waitForFunction(() => document.activeElement!.ariaLabel === 'go to mouse-pointer');

  // After a press with the mouse, the keys are the project's again.
  await hands.click(await page.evaluate(() => window.bench.workspace.getBlocksByType('looks_hide')[0].id));
  // The listener is set after the click, so it hears just the keys pressed from here on. The list
  // is hung on the window because the next evaluation cannot reach this function's variables. The
  // length returned now shows that it began empty.
  const heard = await page.evaluate(() => {
    const keys: string[] = [];
    document.addEventListener('keydown', ({key, target}) => keys.push(`${key} ${target instanceof SVGElement}`));
    return (Object.assign(window, {keys}), keys.length);
  });
  await press('ArrowDown', 'Enter');
  // Both keys must arrive at the document, and from an SVG element, so the outline has not kept
  // them for itself.
  expect([heard, await page.evaluate(() => (window as any).keys)]).toEqual([0, ['ArrowDown true', 'Enter true']]);
});

test('blocks are moved, and the inputs of a definition used, without a mouse', async () => {
  const blocks =
    '<xml><block type="motion_movesteps" x="40" y="200"><value name="STEPS"><shadow type="math_number">' +
    '<field name="NUM">3</field></shadow></value><next><block type="looks_hide"><next><block type="looks_show"/>' +
    '</next></block></next></block>' +
    '<block type="procedures_definition" x="40" y="500"><value name="custom_block"><shadow type="procedures_prototype">' +
    '<mutation proccode="jump %s" argumentids="[&quot;a&quot;]" argumentnames="[&quot;height&quot;]" ' +
    'argumentdefaults="[&quot;&quot;]" warp="false" generateshadows="true"/></shadow></value></block></xml>';
  // The blocks go in through the workspace, so that the container learns of them by the events, as
  // it does with a user's own edits.
  await page.evaluate(xml => {
    const {library, workspace} = window.bench;
    library.Xml.domToWorkspace(library.Xml.textToDom(xml), workspace as any);
    return window.bench.settle();
  }, blocks);
  const first = 'movesteps(3) hide show';
  const definition = 'definition(height)';
  expect(await hands.scripts()).toEqual([first, definition]);

  await page.getByRole('tree', {name: 'Scripts', exact: true}).focus();
  // The focus begins at the first entry, so two steps down pass hide and reach show.
  expect(await press('ArrowDown', 'ArrowDown')).toBe('treeitem show');
  await hands.press('Control+x');
  expect(await said()).toBe('treeitem hide');
  // A pasted block goes below the focused one. From "move" this gives move, show, hide, a
  // different order from before the cut, so the paste cannot be mistaken for an undo.
  expect(await press('ArrowUp', 'Control+v')).toBe('treeitem show');
  expect(await hands.scripts()).toEqual(['movesteps(3) show hide', definition]);
  // The first undo takes back the paste alone. The block that was cut is still gone until the
  // second.
  await hands.press('Control+z');
  expect(await hands.scripts()).toEqual(['movesteps(3) hide', definition]);
  await hands.press('Control+z');

  // What undo takes away leaves the keyboard where it was, not at the top.
  expect(await press('ArrowDown')).toBe('treeitem show');
  await add('repeat 10');
  // The focus is put inside the new repeat on purpose, so that the undo removes the very place
  // where it is.
  expect(await press('ArrowDown')).toBe('treeitem inside repeat empty');
  await hands.press('Control+z');
  expect(await said()).toBe('treeitem show');

  // A window gives the focus back to the entry itself.
  await page.evaluate(() => {
    const entry = document.activeElement as HTMLElement;
    entry.blur();
    entry.focus();
  });
  await hands.press('Control+x');
  expect(await hands.scripts()).toEqual(['movesteps(3) hide', definition]);
  await hands.press('Control+z');

  // A hat that is pasted with its script goes on top of one without.
  const place = () =>
    page.evaluate(() => window.bench.workspace.getBlocksByType('motion_movesteps')[0].getRelativeToSurfaceXY());
  const before = await place();
  // The hat is to go above the whole script, so the focus first returns to the first entry.
  await press('Home', 'Shift+Tab');
  await page.keyboard.type('when flag');
  expect(await press('Enter')).toBe('treeitem when flag clicked');
  expect(await hands.scripts()).toEqual([`whenflagclicked ${first}`, definition]);
  // The old first block has not moved on the surface, so room for the hat was made above it.
  expect(await place()).toEqual(before);

  // Four steps pass move, hide and show and end at the definition, which shows that the arrows
  // lead from one script to the next.
  expect(await press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown')).toBe('treeitem define jump height');
  expect(await press('ArrowRight')).toBe('button jump height');
  // Delete must leave the definition's input alone, as the scripts compared below still contain
  // it. The input is then copied, three steps up pass show and hide to move, and the right arrow
  // enters its number input.
  await press('Delete', 'Control+c', 'ArrowUp', 'ArrowUp', 'ArrowUp', 'ArrowRight');
  expect(await press('Control+v')).toBe('button move height');
  expect(await hands.scripts()).toEqual([
    'whenflagclicked movesteps(reporter_string_number(height)) hide show',
    definition
  ]);

  // The value that the reporter covered is there again.
  await hands.press('Delete');
  expect(await said()).toBe('button move 3');
  // The restored number must also be editable again. Escape closes the editor, and the role tells
  // when the focus is back on the input.
  await press('Enter', 'Escape');
  await page.waitForFunction(() => document.activeElement!.role === 'button');
  // What says nothing by itself has a name, too.
  expect(await add('empty - empty')).toBe('button move empty - empty');
  // The arrows go through the inputs of the block just added, from the first value to the second
  // and on to the button that adds another.
  expect(await press('ArrowRight')).toBe('button empty');
  expect(await press('ArrowRight')).toBe('button - empty');
  expect(await press('ArrowRight')).toBe('button add input');

  // The place of the keyboard counts, not what a mouse pressed before.
  await hands.click(await page.evaluate(() => window.bench.workspace.getBlocksByType('looks_hide')[0].id));
  // The way back from a clicked block leads to that block's entry. Then the keyboard moves on to
  // show, and a trip to the palette and back must end there and not at hide again.
  expect(await press('Shift+Tab')).toBe('treeitem hide');
  expect(await press('ArrowDown', 'Shift+Tab', 'Tab')).toBe('treeitem show');

  // However quickly it is done
  const whole = await hands.scripts();
  // Both keys are sent in one go, with no frame between them. The focused element is read again
  // for the second, so the cut must already have moved the focus to an entry that hears the paste.
  // Show is cut, pasted below hide, and the script is as before.
  await page.evaluate(() => {
    for (const key of 'XV')
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', {keyCode: key.charCodeAt(0), ctrlKey: true, bubbles: true})
      );
  });
  expect(await hands.scripts()).toEqual(whole);

  // What a mouse pastes lies loose.
  const count = (await hands.scripts()).length;
  // Empty ground is clicked here, and the pasted block must become a script of its own, although
  // the keyboard still has a place in a script.
  await page.mouse.click(900, 700, {button: 'right'});
  await page.getByRole('menuitem', {name: 'Paste'}).click();
  expect(await hands.scripts()).toHaveLength(count + 1);
});

test('a block that is searched for joins where the user was last, unless that is gone', async () => {
  await page.evaluate(() => {
    const {library, workspace} = window.bench;
    const blocks =
      '<xml><block type="looks_show" id="show" x="40" y="40"/><block type="looks_hide" x="40" y="300"/></xml>';
    library.Xml.domToWorkspace(library.Xml.textToDom(blocks), workspace as any);
    return window.bench.settle();
  });
  // Taken before anything is added, to prove later that joining a block does not shift the one it
  // joins.
  const place = await hands.place('show');
  /** After the user was led to a block, which then may be deleted. */
  const search = async (found?: string, isGone = false) => {
    // Without a type, no block is led to, and whatever the mouse did last decides where the new
    // block goes.
    await page.evaluate(
      ([type, goes]) => {
        const {library, workspace} = window.bench;
        const block = type && (workspace.getBlocksByType(type)[0] as BlockSvg);
        if (block) workspace.outline!.continueAt(block);
        if (block && goes) block.dispose();
        const wanted = library.Xml.textToDom('<xml><block type="looks_nextcostume"/></xml>');
        workspace.outline!.add(wanted.firstElementChild!);
      },
      [found, isGone] as const
    );
    const scripts = await hands.scripts();
    // A deleted block has no place left to measure, so the check is skipped then.
    if (!isGone) expect(await hands.place('show')).toEqual(place);
    // Takes the new block away again, so that the next call starts with the two single blocks.
    await hands.press('Control+z');
    // Sorted, because the order of loose scripts in the workspace is not what is tested.
    return scripts.sort();
  };
  expect(await search('looks_show')).toEqual(['hide', 'show nextcostume']);
  await hands.click(await page.evaluate(() => window.bench.workspace.getBlocksByType('looks_hide')[0].id));
  // The click on hide replaces the earlier place at show.
  expect(await search()).toEqual(['hide nextcostume', 'show']);
  // A click on empty ground ends the relation to any block, so the new one lies loose.
  await page.mouse.click(900, 600);
  expect(await search()).toEqual(['hide', 'nextcostume', 'show']);
  // The block is disposed between the search and the adding. The new one must then stand alone and
  // not join hide, the only block that remains.
  expect(await search('looks_show', true)).toEqual(['hide', 'nextcostume']);
});

test('the keyboard stays at its block while others edit the script', async () => {
  await page.evaluate(async () => {
    const {library, workspace, settle} = window.bench;
    const blocks =
      '<xml><block type="looks_show" id="a" x="40" y="40"><next><block type="looks_hide" id="b"><next>' +
      '<block type="looks_nextcostume"/></next></block></next></block></xml>';
    library.Xml.domToWorkspace(library.Xml.textToDom(blocks), workspace as any);
    await settle();
  });
  await page.getByRole('tree', {name: 'Scripts', exact: true}).focus();
  expect(await press('ArrowDown', 'ArrowDown')).toBe('treeitem next costume');
  await page.evaluate(async () => {
    const {library, workspace, model, settle} = window.bench;
    const {blocks, target} = model;
    // The edit is made directly in the container, as if it came from somebody else, and the
    // workspace hears of it only through the call below.
    const block = {id: 'new', opcode: 'looks_show', fields: {}, inputs: {}, next: null, parent: null, topLevel: true};
    blocks.createBlock(block);
    // To put the new block between "a" and "b", "b" is first taken off, then the new one is joined
    // to "a", and at last "b" to the new one.
    blocks.moveBlock({id: 'b', oldParent: 'a', newCoordinate: {x: 0, y: 0}});
    blocks.moveBlock({id: 'new', newParent: 'a'});
    blocks.moveBlock({id: 'b', newParent: 'new'});
    const records = {blocks: blocks._blocks, scripts: blocks._scripts, comments: target.comments};
    library.Xml.followEdits(workspace, records, [{type: 'create', blockId: 'new', xml: ''}]);
    await settle();
  });
  // Reading the scripts compares workspace and container too, so the workspace must have taken
  // over the insertion completely.
  expect(await hands.scripts()).toEqual(['show show hide nextcostume']);
  // The focused block hung below "b" and moved along with it. Its entry must keep the focus even
  // though its script was changed above it.
  expect(await said()).toBe('treeitem next costume');
});

test('scripts in a folded frame are passed over', async () => {
  // The frame reaches from 250 to 400 in height, so of the three blocks, which stand at 40, 300
  // and 500, it holds just hide.
  await page.evaluate(() => {
    const {library, workspace} = window.bench;
    const blocks =
      '<xml><block type="looks_show" x="40" y="40"/><block type="looks_hide" x="40" y="300"/>' +
      '<block type="looks_nextcostume" x="40" y="500"/>' +
      '<frame x="20" y="250" w="300" h="150">frame</frame></xml>';
    library.Xml.domToWorkspace(library.Xml.textToDom(blocks), workspace as any);
    return window.bench.settle();
  });
  const fold = (isFolded: boolean) =>
    page.evaluate(isFolded => {
      for (const frame of window.bench.workspace.frames_.values()) frame.setCollapsed(isFolded);
      return window.bench.settle();
    }, isFolded);
  await page.getByRole('tree', {name: 'Scripts', exact: true}).focus();
  expect(await press('ArrowDown')).toBe('treeitem hide');
  await fold(true);
  // The focus was on hide when the frame was folded, so it had to go to an entry that is still
  // shown.
  expect(await said()).toBe('treeitem show');
  expect(await press('ArrowDown')).toBe('treeitem next costume');
  await press('ArrowUp');
  await fold(false);
  // Once the frame is open again, hide is back in its old place in the order.
  expect(await press('ArrowDown')).toBe('treeitem hide');
});

test('names for screen readers follow the language', async () => {
  // Collects the labels in document order: the palette, the scripts and the three zoom buttons.
  const names = () =>
    page.evaluate(() => [...document.querySelectorAll('.blocklyOutline, .blocklyZoom')].map(part => part.ariaLabel));
  const english = await names();
  // The language changes while the workspace stays open, so labels that are already there have to
  // be written anew.
  await page.evaluate(() => window.bench.library.ScratchMsgs.setLocale('zh-cn'));
  expect(await names()).toEqual(['可选的积木', '脚本：还没有', '缩小', '放大', '重置缩放']);
  await page.evaluate(() => window.bench.library.ScratchMsgs.setLocale('en'));
  expect(await names()).toEqual(english);
});
