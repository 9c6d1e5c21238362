import {MonitorRecord, type MonitorFields} from './monitor-record';

/** The monitors by id, in the order in which they were added. */
export class MonitorStateMap {
  /** Something changed since the last report. */
  dirty = false;
  #records = new Map<string, MonitorRecord>();

  get size(): number {
    return this.#records.size;
  }

  get(id: string): MonitorRecord | undefined {
    return this.#records.get(id);
  }

  has(id: string): boolean {
    return this.#records.has(id);
  }

  set(id: string, record: MonitorRecord | Partial<MonitorFields>): void {
    const present = this.#records.get(id);
    if (present) {
      if (!present.merge(record)) return;
    } else {
      this.#records.set(id, record instanceof MonitorRecord ? record : new MonitorRecord(record));
    }
    this.dirty = true;
  }

  delete(id: string): void {
    if (this.#records.delete(id)) this.dirty = true;
  }

  filter(keep: (record: MonitorRecord) => boolean): void {
    for (const [id, record] of this.#records) if (!keep(record)) this.delete(id);
  }

  /** A copy whose records are what the function makes of these. */
  map(change: (record: MonitorRecord, id: string) => MonitorRecord): MonitorStateMap {
    const copy = new MonitorStateMap();
    for (const [id, record] of this.#records) copy.set(id, change(record, id));
    return copy;
  }

  empty(): boolean {
    return this.size === 0;
  }

  values(): MonitorRecord[] {
    return [...this.#records.values()];
  }

  valueSeq(): MonitorRecord[] {
    return this.values();
  }

  [Symbol.iterator](): IterableIterator<[string, MonitorRecord]> {
    return this.#records.entries();
  }

  /** The records at this moment, under their ids. */
  toImmutable(): ReadonlyMap<string, MonitorRecord> {
    return new Map(this.#records);
  }

  /** A new wrapper of the same records: cheap, and listeners see by its identity that something changed. */
  shallowClone(): MonitorStateMap {
    const clone = new MonitorStateMap();
    clone.#records = this.#records;
    return clone;
  }
}
