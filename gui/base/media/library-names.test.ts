/*
 * Runs the real library lists through the renaming, first with the default texts, then with the
 * Chinese ones.
 */
import {expect, it} from 'vitest';
import backdrops from '../../../static/library/backdrops.json';
import costumes from '../../../static/library/costumes.json';
import sounds from '../../../static/library/sounds.json';
import sprites from '../../../static/library/sprites.json';
import {messagesOf} from '../../../ui/locales/catalogue';
import {setPageMessages} from '../../../ui/locales/page-text';
import {inPageLanguage, libraryName} from './library-names';

it("names everything in the user's language, and keeps the English name as its key", () => {
  const all = [...sprites, ...costumes, ...backdrops, ...sounds];
  expect(all.filter(item => inPageLanguage(item).name !== item.name)).toEqual([]);
  // The messages are shared by the whole page, so the English check has to come before this.
  setPageMessages(() => messagesOf('zh-cn'));
  const made = inPageLanguage(sprites.find(({name}) => name === 'Bird')!);
  // 'Letter B' splits into 'Letter' and ' B'; only the first part is translated.
  expect([made.key, made.name, made.costumes[0].name, libraryName('Letter B')]).toEqual([
    'Bird',
    '小鸟',
    '小鸟-a',
    '字母 B'
  ]);
  expect(all.filter(({name}) => !/\p{Script=Han}/u.test(libraryName(name)))).toEqual([]);
  setPageMessages(() => ({}));
});
