import type {Stop} from './api';

/** Named events with typed values; a listener's subscription is taken back by calling what `on` returns. */
export class Emitter<Events extends Record<string, unknown[]>> {
  #listeners = new Map<keyof Events, Set<(...values: any[]) => void>>();

  on<E extends keyof Events>(event: E, f: (...values: Events[E]) => void): Stop {
    const own = (...values: Events[E]): void => f(...values);
    const present = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, present.add(own));
    return () => void present.delete(own);
  }

  /** False when nobody listens. */
  emit<E extends keyof Events>(event: E, ...values: Events[E]): boolean {
    const present = [...this.#listeners.get(event) ?? []];
    for (const f of present) f(...values);
    return present.length > 0;
  }
}
