import type {MonitorFields, MonitorRecord} from './monitor-record';

/** The monitors by id, in the order in which they were added. */
export declare class MonitorStateMap {
  dirty: boolean;
  readonly size: number;
  get(id: string): MonitorRecord | undefined;
  has(id: string): boolean;
  set(id: string, record: MonitorRecord | Partial<MonitorFields>): void;
  delete(id: string): void;
  filter(keep: (record: MonitorRecord) => boolean): void;
  empty(): boolean;
  values(): MonitorRecord[];
  valueSeq(): MonitorRecord[];
  shallowClone(): MonitorStateMap;
}
