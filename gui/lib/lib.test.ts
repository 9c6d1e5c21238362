/*
 * Tests small helpers of the editor and its preferences, mostly as tables of input and expected
 * result. Many of these modules read browser globals, so a stub page is put up before each test
 * and taken down after it. A test that needs stored settings, another language or a query string
 * calls stubPage again with its own values, which replaces the first stub.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {fitPane, widthOfMode} from '../components/editor/stage-pane-resize';
import {seededRandomColor} from '../components/shared/seeded-random-color';
import {normalizeSearchText} from '../../common/search-text';
import {detectLocale} from '../../ui/locales/languages';
import {
  setMenuBarGroupOrder,
  getStoredMenuBarLayout,
  orderMenuBarItems,
  setMenuBarItemHidden
} from '../../ui/preferences/menu-bar-layout';
import {getMenuBarSetting} from '../../ui/preferences/menu-bar-settings';
import {rateDevice} from '../../ui/desktop/performance-tier';
import {titleFromFileName} from '../opening-and-saving/project-title';
import {applyCustomShortcuts, defaultShortcuts} from './shortcuts/catalogue';
import {formatShortcutLabel, normalizeEventKey, parseShortcutKey} from '../../ui/commands/key-strings';
import {throttle} from './throttle';

/** Enough of a page for modules that keep their settings in its storage. */
function stubPage(stored: Record<string, string> = {}, page: {language?: string; search?: string} = {}): void {
  // The map lives inside one call, so a new stub starts with just the entries it is given.
  const storage = new Map(Object.entries(stored));
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key)
  });
  vi.stubGlobal('navigator', {language: page.language ?? 'en-US', platform: 'Linux'});
  vi.stubGlobal('location', {search: page.search ?? '', protocol: 'https:'});
  // A bare EventTarget is enough for code that sends or listens for events on window.
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', {getElementById: () => ({}), head: {}});
}
beforeEach(() => stubPage());
afterEach(() => {
  // The throttle test switches to fake timers; resetting them here holds even when an assertion
  // fails midway.
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// A stored choice wins over the query string, and that over the browser. Other Chinese variants
// such as zh-TW fall to zh-cn, and languages that are not offered fall to en. The query ignores
// case (LZH gives lzh), but a stored ZH-CN is not recognised and gives en.
it.each([
  [{'zp:language': 'zh-cn'}, {search: '?locale=en'}, 'zh-cn'],
  [{}, {language: 'zh-CN'}, 'zh-cn'],
  [{}, {language: 'zh-TW'}, 'zh-cn'],
  [{}, {language: 'en-GB'}, 'en'],
  [{}, {language: 'fr'}, 'en'],
  [{}, {search: '?lang=LZH'}, 'lzh'],
  [{}, {search: '?locale=fr&lang=zh-cn'}, 'en'],
  [{'zp:language': 'ZH-CN'}, {}, 'en']
])('detects the language: %j %j gives %s', (stored, page, locale) => {
  stubPage(stored as Record<string, string>, page);
  expect(detectLocale(['en', 'zh-cn', 'lzh'])).toBe(locale);
});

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
    // Key code 190 decides here, not the character: the event writes > and the result still names
    // the full stop key.
    expect(normalizeEventKey(press('>', 190, {ctrlKey: true}), false)).toBe('Ctrl+.');
    expect(normalizeEventKey(press('s', 83, {metaKey: true}), true)).toBe('Ctrl+s');
    // With true as second argument the meta key counts as Ctrl, and the control key itself adds
    // nothing.
    expect(normalizeEventKey(press('s', 83, {ctrlKey: true}), true)).toBe('s');
  });

  it('are read and shown', () => {
    expect(parseShortcutKey('Command + Shift + S')).toEqual({ctrl: true, alt: false, shift: true, key: 's'});
    // A combination without a final key is read with an empty key, not rejected.
    expect(parseShortcutKey('Ctrl+')).toEqual({ctrl: true, alt: false, shift: false, key: ''});
    expect([formatShortcutLabel('Ctrl+Shift+S', false), formatShortcutLabel('Ctrl+Shift+S', true)]).toEqual([
      'Ctrl+⇧+S',
      '⌘+⇧+S'
    ]);
  });

  it("take the user's keys", () => {
    const shortcuts = defaultShortcuts();
    const [save, copy] = applyCustomShortcuts(shortcuts, {save: 'Ctrl+Alt+S', saveAsCopy: 'Ctrl+Shift+S', other: 'X'});
    expect(save).toMatchObject({key: 'Ctrl+Alt+S', defaultKey: 'Ctrl+S'});
    // The custom key equals the default, so the very same record comes back. The unknown id
    // "other" is ignored.
    expect(copy).toBe(shortcuts[1]);
    expect(shortcuts).toHaveLength(30);
  });
});

describe('menu bar', () => {
  it('keeps the order and the hidden items that make sense', () => {
    expect(getStoredMenuBarLayout()).toBeNull();
    // The unknown "about" and the second "edit" are dropped from the order. Below, "settings"
    // refuses to be hidden, and "tools", which the order does not name, goes after those it does.
    setMenuBarGroupOrder('left', ['edit', 'file', 'about', 'edit']);
    setMenuBarItemHidden('settings', true);
    setMenuBarItemHidden('tools', true);
    expect(getStoredMenuBarLayout()).toEqual({orders: {left: ['edit', 'file'], right: []}, hidden: ['tools']});
    expect(orderMenuBarItems('left', ['file', 'tools', 'edit'])).toEqual(['edit', 'file', 'tools']);
  });

  // Out of range is brought to the limit (999 gives 60), while unreadable text gives the default.
  // Settings stored under zp:addons count too, and broken JSON there is ignored.
  it.each([
    [{'vn:menu-bar:autosave_interval': '999'}, 'autosave_interval', 60],
    [{'vn:menu-bar:autosave_interval': 'abc'}, 'autosave_interval', 5],
    [{'vn:menu-bar:show_block_count': '1'}, 'show_block_count', false],
    [{'vn:menu-bar:menu_labels': 'Icons'}, 'menu_labels', 'both'],
    [{'zp:addons': '{"autosave":{"enabled":true,"interval":10}}'}, 'autosave_interval', 10],
    [{'zp:addons': '{"block-count":{"enabled":false}}'}, 'show_block_count', false],
    [{'zp:addons': 'broken'}, 'show_block_count', true]
  ] as const)('reads %j: %s is %s', (stored, id, value) => {
    stubPage(stored as Record<string, string>);
    expect(getMenuBarSetting(id)).toBe(value);
  });
});

it('fits the stage pane to the window', () => {
  // The pane is 16 wider than its content in each case. Narrower windows shrink it: the full mode
  // has 498 at 1280 but 258 at 800. At 700 the small mode is hidden altogether.
  expect(fitPane(widthOfMode('full', 480), 1280)).toEqual({width: 498, contentWidth: 482, isHidden: false});
  expect(fitPane(widthOfMode('large', 480), 900)).toEqual({width: 296, contentWidth: 280, isHidden: false});
  expect(fitPane(widthOfMode('full', 480), 800)).toEqual({width: 258, contentWidth: 242, isHidden: false});
  expect(fitPane(widthOfMode('small', 480), 700).isHidden).toBe(true);
});

it('calls at once, and once more at the end of a burst', () => {
  vi.useFakeTimers();
  const calls: number[] = [];
  const call = throttle((value: number) => calls.push(value), 50);
  // 1 passes at once, 2 is replaced by 3, and 3 follows when the 50 ms are over. The later 4
  // arrives once, although 200 ms more go by.
  [1, 2, 3].forEach(call);
  vi.advanceTimersByTime(50);
  call(4);
  vi.advanceTimersByTime(200);
  expect(calls).toEqual([1, 3, 4]);
});

it('answers small questions', () => {
  // Folders go first, with either kind of slash, so the dot in b.c does not cut the title.
  expect(['C:\\games\\Game.sb3', '/a/b.c/old.sb2', 'plain', 'x.SB3'].map(titleFromFileName)).toEqual([
    'Game',
    'old',
    'plain',
    'x'
  ]);
  expect(normalizeSearchText('Café')).toBe('cafe');
  expect(rateDevice({deviceMemory: 8, hardwareConcurrency: 8, connection: {effectiveType: '4g'}}, 2)).toBe('high');
  expect(rateDevice({deviceMemory: 4, hardwareConcurrency: 4, connection: {effectiveType: '3g'}}, 1)).toBe('medium');
  expect(rateDevice({}, 1)).toBe('low');
  // Every number found in the thirty colours must lie from 50 to 149.
  const channels = Array.from({length: 30}, seededRandomColor).flatMap(color => color.match(/\d+/g)!.map(Number));
  expect(Math.min(...channels) >= 50 && Math.max(...channels) <= 149).toBe(true);
});
