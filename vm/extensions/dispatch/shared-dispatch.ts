/*
 * Turns a call by service name and method into either a local method call or a numbered message,
 * and matches answers to calls. `call` leads to `transferCall`, which asks the subclass's
 * `findProvider` where the service lives; for a remote one, `request` posts the message and keeps
 * the promise's functions in `callbacks`. `receive` takes what the other end sends: answers settle
 * those promises, and requests are served and answered under the number they came with.
 */
import type {Logger} from '../../../common/logger';

/** The end of a message channel: a worker, a port, or the worker's own global. */
export interface Channel {
  postMessage(message: unknown, transfer?: Transferable[]): void;
  onmessage: ((event: MessageEvent) => void) | null;
}
export interface Provider {
  provider: any;
  isRemote: boolean;
}
interface Request {
  service: string;
  method: string;
  responseId: number;
  args: unknown[];
}
interface Callback {
  channel: Channel;
  resolve: (value: any) => void;
  reject: (error: unknown) => void;
}

/** Calls named services here or at the other end of a channel. Both ends extend this. */
export abstract class SharedDispatch {
  /**
   * Each end counts for itself, so the same number can be in use in both directions; a message's
   * `service` tells a request from an answer.
   */
  nextResponseId = 0;
  readonly callbacks = new Map<number, Callback>();

  protected abstract readonly log: Logger;
  protected abstract findProvider(service: string): Provider | null;
  /** Serves the calls that are meant for the dispatch itself; null for unknown methods. */
  protected abstract serveDispatch(channel: Channel, method: string, args: unknown[]): Promise<unknown> | null;

  call(service: string, method: string, ...args: unknown[]): Promise<any> {
    return this.transferCall(service, method, null, ...args);
  }

  async transferCall(
    service: string,
    method: string,
    transfer: Transferable[] | null,
    ...args: unknown[]
  ): Promise<any> {
    const found = this.findProvider(service);
    if (!found) throw new Error(`Service not found: ${service}`);
    const {provider, isRemote} = found;
    if (isRemote) return this.request(provider, service, method, transfer, args);
    if (typeof provider[method] !== 'function') throw new Error(`Method not found on service '${service}': ${method}`);
    return provider[method](...args);
  }

  protected request(
    channel: Channel,
    service: string,
    method: string,
    transfer: Transferable[] | null,
    args: unknown[]
  ): Promise<any> {
    return new Promise((resolve, reject) => {
      const responseId = this.nextResponseId++;
      this.callbacks.set(responseId, {channel, resolve, reject});
      // A block's call ends in the block utility and the block's description, which no other thread can have.
      const last = args.at(-1) as {func?: unknown} | undefined;
      // For example, `['a', 'b', util, {func}]` goes out as `['a', 'b']`. Without a function
      // `func` on the last argument, all arguments are sent.
      const message: Request = {
        service,
        method,
        responseId,
        args: typeof last?.func === 'function' ? args.slice(0, -2) : args
      };
      try {
        if (transfer) channel.postMessage(message, transfer);
        else channel.postMessage(message);
      } catch (error) {
        // What cannot be copied makes `postMessage` throw at once; no answer will come, so the
        // entry must go.
        this.callbacks.delete(responseId);
        reject(error);
      }
    });
  }

  protected receive(channel: Channel, event: MessageEvent): void {
    const message = event.data ?? {};
    const {service, method, responseId} = message;
    if (!service && responseId !== undefined) return this.#deliver(channel, message);
    const args: unknown = message.args ?? [];
    if (typeof service !== 'string' || typeof method !== 'string' || !Array.isArray(args)) {
      this.log.error(`Dispatch caught malformed message from a worker: ${kindOf(event.data)}`);
      return;
    }
    const result =
      service === 'dispatch' ? this.serveDispatch(channel, method, args) : this.serve(channel, service, method, args);
    // Null means that there is nothing to answer, as with a handshake or an unknown method.
    if (!result) return;
    if (responseId === undefined) {
      result.catch(error => this.log.error(error));
      this.log.error(`Dispatch message missing required response ID: ${service} ${method}`);
      return;
    }
    // The `catch` comes after the `then`, so it also covers a result that cannot be copied: the
    // caller gets an error instead of waiting forever.
    result
      .then(value => channel.postMessage({responseId, result: value}))
      .catch(error => channel.postMessage({responseId, error: String(error)}));
  }

  protected serve(channel: Channel, service: string, method: string, args: unknown[]): Promise<unknown> {
    return this.call(service, method, ...args);
  }

  #deliver(channel: Channel, {responseId, result, error}: any): void {
    const callback = this.callbacks.get(responseId);
    // The channel must match too: on the page, one count serves all workers, and a worker must not
    // settle a call made to another.
    if (callback?.channel !== channel) {
      this.log.error(`Dispatch callback failed: no call has the number ${responseId}`);
      return;
    }
    this.callbacks.delete(responseId);
    if (error) callback.reject(error);
    else callback.resolve(result);
  }
}

/** Its content could be of any size and shape. */
const kindOf = (data: unknown): string => Object.prototype.toString.call(data);
