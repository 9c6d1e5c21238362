import {expect, it} from 'vitest';
import {titleFromFileName} from './project-title';

it('takes the title of a project from its file', () => {
  expect(['C:\\games\\Game.sb3', '/a/b.c/old.sb2', 'plain', 'x.SB3'].map(titleFromFileName)).toEqual([
    'Game',
    'old',
    'plain',
    'x'
  ]);
});
