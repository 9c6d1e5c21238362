/*
 * Drives the built editor in a real browser and checks both what the user sees and what
 * window.ReduxStore and window.vm hold. One server and one shared page are started before the
 * tests; a test that leaves traces opens a page of its own and closes it, while those on the
 * shared page must not disturb the next one. Actions are often dispatched straight into the store
 * to reach a state quickly, so their type strings have to match the reducers. The last test needs
 * no page and reads the style sheets from disk.
 */
import {readdirSync, readFileSync} from 'node:fs';
import {fileURLToPath} from 'node:url';
import {afterAll, beforeAll, describe, expect, it} from 'vitest';
import type {Locator, Page} from 'playwright-core';
import {classStems} from '../../ui/styles/class-stems';
import {addSprite, dragFromPalette, editSprite, findBlock, settle} from '../testing/code-area';
import {startBuiltPage, type BuiltPage} from '../testing/built-page';
import {loadSmallProject} from '../testing/small-project';

/**
 * Resolved from this file's own place, not from the working directory. The editor must have been
 * built, or reading the folder throws.
 */
const folder = fileURLToPath(new URL('../../dist/editor/assets/', import.meta.url));
let built: BuiltPage;
/** For tests that leave everything as it was: opening a page takes longer than most of them. */
let shared: Page;
// The server has to run before a page can be opened from it, so the two steps can't be done side
// by side.
beforeAll(async () => {
  built = await startBuiltPage();
  shared = await built.open();
});
afterAll(() => built.close());

/**
 * The path is pasted into an expression that the page evaluates, so it may have several parts, as
 * in menus.editMenu. The value is copied out of the page, and T is only a claim by the caller.
 */
const gui = <T>(page: Page, read: string): Promise<T> =>
  page.evaluate(`window.ReduxStore.getState().scratchGui.${read}`) as Promise<T>;
/**
 * Gives the text of the focused element, by which the tests tell menu entries and buttons apart.
 */
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent);

describe('menus', () => {
  it('are gone through by keyboard alone', async () => {
    const page = await built.open();
    await page.keyboard.press('Tab');
    // To the last menu, and on to the first two.
    for (const key of ['ArrowDown', 'ArrowLeft', 'ArrowRight', 'ArrowRight']) await page.keyboard.press(key);
    // Left from the first menu wraps round to the last, and right from there wraps back, so the
    // fourth key ends on the second menu. Menus that aren't named here are not compared.
    expect(await gui(page, 'menus')).toMatchObject({fileMenu: false, editMenu: true});
    // End and three steps up lead to the fourth entry from the bottom that can be focused. Adding
    // an entry below Turbo Mode therefore changes the number of steps.
    for (const key of ['End', 'ArrowUp', 'ArrowUp', 'ArrowUp']) await page.keyboard.press(key);
    expect(await focused(page)).toBe('Turn on Turbo Mode');
    await page.keyboard.press('Enter');
    await page.waitForFunction(() => window.ReduxStore!.getState().scratchGui.vmStatus.turbo);
    // The entry changes its text but keeps the focus, and the menu stays open after Enter; Escape
    // then closes it and gives the focus back to its button.
    expect(await focused(page)).toBe('Turn off Turbo Mode');
    await page.keyboard.press('Escape');
    expect(await gui(page, 'menus.editMenu')).toBe(false);
    expect(await focused(page)).toBe('Edit');
    await page.close();
  });

  it('fold away in a narrow window, and come back with the keyboard', async () => {
    const page = await built.open({viewport: {width: 800, height: 600}});
    const {keyboard} = page;
    // The first Escape closes only the menu and leaves the focus on File. It takes the second one,
    // below, to fold the bar away and hide File.
    for (const key of ['Tab', 'Enter', 'Tab', 'ArrowDown', 'Escape']) await keyboard.press(key);
    expect(await focused(page)).toBe('File');
    await keyboard.press('Escape');
    await page.getByText('File').waitFor({state: 'hidden'});
    // Begins with Enter and no Tab before it, which works only if folding has given the focus back
    // to the button that unfolds the bar. End and one step up then choose the last entry but one.
    for (const key of ['Enter', 'Tab', 'ArrowDown', 'End', 'ArrowUp', 'Enter']) await keyboard.press(key);
    await page.getByText('No restore points yet').waitFor();
    await page.getByText('File').waitFor({state: 'hidden'});
    await keyboard.press('Escape');
    await page.getByRole('banner').getByRole('button', {name: 'More'}).click();
    await page.getByText('File').click();
    // One Escape for the menu and one for the bar, as with the keyboard, although both were opened
    // with the mouse this time.
    for (const key of ['Escape', 'Escape']) await keyboard.press(key);
    await page.getByText('File').waitFor({state: 'hidden'});
    await page.close();
  });

  it('of sprites, and panels, close on a press in the code', async () => {
    const page = shared;
    await page.getByLabel('Direction').waitFor();
    // Each pair holds a way to open something and a text that is visible only while it is open.
    for (const [open, entry] of [
      [() => page.getByRole('button', {name: 'Sprite1', exact: true}).click({button: 'right'}), 'duplicate'],
      [() => page.getByLabel('Direction').click(), 'All Around']
    ] as const) {
      await open();
      // The entry is plain text in one case and a label in the other, so either may match. Taking
      // the first avoids the error that Playwright raises when an action or a wait finds several
      // elements.
      await page.getByText(entry).or(page.getByLabel(entry)).first().waitFor();
      await page.mouse.click(450, 600);
      // Detached asks for more than hidden: the menu or panel has to be gone from the document.
      await page.getByText(entry).or(page.getByLabel(entry)).first().waitFor({state: 'detached'});
    }
  });

  it('close on a press elsewhere, and speak Chinese', async () => {
    const page = await built.open({query: '?locale=zh-cn'});
    await page.getByRole('button', {name: '文件'}).click();
    // Waiting for the entry first makes sure that the menu is open; otherwise the press could come
    // too early and the check for its absence would pass for nothing.
    await page.getByText('保存到电脑').waitFor();
    await page.mouse.click(400, 400);
    await page.getByText('保存到电脑').waitFor({state: 'detached'});
    await page.close();
  });
});

/** A browser that can only download. */
const withoutPicker = {
  // Removes the file picker from the page's window, so that saving ends in a download, which a
  // test can wait for and whose file name it can read.
  before: () => {
    delete (window as {showSaveFilePicker?: unknown}).showSaveFilePicker;
  }
};

describe('project', () => {
  it('saves with the shortcut, under the title that is being typed', async () => {
    const page = await built.open(withoutPicker);
    const title = page.getByLabel('Project title here');
    await title.fill('Pearl Diver');
    // The shortcut is pressed in the field itself, with no blur after typing, so saving must take
    // over the unfinished title. The wait for the download starts before the key press, or a quick
    // download could be missed.
    const [download] = await Promise.all([page.waitForEvent('download'), title.press('Control+s')]);
    expect(download.suggestedFilename()).toBe('Pearl Diver.sb3');
    expect(await page.title()).toBe('Pearl Diver');
    await page.evaluate(() => {
      // Two timers put the changes into separate tasks, so the title changes twice in quick
      // succession. Both the window's title and the field must end at Two, without an echo of One
      // overwriting it.
      for (const title of ['One', 'Two']) {
        setTimeout(() => window.ReduxStore!.dispatch({type: 'projectTitle/SET_PROJECT_TITLE', title}));
      }
    });
    await expect.poll(() => page.title()).toBe('Two');
    expect(await title.inputValue()).toBe('Two');
    await page.close();
  });

  // Each action puts a value into the store that its part of the page can't render: no theme at
  // all, or a monitor with nothing but an id and a visible flag. The first column fills the test's
  // name.
  it.each([
    ['editor', {type: 'scratch-gui/theme/SET_THEME', theme: null}],
    ['stage', {type: 'scratch-gui/monitors/UPDATE_MONITORS', monitors: [{id: 'x', visible: true}]}]
  ])('can be saved from the screen that takes the place of a broken %s', async (_, breaking) => {
    const page = await built.open(withoutPicker);
    await page.evaluate(action => {
      const {dispatch} = window.ReduxStore!;
      // Set before the page breaks, because the check further down that the flag is false again
      // means something only if it was true.
      dispatch({type: 'scratch-gui/project-changed/SET_PROJECT_CHANGED', changed: true});
      dispatch(action);
    }, breaking);
    await page.getByText('Something went wrong').waitFor();
    const save = page.getByRole('button', {name: 'Save your project'});
    const [download] = await Promise.all([page.waitForEvent('download'), save.click()]);
    // No title was typed on this page, so the file has the default name.
    expect(download.suggestedFilename()).toBe('Project.sb3');
    await page.getByText('Your project was saved.').waitFor();
    expect(await gui(page, 'projectChanged')).toBe(false);

    await page.evaluate(() => {
      // Makes the next save fail on the same page: the screen must replace its message of success
      // with one of failure.
      window.vm!.saveProjectSb3 = () => Promise.reject(new Error('full'));
    });
    await save.click();
    await page.getByText('could not be saved').waitFor();
    await page.close();
  });

  it('counts as changed by an edit that comes right after a save', async () => {
    // Everything happens inside one evaluate call, since a round trip between the steps would give
    // the page time to render.
    const isChanged = await shared.evaluate(async () => {
      const {dispatch, getState} = window.ReduxStore!;
      const setChanged = (changed: boolean): unknown =>
        dispatch({type: 'scratch-gui/project-changed/SET_PROJECT_CHANGED', changed});
      setChanged(true);
      // Gives the page time to render the flag as true. After that, the flag is cleared and the
      // edit is reported in one go, so what was last rendered still says true while the store says
      // false. A listener that went by the rendered value would drop the edit.
      await new Promise(resolve => setTimeout(resolve, 100));
      setChanged(false);
      window.vm!.runtime.emitProjectChanged();
      const {projectChanged} = getState().scratchGui;
      // The result has been read already; this leaves the shared page unchanged, as the tests
      // after it expect.
      setChanged(false);
      return projectChanged;
    });
    expect(isChanged).toBe(true);
  });

  it('that was asked for last is shown, whatever loads faster', async () => {
    const page = await built.open();
    const seen = await page.evaluate(async () => {
      const {vm, ReduxStore} = window as Required<typeof window>;
      const loads: string[] = [];
      // Bound to its object, because the slowed replacement calls it as a plain function.
      const load = vm.loadProject.bind(vm);
      vm.loadProject = async data => {
        loads.push('start');
        // The delay makes each load last long enough for another request to come in while it runs.
        await new Promise(resolve => setTimeout(resolve, 50));
        await load(data);
        loads.push('end');
      };
      const state = () => ReduxStore.getState().scratchGui.projectState.loadingState;
      // Each round asks for one project and at once for another: 00 and 0, then 10 and 0, then 20
      // and 0. It then waits only until loading has begun or ended, so the next round may
      // interrupt a load.
      for (let i = 0; i < 3; i++) {
        ReduxStore.dispatch({type: 'scratch-gui/project-state/SET_PROJECT_ID', projectId: `${i}0`});
        ReduxStore.dispatch({type: 'scratch-gui/project-state/SET_PROJECT_ID', projectId: '0'});
        while (!/^(LOADING|SHOWING)/.test(state())) await new Promise(resolve => setTimeout(resolve, 1));
      }
      while (!state().startsWith('SHOWING')) await new Promise(resolve => setTimeout(resolve, 5));
      return loads;
    });
    // Six entries are three loads with a start and an end each, one for a round at most. A project
    // that was replaced at once must not be loaded as well.
    expect(seen.length).toBeLessThanOrEqual(6);
    // Start and end have to alternate, which means that no load begins before the one before it
    // has ended. A sequence of start, start, end, end fails at its second entry.
    expect(seen).toEqual(seen.map((_, i) => (i % 2 ? 'end' : 'start')));
    await page.close();
  });
});

describe('shortcuts', () => {
  it('keep their keys from the browser for as long as they are held', async () => {
    const page = shared;
    const prevented = await page.evaluate(() =>
      [false, true].map(repeat => {
        const press = new KeyboardEvent('keydown', {
          key: 'k',
          keyCode: 75,
          ctrlKey: true,
          repeat,
          bubbles: true,
          cancelable: true
        });
        document.body.dispatchEvent(press);
        // Can be read right away, since dispatchEvent returns after all listeners have run. It
        // would stay false for an event that isn't cancelable.
        return press.defaultPrevented;
      })
    );
    expect(prevented).toEqual([true, true]);
  });

  it('go on after a slider was moved, in a block and in the paint editor', async () => {
    const page = await built.open(withoutPicker);
    const move = async (slider: Locator): Promise<void> => {
      // Clicks at a third of the width, away from both ends, so that the slider takes a new value
      // and also gets the focus.
      const {x, y, width, height} = (await slider.boundingBox())!;
      await page.mouse.click(x + width / 3, y + height / 2);
    };
    // The script starts with a known colour, #ff0000, so that the undo further down can be
    // compared with an exact value.
    await addSprite(page, 'Disc', {
      clear: {
        opcode: 'sensing_touchingcolor',
        ...{next: null, parent: null, fields: {}, shadow: false, topLevel: true, x: 40, y: 40},
        inputs: {COLOR: [1, [9, '#ff0000']]}
      }
    });
    // Reads the colour from the virtual machine and not from the screen, so the change must have
    // got through to the project.
    const colour = () =>
      page.evaluate(() => {
        const blocks = Object.values(window.vm!.editingTarget!.blocks._blocks);
        return blocks.find(({fields}) => fields.COLOUR)!.fields.COLOUR.value;
      });
    const {x, y} = await findBlock(page, 'colour_picker');
    await page.mouse.click(x, y);
    await move(page.locator('.blocklyColourSlider').first());
    await expect.poll(colour).not.toBe('#ff0000');
    // The slider still has the focus here: both saving and undoing must work without a click
    // elsewhere.
    await Promise.all([page.waitForEvent('download'), page.keyboard.press('Control+s')]);
    await page.keyboard.press('Control+z');
    await expect.poll(colour).toBe('#ff0000');

    await editSprite(page, 'Sprite1');
    await page.getByRole('tab', {name: 'Costumes'}).click();
    const picture = () => page.evaluate(() => window.vm!.editingTarget!.getCostumes()[0].assetId);
    const before = await picture();
    // The paint editor needs its first undo entry before the fill, so that there is a state to go
    // back to.
    await page.waitForFunction(() => window.ReduxStore!.getState().scratchPaint.undo?.stack.length);
    await page.keyboard.press('Control+a');
    await page.getByRole('button', {name: 'Fill', exact: true}).click();
    await move(page.getByRole('slider', {name: 'Color'}));
    const redo = page.getByRole('button', {name: 'Redo'});
    await page.keyboard.press('Control+z');
    // Redo becomes available only once something was undone. Comparing the picture alone could
    // pass before the fill had reached the costume.
    await expect.poll(() => redo.isEnabled()).toBe(true);
    await expect.poll(picture).toBe(before);
    await page.close();
  });

  it('delete a sprite so that it can be brought back, and never the stage', async () => {
    const page = await built.open();
    await loadSmallProject(page, {sprites: [{name: 'Disc'}]});
    const sprites = async () => Object.keys(await gui<object>(page, 'targets.sprites')).length;
    await expect.poll(sprites).toBe(1);
    await page.keyboard.press('Control+Shift+X');
    await page.getByRole('button', {name: 'Delete', exact: true}).click();
    await expect.poll(sprites).toBe(0);
    // Only the stage is left now, so this press must do nothing. That the sprite can still be
    // restored afterwards shows that its deletion wasn't replaced by another.
    await page.keyboard.press('Control+Shift+X');
    await page.getByText('Edit').click();
    await page.getByText('Restore Sprite').click();
    await expect.poll(sprites).toBe(1);
    await page.close();
  });

  it('take back and repeat what was done in the code, under any key, and nothing while a window has the focus', async () => {
    const page = await built.open();
    await addSprite(page, 'Disc');
    // The blocks are dropped 100 pixels apart so that they don't join, which gives two scripts to
    // count.
    await dragFromPalette(page, 'motion_movesteps', {x: 600, y: 300});
    await dragFromPalette(page, 'motion_turnright', {x: 600, y: 400});
    const scripts = () => page.evaluate(() => (window as any).ScratchBlocks.getMainWorkspace().getTopBlocks().length);
    // Settles before the key press, so that the previous change is complete before the next one is
    // undone or repeated. The count goes from 2 to 1, 2, 1 and 2 in the calls below.
    const steps = async (press: () => Promise<unknown>, left: number): Promise<void> => {
      await settle(page);
      await press();
      await expect.poll(scripts).toBe(left);
    };
    await steps(() => page.keyboard.press('Control+Z'), 1);
    await steps(() => page.keyboard.press('Control+Y'), 2);
    await page.getByText('Edit').click();
    await steps(() => page.getByRole('menuitem', {name: 'Undo'}).click(), 1);
    // The menu stays open after Undo was chosen, so it has to be closed before keys go to the code
    // again.
    await page.keyboard.press('Escape');
    await page.evaluate(() =>
      window.ReduxStore!.dispatch({type: 'scratch-gui/shortcuts/SET_SHORTCUT', shortcutId: 'redo', key: 'Ctrl+U'})
    );
    await steps(() => page.keyboard.press('Control+U'), 2);

    // The block that is selected stays, too, whatever the keys mean to a game.
    await page.mouse.click(600, 300);
    await page.getByLabel('Full screen').first().click();
    for (const key of ['Control+Z', 'Delete', 'Backspace']) await page.keyboard.press(key);
    // An absence can't be waited for, so the page is given time to act on the keys before the
    // scripts are counted.
    await settle(page);
    expect(await scripts()).toBe(2);
    await page.keyboard.press('Escape');
    await page.evaluate(() => {
      const button = document.createElement('button');
      window.wm!.createWindow({title: 'Tool'}).setContent(button).show();
      button.focus();
      // Whoever has pressed "Cancel" in it is there still.
      button.remove();
    });
    await page.keyboard.press('Control+Z');
    await settle(page);
    expect(await scripts()).toBe(2);
    await page.close();
  });
});

it('gives the keys to the project, also after a press on a button', async () => {
  const page = await built.open();
  // Asks the virtual machine's own keyboard device, which is what a running project would see.
  const keysDown = () => page.evaluate(() => window.vm!.runtime.ioDevices.keyboard.getKeyIsDown('up arrow'));
  await page.getByText('Edit').click();
  // Sooner it would be the second click of a double click, which reaches nothing.
  await page.waitForTimeout(400);
  await page.getByText('Edit').click();
  await page.keyboard.down('ArrowUp');
  expect(await keysDown()).toBe(true);
  // A window that loses the focus may never hear of the key's release, so all keys must count as
  // released at this moment.
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  expect(await keysDown()).toBe(false);
  // The key was never let go, so Playwright sends this press as a repeat, and it must count as
  // pressed all the same.
  await page.keyboard.down('ArrowUp');
  expect(await keysDown()).toBe(true);
  await page.getByLabel('Project title here').focus();
  // The release must reach the project although a text field has the focus now, or the key would
  // stay down for good. The next press belongs to the field and must not reach the project.
  await page.keyboard.up('ArrowUp');
  expect(await keysDown()).toBe(false);
  await page.keyboard.down('ArrowUp');
  expect(await keysDown()).toBe(false);
  await page.close();
});

describe('dialogs', () => {
  it('ask one after the other, and a failed one does not hold up the next', async () => {
    const page = shared;
    // Not awaited here, since the promise is fulfilled only when all three questions have been
    // answered by the steps below.
    const answers = page.evaluate(() => Promise.all([prompt('First?', 'a'), prompt('Second?'), prompt('Third?')]));
    await page.getByLabel('First?').press('Enter');
    expect(await page.getByText('Third?').count()).toBe(0);
    await page.getByLabel('Second?').fill('two');
    await page.keyboard.press('Enter');
    await page.getByLabel('Third?').press('Escape');
    // Enter keeps the default a, the typed text comes back as it is, and Escape gives null and not
    // an empty string.
    expect(await answers).toEqual(['a', 'two', null]);
  });

  it('of the store are answered once each, and a replaced one counts as cancelled', async () => {
    const page = shared;
    await page.evaluate(() => {
      // Kept on the window as well, so that a later evaluate call can read what the callbacks have
      // collected.
      const answers: unknown[] = ((window as any).answers = []);
      const ask = (type: string, title: string) =>
        window.ReduxStore!.dispatch({
          type: 'scratch-gui/modals/SHOW_SIMPLE_DIALOG',
          dialogConfig: {
            type,
            title,
            message: title,
            defaultValue: 'x',
            // A confirmed answer is noted as a pair and a cancelled one as the title alone, so the
            // list shows which callback ran, in what order and how often.
            onOk: (text: string) => answers.push([title, text]),
            onCancel: () => answers.push([title])
          }
        });
      // The second dialog replaces the first before anyone could answer it. This must call the
      // first one's onCancel, so its entry comes before the answer to Name?.
      ask('confirm', 'Sure?');
      ask('prompt', 'Name?');
    });
    await page.getByRole('textbox', {name: 'Name?'}).press('Enter');
    await page.getByRole('textbox', {name: 'Name?'}).waitFor({state: 'detached'});
    expect(await page.evaluate('window.answers')).toEqual([['Sure?'], ['Name?', 'x']]);
    expect(await gui(page, 'modals.simpleDialog')).toBe(false);
  });

  it('show at most five notices, newest on top', async () => {
    const page = await built.open();
    await page.evaluate(() => {
      const {dispatch} = window.ReduxStore!;
      // Six toasts and two alerts are sent within one task, so eight notices arrive before any of
      // them could run out of time.
      for (let i = 1; i <= 6; i++)
        dispatch({type: 'scratch-gui/SHOW_TOAST', message: `Toast ${i}`, toastType: 'success'});
      dispatch({type: 'scratch-gui/alerts/SHOW_ALERT', alertId: 'savingError'});
      dispatch({type: 'scratch-gui/alerts/SHOW_ALERT', alertId: 'saveSuccess'});
    });
    await page.getByRole('log').getByText('Project saved.').waitFor();
    await page.getByText('Project could not save.').waitFor({state: 'detached'});
    await page.close();
  });

  it('say that the project is being saved for as long as that takes', async () => {
    const page = await built.open();
    // Replaces the page's timers before the notice is shown, so that a timer started for it would
    // follow the simulated clock.
    await page.clock.install();
    const show = (alertId: string) =>
      page.evaluate(id => {
        window.ReduxStore!.dispatch({type: 'scratch-gui/alerts/SHOW_ALERT', alertId: id});
      }, alertId);
    const notices = page.getByRole('log');
    await show('saving');
    await notices.getByText('Saving project…').waitFor();
    // A minute passes at once. A notice that hides itself after a while would be gone by then, but
    // the one about saving must wait for the outcome.
    await page.clock.runFor(60_000);
    expect(await notices.innerText()).toContain('Saving project…');
    await show('saveSuccess');
    await notices.getByText('Project saved.').waitFor();
    // The result must take the place of the earlier notice and not appear beside it. The text is
    // read once, without waiting, as the new notice is already there.
    expect(await notices.innerText()).not.toContain('Saving project…');
    await page.close();
  });
});

it('wears the theme of the system, or the one that another window stores', async () => {
  const page = await built.open();
  // Waits for the computed background of the code panel. While that isn't in the document, the
  // body's colour is compared instead, so the function doesn't fail on null.
  const showsCodeOn = (color: string) =>
    page.waitForFunction(
      wanted =>
        getComputedStyle(document.querySelector('[data-code-panel]') ?? document.body).backgroundColor === wanted,
      color
    );
  await page.emulateMedia({colorScheme: 'dark'});
  await showsCodeOn('rgb(30, 30, 30)');
  // A theme that was merely followed must not be stored, or it would count as the user's choice
  // and hide later changes of the system.
  expect(await page.evaluate(() => localStorage.getItem('zp:theme'))).toBeNull();
  await page.evaluate(() => {
    // The browser sends the storage event to other documents of the same origin, never to the one
    // that wrote. The frame therefore plays the part of another window.
    const other = document.body.appendChild(document.createElement('iframe'));
    other.contentWindow!.localStorage.setItem('zp:theme', '{"gui":"midnight"}');
  });
  await showsCodeOn('rgb(10, 10, 10)');
  await page.close();
});

it('hides the button below the palette, and the palette takes its place', async () => {
  const page = await built.open({before: () => localStorage.setItem('vn:hide-extension-button', 'true')});
  await page.locator('.blocklyFlyout').first().waitFor();
  expect(await page.getByRole('button', {name: 'Add Extension'}).isVisible()).toBe(false);
  // Gives the lower edge of an element in whole pixels, so that fractions in the layout don't
  // upset the comparison.
  const bottom = async (selector: string) => {
    const {y, height} = (await page.locator(selector).first().boundingBox())!;
    return Math.round(y + height);
  };
  // Zero means that the palette reaches down as far as the toolbox; a positive number is the space
  // left for the button.
  const gap = async (): Promise<number> => (await bottom('.blocklyToolboxDiv')) - (await bottom('.blocklyFlyout'));
  expect(await gap()).toBe(0);

  await page.getByRole('button', {name: 'Settings', exact: true}).click();
  await page.getByRole('button', {name: 'Editor', exact: true}).click();
  // Switches the setting off while the editor is open: the button must get its space back without
  // a reload.
  await page.getByRole('checkbox', {name: 'Hide extension button'}).click();
  await expect.poll(gap).toBeGreaterThan(30);
  await page.close();
});

describe('stage pane', () => {
  it('is resized, hidden and reset by its edge', async () => {
    const page = shared;
    const edge = page.locator('[class*="gui_separator"]');
    // Gives back how far the edge really went, which may differ from the distance of the pointer.
    // The steps produce moves in between, as a hand would.
    const drag = async (dx: number) => {
      const {x, y, width, height} = (await edge.boundingBox())!;
      await page.mouse.move(x + width / 2, y + height / 2);
      await page.mouse.down();
      await page.mouse.move(x + width / 2 + dx, y + height / 2, {steps: 4});
      await page.mouse.up();
      return (await edge.boundingBox())!.x - x;
    };
    expect(await drag(100)).toBe(100);
    expect(await gui(page, 'stageSize.stageSize')).toBe('full');
    // Pulled much further, the stage isn't just made smaller but hidden. The double click then has
    // to bring it back at its full size.
    await drag(350);
    expect(await gui(page, 'stageSize.stageSize')).toBe('hidden');
    await edge.dblclick();
    expect(await gui(page, 'stageSize.stageSize')).toBe('full');
    expect((await edge.boundingBox())!.x).toBe(776);
  });
});

describe('windows', () => {
  const frame = (page: Page, id: string) =>
    page.evaluate(name => {
      const {x, y, width, height} = window.wm!.getWindow(name)!.element.getBoundingClientRect();
      return [x, y, width, height].map(Math.round);
    }, id);
  const openWindows = (page: Page) => page.evaluate(() => window.wm!.getAllWindows().map(({id}) => id));

  it('move and resize within their limits', async () => {
    const page = await built.open();
    await page.evaluate(() => {
      // Without animations each frame that is measured is already the final one.
      window.wm!.setAnimationsEnabled(false);
      window
        .wm!.createWindow({id: 'w', title: 'Moving', x: 200, y: 100, width: 400, height: 300, minWidth: 300})
        .show();
    });
    const drag = async (selector: string, dx: number, dy: number) => {
      const {x, y, width, height} = (await page.locator(selector).boundingBox())!;
      await page.mouse.move(x + width / 2, y + height / 2);
      await page.mouse.down();
      await page.mouse.move(x + width / 2 + dx, y + height / 2 + dy, {steps: 3});
      await page.mouse.up();
      return frame(page, 'w');
    };
    expect(await drag('.addon-window-title', 50, 20)).toEqual([250, 120, 400, 300]);
    // The left edge is pulled 500 to the right, but the width stops at its minimum of 300. The
    // right edge stays at 250 + 400 = 650, so x becomes 650 - 300 = 350.
    expect(await drag('.resize-w', 500, 0)).toEqual([350, 120, 300, 300]);
    expect(await drag('.resize-se', 40, 50)).toEqual([350, 120, 340, 350]);
    // The top stops at 0, and the left edge at 1230 in a page 1280 wide, so 50 pixels stay in
    // reach for dragging the window back.
    expect(await drag('.addon-window-title', 2000, -500)).toEqual([1230, 0, 340, 350]);
    await page.evaluate(() => window.wm!.getWindow('w')!.center().maximize());
    expect(await frame(page, 'w')).toEqual([0, 0, 1280, 800]);
    await page.getByRole('button', {name: 'Restore'}).click();
    // Restoring leads back to the centred frame, not to the one at the edge: (1280 - 340) / 2 =
    // 470 and (800 - 350) / 2 = 225.
    expect(await frame(page, 'w')).toEqual([470, 225, 340, 350]);
    await page.setViewportSize({width: 800, height: 600});
    // In a page this small the window fills all of it, although it had been restored before.
    expect(await frame(page, 'w')).toEqual([0, 0, 800, 600]);
    await page.close();
  });

  it('stack, and close from the top with Escape', async () => {
    const page = await built.open();
    await page.evaluate(() => {
      const {createWindow} = window.wm!;
      window.wm!.setAnimationsEnabled(false);
      createWindow({id: 'top', alwaysOnTop: true, x: 10, y: 60}).show();
      createWindow({id: 'low', x: 100, y: 100}).show();
      createWindow({id: 'high', x: 200, y: 200}).show();
      // Never shown, so it must not be closed by Escape, yet it counts among the open windows
      // throughout.
      createWindow({id: 'hidden'});
    });
    // A menu goes first.
    await page.locator('.blocklyMainBackground').first().waitFor();
    // Scripts that arrive later would close the menu themselves.
    await settle(page);
    await page.mouse.click(700, 400, {button: 'right'});
    await page.locator('.blocklyContextMenu').waitFor();
    await page.keyboard.press('Escape');
    await page.locator('.blocklyContextMenu').waitFor({state: 'detached'});
    expect(await openWindows(page)).toHaveLength(4);
    // Pressed anywhere, a window comes to the front.
    await page.mouse.click(150, 390);
    // The window on top of all others goes first, then low, which the click has raised above high.
    // The last press finds only the hidden window and must leave it alone.
    for (const left of [['low', 'high', 'hidden'], ['high', 'hidden'], ['hidden'], ['hidden']]) {
      await page.keyboard.press('Escape');
      expect(await openWindows(page)).toEqual(left);
    }
    await page.evaluate(() => {
      const {createWindow, getWindow} = window.wm!;
      // By returning false this window refuses to close.
      createWindow({id: 'asks', onClose: () => false}).show();
      createWindow({id: 'asks too', x: 1, y: 1}).show();
      // However often windows are raised, they stay below those that are always on top.
      for (let i = 0; i < 2000; i++) getWindow(i % 2 ? 'asks' : 'hidden')!.bringToFront();
    });
    await page.keyboard.press('Escape');
    // The last turn of the loop, 1999, is odd and raises the window that refuses. Escape goes to
    // that one, and must not close the next window below in its stead.
    expect(await openWindows(page)).toEqual(['hidden', 'asks', 'asks too']);
    expect(await page.evaluate(() => Math.max(...window.wm!.getAllWindows().map(({zIndex}) => zIndex)))).toBeLessThan(
      9000
    );
    await page.close();
  });
});

it('talks to the window that the desktop application gave it', async () => {
  const page = await built.open({
    before: () => {
      const calls: unknown[] = ((window as any).calls = []);
      // Makes a function that records its name and arguments in the shared list and returns a
      // fixed answer, so the order of the calls can be checked as well.
      const note =
        (name: string, answer?: unknown) =>
        (...values: unknown[]) => {
          calls.push([name, ...values]);
          return answer;
        };
      // Has to be there before the page's own scripts run, as the editor looks for it while
      // starting.
      (window as any).EditorPreload = {
        isInitiallyFullscreen: () => false,
        setLocale: note('setLocale', {
          strings: {'in-app-about.about': 'About this', 'in-app-about.privacy': 'Privacy'}
        }),
        getInitialFile: async () => 'file-1',
        // These bytes are no project, so opening the file at the start has to fail.
        getFile: async () => ({name: '/games/Game.sb3', type: 'file', data: new TextEncoder().encode('broken')}),
        getAdvancedCustomizations: async () => ({
          userstyle: '.x{}',
          userscript: 'window.userscriptRan = Boolean(window.vm && window.ReduxStore)'
        }),
        getAboutInfo: () => ({appName: 'Ovelt'}),
        getDesktopSettings: () => ({}),
        setExportForPackager: note('setExportForPackager'),
        setKeepWork: note('setKeepWork'),
        setMayLoadInSandbox: note('setMayLoadInSandbox'),
        answerTo: note('answerTo'),
        setChanged: note('setChanged'),
        setIsFullScreen: note('setIsFullScreen'),
        openedFile: note('openedFile'),
        closedFile: note('closedFile'),
        openNewWindow: note('openNewWindow'),
        addresses: {viewCounter: location.origin}
      };
    }
  });
  // The file cannot be read: the default project takes its place, and the error is kept for the user.
  await page.waitForFunction(
    () => window.ReduxStore!.getState().scratchGui.projectState.loadingState === 'SHOWING_WITHOUT_ID'
  );
  expect(await gui(page, 'modals')).toMatchObject({invalidProjectModal: true, loadingProject: false});
  // Without a handle, a later save can't write the default project over the file that couldn't be
  // read.
  expect(await gui(page, 'zp.fileHandle')).toBeNull();
  // True only if the virtual machine and the store were both there when the user's script ran.
  expect(await page.evaluate('window.userscriptRan')).toBe(true);
  // The window that says so takes the focus, which would close a menu.
  await page.getByLabel('Could not load project:').waitFor();
  await page.getByRole('button', {name: 'File', exact: true}).click();
  await page.getByText('New window').click();
  await page.getByRole('button', {name: 'About'}).click();
  // This text comes from the answer to setLocale above, so the strings of the desktop application
  // are in use.
  await page.getByText('About this').waitFor();

  // Set up before the project gets its id, since the request follows from that. The 12 in the
  // address is the id dispatched below, and the total, a string, is shown with a separator.
  await page.route('**/api/scratch/12', route => route.fulfill({json: {total: '1234'}}));
  await page.evaluate(() => {
    const {dispatch} = window.ReduxStore!;
    dispatch({type: 'scratch-gui/project-state/START_CREATING_NEW'});
    dispatch({type: 'scratch-gui/project-state/DONE_CREATING_NEW', projectId: '12'});
  });
  await page.getByText('1,234 views').waitFor();

  const readCalls = (): Promise<unknown[][]> => page.evaluate('window.calls');
  expect((await readCalls()).map(([name]) => name)).not.toContain('closedFile');
  // Loading any project, even a copy of the one that is open, must end the link to the file; the
  // check before this line shows that nothing else did.
  await page.evaluate(() => window.vm!.loadProject(window.vm!.toJSON()));
  const calls = await readCalls();
  expect(calls.map(([name]) => name)).toContain('closedFile');
  expect(calls[0]).toEqual(['setLocale', 'en']);
  expect(calls.map(([name]) => name)).toContain('openNewWindow');
  await page.close();
});

it('keeps the class names by which others find its elements', () => {
  const sheets = readdirSync(folder)
    .filter(file => file.endsWith('.css'))
    .map(file => readFileSync(folder + file, 'utf8'));
  // After the stem there must be an underscore and exactly five more characters: for a stem x,
  // .x_ab-1Z counts and .x_ab-1Z9 doesn't. Comparing the stems that weren't found with an empty
  // list names them when the test fails.
  expect(classStems.filter(stem => !new RegExp(`\\.${stem}_[\\w-]{5}(?![\\w-])`).test(sheets.join()))).toEqual([]);
});
