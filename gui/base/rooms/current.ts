import type {Collaboration} from './collaboration';

let current: Collaboration | null = null;

/** The page's collaboration service, or none while nobody has asked for a room. */
export const getInstance = (): Collaboration | null => current;

/** In a room whose project is another one's. */
export const isGuest = (): boolean => current !== null && current.isConnected && !current.isHost;

export function setInstance(service: Collaboration): void {
  current = service;
}
