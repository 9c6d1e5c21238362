export class SimpleCustomEvent<Detail = unknown> {
  readonly detail: Detail;

  constructor(
    readonly type: string,
    init?: {detail: Detail}
  ) {
    this.detail = init ? init.detail : ({} as Detail);
  }
}

type Listener = (event: any) => void;

/** Unlike the browser's, it calls a listener as often as it was added, and an error in one reaches who dispatched. */
export class SimpleEventTarget {
  #listeners = new Map<string, Listener[]>();

  addEventListener(type: string, listener: Listener): void {
    this.#listeners.set(type, [...(this.#listeners.get(type) ?? []), listener]);
  }

  removeEventListener(type: string, listener: Listener): void {
    const left = this.#listeners.get(type)?.filter(other => other !== listener);
    if (left) this.#listeners.set(type, left);
  }

  dispatchEvent(event: {readonly type: string}): void {
    for (const listener of this.#listeners.get(event.type) ?? []) listener(event);
  }
}
