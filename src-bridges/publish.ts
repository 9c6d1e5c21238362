/** Gives the page a global of its own that it cannot replace. */
export function publish(name: string, value: unknown): void {
  Object.defineProperty(globalThis, name, {value: Object.freeze(value), enumerable: true});
}

/** A function of the page's that the main process answers later. */
export const call =
  (name: string) =>
  (...values: unknown[]): Promise<any> =>
    shell.call(name, ...values);

/** One that the page waits for. */
export const callHeld =
  (name: string) =>
  (...values: unknown[]): any =>
    shell.callHeld(name, ...values);
