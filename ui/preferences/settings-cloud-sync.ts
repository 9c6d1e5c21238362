type Listener = (delay?: number) => void;
let listener: Listener | undefined;

/**
 * Called after every change of a setting that follows the user's account, with the delay in milliseconds before it is
 * sent.
 */
export function notifyLocalChange(delay?: number): void {
  listener?.(delay);
}

/** For what sends the changes: settings themselves know nothing of accounts. */
export function onLocalChange(hear: Listener): void {
  listener = hear;
}
