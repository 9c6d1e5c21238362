import type {FileChanges, FileRecord, FileStore} from '../files/file-store';

/** In place of the page's database. What it holds stays when a file system is made anew on it. */
export class MemoryFileStore implements FileStore {
  readonly records = new Map<string, FileRecord>();
  readonly contents = new Map<number, Uint8Array>();
  /** As when the disk is full. */
  isFull = false;
  saves = 0;

  async load(): Promise<FileRecord[]> {
    return [...this.records.values()];
  }

  async read(number: number): Promise<Uint8Array | undefined> {
    return this.contents.get(number);
  }

  async save({records, contents}: FileChanges): Promise<void> {
    if (this.isFull) throw new Error('QuotaExceededError');
    this.saves++;
    for (const [path, record] of records) {
      if (record) this.records.set(path, record);
      else this.records.delete(path);
    }
    for (const [number, content] of contents) {
      if (content) this.contents.set(number, content);
      else this.contents.delete(number);
    }
  }
}
