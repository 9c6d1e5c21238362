import {addresses, severalAddresses} from '../../../../ui/desktop/brand';
import type {CreatePeer, Peer} from './peer-transport';
import {makeCollabError} from './room-code';

export const hasServer = (): boolean => addresses.collaborationServer !== '';

/** Registers at the signalling server of the settings. Without one, nobody is asked. */
export const createPeer: CreatePeer = async id => {
  if (!hasServer()) throw makeCollabError('NO_SERVER', 'No collaboration server is set.');
  // The library's first encoding cannot take lists of more than some thousand items.
  const {MsgPackPeer} = await import('peerjs');
  const {protocol, hostname, port, pathname} = new URL(addresses.collaborationServer);
  const secure = protocol === 'https:';
  const {collaborationRelayUser: username, collaborationRelayCredential: credential} = addresses;
  const iceServers = severalAddresses(addresses.collaborationRelays).map(urls =>
    urls.startsWith('turn') ? {urls, username, credential} : {urls}
  );
  return new MsgPackPeer(id, {
    host: hostname,
    port: Number(port) || (secure ? 443 : 80),
    path: pathname,
    secure,
    config: {iceServers, iceCandidatePoolSize: 10, iceTransportPolicy: 'all'},
    debug: 1
  }) as unknown as Peer;
};
