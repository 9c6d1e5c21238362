const PREFIX = 'vn:api-cache:';
const FRESH = 60_000;

/** Counts the writes: what was asked for before one is out of date after it. */
let writes = 0;
export const cacheState = (): number => writes;

/** What one user has read is not shown to another. */
const keyOf = (path: string, session: string): string => `${PREFIX}${session.slice(-8) || 'anon'}:${path}`;

export function readCache(path: string, session: string): {data: any} | null {
  try {
    const kept = JSON.parse(sessionStorage.getItem(keyOf(path, session)) ?? 'null');
    return kept?.at && Date.now() - kept.at <= FRESH ? kept : null;
  } catch {
    return null;
  }
}

export function writeCache(path: string, session: string, data: unknown): void {
  try {
    sessionStorage.setItem(keyOf(path, session), JSON.stringify({data, at: Date.now()}));
  } catch {
    clearApiCache();
  }
}

export function clearApiCache(): void {
  writes++;
  try {
    for (const key of Object.keys(sessionStorage)) if (key.startsWith(PREFIX)) sessionStorage.removeItem(key);
  } catch {
    // Then there is nothing in it either.
  }
}
