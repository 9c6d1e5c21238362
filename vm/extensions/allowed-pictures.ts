import {isOwnAddress} from '../../platform/desktop-runtime/addresses';

const PICTURES = new Set(['blockIconURI', 'menuIconURI', 'branchIconURI', 'dataURI', 'src']);

type CanFetch = (url: string) => Promise<boolean>;

/**
 * The page fetches the pictures that it shows. This tells of one that a project or an extension names whether the user
 * allows that; each site is asked about once.
 */
export function picturesAllowedBy(canFetch: CanFetch): (picture: string) => Promise<boolean> | boolean {
  const sites = new Map<string, Promise<boolean>>();
  return picture => {
    // The block editor puts a message of its own there, which may be empty: "ht%{BKY_…}tp:" becomes "http:".
    if (/%\{bky_/i.test(picture)) return false;
    if (!URL.canParse(picture, document.baseURI)) return true;
    const {protocol, host, href} = new URL(picture, document.baseURI);
    if (!/^https?:$/.test(protocol) || host === location.host || isOwnAddress(href)) return true;
    const known = sites.get(host) ?? canFetch(href).catch(() => false);
    sites.set(host, known);
    return known;
  };
}

/** What is given back leaves pictures out of a sandboxed extension's description that the user does not allow. */
export function guardPictures(canFetch: CanFetch): (info: unknown) => Promise<void> {
  const mayShow = picturesAllowedBy(canFetch);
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
