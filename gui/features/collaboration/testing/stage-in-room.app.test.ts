/*
 * While ben drags a sprite across the stage, ann must go on seeing it at its old place, and after
 * the drop both must see it at the new one. Position and visibility come from the project, and a
 * pixel of the renderer tells whether the sprite is really drawn there.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {openMeetingPlace, openRoomOfTwo} from '../../../testing/collaboration';

test('a sprite that one drags on the stage stays in sight for the others, and in every file', async () => {
  const place = await openMeetingPlace();
  const [ann, ben] = await openRoomOfTwo(place, 'calm-owl-007');
  const look = (page: Page): Promise<unknown> =>
    page.evaluate(() => {
      const {x, visible} = window.vm!.runtime.targets[1];
      // Stage x counts from the middle, hence the 240. White adds up to 765, so anything less is
      // the sprite.
      const {r, g, b} = window.vm!.renderer!.extractColor(240 + x, 180, 1).color;
      return {x: Math.round(x), visible, isDrawn: r + g + b < 3 * 255};
    });
  const {x, y} = (await ben.locator('[class*="stage_stage"] canvas').first().boundingBox())!;
  await ben.mouse.move(x + 240, y + 180);
  await ben.mouse.down();
  // Long enough for the others to hear of it.
  await ben.mouse.move(x + 340, y + 180, {steps: 50});
  // Mid-drag the sprite is missing from its place on ben's own page only, and its position is
  // still 0 for both.
  expect(await look(ben)).toEqual({x: 0, visible: true, isDrawn: false});
  expect(await look(ann)).toEqual({x: 0, visible: true, isDrawn: true});
  await ben.mouse.up();
  for (const page of [ann, ben]) await expect.poll(() => look(page)).toEqual({x: 100, visible: true, isDrawn: true});
  await place.close();
});
