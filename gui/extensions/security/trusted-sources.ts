import {toWebUrl} from '../../../platform/desktop-runtime/addresses';
import {addresses, severalAddresses} from '../../../ui/desktop/brand';

const DEVELOPMENT_SERVER = 'http://localhost:8000/';
const {zepharionGallery, oveltGallery, pelmoraGallery, wexmoorGallery, quenbySite, trustedFetchOrigins} = addresses;

/** Each ends with a slash, so that it covers one site or folder. A gallery that is not set must cover nothing. */
const trustedExtensionPrefixes: readonly string[] = [
  ...[zepharionGallery, oveltGallery, pelmoraGallery, wexmoorGallery, quenbySite && `${quenbySite}/extensions`]
    .filter(Boolean)
    .map(site => `${site}/`),
  ...['zp', 'ov', 'vn', 'wq', 'xq'].map(copy => `${toWebUrl(`${copy}-extensions://.`)}/`),
  DEVELOPMENT_SERVER
];

/** Whether an extension comes from a gallery, or from a server on this computer that developers use. */
export function isTrustedExtensionURL(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const {href} = new URL(url);
  // ".." in an address leads out of the folder that it seems to begin with.
  return trustedExtensionPrefixes.some(prefix => url.startsWith(prefix) && href.startsWith(prefix));
}

export const isTrustedFetchOrigin = (origin: string): boolean =>
  severalAddresses(trustedFetchOrigins).some(trusted =>
    trusted.startsWith('.') ? origin.endsWith(trusted) : origin === trusted
  );
