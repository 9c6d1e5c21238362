/*
 * Runs the real application and checks how projects are opened, saved, restored and protected
 * against loss, both in the page's state and in the files on disk. The tests share one
 * application, one folder and the variable `page`, and most go on from the project the test before
 * has left, so they depend on their order. Steps are done by keyboard, dialog or drop, after which
 * `becomes` waits for the state in the page and `spritesIn` reads what reached the disk. The name
 * of the single sprite tells which version of a project is at hand. The last two tests start
 * programs of their own, to kill or end them.
 */
import {existsSync, mkdirSync, mkdtempSync, readFileSync, readdirSync, rmSync, writeFileSync} from 'node:fs';
import {createServer, type Server} from 'node:http';
import type {AddressInfo} from 'node:net';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, onTestFinished, test} from 'vitest';
import {startApplication, type Application} from '../src-main/testing/application';
import {defaultProject} from '../storage/default-project';
import {ZipArchive} from '../storage/zip-archive';
import {closeBy} from './close-page';

const DIALOG = 'ovelt-dialog';
const folder = mkdtempSync(join(tmpdir(), 'ovelt-saving-'));
const path = (name: string): string => join(folder, name);
let server: Server;
let app: Application;
let page: Page;

/** A project with one sprite of this name, as text: every reader takes that too. */
function makeProject(sprite: string): string {
  const project = defaultProject() as {targets: any[]};
  const [stage] = project.targets;
  // The stage is spread into the sprite to give it the fields a target needs, and the ones that
  // differ are set after it. Nested objects are shared between the two, which does no harm because
  // the result is turned into text at once.
  project.targets.push({
    ...stage,
    isStage: false,
    name: sprite,
    x: 0,
    y: 0,
    size: 100,
    direction: 90,
    visible: true,
    draggable: false,
    rotationStyle: 'all around',
    layerOrder: 1
  });
  return JSON.stringify({...project, monitors: [], extensions: []});
}

/** The same, packaged into a page. */
const makePage = (sprite: string): string =>
  `<!doctype html>\n<script>var project = 'data:;base64,${Buffer.from(makeProject(sprite)).toString('base64')}';</script>`;

// The files and the server have to be there before the application starts: it opens `Maze.sb3`
// from its command line and is told the server's port.
beforeAll(async () => {
  writeFileSync(path('Packaged.html'), makePage('Inside'));
  for (const name of ['Maze', 'Pong']) writeFileSync(path(`${name}.sb3`), makeProject(name));
  writeFileSync(path('Broken.sb3'), 'PK, but no archive');
  server = createServer((request, response) => {
    // Stands in for two services. `/projects/12345` gets the metadata; the same path with a token,
    // like any other address, gets the project with the sprite `Remote`.
    const isMetadata = request.url!.startsWith('/projects/') && !request.url!.includes('token');
    response.end(isMetadata ? '{"project_token": "secret", "title": "Found"}' : makeProject('Remote'));
  });
  // Port 0 lets the system choose a free one, which is read from the server afterwards.
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve));
  const site = `http://localhost:${(server.address() as AddressInfo).port}`;
  app = await startApplication({
    args: [path('Maze.sb3')],
    addresses: {scratchWebsite: 'https://scratch.test', scratchApi: site, scratchProjects: site},
    settings: {lastDirectory: folder, desktopVersion: '2.1.0', dataVersion: 3}
  });
  page = await shown(await app.page('gui.html'));
});
afterAll(async () => {
  await app.stop();
  server.close();
  rmSync(folder, {recursive: true, force: true});
});

/**
 * Waits until a project is on display and gives the page back, so that it can wrap the call that
 * finds a page. State read before that could belong to a project still loading.
 */
async function shown(opened: Page): Promise<Page> {
  // While the store does not exist yet, the whole chain gives `undefined`, which counts as not
  // ready.
  await opened.waitForFunction(() =>
    window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
  );
  // The load's own changes are announced a moment later.
  await opened.evaluate(() => new Promise(resolve => setTimeout(resolve, 50)));
  return opened;
}

/**
 * Takes a snapshot of plain values, since handles and targets cannot leave the page. The default
 * is evaluated at each call, so it follows `page` when a test moves to another window.
 */
const state = (of = page) =>
  of.evaluate(() => {
    const {projectTitle, projectChanged, zp, modals} = window.ReduxStore!.getState().scratchGui;
    // The first target is the stage, so it is left out.
    const sprites = window.vm!.runtime.targets.slice(1).map(target => target.getName());
    const file = zp.fileHandle?.name ?? null;
    return {title: projectTitle, isChanged: projectChanged, file, sprites, hasProblem: modals.invalidProjectModal};
  });
/**
 * Renames the first sprite. This is how the tests make an unsaved change, and the new name later
 * shows which version was kept.
 */
const rename = (name: string) =>
  page.evaluate(newName => {
    const {vm} = window as Required<typeof window>;
    vm.renameSprite(vm.runtime.targets[1].id, newName);
  }, name);
/**
 * Compares only the properties given, and passes at the first match. It cannot show that a state
 * lasts; for that the tests read `state` after a wait.
 */
const becomes = (expected: object) => expect.poll(() => state()).toMatchObject(expected);

/**
 * Reads from disk, not from the page, and therefore proves what was really written. It needs a
 * zip, so it does not work on the plain text files before the application has saved them.
 */
async function spritesIn(file: string): Promise<string[]> {
  const archive = await ZipArchive.open(new Uint8Array(readFileSync(path(file))));
  const project = JSON.parse(new TextDecoder().decode(await archive.get('project.json')!.read()));
  return project.targets.slice(1).map((target: {name: string}) => target.name);
}

/** Presses a button of the dialog that is open, or about to be; before it, gives a file's name if there is one. */
async function answer(button: string, fileName?: string): Promise<void> {
  const dialog = await app.page(DIALOG);
  // To open, the file is picked by its name in the list, so `fileName` is required there; to save,
  // the name is typed into the last input.
  if (button === 'Open') await dialog.getByText(fileName!).click();
  else if (fileName) await dialog.locator('input').last().fill(fileName);
  // An exact name, because otherwise a button whose label merely contains the word would match
  // too.
  await closeBy(dialog, () => dialog.getByRole('button', {name: button, exact: true}).click());
}

test('a file of the command line is saved in its place', async () => {
  expect(await state()).toEqual({
    title: 'Maze',
    isChanged: false,
    file: 'Maze.sb3',
    sprites: ['Maze'],
    hasProblem: false
  });
  await rename('Hero');
  await page.keyboard.press('Control+s');
  // The message comes when the save is done; reading the file right after the key press could find
  // the old content.
  await page.getByText('Saved to your computer.').waitFor();
  expect(await state()).toMatchObject({isChanged: false});
  expect(await spritesIn('Maze.sb3')).toEqual(['Hero']);
});

test('a cancelled save leaves everything as it was; a new place becomes the one to save to', async () => {
  await rename('Heroine');
  await page.keyboard.press('Control+Shift+s');
  await answer('Cancel');
  expect(await state()).toMatchObject({isChanged: true, file: 'Maze.sb3'});
  // The menu's entry asks for a place although the project already has a file, unlike Control+S.
  await page.getByRole('button', {name: 'File'}).press('Enter');
  await page.getByRole('menuitem', {name: 'Save to your computer'}).press('Enter');
  await answer('Save', 'Garden.sb3');
  await becomes({title: 'Garden', isChanged: false, file: 'Garden.sb3'});
  await page.keyboard.press('Control+Shift+s');
  await answer('Save', 'Labyrinth.sb3');
  await becomes({title: 'Labyrinth', isChanged: false, file: 'Labyrinth.sb3'});
  // The first file still has the sprite of the first test: saving to a new place must not touch
  // the old one.
  expect([await spritesIn('Maze.sb3'), await spritesIn('Labyrinth.sb3')]).toEqual([['Hero'], ['Heroine']]);
});

test('a file that does not open costs neither the changes nor their file', async () => {
  await rename('Queen');
  await page.keyboard.press('Control+o');
  await answer('Open', 'Broken.sb3');
  // There are unsaved changes, so the editor asks before it tries the new file.
  await page.getByRole('button', {name: 'OK', exact: true}).press('Enter');
  await page.getByText('Could not load project:').waitFor();
  expect(await state()).toMatchObject({title: 'Labyrinth', isChanged: true, file: 'Labyrinth.sb3', sprites: ['Queen']});
  // A restore point under the old title is there although the load failed. The next test uses it
  // again as the older of two.
  await page.getByText('View Restore Points').click();
  await page.getByRole('row', {name: 'Labyrinth'}).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+s');
  // Polled because the key press returns before the file is written. The goal is also that the
  // save still goes to `Labyrinth.sb3` and not to the broken file.
  await expect.poll(() => spritesIn('Labyrinth.sb3')).toEqual(['Queen']);
});

test('another file takes the place of the project, and a restore point brings that back', async () => {
  await rename('King');
  await page.keyboard.press('Control+o');
  await answer('Open', 'Pong.sb3');
  // Refusing the question must leave project and changes alone; the same steps are then repeated
  // with consent.
  await page.getByRole('button', {name: 'Cancel', exact: true}).press('Enter');
  expect(await state()).toMatchObject({sprites: ['King'], isChanged: true});
  await page.keyboard.press('Control+o');
  await answer('Open', 'Pong.sb3');
  await page.getByRole('button', {name: 'OK', exact: true}).press('Enter');
  await becomes({title: 'Pong', file: 'Pong.sb3', sprites: ['Pong']});

  // Else the browser may drop the restore points when the disk is full.
  expect(await page.evaluate(() => navigator.storage.persisted())).toBe(true);
  await page.keyboard.press('Control+Shift+p');
  // Two points have this title, the newer one on top: `first` is the one with `King`, and `last`
  // further down the one with `Queen`.
  await page.getByRole('row', {name: 'Labyrinth'}).first().getByRole('button', {name: 'Restore'}).click();
  // A restored project has no file, so that a save cannot overwrite one unnoticed, and it counts
  // as changed.
  await becomes({title: 'Labyrinth', isChanged: true, file: null, sprites: ['King']});
  // It is a restore point still: another one takes its place without a question.
  await page.keyboard.press('Control+Shift+p');
  await page.getByRole('row', {name: 'Labyrinth'}).last().getByRole('button', {name: 'Restore'}).click();
  await becomes({title: 'Labyrinth', isChanged: true, sprites: ['Queen']});
});

test('a dropped project opens; other files do not take the editor away', async () => {
  // The file is built in the page and has no place on disk, hence `file: null` later. The result
  // tells whether the page prevented the browser's own action, which would be to leave the editor
  // and show the file.
  const drop = (name: string, text: string) =>
    page.evaluate(
      ([fileName, content]) => {
        const dataTransfer = new DataTransfer();
        dataTransfer.items.add(new File([content], fileName));
        const event = new DragEvent('drop', {dataTransfer, bubbles: true, cancelable: true});
        document.querySelector('[role=tablist]')!.dispatchEvent(event);
        return event.defaultPrevented;
      },
      [name, text]
    );
  expect(await drop('notes.txt', 'x')).toBe(true);
  expect(await drop('Dropped.sb3', makeProject('Dropped'))).toBe(true);
  await becomes({title: 'Dropped', file: null, sprites: ['Dropped']});
});

test('what the user gives to the page can be written back, if it is a project', async () => {
  writeFileSync(path('Thrown.sb3'), makeProject('Thrown'));
  writeFileSync(path('Picture.png'), '');
  // Drops that go through the browser's debugging protocol carry paths of real files, so the
  // editor can get a handle to write back to, unlike with the events built in the test above.
  const session = await page.context().newCDPSession(page);
  const drop = async (name: string): Promise<void> => {
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      const data = {items: [], files: [path(name)], dragOperationsMask: 1};
      await session.send('Input.dispatchDragEvent', {type, x: 400, y: 10, data});
    }
  };
  await drop('Packaged.html');
  // The project is found inside the page, but a save must not replace the page, so no file is
  // kept.
  await becomes({title: 'Packaged', file: null});
  // The reload has to bring back the same project with its title, again without a file.
  await page.reload();
  await shown(page);
  await becomes({title: 'Packaged', file: null, sprites: ['Inside']});
  await drop('Thrown.sb3');
  await becomes({title: 'Thrown', file: 'Thrown.sb3', sprites: ['Thrown']});
  await rename('Caught');
  await page.keyboard.press('Control+s');
  await becomes({isChanged: false});
  expect(await spritesIn('Thrown.sb3')).toEqual(['Caught']);

  // Others write into it while it is being opened.
  await page.evaluate(() => {
    const {vm} = window as Required<typeof window>;
    const {loadProject} = vm;
    // Holds the next load back until `goOn` is called. The original is put back first, so only
    // this one load is delayed.
    vm.loadProject = async (...values) => {
      vm.loadProject = loadProject;
      await new Promise(resolve => Object.assign(window, {goOn: resolve}));
      return loadProject.apply(vm, values);
    };
  });
  writeFileSync(path('Shared.sb3'), makeProject('Ours'));
  await drop('Shared.sb3');
  // `goOn` exists once the load has been asked for; changing the file before that could let the
  // editor read the new content.
  await page.waitForFunction('window.goOn');
  writeFileSync(path('Shared.sb3'), makeProject('Theirs'));
  await page.evaluate('goOn()');
  await becomes({title: 'Shared', sprites: ['Ours']});
  await rename('Mine');
  await page.keyboard.press('Control+s');
  // The file on disk is no longer the one that was opened, so the save asks before it replaces the
  // work of others.
  await answer('Overwrite');
  await becomes({isChanged: false});

  // The protocol needs a reference to the element, which `evaluate` of the page does not hand out
  // in this form, so the input is created through the session.
  const {result} = await session.send('Runtime.evaluate', {
    expression: `document.body.appendChild(
    Object.assign(document.createElement('input'), {type: 'file', multiple: true}))`
  });
  const files = [path('Pong.sb3'), path('Picture.png')];
  await session.send('DOM.setFileInputFiles', {objectId: result.objectId, files});
  expect(
    await page.evaluate(async () => {
      const input = document.body.lastElementChild as HTMLInputElement;
      // One project from disk, one other file from disk and one that has a project's name but
      // exists only in memory. Only the first may be given a handle.
      const given = [...input.files!, new File([], 'Made.sb3')];
      input.remove();
      return Promise.all(given.map(async file => (await window.EditorPreload!.openGivenFile(file))?.name));
    })
  ).toEqual(['Pong.sb3', undefined, undefined]);
});

test('of files that are opened at once, the last one wins', async () => {
  const drop = (files: string[][]) =>
    page.evaluate(projects => {
      // All events are sent in one go, before any of the files can finish loading.
      for (const [name, text] of projects) {
        const dataTransfer = new DataTransfer();
        dataTransfer.items.add(new File([text], name));
        document.body.dispatchEvent(new DragEvent('drop', {dataTransfer, bubbles: true, cancelable: true}));
      }
    }, files);
  await drop([
    ['First.sb3', makeProject('First')],
    ['Broken.sb3', 'none'],
    ['Page.html', makePage('Last')]
  ]);
  await becomes({title: 'Page', file: null, sprites: ['Last'], hasProblem: false});
  // Gives the earlier files time to arrive late; if one of them still replaced the last, the check
  // after this would see it.
  await page.waitForTimeout(300);
  expect(await state()).toMatchObject({title: 'Page', isChanged: false, sprites: ['Last']});
  // One that opens under another which does not: what is shown and where it is saved belong together.
  await drop([['First.sb3', makeProject('First')]]);
  // Either the old targets are already cleared or the new ones are in place. From then on the load
  // of `First` is under way and the broken file meets it in the middle.
  await page.waitForFunction(
    () => window.vm!.runtime.targets.length === 0 || window.vm!.runtime.targets[1]?.getName() === 'First'
  );
  await drop([['Broken.sb3', 'none']]);
  await becomes({title: 'First', sprites: ['First'], hasProblem: true});
});

test('a window says why its file did not open, until another one does', async () => {
  // The pages known so far, so that the new window is found and not the one already open. The new
  // one becomes `page` for the tests that follow.
  const before = app.pages();
  await app.startAgain([path('Gone.sb3')], folder);
  page = await shown(await app.page('gui.html', before));
  await page.getByText('Could not load project:').waitFor();
  const report = await page.getByRole('textbox', {name: 'Could not load project:'}).inputValue();
  expect(report).toContain('Gone.sb3: ENOENT');
  // The user should read the reason, here the missing file, and not a stack trace.
  expect(report).not.toContain('Stack');
  expect(await state()).toMatchObject({title: 'Project', isChanged: false, sprites: ['Sprite1']});
  await page.keyboard.press('Control+o');
  await answer('Open', 'Packaged.html');
  await becomes({title: 'Packaged', file: null, sprites: ['Inside'], hasProblem: false});
  // The window was started with a file that does not exist; a reload must keep the project opened
  // since then and not bring the old error back.
  await page.reload();
  await shown(page);
  await becomes({title: 'Packaged', file: null, sprites: ['Inside'], hasProblem: false});
});

test('a save that fails gives the reason', async () => {
  mkdirSync(path('stick'));
  await page.keyboard.press('Control+Shift+s');
  await answer('Save', 'stick/Away.sb3');
  await becomes({file: 'Away.sb3'});
  // The handle stays in the editor while its folder disappears, so the next save has to fail.
  rmSync(path('stick'), {recursive: true});
  await page.keyboard.press('Control+s');
  await page.getByText('Project could not save. Its folder is no longer there.').waitFor();
});

test('projects open by their address, by the id of their page, and from another window', async () => {
  const {port} = server.address() as AddressInfo;
  for (const address of [`http://localhost:${port}/games/Far%20away.sb3`, 'https://scratch.test/projects/12345']) {
    // Taken anew in each round, so that the window of this address is the one that is found. It is
    // closed again, and `page` stays with the earlier window.
    const before = app.pages();
    await app.startAgain([address], folder);
    const opened = await shown(await app.page('gui.html', before));
    expect(await state(opened)).toMatchObject({file: null, sprites: ['Remote']});
    await opened.close();
  }
  const answers = await page.evaluate(async project => {
    const received: unknown[] = [];
    // The listener is set before anything is sent. It also receives the requests, as the window
    // posts to itself, so it has to look at the type.
    window.addEventListener('message', ({data}) => {
      if (data.type === 'LOAD_SB3_RESPONSE') received.push([data.status, data.title]);
    });
    for (const [title, text] of [
      ['Sent', project],
      ['Wrong', 'no project']
    ]) {
      window.postMessage({type: 'LOAD_SB3', data: new TextEncoder().encode(text), title}, location.origin);
    }
    // Both requests are sent without waiting in between; the replies are expected in the same
    // order, and the failed second one must leave the first project open.
    while (received.length < 2) await new Promise(resolve => setTimeout(resolve, 20));
    return received;
  }, makeProject('Sent'));
  expect(answers).toEqual([
    ['success', 'Sent'],
    ['error', undefined]
  ]);
  expect(await state()).toMatchObject({title: 'Sent', sprites: ['Sent']});
});

test('a save under way is waited for, and holds the project as it was when it began', async () => {
  await page.keyboard.press('Control+Shift+s');
  await answer('Save', 'Slow.sb3');
  await becomes({file: 'Slow.sb3', isChanged: false});
  await page.evaluate(() => {
    const {vm} = window as Required<typeof window>;
    // 2 ** 16 bytes is the most that `getRandomValues` fills in one call.
    vm.runtime.assetManager.createAsset('noise.bin', crypto.getRandomValues(new Uint8Array(2 ** 16)), 'bin');
    // As on a slow disk: all is written, but the file does not close until `endSave`.
    const mayClose = new Promise<void>(resolve => {
      Object.assign(window, {endSave: resolve});
    });
    const handle = window.ReduxStore!.getState().scratchGui.zp.fileHandle!;
    const {createWritable} = handle;
    // Passes everything on to the real writer but holds `close` back. The browser puts the new
    // content into the file only on closing, so until then the file is as before. Once `endSave`
    // has been called, later saves pass without a wait.
    handle.createWritable = async () => {
      const writer = await createWritable.call(handle);
      return {
        write: data => writer.write(data),
        abort: () => writer.abort(),
        async close() {
          Object.assign(window, {isClosingFile: true});
          await mayClose;
          await writer.close();
        }
      };
    };
  });
  await rename('Before');
  await page.keyboard.press('Control+s');
  await page.getByText('Saving project…').waitFor();
  await page.waitForFunction('window.isClosingFile');
  // Changed while the file waits to be closed: this name must not get into the save that is
  // running, nor be taken for saved.
  await rename('After');
  // The window does not close under it.
  await page.close({runBeforeUnload: true});
  await answer('Stay');
  // The wait begins before the save is let go, so that a message shown only briefly is not missed.
  const isTold = page.getByText('is not in the file yet').waitFor();
  await page.evaluate('window.endSave()');
  await isTold;
  expect(await state()).toMatchObject({isChanged: true, sprites: ['After']});
  expect(await spritesIn('Slow.sb3')).toEqual(['Before']);
  await page.keyboard.press('Control+s');
  await becomes({isChanged: false});
  expect(await spritesIn('Slow.sb3')).toEqual(['After']);
});

test('a program that is killed leaves every file and every restore point whole', async () => {
  const program = await startApplication({args: [path('Pong.sb3')]});
  page = await shown(await program.page('gui.html'));
  // Listens before it triggers, since the end could otherwise be announced unheard.
  const create = () =>
    page.evaluate(
      () =>
        new Promise<void>(resolve => {
          window.vm!.on('RESTORE_POINT_END', () => resolve());
          window.vm!.emit('TRIGGER_MANUAL_RESTORE_POINT');
        })
    );
  await page.evaluate(() => {
    // Thirty million random bytes barely compress, so that saving takes long enough to be
    // interrupted. They are filled in 500 steps of 60 000 because of the limit on one call.
    const noise = new Uint8Array(3e7);
    for (let i = 0; i < noise.length; i += 60_000) crypto.getRandomValues(noise.subarray(i, i + 60_000));
    window.vm!.runtime.assetManager.createAsset('noise.bin', noise, 'bin');
  });
  await rename('Kept');
  await create();
  await rename('Lost');
  // Starts a restore point and a save together, and looks every 5 ms for the file that is written
  // beside `Pong.sb3`. Its appearance shows that the save has begun but has not yet replaced the
  // project.
  await Promise.all([
    page.evaluate(() => void window.vm!.emit('TRIGGER_MANUAL_RESTORE_POINT')),
    page.keyboard.press('Control+s'),
    expect.poll(() => readdirSync(folder).some(name => name.startsWith('Pong.sb3.')), {interval: 5}).toBe(true)
  ]);
  program.process.kill('SIGKILL');
  await program.exited;
  // Still the plain text from the beginning, byte for byte, neither cut short nor partly
  // overwritten.
  expect(readFileSync(path('Pong.sb3'), 'utf8')).toBe(makeProject('Pong'));

  const portFile = join(program.userData, 'web/DevToolsActivePort');
  // The killed program left its port behind. Without removing it, the poll below would accept the
  // old port at once.
  rmSync(portFile);
  // Not awaited here: it settles when the program ends, which happens only after `Leave` at the
  // end of the test.
  const ended = program.startAgain([], folder);
  // The line break shows that the port on the first line is complete.
  await expect.poll(() => existsSync(portFile) && readFileSync(portFile, 'utf8')).toContain('\n');
  await program.reconnect();
  page = await shown(await program.page('gui.html'));
  await page.keyboard.press('Control+Shift+p');
  // The oldest point with this title is the one finished before the kill, with the sprite `Kept`
  // and all of the noise.
  await page.getByRole('row', {name: 'Pong'}).last().getByRole('button', {name: 'Restore'}).click();
  await becomes({title: 'Pong', sprites: ['Kept']});
  expect(await page.evaluate(() => window.vm!.runtime.assetManager.assets[0].asset.data.length)).toBe(3e7);
  // No file has it.
  await page.close({runBeforeUnload: true});
  const question = await program.page(DIALOG);
  await closeBy(question, () => question.getByRole('button', {name: 'Leave'}).click());
  await ended;
  await program.stop();
});

test('a program that is ended from outside keeps what was not saved', async () => {
  // Both starts use this directory, so the second finds what the first has kept. It lies in the
  // shared folder and is removed with it.
  const userData = path('user');
  const first = await startApplication({userData});
  // Registered at once, so that the program is stopped even if a later step fails.
  onTestFinished(() => first.stop());
  page = await shown(await first.page('gui.html'));
  await rename('Unsaved');
  await becomes({isChanged: true});
  // Unlike `SIGKILL`, this signal can be handled: the program has time to keep the changes and
  // must then end with code 0.
  first.process.kill('SIGHUP');
  expect(await first.exited).toBe(0);
  const next = await startApplication({userData});
  onTestFinished(() => next.stop());
  page = await shown(await next.page('gui.html'));
  await page.keyboard.press('Control+Shift+p');
  await page.getByRole('row', {name: 'Project'}).last().getByRole('button', {name: 'Restore'}).click();
  await becomes({sprites: ['Unsaved']});
});
