export interface MonitorMenuEntry {
  label: string;
  /** "monitor_default", "monitor_large" or "monitor_slider". */
  types: readonly string[];
  /** Lower ones come first. */
  order?: number;
  isShown: () => boolean;
  /** `target` is the monitor's element. */
  run: (opened: {type: string; target: Element}) => void;
}

const entries: MonitorMenuEntry[] = [];

/** Adds to the menus that monitors on the stage have. */
export function addMonitorMenuEntry(entry: MonitorMenuEntry): void {
  entries.push(entry);
  entries.sort((a, b) => (a.order ?? 0) - (b.order ?? 0));
}

export const monitorMenuEntries = (type: string): MonitorMenuEntry[] =>
  entries.filter(entry => entry.types.includes(type) && entry.isShown());
