/*
 * Checks that a window's screen is picked by the larger shared area, and that a box centred on the
 * window is then pushed back inside that screen.
 */
import {expect, test} from 'vitest';
import {centredOn, mostOf} from './screen-places';

const left = {x: 0, y: 0, width: 1000, height: 800};
const right = {x: 1000, y: 0, width: 1000, height: 800};
const question = {width: 400, height: 200};

// Third row: centring gives y = 700 + (600 - 200) / 2 = 900, cut to 800 - 200 = 600.
test.each([
  ['on one screen', {x: 100, y: 100, width: 600, height: 400}, left, {x: 200, y: 200}],
  ['with its corner on the other screen', {x: 900, y: 100, width: 800, height: 400}, right, {x: 1100, y: 200}],
  ['half below the screen', {x: 300, y: 700, width: 400, height: 600}, left, {x: 300, y: 600}],
  ['half beside it', {x: -500, y: 0, width: 800, height: 800}, left, {x: 0, y: 300}]
])('a question of a window %s is seen whole', (_, window, screen, place) => {
  // `toBe` demands the very object passed in, not an equal copy.
  expect(mostOf(window, [left, right])).toBe(screen);
  expect(centredOn(window, question, screen)).toEqual({...question, ...place});
});
