/*
 * Checks `canShare` against small SVG texts, each turned into a drawing by `readSvg` and paired
 * with the verdict it must get.
 */
import {expect, test} from 'vitest';
import {canShare} from './drawing-sheets';
import {readSvg} from './pictures';

test('drawings share an image unless something in them reaches beyond them', () => {
  // A reference written `url( #a )` is refused because `cellOf` renames only those whose `#`
  // follows the bracket or a quote. The width of 600 is refused because both sides must stay below
  // 511, one less than a cell.
  const cases: Array<[svg: string, expected: boolean]> = [
    [
      '<?xml version="1.0"?><svg width="9" height="9"><g style="mix-blend-mode: normal"><path d="M0 0"/></g></svg>',
      true
    ],
    ['<svg width="9" height="9"/><!-- > -->', true],
    ['<svg width="9" height="9" style="background: red"/>', false],
    ['<svg width="9" height="9" x="4"/>', false],
    ['<svg width="9" height="9"><rect width="5vw"/></svg>', false],
    ['<svg width="9" height="9"><g style="mix-blend-mode: multiply"/></svg>', false],
    ['<svg width="9" height="9"><path fill="url(#a)" style="stroke: url(&quot;#a&quot;)"/></svg>', true],
    ['<svg width="9" height="9"><path fill="url( #a )"/></svg>', false],
    ['<svg width="9" height="9"><svg/></svg>', false],
    ['<svg width="9" height="9"><image/></svg>', false],
    ['<svg width="9" height="9"></svg><svg></svg>', false],
    ['<svg width="9" height="9"><g></svg>', false],
    ['<!DOCTYPE svg [<!ENTITY a "b">]><svg width="9" height="9"/>', false],
    ['<svg width="600" height="9"/>', false]
  ];
  // The SVG text doubles as the message, so a failure names its case.
  for (const [svg, expected] of cases) expect(canShare(readSvg(svg)), svg).toBe(expected);
});
