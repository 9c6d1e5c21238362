/*
 * Takes two measurements in the built editor, both in milliseconds: how long a list of 1000
 * projects takes to appear after its answer, and the longest block of the page during a large
 * upload. Each run goes through withUser, which starts a server and a page of its own, so no run
 * sees projects of another.
 */
import {startCommunityServer, type CommunityServer} from '../../../testing/community-server';
import type {Benchmark} from '../../../testing/benchmark';
import type {Page} from 'playwright-core';
import {startBuiltPage} from '../../testing/built-page';
import {chooseFromFile, openSignedIn} from '../../testing/community';
import {longestTask} from '../../testing/longest-task';

async function withUser<T>(use: (page: Page, server: CommunityServer) => Promise<T>): Promise<T> {
  const [server, built] = await Promise.all([startCommunityServer(), startBuiltPage()]);
  // The page and the server are closed even when a measurement throws.
  try {
    return await use(await openSignedIn(built, server, 'reefmaker'), server);
  } finally {
    await built.close();
    server.close();
  }
}

export default [
  {
    // From the service's answer until 1000 projects can be seen.
    name: 'community-my-projects',
    unit: 'ms',
    max: 200,
    run: () =>
      withUser(async (page, server) => {
        for (let i = 0; i < 1000; i++) server.addProject('reefmaker', `Project ${i}`);
        await page.getByRole('button', {name: 'My Stuff'}).click();
        await page.getByText('Total views').waitFor();
        // Set up before the click, so the list cannot appear unseen. The attribute tells the
        // length of the whole list, even if fewer rows are in the document. The timeout inside the
        // animation frame puts the mark after that frame's rendering work.
        await page.evaluate(() => {
          new MutationObserver((_, observer) => {
            if (!document.querySelector('[aria-setsize="1000"]')) return;
            observer.disconnect();
            requestAnimationFrame(() => setTimeout(() => performance.mark('shown')));
          }).observe(document.body, {childList: true, subtree: true});
        });
        await page.getByRole('button', {name: 'My Projects'}).click();
        await page.waitForFunction(() => performance.getEntriesByName('shown').length > 0);
        return page.evaluate(() => {
          const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
          const answer = answers.find(({name}) => name.endsWith('/projects?all=1'))!;
          // Both times are on the page's own clock. An answer complete at 500 and a mark at 620
          // give 120, without the click or the request.
          return performance.getEntriesByName('shown')[0].startTime - answer.responseEnd;
        });
      })
  },
  {
    // The longest time for which the editor stands still while 100 MB go up.
    name: 'community-upload-task',
    unit: 'ms',
    max: 50,
    run: () =>
      withUser(async (page, server) => {
        await page.evaluate(async () => {
          const vm = window.vm!;
          const storage = vm.runtime.storage!;
          const sound = vm.editingTarget!.sprite.sounds[0];
          for (let i = 0; i < 10; i++) {
            const data = new Uint8Array(10 * 2 ** 20);
            // getRandomValues takes at most 65536 bytes a call, so each 10 MB sound is filled in
            // 160 steps. Random content makes ten different assets.
            for (let at = 0; at < data.length; at += 65536) crypto.getRandomValues(data.subarray(at, at + 65536));
            const asset = storage.createAsset(storage.AssetType.Sound, 'mp3', data, null, true);
            vm.editingTarget!.sprite.sounds.push({
              ...sound,
              name: `s${i}`,
              asset,
              assetId: asset.assetId,
              dataFormat: 'mp3',
              md5: `${asset.assetId}.mp3`
            } as never);
          }
        });
        await chooseFromFile(page, 'Save to Ovelt');
        // Lets the work of opening the window settle, so that it is not measured as part of the
        // upload.
        await page.waitForTimeout(1000);
        const time = await longestTask(page, async () => {
          await page.getByRole('button', {name: 'Save', exact: true}).click();
          await page.getByText('Your project is saved to Ovelt').waitFor({timeout: 120_000});
        });
        const [{uploaded}] = server.projects.values();
        // A short time means nothing if the sounds were never sent.
        if (uploaded.length < 10) throw new Error('The files did not go up');
        return time;
      })
  }
] satisfies Benchmark[];
