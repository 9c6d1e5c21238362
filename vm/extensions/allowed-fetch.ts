import {shownAddress} from './shown-address';

/** The `fetch` that extensions get: it asks first. */
export function createFetch(canFetch: (url: string) => Promise<boolean>): typeof fetch {
  return async (target, options) => {
    const url = target instanceof Request ? target.url : String(target);
    if (!(await canFetch(url))) throw new Error(`Permission to fetch ${shownAddress(url)} rejected.`);
    return fetch(target, options);
  };
}
