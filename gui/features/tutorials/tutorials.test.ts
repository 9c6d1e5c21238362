/*
 * Checks, without a browser, where the tutorial card is placed and whether the tutorial content is
 * complete. The placing tests feed positions and window sizes through the functions of card-place
 * and compare the resulting left and top. The content test walks through all decks, their pictures
 * and their links to each other.
 */
import {expect, it} from 'vitest';
import {decks} from './decks';
import {stepPicture} from './content/step-pictures';
import {inWindow, placeOf, withinReach} from './card-place';

it.each([
  ['never moved', {x: 0, y: 0}, true, {left: 292, top: 420}],
  ['at the left edge', {x: -50, y: 300}, true, {left: -400, top: 348}],
  ['in the corner', {x: 2000, y: 1000}, true, {left: 1264, top: 742}],
  ['there, shrunk', {x: 2000, y: 1000}, false, {left: 1264, top: 754}]
])('the card: %s', (_, place, isExpanded, expected) => {
  // In the corner of a window 1280 wide, left ends at 1280 - 16 = 1264. The card that is not
  // expanded may go 12 px lower, to 754 instead of 742.
  expect(inWindow(placeOf(place, isExpanded, {width: 1280, height: 800}))).toEqual(expected);
});

it('the card comes along when the window becomes smaller', () => {
  expect(inWindow(withinReach({x: 1664, y: 694}, {width: 900, height: 600}))).toEqual({left: 740, top: 554});
});

it('every step has its picture, in Chinese a Chinese one', () => {
  const keys = Object.values(decks).flatMap(({steps}) => steps.flatMap(({image}) => image ?? []));
  // A key without any picture gives undefined and is listed too, so this finds missing pictures as
  // well as those not Chinese.
  expect(keys.filter(key => !stepPicture(key, 'zh-cn')?.includes('zh-cn'))).toEqual([]);
  expect(stepPicture(keys[0], 'lzh')).toBe(stepPicture(keys[0], 'en'));
  const links = Object.values(decks).flatMap(({steps}) => steps.flatMap(({deckIds}) => deckIds ?? []));
  // A link to a deck that doesn't exist is listed here by its id, which names the culprit when the
  // test fails.
  expect(links.filter(id => !Object.hasOwn(decks, id))).toEqual([]);
});
