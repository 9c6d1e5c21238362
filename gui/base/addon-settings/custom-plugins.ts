/*
 * Keeps the addons that the user has added, in memory and in local storage, and hands out their
 * manifests and entry functions. `refreshFromDB` fills the list, so until it has run the lookups
 * know only what was added on this page. Changes go to the map first, then `#save` writes the
 * whole list and emits "changed". Source is evaluated only when `getEntry` asks for it.
 */
import {EventEmitter} from '../../../common/event-emitter';
import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {getLocalStorageItem} from '../../../ui/preferences/local-storage';
import type {AddonManifest} from './manifest';
import {normaliseManifest} from './plugin-manifest';

const STORAGE_KEY = 'ovelt:customPlugins';
export const CUSTOM_PREFIX = 'custom-';
const ALPHABET = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_-';

export interface Plugin {
  id: string;
  manifest: AddonManifest;
  /** The whole source, as it was imported. */
  code: string;
  /** The user has agreed that it may run. */
  trusted: boolean;
}

/** Addons that the user has added. They run like those that the editor brings. */
export class CustomPlugins {
  readonly events = new EventEmitter<{changed: []; removed: [id: string]}>();
  #plugins = new Map<string, Plugin>();
  /**
   * Evaluated entries, each with the code it came from, so that other code under the same id is
   * noticed.
   */
  #entries = new Map<string, {code: string; entry: unknown}>();

  /** Reads the list again, as another page may have changed it. */
  async refreshFromDB(): Promise<void> {
    let stored: unknown = null;
    try {
      stored = JSON.parse(getLocalStorageItem(STORAGE_KEY) ?? '[]');
    } catch {
      // Then there are none.
    }
    // Text that is no JSON, a value that is no list and single entries of the wrong shape are
    // dropped without an error.
    const plugins = Array.isArray(stored) ? stored.filter(isPlugin) : [];
    // Manifests are normalised again, as the stored text may hold anything. Only a stored `true`
    // counts as agreement. No event is emitted here.
    this.#plugins = new Map(
      plugins.map(({id, manifest, code, trusted}) => [
        id,
        {id, manifest: normaliseManifest(manifest), code, trusted: trusted === true}
      ])
    );
  }

  /** Fails where there is no room for it: the editor's page would never hear of the plugin. */
  async add(manifest: object, code: string, trusted: boolean): Promise<string> {
    // The alphabet has 64 characters, so the low six bits of a byte pick one, all equally likely:
    // 200 & 63 is 8, which gives "8". Eight bytes make eight characters behind the prefix.
    const id =
      CUSTOM_PREFIX + Array.from(crypto.getRandomValues(new Uint8Array(8)), byte => ALPHABET[byte & 63]).join('');
    this.#plugins.set(id, {id, manifest: normaliseManifest(manifest), code, trusted: Boolean(trusted)});
    if (!this.#save()) {
      // Takes the plugin out of memory again, so that this page does not show one that was not
      // stored. Listeners hear "changed", "removed" and "changed" before the error arrives.
      await this.remove(id);
      throw new Error(pageText({id: 'vn.plugins.noRoom', defaultMessage: 'There is no room left to store it.'}));
    }
    return id;
  }

  async remove(id: string): Promise<void> {
    if (!this.#plugins.delete(id)) return;
    this.#entries.delete(id);
    // The plugin is gone from the map by now but still in storage; listeners that look it up find
    // nothing.
    this.events.emit('removed', id);
    this.#save();
  }

  async setTrusted(id: string, trusted: boolean): Promise<void> {
    const plugin = this.#plugins.get(id);
    if (!plugin) return;
    plugin.trusted = Boolean(trusted);
    this.#save();
  }

  /** The same as an addon's own file of resources. */
  async getEntry(id: string): Promise<{resources: Record<string, unknown>}> {
    // Does not look at `trusted`: whoever runs the entry has to ask `isTrusted` first.
    const plugin = this.#plugins.get(id);
    if (!plugin) throw new Error(`Unknown custom plugin: ${id}`);
    const {
      code,
      manifest: {css}
    } = plugin;
    let known = this.#entries.get(id);
    // Evaluates once per source, so repeated calls get the same function. The parser is loaded
    // only when it is needed.
    if (known?.code !== code) {
      const {parsePluginSource} = await import('./parse-plugin');
      known = {code, entry: parsePluginSource(code).entry};
      this.#entries.set(id, known);
    }
    // The names match the URLs that `normaliseManifest` puts into the manifest.
    return {resources: {'userscript.js': known.entry, ...(css && {'style.css': css})}};
  }

  getManifest = (id: string): AddonManifest | null => this.#plugins.get(id)?.manifest ?? null;
  isTrusted = (id: string): boolean => this.#plugins.get(id)?.trusted ?? false;
  isCustom = (id: string): boolean => this.#plugins.has(id);
  getIds = (): string[] => [...this.#plugins.keys()];
  /**
   * Leaves out the source, which can be long.
   */
  getAll = (): Array<Omit<Plugin, 'code'>> =>
    Array.from(this.#plugins.values(), ({id, manifest, trusted}) => ({id, manifest, trusted}));

  /**
   * False when storage refuses the text, for instance because it is full. "changed" is emitted
   * even then, since the list in memory has changed. Only `add` acts on the result.
   */
  #save(): boolean {
    let isSaved = true;
    try {
      localStorage.setItem(STORAGE_KEY, JSON.stringify([...this.#plugins.values()]));
    } catch (error) {
      guiLog.warn('[Custom Plugins] 持久化失败（localStorage）:', error);
      isSaved = false;
    }
    this.events.emit('changed');
    return isSaved;
  }
}

/**
 * Checks just what reading the list relies on; the manifest's contents are left to
 * `normaliseManifest`. The null check is needed because `typeof null` is "object" too.
 */
const isPlugin = (value: any): value is Plugin =>
  typeof value?.id === 'string' &&
  value.id.startsWith(CUSTOM_PREFIX) &&
  typeof value.code === 'string' &&
  typeof value.manifest === 'object' &&
  value.manifest !== null;

/** The plugins of this page. */
export const customPlugins = new CustomPlugins();
