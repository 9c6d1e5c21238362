import {
  applyStyleSettings,
  getAllStyleSettings,
  getStoredStyleSettings,
  type Looks
} from '../../../ui/themes/looks/tab-and-window-looks';
import type {AddonApi} from './api';

/** Before one of these addons has written its own. */
const wereStored = getStoredStyleSettings() !== null;

/** As `writeOwnSetting`, for the looks of tabs and windows. */
export function writeOwnLooks({self, settings}: AddonApi, looks: () => Partial<Looks>): void {
  let isStart = !self.enabledLate;
  const write = (): void => applyStyleSettings({...getAllStyleSettings(), ...looks()});
  self.whileOn(() => {
    if (!isStart || !wereStored) write();
    isStart = false;
    const end = settings.onChange(write);
    return () => {
      end();
      // What is no choice gives the default.
      const none = Object.fromEntries(Object.keys(looks()).map(id => [id, null]));
      applyStyleSettings({...getAllStyleSettings(), ...none});
    };
  });
}
