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

/** More than a stage has room for. A text that a script adds to would be laid out anew with each letter. */
const MOST_LETTERS = 1000;

/** What a readout shows: numbers with at most six decimals, and of long texts the beginning. Lists stay as they are; their rows are few at a time. */
export function displayValue(value: unknown): unknown {
  if (typeof value === 'number') return Number(value.toFixed(6));
  if (Array.isArray(value)) return value;
  const text = itemText(value);
  return typeof text === 'string' ? text.slice(0, MOST_LETTERS) : text;
}
