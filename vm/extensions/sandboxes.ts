import {vmLog as log} from '../../common/logger';
import type {VM} from '../virtual-machine';
import {guardPictures} from './allowed-pictures';
import type {ExtensionCalls} from './describe-extension';
import type {CentralDispatch} from './dispatch/central-dispatch';
import type {Patience} from './patience';
import {problem} from './problems';
import {shownAddress} from './shown-address';
import {createExtensionWorker, type SandboxedWorker} from './worker-factory';

export interface SandboxCalls extends ExtensionCalls {
  readMenu(method: string): Promise<void>;
  /** Takes out of a description what the page must not load for it. */
  guardPictures(info: unknown): Promise<void>;
}
interface SandboxedExtension {
  /** As the extension gives it. */
  info: any;
  calls: SandboxCalls;
}

/** Where scripts run that get nothing of the page: each has a worker of its own, and may register several extensions. */
export class Sandboxes {
  /** The scripts that sandboxes load first. The user has allowed them, or chosen them. */
  readonly #scripts = new Set<string>();

  constructor(
    private readonly vm: VM,
    private readonly dispatch: CentralDispatch,
    private readonly patience: Patience,
    private readonly canFetch: (url: string) => Promise<boolean>
  ) {}

  /** Whether they may load a script, a font or the like from there. */
  async mayLoad(url: string): Promise<boolean> {
    return this.#scripts.has(url) || this.canFetch(url);
  }

  /** Runs a script, and answers at least one extension. `url` is its address as messages show it. */
  async run(number: number, address: string, source: string | null, url: string) {
    const {dispatch, patience} = this;
    const loader = `sandbox.${number}`;
    const worker = await createExtensionWorker(String(number));
    dispatch.addWorker(worker.channel);
    dispatch.setServiceSync(loader, worker.channel);
    try {
      // As a request names it.
      this.#scripts.add(new URL(address).href.split('#')[0]);
      const shown = {url: shownAddress(url)};
      const services: string[] | null = await patience.inTime(
        dispatch.call(loader, 'load', address, source),
        patience.script,
        () => problem('unfinished', shown)
      );
      if (!services) throw problem('notFound', shown);
      if (!services.length) throw problem('notRegistered', {...shown, reason: ''});
      const extensions = await Promise.all(
        services.map(async (_, i) => {
          const service = `sandboxed.${number}.${i}`;
          dispatch.setServiceSync(service, worker.channel);
          return {service, ...(await this.describe(service))};
        })
      );
      return {worker, extensions};
    } catch (error) {
      this.end(worker, error as Error);
      // The sandbox sends what it threw as text.
      throw error instanceof Error ? error : new Error(String(error).replace(/^Error: /, ''));
    }
  }

  /** What its extensions still owe fails with the reason. */
  end(worker: SandboxedWorker, reason: Error): void {
    worker.terminate();
    this.dispatch.removeWorker(worker.channel, reason);
  }

  async describe(service: string, calls = this.#callsTo(service)): Promise<SandboxedExtension> {
    const {dispatch, patience} = this;
    // The loader of the same sandbox.
    const loader = `sandbox.${service.split('.')[1]}`;
    const info = await patience.inTime(
      dispatch.call(loader, 'setLocale', this.vm.getLocale()).then(() => dispatch.call(service, 'getInfo')),
      patience.description,
      () => problem('undescribed')
    );
    await calls.guardPictures(info);
    const menus = Object.values(info?.menus ?? {})
      .map((menu: any) => menu?.items ?? menu)
      .filter(items => typeof items === 'string');
    await patience.inTime(Promise.allSettled(menus.map(calls.readMenu)), patience.description, () =>
      problem('silentMenus')
    );
    return {info, calls};
  }

  #callsTo(service: string): SandboxCalls {
    const {dispatch} = this;
    // The block editor needs the items at once: it gets the last ones, and new ones the next time.
    const known = new Map<string, unknown[]>();
    const readMenu = async (method: string): Promise<void> => {
      known.set(method, await dispatch.call(service, method, this.vm.editingTarget?.id ?? null));
    };
    return {
      readMenu,
      guardPictures: guardPictures(this.canFetch),
      // What else a block's function gets belongs to this thread.
      call: (method, args) => dispatch.call(service, method, args),
      async press(method) {
        await dispatch.call(service, method);
        await Promise.allSettled([...known.keys()].map(readMenu));
      },
      menuItems(method) {
        readMenu(method).catch(error => log.warn(`Menu "${method}" of an extension cannot be read:`, error));
        return known.get(method) ?? [];
      }
    };
  }
}
