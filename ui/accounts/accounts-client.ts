import {addresses} from '../desktop/brand';
import {cacheState, clearApiCache, readCache, writeCache} from './api-cache';
import {connectTokens, getTokens, setTokens} from './tokens';

const TIMEOUT = 30_000;
/** By this name the account service knows the application. */
const APP_KEY = 'ovelt';

/** What the service has refused, in its own words. */
export class ApiError extends Error {
  readonly code?: string;
  constructor(
    readonly status: number,
    readonly data: Record<string, any>
  ) {
    super(textOf(data.error) || `Request failed (${status})`);
    if (data.code !== undefined) this.code = String(data.code);
  }
}

/** Another user has signed in, or nobody is there any more. */
export class OtherUserError extends Error {
  constructor() {
    super('Another user has signed in meanwhile');
  }
}

/** What the service says about a failure. When no answer came, or none in its own words, it is the other text. */
export function failureText(error: unknown, withoutAnswer: string): string {
  const isUnreachable =
    error instanceof ApiError
      ? error.status >= 500 && !error.data.error
      : error instanceof TypeError || error instanceof DOMException;
  return isUnreachable ? withoutAnswer : (error as Error).message;
}

export interface RequestOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** A form, JSON as a blob, or what becomes JSON. */
  body?: unknown;
  /** The request is this account's business: it fails when another one has taken its place. */
  account?: string;
  /** Gives the response itself, whatever its status. */
  raw?: boolean;
  /** False: asks the service even if it has just answered the same. */
  cache?: boolean;
  /** In milliseconds, until all of the answer is there. */
  timeout?: number;
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
export const apiUrl = (path: string): string => `${addresses.accountsHost}/api${path}`;

export const loadSession = (): string | null => getTokens().session || null;
const storeSession = (session: string): void => setTokens({session});

/** Ends a session that the service does not know any more, but not one that has come since. */
export function dropSession(session: string): void {
  if (session && getTokens().session === session) storeSession('');
}

/** Every request to the accounts host but the upload goes through here. */
export async function request(path: string, options: RequestOptions = {}): Promise<any> {
  const {method = 'GET', raw = false, cache = true} = options;
  await connectTokens();
  const {account} = getTokens();
  let {session} = getTokens();
  if (options.account !== undefined && options.account !== account) throw new OtherUserError();
  const isCacheable = method === 'GET' && !raw && cache;
  const kept = isCacheable && readCache(path, session);
  if (kept) return kept.data;
  if (method !== 'GET' && !path.endsWith('/view')) clearApiCache();
  const state = cacheState();

  let response = await send(path, options, session);
  if (response.status === 401 && !/^\/(auth|logout)/.test(path) && (await renewSession(account, session))) {
    ({session} = getTokens());
    response = await send(path, options, session);
  }
  if (path === '/me' && response.status === 401) dropSession(session);
  if (raw) return response;
  const data = await readApiResponse(response);
  if (isCacheable && state === cacheState()) writeCache(path, session, data);
  return data;
}

/** As `request`; an account that has signed out meanwhile gets a session for this one. */
export async function requestOnce(path: string, options: RequestOptions & {account: string}): Promise<any> {
  if (getTokens().account === options.account) return request(path, options);
  const session = textOf((await openSession(options.account)).token);
  try {
    return await readApiResponse(await send(path, options, session));
  } finally {
    await endSession(session).catch(() => {});
  }
}

function send(path: string, {method, body, timeout = TIMEOUT}: RequestOptions, session: string): Promise<Response> {
  const isReady = body === undefined || body instanceof FormData || body instanceof Blob;
  return fetch(apiUrl(path), {
    method,
    headers: {
      ...(!isReady && {'Content-Type': 'application/json'}),
      ...(session && {Authorization: `Bearer ${session}`})
    },
    body: isReady ? (body as BodyInit | undefined) : JSON.stringify(body),
    signal: AbortSignal.timeout(timeout)
  });
}

export async function readApiResponse(response: Response): Promise<any> {
  const text = response.text();
  return readAnswer(response.status, response.ok ? await text : await text.catch(() => ''));
}

/**
 * A good status with half an answer, or with the page of a filter on the way, says nothing of what the service has. Saves
 * may be answered with nothing at all.
 */
export function readAnswer(status: number, text: string): any {
  const isGood = status >= 200 && status <= 299;
  let data: any = {};
  try {
    data = (text && JSON.parse(text)) || {};
  } catch {
    if (isGood) throw new TypeError('The answer cannot be read');
  }
  if (!isGood || data.ok === false || data.error) throw new ApiError(status, data);
  return data;
}

/**
 * After the service has refused a session: true when there is another one for the same account. Whoever has signed in
 * since then must not get what the request was about.
 */
export async function renewSession(account: string, session: string): Promise<boolean> {
  dropSession(session);
  if (!account || getTokens().account !== account) return false;
  if (!getTokens().session) await loginWithTalvoToken(account).catch(() => {});
  return getTokens().account === account && getTokens().session !== '';
}

/** What the page does when an account may not come in any more. */
export const refusals: {onValidatorFailure?(): void; onBanned?(message: string): void} = {};
const logins = new Map<string, Promise<any>>();

/** Gets a session for the account. Whoever asks for the same one meanwhile gets the same answer. */
export function loginWithTalvoToken(account: string): Promise<any> {
  const running = logins.get(account);
  if (running) return running;
  const login = logIn(account).finally(() => logins.delete(account));
  logins.set(account, login);
  return login;
}

async function logIn(account: string): Promise<any> {
  const isCurrent = (): boolean => getTokens().account === account;
  try {
    const answer = await openSession(account);
    if (isCurrent()) storeSession(textOf(answer.token));
    return answer;
  } catch (error) {
    if (isCurrent() && error instanceof ApiError) {
      if (error.code === 'VALIDATOR_GENERATION_FAILED') refusals.onValidatorFailure?.();
      else if (error.code === 'banned') refusals.onBanned?.(textOf(error.data.error));
    }
    throw error;
  }
}

async function openSession(account: string): Promise<any> {
  const query = `key=${APP_KEY}&auth=${encodeURIComponent(account)}`;
  const proof = await fetch(`${addresses.accountService}/generate_validator?${query}`, {
    signal: AbortSignal.timeout(TIMEOUT)
  });
  const {validator, error} = ((await proof.json().catch(() => null)) ?? {}) as Record<string, any>;
  if (!validator) {
    // A service that is down refuses nobody.
    const isRefused = proof.status < 500 && (error || proof.status === 403);
    const code = isRefused ? 'VALIDATOR_GENERATION_FAILED' : undefined;
    throw new ApiError(proof.status, {error: textOf(error) || 'Could not validate Ovelt Accounts login', code});
  }
  return readApiResponse(
    await fetch(apiUrl(`/auth?v=${encodeURIComponent(validator)}`), {
      method: 'POST',
      signal: AbortSignal.timeout(TIMEOUT)
    })
  );
}

const endSession = async (session: string): Promise<unknown> =>
  readApiResponse(await send('/logout', {method: 'POST'}, session));

/** Tells the service only: the page forgets the session at once, and need not wait. */
export async function logout(): Promise<void> {
  const {session} = getTokens();
  clearApiCache();
  if (session) await endSession(session);
}
