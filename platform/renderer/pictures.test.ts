/*
 * Pins down the picture code that works on text alone: SVG source goes in as a string and comes
 * out as numbers or rewritten source, and line breaking gets its measuring function from the test,
 * so no font decides the result.
 */
import {expect, test} from 'vitest';
import {wrapText} from './bubbles';
import {inlineCustomFonts, readSvg} from './pictures';

test('a drawing has the size and the origin of its view box, or else its own', () => {
  // An inch and 72 points both make 96. In the last case one bad number discards the whole view
  // box, and the size falls back to 480 by 360.
  const cases: Array<[svg: string, place: [x: number, y: number, width: number, height: number]]> = [
    ['<svg viewBox="-5 3 20 10" width="200" height="100"></svg>', [-5, 3, 20, 10]],
    [
      "\n<?xml version='1.0'?><!-- <svg> --><!DOCTYPE svg [<!ENTITY a \"b\">]><svg viewBox='0,0,7.5,2'/>",
      [0, 0, 7.5, 2]
    ],
    ['<svg width="1in" height=\'72pt\' data-note="a > b">', [0, 0, 96, 96]],
    ['<ns0:svg xmlns:ns0="http://www.w3.org/2000/svg" width="12" height="1e1"/>', [0, 0, 12, 10]],
    ['<svg viewBox="0 0 nothing 5" width="100%">', [0, 0, 480, 360]]
  ];
  for (const [svg, [x, y, width, height]] of cases) expect(readSvg(svg)).toMatchObject({x, y, width, height});
  // Images need what pages do without.
  expect(readSvg('<svg width="4" height="5"><use xlink:href="#a"/></svg>').text).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg"' +
      ' xmlns:xlink="http://www.w3.org/1999/xlink" width="4" height="5" viewBox="0 0 4 5"><use xlink:href="#a"/></svg>'
  );
  // The root must directly follow the prolog, so an svg inside html does not count.
  for (const text of ['', 'svg', '<html><svg/></html>', '<svgs>']) expect(() => readSvg(text)).toThrow('holds no SVG');
});

test('only the fonts that a drawing uses are embedded', () => {
  // Only the first family of each key is looked for in the drawing.
  const rules = {'"Lobster", serif': '@font-face{a}', '"Other", serif': '@font-face{b}'};
  // The quoted > must not end the root tag, or the style would land inside the attribute.
  expect(inlineCustomFonts('<svg a=">"><text font-family="Lobster"/></svg>', rules)).toBe(
    '<svg a=">"><style>@font-face{a}</style><text font-family="Lobster"/></svg>'
  );
  expect(inlineCustomFonts('<svg/>', null)).toBe('<svg/>');
});

test('bubbles break between words, then between characters, and never before a closing mark', () => {
  // Ten units a character: lines of seventeen.
  const wrap = (text: string): string[] => wrapText(text, line => [...line].length * 10);
  expect(wrap('A short text')).toEqual(['A short text']);
  expect(wrap('The quick brown fox jumps, and rests')).toEqual(['The quick brown', 'fox jumps, and', 'rests']);
  expect(wrap('Exactly seventeen')).toEqual(['Exactly seventeen']);
  expect(wrap('one\r\ntwo\n\nfour')).toEqual(['one', 'two', '', 'four']);
  expect(wrap('a'.repeat(40))).toEqual(['a'.repeat(17), 'a'.repeat(17), 'aaaaaa']);
  // With nothing but closing marks, the width wins over the rule.
  expect(wrap('!'.repeat(20))).toEqual(['!'.repeat(17), '!!!']);
  expect(
    wrap('你好，世界！今天天气很好，我们一起去公园玩。').every(line => line.length <= 17 && !/^[，。！]/.test(line))
  ).toBe(true);
  // The emoji is seven code points; one would still fit, yet it moves whole.
  expect(wrap(`${'x'.repeat(16)}👩‍👩‍👧‍👦`)).toEqual(['x'.repeat(16), '👩‍👩‍👧‍👦']);
});
