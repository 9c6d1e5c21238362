import {expect, it} from 'vitest';
import {arrangeFolders} from './tile-folders';

it('shows a folder where its first item is, and what is in it while it is open', () => {
  const names = ['a', 'f//b', 'c', 'f//d//e', '//g', 'h//i'];
  const shown = arrangeFolders(names, folder => folder === 'f').map(place =>
    'members' in place ? `[${place.folder} ${place.members.join()}]` : place.label
  );
  expect(shown).toEqual(['a', '[f 1,3]', 'b', 'd//e', 'c', '//g', '[h 5]']);
});
