/** The stored text, or the fallback when there is none or the storage cannot be read. */
export function getLocalStorageItem(key: string): string | null;
export function getLocalStorageItem<T>(key: string, fallback: T): string | T;
export function getLocalStorageItem(key: string, fallback: unknown = null): unknown {
  try {
    return localStorage.getItem(key) ?? fallback;
  } catch {
    return fallback;
  }
}

/** False when the storage refuses: full, or switched off. */
export function setLocalStorageItem(key: string, value: unknown): boolean {
  try {
    localStorage.setItem(key, String(value));
    return true;
  } catch {
    return false;
  }
}

export function removeLocalStorageItem(key: string): boolean {
  try {
    localStorage.removeItem(key);
    return true;
  } catch {
    return false;
  }
}

/** Whether any stored text holds this one. True when that cannot be told. */
export function isMentionedInLocalStorage(text: string): boolean {
  try {
    return Object.values(localStorage).some(stored => String(stored).includes(text));
  } catch {
    return true;
  }
}
