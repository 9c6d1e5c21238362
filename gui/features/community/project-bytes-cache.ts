/**
 * Fetches bytes by URL and keeps them in the browser's Cache Storage for five minutes. A call
 * joins a fetch of the same URL that is under way, else takes a fresh stored copy, else asks the
 * network. A rejected store call is passed over, so that the download can do without the store.
 */
const STORE = 'vn-project-content';
const STORED_AT = 'x-vn-cached-at';
const FRESH = 300_000;

const running = new Map<string, Promise<ArrayBuffer>>();

/** Projects and assets of the platform. Each caller gets a copy of its own. */
export async function fetchProjectBytes(url: string): Promise<ArrayBuffer> {
  const fetching = running.get(url) ?? find(url).finally(() => running.delete(url));
  running.set(url, fetching);
  // Callers that joined share one buffer, which one of them might change or transfer.
  return (await fetching).slice(0);
}

async function find(url: string): Promise<ArrayBuffer> {
  const store = await globalThis.caches?.open(STORE).catch(() => undefined);
  const kept = await readStored(store, url).catch(() => null);
  if (kept) return kept;
  const response = await fetch(url);
  if (!response.ok) throw new Error(`Request returned status ${response.status}`);
  const bytes = await response.arrayBuffer();
  // A login or error page in place of the data.
  if (isPage(bytes)) throw new Error('Fetched HTML instead of project data; refusing to load');
  await store?.put(url, new Response(bytes, {headers: {[STORED_AT]: String(Date.now())}})).catch(() => {});
  return bytes;
}

async function readStored(store: Cache | undefined, url: string): Promise<ArrayBuffer | null> {
  const response = await store?.match(url);
  const at = Number(response?.headers.get(STORED_AT));
  // No entry gives NaN, no header 0; both count as not stored. One stored at 1,000,000 serves
  // until 1,299,999.
  if (!response || !at || Date.now() - at >= FRESH) return null;
  return response.arrayBuffer();
}

const isPage = (bytes: ArrayBuffer): boolean =>
  bytes.byteLength >= 8 && /^(<!|<html|<HTM)/.test(new TextDecoder().decode(bytes.slice(0, 8)));

export function clearProjectContentCache(): void {
  void globalThis.caches?.delete(STORE).catch(() => {});
}
