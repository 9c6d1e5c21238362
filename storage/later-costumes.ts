import {ConcurrencyLimiter} from '../common/concurrency-limiter';
import {takeTurns} from '../common/turns';

/** As many as wait for each other, so that they are decoded together. */
const MOST_AT_ONCE = 64;

/**
 * Drawings that nobody sees when their project opens: decoding those of a large one takes seconds, and the editor is
 * shown meanwhile. Scripts wait until all are there.
 */
export class LaterCostumes {
  readonly #waiting: Array<() => Promise<void>> = [];

  add(decode: () => Promise<void>): void {
    this.#waiting.push(decode);
  }

  /** The page answers between them. */
  async decodeAll(): Promise<void> {
    const turn = takeTurns();
    const queue = new ConcurrencyLimiter(async (decode: () => Promise<void>) => {
      await turn();
      await decode();
    }, MOST_AT_ONCE);
    await Promise.allSettled(this.#waiting.splice(0).map(decode => queue.do(decode)));
  }
}
