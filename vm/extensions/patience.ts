/** How long scripts may take, in milliseconds. The time in which the user is asked something does not count. */
export class Patience {
  /** To arrive, and to run in a sandbox. */
  script = 30000;
  /** To describe an extension. */
  description = 10000;
  #questions = 0;

  async whileAsking<T>(ask: () => Promise<T>): Promise<T> {
    this.#questions++;
    try {
      return await ask();
    } finally {
      this.#questions--;
    }
  }

  async inTime<T>(work: Promise<T>, milliseconds: number, describe: () => Error): Promise<T> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<never>((_, reject) => {
      const wait = (): void => {
        timer = setTimeout(() => (this.#questions ? wait() : reject(describe())), milliseconds);
      };
      wait();
    });
    try {
      return await Promise.race([work, late]);
    } finally {
      clearTimeout(timer);
    }
  }
}
