/*
 * Checks fitPane on widths from widthOfMode, from a roomy window down to one without room.
 */
import {expect, it} from 'vitest';
import {fitPane, widthOfMode} from './stage-pane-resize';

it('fits the stage pane to the window', () => {
  expect(fitPane(widthOfMode('full', 480), 1280)).toEqual({width: 498, contentWidth: 482, isHidden: false});
  expect(fitPane(widthOfMode('large', 480), 900)).toEqual({width: 296, contentWidth: 280, isHidden: false});
  expect(fitPane(widthOfMode('full', 480), 800)).toEqual({width: 258, contentWidth: 242, isHidden: false});
  // 700 - 598 - 6 leaves 96, below the limit of 120, so the stage hides unless asked for.
  expect(fitPane(widthOfMode('small', 480), 700).isHidden).toBe(true);
  expect(fitPane(widthOfMode('small', 480), 640, true)).toEqual({width: 258, contentWidth: 242, isHidden: false});
});
