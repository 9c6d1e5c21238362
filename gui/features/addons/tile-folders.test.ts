/*
 * Checks how names with a separator are laid out as folders, and how an edited name is put
 * together again, on plain strings alone.
 */
import {expect, it} from 'vitest';
import {arrangeFolders, nameFieldOf} from './tile-folders';

it('shows a folder where its first item is, and what is in it while it is open', () => {
  // '//g' starts with the separator, so it has no folder; 'f//d//e' is split at the first one
  // alone.
  const names = ['a', 'f//b', 'c', 'f//d//e', '//g', 'h//i'];
  const shown = arrangeFolders(names, folder => folder === 'f').map(place =>
    'members' in place ? `[${place.folder} ${place.members.join()}]` : place.label
  );
  expect(shown).toEqual(['a', '[f 1,3]', 'b', 'd//e', 'c', '//g', '[h 5]']);
});

it.each([
  ['Suns//sun', 'sun', 'moon', 'Suns//moon'],
  ['Suns//sun', 'sun', 'Moons//moon', 'Moons//moon'],
  ['Suns//sun', 'sun', '', ''],
  ['Suns//a//b', 'a//b', 'a//c', 'Suns//a//c'],
  ['sun', 'sun', 'moon', 'moon']
])('%s is renamed as %s, and %j makes it %j', (name, text, typed, renamed) => {
  const field = nameFieldOf(name);
  expect([field.text, field.wholeName(typed), field.wholeName(text)]).toEqual([text, renamed, name]);
});
