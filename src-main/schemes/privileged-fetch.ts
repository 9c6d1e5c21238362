/*
 * Downloads a resource over HTTP or HTTPS into one buffer, under a size limit and an idle timer
 * that each arriving chunk restarts. A redirect is followed by calling the same function again
 * with one redirect fewer, so each hop gets its own timer. The promise settles once: whichever of
 * end, failure or timeout comes first decides.
 */
import {get as getHttp} from 'node:http';
import {get as getHttps} from 'node:https';
import {build} from '../product';
import {shownAddress} from '../shown-address';

const FETCH_IDLE_TIMEOUT_MS = 60_000;
const FETCH_MAX_BYTES = 512 * 1024 * 1024;

interface FetchOptions {
  idleMs?: number;
  maxBytes?: number;
  /** How many times the server may send us elsewhere. */
  redirects?: number;
  /** Gets the share that has arrived, as far as the length is known. */
  onProgress?: (share: number) => void;
  signal?: AbortSignal;
}

/** Downloads one whole resource. Slow is fine, standing still is not. */
export function privilegedFetch(url: string, options: FetchOptions = {}): Promise<Buffer> {
  const {idleMs = FETCH_IDLE_TIMEOUT_MS, maxBytes = FETCH_MAX_BYTES, redirects = 0, onProgress, signal} = options;
  return new Promise((resolve, reject) => {
    // An address that does not parse throws here, which the promise turns into a rejection.
    const target = new URL(url);
    const shown = shownAddress(url);
    const fail = (message: string): void => {
      clearTimeout(timer);
      // Rejects before destroying: the destroyed request may report an error of its own, and the
      // promise keeps only the first.
      reject(new Error(`${message} while fetching ${shown}`));
      request.destroy();
    };

    const get = target.protocol === 'http:' ? getHttp : getHttps;
    const request = get(target, {signal, headers: {'user-agent': `${build.name}/${build.version}`}}, response => {
      timer.refresh();
      const {location} = response.headers;
      // With the default of 0 redirects, a 3xx answer falls through to the HTTP error below.
      if (redirects > 0 && location && response.statusCode! >= 300 && response.statusCode! < 400) {
        clearTimeout(timer);
        response.resume();
        // Location may be relative, so it is resolved against the address just asked.
        const next = new URL(location, target);
        if (target.protocol === 'https:' && next.protocol !== 'https:') return fail('Unsafe redirect');
        return resolve(privilegedFetch(next.href, {...options, redirects: redirects - 1}));
      }
      if (response.statusCode !== 200) {
        response.resume();
        fail(`HTTP error ${response.statusCode}`);
        return;
      }
      const chunks: Buffer[] = [];
      // NaN without the header, and then no progress is reported.
      const length = Number(response.headers['content-length']);
      let size = 0;
      response.on('data', (chunk: Buffer) => {
        timer.refresh();
        size += chunk.length;
        if (length) onProgress?.(Math.min(1, size / length));
        // A body of exactly maxBytes still passes.
        if (size <= maxBytes) chunks.push(chunk);
        else fail(`Response too large (> ${maxBytes} bytes)`);
      });
      response.on('end', () => {
        clearTimeout(timer);
        resolve(Buffer.concat(chunks));
      });
      response.on('aborted', () => fail('Response aborted'));
      response.on('error', reject);
    });
    const timer = setTimeout(() => fail(`Timed out after ${idleMs}ms without data`), idleMs);
    request.on('error', error => {
      clearTimeout(timer);
      reject(error);
    });
  });
}

privilegedFetch.json = async (url: string): Promise<unknown> =>
  JSON.parse((await privilegedFetch(url)).toString('utf8'));
