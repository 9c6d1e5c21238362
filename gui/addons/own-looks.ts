/*
 * Applies the looks an addon wants while it is on, and again whenever its settings change. When it
 * goes off, those looks alone return to their initial values.
 */
import {
  applyStyleSettings,
  getAllStyleSettings,
  getStoredStyleSettings,
  type Looks
} from '../../ui/themes/looks/tab-and-window-looks';
import type {AddonApi} from './api';

/** As `writeOwnSetting`, for the looks of tabs and windows. */
export function writeOwnLooks({self, settings}: AddonApi, looks: () => Partial<Looks>): void {
  let isStart = !self.enabledLate;
  const write = (): void => applyStyleSettings({...getAllStyleSettings(), ...looks()});
  self.whileOn(() => {
    // Stored looks win at the start of the page. An addon that is enabled late, or comes on again,
    // writes its own at once.
    if (!isStart || !getStoredStyleSettings()) write();
    isStart = false;
    settings.addEventListener('change', write);
    return () => {
      settings.removeEventListener('change', write);
      const initial = {'tab-style': 'vantelle', 'tab-looks': 'default', 'window-style': 'vantelle'};
      // Only the keys matter here: an addon that sets just "tab-style" leaves the window's style
      // alone.
      const own = Object.keys(looks()) as Array<keyof Looks>;
      applyStyleSettings({...getAllStyleSettings(), ...Object.fromEntries(own.map(id => [id, initial[id]]))});
    };
  });
}
