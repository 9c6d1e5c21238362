/*
 * Three pages paint on one costume, as vector and as bitmap, while one of them loses its line for
 * a time, and undo and redo must touch only the strokes of whoever presses the keys. Strokes are
 * single dabs on a numbered grid: one function clicks at a number, another renders the costume's
 * file and reads back which numbers are painted. Each step then compares that list on every page,
 * and the files themselves by digest.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {
  closeRoomWindow,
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

const COLUMNS = 14;
/** A stroke of the brush at a place that has a number. */
async function dab(page: Page, number: number): Promise<void> {
  const [x, y] = await page.evaluate(
    ([column, row]) => {
      // Points of the drawing are twice as dense here as the stage pixels that dabsOf reads.
      // Number 17 is column 3, row 1: it is painted at (288, 136) and read at (144, 68). Both
      // formulas must change together.
      const paper = (window as any).paintGraphics;
      const {x, y} = paper.view.projectToView(new paper.Point(120 + 56 * column, 80 + 56 * row));
      const {left, top} = document.querySelector('canvas[class*="paint-editor"]')!.getBoundingClientRect();
      return [left + x, top + y];
    },
    [number % COLUMNS, Math.floor(number / COLUMNS)]
  );
  await page.mouse.click(x, y);
}

/** Numbers of the places at which the costume's file shows something. */
const dabsOf = (page: Page): Promise<number[]> =>
  page.evaluate(async columns => {
    const vm = window.vm!;
    // The file is read below, so the latest stroke has to be encoded into it first.
    await vm.whenEncoded();
    const {
      asset,
      rotationCenterX = 0,
      rotationCenterY = 0,
      bitmapResolution = 1
    } = vm.runtime.targets[1].getCostumes()[0];
    const image = new Image();
    image.src = asset!.encodeDataURI();
    await image.decode();
    const context = new OffscreenCanvas(480, 360).getContext('2d')!;
    // Puts the rotation centre of the costume in the middle of a 480 by 360 stage, with the image
    // scaled down by its resolution, so that vector and bitmap costumes are read at the same
    // places.
    context.translate(240, 180);
    context.scale(1 / bitmapResolution, 1 / bitmapResolution);
    context.drawImage(image, -rotationCenterX, -rotationCenterY);
    return Array.from({length: 10 * columns}, (_, i) => i).filter(i => {
      const [x, y] = [60 + 28 * (i % columns), 40 + 28 * Math.floor(i / columns)];
      return context.getImageData(x, y, 1, 1).data[3] > 100;
    });
  }, COLUMNS);

test.each(['Vector', 'Bitmap'])(
  'three who draw on one costume keep all that they do not take back, also over a cut line (%s)',
  async format => {
    // Both formats run in the same meeting place, so each needs a room of its own.
    const room = `${format}-owl-007`;
    const pages = await Promise.all(['ann', 'ben', 'cleo'].map(name => openWithLines(place, name)));
    const [ann, ben, cleo] = pages;
    await ann.getByRole('tab', {name: 'Costumes'}).click();
    await ann.getByRole('button', {name: format, exact: true}).click();
    await host(ann, room);
    for (const page of [ben, cleo]) await join(page, room);
    for (const page of pages) {
      await closeRoomWindow(page);
      await page.getByRole('tab', {name: 'Costumes'}).click();
      await page.getByRole('button', {name: 'Show the whole stage'}).click();
      await page.keyboard.press('b');
    }
    // Places that the costume covers from the start say nothing about dabs and are left out of
    // each comparison. The rest comes in ascending order, so expected numbers must be given that
    // way too.
    const before = await dabsOf(ann);
    /** Whoever was cut off during a call makes the next one up to half a minute later. */
    const expectDabs = async (...dabs: number[]): Promise<void> => {
      for (const page of pages)
        await expect
          .poll(async () => (await dabsOf(page)).filter(one => !before.includes(one)), {interval: 300, timeout: 90_000})
          .toEqual(dabs);
      const files = pages.map(page => page.evaluate(() => window.vm!.runtime.targets[1].getCostumes()[0].md5));
      expect(new Set(await Promise.all(files)).size).toBe(1);
    };

    await Promise.all(pages.map((page, i) => dab(page, i)));
    await expectDabs(0, 1, 2);

    await setCut(ben, true);
    for (const number of [3, 4]) await dab(ben, number);
    // Three steps back take away 4 and 3, drawn without a line, and then 1, which the others
    // already have. Meanwhile ann paints the even numbers from 14 to 24 and cleo the odd ones from
    // 15 to 25.
    await ben.keyboard.press('Control+z');
    await ben.keyboard.press('Control+z');
    await ben.keyboard.press('Control+z');
    await dab(ben, 5);
    for (let number = 14; number < 26; number++) await dab([ann, cleo][number % 2], number);
    await setCut(ben, false);
    const theirs = Array.from({length: 12}, (_, i) => 14 + i);
    await expectDabs(0, 2, 5, ...theirs);

    // Each takes back their own last dab: ann 24, ben 5 and cleo 25. Ben and cleo then redo
    // theirs, so only 24 stays away.
    await Promise.all(pages.map(page => page.keyboard.press('Control+z')));
    await expectDabs(0, 2, ...theirs.slice(0, -2));
    await Promise.all([ben, cleo].map(page => page.keyboard.press('Control+Shift+z')));
    await expectDabs(0, 2, 5, ...theirs.slice(0, -2), 25);
    await Promise.all(pages.map(page => page.close()));
  }
);
