import {getLocalStorageItem, setLocalStorageItem} from '../../../ui/preferences/local-storage';

/** Every switch of the debugger, and whether it is on at first. */
const defaults = {
  stage_pause_button: true,
  stage_step_button: true,
  thread_glow: true,
  log_clear_greenflag: false,
  log_greenflag: false,
  log_clone_create: false,
  log_failed_clone_creation: true,
  log_broadcasts: false,
  fancy_graphs: false
};
export type DebuggerSetting = keyof typeof defaults;

const PREFIX = 'vn:debugger:';
const events = new EventTarget();

export function getDebuggerSetting(id: DebuggerSetting): boolean {
  const stored = getLocalStorageItem(PREFIX + id);
  return stored === 'true' || (stored !== 'false' && defaults[id]);
}

export function setDebuggerSetting(settingId: DebuggerSetting, value: boolean): void {
  setLocalStorageItem(PREFIX + settingId, String(value));
  events.dispatchEvent(Object.assign(new Event('change'), {settingId, value}));
}

export function subscribeDebuggerSettings(listener: (event: Event) => void): () => void {
  events.addEventListener('change', listener);
  return () => events.removeEventListener('change', listener);
}
