const keyNames: Record<number, string> = {
  8: 'backspace',
  9: 'tab',
  13: 'enter',
  16: 'shift',
  17: 'ctrl',
  18: 'alt',
  27: 'escape',
  32: 'space',
  33: 'pageup',
  34: 'pagedown',
  35: 'end',
  36: 'home',
  37: 'arrowleft',
  38: 'arrowup',
  39: 'arrowright',
  40: 'arrowdown',
  45: 'insert',
  46: 'delete',
  59: ';',
  61: '=',
  186: ';',
  187: '=',
  188: ',',
  189: '-',
  190: '.',
  191: '/',
  192: '`',
  219: '[',
  220: '\\',
  221: ']',
  222: "'",
  226: '\\',
  ...named(48, '0123456789'),
  ...named(65, 'abcdefghijklmnopqrstuvwxyz'),
  ...Object.fromEntries(Array.from({length: 12}, (_, i) => [112 + i, `f${i + 1}`]))
};

/** By the event's numeric key code, so that a binding means the same key on every layout and under Shift. */
export const KEY_NAMES: Readonly<Record<number, string>> = keyNames;

function named(firstCode: number, names: string): Record<number, string> {
  return Object.fromEntries([...names].map((name, i) => [firstCode + i, name]));
}

type KeyPress = Pick<KeyboardEvent, 'key' | 'keyCode' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

export const isMac = (): boolean => /mac/i.test(globalThis.navigator?.platform ?? '');

/** The same for a key on every layout, also where its letter is one of another script. */
export const keyName = ({keyCode, key}: Pick<KeyPress, 'keyCode' | 'key'>): string =>
  KEY_NAMES[keyCode] ?? (key || String.fromCharCode(keyCode)).toLowerCase();

/** Held modifiers in the order Ctrl, Alt, Shift, then the key. On macOS the command key is Ctrl. */
export function normalizeEventKey(event: KeyPress, onMac = isMac()): string {
  const {ctrlKey, metaKey, altKey, shiftKey} = event;
  return [(onMac ? metaKey : ctrlKey) && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', keyName(event)]
    .filter(Boolean)
    .join('+');
}

const isNoKey = ({key, isComposing}: KeyboardEvent): boolean =>
  isComposing || /^(Control|Shift|Alt|AltGraph|Meta|CapsLock|NumLock|Process|Unidentified)$/.test(key);

/** As shortcuts are written: "Ctrl+S". Empty for a modifier alone, and while an input method takes the keys. */
export const shortcutOfEvent = (event: KeyboardEvent): string =>
  isNoKey(event) ? '' : normalizeEventKey(event).replace(/[^+]+$/, name => name[0].toUpperCase() + name.slice(1));

export function normalizeShortcutKey(key?: string | null): string {
  return (key ?? '')
    .toLowerCase()
    .replace(/\s/g, '')
    .replace(/^command/, 'ctrl')
    .replace(/^cmd/, 'ctrl')
    .replace(/^meta/, 'ctrl');
}

export function parseShortcutKey(key?: string | null): {ctrl: boolean; alt: boolean; shift: boolean; key: string} {
  const parts = normalizeShortcutKey(key).split('+');
  return {ctrl: parts.includes('ctrl'), alt: parts.includes('alt'), shift: parts.includes('shift'), key: parts.at(-1)!};
}

/** As menus show it beside an entry. */
export function formatShortcutLabel(key?: string | null, onMac = isMac()): string {
  const names = {...(onMac && {Ctrl: '⌘', Alt: '⌥'}), Cmd: '⌘', Shift: '⇧', Space: '␣', Enter: '↵', ' ': ''};
  return Object.entries(names).reduce((text, [name, sign]) => text.replaceAll(name, sign), key ?? '');
}
