type Listener = (...args: any[]) => void;

/** Subscribe, subscribe once, unsubscribe, emit. A listener that throws does not keep the event from the others. */
export class EventEmitter {
  #listeners = new Map<string, Listener[]>();

  on(event: string, listener: Listener): this {
    const present = this.#listeners.get(event);
    // Lists are replaced, never changed, so that an emit under way keeps its own.
    this.#listeners.set(event, present ? [...present, listener] : [listener]);
    return this;
  }

  addListener(event: string, listener: Listener): this {
    return this.on(event, listener);
  }

  once(event: string, listener: Listener): this {
    const wrapper: Listener & {wrapped?: Listener} = (...args) => {
      this.off(event, wrapper);
      listener(...args);
    };
    wrapper.wrapped = listener;
    return this.on(event, wrapper);
  }

  off(event: string, listener: Listener): this {
    const present = this.#listeners.get(event) ?? [];
    const at = present.findLastIndex(l => l === listener || (l as {wrapped?: Listener}).wrapped === listener);
    if (at >= 0) this.#listeners.set(event, present.toSpliced(at, 1));
    return this;
  }

  removeListener(event: string, listener: Listener): this {
    return this.off(event, listener);
  }

  removeAllListeners(event?: string): this {
    if (event === undefined) this.#listeners.clear();
    else this.#listeners.delete(event);
    return this;
  }

  emit(event: string, ...args: unknown[]): boolean {
    const listeners = this.#listeners.get(event);
    if (!listeners?.length) return false;
    for (const listener of listeners) {
      try {
        listener(...args);
      } catch (error) {
        reportError(error);
      }
    }
    return true;
  }

  listenerCount(event: string): number {
    return this.#listeners.get(event)?.length ?? 0;
  }
}

/** As an uncaught error, which pages and tests both show, without ending the caller. */
function reportError(error: unknown): void {
  if (typeof globalThis.reportError === 'function') globalThis.reportError(error);
  else queueMicrotask(() => { throw error; });
}
