import {toObjectText} from '../../common/report-text';
import type {MonitorFields} from '../../project/monitor-record';

export type MonitorMode = MonitorFields['mode'];
const MONITOR_MODES: readonly MonitorMode[] = ['default', 'large', 'slider', 'list'];

export function availableMonitorModes(opcode: string): MonitorMode[] {
  if (opcode === 'data_listcontents') return ['list'];
  const most = opcode === 'data_variable' ? 3 : 2;
  return MONITOR_MODES.slice(0, most);
}

export const stringifyMonitorValue = (value: unknown): string =>
  typeof value === 'object' && value !== null ? toObjectText(value) : String(value);

export type ListItem = string | number;
const isPlain = (value: unknown): value is ListItem => typeof value === 'string' || typeof value === 'number';

export const itemText = (item: unknown): ListItem => (isPlain(item) ? item : stringifyMonitorValue(item));

/** What a readout shows: numbers with at most six decimals. Lists stay as they are; their rows are few at a time. */
export function displayValue(value: unknown): unknown {
  if (typeof value === 'number') return Number(value.toFixed(6));
  return Array.isArray(value) ? value : itemText(value);
}
