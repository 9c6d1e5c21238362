/** What a thrown value says; not all that is thrown is an `Error`. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** Whether the browser had no room to keep something. Of a full disk, Chromium tells only in the text. */
export const isStorageFull = (error: unknown): boolean =>
  error instanceof Error &&
  (error.name === 'QuotaExceededError' || error.message.includes('FILE_ERROR_NO_SPACE') || isStorageFull(error.cause));
