const FIRST_REGISTRATION = 5000;
const NEXT_REGISTRATION = 100;

/**
 * What a script registers, which it may do some time after it ran: the list is complete when nothing came for a
 * while. Without a first entry that while is longer.
 */
export class SettledList<T> {
  readonly items: T[] = [];
  readonly complete: Promise<T[]>;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #waits = false;
  #resolve!: (items: T[]) => void;

  constructor() {
    this.complete = new Promise(resolve => {
      this.#resolve = resolve;
    });
  }

  add(item: T): void {
    this.items.push(item);
    if (this.#waits) this.settle();
  }

  /** From the moment at which the script has run. */
  settle(): void {
    this.#waits = true;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(
      () => this.#resolve(this.items),
      this.items.length ? NEXT_REGISTRATION : FIRST_REGISTRATION
    );
  }
}
