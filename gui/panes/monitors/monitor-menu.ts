import type {Stop} from '../../../common/event-emitter';

export interface MonitorMenuEntry {
  /** A function where it follows the language. */
  label: string | (() => string);
  /** "monitor_default", "monitor_large" or "monitor_slider". */
  types: readonly string[];
  /** Lower ones come first. */
  order?: number;
  /** `target` is the monitor's element. */
  run: (opened: {type: string; target: Element}) => void;
}

const entries = new Set<MonitorMenuEntry>();

/** Adds to the menus that monitors on the stage have. */
export function addMonitorMenuEntry(entry: MonitorMenuEntry): Stop {
  entries.add(entry);
  return () => void entries.delete(entry);
}

export const monitorMenuEntries = (type: string): Array<Pick<MonitorMenuEntry, 'run'> & {label: string}> =>
  [...entries]
    .filter(({types}) => types.includes(type))
    .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
    .map(({label, run}) => ({label: typeof label === 'function' ? label() : label, run}));
