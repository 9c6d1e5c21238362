import {expect, it} from 'vitest';
import {isExecutable} from './requests';
import {decodeDataUrl, splitAddress, splitFileName} from './shown-values';

it('a long address cannot hide its site, and tells no password', () => {
  const path = 'good.test/'.repeat(20);
  expect(splitAddress(`https://user:secret@evil.test:81/${path}`)).toEqual({
    host: 'evil.test:81',
    address: `${`https://evil.test:81/${path}`.slice(0, 100)}...`
  });
});

it.each([
  ['data:text/javascript;base64,w6QgKyAx', 'ä + 1'],
  ['data:,a%20%2B%20b', 'a + b'],
  ['data:;base64,%%%', 'data:;base64,%%%'],
  ['data:nothing', 'data:nothing']
])('%s holds %s', (url, text) => expect(decodeDataUrl(url)).toBe(text));

it.each([
  ['Setup.EXE', 'Setup', 'EXE', true],
  ['letter.exe.', 'letter.exe', '', true],
  ['photo\u202egpj.scr', 'photogpj', 'scr', true],
  ['notes.txt', 'notes', 'txt', false],
  ['exe', 'exe', null, false],
  [`${'a'.repeat(120)}.tar.gz`, `${'a'.repeat(80)}[...]`, 'gz', false],
  [`a.${'b'.repeat(40)}`, 'a', `[...]${'b'.repeat(30)}`, false]
])('a file name shows its ending: %s', (name, base, ending, runs) => {
  expect([splitFileName(name), isExecutable(name)]).toEqual([{base, ending}, runs]);
});
