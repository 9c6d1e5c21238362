import type {Stop} from '../../common/event-emitter';
import type {MarkedAnswer} from '../../platform/desktop-runtime/marked-request';
import {isOwnAddress} from '../../platform/desktop-runtime/addresses';
import {formatIfDescriptor} from '../../common/format-descriptor';
import {vmLog as log} from '../../common/logger';
import {NamedPoint} from '../../common/named-point';
import {extensionsOf} from '../../serialization/sb3/block-encoding';
import type {ExtensionInfo} from '../engine/category-info';
import type {Runtime} from '../engine/runtime';
import type {VM} from '../virtual-machine';
import {createAllowedFetch, type AllowedFetch, type FullRequest} from './allowed-fetch';
import {builtinExtensionLoaders} from './builtin-table';
import {createCapabilities, createStrictPolicy, type SecurityPolicy} from './capabilities';
import {addressOf, PATCHING, runsCodeOfBlocks} from './code-of-blocks';
import {describeExtension, type ExtensionCalls} from './describe-extension';
import {CentralDispatch} from './dispatch/central-dispatch';
import {galleryExtensionURLs} from './gallery-table';
import {Patience} from './patience';
import {PermissionDenied, problem} from './problems';
import {createSandboxNetwork} from './sandbox-network';
import {Sandboxes, type SandboxCalls} from './sandboxes';
import {shownAddress} from './shown-address';
import {load} from './unsandboxed-loader';
import type {SandboxedWorker} from './worker-factory';

/** Of an extension that came from an address. */
interface Origin {
  url: string;
  /** The script as it was loaded. Null when it could not be read. */
  source: string | null;
}
interface LoadedExtension extends Partial<Origin> {
  info: ExtensionInfo;
  calls: ExtensionCalls;
  worker?: SandboxedWorker;
  /** An object in the page; those of a sandbox stay there. */
  instance?: any;
  /** What the palette shows of it, to tell whether a new description changes anything. */
  shown?: string;
}
export interface FailedExtension {
  id: string;
  url?: string;
  error: unknown;
}
export {PermissionDenied};
/** Asks whether the extensions of these names, which are there, get other code. */
type MayReplace = ((names: readonly string[]) => Promise<boolean>) | undefined;
export interface ExtensionChoice {
  /** By the user, just now. */
  isChosen?: boolean;
  /** With it, a script is loaded also when it is there already. */
  mayReplace?: MayReplace;
}
/** What needs the extensions. For blocks that the project has already, the user's answers about it still hold. */
export type Content = 'project' | 'same project' | 'former project' | 'addition' | 'own blocks';

/** The extensions of the project: built-in ones, scripts that run in the page, and scripts in a sandbox. */
export class ExtensionManager {
  /** Extension id to the name of its service, in the order of the palette. */
  readonly _loadedExtensions = new Map<string, string>();
  /** Where each script came from, by the number that its extensions' services carry. */
  readonly workerURLs: string[] = [];
  /** The page replaces its operations. */
  securityManager: SecurityPolicy = createStrictPolicy();
  readonly dispatch = new CentralDispatch();
  /** The site of the gallery that has the extensions which projects name without an address. */
  gallerySite = '';
  /** Tells where redirects lead, see platform/desktop-runtime/marked-request.ts. A plain browser cannot. */
  answerTo?: (mark: string) => Promise<MarkedAnswer>;
  /** What the user has said about each address in the open project. One that is put back has its own answers. */
  answers = new Map<string, boolean>();
  readonly patience = new Patience();
  readonly #extensions = new Map<string, LoadedExtension>();
  readonly #pending = new Map<string, Promise<void>>();
  readonly #runtime: Runtime;
  readonly #sandboxes: Sandboxes;
  readonly #network: AllowedFetch;
  /** While others edit the project, too. */
  #allowsCodeOfOthers: (() => Promise<boolean>) | null = null;

  /** Where others add to these operations. */
  readonly points = {
    load: new NamedPoint((url: string, options: ExtensionChoice): Promise<void> => this.#load(url, options)),
    remove: new NamedPoint((id: string): void => this.#remove(id)),
    reorder: new NamedPoint((from: number, to: number): void => this.#reorder(from, to))
  };

  constructor(private readonly vm: VM) {
    this.#runtime = vm.runtime;
    const capabilities = createCapabilities(vm);
    const canFetch = (url: string): Promise<boolean> => this.patience.whileAsking(() => capabilities.canFetch(url));
    this.#sandboxes = new Sandboxes(vm, this.dispatch, this.patience, canFetch);
    this.#network = createAllowedFetch(canFetch, () => this.answerTo);
    this.dispatch.openService('capabilities', capabilities);
    this.dispatch.openService(
      'network',
      createSandboxNetwork(this.#network, () => this.dispatch.callerEnd)
    );
  }

  /** For addresses that the project or an extension names: asks about each one to which they lead. */
  get fetch(): typeof fetch {
    return this.#network.fetch;
  }

  /** The same for an address that the user has allowed already. */
  fetchAllowed(url: string, options?: Pick<RequestInit, 'signal' | 'referrerPolicy'>): Promise<Response> {
    return this.#network.follow({...requestFor(url), ...options});
  }

  /** Whether sandboxes may load a script, a font or the like from there. */
  mayLoadInSandbox(url: string): Promise<boolean> {
    return this.#sandboxes.mayLoad(url);
  }

  isBuiltinExtension(id: string): boolean {
    return Object.hasOwn(builtinExtensionLoaders, id);
  }

  isExtensionLoaded(id: string): boolean {
    return this._loadedExtensions.has(id);
  }

  /** Extension id to the address from which it was loaded, for those that came from one. */
  getExtensionURLs(): Record<string, string> {
    return Object.fromEntries(
      [...this._loadedExtensions.keys()].flatMap(id => {
        const url = this.#extensions.get(id)?.url;
        return url ? [[id, url]] : [];
      })
    );
  }

  /** Takes what `loadExtensionURL` takes. */
  isPresent(url: string): boolean {
    return this.isExtensionLoaded(url) || Object.values(this.getExtensionURLs()).includes(url);
  }

  /**
   * Others edit the project from now on, until what this answers is called: `allowsCode` asks whether scripts that stand in
   * their blocks may run here. What the user has allowed and then removed was allowed without them.
   */
  share(allowsCode: () => Promise<boolean>): Stop {
    for (const [address, isAllowed] of this.answers)
      if (isAllowed && !this.isPresent(address === PATCHING ? 'patching' : address)) this.answers.delete(address);
    this.#allowsCodeOfOthers = allowsCode;
    return () => {
      this.#allowsCodeOfOthers = null;
    };
  }

  loadExtensionIdSync(id: string): void {
    if (!this.isBuiltinExtension(id)) throw new Error(`There is no built-in extension "${id}"`);
    if (this.isExtensionLoaded(id)) return;
    const Extension = builtinExtensionLoaders[id]();
    this.#add(`extension_0_${id}`, describeInPage(new Extension(this.#runtime), this.vm));
  }

  /**
   * Takes a script's address, or the id of a built-in extension. Rejects with what went wrong. The extension that runs
   * code of the project's own in the page needs the user's leave, unless the user has just chosen it.
   */
  loadExtensionURL(url: string, options: ExtensionChoice = {}): Promise<void> {
    return this.points.load.run(url, options);
  }

  async #load(url: string, {isChosen = false, mayReplace}: ExtensionChoice): Promise<void> {
    const address = addressOf(url);
    // The others would go on with the script that they have.
    const isShared = this.#allowsCodeOfOthers !== null;
    if (mayReplace && isShared && this.isPresent(url)) throw problem('present', {id: this.#idOf(url)});
    if (runsCodeOfBlocks(address) && !this.isPresent(url)) {
      // With the extension, scripts would run that the user has refused, or that came from others while it was not there.
      const isAwaited = this.answers.get(address) === false || hasBlocksOf(url, this.#runtime);
      if (isAwaited || (address === PATCHING && !isChosen)) await this.#demandLeave(url, address);
      await this.#demandLeaveForOthers(url, address);
    }
    this.answers.set(address, true);
    if (this.isBuiltinExtension(url)) this.loadExtensionIdSync(url);
    else await this.#loadAddress(url, false, isShared ? undefined : mayReplace);
  }

  #idOf(url: string): string {
    return Object.entries(this.getExtensionURLs()).find(([, known]) => known === url)?.[0] ?? url;
  }

  async #loadAddress(url: string, isFromProject: boolean, mayReplace?: MayReplace): Promise<void> {
    demandAddress(url);
    if (this.isPresent(url) && !mayReplace) return;
    let loading = this.#pending.get(url);
    if (!loading) {
      loading = this.#loadScript(url, isFromProject, mayReplace).finally(() => this.#pending.delete(url));
      this.#pending.set(url, loading);
    }
    return loading;
  }

  async #demandLeave(id: string, address: string): Promise<void> {
    const {answers} = this;
    const isAllowed = await this.securityManager.canLoadExtensionFromProject(address);
    // What a refused addition would have needed says nothing about the project's own blocks.
    if (isAllowed || !answers.has(address)) answers.set(address, isAllowed);
    if (!isAllowed) throw refusalOf(id);
  }

  async #demandLeaveForOthers(id: string, address: string): Promise<void> {
    const {answers} = this;
    if (!this.#allowsCodeOfOthers || !runsCodeOfBlocks(address)) return;
    const isAllowed = await this.#allowsCodeOfOthers();
    answers.set(address, isAllowed);
    if (!isAllowed) throw refusalOf(id);
  }

  /**
   * Loads what a project, a sprite or copied blocks need. An extension that is refused or does not load keeps neither
   * the project nor the other extensions from loading; it is in the answer. Rejects only when blocks are added whose
   * extension would run them although the user has just said no.
   */
  async loadProjectExtensions(
    ids: Iterable<string>,
    urls: ReadonlyMap<string, string>,
    content: Content = 'addition'
  ): Promise<FailedExtension[]> {
    const gallery = galleryExtensionURLs(this.gallerySite);
    const isProject = content.endsWith('project');
    const isOwn = !['project', 'addition'].includes(content);
    const failed: FailedExtension[] = [];
    const wanted = [...ids].map(id => {
      const isBuiltin = this.isBuiltinExtension(id);
      const url = isBuiltin ? undefined : (urls.get(id) ?? (Object.hasOwn(gallery, id) ? gallery[id] : undefined));
      // Another project's extension may have the same id.
      const present = this.#extensions.get(id)?.url;
      if (isProject && url && present && present !== url) this.removeExtension(id);
      return {id, url, isBuiltin, isLoaded: this.isExtensionLoaded(id)};
    });
    if (isProject && this.#allowsCodeOfOthers) {
      // It came for another project, and would run what others put into this one.
      for (const id of this._loadedExtensions.keys())
        if (runsCodeOfBlocks(this.#extensions.get(id)?.url ?? addressOf(id)) && !wanted.some(one => one.id === id))
          this.removeExtension(id);
    }
    await Promise.all(
      wanted.map(async ({id, url, isBuiltin, isLoaded}) => {
        // Of the one that is there, whatever the new blocks say.
        const address = (isLoaded ? this.#extensions.get(id)?.url : url) ?? (id === 'patching' ? PATCHING : null);
        try {
          if (!isLoaded && !isBuiltin && !url) throw problem('unknown', {id});
          // Nobody is asked about what cannot be loaded.
          if (!isLoaded && url) demandAddress(url);
          const known = isOwn && address !== null ? this.answers.get(address) : undefined;
          const needsLeave = !known && address && (!isLoaded || (isProject && url) || runsCodeOfBlocks(address));
          // Nobody has done anything with what comes back as it was.
          if (known === false && isProject) throw refusalOf(id);
          if (needsLeave) await this.#demandLeave(id, address);
          if (address && (!isLoaded || isProject)) await this.#demandLeaveForOthers(id, address);
          if (isLoaded) return;
          if (url) await this.#loadAddress(url, true);
          else this.loadExtensionIdSync(id);
        } catch (error) {
          if (isLoaded && !isProject) throw error;
          this.removeExtension(id);
          log.error(`Extension "${id}" of the project is missing:`, error);
          failed.push({id, url, error});
        }
      })
    );
    // They came as their scripts arrived.
    const loaded = wanted.filter(({id, isLoaded}) => !isLoaded && this.isExtensionLoaded(id)).map(({id}) => id);
    if (loaded.length > 1)
      this.#setOrder([...[...this._loadedExtensions.keys()].filter(id => !loaded.includes(id)), ...loaded]);
    return failed;
  }

  async #loadScript(url: string, isFromProject: boolean, mayReplace: MayReplace): Promise<void> {
    const number = this.workerURLs.push(url) - 1;
    this.#runtime.setExternalCommunicationMethod('customExtensions', true);
    const mode = await this.securityManager.getSandboxMode(url, isFromProject);
    const address = await this.securityManager.rewriteExtensionURL(url);
    const isInPage = mode === 'unsandboxed';
    // There the page loads the script itself. In a plain browser nobody could ask before it has followed the site.
    const isRead = !isInPage || mayReplace || (this.answerTo && !isOwnAddress(address));
    const reading = isRead ? this.#readScript(address, isInPage, mayReplace ? 'no-cache' : 'default') : null;
    const source = await this.patience.inTime(Promise.resolve(reading), this.patience.script, () =>
      problem('unfinished', {url: shownAddress(url)})
    );
    if (isInPage) {
      // A page that has run the script before may keep it as it was, and takes none of its names a second time.
      const isNext = mayReplace && this.workerURLs.indexOf(url) < number;
      const instances = await load(address, this.vm, undefined, isNext ? source : null);
      const described = settleAll(
        instances.map((instance, i) => (): [string, LoadedExtension] => [
          `unsandboxed.${number}.${i}`,
          {...describeInPage(instance, this.vm), url, source}
        ])
      );
      await this.#addAll(described, mayReplace);
    } else {
      await this.#loadSandboxed(address, number, {url, source}, mayReplace);
    }
  }

  /** What one script has registered. */
  async #addAll(
    described: ReadonlyArray<[service: string, extension: LoadedExtension]>,
    mayReplace: MayReplace
  ): Promise<void> {
    const isKnown = ({info: {id}}: LoadedExtension): boolean => Boolean(this.#extensions.get(id)?.url);
    const known = mayReplace ? described.filter(([, extension]) => isKnown(extension)) : [];
    const names = known.map(([, {info}]) => String(formatIfDescriptor(info.name)));
    const isReplacing = !known.length || (await mayReplace!(names));
    const wanted = isReplacing ? described : described.filter(each => !known.includes(each));
    settleAll(
      wanted.map(
        ([service, extension]) =>
          () =>
            this.#add(service, extension, known.length > 0)
      )
    );
  }

  /**
   * The text of a script of another site: what such a script throws is told to nobody, unless it runs as the page's own.
   * Null when the site lets pages run the script, but not read it. If the page will do so, the user is asked all the same
   * where that leads.
   */
  async #readScript(address: string, isInPage: boolean, cache: RequestCache): Promise<string | null> {
    if (!/^https?:/i.test(address)) return null;
    const mode = isInPage && this.answerTo ? 'no-cors' : 'cors';
    try {
      const response = await this.#network.follow({...requestFor(address), mode, cache});
      return response.ok ? await response.text() : null;
    } catch (error) {
      if (error instanceof PermissionDenied) throw error;
      return null;
    }
  }

  /** The script at the address of a loaded extension: as it runs now, or else as it is there now. */
  async getSource(url: string): Promise<string> {
    const loaded = [...this.#extensions.values()].find(extension => extension.url === url);
    if (typeof loaded?.source === 'string') return loaded.source;
    const response = await this.fetchAllowed(url, {signal: AbortSignal.timeout(this.patience.script)});
    if (!response.ok) throw new Error(`Could not read custom extension source (${response.status}): ${url}`);
    return response.text();
  }

  async #loadSandboxed(address: string, number: number, {url, source}: Origin, mayReplace: MayReplace): Promise<void> {
    const {worker, extensions} = await this.#sandboxes.run(number, address, source, url);
    try {
      const described = settleAll(
        extensions.map(({service, info, calls}) => (): [string, LoadedExtension] => [
          service,
          {info: describeExtension(info, calls), calls, url, source, worker}
        ])
      );
      await this.#addAll(described, mayReplace);
    } finally {
      this.#endUnused(worker);
    }
  }

  /** One that is there already gives way, if it came from an address, to its next version. */
  #add(service: string, extension: LoadedExtension, isReplacing = false): void {
    const {info, url} = extension;
    const {id} = info;
    const [before, serviceBefore] = [this.#extensions.get(id), this._loadedExtensions.get(id)];
    if (before && !(isReplacing && before.url)) throw problem('present', {id});
    // Saved projects would find the editor's own one in its place.
    if (url && this.isBuiltinExtension(id)) throw problem('ownId', {id});
    try {
      this.#enter(service, extension);
    } catch (error) {
      this.dispatch.removeService(service);
      if (before) this.#enter(serviceBefore!, before);
      else this.#forget(id);
      throw error;
    }
    if (!before) return;
    // Scripts that run hold its blocks' functions, or those of a version before it: these all lead to the latest.
    for (const name of Object.keys(before.calls)) delete before.calls[name as keyof ExtensionCalls];
    Object.setPrototypeOf(before.calls, extension.calls);
    this.dispatch.removeService(serviceBefore!);
    this.#endUnused(before.worker);
  }

  #enter(service: string, extension: LoadedExtension): void {
    const {info, instance} = extension;
    if (instance) this.dispatch.setServiceSync(service, instance);
    this.#runtime.compilerRegisterExtension(info.id, instance);
    this._loadedExtensions.set(info.id, service);
    this.#extensions.set(info.id, extension);
    extension.shown = this.#textOf(info);
    this.#runtime._registerExtensionPrimitives(info);
  }

  /** Ends a sandbox whose extensions are all gone. */
  #endUnused(worker: SandboxedWorker | undefined): void {
    if (!worker || [...this.#extensions.values()].some(other => other.worker === worker)) return;
    this.#sandboxes.end(worker, new Error('The extension was removed'));
  }

  #forget(id: string): void {
    this.dispatch.removeService(this._loadedExtensions.get(id)!);
    this._loadedExtensions.delete(id);
    this.#extensions.delete(id);
    this.#runtime._unregisterExtensionPrimitives(id);
    this.#runtime.compilerRegisterExtension(id, undefined);
  }

  /** In the present language. Texts may also differ between the stage and sprites. */
  #textOf(info: ExtensionInfo): string {
    return JSON.stringify([this.vm.editingTarget?.isStage, info], (name, value) =>
      name === 'implementation' ? undefined : formatIfDescriptor(value)
    );
  }

  /** Asks one extension, or all, for their descriptions again: after a change of language, or of their own. */
  async refreshBlocks(id?: string): Promise<void> {
    const ids = id === undefined ? [...this._loadedExtensions.keys()] : [id];
    await Promise.all(
      ids.map(async each => {
        const extension = this.#extensions.get(each);
        if (!extension) return;
        try {
          const {instance, calls} = extension;
          const info = instance
            ? instance.getInfo()
            : (await this.#sandboxes.describe(this._loadedExtensions.get(each)!, calls as SandboxCalls)).info;
          const described = describeExtension(Object(info) === info ? {...info, id: each} : info, calls);
          const shown = this.#textOf(described);
          // A refresh costs all compiled scripts, and every choice of a sprite asks for one.
          if (shown === extension.shown) return;
          Object.assign(extension, {info: described, shown});
          this.#runtime._refreshExtensionPrimitives(described);
        } catch (error) {
          log.error(`Extension "${each}" could not be refreshed:`, error);
        }
      })
    );
  }

  reorderExtension(from: number, to: number): void {
    this.points.reorder.run(from, to);
  }

  #reorder(from: number, to: number): void {
    const ids = [...this._loadedExtensions.keys()];
    if (!ids[from]) return;
    ids.splice(to, 0, ...ids.splice(from, 1));
    this.#setOrder(ids);
  }

  #setOrder(ids: string[]): void {
    if ([...this._loadedExtensions.keys()].every((id, i) => id === ids[i])) return;
    const services = new Map(this._loadedExtensions);
    this._loadedExtensions.clear();
    for (const id of ids) this._loadedExtensions.set(id, services.get(id)!);
    this.#runtime._setExtensionOrder(ids);
  }

  removeExtension(id: string): void {
    this.points.remove.run(id);
  }

  #remove(id: string): void {
    const extension = this.#extensions.get(id);
    if (!extension) return;
    const {instance, url, worker} = extension;
    this.#forget(id);
    if (!url) instance.dispose?.();
    this.#endUnused(worker);
  }
}

const hasBlocksOf = (id: string, {targets}: Runtime): boolean =>
  targets.some(({blocks}) => extensionsOf(blocks._blocks).includes(id));

const refusalOf = (id: string): Error => new PermissionDenied(`Permission to load extension denied: ${id}`);

function demandAddress(url: string): void {
  if (/^(https?|data|file|blob|[a-z]+-extensions):/i.test(url)) return;
  throw new Error(`Not the address of an extension: ${shownAddress(url)}`);
}

const requestFor = (url: string): FullRequest => ({url, method: 'GET', headers: [], body: null, credentials: 'omit'});

function describeInPage(instance: any, vm: VM): LoadedExtension {
  const calls: ExtensionCalls = {
    has: method => typeof instance[method] === 'function',
    call: (method, ...args) => instance[method](...args),
    press: method => instance[method](),
    menuItems: method => instance[method](vm.editingTarget?.id ?? null)
  };
  return {info: describeExtension(instance.getInfo(), calls), calls, instance};
}

/** Runs all, and answers what those give that succeed; throws what the first one threw only when none does. */
function settleAll<T>(steps: Array<() => T>): T[] {
  const errors: unknown[] = [];
  const values: T[] = [];
  for (const step of steps) {
    try {
      values.push(step());
    } catch (error) {
      errors.push(error);
    }
  }
  if (errors.length && errors.length === steps.length) throw errors[0];
  for (const error of errors) log.error('An extension could not be added:', error);
  return values;
}
