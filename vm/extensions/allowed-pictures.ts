import {isOwnAddress} from '../../platform/desktop-runtime/addresses';

const PICTURES = new Set(['blockIconURI', 'menuIconURI', 'branchIconURI', 'dataURI', 'src']);

/**
 * The page shows the pictures that a sandboxed extension names, and would fetch them from the web for it. What is given
 * back leaves those out of an extension's description that the user does not allow; each site is asked about once.
 */
export function guardPictures(canFetch: (url: string) => Promise<boolean>): (info: unknown) => Promise<void> {
  const sites = new Map<string, Promise<boolean>>();

  function mayShow(picture: string): Promise<boolean> | boolean {
    // The block editor puts a message of its own there, which may be empty: "ht%{BKY_…}tp:" becomes "http:".
    if (/%\{bky_/i.test(picture)) return false;
    if (!URL.canParse(picture, document.baseURI)) return true;
    const {protocol, host, href} = new URL(picture, document.baseURI);
    if (!/^https?:$/.test(protocol) || host === location.host || isOwnAddress(href)) return true;
    const known = sites.get(host) ?? canFetch(href).catch(() => false);
    sites.set(host, known);
    return known;
  }

  return async info => {
    // A part may stand in several places, also within itself.
    const waiting = new Set([info]);
    for (const part of waiting) {
      if (typeof part !== 'object' || part === null) continue;
      for (const [name, value] of Object.entries(part as Record<string, unknown>)) {
        // The page makes a text of whatever stands there: a list with one address is that address.
        if (PICTURES.has(name) && !(await mayShow(String(value)))) delete (part as Record<string, unknown>)[name];
        else waiting.add(value);
      }
    }
  };
}
