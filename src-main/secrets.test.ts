/*
 * Checks the way of a secret from a page's call to the system's key store and back, with a map in
 * place of the real store. Setting that map to null plays a computer without a key store. The
 * serving functions register their answers with a fake page, and the tests call those answers as a
 * page would.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import type {PageLink, ShellWindow} from '../platform/desktop-runtime';
import {serveAccount} from './account';
import {keepSecret, readSecret, serveSecrets} from './secrets';

/** What the system's key store holds; null where there is none. */
const system = vi.hoisted(() => ({store: new Map<string, string>() as Map<string, string> | null}));
// Vitest moves this call above the imports, so the state it uses has to come from vi.hoisted. The
// library's import inside entryOf gets this class too.
vi.mock('@napi-rs/keyring', () => ({
  AsyncEntry: class {
    readonly #key: string;
    constructor(service: string, name: string) {
      // Thrown while the entry is made, which readSecret and keepSecret do inside their try: they
      // turn it into null and false.
      if (!system.store) throw new Error('Platform failure');
      this.#key = `${service}/${name}`;
    }
    getPassword = async (): Promise<string | null> => system.store!.get(this.#key) ?? null;
    setPassword = async (password: string): Promise<void> => void system.store!.set(this.#key, password);
    deletePassword = async (): Promise<boolean> => system.store!.delete(this.#key);
  }
}));

const log = vi.spyOn(console, 'error').mockImplementation(() => {});
// A new map for each test also undoes the null that an earlier one left.
beforeEach(() => {
  system.store = new Map();
});
afterEach(() => log.mockClear());

function openPage(): (call: string, ...args: string[]) => unknown {
  const answers = new Map<string, (...args: any[]) => unknown>();
  serveSecrets({answer: (call: string, work: () => unknown) => answers.set(call, work)} as unknown as PageLink);
  return (call, ...args) => answers.get(call)!(...args);
}

it('keeps secrets in the key store of the system, until they are emptied', async () => {
  const ask = openPage();
  expect(await ask('keepSecret', 'vn:git-token', 'abc')).toBe(true);
  expect(await ask('readSecret', 'vn:git-token')).toBe('abc');
  // An empty secret deletes the entry and is not stored as empty text, hence the size of 0.
  expect(await ask('keepSecret', 'vn:git-token', '')).toBe(true);
  expect(system.store!.size).toBe(0);
  expect(await ask('readSecret', 'vn:git-token')).toBeNull();
});

it('gives pages nothing but their own', async () => {
  // Stored by the main process itself, past the list of names that pages may use. The refused
  // write below must leave this value untouched.
  await keepSecret('vn:account', 'session');
  const ask = openPage();
  expect(await ask('readSecret', 'vn:account')).toBeNull();
  expect(await ask('keepSecret', 'vn:account', 'forged')).toBe(false);
  expect(await readSecret('vn:account')).toBe('session');
});

it('says that a secret is not kept where there is no key store, and writes it nowhere else', async () => {
  system.store = null;
  expect(await keepSecret('vn:git-token', 'abc')).toBe(false);
  expect(await readSecret('vn:git-token')).toBeNull();
  // One message for the failed write and one for the failed read.
  expect(log).toHaveBeenCalledTimes(2);
  expect(JSON.stringify(log.mock.calls)).not.toContain('abc');
});

it('tells every open page that the account will not be kept', async () => {
  system.store = null;
  const open = () => {
    const answers = new Map<string, (...args: any[]) => unknown>();
    const page = {answer: (call: string, work: () => unknown) => answers.set(call, work), tell: vi.fn()};
    serveAccount({page, on() {}} as unknown as ShellWindow);
    return {page, ask: (call: string, value: unknown) => answers.get(call)!(value)};
  };
  const [one, other] = [open(), open()];
  // The store is already null here, yet isKept is true until a write has failed.
  for (const {ask} of [one, other]) expect(await ask('readAccount', false)).toMatchObject({isKept: true});
  const tokens = {account: 'a', session: 's'};
  expect(await one.ask('keepAccount', tokens)).toBe(false);
  await vi.waitFor(() => expect(other.page.tell).toHaveBeenLastCalledWith('accountChanged', tokens, false));
  // The page that asked learns it from the answer, false. This is checked after the other page was
  // told, since before that it would prove nothing.
  expect(one.page.tell).not.toHaveBeenCalled();
});
