/*
 * Checks that `merge` falls back setting by setting, not as a whole: a bad cursor type is dropped
 * while the `x` beside it stays, and the absent `y` becomes 0.
 */
import {expect, test} from 'vitest';
import {DEFAULT_OPTIONS} from '../options';
import {merge} from './merge-options';

test('settings of another type, and choices that there are not, count as missing', () => {
  const given = {
    turbo: 'yes',
    framerate: 60,
    target: 'pocket-computer',
    resizeMode: 'stretch',
    cursor: {type: 'url(x)', center: {x: 3}},
    app: null,
    controls: 7
  };
  const defaults = DEFAULT_OPTIONS();
  expect(merge(given, defaults)).toEqual({
    ...defaults,
    framerate: 60,
    resizeMode: 'stretch',
    cursor: {...defaults.cursor, center: {x: 3, y: 0}}
  });
});
