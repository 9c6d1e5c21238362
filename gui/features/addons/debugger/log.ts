/** The sprite of a row, as it was when the row was written. */
export interface TargetInfo {
  exists: boolean;
  /** "Clone of Bee" for a clone. */
  name: string;
  /** Of the sprite that a clone was made from, or of the target itself. */
  originalId?: string;
}

export interface LogRow {
  /** The logged value, which may be very long. */
  text: unknown;
  type: 'log' | 'warn' | 'error';
  count: 1;
  /** Whether the block that wrote it is shown beside it. */
  preview: boolean;
  timestamp: number;
  blockId?: string;
  targetId?: string;
  targetInfo?: TargetInfo;
  /** Written by the debugger itself. */
  internal?: true;
}

const MOST_ROWS = 200_000;

/** The last rows, the oldest first. To take the first one out of a list of that length would move all others. */
export class DebuggerLog implements Iterable<LogRow> {
  #rows: LogRow[] = [];
  #start = 0;
  /** How many older rows have gone. With a row's place, this gives it a number that stays. */
  dropped = 0;

  get length(): number {
    return this.#rows.length;
  }

  at(place: number): LogRow | undefined {
    return this.#rows[(this.#start + place) % this.#rows.length];
  }

  push(row: LogRow): void {
    if (this.#rows.length < MOST_ROWS) {
      this.#rows.push(row);
      return;
    }
    this.#rows[this.#start] = row;
    this.#start = (this.#start + 1) % MOST_ROWS;
    this.dropped++;
  }

  clear(): void {
    this.#rows = [];
    this.#start = 0;
    this.dropped = 0;
  }

  *[Symbol.iterator](): Iterator<LogRow> {
    for (let place = 0; place < this.length; place++) yield this.at(place)!;
  }
}
