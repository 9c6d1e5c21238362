/*
 * Checks the order in which places are tried: the usual corner, beside a window, below it, and the
 * corner again.
 */
import {expect, it} from 'vitest';
import {findFreePlace} from './free-place';

const view = {x: 300, y: 100, width: 460, height: 600};
const size = {width: 100, height: 50};
const place = (...windows: Array<[x: number, y: number, width: number, height: number]>) => {
  const {x, y} = findFreePlace(
    view,
    size,
    {x: 30, y: 30},
    windows.map(([x, y, width, height]) => ({x, y, width, height}))
  );
  return [x, y];
};

it('looks for a place where no window lies', () => {
  expect(place()).toEqual([330, 130]);
  expect(place([16, 300, 640, 460])).toEqual([330, 130]);
  // Beside the window: 16 + 500 + 30 = 546.
  expect(place([16, 100, 500, 460])).toEqual([546, 130]);
  // Beside would end at 786, past the view's edge at 760, so below: 100 + 460 + 30 = 590.
  expect(place([16, 100, 640, 460])).toEqual([330, 590]);
  expect(place([16, 100, 500, 460], [540, 100, 300, 100])).toEqual([330, 590]);
  expect(place([0, 0, 1280, 800])).toEqual([330, 130]);
});
