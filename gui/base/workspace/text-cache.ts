const CLEAR = 'clearTextCache';
const events = new EventTarget();

/** Whoever changes the look of blocks says so here, to those who have measured or copied them. */
export const clearTextCache = (): boolean => events.dispatchEvent(new Event(CLEAR));
export const addClearTextCacheListener = (listener: () => void): void => events.addEventListener(CLEAR, listener);
export const removeClearTextCacheListener = (listener: () => void): void => events.removeEventListener(CLEAR, listener);
