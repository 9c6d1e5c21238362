/*
 * Runs the restore points in a real browser with its own database. One page, on which `bench`
 * offers the API, serves all the tests, so their order matters: the second empties the stores with
 * which the third begins. `create` builds a small project inside the page, because a function
 * given to `evaluate` sees nothing of the test's scope but the arguments sent along.
 */
import type {Frame, Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../testing/browser';
import type {restorePointAPI as Api} from './restore-point-api';

declare const bench: {restorePointAPI: typeof Api};
let browser: BrowserBench;
let page: Page;
beforeAll(async () => {
  browser = await startBrowserBench();
  page = await browser.open('storage/restore-point-api.ts');
});
afterAll(() => browser.close());

/** Makes a point of a project with these files, and answers what the project heard. */
const create = (title: string, names: string[], isBroken = false, type = 'TYPE_MANUAL', window: Page | Frame = page) =>
  window.evaluate(
    async ([name, assets, broken, typeName]) => {
      // Collects the events and then the message of a failure. The error is caught in the page, as
      // a rejected `evaluate` would lose the events heard before it.
      const heard: unknown[] = [];
      // A part of a larger piece of memory, as files from an archive can be.
      const files = Object.fromEntries(
        assets.map((file, i) => [file, new Uint8Array(1e6).subarray(i, i + 100).fill(i + 1)])
      );
      await bench.restorePointAPI
        .createRestorePoint(
          {
            runtime: {stageWidth: 640, stageHeight: 360},
            renderer: null,
            // The broken file comes last and is a function, which has no buffer: `alone` throws on
            // it when the metadata, the project and the good files have already been added, so
            // there is something to roll back.
            captureProject: () => ({
              json: JSON.stringify({name}),
              assets: Object.entries({...files, ...(broken && {'broken.png': (() => {}) as never})}).map(
                ([fileName, fileContent]) => ({fileName, fileContent})
              )
            }),
            emit: event => heard.push(event)
          },
          name,
          bench.restorePointAPI[typeName as 'TYPE_MANUAL']
        )
        .catch(error => heard.push(error.message));
      return heard;
    },
    [title, names, isBroken, type] as const
  );

const list = () => page.evaluate(() => bench.restorePointAPI.getAllRestorePoints());

it('keeps projects whole, shares their files, and forgets what nobody needs', async () => {
  expect(await create(' Pong ', ['a.png', 'song.mp3'])).toEqual(['RESTORE_POINT_START', 'RESTORE_POINT_END']);
  await create('', ['a.png', 'data.csv']);
  expect(await create('Nothing', [])).toEqual(['There are no assets in this project']);
  const {
    restorePoints: [second, first],
    totalSize
  } = await list();
  expect([first, second]).toMatchObject([
    {title: 'Pong', type: 1, thumbnailSize: 70, thumbnailWidth: 640, assets: {'a.png': 100, 'song.mp3': 100}},
    {title: '?'}
  ]);
  // Three different files of 100 bytes make 300, as both points share a.png; each point adds its
  // own project and a placeholder picture of 70 bytes.
  expect(totalSize).toBe(300 + 2 * 70 + first.projectSize + second.projectSize);

  // Collects garbage too. The file a.png was written with this first point and has to survive,
  // because the second still names it.
  await page.evaluate(id => bench.restorePointAPI.deleteRestorePoint(id), first.id);
  const loaded = await page.evaluate(
    id =>
      bench.restorePointAPI.loadRestorePoint(
        {
          loadProject: async (project, {files, cause}) => ({
            text: new TextDecoder().decode(project),
            cause,
            files: Object.entries(files).map(([name, data]) => [name, data.length, data[0]])
          })
        },
        id
      ),
    second.id
  );
  expect(loaded).toEqual({
    text: '{"name":""}',
    cause: 'restore point',
    files: [
      ['a.png', 100, 1],
      ['data.csv', 100, 2]
    ]
  });
  await expect(page.evaluate(id => bench.restorePointAPI.exportRestorePoint(id), first.id)).rejects.toThrow(
    'does not exist'
  );
});

it('writes all of a point or nothing of it', async () => {
  const before = await list();
  expect(await create('Broken', ['new.png'], true)).toEqual([
    'RESTORE_POINT_START',
    'RESTORE_POINT_END',
    expect.stringContaining('Creating restore point: ')
  ]);
  // The metadata had been added before the failure, so an unchanged list shows that the
  // transaction was undone.
  expect(await list()).toEqual(before);
  await page.evaluate(() => bench.restorePointAPI.deleteAllRestorePoints());
  expect(await list()).toEqual({totalSize: 0, restorePoints: []});
});

it('keeps what a window shows, and its newest point also when it has gone, whatever other windows make', async () => {
  await page.evaluate(() => {
    document.body.append(Object.assign(document.createElement('iframe'), {src: location.href}));
  });
  await expect.poll(() => page.frames().length).toBe(2);
  const other = page.frames()[1];
  await other.waitForFunction(() => 'bench' in globalThis);
  const createIn = (window: Page | Frame) => create('Project', ['a.png'], false, 'TYPE_AUTOMATIC', window);
  // Oldest first, the reverse of the list. The ids are read back, not assumed, since clearing a
  // store does not restart its key generator.
  const ids = async () => (await list()).restorePoints.map(({id}) => id).reverse();
  const prune = () => page.evaluate(() => bench.restorePointAPI.removeExtraneousRestorePoints());
  await createIn(page);
  const [shown] = await ids();
  await page.evaluate(async id => {
    // The function that lets go cannot leave the page, so it waits there for a later `evaluate`.
    (globalThis as any).release = await bench.restorePointAPI.holdPoint(id);
  }, shown);
  await createIn(page);
  await createIn(other);
  const [, , only] = await ids();
  for (let i = 0; i < 6; i++) await createIn(page);
  const newest = (await ids()).slice(-4);
  await prune();
  // Of nine points in one hour the newest four stay by the hourly limit, `only` as the newest of
  // its window, and `shown` because it is held. The page's second point and the first two from the
  // loop go.
  expect(await ids()).toEqual([shown, only, ...newest]);

  await page.evaluate(() => (globalThis as any).release());
  await page.evaluate(() => document.querySelector('iframe')!.remove());
  // Once released, `shown` is surplus like any other. `only` outlives its frame, because the
  // window is recorded in the point itself. Pruning is repeated until the release has taken
  // effect.
  await expect.poll(async () => (await prune(), ids())).toEqual([only, ...newest]);
});
