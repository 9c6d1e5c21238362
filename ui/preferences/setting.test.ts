/*
 * Tries settings against a storage and a window that are made anew for each test: a Map answers
 * for localStorage, and a bare EventTarget is the window, so storage events are sent by hand. Each
 * test makes its own settings once those globals stand.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {jsonSetting, setting, switchSetting} from './setting';
import * as account from './settings-cloud-sync';

let stored: Map<string, string>;
beforeEach(() => {
  stored = new Map();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, value: string) {
      if (value === 'too long') throw new Error('full');
      stored.set(key, value);
    },
    removeItem: (key: string) => stored.delete(key)
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('tells listeners, the window and the account of a change', () => {
  const tellAccount = vi.spyOn(account, 'notifyLocalChange');
  const grid = switchSetting('grid', true, {isCarried: true, event: 'grid-change', detail: isOn => ({isOn})});
  const heard: unknown[] = [];
  window.addEventListener('grid-change', event => heard.push((event as CustomEvent).detail));
  const end = grid.subscribe((value, isOwn) => heard.push([value, isOwn]));

  expect(grid.set(false)).toBe(true);
  stored.set('grid', 'true');
  window.dispatchEvent(Object.assign(new Event('storage'), {key: 'grid'}));
  window.dispatchEvent(Object.assign(new Event('storage'), {key: 'other'}));
  grid.set(false, false);
  end();
  grid.reset();
  expect(heard).toEqual([[false, true], {isOn: false}, [true, false], [false, true], {isOn: false}, {isOn: true}]);
  // Twice, for set(false) and reset(): the storage event and set(false, false) tell the listeners
  // but not the account.
  expect(tellAccount).toHaveBeenCalledTimes(2);
});

it('keeps the old value where the storage refuses the new one', () => {
  const name = setting({key: 'name', default: '', read: text => text});
  name.set('short');
  expect([name.set('too long'), name.get()]).toEqual([false, 'short']);
});

it('reads what is no value of it as its default, and the same text as the same value', () => {
  const sizes = jsonSetting<number[]>('sizes', [1], list => (Array.isArray(list) ? list : [1]));
  // '{' fails in JSON.parse, 'null' parses to null and gives way to the initial value, and '{}'
  // and '7' parse but are no arrays.
  for (const text of ['{', 'null', '{}', '7']) {
    stored.set('sizes', text);
    expect(sizes.get()).toEqual([1]);
  }
  sizes.set([2, 3]);
  // toBe asks for the same array, not an equal one: parsing "[2,3]" anew at each get() would fail
  // here.
  expect(sizes.get()).toBe(sizes.get());
});
