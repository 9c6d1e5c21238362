/*
 * Fetches newer copies of a scheme's files from its site and keeps them, compressed, in the user
 * data folder. A fetch goes ahead only if the scheme has a site, the setting allows it, the
 * machine is online and no cooldown is running. A failed fetch starts the scheme's cooldown and a
 * successful one ends it. Callers get the fetched contents, or undefined when they must make do
 * with local files.
 */
import {mkdir} from 'node:fs/promises';
import {get as getHttp} from 'node:http';
import {get as getHttps} from 'node:https';
import {dirname, join} from 'node:path';
import {desktop} from '../desktop';
import {writeFileAtomic} from '../files/write-file-atomic';
import {Settings} from '../settings';
import {userDataFolder} from '../user-data';
import {compress, MAX_INPUT_BYTES} from './brotli';
import type {Metadata} from './scheme-table';

/** Well below the ten seconds after which pages give up on a gallery. */
const REMOTE_FETCH_TIMEOUT_MS = 5000;
const REMOTE_RESPONSE_MAX_BYTES = MAX_INPUT_BYTES;
const COOLDOWN_MS = 60_000;

/** A site that has failed is left alone until then; one entry for each scheme, so that the others go on. */
const remoteFallbackCooldownUntil = new Map<string, number>();

/** Refreshed gallery files, which stand before the installed ones. */
export function getRuntimeCachePath(scheme: string, relativePath: string): string {
  // The layout mirrors the scheme's folder, so the file cache can look up the same relative path
  // in either place.
  return join(userDataFolder, scheme, `${relativePath}.br`);
}

/**
 * A scheme without an entry counts as 0, which is long past, so its first request may go out.
 */
export function shouldUseRemoteFallback({scheme, remoteFallback}: Metadata): boolean {
  return (
    Boolean(remoteFallback) &&
    Settings.cloudExtensions &&
    desktop().isOnline() &&
    Date.now() >= (remoteFallbackCooldownUntil.get(scheme) ?? 0)
  );
}

export function toRemoteFallbackURL(base: string, relativePath: string): string | undefined {
  // "a\b c.png" becomes "a/b%20c.png" after the base. Encoding each part alone keeps the slashes
  // between them, and also keeps "?" or "#" in a file name from ending the path.
  const segments = relativePath.replaceAll('\\', '/').split('/').filter(Boolean);
  if (!segments.length || segments.includes('..')) return undefined;
  return `${base}/${segments.map(encodeURIComponent).join('/')}`;
}

/** The site's own copy of a file. What differs from the local one is kept for the next time. */
export async function tryFetchRemote(
  record: Metadata,
  relativePath: string,
  readLocal: () => Promise<Buffer | undefined>
): Promise<Buffer | undefined> {
  const url = shouldUseRemoteFallback(record) && toRemoteFallbackURL(record.remoteFallback!, relativePath);
  if (!url) return undefined;
  const remote = await fetchRemoteWithTimeout(url);
  if (!remote) {
    // Any failure counts, a 404 included: for the next 60 seconds the scheme's other files are not
    // asked for either, which spares each of them a wait of up to 5 seconds.
    remoteFallbackCooldownUntil.set(record.scheme, Date.now() + COOLDOWN_MS);
    console.warn(`[extensions] Failed to fetch ${url}, using local cache`);
    return undefined;
  }
  remoteFallbackCooldownUntil.delete(record.scheme);
  try {
    const local = await readLocal();
    // No local copy also counts as different, so the file is written; equal bytes skip the write.
    if (!local?.equals(remote)) {
      await writeRuntimeCache(record.scheme, relativePath, remote);
      console.log(`[extensions] Updated local cache for ${relativePath}`);
    }
  } catch (error) {
    // Failing to store is only logged, since the contents in hand are still good for this request.
    console.warn(`[extensions] Failed to update local cache for ${relativePath}: ${(error as Error).message}`);
  }
  return remote;
}

/** Nothing on any failure: the caller has other places to look. */
export function fetchRemoteWithTimeout(url: string, timeout = REMOTE_FETCH_TIMEOUT_MS): Promise<Buffer | undefined> {
  return new Promise(resolve => {
    if (!URL.canParse(url)) return resolve(undefined);
    // May run several times, as "close" also follows a normal end; only the first call decides the
    // result. An empty body is still a Buffer and so counts as success.
    const settle = (body?: Buffer): void => {
      clearTimeout(timer);
      resolve(body);
      if (!body) request.destroy();
    };
    const get = url.startsWith('http:') ? getHttp : getHttps;
    // Asks for the body unencoded, because nothing here would unpack it.
    const headers = {'user-agent': 'Mozilla/5.0 (compatible; Ovelt/1.0)', 'accept-encoding': 'identity'};
    const request = get(url, {headers}, response => {
      // Redirects are not followed and count as failures too.
      if (response.statusCode !== 200) return settle();
      const chunks: Buffer[] = [];
      let size = 0;
      response.on('data', (chunk: Buffer) => {
        size += chunk.length;
        if (size <= REMOTE_RESPONSE_MAX_BYTES) {
          chunks.push(chunk);
        } else {
          // Lets go of what has been collected so far.
          chunks.length = 0;
          console.warn(`[extensions] Remote response too large: ${url}`);
          settle();
        }
      });
      response.on('end', () => settle(Buffer.concat(chunks)));
      response.on('error', () => settle());
      response.on('close', () => settle());
    });
    // Limits the whole exchange, not just the silence between chunks: a body still arriving after
    // 5 seconds is given up.
    const timer = setTimeout(settle, timeout);
    request.on('error', () => settle());
  });
}

async function writeRuntimeCache(scheme: string, relativePath: string, data: Buffer): Promise<void> {
  const path = getRuntimeCachePath(scheme, relativePath);
  // The path may lead through subfolders that do not exist yet; existing ones are no error.
  await mkdir(dirname(path), {recursive: true});
  await writeFileAtomic(path, await compress(data));
}
