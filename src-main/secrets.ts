import type {SecretName} from '../common/desktop-bridge';
import type {PageLink} from '../platform/desktop-runtime';
import {APP_NAME} from './product';

/** In milliseconds: the system may ask the user to open its key store, and nobody may be there. */
const LONGEST_WAIT = 60_000;

/** The account is none of those that a page can ask for by name. */
type StoredName = SecretName | 'vn:account';

/** An entry of the system's key store. Its library is loaded with the first one. */
async function entryOf(name: StoredName) {
  const {AsyncEntry} = await import('@napi-rs/keyring');
  // On Linux the other store forgets everything with the session, and would not say so.
  return new AsyncEntry(APP_NAME, name, {linux: {store: 'secret-service'}});
}

/** Null when there is none, or no key store. */
export async function readSecret(name: StoredName): Promise<string | null> {
  try {
    return await (await entryOf(name)).getPassword(AbortSignal.timeout(LONGEST_WAIT));
  } catch (error) {
    console.error(`The key store cannot be read: ${(error as Error).message}`);
    return null;
  }
}

/** An empty one is deleted. False when there is no key store: then whoever has the secret must keep it. */
export async function keepSecret(name: StoredName, secret: string): Promise<boolean> {
  try {
    const entry = await entryOf(name);
    const signal = AbortSignal.timeout(LONGEST_WAIT);
    await (secret ? entry.setPassword(secret, signal) : entry.deletePassword(signal));
    return true;
  } catch (error) {
    console.error(`The key store cannot be written: ${(error as Error).message}`);
    return false;
  }
}

const OF_PAGES: readonly SecretName[] = ['vn:git-token'];

/** What the editor's page may ask for. */
export function serveSecrets(page: PageLink): void {
  page.answer('readSecret', (name: SecretName) => (OF_PAGES.includes(name) ? readSecret(name) : null));
  page.answer('keepSecret', (name: SecretName, secret: string) => OF_PAGES.includes(name) && keepSecret(name, secret));
}
