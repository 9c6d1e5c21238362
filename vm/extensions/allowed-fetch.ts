import {isOwnAddress} from '../../platform/desktop-runtime/addresses';
import {MARK, type MarkedAnswer} from '../../platform/desktop-runtime/marked-request';
import {PermissionDenied} from './problems';
import {shownAddress} from './shown-address';

/** Has all that it takes to make it again where its site leads. */
export interface FullRequest extends Omit<RequestInit, 'headers' | 'body'> {
  url: string;
  method: string;
  headers: Array<[string, string]>;
  body: Blob | null;
}
export type AllowedFetch = ReturnType<typeof createAllowedFetch>;

const REDIRECTS = [301, 302, 303, 307, 308];
const MOST_REDIRECTS = 20;
const KEPT = [
  ...(['mode', 'credentials', 'cache', 'redirect', 'referrer', 'referrerPolicy', 'integrity'] as const),
  ...(['keepalive', 'signal'] as const)
];

/**
 * The one way to addresses that a project, an extension or another person names: `canFetch` is asked about each that a
 * request comes to, before it goes there.
 */
export function createAllowedFetch(
  canFetch: (url: string) => Promise<boolean>,
  getAnswerTo: () => ((mark: string) => Promise<MarkedAnswer>) | undefined
) {
  const refusalOf = (url: string): Error => new PermissionDenied(`Permission to fetch ${shownAddress(url)} rejected.`);

  /** Nobody out there may lead into the application. */
  async function demand(url: string): Promise<void> {
    if (isOwnAddress(url) || !(await canFetch(url))) throw refusalOf(url);
  }

  /** The first address is allowed already. */
  async function follow(request: FullRequest): Promise<Response> {
    const {url: given, ...options} = request;
    // Browsers find addresses also in texts with blanks and line breaks.
    const url = new URL(given).href;
    const isLedOn = /^https?:/.test(url) && options.redirect !== 'error' && options.redirect !== 'manual';
    const answerTo = isLedOn && !isOwnAddress(url) && getAnswerTo();
    if (answerTo) return followInSteps({...request, url}, answerTo);
    const response = await fetch(url, options);
    // Without the desktop application the browser has gone there already.
    if (response.redirected) await demand(response.url);
    return response;
  }

  async function followInSteps(
    request: FullRequest,
    answerTo: (mark: string) => Promise<MarkedAnswer>
  ): Promise<Response> {
    let next = request;
    for (let steps = 0; steps <= MOST_REDIRECTS; steps++) {
      const {url, mode, ...options} = next;
      const mark = MARK + crypto.randomUUID();
      const isUnread = mode === 'no-cors';
      let failure: unknown;
      // In that mode a browser follows every redirect.
      const response = await fetch(`${url.split('#')[0]}#${mark}`, {
        ...options,
        mode: isUnread ? 'cors' : mode,
        redirect: 'manual'
      }).catch(error => {
        // No redirect has the content whose digest is asked for.
        if (!(isUnread || options.integrity) || options.signal?.aborted) throw error;
        failure = error;
        return null;
      });
      if (response && response.type !== 'opaqueredirect')
        return steps > 0 ? Object.defineProperty(response, 'redirected', {value: true}) : response;
      const {status, location} = await answerTo(mark);
      if (!location || !REDIRECTS.includes(status)) {
        if (failure && !isUnread) throw failure;
        return unreadAnswer();
      }
      next = redirect(next, status, new URL(location, url));
      if (!/^https?:/.test(next.url)) throw new TypeError('The site leads out of the web');
      await demand(next.url);
    }
    throw new TypeError('Too many redirects');
  }

  return {
    demand,
    follow,

    /** In the place of the page's own. */
    async fetch(target: RequestInfo | URL, options?: RequestInit): Promise<Response> {
      const url = target instanceof Request ? target.url : String(target);
      if (!(await canFetch(url))) throw refusalOf(url);
      const asked = new Request(target, options);
      const kept = Object.fromEntries(KEPT.map(name => [name, asked[name]]));
      const body = asked.body && (await asked.blob());
      return follow({...kept, url, method: asked.method, headers: [...asked.headers], body});
    }
  };
}

/** The request that follows, as browsers make it. */
function redirect(request: FullRequest, status: number, target: URL): FullRequest {
  const {method} = request;
  const dropsBody = status === 303 ? !['GET', 'HEAD'].includes(method) : status < 307 && method === 'POST';
  const isForeign = target.origin !== new URL(request.url).origin;
  const headers = request.headers.filter(
    ([name]) => !(dropsBody && /^content-/i.test(name)) && !(isForeign && /^authorization$/i.test(name))
  );
  return {...request, url: target.href, headers, ...(dropsBody && {method: 'GET', body: null})};
}

/** Of a site that lets nobody read what it says. */
const unreadAnswer = (): Response =>
  Object.defineProperties(new Response(), {type: {value: 'opaque'}, status: {value: 0}, ok: {value: false}});
