/*
 * Opens three windows on the built page and checks that a cloud variable set in one reaches the
 * others. A window whose user has switched cloud variables off neither takes part nor changes
 * until they are on again.
 */
import type {Page} from 'playwright-core';
import {expect, it} from 'vitest';
import {startBuiltPage} from '../../testing/built-page';
import {block, loadSmallProject} from '../../testing/small-project';

it('windows share the values of cloud variables, while the user allows it', async () => {
  const built = await startBuiltPage();
  // One context for all three, since a broadcast channel does not reach across browser contexts.
  const context = await built.browser.newContext();
  /** A window whose flag sets the variable to this. */
  const open = async (score: string): Promise<Page> => {
    const page = await context.newPage();
    await page.goto(built.url);
    // A project loaded earlier could be overwritten by the one the page opens by itself.
    await page.waitForFunction(() =>
      window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
    );
    await loadSmallProject(page, {
      variables: {score: ['☁ score', 0, true]},
      blocks: {
        flag: block('event_whenflagclicked', null, 'set'),
        set: block('data_setvariableto', 'flag', null, {VALUE: [1, [10, score]]}, {VARIABLE: ['☁ score', 'score']})
      }
    });
    return page;
  };
  const value = (page: Page) => page.evaluate(() => window.vm!.runtime.getTargetForStage()!.variables.score.value);
  const clickFlag = (page: Page) => page.evaluate(() => window.vm!.greenFlag());
  const allow = (page: Page, cloud: boolean) =>
    page.evaluate(is => void window.ReduxStore!.dispatch({type: 'zp/SET_CLOUD', cloud: is}), cloud);

  const [ann, ben, eva] = [await open('1'), await open('2'), await open('3')];
  await clickFlag(ann);
  await expect.poll(() => value(ben)).toBe(1);
  await allow(ben, false);
  await clickFlag(eva);
  await expect.poll(() => value(ann)).toBe(3);
  // Checked only after the first window has received 3, so the message is known to have gone out.
  expect(await value(ben)).toBe(1);
  await allow(ben, true);
  await clickFlag(ben);
  // Once allowed again, this window's own 2 must reach both others.
  await expect.poll(() => Promise.all([ann, eva].map(value))).toEqual([2, 2]);
  await built.close();
});
