import {ConcurrencyLimiter} from '../../common/concurrency-limiter';
import {createLogger} from '../../common/logger';
import {AbortError} from '../errors';
import {request} from '../request';
import {withoutSecrets} from '../without-secrets';

const MAX_IN_FLIGHT = 100;
const RETRIES = 3;
const RETRY_STEP = 5000;

const log = createLogger('packager');
const queue = new ConcurrencyLimiter(fetchWithRetries, MAX_IN_FLIGHT);

/** In the page's queue. Of many requests at once some fail at random: those are sent again. */
export function fetchAsset(url: string, signal?: AbortSignal): Promise<ArrayBuffer> {
  return queue.do(url, signal);
}

async function fetchWithRetries(url: string, signal?: AbortSignal): Promise<ArrayBuffer> {
  let firstError: unknown;
  for (let retries = 0; ; retries++) {
    if (signal?.aborted) throw new AbortError();
    try {
      return await request({url, type: 'arraybuffer', signal});
    } catch (error) {
      if (error instanceof AbortError) throw error;
      log.warn(`Attempt to fetch ${withoutSecrets(url)} failed`, error);
      firstError ??= error;
    }
    if (retries === RETRIES) throw new Error(`Failed to fetch ${withoutSecrets(url)}: ${firstError}`);
    await pause(RETRY_STEP * (retries + Math.random()), signal);
  }
}

/** An abort ends it, so that the place in the queue becomes free. */
function pause(milliseconds: number, signal?: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    const end = (): void => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(end, milliseconds);
    signal?.addEventListener('abort', end);
  });
}
