/*
 * Checks how key events and written shortcuts are brought to one form. Plain objects stand in for
 * events, and each call says whether it is on macOS, so the machine running the tests makes no
 * difference.
 */
import {describe, expect, it} from 'vitest';
import {formatShortcutLabel, normalizeEventKey, parseShortcutKey} from './key-strings';

describe('shortcuts', () => {
  const press = (key: string, keyCode: number, held: Partial<KeyboardEvent> = {}) => ({
    key,
    keyCode,
    ctrlKey: false,
    metaKey: false,
    altKey: false,
    shiftKey: false,
    ...held
  });
  it('name the key that was pressed, whatever it writes', () => {
    expect(normalizeEventKey(press('S', 83, {ctrlKey: true, shiftKey: true}), false)).toBe('Ctrl+Shift+s');
    // Code 83 is found in the table as s, so the Cyrillic letter in key is never looked at.
    expect(normalizeEventKey(press('ы', 83, {ctrlKey: true}), false)).toBe('Ctrl+s');
    expect(normalizeEventKey(press('>', 190, {ctrlKey: true}), false)).toBe('Ctrl+.');
    expect(normalizeEventKey(press('s', 83, {metaKey: true}), true)).toBe('Ctrl+s');
    expect(normalizeEventKey(press('s', 83, {ctrlKey: true}), true)).toBe('s');
  });

  it('are read and shown', () => {
    expect(parseShortcutKey('Command + Shift + S')).toEqual({ctrl: true, alt: false, shift: true, key: 's'});
    // Splitting at the plus leaves an empty last part, which becomes the key.
    expect(parseShortcutKey('Ctrl+')).toEqual({ctrl: true, alt: false, shift: false, key: ''});
    expect([formatShortcutLabel('Ctrl+Shift+S', false), formatShortcutLabel('Ctrl+Shift+S', true)]).toEqual([
      'Ctrl+⇧+S',
      '⌘+⇧+S'
    ]);
  });
});
