/*
 * Drives the built editor in a browser against a community server held by the test process, and
 * checks both ends: the server's projects and calls, and the page's store, session record, address
 * and visible texts. One server and one built page serve all tests. The switches are reset before
 * each test, but projects and users stay, so later tests compare with a count or titles taken
 * beforehand, look at the last project, or clear the map. Failures and races are made with
 * server.switches and with routes that hold a request until the test releases it.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, beforeEach, expect, test} from 'vitest';
import {startCommunityServer, type CommunityServer} from '../../../testing/community-server';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {chooseFromFile, openSignedIn, signIn} from '../../testing/community';

let server: CommunityServer;
let built: BuiltPage;
beforeAll(async () => {
  [server, built] = await Promise.all([startCommunityServer(), startBuiltPage()]);
});
beforeEach(() => {
  // The agreement is an object of its own, so its version is set separately; listing it in this
  // assignment would replace the whole object.
  Object.assign(server.switches, {delay: 0, line: 'good', refuseUploads: ''});
  server.switches.agreement.version = 0;
});
afterAll(async () => {
  await built.close();
  server.close();
});

const open = (username: string, query?: string): Promise<Page> => openSignedIn(built, server, username, query);
const isChanged = (page: Page): Promise<boolean> =>
  page.evaluate(() => window.ReduxStore!.getState().scratchGui.projectChanged);
/**
 * Counts over the whole life of the server, not per test. The totals 2 and 3 in the first test
 * hold because nothing was uploaded before it.
 */
const countUploads = (): number => server.calls.filter(call => call.endsWith('/upload')).length;
/**
 * A sprite's name ends up in the project's JSON, so each rename is a change that can be searched
 * for on the server.
 */
const rename = (page: Page, name: string): Promise<void> =>
  page.evaluate(text => window.vm!.renameSprite(window.vm!.editingTarget!.id, text), name);
/**
 * A missing record reads as null, because the text 'null' is parsed in its place; the tests
 * compare with that.
 */
const recordOf = (page: Page): Promise<any> =>
  page.evaluate(() => JSON.parse(sessionStorage.getItem('vn:vantelle-current-project') ?? 'null'));

/** Opens the window that saves a new project, and gives the project this title. */
async function openSave(page: Page, title: string): Promise<void> {
  await chooseFromFile(page, 'Save to Ovelt');
  // The title has the focus, and is selected.
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('vn-share-title');
  // "Untitled" stands in the emptied field, until the first letter.
  await page.keyboard.press('Delete');
  await page.keyboard.type(title);
}

test('a project goes up, then only what has changed of it, and another user remixes it', async () => {
  const ann = await open('reefmaker');
  await openSave(ann, '采珠人');
  await ann.keyboard.press('Enter');
  await ann.getByText('Your project is saved to Ovelt').waitFor();
  // Takes the oldest project in the map, which is the one just saved only as long as no earlier
  // test has added any. It is the server's live object: later uploads show in it, and fields set
  // here change what the server works with.
  const [project] = server.projects.values();
  expect([project.title, project.uploaded.length, project.thumbnail!.length > 0]).toEqual(['采珠人', 4, true]);
  expect(ann.url()).toContain(`#ov-${project.id}`);
  await ann.getByRole('button', {name: 'Close', exact: true}).last().click();

  // While it travels, work goes on: the platform has not got that.
  await rename(ann, 'Diver');
  // The delay leaves time to rename the sprite again between the recorded upload call and its
  // answer.
  server.switches.delay = 1500;
  await ann.keyboard.press('Control+s');
  await expect.poll(countUploads).toBe(2);
  await rename(ann, 'Whale');
  await ann.getByText('changed since is not on Ovelt').waitFor();
  // Only a name has changed, so the second upload brings no files: the list is empty where the
  // first one had four entries. The project still counts as changed, because "Whale" came after
  // the upload had begun.
  expect([project.uploaded, await isChanged(ann)]).toEqual([[], true]);
  expect(String(project.json)).toContain('Diver');

  // Another project takes its place meanwhile: it is none of the platform's.
  await ann.keyboard.press('Control+s');
  await expect.poll(countUploads).toBe(3);
  // Loading the project's own JSON is enough to count as another project, although the content is
  // the same.
  await ann.evaluate(async () => window.vm!.loadProject(window.vm!.toJSON()));
  await expect.poll(() => String(project.json)).toContain('Whale');
  server.switches.delay = 0;
  // A fixed wait, as the test is for something that must not happen: the late answer must not
  // bring back the record or the address of the project that was replaced.
  await ann.waitForTimeout(1000);
  expect([await recordOf(ann), ann.url()]).toEqual([null, expect.not.stringContaining('#ov-')]);

  project.shared = true;
  const ben = await open('pixelcat', `#ov-${project.id}`);
  await rename(ben, 'Shark');
  await ben.keyboard.press('Control+s');
  await ben.getByRole('button', {name: 'Remix', exact: true}).click();
  await ben.getByText('Your project is saved to Ovelt').waitFor();
  const remix = [...server.projects.values()].at(-1)!;
  // The remix is the newest entry and belongs to the second user. "Shark" must be in it and not in
  // the original.
  expect([remix.owner, String(remix.json).includes('Shark'), String(project.json).includes('Shark')]).toEqual([
    'pixelcat',
    true,
    false
  ]);

  // The login has expired when the page opens again. With the next one it is the user's own project still.
  remix.shared = true;
  await ben.reload();
  await expect.poll(() => recordOf(ben)).toMatchObject({id: remix.id, isOwner: false});
  await signIn(ben, 'pixelcat');
  await expect.poll(() => recordOf(ben)).toMatchObject({id: remix.id, isOwner: true});
  await ben.close();
  await ann.close();
});

test('the details of a project tell its size on the platform as soon as it is there', async () => {
  const page = await open('reefmaker');
  // The dialog is opened before the project is on the platform and stays open, so its figures have
  // to follow the save, and later the loading of another project, without being opened again.
  await page.evaluate(() =>
    window.ReduxStore!.dispatch({
      type: 'scratch-gui/modals/OPEN_MODAL',
      modal: 'projectMetadataModal',
      view: 'optimiser'
    } as any)
  );
  const details = page.getByRole('dialog', {name: 'Project details'});
  await details.getByText('Not uploaded').waitFor();
  await openSave(page, 'Reef');
  await page.keyboard.press('Enter');
  await page.getByText('Your project is saved to Ovelt').waitFor();
  const total = details.getByText('Total stored').locator('..');
  // Any digit but zero will do; a total of "0 B" would not match.
  await expect.poll(() => total.textContent()).toMatch(/[1-9]/);
  await page.evaluate(() => window.vm!.loadProject(window.vm!.toJSON()));
  await details.getByText('Not uploaded').waitFor();
  await page.close();
});

test('what is typed as text goes up with its project', async () => {
  const page = await open('reefmaker');
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name: 'Edit as text'}).click();
  await page.getByText('Plinken workspace ready').waitFor();
  // Moves to the end of the text, so that the typed script is added to what stands there.
  await page.keyboard.press('Control+End');
  await page.keyboard.type('\nwhen flag {\nsay "typed";');
  // The save follows the typing without a pause, so the text has to be in the project by the time
  // the project is packed for the upload.
  await chooseFromFile(page, 'Save to Ovelt');
  await page.getByRole('button', {name: 'Save', exact: true}).click();
  await page.getByText('Your project is saved to Ovelt').waitFor();
  expect([String([...server.projects.values()].at(-1)!.json), await isChanged(page)]).toEqual([
    expect.stringContaining('typed'),
    false
  ]);
  await page.close();
});

test('what the platform refuses is told, and can be tried again', async () => {
  const page = await open('reefmaker');
  server.switches.refuseUploads = 'project_too_large';
  const before = server.projects.size;
  await chooseFromFile(page, 'Save to Ovelt');
  const save = page.getByRole('button', {name: 'Save', exact: true});
  await save.click();
  await page.getByRole('button', {name: 'Check project storage'}).waitFor();
  // Neither side keeps anything of the refused upload: the server has as many projects as before,
  // and the page has no record of one.
  expect([server.projects.size, await recordOf(page)]).toEqual([before, null]);

  // The same window stays open through the refusal, the lost line and the new agreement, so each
  // retry uses the same button.
  server.switches.line = 'down';
  await save.click();
  await page.getByText('Ovelt does not answer').waitFor();

  server.switches.line = 'good';
  server.switches.refuseUploads = '';
  // Version 3 makes the save stop at a question first, and its number appears in the button that
  // accepts it.
  server.switches.agreement.version = 3;
  await save.click();
  await page.getByRole('button', {name: 'Accept v3 & save'}).click();
  await page.getByText('Your project is saved to Ovelt').waitFor();
  await page.getByRole('button', {name: 'Close', exact: true}).last().click();

  // A session that ends during the upload is renewed; what was in the first one's hands is not the next user's.
  server.endSessions();
  await rename(page, 'Squid');
  await page.keyboard.press('Control+s');
  await expect.poll(() => String([...server.projects.values()].at(-1)!.json)).toContain('Squid');
  await rename(page, 'Crab');
  // Keeps the upload in the browser until release() is called, so that the change of user surely
  // falls in the middle of it. The route stays for the rest of the test, but lets later uploads
  // pass once the promise is resolved.
  let release = (): void => {};
  const held = new Promise<void>(resolve => (release = resolve));
  await page.route('**/upload', async route => held.then(() => route.continue()));
  // Waiting for the request has to begin before the key is pressed, or a quick request could be
  // missed.
  await Promise.all([page.waitForRequest('**/upload'), page.keyboard.press('Control+s')]);
  await page.getByRole('button', {name: 'Account of reefmaker'}).click();
  await page.getByRole('menuitem', {name: 'Sign out'}).click();
  await signIn(page, 'pixelcat');
  release();
  await page.getByText('another user signed in').waitFor();
  // It would be a new project of theirs.
  await save.waitFor();
  expect([await recordOf(page), page.url()]).toEqual([null, expect.not.stringContaining('#ov-')]);

  // That somebody is banned is not told to whoever signs in next.
  server.users.pixelcat.isBanned = true;
  server.endSessions();
  await save.click();
  const ban = page.getByText('You were banned for copying.').last();
  await ban.waitFor();
  // The server's users outlive this test, so the ban is lifted again for the tests that follow.
  server.users.pixelcat.isBanned = false;
  await signIn(page, 'reefmaker');
  await ban.waitFor({state: 'hidden'});
  await page.close();
});

test('an update that has nothing to replace makes nothing by itself', async () => {
  const page = await open('reefmaker');
  const titles = (): string[] => [...server.projects.values()].map(({title}) => title);
  const save = page.getByRole('button', {name: 'Save', exact: true});
  const close = (): Promise<void> => page.getByRole('button', {name: 'Close', exact: true}).last().click();
  await openSave(page, 'Lost');
  await save.click();
  await page.getByText('Your project is saved to Ovelt').waitFor();
  await close();

  // Somebody has deleted it on the website.
  await rename(page, 'Eel');
  server.projects.delete((await recordOf(page)).id);
  const before = titles();
  await page.keyboard.press('Control+s');
  await page.getByText('This project is not on Ovelt any more').waitFor();
  // The window has changed from updating to saving, as the title field shows, but no project has
  // been made without a click, and the record of the deleted one is gone.
  expect([await page.locator('#vn-share-title').count(), titles(), await recordOf(page)]).toEqual([1, before, null]);

  // "Cancel" ends it as long as nothing is being saved.
  await page.evaluate(() => sessionStorage.clear());
  server.switches.delay = 1000;
  // Listening begins before the click, so the answer cannot slip by unnoticed.
  const answered = page.waitForResponse('**/agreement');
  await save.click();
  await page.getByRole('button', {name: 'Saving…'}).waitFor();
  await page.getByRole('button', {name: 'Cancel'}).click();
  // Lets the cancelled save receive its answer before the next one starts. Had it gone on
  // regardless, the titles below would hold one more than "Found".
  await answered;
  server.switches.delay = 0;
  await openSave(page, 'Found');
  await save.click();
  await page.getByText('Your project is saved to Ovelt').waitFor();
  expect(titles()).toEqual([...before, 'Found']);
  await close();

  // The window that was to update it turns into one that saves, once its owner has gone.
  await rename(page, 'Ray');
  // A raised version stops the update at a question, which gives time to change the user while the
  // window is open.
  server.switches.agreement.version++;
  await page.keyboard.press('Control+s');
  await page.getByRole('button', {name: 'Cancel'}).waitFor();
  await page.getByRole('button', {name: 'Account of reefmaker'}).click();
  await page.getByRole('menuitem', {name: 'Sign out'}).click();
  await signIn(page, 'pixelcat');
  await save.waitFor();
  expect(titles()).toEqual([...before, 'Found']);
  await page.getByRole('button', {name: 'Cancel'}).click();

  // While nothing is known yet of whose project it is, nobody gets a copy without having asked for it.
  server.switches.agreement.version = 0;
  const [other] = server.projects.keys();
  // The record has an id but no isOwner, as before the platform has answered. The project belongs
  // to the first user while the second one is signed in, so saving must end in the offer of a
  // remix.
  await page.evaluate(id => sessionStorage.setItem('vn:vantelle-current-project', JSON.stringify({id})), other);
  await page.keyboard.press('Control+s');
  await page.getByRole('button', {name: 'Remix', exact: true}).waitFor();
  expect(titles()).toEqual([...before, 'Found']);
  await page.close();
});

test('however often a project is saved before an answer comes, it is on the platform once', async () => {
  const page = await open('reefmaker');
  // From here on the map holds only what this test makes, so its whole content can be compared.
  server.projects.clear();
  // Gives the sprite name found in each project, or '' for one that was made but never filled.
  // Other content has no match, so the index throws and the test fails.
  const contents = (): string[] => [...server.projects.values()].map(({json}) => /Eel|Ray|^$/.exec(String(json))![0]);
  const save = async (): Promise<void> => {
    await chooseFromFile(page, 'Save to Ovelt');
    await page.getByRole('button', {name: 'Save', exact: true}).click();
  };
  // The line is lost before the platform can tell that it has made the project.
  server.switches.line = 'cut';
  await save();
  await page.getByText('Ovelt does not answer').waitFor();
  // The project exists, but is empty, and the page has had no answer about it. The next saves must
  // fill this one instead of making a second.
  expect(contents()).toEqual(['']);
  server.switches.line = 'good';
  await page.keyboard.press('Escape');

  // The window is closed while the upload stands still, and work goes on.
  await page.clock.install();
  // A handler that does nothing leaves the request open for good; it catches only the first
  // upload.
  await page.route('**/upload', () => {}, {times: 1});
  await Promise.all([page.waitForRequest('**/upload'), save()]);
  await page.keyboard.press('Escape');
  await rename(page, 'Eel');
  await page.clock.fastForward('00:40');
  let release = (): void => {};
  const held = new Promise<void>(resolve => (release = resolve));
  await page.route('**/upload', route => held.then(() => route.continue()), {times: 1});
  await Promise.all([page.waitForRequest('**/upload'), page.keyboard.press('Control+s')]);
  // The first upload is given up while the second one is on its way.
  await page.clock.fastForward('00:30');
  // By now the first upload has waited 40 + 30 = 70 seconds and is given up, while the second has
  // waited only 30 and is still allowed to finish.
  await page.getByText('Ovelt does not answer').waitFor();
  release();
  await page.getByText('Project saved').waitFor();
  // One project holding the later content, and the record points to it: the failure of the first
  // upload has not undone the second.
  expect([contents(), (await recordOf(page)).id]).toEqual([['Eel'], [...server.projects.keys()][0]]);

  // That all is done stays on show while another project is opened.
  await rename(page, 'Ray');
  await chooseFromFile(page, 'Update Ovelt project');
  await page.getByRole('button', {name: 'Update', exact: true}).click();
  const done = page.getByText('Your project is saved to Ovelt');
  await done.waitFor();
  await page.evaluate(async () => window.vm!.loadProject(window.vm!.toJSON()));
  await expect.poll(() => recordOf(page)).toBeNull();
  // The record is gone with the old project, yet the message about the finished update is still
  // visible.
  expect([contents(), await done.isVisible()]).toEqual([['Ray'], true]);

  // Both are to be a new project, as the first has not been made yet.
  server.projects.clear();
  await page.getByRole('button', {name: 'Close', exact: true}).last().click();
  await page.route('**/api/projects', async route => {
    // This timer runs in the test process, so the page's fake clock does not touch it. For two
    // real seconds the first creation is unanswered, and the second save starts within them.
    await new Promise(resolve => setTimeout(resolve, 2000));
    await route.continue();
  });
  await save();
  await page.getByText('Creating project').waitFor();
  await page.keyboard.press('Escape');
  await save();
  await done.waitFor();
  expect(contents()).toEqual(['Ray']);
  await page.close();
});

test('an upload that does not arrive leaves no empty project', async () => {
  const page = await open('reefmaker');
  const before = server.projects.size;
  // Returns once the upload request is out. The empty project is made before that, hence one more
  // than at the start, and each case below must bring the number back down.
  const beginUpload = async (): Promise<void> => {
    await chooseFromFile(page, 'Save to Ovelt');
    await Promise.all([
      page.waitForRequest('**/upload'),
      page.getByRole('button', {name: 'Save', exact: true}).click()
    ]);
    expect(server.projects.size).toBe(before + 1);
  };
  let release = (): void => {};
  const held = new Promise<void>(resolve => (release = resolve));
  // Continuing a request that the page has meanwhile dropped can fail; that must not fail the
  // test.
  await page.route('**/upload', async route => held.then(() => route.continue()).catch(() => {}));
  await beginUpload();
  await page.getByRole('button', {name: 'Account of reefmaker'}).click();
  await page.getByRole('menuitem', {name: 'Sign out'}).click();
  // Until then the upload would still be theirs.
  await page.getByRole('button', {name: 'Sign in'}).first().waitFor();
  release();
  await page.getByText('Sign in first').waitFor();
  expect([server.projects.size, await recordOf(page)]).toEqual([before, null]);
  await page.getByRole('button', {name: 'Cancel'}).click();

  await signIn(page, 'reefmaker');
  // Removes the route that lets uploads through, so that the next one is never answered.
  await page.unrouteAll();
  await page.route('**/upload', () => {});
  await page.clock.install();
  await beginUpload();
  // An upload that stands still is given up.
  await page.clock.fastForward('01:01');
  await page.getByText('Ovelt does not answer').waitFor();
  expect(server.projects.size).toBe(before);
  await page.getByRole('button', {name: 'Cancel'}).click();

  await beginUpload();
  // The page goes away in the middle of an upload. Once the same user has signed in again, the
  // empty project has to disappear.
  await page.reload();
  await signIn(page, 'reefmaker');
  await expect.poll(() => server.projects.size).toBe(before);
  await page.close();
});

test('projects ask before they use the account, one after the other', async () => {
  const page = await open('reefmaker');
  // Not awaited here: the result comes only after the buttons below have been clicked.
  const answers = page.evaluate(async () => {
    const host = window.vm!.runtime.talvoHost as any;
    // Both requests start at once, yet the questions appear singly and in order. The first is
    // refused and the second granted, which gives false and true, with only posts:view among the
    // granted scopes.
    const asked = [['posts:create'], ['posts:view']].map(scopes => host.ensureConsent(scopes));
    return [
      ...(await Promise.all(asked)),
      host.grantedScopes(),
      await host.call('logout').catch((e: Error) => e.message)
    ];
  });
  await page.getByText('Create posts as you').waitFor();
  await page.getByRole('button', {name: 'Not now'}).click();
  await page.getByText('See posts you can access').waitFor();
  await page.getByRole('button', {name: 'Connect', exact: true}).click();
  expect(await answers).toEqual([false, true, ['posts:view'], 'Unknown Ovelt Accounts method: logout']);
  // Consent belongs to the project that asked for it, so loading another leaves no scope granted.
  await page.evaluate(async () => window.vm!.loadProject(window.vm!.toJSON()));
  expect(await page.evaluate(() => (window.vm!.runtime.talvoHost as any).grantedScopes())).toEqual([]);
  await page.close();
});

test('the featured project is still known when the window opens again', async () => {
  const page = await open('reefmaker');
  server.addProject('reefmaker', 'Best');
  [...server.projects.values()].at(-1)!.shared = true;
  const openActions = async (): Promise<void> => {
    await page.getByRole('button', {name: 'My Stuff'}).click();
    await page.getByRole('button', {name: 'My Projects'}).click();
    await page.getByRole('button', {name: 'Actions for Best'}).click();
  };
  await openActions();
  await page.getByRole('menuitem', {name: 'Feature on profile'}).click();
  await expect.poll(() => server.users.reefmaker.featuredProject).not.toBe('');
  await page.keyboard.press('Escape');
  // Without this wait, the next clicks could still land in the window that is closing.
  await page.getByRole('button', {name: 'Actions for Best'}).waitFor({state: 'hidden'});
  await openActions();
  await page.getByRole('menuitem', {name: 'Remove profile feature'}).click();
  await expect.poll(() => server.users.reefmaker.featuredProject).toBe('');
  await page.close();
});

test('the keyboard alone deletes a project', async () => {
  const page = await open('reefmaker');
  server.addProject('reefmaker', 'Old');
  await page.getByRole('button', {name: 'My Stuff'}).press('Enter');
  await page.getByRole('button', {name: 'My Projects'}).press('Enter');
  const actions = page.getByRole('button', {name: 'Actions for Old'});
  const question = page.getByRole('dialog', {name: 'Old'});
  const ask = async (): Promise<void> => {
    await actions.press('Enter');
    await page.getByRole('menuitem', {name: 'Delete'}).press('Enter');
    await question.waitFor();
  };
  const inFocus = (): Promise<string | null> => page.evaluate(() => document.activeElement!.textContent);
  await ask();
  // The focus starts on the harmless button, so pressing Enter once too often does not delete
  // anything.
  expect(await inFocus()).toBe('Cancel');
  await page.keyboard.press('Escape');
  await question.waitFor({state: 'hidden'});
  // After Escape the focus is back on the button that opened the menu, so a keyboard user does not
  // lose their place.
  expect(await actions.evaluate(button => button === document.activeElement)).toBe(true);

  const remove = async (): Promise<void> => {
    await ask();
    // From "Cancel" one Tab leads to the button that confirms.
    await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
  };
  // The first attempt fails for lack of a connection. The project has to stay in the list with its
  // menu working, as the second attempt goes the same way.
  server.switches.line = 'down';
  await remove();
  await page.getByText('Ovelt does not answer').waitFor();
  server.switches.line = 'good';
  await remove();
  await actions.waitFor({state: 'hidden'});
  expect([...server.projects.values()].some(({title}) => title === 'Old')).toBe(false);
  await page.close();
});
