/*
 * Keeps the user's arrangement of the menu bar in two settings, one for the order by section and
 * one for the hidden items. What is stored may hold unknown or repeated ids, so reading goes
 * through filters that drop them. Each setter writes first and then calls showLayout, which turns
 * the choices into style rules and announces the change on window.
 */
import {styleSheet} from '../styles/style-sheet';
import {jsonSetting} from './setting';

export type MenuBarSection = 'left' | 'right';
export interface MenuBarLayout {
  orders: Record<string, string[]>;
  hidden: string[];
}

/** Every item that the bar can show, in its default order. Two underscores mark what is not a menu. */
export const MENU_BAR_SECTIONS: Record<MenuBarSection, {items: string[]; extras: string[]}> = {
  left: {
    items: [
      '__errors',
      'file',
      'edit',
      'mode',
      'tools',
      'bookmarks',
      'settings',
      '__divider',
      'project-title',
      '__view-counter',
      'media-recorder',
      'block-count',
      'share',
      'remix'
    ],
    extras: []
  },
  right: {items: ['save-status', 'about', 'collab-presence', 'talvo-account'], extras: []}
};
/**
 * hideable takes these out of every list of hidden items, so a request to hide one has no effect.
 */
export const unhideableMenuBarItems = ['save-status', 'talvo-account', 'collab-presence', 'settings'];

/** The chosen order of the items by section, as it was stored: other versions know other items. */
export const storedOrders = jsonSetting<Record<string, unknown>>(
  'vn:menu-bar-order-v8',
  {},
  orders => (typeof orders === 'object' && !Array.isArray(orders) ? orders : {}),
  {isCarried: true}
);
export const storedHidden = jsonSetting<unknown[]>(
  'vn:menu-bar-hidden',
  [],
  items => (Array.isArray(items) ? items : []),
  {isCarried: true}
);

const STYLE_ID = 'vn-menu-bar-layout';
const sections = Object.keys(MENU_BAR_SECTIONS) as MenuBarSection[];
const knownItems = sections.flatMap(id => [...MENU_BAR_SECTIONS[id].items, ...MENU_BAR_SECTIONS[id].extras]);

export function getStoredMenuBarLayout(): MenuBarLayout | null {
  const orders = storedOrders.get();
  const hidden = storedHidden.get();
  // Judged before the filters run: stored orders of {left: []} already count as a layout, which
  // then comes back with empty lists.
  const isEmpty = Object.keys(orders).length === 0 && hidden.length === 0;
  return isEmpty ? null : normalize({orders, hidden});
}

/** Anything but a layout returns the bar to its default. */
export function setMenuBarLayout(layout: unknown): void {
  if (layout && typeof layout === 'object') {
    const {orders, hidden} = normalize(layout);
    storedOrders.set(orders, false);
    storedHidden.set(hidden, false);
  } else {
    storedOrders.reset(false);
    storedHidden.reset(false);
  }
  // Comes once, after both settings are written, so that its listeners do not meet new orders with
  // old hidden items.
  showLayout();
}

export function setMenuBarGroupOrder(section: string, items: string[]): void {
  // The spread keeps the order of the other section. The items are stored unchecked, and
  // effectiveOrder filters them when it reads.
  storedOrders.set({...storedOrders.get(), [section]: items});
  showLayout();
}

export function setMenuBarItemHidden(item: string, isHidden: boolean): void {
  // Taking the item out before adding it keeps it from being listed twice when it is hidden again.
  const others = getHiddenMenuBarItems().filter(id => id !== item);
  storedHidden.set(isHidden ? [...others, item] : others);
  showLayout();
}

export const getHiddenMenuBarItems = (): string[] => hideable(storedHidden.get());

/**
 * Without a chosen order, the present items keep the caller's order, less those foreign to the
 * section. An unknown section gives an empty list.
 */
export function orderMenuBarItems(section: string, present: string[]): string[] {
  const items = MENU_BAR_SECTIONS[section as MenuBarSection]?.items ?? [];
  const order = effectiveOrder(section as MenuBarSection);
  return order ? order.filter(id => present.includes(id)) : present.filter(id => items.includes(id));
}

export const getMenuBarExtras = (section: string, present: string[]): string[] =>
  (MENU_BAR_SECTIONS[section as MenuBarSection]?.extras ?? []).filter(id => present.includes(id));

/** The items that a user can arrange: those shown, those that the user hid, and those that always have a place. */
export function getRenderedMenuBarItems(): string[] {
  const hidden = getHiddenMenuBarItems();
  const elements = [...document.querySelectorAll<HTMLElement>('[data-vn-item]')];
  // An item may be on the page more than once. Only its first element is kept and measured, so
  // each id is returned once.
  const first = elements.filter(
    (element, i) => elements.findIndex(other => other.dataset.vnItem === element.dataset.vnItem) === i
  );
  return first
    .filter(element => {
      const id = element.dataset.vnItem!;
      const {width, height} = element.getBoundingClientRect();
      // Size alone is not enough: an item that the user hid has display none and measures 0 by 0,
      // just like one that the page does not show for other reasons.
      return hidden.includes(id) || unhideableMenuBarItems.includes(id) || width > 0 || height > 0;
    })
    .map(element => element.dataset.vnItem!);
}

/** Order and visibility are style rules alone, so that the bar need not render again. */
export function applyMenuBarLayoutStyles(): void {
  // With edit and file chosen first, edit gets order 0 and file order 1. A section without a
  // chosen order gets no rules and stays as it stands in the document.
  const rules = sections.flatMap(id =>
    (effectiveOrder(id) ?? []).map((item, i) => `[data-vn-item="${item}"]{order:${i}}`)
  );
  const hidden = getHiddenMenuBarItems().map(item => `[data-vn-item="${item}"]{display:none!important}`);
  styleSheet(STYLE_ID, [...rules, ...hidden].join(''));
}

/** After the stored layout has changed. */
export function showLayout(): void {
  applyMenuBarLayoutStyles();
  window.dispatchEvent(new Event('vn-menu-bar-layout-changed'));
}

/** Null for a section that nobody has reordered. */
function effectiveOrder(section: MenuBarSection): string[] | null {
  const chosen = storedOrders.get()[section];
  const items = MENU_BAR_SECTIONS[section]?.items;
  // Chosen items come first and the rest follow in default order, with the Set dropping the second
  // mention. On the right, a chosen ['about'] gives about, save-status, collab-presence,
  // talvo-account. An item missing from an older stored order thus still gets a place.
  return items && Array.isArray(chosen) && chosen.length > 0 ? [...new Set([...only(items, chosen), ...items])] : null;
}

/**
 * Gives a list for both sections whatever comes in; a missing or malformed part becomes an empty
 * list.
 */
function normalize(layout: {orders?: any; hidden?: unknown}): MenuBarLayout {
  return {
    orders: Object.fromEntries(sections.map(id => [id, only(MENU_BAR_SECTIONS[id].items, layout.orders?.[id])])),
    hidden: hideable(layout.hidden)
  };
}

/**
 * Keeps the order of the given ids, not that of the known ones.
 */
const only = (known: string[], ids: unknown): string[] =>
  Array.isArray(ids) ? [...new Set(ids.filter(id => known.includes(id)))] : [];
const hideable = (ids: unknown): string[] => only(knownItems, ids).filter(id => !unhideableMenuBarItems.includes(id));
