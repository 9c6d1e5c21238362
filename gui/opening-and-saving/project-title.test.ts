/*
 * Checks how a file name becomes a title.
 */
import {expect, it} from 'vitest';
import {titleFromFileName} from './project-title';

it('takes the title of a project from its file', () => {
  // Six UTF-16 units long: 97 + 6 passes the limit of 100, so it goes whole; 94 + 6 just fits.
  const rainbow = '🏳️‍🌈';
  expect(titleFromFileName(`${'x'.repeat(97)}${rainbow}.sb3`)).toBe('x'.repeat(97));
  expect(titleFromFileName(`${'x'.repeat(94)}${rainbow}.sb3`)).toBe(`${'x'.repeat(94)}${rainbow}`);
  expect(['C:\\games\\Game.sb3', '/a/b.c/old.sb2', 'plain', 'x.SB3', 'site.zip'].map(titleFromFileName)).toEqual([
    'Game',
    'old',
    'plain',
    'x',
    'site'
  ]);
});
