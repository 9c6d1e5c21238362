/*
 * Checks the functions behind the spotlight: ranking, arithmetic and unit conversion. The tables
 * hold exact results, so a change to a weight in the ranking moves the numbers here as well. A
 * query that is no calculation or conversion has to give null instead of throwing, even with 9999
 * open brackets.
 */
import {expect, it} from 'vitest';
import {evaluateCalculation} from './calculator';
import {scoreOfItem, spotlightScore} from './ranking';
import {convertUnits} from './units';

// The scores fall from a whole match through the beginning of a name and of a later word down to
// letters that are merely in order, as "gtr" in "go to random position".
it.each([
  ['Costume2', 'costume2', 4000],
  ['Café', 'cafe', 4000],
  ['sprite1 sprite character', 'spr', 3176],
  ['go to random position', 'rand', 2579],
  ['costume1 costume image', 'tume', 1978],
  ['go to random position', 'position go', 1379],
  ['go to random position', 'go rnd', 579],
  ['go to random position', 'gtr', 479],
  ['position', 'p x', 0],
  ['', 'a', 0]
])('"%s" fits "%s" with %i', (text, query, score) => expect(spotlightScore(text, query)).toBe(score));

it('finds names by any part, and further words by their beginnings', () => {
  const score = (wanted: string): number =>
    scoreOfItem('Manage Extensions', 'extension manager remove reorder', wanted);
  // "move" fails because it is only inside the further word "remove", whereas "tension" is inside
  // the name itself.
  expect(['move', 'tension', 'remove', 'reorder ext'].map(wanted => score(wanted) > 0)).toEqual([
    false,
    true,
    true,
    true
  ]);
});

it.each([
  ['what is 2 * (3 + 4)', 14],
  ['1 - 2 - 3', -4],
  ['2**3**2', 512],
  ['2 ** -1', 0.5],
  ['(-2)**2', 4],
  ['7 % -3', 1],
  ['.5 + 5.', 5.5],
  ['-(2 + 1)', -3],
  ['+-2', -2],
  ['12', 12],
  ['-2**2', null],
  ['1--2', null],
  ['1/0', null],
  ['08', null],
  ['2(3)', null],
  ['()', null],
  ['1 +', null],
  ['1.2.3', null],
  ['alert(1)', null],
  ['', null],
  ['('.repeat(9999), null],
  [`${'('.repeat(9999)}1`, null]
])('%s is %s', (query, result) => expect(evaluateCalculation(query)).toBe(result));

it.each([
  ['1 in to cm', '2.54 cm'],
  ['100 C in F', '212 f'],
  ['90 deg to rad', '1.5708 rad'],
  ['6 ft in', '72 in'],
  ['convert 5km mi', '3.1069 mi'],
  ['1.2.3 m cm', '120 cm'],
  ['0 k to c', '-273.15 c'],
  ['5 km to kg', null],
  ['5 furlongs to m', null],
  ['. m to cm', null]
])('%s is %s', (query, result) => expect(convertUnits(query)).toBe(result));
