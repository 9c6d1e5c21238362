/*
 * Checks that a remembered window is centred, that one too tall is maximized, and that without
 * remembered places nothing is added.
 */
import {expect, test} from 'vitest';
import {placeInMiddle} from './empty-window';

const screen = {work_area_left: 100, work_area_top: 0, work_area_right: 1700, work_area_bottom: 1000};

test('windows begin in the middle of the screen, not where the last one was left', () => {
  const places = {'_Ovelt Desktop': {...screen, left: 5, top: 5, right: 300, bottom: 300, maximized: true}};
  const size = {width: 1280, height: 800};
  // Left is (100 + 1700 - 1280) / 2 = 260, top is (0 + 1000 - 800) / 2 = 100.
  const middle = {left: 260, top: 100, right: 1540, bottom: 900, maximized: false};
  expect(placeInMiddle(places, size)['_Ovelt Desktop']).toEqual({...screen, ...middle});
  // Here the top would be -50, above the work area.
  expect(placeInMiddle(places, {width: 1280, height: 1100})['_Ovelt Desktop']).toMatchObject({maximized: true});
  expect(placeInMiddle(undefined, size)).toEqual({});
});
