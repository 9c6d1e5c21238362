import {addresses} from './brand';

const {zepharionGallery, oveltGallery, pelmoraGallery, wexmoorGallery, quenbySite} = addresses;

/** Each ends with a slash, so that it covers one site or folder. A gallery that is not set must cover nothing. */
export const webGalleries: readonly string[] = [
  zepharionGallery,
  oveltGallery,
  pelmoraGallery,
  wexmoorGallery,
  quenbySite && `${quenbySite}/extensions`
]
  .filter(Boolean)
  .map(site => `${site}/`);

export function beginsWithOne(url: string, prefixes: readonly string[]): boolean {
  if (!URL.canParse(url)) return false;
  const {href} = new URL(url);
  // ".." in an address leads out of the folder that it seems to begin with.
  return prefixes.some(prefix => url.startsWith(prefix) && href.startsWith(prefix));
}
