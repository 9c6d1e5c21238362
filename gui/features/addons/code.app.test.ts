/*
 * Drives the running editor in a browser page and checks what the addons do to scripts, menus,
 * variables, comments and project JSON. The pages are started once and shared by the tests, while
 * a fresh project is loaded before each one, so a test may change blocks freely. Input goes in as
 * mouse and keyboard events at places measured in the page, and results are mostly read back from
 * window.vm, the project's own state, rather than from the drawing. Edits can arrive there later
 * than the input that caused them, which is why most results are polled.
 */
import type {Locator, Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, it} from 'vitest';
import {startAddonPages, type AddonPages} from '../../testing/addon-pages';
import {drag, editSprite, findBlock, settle} from '../../testing/code-area';
import {block, loadSmallProject} from '../../testing/small-project';

let pages: AddonPages;
let editor: Page;
/**
 * number(10) gives [1, [4, '10']], the short form of an input in a saved project. The value is
 * text, so an input read from toJSON is compared with number(...) and not with a bare number.
 */
const number = (value: number): [number, [number, string]] => [1, [4, String(value)]];
/**
 * The id comes from the name, so both sprites point at the same message, 'id-go', and one renaming
 * has to reach both.
 */
const message = (name: string): [number, unknown] => [1, [11, name, `id-${name}`]];
/**
 * The two blocks hold each other: the custom_block input names 'proto', whose parent is 'define'.
 * The proccode 'jump' has to match that of the call in the script. At y 900 the definition starts
 * far down, which the test that jumps to it relies on.
 */
const definition = {
  define: {...block('procedures_definition', null, null, {custom_block: [1, 'proto']}), x: 40, y: 900},
  proto: {
    ...block('procedures_prototype', 'define', null),
    shadow: true,
    topLevel: false,
    mutation: {
      tagName: 'mutation',
      children: [],
      proccode: 'jump',
      argumentids: '[]',
      argumentnames: '[]',
      argumentdefaults: '[]',
      warp: 'false'
    }
  }
};

beforeAll(async () => {
  pages = await startAddonPages();
  ({editor} = pages);
});
// Both sprites get the same blocks under the same ids, so an id alone does not tell whose block is
// meant. The arguments of block are opcode, parent and next, then inputs and fields; parent and
// next have to agree along the chain.
beforeEach(async () => {
  await loadSmallProject(editor, {
    sprites: ['Cat', 'Bee'].map(name => ({
      name,
      blocks: {
        flag: {...block('event_whenflagclicked', null, 'steps'), x: 40, y: 60},
        steps: block('motion_movesteps', 'flag', 'turn', {STEPS: number(10)}),
        turn: block('motion_turnright', 'steps', 'tell', {DEGREES: number(15)}),
        tell: block('event_broadcast', 'turn', 'call', {BROADCAST_INPUT: message('go')}),
        call: {
          ...block('procedures_call', 'tell', null),
          mutation: {tagName: 'mutation', children: [], proccode: 'jump', argumentids: '[]', warp: 'false'}
        },
        ...definition
      }
    }))
  });
  // The scripts helper reads the sprite being edited, so Cat has to be chosen before a test looks
  // at anything.
  await editSprite(editor, 'Cat');
  await settle(editor);
});
// The result is returned so that vitest can wait for the closing to finish.
afterAll(() => pages.built.close());

/** The scripts of the sprite that is edited, as the project has them. */
const scripts = (): Promise<string[]> =>
  editor.evaluate(() => {
    // This function runs in the page and sees nothing of this module; whatever it needs from here
    // has to be passed as an argument of evaluate.
    const {blocks} = window.vm!.editingTarget!;
    return blocks
      .getScripts()
      .map(id => {
        const opcodes: string[] = [];
        // Follows next from the top block until there is none. Blocks inside inputs are not
        // visited, so a menu or number in a block does not show up in the text.
        for (let one = blocks.getBlock(id); one; one = blocks.getBlock(one.next)) {
          // Drops the category: 'motion_movesteps' becomes 'movesteps'. The custom block's
          // definition becomes 'definition', which the filter below takes out as it is the same in
          // all these tests.
          opcodes.push(one.opcode.replace(/^[a-z]+_/, ''));
        }
        return opcodes.join(' ');
      })
      .filter(script => script !== 'definition')
      .sort();
  });
/**
 * The sample script as the helper above spells it. Expected results are made from it by replacing
 * words, so a change to the sample blocks has to be repeated here.
 */
const whole = 'whenflagclicked movesteps turnright broadcast call';

it('drags a copy with Alt, and one block out of its script with Ctrl', async () => {
  const dragWith = async (key: string, type: string, y: number): Promise<void> => {
    const from = await findBlock(editor, type);
    // The key stays down until the block has been dropped, so that it counts for the whole drag.
    await editor.keyboard.down(key);
    await drag(editor, from, {x: 650, y});
    await editor.keyboard.up(key);
  };
  await dragWith('Alt', 'event_broadcast', 120);
  // Alt leaves the original whole, and the copy takes along what follows the block: 'broadcast
  // call'.
  await expect.poll(scripts).toEqual(['broadcast call', whole]);
  // This one is dropped at 300 and the copy before it at 120, which keeps the two from joining
  // into one script.
  await dragWith('Control', 'motion_movesteps', 300);
  await expect.poll(scripts).toEqual(['broadcast call', 'movesteps', whole.replace('movesteps ', '')]);
  // Two presses for two drags: each drag has to be a single undo step, the copy as well.
  await editor.keyboard.press('Control+z');
  await editor.keyboard.press('Control+z');
  await expect.poll(scripts).toEqual([whole]);
});

it('searches menus, and renames a message for all sprites', async () => {
  const open = async (): Promise<void> => {
    const {x, y} = await editor.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      const [menu] = workspace.getBlocksByType('event_broadcast_menu');
      const box = menu.svgPath_.getBoundingClientRect();
      return {x: box.x + box.width / 2, y: box.y + box.height / 2};
    });
    await editor.mouse.click(x, y);
  };
  await open();
  // No entry matches this text, so Enter must choose nothing and no renaming dialog may open.
  // Escape then closes the menu, so that the next click opens it afresh.
  await editor.keyboard.type('nothing');
  await editor.keyboard.press('Enter');
  expect(await editor.getByLabel(/Rename all/).count()).toBe(0);
  await editor.keyboard.press('Escape');
  await open();
  await editor.getByRole('option', {name: 'Rename message'}).click();
  await editor.getByLabel(/Rename all/).fill('start');
  await editor.keyboard.press('Enter');
  const names = (): Promise<unknown> =>
    editor.evaluate(() => {
      // The first target is the stage, which keeps the messages; the rest are the sprites. In an
      // input such as [1, [11, 'go', 'id-go']] the name is at [1][1].
      const {targets} = JSON.parse(window.vm!.toJSON());
      return [
        Object.values(targets[0].broadcasts),
        targets.slice(1).map((target: any) => target.blocks.tell.inputs.BROADCAST_INPUT[1][1])
      ];
    });
  // One entry on the stage shows that the message was renamed and no second one made. Bee has to
  // follow although only Cat is being edited.
  await expect.poll(names).toEqual([['start'], ['start', 'start']]);

  const from = await findBlock(editor, 'looks_seteffectto', 'palette');
  await drag(editor, from, {x: 650, y: 200});
  // Measures the field and not the block, since a click elsewhere on the block would not open the
  // menu.
  const field = await editor.evaluate(() => {
    const [effect] = (window as any).ScratchBlocks.getMainWorkspace().getBlocksByType('looks_seteffectto');
    const box = effect.getField('EFFECT').getSvgRoot().getBoundingClientRect();
    return {x: box.x + box.width / 2, y: box.y + box.height / 2};
  });
  await editor.mouse.click(field.x, field.y);
  // Enter takes the entry that the search has left. The block stores its value, 'MOSAIC', and not
  // the label that was searched.
  await editor.keyboard.type('mos');
  await editor.keyboard.press('Enter');
  const effect = (): Promise<string> =>
    editor.evaluate(() =>
      (window as any).ScratchBlocks.getMainWorkspace().getBlocksByType('looks_seteffectto')[0].getFieldValue('EFFECT')
    );
  await expect.poll(effect).toBe('MOSAIC');
});

it('scrolls long menus inside their panel', async () => {
  // Replaces the usual project by a single block whose menu of keys is long enough to need
  // scrolling.
  const blocks = {key: {...block('event_whenkeypressed', null, null, {}, {KEY_OPTION: ['space', null]}), x: 40, y: 40}};
  await loadSmallProject(editor, {sprites: [{name: 'Cat', blocks}]});
  await editSprite(editor, 'Cat');
  await settle(editor);
  const {x, y} = await findBlock(editor, 'event_whenkeypressed');
  // The menu field lies to the right of the point that findBlock gives, hence the 45.
  await editor.mouse.click(x + 45, y);
  const last = editor.getByRole('option', {name: '9', exact: true});
  await last.scrollIntoViewIfNeeded();
  const bottom = (one: Locator): Promise<number> => one.evaluate(element => element.getBoundingClientRect().bottom);
  // After scrolling, the entry has to end above the lower edge of the panel. A list that ran out
  // of its panel would fail here even if the entry could be clicked.
  expect(await bottom(last)).toBeLessThan(await bottom(editor.locator('.blocklyDropDownDiv')));
  await last.click();
  await expect
    .poll(() => editor.evaluate(() => window.vm!.editingTarget!.blocks.getBlock('key')!.fields.KEY_OPTION.value))
    .toBe('9');
});

it('goes from a custom block to its definition', async () => {
  const {x, y} = await findBlock(editor, 'procedures_call');
  const top = (): Promise<number> =>
    editor.evaluate(
      () => (window as any).ScratchBlocks.getMainWorkspace().getBlockById('define').svgPath_.getBoundingClientRect().y
    );
  // Checks the start first: if the definition were already in view, the jump would prove nothing.
  expect(await top()).toBeGreaterThan(600);
  await editor.mouse.click(x, y, {button: 'middle'});
  await expect.poll(top).toBeLessThan(500);
});

it('switches a block to a related one, with what it holds, or cuts it out alone', async () => {
  const choose = async (type: string, entry: string): Promise<void> => {
    const {x, y} = await findBlock(editor, type);
    await editor.mouse.click(x, y, {button: 'right'});
    // The exact name matters, as one entry's label can be part of another's, like 'broadcast ()'
    // in 'broadcast () and wait'.
    await editor.getByRole('menuitem', {name: entry, exact: true}).click();
  };
  const read = (id: string): Promise<unknown> =>
    editor.evaluate(block => {
      // Target 1 is Cat, the first after the stage. The id comes in as an argument because the
      // page cannot see this function's variables.
      const {inputs, opcode} = JSON.parse(window.vm!.toJSON()).targets[1].blocks[block];
      return [opcode, inputs];
    }, id);
  // Without this the page could be refused when the test reads the clipboard.
  await pages.context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await choose('motion_turnright', 'Copy this block');
  const copied = (): Promise<string> => editor.evaluate(() => navigator.clipboard.readText());
  // The lookahead demands that no event_broadcast follows in the text, so the block was copied
  // without the rest of its script.
  await expect.poll(copied).toMatch(/motion_turnright(?!.*event_broadcast)/);
  await choose('motion_turnright', 'Cut this block');
  // The blocks around the gap join up again: movesteps is followed by broadcast.
  await expect.poll(scripts).toEqual([whole.replace('turnright ', '')]);
  await editor.keyboard.press('Control+z');
  await expect.poll(scripts).toEqual([whole]);
  // A hat has nothing above it, so here the rest has to stay behind as a script without a hat.
  await choose('event_whenflagclicked', 'Cut this block');
  await expect.poll(scripts).toEqual([whole.replace('whenflagclicked ', '')]);
  await expect.poll(copied).toMatch(/event_whenflagclicked(?!.*motion)/);
  await editor.keyboard.press('Control+z');
  await expect.poll(scripts).toEqual([whole]);
  await choose('motion_movesteps', 'Add Comment');
  // The :focus in the selector demands that a new comment takes the focus by itself.
  await editor.locator('.scratchCommentText:focus').pressSequentially('far');
  await choose('motion_turnright', 'turn anticlockwise () degrees');
  // The block keeps its id 'turn' and its 15 degrees; only the opcode differs.
  await expect.poll(() => read('turn')).toEqual(['motion_turnleft', {DEGREES: number(15)}]);
  await choose('event_broadcast', 'broadcast () and wait');
  await expect.poll(scripts).toEqual([whole.replace('broadcast', 'broadcastandwait').replace('right', 'left')]);
  // One press takes back the last switch only, so turnleft stays.
  await editor.keyboard.press('Control+z');
  await expect.poll(scripts).toEqual([whole.replace('right', 'left')]);
});

it('switches operators with all their inputs, and menus with their choice', async () => {
  // The choice of goto sits in a shadow block of its own, so switching to glide has to carry 'Bee'
  // over from that block.
  const menu = {...block('motion_goto_menu', 'go', null, {}, {TO: ['Bee', null]}), shadow: true};
  // An addition with three inputs, which itemcount has to agree with. A switch that knew only NUM1
  // and NUM2 would lose the 4.
  const sum = {
    ...block('operator_add', null, null, {NUM1: number(2), NUM2: number(3), NUM3: number(4)}),
    mutation: {tagName: 'mutation', children: [], itemcount: '3'},
    x: 40,
    y: 60
  };
  await loadSmallProject(editor, {
    blocks: {flag: {...block('event_whenflagclicked', null, null), x: 40, y: 60}},
    sprites: [
      {name: 'Cat', blocks: {sum, go: {...block('motion_goto', null, null, {TO: [1, 'menu']}), x: 40, y: 200}, menu}}
    ]
  });
  await editSprite(editor, 'Cat');
  await settle(editor);
  const choose = async (type: string, entry: string | RegExp): Promise<void> => {
    const {x, y} = await findBlock(editor, type);
    await editor.mouse.click(x, y, {button: 'right'});
    await editor.getByRole('menuitem', {name: entry, exact: true}).click();
    // The block changes once the menu has gone, and would close another one.
    await settle(editor);
  };
  await choose('operator_add', '() * ()');
  await choose('motion_goto', /^glide/);
  const read = (): Promise<unknown> =>
    editor.evaluate(() => {
      const {blocks} = window.vm!.editingTarget!;
      return ['sum', 'go'].map(id => {
        const {opcode, inputs} = blocks.getBlock(id)!;
        // Each input holds a block whose first field is the value: '2', '3' and '4' for the sum.
        // For the glide that gives '1', the seconds that goto did not have, and then 'Bee'.
        const inside = Object.values(inputs).map(
          ({block: held}) => Object.values(blocks.getBlock(held)!.fields)[0].value
        );
        return [opcode, ...inside];
      });
    });
  await expect.poll(read).toEqual([
    ['operator_multiply', '2', '3', '4'],
    ['motion_glideto', '1', 'Bee']
  ]);

  // The stage has a hat of its own in this project. Choosing the entry is the check itself, since
  // the click fails if the entry never appears.
  await editor.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.getTargetForStage()!.id));
  await settle(editor);
  await choose('event_whenflagclicked', 'when stage clicked');
});

it('gives a variable with its monitor to one sprite, and back', async () => {
  const {turn} = pages;
  await turn('Switch variables between "For all sprites" and "For this sprite only"');
  // Both variables start on the stage. Only w is used by blocks, and by those of both sprites, so
  // v may move and w may not.
  await loadSmallProject(editor, {
    variables: {v: ['score', 42], w: ['lives', 3]},
    monitors: [
      {
        id: 'v',
        mode: 'default',
        opcode: 'data_variable',
        params: {VARIABLE: 'score'},
        value: 42,
        x: 5,
        y: 5,
        visible: true
      }
    ],
    sprites: ['Cat', 'Bee'].map(name => ({
      name,
      blocks: {show: block('data_showvariable', null, null, {}, {VARIABLE: ['lives', 'w']})}
    }))
  });
  await editSprite(editor, 'Cat');
  await settle(editor);
  const choose = async (variable: string, entry: string): Promise<void> => {
    // The variables have to be in the palette before one can be looked up there.
    await editor.evaluate(() =>
      (window as any).ScratchBlocks.getMainWorkspace().getToolbox().setSelectedCategoryById('variables')
    );
    // In the palette the block of a variable has the variable's id. The click goes 8 pixels in
    // from its left edge.
    const {x, y} = await editor.evaluate(id => {
      const palette = (window as any).ScratchBlocks.getMainWorkspace().getFlyout().getWorkspace();
      const box = palette.getBlockById(id).svgPath_.getBoundingClientRect();
      return {x: box.x + 8, y: box.y + box.height / 2};
    }, variable);
    await editor.mouse.click(x, y, {button: 'right'});
    await editor.getByRole('menuitem', {name: entry}).click();
  };
  // Finds the owner by asking which target holds v, so a variable that moved but changed its id
  // would not be found.
  const owners = (): Promise<unknown> =>
    editor.evaluate(() => {
      const {runtime} = window.vm!;
      const {spriteName, visible} = runtime.getMonitorState().get('v')!;
      const owner = runtime.targets.find(({variables}) => variables.v)!;
      return [owner.getName(), owner.variables.v.value, spriteName, visible];
    });
  await choose('v', 'this sprite only');
  // The value 42 and the visible monitor survive the move, and the monitor now names its sprite. A
  // single undo has to put all of this back.
  await expect.poll(owners).toEqual(['Cat', 42, 'Cat', true]);
  await editor.keyboard.press('Control+z');
  await expect.poll(owners).toEqual(['Stage', 42, null, true]);

  await choose('w', 'this sprite only');
  // A variable in use elsewhere is refused, with the sprites named. The message is closed so that
  // it does not cover the next menu.
  await editor.getByText('several use it: Cat, Bee').waitFor();
  await editor.getByRole('button', {name: 'OK', exact: true}).click();

  // The dialog can move and rename in one go; the id stays v, so owners still finds it.
  await choose('v', 'Edit variable');
  await editor.getByLabel('For this sprite only').check();
  await editor.getByLabel(/Rename all/).fill('points');
  await editor.keyboard.press('Enter');
  await expect.poll(owners).toEqual(['Cat', 42, 'Cat', true]);
  expect(await editor.evaluate(() => window.vm!.editingTarget!.variables.v.name)).toBe('points');
});

it('shows what a block is made of, and takes its JSON back once that can be read', async () => {
  const choose = async (name: string): Promise<void> => {
    const {x, y} = await findBlock(editor, 'motion_turnright');
    await editor.mouse.click(x, y, {button: 'right'});
    await editor.getByRole('menuitem', {name}).click();
  };
  await choose('Add Comment');
  // The comment is there to show later that applying JSON does not cut its tie to the block.
  await editor.locator('.scratchCommentTextarea').fill('round');
  await choose('Inspect');
  await editor.getByRole('button', {name: 'Block JSON'}).click();
  // The text goes in at once and not key by key, so the editor has no chance to add closing
  // brackets or quotes. It replaces everything that was there.
  const write = async (text: string): Promise<void> => {
    await editor.locator('.monaco-editor .view-line').first().click();
    await editor.keyboard.press('Control+a');
    await editor.keyboard.insertText(text);
  };
  const apply = editor.getByRole('button', {name: 'Apply', exact: true});
  // The comma after the opcode is missing, so Apply must stay disabled and the message name the
  // line.
  await write('{"opcode": "motion_turnleft" "fields": {}}');
  await editor.getByText('Line 1: this cannot be read.').waitFor();
  expect(await apply.isDisabled()).toBe(true);
  // The JSON says nothing of neighbours or inputs, yet the block has to stay in its place in the
  // script.
  await write('{"opcode": "motion_turnleft", "fields": {}, "inputs": {}}');
  await apply.click();
  await expect.poll(scripts).toEqual([whole.replace('right', 'left')]);
  const comments = (): Promise<unknown[]> =>
    editor.evaluate(() => Object.values(window.vm!.editingTarget!.comments).map(({blockId, text}) => [blockId, text]));
  expect(await comments()).toEqual([['turn', 'round']]);

  await editor.getByRole('button', {name: 'Project JSON'}).click();
  const project = await editor.evaluate(() => window.vm!.toJSON());
  // Only the name changes. The pictures are not part of this JSON, so the circle read below shows
  // that they were kept.
  await write(project.replace('"name":"Cat"', '"name":"Lion"'));
  await apply.click();
  const read = (): Promise<unknown[]> =>
    editor.evaluate(() => {
      const [, sprite] = window.vm!.runtime.targets;
      return [sprite.getName(), new TextDecoder().decode(sprite.getCostumes()[0].asset!.data!)];
    });
  await expect.poll(read).toEqual(['Lion', expect.stringContaining('<circle')]);

  // Another project is loaded behind the editor's back. Applying the old text would overwrite it,
  // so it has to be refused and Ant stay.
  await loadSmallProject(editor, {sprites: [{name: 'Ant'}]});
  await write(project);
  await apply.click();
  await editor.getByText('The project has changed since this was written.').waitFor();
  expect(await read()).toEqual(['Ant', expect.anything()]);
});

it('shows a comment formatted, with its scripts drawn, and asks before it fetches pictures', async () => {
  const called: string[] = [];
  // Catches the requests, notes their addresses and aborts them, so the test needs no network.
  await editor.route('http://*.test/*', route => {
    called.push(route.request().url());
    return route.abort();
  });
  const text = 'A **wave** ![a](http://a.test/1) ![b](http://b.test/2)\n```scratchblocks\nforever\nhide\nend\n```';
  await loadSmallProject(editor, {
    sprites: [
      {name: 'Cat', comments: {c: {blockId: null, x: 60, y: 60, width: 300, height: 400, minimized: false, text}}}
    ]
  });
  await settle(editor);
  await pages.turn('Comment Markdown Editor');
  // Clicked by script, which works even where the mouse could not reach the button.
  await editor.locator('.zp-md-toggle-button').evaluate((button: HTMLElement) => button.click());
  await editor.locator('.zp-md-preview-container strong', {hasText: 'wave'}).waitFor();
  // One shape each for forever and hide; end only closes the loop.
  expect(await editor.locator('.scratchblocks-preview .blocklyPath').count()).toBe(2);
  const question = editor.getByRole('dialog', {name: 'Extension Security', exact: true});
  for (const [address, answer] of [
    ['http://a.test/1', 'Deny'],
    ['http://b.test/2', 'Allow']
  ]) {
    await question.getByText(address).waitFor();
    // Nothing may have been fetched while a question is open. In the second round this also proves
    // that Deny was obeyed.
    expect(called).toEqual([]);
    await question.getByRole('button', {name: answer, exact: true}).click();
  }
  await expect.poll(() => called).toEqual(['http://b.test/2']);
  await question.waitFor({state: 'detached'});
  await editor.keyboard.press('Control+m');
  await editor.locator('.scratchCommentTextarea').waitFor();
  // Showing the comment formatted must leave its source text as it was.
  expect(await editor.evaluate(() => window.vm!.editingTarget!.comments.c.text)).toBe(text);
});
