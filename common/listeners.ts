import type {Stop} from './event-emitter';

/** Who hears of one thing, and how to tell them. Both functions may be passed on alone. */
export class Listeners<Args extends unknown[] = []> {
  readonly #all = new Set<(...args: Args) => void>();

  readonly subscribe = (listener: (...args: Args) => void): Stop => {
    this.#all.add(listener);
    return () => void this.#all.delete(listener);
  };

  readonly tell = (...args: Args): void => {
    // A listener may end others, which then hear nothing more, and begin some, which hear of the next time.
    for (const listener of [...this.#all]) if (this.#all.has(listener)) listener(...args);
  };
}
