/*
 * Decides whether a message from another window's origin is accepted, and logs each refusal.
 */
import {addresses, severalAddresses} from '../../ui/desktop/brand';
import {guiLog} from '../../ui/desktop/gui-log';

const DEVELOPMENT_PORTS = ['80', '443', '3000', '8080', '8601'];

/** The page itself, servers on this computer, and the embedders that the build trusts. */
export function isAllowedParentOrigin(origin: string): boolean {
  // Pages opened from disk report their origin as the text "null".
  if (origin === 'null' && location.protocol === 'file:') return true;
  if (origin === location.origin || severalAddresses(addresses.trustedEmbedders).includes(origin)) return true;
  if (URL.canParse(origin)) {
    const {protocol, hostname, port} = new URL(origin);
    const isLocal = ['http:', 'https:'].includes(protocol) && ['localhost', '127.0.0.1'].includes(hostname);
    if (isLocal && DEVELOPMENT_PORTS.includes(port || (protocol === 'http:' ? '80' : '443'))) return true;
  }
  guiLog.warn(`Blocked postMessage from unauthorized origin: ${origin}`);
  return false;
}
