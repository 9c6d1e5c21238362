import {readdir, readFile, stat} from 'node:fs/promises';
import {totalmem} from 'node:os';
import {join, relative} from 'node:path';
import {decompress} from './brotli';
import {getRuntimeCachePath, shouldUseRemoteFallback, tryFetchRemote} from './remote-fallback';
import {FILE_SCHEMES, type Metadata} from './scheme-table';

const MB = 1024 * 1024;
/** Pages need the machine's memory more than this process does, which only saves itself some reading. */
export const cacheBudget = (memory: number): number => Math.min(128 * MB, Math.max(24 * MB, Math.floor(memory / 100)));
const MEMORY_CACHE_MAX_BYTES = cacheBudget(totalmem());
const MEMORY_CACHE_MAX_ENTRY_BYTES = Math.min(32 * MB, MEMORY_CACHE_MAX_BYTES);

/** What the first window asks for, read ahead. */
const EDITOR_CRITICAL_PATHS = ['gui/gui.html', 'addons/addons.html', 'settings/settings.html'];
const PREWARM_CONCURRENCY = 6;
const PREWARM_STATIC_DELAY_MS = 2500;
const PREWARM_STATIC_MAX_FILE_BYTES = 512 * 1024;

/** Contents by "scheme:path", the least recently used first. */
export class MemoryCache {
  #entries = new Map<string, Buffer>();
  #bytes = 0;

  constructor(
    readonly maxBytes = MEMORY_CACHE_MAX_BYTES,
    readonly maxEntryBytes = MEMORY_CACHE_MAX_ENTRY_BYTES
  ) {}

  get bytes(): number {
    return this.#bytes;
  }

  has(key: string): boolean {
    return this.#entries.has(key);
  }

  get(key: string): Buffer | undefined {
    const data = this.#entries.get(key);
    if (data) {
      this.#entries.delete(key);
      this.#entries.set(key, data);
    }
    return data;
  }

  set(key: string, data: Buffer): void {
    if (data.length > this.maxEntryBytes) return;
    this.#delete(key);
    this.#entries.set(key, data);
    this.#bytes += data.length;
    for (const oldest of this.#entries.keys()) {
      if (this.#bytes <= this.maxBytes || this.#entries.size === 1) break;
      this.#delete(oldest);
    }
  }

  clear(): void {
    this.#entries.clear();
    this.#bytes = 0;
  }

  #delete(key: string): void {
    this.#bytes -= this.#entries.get(key)?.length ?? 0;
    this.#entries.delete(key);
  }
}

const memory = new MemoryCache();
/** Gives the memory back, for a page that ran out of it. */
export const clearMemoryCache = (): void => memory.clear();

const keyOf = ({scheme}: Metadata, path: string): string => `${scheme}:${path}`;

/** Contents of a file as it is stored. */
export async function resolvePlainFileData(record: Metadata, path: string): Promise<Buffer> {
  const key = keyOf(record, path);
  const cached = memory.get(key);
  if (cached) return cached;
  const data = await readFile(join(record.root, path)).catch(error => {
    if (!record.moreFiles) throw error;
    return readFile(join(record.moreFiles, path)).catch(() => {
      throw error;
    });
  });
  memory.set(key, data);
  return data;
}

/**
 * Contents of a compressed file. What is on the disk goes out at once and the site is asked behind it, for the next
 * time; only what is nowhere on the disk waits for the site.
 */
export async function resolveBrotliData(record: Metadata, path: string): Promise<Buffer> {
  const key = keyOf(record, path);
  const cached = memory.get(key);
  if (cached) return cached;
  const local = await tryReadLocal(record, path);
  const data = local ?? (await tryFetchRemote(record, path, async () => undefined));
  if (!data) throw new Error(`Failed to read file: ${path}`);
  memory.set(key, data);
  if (local) void refreshFromRemoteInBackground(record, path, key, local);
  return data;
}

async function tryReadLocal(record: Metadata, path: string): Promise<Buffer | undefined> {
  const installed = join(record.root, `${path}.br`);
  const places = record.remoteFallback ? [getRuntimeCachePath(record.scheme, path), installed] : [installed];
  for (const place of places) {
    try {
      return await decompress(await readFile(place));
    } catch {
      // Missing or damaged: the next place.
    }
  }
  return undefined;
}

const inflightRemoteRefreshes = new Set<string>();

async function refreshFromRemoteInBackground(
  record: Metadata,
  path: string,
  key: string,
  local: Buffer
): Promise<void> {
  if (!shouldUseRemoteFallback(record) || inflightRemoteRefreshes.has(key)) return;
  inflightRemoteRefreshes.add(key);
  try {
    const remote = await tryFetchRemote(record, path, async () => local);
    if (remote) memory.set(key, remote);
  } catch (error) {
    console.warn(`[extensions] Background refresh failed for ${path}: ${(error as Error).message}`);
  } finally {
    inflightRemoteRefreshes.delete(key);
  }
}

/** Reads the editor's files while the first window is still being made. Never fails. */
export function prewarmEditorAssets(): void {
  const record = FILE_SCHEMES.get('zp-editor')!;
  void (async () => {
    await warm(
      record,
      [...(await scriptsOf(record, 'gui/gui.html')), ...EDITOR_CRITICAL_PATHS],
      MEMORY_CACHE_MAX_BYTES
    );
    console.log(`[prewarm] editor critical assets ready (${memory.bytes} bytes cached)`);
  })();
  setTimeout(async () => {
    const files = await readdir(join(record.root, 'static'), {recursive: true, withFileTypes: true}).catch(() => []);
    const paths = files
      .filter(f => f.isFile())
      .map(f => relative(record.root, join(f.parentPath, f.name)).replaceAll('\\', '/'));
    await warm(record, paths, Math.floor(MEMORY_CACHE_MAX_BYTES / 4), PREWARM_STATIC_MAX_FILE_BYTES);
    console.log(`[prewarm] editor static assets scanned (${memory.bytes} bytes cached)`);
  }, PREWARM_STATIC_DELAY_MS).unref();
}

/** The build names scripts and style sheets by their content, so the page itself says which ones it needs. */
async function scriptsOf(record: Metadata, page: string): Promise<string[]> {
  const html = await readFile(join(record.root, page), 'utf8').catch(() => '');
  return [...html.matchAll(/<(?:script|link)\b[^>]*\b(?:src|href)="([^"]+\.(?:js|css))"/g)].map(match =>
    decodeURIComponent(new URL(match[1], `file:///${page}`).pathname.slice(1))
  );
}

async function warm(record: Metadata, paths: string[], budget: number, maxFileBytes = Infinity): Promise<void> {
  const queue = [...paths];
  const worker = async (): Promise<void> => {
    for (let path = queue.shift(); path !== undefined && budget > 0; path = queue.shift()) {
      const key = keyOf(record, path);
      if (memory.has(key)) continue;
      const file = join(record.root, path);
      const size = await stat(file).then(
        s => s.size,
        () => Infinity
      );
      if (size > maxFileBytes || size > budget) continue;
      budget -= size;
      const data = await readFile(file).catch(() => undefined);
      if (data) memory.set(key, data);
    }
  };
  await Promise.all(Array.from({length: Math.min(PREWARM_CONCURRENCY, paths.length)}, worker));
}
