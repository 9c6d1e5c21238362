import {switchSetting, type Setting} from '../../../ui/preferences/setting';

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

const switches = Object.fromEntries(Object.entries(defaults).map(([id, isOn]) =>
  [id, switchSetting(`vn:debugger:${id}`, isOn)])) as Record<DebuggerSetting, Setting<boolean>>;

export const getDebuggerSetting = (id: DebuggerSetting): boolean => switches[id].get();
export const setDebuggerSetting = (id: DebuggerSetting, value: boolean): unknown => switches[id].set(value);

/** The event tells which one has changed: `settingId` and `value`. */
export function subscribeDebuggerSettings(listener: (event: Event) => void): () => void {
  const ends = Object.entries(switches).map(([settingId, one]) =>
    one.subscribe(value => listener(Object.assign(new Event('change'), {settingId, value}))));
  return () => {
    for (const end of ends) end();
  };
}
