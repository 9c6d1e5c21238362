import {normalizeShortcutKey} from '../../../ui/commands/key-strings';

/** Those of src-main/windows/abstract-window.ts, which never reach the page: new window, reload, zoom, inspector … */
const kept = /^(ctrl\+(alt\+)?(shift\+)?n|ctrl\+(shift\+)?[r0=-]|ctrl\+shift\+i|alt\+enter|f11)$/;

/** Whether the application's window keeps a key for itself. */
export const isWindowKey = (key: string): boolean =>
  window.EditorPreload !== undefined && kept.test(normalizeShortcutKey(key));
