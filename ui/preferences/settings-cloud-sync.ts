/**
 * Called after every change of a setting that follows the user's account, with the delay in milliseconds before it is
 * sent. Nobody can be signed in yet, so there is nothing to send.
 */
export function notifyLocalChange(_delay?: number): void {}
