/*
 * Checks translateItems against the complete library lists and a small hand-made sprite.
 */
import {expect, it} from 'vitest';
import backdrops from '../../../static/library/backdrops.json';
import costumes from '../../../static/library/costumes.json';
import sounds from '../../../static/library/sounds.json';
import sprites from '../../../static/library/sprites.json';
import {translateItems} from './library-names';

it('names everything in the library in Chinese', () => {
  const items = [...sprites, ...backdrops, ...costumes, ...sounds].map(({name}) => ({name}));
  const translated = translateItems(items, 'zh-cn');
  // Comparing the leftovers with an empty list makes a failure show the names that still lack a
  // translation.
  expect(translated.filter(({name}) => !/[\u4e00-\u9fff]/.test(name))).toEqual([]);
  expect(translated.map(item => 'key' in item && item.key)).toEqual(items.map(({name}) => name));
  // Nested costumes and sounds are translated too, but get no key; the ending -b stays.
  const bird = {name: 'Bird', costumes: [{name: 'bird-b'}], sounds: [{name: 'pop'}]};
  expect(translateItems([bird, {name: 'Letter Q'}], 'zh-cn')).toEqual([
    {name: '小鸟', key: 'Bird', costumes: [{name: '小鸟-b'}], sounds: [{name: '啵'}]}, {name: '字母 Q', key: 'Letter Q'}
  ]);
  // Without a catalogue the same array comes back, not a copy.
  expect(translateItems(items, 'en')).toBe(items);
});
