/*
 * Checks what the menu bar makes of stored choices, with a page stubbed anew before each test and
 * the globals put back after it. One test follows the layout from setter to reader; the table
 * feeds raw storage texts to the settings.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {stubPage} from '../../testing/stub-page';
import {getStoredMenuBarLayout, orderMenuBarItems, setMenuBarGroupOrder, setMenuBarItemHidden} from './menu-bar-layout';
import {getMenuBarSetting} from './menu-bar-settings';

beforeEach(() => stubPage());
afterEach(() => vi.unstubAllGlobals());

describe('menu bar', () => {
  it('keeps the order and the hidden items that make sense', () => {
    expect(getStoredMenuBarLayout()).toBeNull();
    // 'about' belongs to the right section and the second 'edit' is a repeat, so neither comes
    // back.
    setMenuBarGroupOrder('left', ['edit', 'file', 'about', 'edit']);
    setMenuBarItemHidden('settings', true);
    setMenuBarItemHidden('tools', true);
    expect(getStoredMenuBarLayout()).toEqual({orders: {left: ['edit', 'file'], right: []}, hidden: ['tools']});
    // tools was not in the chosen order and so follows it. Being hidden does not remove it here,
    // since hiding is left to the style rules.
    expect(orderMenuBarItems('left', ['file', 'tools', 'edit'])).toEqual(['edit', 'file', 'tools']);
  });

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
