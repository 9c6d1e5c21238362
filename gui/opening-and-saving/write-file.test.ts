import {expect, it} from 'vitest';
import {projectFileName} from './write-file';

it.each([
  ['Pearl Diver', 'Pearl Diver.sb3'],
  [' ', 'project.sb3'],
  ['../../etc/passwd', 'etc passwd.sb3'],
  ['C:\\games\\a\nb?', 'C  games a b.sb3'],
  ['nul', '_nul.sb3'],
  ['Com1.x', '_Com1.x.sb3'],
  ['console', 'console.sb3'],
  ['x'.repeat(150), `${'x'.repeat(100)}.sb3`],
  ['潜'.repeat(100), `${'潜'.repeat(66)}.sb3`],
  ['🐟'.repeat(60), `${'🐟'.repeat(50)}.sb3`]
])('a project titled %j is saved as %j', (title, name) => {
  expect(projectFileName(title)).toBe(name);
});
