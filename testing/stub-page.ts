/*
 * Replaces the globals that page modules read with small objects, through vitest's stubbing, so
 * such modules can be loaded without a browser.
 */
import {vi} from 'vitest';

/** Enough of a page for modules that keep their settings in its storage. */
export function stubPage(stored: Record<string, string> = {}, page: {language?: string; search?: string} = {}): void {
  const storage = new Map(Object.entries(stored));
  vi.stubGlobal('localStorage', {
    // A missing key gives null, as in a real page, while a stored empty string stays.
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key)
  });
  vi.stubGlobal('navigator', {language: page.language ?? 'en-US', platform: 'Linux'});
  vi.stubGlobal('location', {search: page.search ?? '', protocol: 'https:'});
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', {getElementById: () => ({}), head: {}});
}
