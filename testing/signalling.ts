import type {Server} from 'node:http';
import type {AddressInfo, Socket} from 'node:net';
import {PeerServer} from 'peer';

/** Where editors find each other's rooms. */
export interface Signalling {
  readonly address: string;
  /** Without it nobody new finds a room. */
  stop(): void;
}

export async function startSignalling(port = 0): Promise<Signalling> {
  const server = await new Promise<Server>(resolve => {
    PeerServer({host: '127.0.0.1', port}, resolve as never);
  });
  // Those of web sockets, too, which the server itself forgets.
  const sockets = new Set<Socket>();
  server.on('connection', socket => sockets.add(socket));
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    stop() {
      server.close();
      for (const socket of sockets) socket.destroy();
    }
  };
}
