import {Thread} from './thread';

const MOST_FREE = 500;

/** Threads for reuse, so that starting scripts allocates little. */
export class ThreadPool {
  readonly _maxSize: number;
  _created = 0;
  _acquired = 0;
  _returned = 0;
  #free: Thread[] = [];
  #replaced: Thread[] = [];

  constructor(maxSize?: number) {
    this._maxSize = typeof maxSize === 'number' ? maxSize : MOST_FREE;
  }

  acquire(topBlockId: string): Thread {
    const free = this.#free.pop();
    if (free) {
      this._acquired++;
      free.topBlock = topBlockId;
      return free;
    }
    this._created++;
    const made = new Thread(topBlockId);
    made._fromPool = true;
    return made;
  }

  release(thread: Thread): void {
    if (!thread._fromPool) return;
    thread.reset();
    if (this.#free.length >= this._maxSize) return;
    this.#free.push(thread);
    this._returned++;
  }

  /**
   * Takes back a thread that may be running at this moment: a script that starts its own hat again is replaced, but goes
   * on until it yields. It is handed out again from the next step on.
   */
  releaseLater(thread: Thread): void {
    this.#replaced.push(thread);
  }

  /** Called between steps. */
  settle(): void {
    while (this.#replaced.length) this.release(this.#replaced.pop()!);
  }

  drain(): void {
    this.#free.length = 0;
    this.#replaced.length = 0;
  }

  getStats(): {free: number; created: number; acquired: number; returned: number} {
    return {free: this.#free.length, created: this._created, acquired: this._acquired, returned: this._returned};
  }
}
