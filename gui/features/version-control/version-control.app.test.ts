/*
 * Plays whole user scenarios against running copies of the application and checks that histories,
 * merges and half-finished text survive sharing, saving, reopening and a killed process. A Person
 * ties together one application, one of its pages and the version control dialog. Its methods
 * mostly click through the interface, while say and sayings reach into the page's VM to change and
 * read the project directly. Steps are kept in order by waiting for a visible text or by polling,
 * because a click returns before the work it starts is done. The Git server is shared by the
 * scenarios, whereas applications are stopped after each one.
 */
import type {Locator, Page} from 'playwright-core';
import {afterAll, afterEach, beforeAll, expect, it} from 'vitest';
import {readFileSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {startApplication, type Application, type ApplicationOptions} from '../../../src-main/testing/application';
import {writeZip, ZipArchive, type FileToZip} from '../../../storage/zip-archive';
import {closeBy} from '../../../testing/close-page';
import {block, loadSmallProject, smallProjectFile} from '../../testing/small-project';
import {startGitServer, type GitServer} from './testing/git-server';

let server: GitServer;
/**
 * Filled by Person.start. Further windows of an application are not entered again, as they share
 * its process.
 */
const applications: Application[] = [];
beforeAll(async () => {
  // One server serves all scenarios, so a mode set in one of them stays set for those that follow.
  server = await startGitServer();
});
afterEach(async () => {
  // splice(0) empties the list while handing over its content, so the next test starts with none
  // and nothing is stopped twice. Applications that a test has killed itself are still in the
  // list, so stop is called for them too.
  await Promise.all(applications.splice(0).map(application => application.stop()));
});
afterAll(() => server.close());

/** Somebody with the editor and its window for versions. */
class Person {
  /**
   * Private, because a Person is only of use once its page shows a project and the dialog is open.
   * Both start and open go through at, which sees to that.
   */
  private constructor(
    readonly application: Application,
    readonly page: Page,
    readonly window: Locator
  ) {}

  static async start(options?: ApplicationOptions): Promise<Person> {
    const application = await startApplication(options);
    applications.push(application);
    return Person.at(application, await application.page('gui.html'));
  }

  /**
   * Waits for the project before it opens the dialog. While the store does not exist yet, the
   * optional chain gives undefined, which counts as not ready, so the wait goes on instead of
   * failing.
   */
  private static async at(application: Application, page: Page, notice?: string): Promise<Person> {
    await page.waitForFunction(() =>
      window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
    );
    // It is gone after some seconds.
    if (notice) await page.getByText(notice).waitFor();
    // A locator is looked up anew at each use, so it can be made before the dialog exists and
    // still works after the dialog was closed and opened again.
    const person = new Person(application, page, page.getByRole('dialog', {name: 'Version Control'}));
    await person.openWindow();
    return person;
  }

  /** In a further window, by a double click on the file. The notice is what that then says. */
  async open(file: string, notice?: string): Promise<Person> {
    // Noted before the second start, so that the lookup below can be told which pages were there
    // already.
    const present = this.application.pages();
    await this.application.startAgain([file], this.application.folder);
    return Person.at(this.application, await this.application.page('gui.html', present), notice);
  }

  /** In the same window, through the menu. */
  async openHere(file: string): Promise<void> {
    // The menu belongs to the page and not to the dialog, so the page is passed here. An open
    // dialog is closed by the callers first.
    await this.press('File', this.page);
    await this.page.getByRole('menuitem', {name: 'Load from your computer'}).click();
    const picker = await this.application.page('ovelt-dialog');
    await picker.getByRole('textbox').fill(file);
    await closeBy(picker, () => picker.keyboard.press('Enter'));
  }

  /**
   * Returns only when the text workspace says that it is ready, so that keys pressed next reach
   * the editor.
   */
  async openText(): Promise<void> {
    await this.page.getByRole('button', {name: 'Tools'}).click();
    await this.page.getByRole('menuitem', {name: 'Edit as text'}).click();
    await this.page.getByText('Plinken workspace ready').waitFor();
  }

  async openWindow(): Promise<void> {
    await this.page.getByRole('button', {name: 'Tools'}).click();
    await this.page.getByRole('menuitem', {name: 'Git'}).click();
  }

  /**
   * An arrow function in a field, so it keeps its person when it is destructured, as one scenario
   * does. The name must match exactly, or "Commit" would also find "Commit merge". Without a
   * second argument the search stays inside the dialog; buttons elsewhere need the page.
   */
  press = (name: string, within: Locator | Page = this.window): Promise<void> =>
    within.getByRole('button', {name, exact: true}).click();
  /** A page of the window. */
  show = this.press;

  /**
   * Changes the sprite's first text field. The sprite has to exist and to have such a field,
   * otherwise the call throws inside the page.
   */
  async say(name: string, says: string): Promise<void> {
    // The function runs in the browser and cannot see variables of the test, so both values travel
    // as one serialised tuple.
    await this.page.evaluate(
      ([spriteName, text]) => {
        const {vm} = window as Required<typeof window>;
        const target = vm.runtime.targets.find(each => each.getName() === spriteName)!;
        const [field] = Object.values(target.blocks._blocks).filter(({opcode}) => opcode === 'text');
        target.blocks.changeBlock({id: field.id, element: 'field', name: 'TEXT', value: text});
        // Announces the change by hand, so that whatever listens for project changes hears of this
        // edit as well.
        vm.runtime.emitProjectChanged();
      },
      [name, says] as const
    );
  }

  /** What each sprite says. */
  sayings = (): Promise<Record<string, string>> =>
    this.page.evaluate(() =>
      Object.fromEntries(
        window.vm!.runtime.targets.slice(1).map(target => {
          // Takes the first text field, so the answer is meaningful for sprites with one text,
          // like those made by sprite. A sprite without any gives the string "undefined".
          const field = Object.values(target.blocks._blocks).find(({opcode}) => opcode === 'text');
          return [target.getName(), String(field?.fields.TEXT.value)];
        })
      )
    );

  /**
   * Stages and commits everything, so there must be a change to commit. The history may show more
   * than the message: "Second" is later looked for as "feat: Second".
   */
  async commit(message: string): Promise<void> {
    await this.show('Changes');
    await this.press('Stage all');
    await this.window.getByPlaceholder('Describe your changes…').fill(message);
    // Many look once more at what they commit.
    await this.show('Diff');
    // The message was typed before this detour and is not filled in again, so it has to outlast
    // the change of pages.
    await this.show('Changes');
    await this.press('Commit');
    // An edit made before this text appears could still slip into the commit, so callers may go on
    // only afterwards.
    await this.window.getByText('No uncommitted changes.').waitFor();
  }
}

/**
 * Two linked blocks, a hat and a say block. The literal in MESSAGE is loaded as a block with the
 * opcode "text", which is what say and sayings search for.
 */
const sprite = (name: string, says: string) => ({
  name,
  blocks: {
    flag: block('event_whenflagclicked', null, 'say'),
    say: block('looks_say', 'flag', null, {MESSAGE: [1, [10, says]]})
  }
});

it('shares a project between two people', async () => {
  // Each has an application of their own, so that changes travel between them through the Git
  // server.
  const [ann, bo] = await Promise.all([Person.start(), Person.start()]);
  server.mode = 'token';
  const url = server.url('reef.git');
  await loadSmallProject(ann.page, {sprites: [sprite('Cat', 'one'), sprite('珍珠', 'two')]});
  await ann.press('Initialize repository');
  await ann.window.getByText('No uncommitted changes.').waitFor();
  const writeReadme = async (text: string): Promise<void> => {
    await ann.show('Readme');
    await ann.window.getByLabel('Project README').fill(text);
    await ann.press('Save README');
    await ann.show('Changes');
  };
  // A README is written and then emptied. The empty one must count as no change at all, which is
  // why the log on the server is expected to hold the first commit alone.
  await writeReadme('Reef');
  await ann.window.getByText('README.md').waitFor();
  await writeReadme('');
  await ann.window.getByText('No uncommitted changes.').waitFor();

  await ann.show('Remote');
  await ann.window.getByLabel('Address', {exact: true}).fill(url);
  await ann.press('Add remote');
  await ann.window.getByLabel('Personal access token').fill(server.token);
  await ann.press('Push');
  // The first push of each person is confirmed outside the dialog, hence the page as second
  // argument. Their later pushes go through without this step.
  await ann.press('Send', ann.page);
  await ann.window.getByText('Pushed main to origin.').waitFor();
  expect(server.git('reef.git', 'log', '--format=%s')).toBe('Initialize repository');

  // Bo puts the token into the address, while Ann typed hers into a field, so both ways are
  // covered. Nothing enters it again for his later pushes.
  await bo.window.getByLabel('Repository address').fill(url.replace('//', `//bo:${server.token}@`));
  await bo.press('Clone');
  await bo.window.getByText('Working changes').waitFor();
  expect(await bo.sayings()).toEqual({Cat: 'one', 珍珠: 'two'});
  await bo.say('Cat', 'bo');
  await bo.commit('Bo was here');
  await bo.show('Remote');
  await bo.press('Push');
  await bo.press('Send', bo.page);
  await bo.window.getByText('Pushed main to origin.').waitFor();

  // All that she has is committed: nothing is asked.
  await ann.press('Pull');
  await ann.window.getByText('Pulled the latest changes.').waitFor();
  expect(await ann.sayings()).toEqual({Cat: 'bo', 珍珠: 'two'});

  // Both go on, each with another sprite.
  await ann.say('珍珠', 'ann');
  await ann.commit('fix: Ann too');
  await bo.say('Cat', 'bo again');
  await bo.commit('More');
  await bo.show('Remote');
  await bo.press('Push');
  await bo.window.getByText('Pushed main to origin.').waitFor();
  await ann.show('Remote');
  // Both have now committed on top of the same commit and Bo has pushed first. Ann's push is
  // therefore turned down, and her pull does not merge by itself but sends her to the Branches
  // page.
  await ann.press('Push');
  await ann.page.getByText('The remote has commits that are not here yet').waitFor();
  await ann.press('Pull');
  await ann.page.getByText('Merge the remote branch on the “Branches” page').waitFor();
  await ann.show('Branches');
  await ann.press('Merge from…');
  await ann.page.getByRole('menuitemradio', {name: 'origin/main'}).click();
  // Selected before the merge so that the check afterwards can tell whether the selection outlasts
  // it. As this is not the first sprite, falling back to the first would be noticed.
  await ann.page.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName('珍珠')!.id));
  await ann.press('Apply merge');
  // No notice is awaited after the merge, so the project itself is polled until Bo's text for Cat
  // and Ann's for the other sprite are both there.
  await expect.poll(ann.sayings).toEqual({Cat: 'bo again', 珍珠: 'ann'});
  expect(await ann.page.evaluate(() => window.vm!.editingTarget!.getName())).toBe('珍珠');
  await ann.show('Remote');
  await ann.press('Push');
  await expect.poll(() => server.git('reef.git', 'log', '--format=%s', '-1')).toContain('Merge branch');

  // Text with an error changes nothing of hers, and she is led to it.
  await bo.press('Pull');
  await bo.window.getByText('Pulled the latest changes.').waitFor();
  await bo.press('Close');
  await bo.openText();
  await bo.page.keyboard.press('Control+End');
  // The block name is misspelt on purpose: this text can be committed and pushed, but it cannot be
  // turned into blocks.
  await bo.page.keyboard.type('\nwhen flag {\nmvoe 10;');
  await bo.openWindow();
  await bo.commit('Typed');
  await bo.show('Remote');
  await bo.press('Push');
  await bo.window.getByText('Pushed main to origin.').waitFor();
  await ann.press('Pull');
  await ann.page.getByText('Your project stays as it was').waitFor();
  expect(await ann.sayings()).toEqual({Cat: 'bo again', 珍珠: 'ann'});
  await ann.press('Edit as text', ann.page);
  await ann.page.getByRole('contentinfo').getByText("'mvoe' is no block").waitFor();
});

it('takes the history along in the project file', async () => {
  const start = await Person.start();
  const path = (name: string): string => join(start.application.folder, name);
  writeFileSync(path('Reef.sb3'), await smallProjectFile({sprites: [sprite('Cat', 'one')]}));
  const ann = await start.open(path('Reef.sb3'));
  await ann.press('Initialize repository');
  // Sooner, the change would be part of the first commit.
  await ann.window.getByText('No uncommitted changes.').waitFor();
  await ann.say('Cat', 'two');
  await ann.commit('Second');
  await ann.press('Close');
  // With this setting, saving puts the history into the file. It stays on for the rest of the
  // scenario, so a history that leaked into Pond would show up in its saved file.
  await ann.page.evaluate(() => localStorage.setItem('vn:embed-git-on-save', 'true'));
  await ann.page.keyboard.press('Control+s');
  await ann.page.getByText('Saved to your computer.').waitFor();
  await ann.openWindow();
  await ann.show('History');
  await ann.window.getByText('feat: Second').waitFor();

  // Another project in the same window does not get it.
  writeFileSync(path('Pond.sb3'), await smallProjectFile({sprites: [sprite('Frog', 'one')]}));
  await ann.press('Close');
  await ann.openHere(path('Pond.sb3'));
  await ann.page.getByText('This project brings no Git repository').waitFor();
  // Lets the poll below see that the file has been rewritten. Read any sooner, the archive would
  // be the one the test wrote itself, which holds no history in any case.
  const before = readFileSync(path('Pond.sb3'));
  await ann.page.keyboard.press('Control+s');
  await expect.poll(() => readFileSync(path('Pond.sb3')).equals(before)).toBe(false);
  const pond = await ZipArchive.open(new Uint8Array(readFileSync(path('Pond.sb3'))));
  expect(pond.entries.filter(({name}) => name.startsWith('.ovelt-git/'))).toEqual([]);

  // Windows know nothing of each other's histories.
  const bo = await start.open(path('Reef.sb3'));
  await bo.show('History');
  await bo.window.getByText('feat: Second').waitFor();
  await bo.show('Changes');
  // The project in the file and the last commit of its history agree, so opening it leaves nothing
  // to commit.
  await bo.window.getByText('No uncommitted changes.').waitFor();

  const {entries} = await ZipArchive.open(new Uint8Array(readFileSync(path('Reef.sb3'))));
  // Without the objects, the history still has its other files, but the commits they refer to are
  // gone.
  const kept = entries.filter(({name}) => !name.includes('/objects/'));
  writeFileSync(path('Damaged.sb3'), await writeZip(kept.map((entry): FileToZip => ({name: entry.name, entry}))));
  const cy = await start.open(path('Damaged.sb3'), 'The Git history in this file is damaged.');
  // The damage concerns the history alone: the project still loads with its latest text, and a new
  // repository can be started for it.
  expect(await cy.sayings()).toEqual({Cat: 'two'});
  await cy.press('Initialize repository');
  await cy.window.getByText('No uncommitted changes.').waitFor();
});

it('leaves histories where they are when people only open, play and save', async () => {
  const teacher = await Person.start();
  const path = (name: string): string => join(teacher.application.folder, name);
  await teacher.page.evaluate(() => localStorage.setItem('vn:embed-git-on-save', 'true'));
  for (const name of ['Cat', 'Dog']) {
    writeFileSync(path(`${name}.sb3`), await smallProjectFile({sprites: [sprite(name, 'one')]}));
    const {window, press, page} = await teacher.open(path(`${name}.sb3`));
    await press('Initialize repository');
    await window.getByText('No uncommitted changes.').waitFor();
    await press('Close');
    await page.keyboard.press('Control+s');
    await page.getByText('Saved to your computer.').waitFor();
  }
  // The setting for embedding was made in the teacher's application and not in this one, so the
  // child's saves write the files without a history.
  const child = await Person.start({args: [path('Cat.sb3')]});
  const {page, window} = child;
  await child.press('Close');
  // Cat is open at first. It is saved bare, then Dog is opened and saved bare, then Cat is opened
  // again. Its file has no history any more, so the one found at the end was kept by the editor.
  for (const name of ['Dog', 'Cat']) {
    // Without its history, which the editor now has alone.
    await page.keyboard.press('Control+s');
    await page.getByText('Saved to your computer.').waitFor();
    await child.openHere(path(`${name}.sb3`));
    // Without this wait, the next save could still meet the project that was open before.
    await expect.poll(child.sayings).toEqual({[name]: 'one'});
  }
  await child.openWindow();
  await child.show('History');
  await window.getByText('Initialize repository').waitFor();
  await child.show('Changes');
  await window.getByText('No uncommitted changes.').waitFor();
});

/** Goes on with blocks, and saves that. */
async function leaveBrokenText(person: Person): Promise<void> {
  // Expects the dialog to be open, since closing it comes first, and a sprite named Dog in the
  // project.
  const {page} = person;
  await person.press('Close');
  await person.openText();
  await page.keyboard.press('Control+End');
  // insertText sends the text as one input without key presses, so the bracket that is left open
  // arrives just as written.
  await page.keyboard.insertText('\nwhen flag { move 10 ( }');
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name: 'Back to blocks'}).click();
  // Going back has to be confirmed here, because the text has an error and cannot become blocks.
  await page.getByRole('dialog').getByRole('button', {name: 'Back to blocks'}).press('Enter');
  await person.say('Dog', 'three');
  await page.keyboard.press('Control+s');
  await page.getByText('Saved to your computer.').waitFor();
}

it('finds the history of each project again after a restart', async () => {
  const start = await Person.start();
  const path = (name: string): string => join(start.application.folder, name);
  for (const name of ['Cat', 'Dog']) {
    writeFileSync(path(`${name}.sb3`), await smallProjectFile({sprites: [sprite(name, 'one')]}));
    const person = await start.open(path(`${name}.sb3`));
    await person.press('Initialize repository');
    await person.window.getByText('No uncommitted changes.').waitFor();
    await person.say(name, 'two');
    await person.commit(`A ${name}`);
    if (name === 'Dog') await leaveBrokenText(person);
  }
  // SIGKILL leaves the process no chance to write anything on its way out, so only what is already
  // stored can be found again.
  start.application.process.kill('SIGKILL');
  // The next start uses the same user data, so the old process has to be gone first.
  await start.application.exited;

  const {userData} = start.application;
  // Embedding was not turned on here, so the files carry no history. What is found now comes from
  // the user data and has to be matched to the project that is opened.
  const again = await Person.start({userData, args: [path('Dog.sb3')]});
  await again.show('History');
  await again.window.getByText('feat: A Dog').waitFor();
  // The text is known to be the dog's, though its blocks have changed since.
  await again.commit('Text and blocks');
  await again.press('Close');
  await again.openText();
  const text = again.page.locator('.view-lines').first();
  await text.getByText('move 10 (').waitFor();
  // Both must be in the text: the broken script typed earlier and the change made with blocks
  // after it.
  await text.getByText('three').waitFor();
  // The first one that is there is the cat's.
  const other = await again.open(path('Cat.sb3'));
  await other.show('History');
  await other.window.getByText('feat: A Cat').waitFor();

  // The dog's text waits for the dog, and is in nobody's way.
  writeFileSync(path('Fish.sb3'), await smallProjectFile({sprites: [sprite('Fish', 'one')]}));
  // Goes from Dog to Fish and back to Dog in the same window. Fish must show its own text, and the
  // broken line must return with its project.
  for (const [name, words] of [
    ['Fish', 'sprite "Fish"'],
    ['Dog', 'move 10 (']
  ]) {
    await again.openHere(path(`${name}.sb3`));
    await text.getByText(words).waitFor();
  }
});

it('has a whole history after the program was killed', async () => {
  const ann = await Person.start();
  await loadSmallProject(ann.page, {sprites: [sprite('Cat', 'one')]});
  await ann.press('Initialize repository');
  await ann.window.getByText('No uncommitted changes.').waitFor();
  await ann.say('Cat', 'two');
  await ann.press('Stage all');
  await ann.window.getByPlaceholder('Describe your changes…').fill('Second');
  await ann.press('Commit');
  // Kills the program shortly after the click, whether or not the commit is finished. Either
  // result is accepted: the test asks for the first commit and for a repository that still takes a
  // new one.
  await new Promise(resolve => setTimeout(resolve, 30));
  ann.application.process.kill('SIGKILL');
  await ann.application.exited;

  const again = await Person.start({userData: ann.application.userData});
  // No file tells whose history it is.
  await again.page.getByText('Its last commit is “').waitFor();
  await again.press('It belongs to it', again.page);
  await again.show('History');
  await again.window.getByText('Initialize repository').waitFor();
  await loadSmallProject(again.page, {sprites: [sprite('Cat', 'three')]});
  // Until the list follows, it offers what the project before had changed.
  await again.show('Changes');
  const cat = again.window.getByRole('listitem').filter({has: again.page.getByTitle('Cat/main.plinken')});
  await cat.getByTitle('Changed').first().waitFor();
  await again.commit('Third');
  await again.show('History');
  await again.window.getByText('feat: Third').waitFor();
});

it('settles what two branches changed, in the source editor and after a restart', async () => {
  const ann = await Person.start();
  const {page} = ann;
  await loadSmallProject(page, {sprites: [sprite('Cat', 'one'), sprite('Dog', 'one')]});
  await ann.press('Initialize repository');
  await ann.window.getByText('No uncommitted changes.').waitFor();
  await ann.show('Branches');
  await ann.window.getByLabel('Create new branch').fill('side');
  await ann.press('Create');
  // Creating a branch also switches to it. An edit made before the button shows "side" could end
  // up on main.
  await ann.window.getByRole('button', {name: 'Current branch'}).getByText('side').waitFor();
  await ann.say('Cat', 'theirs');
  await ann.say('Dog', 'theirs');
  await ann.commit('On the side');
  await ann.show('Branches');
  await ann.press('Current branch');
  await page.getByRole('menuitemradio', {name: 'main', exact: true}).click();
  await expect.poll(ann.sayings).toEqual({Cat: 'one', Dog: 'one'});
  // Main changes Cat only. Cat went from "one" to "theirs" on the side and to "ours" here, which
  // conflicts, while Dog changed on the side alone and merges by itself.
  await ann.say('Cat', 'ours');
  await ann.commit('On main');
  await ann.show('Branches');
  await ann.press('Merge from…');
  await page.getByRole('menuitemradio', {name: 'side', exact: true}).click();
  await ann.press('Resolve in editor');
  await page.getByText('Merging side into main.').waitFor();

  // The merge is begun but not committed, so after the restart it must be taken up from what was
  // stored.
  ann.application.process.kill('SIGKILL');
  await ann.application.exited;
  const again = await Person.start({userData: ann.application.userData});
  await again.press('It belongs to it', again.page);
  await again.press('Close');
  await again.page.getByRole('button', {name: 'Tools'}).click();
  await again.page.getByRole('menuitem', {name: 'Edit as text'}).click();
  await again.page.getByText('Accept incoming').click();
  await again.press('Commit merge', again.page);
  await again.page.getByText('Merge committed').waitFor();
  // Cat has the side's text by choice, and Dog has it because nothing stood against it.
  await expect.poll(again.sayings).toEqual({Cat: 'theirs', Dog: 'theirs'});
});
