/*
 * Two pages share a room, and ann deletes a sprite, then a costume, while ben is in the middle of
 * a brush stroke on it. After each deletion ben restores the item from the Edit menu, and both
 * projects must become equal again. Path counts taken before the first stroke show at the end that
 * the drawing came back with the strokes in it.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {editSprite} from '../../../testing/code-area';
import {contentsOf, openMeetingPlace, openRoomOfTwo} from '../../../testing/collaboration';

test('what somebody else deletes while one draws on it can be brought back as it was', async () => {
  const place = await openMeetingPlace();
  const [ann, ben] = await openRoomOfTwo(place, 'calm-owl-007');
  const meet = async (): Promise<void> => {
    const texts = async (): Promise<string[]> =>
      (await Promise.all([ann, ben].map(contentsOf))).map(contents => JSON.stringify(contents));
    await expect.poll(async () => new Set(await texts()).size).toBe(1);
  };
  /** How many paths each costume has, by sprite. */
  const drawings = (page: Page): Promise<Record<string, number[]>> =>
    page.evaluate(() => {
      // A costume without a file decodes to an empty text, and match gives null when it finds
      // nothing, so both count as 0.
      const paths = (file?: Uint8Array): number => new TextDecoder().decode(file).match(/<path/g)?.length ?? 0;
      const sprites = window.vm!.runtime.targets.slice(1);
      return Object.fromEntries(
        sprites.map(sprite => [sprite.getName(), sprite.getCostumes().map(({asset}) => paths(asset?.data))])
      );
    });
  await ann.evaluate(() => window.vm!.duplicateSprite(window.vm!.runtime.targets[1].id));
  await meet();
  const before = await drawings(ben);
  const loads = await ben.evaluate(() => window.vm!.lastLoad.number);
  await editSprite(ben, 'Sprite2');
  for (const [item, y] of [
    ['Sprite', 250],
    ['Costume', 620]
  ] as const) {
    await ben.getByRole('tab', {name: 'Costumes'}).click();
    await ben.getByRole('button', {name: 'Brush (B)'}).click();
    await ben.mouse.move(300, y);
    await ben.mouse.down();
    await ben.mouse.move(500, y, {steps: 3});
    await ann.evaluate(kind => {
      const vm = window.vm!;
      const {id} = vm.runtime.getSpriteTargetByName('Sprite2')!;
      if (kind === 'Sprite') vm.deleteSprite(id);
      else vm.deleteCostume(0, id);
    }, item);
    await ben.getByText(`ann has deleted "${item === 'Sprite' ? 'Sprite2' : 'costume1'}"`).waitFor();
    // The button comes up only after the notice has appeared, so the stroke ends on something that
    // is already gone.
    await ben.mouse.up();
    await meet();
    await ben.getByRole('button', {name: 'Edit', exact: true}).click();
    await ben.getByRole('menuitem', {name: `Restore ${item}`}).click();
    // Either way Sprite2 must return to two costumes on ann's page: without the sprite this is
    // undefined, without the costume 1.
    await expect.poll(async () => (await drawings(ann)).Sprite2?.length).toBe(2);
    await meet();
  }
  const {Sprite1, Sprite2} = await drawings(ann);
  expect([Sprite1, Sprite2[1]]).toEqual([before.Sprite1, before.Sprite2[1]]);
  // A stroke is at least one path, and the first one makes a drawing of the file.
  expect(Sprite2[0]).toBeGreaterThan(before.Sprite2[0] + 1);
  // The same load number as before means that ben never had to load the project anew.
  expect(await ben.evaluate(() => window.vm!.lastLoad.number)).toBe(loads);
  await place.close();
});
