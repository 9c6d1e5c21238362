/*
 * Runs a small project in the built page to check the debugger end to end. One script logs a value
 * and then hits a breakpoint. The test first waits for both blocks to read correctly in two
 * languages, then starts the script, reads the logged rows from the controller and lets the script
 * go on. All of it shares one page, opened once before the test.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {block, loadSmallProject} from '../../testing/small-project';
import type {getDebuggerController} from './controller';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
});
afterAll(() => built.close());

const MARK = '\u200b\u200b';
/**
 * A debugger block is a procedure call whose name stands between two marks of zero-width spaces.
 * Only "log" takes an argument, so its code ends in " %s" and its argument lists have one entry,
 * while "breakpoint" has empty lists.
 */
const call = (word: string, next: string | null, parent: string, inputs = {}): object => ({
  ...block('procedures_call', parent, next, inputs),
  mutation: {tagName: 'mutation', children: [], proccode: `${MARK}${word}${MARK}${word === 'log' ? ' %s' : ''}`,
    argumentids: word === 'log' ? '["arg0"]' : '[]', argumentnames: word === 'log' ? '["value"]' : '[]',
    argumentdefaults: word === 'log' ? '[""]' : '[]', warp: 'false'}
});

it('logs and stops where its blocks say so, which read in the language of the editor', async () => {
  await loadSmallProject(page, {sprites: [{name: 'Bee', blocks: {
    flag: block('event_whenflagclicked', null, 'log'),
    log: call('log', 'stop', 'flag', {arg0: [1, [10, 'hello']]}),
    stop: call('breakpoint', null, 'log')
  }}]});
  /** The code area loads late on a busy machine. */
  const read = (...wanted: string[]): Promise<unknown> => page.waitForFunction(texts => {
    const workspace = (window as any).ScratchBlocks?.getMainWorkspace();
    return ['log', 'stop'].every((id, i) => workspace?.getBlockById(id)?.toString() === texts[i]);
  }, wanted);
  await read('log hello', 'breakpoint');
  // Compared again after the switch of language: the translated words may be shown, but must not
  // get into the saved targets.
  const before = await page.evaluate(() => JSON.stringify(JSON.parse(window.vm!.toJSON()).targets));
  await page.evaluate(() => window.ReduxStore!.dispatch({type: 'scratch-gui/locales/SELECT_LOCALE', locale: 'zh-cn'}));
  await read('日志 hello', '断点');
  expect(await page.evaluate(() => JSON.stringify(JSON.parse(window.vm!.toJSON()).targets))).toBe(before);

  await page.locator('[class*="green-flag_green-flag"]').click();
  await page.getByRole('button', {name: '继续'}).waitFor();
  // The log block comes before the breakpoint, so its row is there once the button to continue
  // shows.
  const rows = await page.evaluate(() => {
    const debugged = window.vm as unknown as {__vnDebuggerController: ReturnType<typeof getDebuggerController>};
    return [...debugged.__vnDebuggerController.rows].map(({text, targetInfo}) => [text, targetInfo?.name]);
  });
  expect(rows).toEqual([['hello', 'Bee']]);
  await page.getByRole('button', {name: '继续'}).click();
  await page.getByRole('button', {name: '暂停'}).waitFor();
});
