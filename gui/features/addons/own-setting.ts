import type {Setting} from '../../../ui/preferences/setting';
import type {AddonApi} from './api';

/**
 * For addons that the editor has as a setting of its own: they write it when they are switched, and at a start only
 * while nothing was chosen there. Otherwise nobody could take it back.
 */
export function writeOwnSetting({self}: AddonApi, setting: Setting<boolean>): void {
  let isStart = !self.enabledLate;
  self.whileOn(() => {
    if (!isStart || !setting.isStored()) setting.set(true);
    isStart = false;
    return () => void setting.set(false);
  });
}
