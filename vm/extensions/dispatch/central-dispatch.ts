/*
 * Keeps the page's table of named services, whose entries are either objects in the page or the
 * channels of workers, and routes calls between them. A worker's message comes in through
 * `receive`, passes the checks in `serve`, and then runs here or is sent on to the worker that
 * owns the name. A worker has to be added before its messages are heard, and removing it takes
 * back its names, its abort signal and its open calls.
 */
import {vmLog} from '../../../common/logger';
import {SharedDispatch, type Channel, type Provider} from './shared-dispatch';

/** The page's end, which knows every worker. */
export class CentralDispatch extends SharedDispatch {
  /**
   * Without a prototype, a name such as "constructor" finds nothing unless somebody has registered
   * it.
   */
  readonly services: Record<string, any> = Object.create(null);
  readonly workers: Channel[] = [];
  protected readonly log = vmLog;
  /** The page's own services that workers may call. */
  readonly #open = new Set<string>();
  readonly #ends = new Map<Channel, AbortController>();
  /** Aborts when the worker ends whose call is being served. A service reads it before it waits for anything. */
  callerEnd: AbortSignal | null = null;

  setServiceSync(service: string, provider: any): void {
    if (this.services[service]) this.log.warn(`Central dispatch replacing existing service provider for ${service}`);
    this.services[service] = provider;
  }

  async setService(service: string, provider: any): Promise<void> {
    this.setServiceSync(service, provider);
  }

  /** As `setService`, for a service that workers may call. They reach its own members, nothing that it inherits. */
  openService(service: string, provider: Record<string, (...args: any[]) => unknown>): void {
    this.setServiceSync(service, provider);
    this.#open.add(service);
  }

  removeService(service: string): void {
    delete this.services[service];
    this.#open.delete(service);
  }

  callSync(service: string, method: string, ...args: unknown[]): any {
    const found = this.findProvider(service);
    if (!found) throw new Error(`Provider not found for service: ${service}`);
    if (found.isRemote) throw new Error(`Cannot use 'callSync' on remote provider for service ${service}.`);
    return found.provider[method](...args);
  }

  addWorker(worker: Channel): void {
    if (this.workers.includes(worker)) {
      this.log.warn('Central dispatch ignoring attempt to add duplicate worker');
      return;
    }
    this.workers.push(worker);
    this.#ends.set(worker, new AbortController());
    // Listening starts before the handshake goes out, since the handshake releases the names that
    // the worker has been holding back.
    worker.onmessage = event => this.receive(worker, event);
    // The worker end sends no answer to a handshake, so this stays open until `removeWorker`
    // rejects it. By then the worker is off the list and nothing is logged.
    this.request(worker, 'dispatch', 'handshake', null, []).catch(error => {
      if (this.workers.includes(worker)) this.log.error(`Could not handshake with worker: ${error}`);
    });
  }

  /** Forgets a worker that has ended. What it still owed fails with the reason. */
  removeWorker(worker: Channel, reason: Error): void {
    const index = this.workers.indexOf(worker);
    if (index === -1) return;
    this.workers.splice(index, 1);
    this.#ends.get(worker)?.abort();
    this.#ends.delete(worker);
    worker.onmessage = null;
    for (const [service, provider] of Object.entries(this.services)) {
      if (provider === worker) this.removeService(service);
    }
    for (const [id, callback] of this.callbacks) {
      if (callback.channel !== worker) continue;
      this.callbacks.delete(id);
      callback.reject(reason);
    }
  }

  protected override findProvider(service: string): Provider | null {
    const provider = this.services[service];
    return provider ? {provider, isRemote: this.workers.includes(provider) || provider.isRemote === true} : null;
  }

  protected override serve(channel: Channel, service: string, method: string, args: unknown[]): Promise<unknown> {
    const found = this.findProvider(service);
    // Calls to another worker skip both checks: only the page's own services have to be opened.
    if (found && !found.isRemote) {
      if (!this.#open.has(service)) return Promise.reject(new Error(`Service not found: ${service}`));
      if (!Object.hasOwn(found.provider, method)) {
        return Promise.reject(new Error(`Method not found on service '${service}': ${method}`));
      }
    }
    // The service's method starts synchronously inside `super.serve`, so it can read this signal
    // until its first wait. Afterwards the field is cleared, or a call from the page itself would
    // seem to come from this worker.
    this.callerEnd = this.#ends.get(channel)?.signal ?? null;
    try {
      return super.serve(channel, service, method, args);
    } finally {
      this.callerEnd = null;
    }
  }

  protected override serveDispatch(worker: Channel, method: string, [service]: unknown[]): Promise<unknown> | null {
    if (method !== 'setService') {
      this.log.error(`Central dispatch received message for unknown method: ${method}`);
      return null;
    }
    const present = this.services[String(service)];
    // A worker may register its own name again, but cannot take one from the page or from another
    // worker.
    if (present && present !== worker) return Promise.reject(new Error(`Service name is taken: ${service}`));
    return this.setService(String(service), worker);
  }
}
