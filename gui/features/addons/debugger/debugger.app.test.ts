/*
 * Runs the debugger in a real page of the built editor. Both tests share one page, so the second
 * one first has to undo the language and the rows that the first one left. The first follows the
 * blocks from their translated names to a logged row and a pause; the second goes through the
 * window's log, search, export, thread list and stepping.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBuiltPage, type BuiltPage} from '../../../testing/built-page';
import {block, loadSmallProject} from '../../../testing/small-project';
import type {getDebuggerController} from './controller';
import {debuggerBlock} from './test-blocks';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
});
afterAll(() => built.close());

it('logs and stops where its blocks say so, which read in the language of the editor', async () => {
  await loadSmallProject(page, {
    sprites: [
      {
        name: 'Bee',
        blocks: {
          flag: block('event_whenflagclicked', null, 'log'),
          log: debuggerBlock('log', 'flag', 'stop', {arg0: [1, [10, 'hello']]}),
          stop: debuggerBlock('breakpoint', 'log', null)
        }
      }
    ]
  });
  /** The code area loads late on a busy machine. */
  const read = (...wanted: string[]): Promise<unknown> =>
    page.waitForFunction(texts => {
      // ScratchBlocks and the blocks may not be there yet, so a missing one counts as not ready
      // and the wait goes on. The texts are given in the order log, stop.
      const workspace = (window as any).ScratchBlocks?.getMainWorkspace();
      return ['log', 'stop'].every((id, i) => workspace?.getBlockById(id)?.toString() === texts[i]);
    }, wanted);
  await read('log hello', 'breakpoint');
  // The saved targets are compared as text before and after the switch, which proves that only the
  // shown names change and not the project.
  const before = await page.evaluate(() => JSON.stringify(JSON.parse(window.vm!.toJSON()).targets));
  await page.evaluate(() => window.ReduxStore!.dispatch({type: 'scratch-gui/locales/SELECT_LOCALE', locale: 'zh-cn'}));
  await read('日志 hello', '断点');
  expect(await page.evaluate(() => JSON.stringify(JSON.parse(window.vm!.toJSON()).targets))).toBe(before);

  await page.locator('[class*="green-flag_green-flag"]').click();
  // The debugger's window opens too, with a button of the same name.
  const resume = page.getByTitle('继续');
  await resume.waitFor();
  const rows = await page.evaluate(() => {
    const debugged = window.vm as unknown as {__vnDebuggerController: ReturnType<typeof getDebuggerController>};
    return [...debugged.__vnDebuggerController.rows].map(({text, targetInfo}) => [text, targetInfo?.name]);
  });
  // A breakpoint in the editor pauses without writing a row, so the log block's row is the only
  // one.
  expect(rows).toEqual([['hello', 'Bee']]);
  await resume.click();
  await page.getByRole('button', {name: '暂停'}).waitFor();
});

it('shows in its window what is logged and what runs', async () => {
  // The window shows 10,000 characters of a row, so the word 'end' after 20,000 others is out of
  // sight. The search for 'XEND' still has to find it, whatever its case.
  const long = 'x'.repeat(20_000);
  await page.evaluate(() => {
    window.ReduxStore!.dispatch({type: 'scratch-gui/locales/SELECT_LOCALE', locale: 'en'});
    // Scripts are interpreted from here on, which lets the test step from one block to the next.
    window.vm!.setCompilerOptions({enabled: false});
  });
  // Bee broadcasts and waits, so its thread is still alive when Shell reaches the breakpoint. That
  // gives the thread list two entries.
  await loadSmallProject(page, {
    sprites: [
      {
        name: 'Bee',
        blocks: {
          flag: block('event_whenflagclicked', null, 'log'),
          log: debuggerBlock('log', 'flag', 'error', {arg0: [1, [10, '']]}),
          error: debuggerBlock('error', 'log', 'send', {arg0: [1, [10, `${long}end`]]}),
          send: block('event_broadcastandwait', 'error', null, {BROADCAST_INPUT: [1, [11, 'go', 'go']]})
        }
      },
      {
        name: 'Shell',
        blocks: {
          receive: block('event_whenbroadcastreceived', null, 'stop', {}, {BROADCAST_OPTION: ['go', 'go']}),
          stop: debuggerBlock('breakpoint', 'receive', 'costume'),
          costume: block('looks_nextcostume', 'stop', null)
        }
      }
    ]
  });
  // The controller outlives the project, so the row 'hello' of the first test would still be here.
  await page.evaluate(() => (window.vm as any).__vnDebuggerController.clearLogs());
  await page.getByRole('button', {name: 'Go', exact: true}).click();
  const debug = page.getByRole('dialog', {name: 'Debugger'});
  const rows = debug.locator('.kq-debugger-log');
  const texts = debug.locator('.kq-debugger-log-text');
  await expect.poll(() => texts.allTextContents()).toEqual(['(empty string)', long.slice(0, 10_000)]);
  await debug.getByPlaceholder('Search logs').fill('XEND');
  await expect.poll(() => rows.count()).toBe(1);
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    debug.getByRole('button', {name: 'Export'}).click()
  ]);
  // The export ignores both the search and the shortened display: it has both rows, in full. The
  // empty text leaves two spaces after 'Bee:'.
  expect(Buffer.concat(await (await download.createReadStream()).toArray()).toString()).toBe(
    `Bee:  (log)\nBee: ${long}end (error)\n`
  );

  await debug.getByRole('tab', {name: 'Threads'}).click();
  const running = debug.locator('.kq-debugger-thread-running .kq-debugger-block-preview');
  await expect.poll(() => running.textContent()).toBe('breakpoint');
  // The numbers of the threads are cut out, as they may differ from run to run.
  const titles = (await rows.allTextContents()).filter(text => text.includes('Thread '));
  expect(titles.map(text => text.replace(/\d+/, ''))).toEqual(['BeeThread ', 'ShellThread ']);
  await debug.getByRole('button', {name: 'Step', exact: true}).click();
  // One step moves Shell from the breakpoint to the block after it.
  await expect.poll(() => running.textContent()).toBe('next costume');
  await debug.getByRole('button', {name: 'Resume'}).click();
  await debug.getByText('No threads are running').waitFor();
  await page.evaluate(() => (window as any).__oveltDebuggerToggle());
  await debug.waitFor({state: 'detached'});
});
