import {ConcurrencyLimiter} from '../common/concurrency-limiter';
import {createLogger} from '../common/logger';
import {scratchFetch} from './scratch-fetch';

const MAX_IN_FLIGHT = 100;
const RETRIES = 2;
const RETRY_STEP = 5000;

const log = createLogger('storage');
const queue = new ConcurrencyLimiter(fetchWithRetries, MAX_IN_FLIGHT);

/**
 * A request in the page's queue. Pages that send many requests at once see some fail at random: those are sent again.
 */
export function saferFetch(url: string, options?: RequestInit): Promise<Response> {
  return queue.do(url, options);
}

/** The server answered that it does not have the asset. */
export function isNullResponse(response: {status: number}): boolean {
  return [403, 404, 503].includes(response.status);
}

/** The address without its query, which may hold a token. */
export function withoutQuery(url: string): string {
  return url.split('?')[0];
}

async function fetchWithRetries(url: string, options?: RequestInit): Promise<Response> {
  for (let retries = 0; ; retries++) {
    try {
      const response = await scratchFetch(url, options);
      return response.status === 0 ? asSuccess(response) : response;
    } catch (error) {
      const reason = String(error).replaceAll(url, withoutQuery(url));
      log.warn(`Attempt to fetch ${withoutQuery(url)} failed`, reason);
      // Without its cause, whose text may hold the whole address.
      if (retries >= RETRIES) throw new Error(`Storage request ${withoutQuery(url)} failed: ${reason}`);
      await new Promise(resolve => setTimeout(resolve, RETRY_STEP * (retries + Math.random())));
    }
  }
}

/** Local files answer with status 0. */
async function asSuccess(response: Response): Promise<Response> {
  return new Response(await response.arrayBuffer(), {status: 200});
}
