/*
 * Checks how custom keys are laid over the default shortcuts and in which order the library
 * shortcuts come. The bare import of './features' is needed for its side effect, the call of
 * addCommands.
 */
import {expect, it} from 'vitest';
import './features';
import {applyCustomShortcuts, defaultShortcuts} from '../base/shortcuts/catalogue';

it("takes the user's keys", () => {
  const shortcuts = defaultShortcuts();
  const [save, copy] = applyCustomShortcuts(shortcuts, {save: 'Ctrl+Alt+S', saveAsCopy: 'Ctrl+Shift+S', other: 'X'});
  expect(save).toMatchObject({key: 'Ctrl+Alt+S', defaultKey: 'Ctrl+S'});
  // toBe asks for the very same object, not for an equal copy.
  expect(copy).toBe(shortcuts[1]);
  // A default shortcut that is added or removed changes this number.
  expect(shortcuts).toHaveLength(30);
});

it('lists the libraries before what manages extensions', () => {
  const keys = defaultShortcuts().filter(({category}) => category === 'libraryAccess');
  expect(keys.map(({id}) => id)).toEqual([
    'spriteLibrary',
    'costumeLibrary',
    'soundLibrary',
    'extensionLibrary',
    'extensionManager'
  ]);
});
