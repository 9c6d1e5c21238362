/*
 * Connects the services of one worker to the page. Names registered here are called in place, and
 * other names go to the page, which looks them up in its own table. `setService` keeps a name back
 * until the page's handshake has arrived, and requests to the page pass through one limiter.
 */
import {ConcurrencyLimiter} from '../../../common/concurrency-limiter';
import {createLogger} from '../../../common/logger';
import {SharedDispatch, type Channel, type Provider} from './shared-dispatch';

/** That the page has not answered yet. */
const MOST_REQUESTS = 200;

/** A worker's end, which knows only the page. */
export class WorkerDispatch extends SharedDispatch {
  readonly services: Record<string, any> = Object.create(null);
  readonly waitForConnection: Promise<void>;
  protected readonly log = createLogger('extension-worker');
  #connected!: () => void;
  /** An extension may ask millions of questions: they wait here, where they keep nobody else from working. */
  readonly #requests = new ConcurrencyLimiter(
    (...args: Parameters<SharedDispatch['request']>): Promise<any> => super.request(...args),
    MOST_REQUESTS
  );

  constructor(
    private readonly page: Channel = globalThis as unknown as Channel,
    private readonly end = () => globalThis.close()
  ) {
    super();
    this.waitForConnection = new Promise(resolve => {
      this.#connected = resolve;
    });
    page.onmessage = event => this.receive(page, event);
  }

  async setService(service: string, provider: any): Promise<void> {
    if (this.services[service]) this.log.warn(`Worker dispatch replacing existing service provider for ${service}`);
    // Entered before the wait, so that the worker can call it at once, and the page as soon as it
    // learns the name.
    this.services[service] = provider;
    await this.waitForConnection;
    await this.request(this.page, 'dispatch', 'setService', null, [service]);
  }

  protected override request(...args: Parameters<SharedDispatch['request']>): Promise<any> {
    // The limiter's task calls the base class's `request`, so this does not run in circles.
    return this.#requests.do(...args);
  }

  protected override findProvider(service: string): Provider {
    const own = this.services[service];
    // Never null: for an unknown name it is the page that answers "Service not found".
    return own ? {provider: own, isRemote: false} : {provider: this.page, isRemote: true};
  }

  protected override serveDispatch(page: Channel, method: string): Promise<unknown> | null {
    switch (method) {
      case 'handshake':
        // A second handshake, after the page has added the worker again, changes nothing: the
        // promise is already resolved.
        this.#connected();
        return null;
      case 'terminate':
        // Only after the answer has gone out.
        setTimeout(this.end);
        return Promise.resolve();
      default:
        this.log.error(`Worker dispatch received message for unknown method: ${method}`);
        return null;
    }
  }
}
