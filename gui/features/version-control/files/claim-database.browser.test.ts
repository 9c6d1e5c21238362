/*
 * Plays several windows of one browser against each other to see which database each one claims.
 * The first window fills the databases with histories of different projects, claims one for an
 * unknown project and then swaps it for that of a known one. Windows opened later find what is
 * still free; they stay open, so what they claimed stays locked for the rest of the test.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../../testing/browser';

declare const bench: typeof import('../testing/databases');
let browser: BrowserBench;
beforeAll(async () => {
  browser = await startBrowserBench();
});
afterAll(() => browser.close());

it('gives each window the database of its project, else one that holds nothing of its own', async () => {
  const first = await browser.open('gui/features/version-control/testing/databases.ts');
  const open = async (): Promise<Page> => {
    // With noopener the new page starts with an empty session storage; a copied one would name the
    // first window's database, and claiming would wait for its lock.
    const [page] = await Promise.all([
      first.context().waitForEvent('page'),
      first.evaluate(() => void window.open(location.href, '', 'noopener'))
    ]);
    await page.waitForFunction(() => 'bench' in window);
    return page;
  };
  await first.evaluate(async () => {
    const commit = async (name: string, project: string, saved: string[]): Promise<void> => {
      const files = bench.filesIn(name);
      const git = {HEAD: 'ref: refs/heads/main', 'refs/heads/main': project, 'saved-heads.json': JSON.stringify(saved)};
      await files.apply('/repo/.git', new Map(Object.entries(git)));
      bench.show(project);
      await bench.noteHistory(files);
    };
    // The branch holds the project's name as its commit, so only the crab's head is among its
    // saved heads, which makes its database a spare one.
    await commit('ovelt-git', 'Fish.sb3', []);
    await commit('ovelt-git-2', 'Crab.sb3', ['Crab.sb3']);
    await commit('ovelt-git-3', 'Squid.sb3', []);
    // Somebody has looked at the text of a project that he never saved.
    await bench.filesIn('ovelt-git-0').apply('/', new Map(Object.entries({'repo/.git/HEAD': '', 'whose.json': ''})));
    const begun = {HEAD: 'ref: refs/heads/main', 'refs/heads/main': 'first', 'first-heads.json': '["first"]'};
    await bench.filesIn('ovelt-git-4').apply('/repo/.git', new Map(Object.entries(begun)));
  });

  // What the crab's database holds is in its file, too.
  const claimed = await first.evaluate(async () => {
    bench.show('Whale.sb3');
    const isKnown = await bench.hasDatabase();
    const name = await bench.claimDatabase({mayAsk: false});
    return {isKnown, name, files: await bench.filesIn(name).listFiles('/')};
  });
  expect(claimed).toEqual({isKnown: false, name: 'ovelt-git-2', files: []});
  // Nothing was done here yet, and the fish has a history.
  const changed = await first.evaluate(async () => {
    // The change lets go of ovelt-git-2, which was emptied for the whale, so a later window can
    // take it.
    bench.show('Fish.sb3');
    return [await bench.changeDatabase(), await bench.claimDatabase()];
  });
  expect(changed).toEqual([true, 'ovelt-git']);

  const second = await open();
  const names = await second.evaluate(async () => {
    bench.show('Squid.sb3');
    return [await bench.hasDatabase(), await bench.claimDatabase()];
  });
  expect(names).toEqual([true, 'ovelt-git-3']);
  // The second window has the squid's own database locked, so these get spares: both rate 1, and
  // of equals the first one found is kept.
  for (const spare of ['ovelt-git-2', 'ovelt-git-4']) {
    const further = await open();
    const other = await further.evaluate(() => {
      bench.show('Squid.sb3');
      return bench.claimDatabase({mayAsk: false});
    });
    expect(other).toBe(spare);
  }
});
