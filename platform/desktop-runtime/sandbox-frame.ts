/**
 * Name of frames that hold a sandbox. What they and their workers load from the web is held until the window's rule
 * `sandboxRequest` has allowed it.
 */
export const SANDBOX_FRAME = 'ovelt-sandbox';
