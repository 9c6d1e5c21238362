import {toWebUrl} from '../../../platform/desktop-runtime/addresses';
import {addresses, severalAddresses} from '../../../ui/desktop/brand';

const DEVELOPMENT_SERVER = 'http://localhost:8000/';
const {zepharionGallery, oveltGallery, pelmoraGallery, wexmoorGallery, quenbySite, trustedFetchOrigins} = addresses;

/** Each ends with a slash, so that it covers one site or folder. A gallery that is not set must cover nothing. */
const galleries: readonly string[] = [
  ...[zepharionGallery, oveltGallery, pelmoraGallery, wexmoorGallery, quenbySite && `${quenbySite}/extensions`]
    .filter(Boolean)
    .map(site => `${site}/`),
  ...['zp', 'ov', 'vn', 'wq', 'xq'].map(copy => `${toWebUrl(`${copy}-extensions://.`)}/`)
];

export const isGalleryURL = (url: string): boolean => beginsWithOne(url, galleries);

/**
 * Whether an extension that the user loads comes from a gallery, or from a server on this computer that developers use.
 * A project may name that server too, whoever answers there.
 */
export const isTrustedExtensionURL = (url: string): boolean => beginsWithOne(url, [...galleries, DEVELOPMENT_SERVER]);

function beginsWithOne(url: string, prefixes: readonly string[]): boolean {
  if (!URL.canParse(url)) return false;
  const {href} = new URL(url);
  // ".." in an address leads out of the folder that it seems to begin with.
  return prefixes.some(prefix => url.startsWith(prefix) && href.startsWith(prefix));
}

export const isTrustedFetchOrigin = (origin: string): boolean =>
  severalAddresses(trustedFetchOrigins).some(trusted =>
    trusted.startsWith('.') ? origin.endsWith(trusted) : origin === trusted
  );
