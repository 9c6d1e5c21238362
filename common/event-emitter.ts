type Listener = (...args: any[]) => void;
type Names<Events> = keyof Events & string;

/** What listeners of each event are given. An object with an index signature takes events of other names too. */
export type EventMap = Record<string, any[]>;
/** Ends what was begun: a subscription, an addition. */
export type Stop = () => void;

/** Subscribe, subscribe once, unsubscribe, emit. A listener that throws does not keep the event from the others. */
export class EventEmitter<Events extends {[E in keyof Events]: any[]} = EventMap> {
  #listeners = new Map<string, Listener[]>();

  on<E extends Names<Events>>(event: E, listener: (...args: Events[E]) => void): this {
    const present = this.#listeners.get(event);
    // Lists are replaced, never changed, so that an emit under way keeps its own.
    this.#listeners.set(event, present ? [...present, listener] : [listener]);
    return this;
  }

  addListener<E extends Names<Events>>(event: E, listener: (...args: Events[E]) => void): this {
    return this.on(event, listener);
  }

  /** As `on`, but answers the way to unsubscribe. */
  listen<E extends Names<Events>>(event: E, listener: (...args: Events[E]) => void): Stop {
    this.on(event, listener);
    return () => void this.off(event, listener);
  }

  once<E extends Names<Events>>(event: E, listener: (...args: Events[E]) => void): this {
    const wrapper: Listener & {wrapped?: Listener} = (...args) => {
      this.off(event, wrapper);
      (listener as Listener)(...args);
    };
    wrapper.wrapped = listener;
    return this.on(event, wrapper);
  }

  off<E extends Names<Events>>(event: E, listener: (...args: Events[E]) => void): this {
    const present = this.#listeners.get(event) ?? [];
    const at = present.findLastIndex(l => l === listener || (l as {wrapped?: Listener}).wrapped === listener);
    if (at >= 0) this.#listeners.set(event, present.toSpliced(at, 1));
    return this;
  }

  removeListener<E extends Names<Events>>(event: E, listener: (...args: Events[E]) => void): this {
    return this.off(event, listener);
  }

  removeAllListeners(event?: Names<Events>): this {
    if (event === undefined) this.#listeners.clear();
    else this.#listeners.delete(event);
    return this;
  }

  /** False when nobody listens. */
  emit<E extends Names<Events>>(event: E, ...args: Events[E]): boolean {
    const listeners = this.#listeners.get(event);
    if (!listeners?.length) return false;
    for (const listener of listeners) callGuarded(listener, args);
    return true;
  }

  listenerCount(event: Names<Events>): number {
    return this.#listeners.get(event)?.length ?? 0;
  }
}

/** An error is reported as an uncaught one, which pages and tests both show, without ending the caller. */
export function callGuarded(f: Listener, args: readonly unknown[]): void {
  try {
    f(...args);
  } catch (error) {
    if (typeof globalThis.reportError === 'function') globalThis.reportError(error);
    else
      queueMicrotask(() => {
        throw error;
      });
  }
}
