/*
 * Plays out shared work on one project by two people, each in an application of their own, with
 * one Git server between them. `Person` drives the version window by its visible labels and
 * reaches into the page's `vm` to change and read what sprites say. The single test is one long
 * story: push, clone, pull, then histories that part and are merged. Each step builds on the state
 * that the former left.
 */
import type {Locator, Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startApplication, type Application} from '../../src-main/testing/application';
import {block, loadSmallProject} from '../testing/small-project';
import {startGitServer, type GitServer} from './testing/git-server';

let server: GitServer;
/**
 * Filled as each application starts, so that `afterAll` stops them even when the test fails
 * halfway.
 */
const applications: Application[] = [];
beforeAll(async () => {
  server = await startGitServer();
});
afterAll(async () => {
  await Promise.all(applications.map(application => application.stop()));
  server.close();
});

/** Somebody with the editor and its window for versions. */
class Person {
  private constructor(
    readonly page: Page,
    readonly window: Locator
  ) {}

  static async start(): Promise<Person> {
    const application = await startApplication();
    applications.push(application);
    const page = await application.page('gui.html');
    // Until a project is showing, there is nothing for the version window to work with.
    await page.waitForFunction(() =>
      window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
    );
    const person = new Person(page, page.getByRole('dialog', {name: 'Version Control'}));
    await person.openWindow();
    return person;
  }

  async openWindow(): Promise<void> {
    await this.page.getByRole('button', {name: 'Tools'}).click();
    await this.page.getByRole('menuitem', {name: 'Git'}).click();
  }

  /**
   * Looks in the version window unless told otherwise. Questions such as "Send" and "OK" are asked
   * outside it, so those calls pass the page.
   */
  press = (name: string, within: Locator | Page = this.window): Promise<void> =>
    within.getByRole('button', {name, exact: true}).click();
  show = this.press;

  async say(name: string, says: string): Promise<void> {
    await this.page.evaluate(
      ([spriteName, text]) => {
        // This function runs inside the page and sees nothing of the test's scope, hence the name
        // and text come as arguments.
        const {vm} = window as Required<typeof window>;
        const target = vm.runtime.targets.find(each => each.getName() === spriteName)!;
        // The spoken text is a block of its own, and the first one found is changed. One `text`
        // block per sprite is therefore assumed.
        const [field] = Object.values(target.blocks._blocks).filter(({opcode}) => opcode === 'text');
        target.blocks.changeBlock({id: field.id, element: 'field', name: 'TEXT', value: text});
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
          // The first target is the stage, which `slice(1)` leaves out.
          const field = Object.values(target.blocks._blocks).find(({opcode}) => opcode === 'text');
          return [target.getName(), String(field?.fields.TEXT.value)];
        })
      )
    );

  async commit(message: string): Promise<void> {
    await this.show('Changes');
    await this.press('Stage all');
    await this.window.getByPlaceholder('Describe your changes…').fill(message);
    await this.press('Commit');
    // The commit is over only when this shows; going on sooner could meet a half-finished one.
    await this.window.getByText('No uncommitted changes.').waitFor();
  }
}

const sprite = (name: string, says: string) => ({
  name,
  blocks: {
    flag: block('event_whenflagclicked', null, 'say'),
    say: block('looks_say', 'flag', null, {MESSAGE: [1, [10, says]]})
  }
});

it('shares a project between two people', async () => {
  const [ann, bo] = await Promise.all([Person.start(), Person.start()]);
  server.mode = 'token';
  const url = server.url('reef.git');
  await loadSmallProject(ann.page, {sprites: [sprite('Cat', 'one'), sprite('珍珠', 'two')]});
  await ann.press('Initialize repository');
  await ann.window.getByText('No uncommitted changes.').waitFor();

  await ann.show('Remote');
  await ann.window.getByLabel('Address', {exact: true}).fill(url);
  await ann.press('Add remote');
  await ann.window.getByLabel('Personal access token').fill(server.token);
  await ann.press('Push');
  await ann.press('Send', ann.page);
  await ann.window.getByText('Pushed main to origin.').waitFor();
  expect(server.git('reef.git', 'log', '--format=%s')).toBe('Initialize repository');

  // Only the first double slash is replaced, so the login lands before the host. Bo never fills in
  // the token field as Ann does.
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

  await ann.press('Pull');
  // She has never saved it.
  await ann.press('OK', ann.page);
  await ann.window.getByText('Pulled the latest changes.').waitFor();
  expect(await ann.sayings()).toEqual({Cat: 'bo', 珍珠: 'two'});

  // Both go on, each with another sprite.
  await ann.say('珍珠', 'ann');
  // Ann has not fetched Bo's next commit, so the two branches part here. They touch different
  // sprites, which lets the merge go through without a conflict.
  await ann.commit('fix: Ann too');
  await bo.say('Cat', 'bo again');
  await bo.commit('More');
  await bo.show('Remote');
  await bo.press('Push');
  // No "Send" this time: the host was remembered when Bo first agreed.
  await bo.window.getByText('Pushed main to origin.').waitFor();
  await ann.show('Remote');
  await ann.press('Push');
  await ann.page.getByText('The remote has commits that are not here yet').waitFor();
  await ann.press('Pull');
  await ann.press('OK', ann.page);
  // With commits on both sides, pulling leaves the merge to the user, but `origin/main` can now be
  // chosen.
  await ann.page.getByText('Merge the remote branch on the “Branches” page').waitFor();
  await ann.show('Branches');
  await ann.press('Merge from…');
  await ann.page.getByRole('menuitemradio', {name: 'origin/main'}).click();
  await ann.press('Apply merge');
  // Polled, since no message is awaited after the merge. Both texts must be there: Bo's from the
  // remote, Ann's from her own commit.
  await expect.poll(ann.sayings).toEqual({Cat: 'bo again', 珍珠: 'ann'});
  await ann.show('Remote');
  await ann.press('Push');
  // Looks at the newest commit on the server until the push has arrived.
  await expect.poll(() => server.git('reef.git', 'log', '--format=%s', '-1')).toContain('Merge branch');
});
