import {toWebUrl} from '../../../../platform/desktop-runtime/addresses';
import {addresses, severalAddresses} from '../../../../ui/desktop/brand';
import {beginsWithOne, webGalleries} from '../../../../ui/desktop/galleries';

const DEVELOPMENT_SERVER = 'http://localhost:8000/';

const galleries: readonly string[] = [
  ...webGalleries,
  ...['zp', 'ov', 'vn', 'wq', 'xq'].map(copy => `${toWebUrl(`${copy}-extensions://.`)}/`)
];

export const isGalleryURL = (url: string): boolean => beginsWithOne(url, galleries);

/**
 * Whether an extension that the user loads comes from a gallery, or from a server on this computer that developers use.
 * A project may name that server too, whoever answers there.
 */
export const isTrustedExtensionURL = (url: string): boolean => beginsWithOne(url, [...galleries, DEVELOPMENT_SERVER]);

export const isTrustedFetchOrigin = (origin: string): boolean =>
  severalAddresses(addresses.trustedFetchOrigins).some(trusted =>
    trusted.startsWith('.') ? origin.endsWith(trusted) : origin === trusted
  );
