/*
 * Three pages drag, delete, undo and redo blocks at random in one sprite, while the lines of the
 * two guests are cut now and then. Each act looks at the code area, picks what to do, and notes
 * which blocks have appeared; a listener in each page notes which are deleted. When all projects
 * are equal again, each block noted as built must either still be there or have been deleted by
 * somebody.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {seededRandom} from '../../../../common/seeded-random';
import {difference, drag, findBlock} from '../../../testing/code-area';
import {
  closeRoomWindow,
  contentsOf,
  host,
  join,
  openMeetingPlace,
  openWithLines,
  setCut,
  type MeetingPlace
} from '../../../testing/collaboration';

let place: MeetingPlace;
beforeAll(async () => {
  place = await openMeetingPlace();
});
afterAll(() => place.close());

const PALETTE = [
  'motion_movesteps',
  'motion_turnright',
  'motion_ifonedgebounce',
  'control_repeat',
  'control_forever',
  'operator_add'
];

interface Spot {
  x: number;
  y: number;
  bottom: number;
}
/** Ids of the blocks in the code area, and where to press those in sight, and the fields into which values go. */
const look = (page: Page): Promise<{ids: string[]; inSight: Spot[]; fields: Spot[]}> =>
  page.evaluate(() => {
    const blocks: any[] = (window as any).ScratchBlocks.getMainWorkspace().getAllBlocks(true);
    const own = blocks.filter(block => !block.isShadow());
    const find = (some: any[]): Spot[] =>
      some
        .map((block): DOMRect => block.svgPath_.getBoundingClientRect())
        .filter(({left, top, bottom}) => left > 380 && left < 700 && top > 120 && bottom < 680)
        .map(({left: x, top: y, bottom}) => ({x: x + 8, y: y + 12, bottom}));
    return {ids: own.map(({id}) => id), inSight: find(own), fields: find(blocks.filter(block => block.isShadow()))};
  });

/** Notes which blocks the user throws away or takes back here, as they are by then: others may just have built on. */
const noteDeletions = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const deleted: string[] = ((window as any).deleted = []);
    (window as any).ScratchBlocks.getMainWorkspace().addChangeListener(({type, ids}: {type: string; ids: string[]}) => {
      if (type === 'delete') deleted.push(...ids);
    });
  });

/** Any seed must pass; more of them find more. */
const seeds = process.env.SEEDS?.split(',').map(Number) ?? [1];

test.each(seeds)('three who script in one sprite over lines that are cut lose no block (%i)', async seed => {
  const random = seededRandom(seed);
  const pages = await Promise.all(['ann', 'ben', 'cleo'].map(name => openWithLines(place, name)));
  const room = `wild-owl-${seed}`;
  await host(pages[0], room);
  for (const page of pages.slice(1)) await join(page, room);
  for (const page of pages) {
    await closeRoomWindow(page);
    await noteDeletions(page);
  }
  const built = new Set<string>();

  const act = async (page: Page): Promise<void> => {
    const {ids, inSight, fields} = await look(page);
    // With no spots the index is 0 and the result undefined, which the callers below take as
    // nothing to pick.
    const pick = (spots = inSight): Spot | undefined => spots[Math.floor(random() * spots.length)];
    const free = {x: 420 + random() * 250, y: 150 + random() * 450};
    const [above, from, kind] = [random() < 0.7 ? pick() : undefined, pick(), random()];
    // A block held at its own spot lands just beneath the other one. If that has its left at 400,
    // top at 200 and bottom at 248, the target is (410, 260), which puts the corner of the dragged
    // block at (402, 248), near enough to connect.
    const to = above ? {x: above.x + 2, y: above.bottom + 12} : free;
    // Half of the acts bring a new block, a tenth drag one onto the palette to throw it away, 15
    // in 100 undo or redo, and the rest move one. An empty view leaves only the first.
    if (kind < 0.5 || !from) {
      const type = PALETTE[Math.floor(random() * PALETTE.length)];
      const field = type.startsWith('operator_') ? pick(fields) : undefined;
      await drag(page, await findBlock(page, type, 'palette'), field ?? to);
    } else if (kind < 0.6) await drag(page, from, {x: 180, y: 500});
    else if (kind < 0.75) await page.keyboard.press(random() < 0.7 ? 'Control+z' : 'Control+Shift+z');
    // A click would run the script.
    else if (Math.hypot(to.x - from.x, to.y - from.y) > 40) await drag(page, from, to);
    await page.waitForTimeout(50);
    const now = (await look(page)).ids;
    // Only after a drag from the palette, as undo and redo also make ids appear. Blocks of the
    // others that arrive meanwhile are counted too, and the same rule holds for them.
    for (const id of now) if (!ids.includes(id) && kind < 0.5) built.add(id);
  };
  for (let round = 0; round < 40; round++) {
    // Rounds 5, 15, 25 and 35 cut off one guest, never the host, and rounds 9, 19, 29 and 39
    // restore all lines. The last round is thus played with everybody connected.
    if (round % 10 === 5) await setCut(pages[1 + Math.floor(random() * 2)], true);
    if (round % 10 === 9) for (const page of pages) await setCut(page, false);
    await Promise.all(pages.map(act));
  }

  const texts = async (): Promise<string[]> =>
    (await Promise.all(pages.map(contentsOf))).map(contents => JSON.stringify(contents));
  await expect.poll(async () => new Set(await texts()).size, {interval: 500, timeout: 90_000}).toBe(1);
  for (const page of pages) await expect.poll(() => difference(page)).toBe('');
  const {ids} = await look(pages[0]);
  const deleted = await Promise.all(pages.map(page => page.evaluate((): string[] => (window as any).deleted)));
  const known = new Set([...ids, ...deleted.flat()]);
  // Guards against a run that proves nothing because hardly any drag succeeded: of 120 acts about
  // 60 should bring a block.
  expect(built.size).toBeGreaterThan(20);
  expect([...built].filter(id => !known.has(id))).toEqual([]);
  await Promise.all(pages.map(page => page.close()));
});
