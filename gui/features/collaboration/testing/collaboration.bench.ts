/*
 * Measures three costs of working together: the delay until an edit is seen by another, the
 * longest task that an edit causes there, and the extra time for entering a room with a large
 * project. `withTwo` sets up two pages in a fresh meeting place for each measurement, with a
 * project that is prepared before the room opens. The exported list ties the measurements to their
 * units and limits.
 */
import type {Page} from 'playwright-core';
import {WAV_HEADER, wavHeader} from '../../../../common/wav-header';
import {median, type Benchmark} from '../../../../testing/benchmark';
import {addSprite, dragFromPalette} from '../../../testing/code-area';
import {host, join, openMeetingPlace} from '../../../testing/collaboration';
import {longestTask} from '../../../testing/longest-task';
import {moveScripts} from '../../../testing/move-scripts';

const ROOM = 'fast-fox-100';
const MEGABYTES = 50;

/**
 * Prepares ann before she hosts, so the room begins with the finished project and no preparing
 * edit is sent. Ben is not in the room yet; `use` lets him join, as one benchmark measures just
 * that. The meeting place is closed also when a step throws.
 */
async function withTwo<T>(
  prepare: (page: Page) => Promise<unknown>,
  use: (a: Page, b: Page) => Promise<T>
): Promise<T> {
  const place = await openMeetingPlace();
  try {
    const ann = await place.open('ann');
    await prepare(ann);
    const ben = await place.open('ben');
    await host(ann, ROOM);
    return await use(ann, ben);
  } finally {
    await place.close();
  }
}

const countBlocks = (page: Page): Promise<number> =>
  page.evaluate(() => Object.keys(window.vm!.editingTarget!.blocks._blocks).length);

/** Notes when the number of blocks of the edited sprite changes. */
const watch = (page: Page): Promise<void> =>
  page.evaluate(() => {
    // Keeps the object that holds the blocks now, so a change is noticed only as long as the page
    // goes on using this same object.
    const {_blocks} = window.vm!.editingTarget!.blocks;
    const count = Object.keys(_blocks).length;
    const look = (): void => {
      if (Object.keys(_blocks).length === count) setTimeout(look, 1);
      else (window as any).changedAt = Date.now();
    };
    // Cleared before the first look, as the value of the round before would otherwise satisfy
    // `changedAt` at once.
    (window as any).changedAt = 0;
    look();
  });
async function changedAt(page: Page): Promise<number> {
  await page.waitForFunction(() => (window as any).changedAt > 0);
  return page.evaluate(() => (window as any).changedAt);
}

const delays = (): Promise<number> =>
  withTwo(
    async () => {},
    async (ann, ben) => {
      await join(ben, ROOM);
      for (const page of [ann, ben]) await page.keyboard.press('Escape');
      const times: number[] = [];
      for (let i = 0; i < 5; i++) {
        await Promise.all([ann, ben].map(watch));
        await dragFromPalette(ann, 'motion_movesteps', {x: 400, y: 150 + i * 70});
        // Subtracts wall clock times, which the two pages share on one computer. Times from
        // `performance.now()` start anew in each page and could not be compared. With a change at
        // 1000 for ann and 1120 for ben, the delay is 120.
        times.push((await changedAt(ben)) - (await changedAt(ann)));
      }
      return median(times);
    }
  );

const longest = (): Promise<number> =>
  withTwo(
    page => addSprite(page, 'Whale', moveScripts(1000, 10)),
    async (ann, ben) => {
      await join(ben, ROOM);
      for (const page of [ann, ben]) await page.keyboard.press('Escape');
      // `countBlocks` reads the edited sprite, so ben has to have the large one open before the
      // count is taken.
      await ben.evaluate(() => window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName('Whale')!.id));
      await ben.waitForTimeout(5000);
      const before = await countBlocks(ben);
      // Until the quiet comes in which the two are compared.
      return longestTask(ben, async () => {
        await ann.evaluate(() => {
          const workspace = (window as any).ScratchBlocks.getMainWorkspace();
          // With `false` the blocks below go together with the first one, so a whole script
          // vanishes in one edit.
          workspace.getTopBlocks(true)[0].dispose(false);
        });
        await ben.waitForFunction(
          count => Object.keys(window.vm!.editingTarget!.blocks._blocks).length < count,
          before
        );
        await ben.waitForTimeout(5000);
      });
    }
  );

const joining = (): Promise<number> =>
  withTwo(
    page =>
      page.evaluate(
        async ([megabytes, size, header]) => {
          const vm = window.vm!;
          const storage = vm.runtime.storage!;
          for (let i = 0; i < megabytes; i++) {
            const bytes = new Uint8Array(size);
            // Random bytes hardly shrink when they are packed and give every file its own content.
            // They are fetched in pieces because `getRandomValues` takes at most 65536 bytes per
            // call.
            for (let at = 0; at < bytes.length; at += 65536) crypto.getRandomValues(bytes.subarray(at, at + 65536));
            // Goes over the beginning of the random bytes, so it has to come after them. The
            // length told in the header is the megabyte less the header itself.
            bytes.set(header);
            const asset = storage.createAsset(storage.AssetType.Sound, 'wav', bytes, null, true);
            const {assetId} = asset;
            await vm.addSound({name: `${i}`, asset, assetId, md5: `${assetId}.wav`, dataFormat: 'wav', format: ''});
          }
          // From a file, as large projects are.
          await vm.loadProject(await vm.saveProjectSb3('uint8array'));
        },
        [MEGABYTES, 2 ** 20, [...wavHeader(2 ** 20 - WAV_HEADER, 44100)]] as const
      ),
    async (ann, ben) => {
      const start = Date.now();
      await join(ben, ROOM, 240_000);
      const joined = Date.now() - start;
      // The same without another computer.
      const opened = await ann.evaluate(async () => {
        const file = await window.vm!.saveProjectSb3('uint8array');
        const before = performance.now();
        await window.vm!.loadProject(file);
        return performance.now() - before;
      });
      // Leaves what the room adds: if joining took 9000 and opening alone 6000, the result is
      // 3000. The packing at ann is not part of `opened`, since her clock starts after it.
      return joined - opened;
    }
  );

export default [
  {name: 'collaboration-edit', unit: 'ms until another sees a block that was dropped', max: 300, run: delays},
  {
    name: 'collaboration-longest-task',
    unit: 'ms at most in one piece for an edit among 20,000 blocks',
    max: 50,
    run: longest
  },
  {
    name: 'collaboration-join',
    unit: 'ms that entering a room with 50 MB takes longer than opening them',
    max: 5000,
    run: joining
  }
] satisfies Benchmark[];
