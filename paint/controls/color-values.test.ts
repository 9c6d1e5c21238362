/*
 * Checks how colour texts, slider values and swatches are turned into one another, including no
 * colour, mixed colours and black.
 */
import {expect, test} from 'vitest';
import {normalizeHexColor, readColor, swatchBackground, swatchIcon, writeColor} from './color-values';
import {MIXED} from '../state/types';

test('typed colours become hex', () => {
  // Full alpha is dropped, "ff" at the end. Half of 255 is rounded up to 128, hence "80".
  const cases: [string | null, string][] = [
    ['#ABC', '#aabbcc'],
    ['#abcd', '#aabbccdd'],
    ['#a1b2c3ff', '#a1b2c3'],
    ['#A1B2C380', '#a1b2c380'],
    ['red', '#ff0000'],
    ['rgba(0, 0, 255, .5)', '#0000ff80'],
    ['no colour', '#00000000'],
    ['', '#00000000'],
    [null, '#00000000'],
    [MIXED, '#00000000']
  ];
  expect(cases.map(([typed]) => normalizeHexColor(typed))).toEqual(cases.map(([, hex]) => hex));
});

test('the sliders stand for the colour', () => {
  // dd is 221, and 221 / 255 is about 0.867.
  expect(readColor('#aabbccdd').alpha).toBeCloseTo(0.867, 3);
  expect(readColor(null)).toEqual({hue: 50, saturation: 100, brightness: 100, alpha: 0});
  const black = readColor('#000000');
  // Saturation 100 is what makes brightened black red in the next check, instead of white.
  expect(black).toEqual({hue: 0, saturation: 100, brightness: 0, alpha: 1});
  expect(writeColor({...black, brightness: 100})).toBe('#ff0000');
  // Hue 100 is 360 degrees, the same red as 0.
  expect(writeColor({...black, hue: 100, brightness: 100, alpha: 0.5})).toBe('#ff000080');
  expect(writeColor({...black, alpha: 0})).toBe(null);
  // Reading and writing must not shift a colour by rounding.
  for (const color of ['#123456', '#ff7c3d', '#80808040', '#ffffff']) expect(writeColor(readColor(color))).toBe(color);
});

test('swatches show gradients, and by icons what is no colour or several', () => {
  expect(swatchBackground('#ff0000', null, 'HORIZONTAL')).toBe('linear-gradient(to right, #ff0000, white)');
  // The second colour counts in gradients but is ignored for SOLID.
  expect([
    swatchIcon(null, '#fff', 'SOLID'),
    swatchIcon(null, '#fff', 'RADIAL'),
    swatchIcon(null, null, 'VERTICAL'),
    swatchIcon('#fff', MIXED, 'SOLID'),
    swatchIcon('#fff', MIXED, 'VERTICAL'),
    swatchIcon(MIXED, null, 'SOLID')
  ]).toEqual(['none', null, 'none', null, 'mixed', 'mixed']);
});
