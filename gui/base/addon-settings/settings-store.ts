/*
 * Keeps which addons are on and how they are set, in one record per addon that holds only what was
 * set explicitly. Reads fall back from there to the defaults for narrow windows and then to the
 * manifest. Setters check the value, change the record, save the whole store and dispatch an event
 * if the value differs. Another page's store comes in through setStore, which compares entries and
 * dispatches a second kind of event without saving. When the module loads, it creates one store
 * and fills it from localStorage or from the page's address.
 */
import {emptyRecord, isRecord, ownValue} from '../../../common/empty-record';
import {buildInfo} from '../../../ui/desktop/build-info';
import {pageText} from '../../../ui/locales/page-text';
import {getLocalStorageItem, setLocalStorageItem} from '../../../ui/preferences/local-storage';
import {addonManifests} from './addon-manifests';
import {CUSTOM_PREFIX, customPlugins, type CustomPlugins} from './custom-plugins';
import type {AddonManifest, AddonSetting, Condition} from './manifest';
import {checkSetting} from './setting-value';
import {migrate, VERSION} from './stored-settings';

/** What the user has chosen for an addon: "enabled", and settings by their id. */
export type AddonEntry = Record<string, unknown>;
export type AddonStore = Record<string, AddonEntry>;
export interface ExportedSettings {
  core: {lightTheme: boolean; version: string};
  addons: Record<string, {enabled: boolean; settings: Record<string, unknown>}>;
}
export interface SettingChange {
  addonId: string;
  settingId: string;
  /**
   * True for a setting that is not dynamic, and for switching off an addon without dynamicDisable.
   */
  reloadRequired: boolean;
  value: unknown;
}
export interface AddonChange {
  addonId: string;
  dynamicEnable: boolean;
  dynamicDisable: boolean;
}
interface StoreEvents {
  'setting-changed': SettingChange;
  'addon-changed': AddonChange;
}

export const STORAGE_KEY = 'zp:addons';
/**
 * Answers for unknown ids, so lookups find no settings and the addon counts as off.
 */
const noManifest: AddonManifest = {name: '', description: '', tags: []};

/** In a narrow window the palette hides itself unless the user decides otherwise. */
const NARROW = 900;
/**
 * Defaults, not choices: they are looked up at each read, so widening the window takes them back.
 */
const narrowDefaults: Record<string, AddonEntry> = {'hide-flyout': {enabled: true, toggle: 'category'}};

/** Which addons are on, and how they are set. Each page has one store, which others keep up to date. */
export class SettingsStore extends EventTarget {
  store: AddonStore = this.createEmptyStore();
  /** Configured by the page's address, and never saved. */
  remote = false;
  /** Records of addons that are not known here, or not yet. */
  #others: Record<string, unknown> = emptyRecord();

  constructor(readonly plugins: CustomPlugins) {
    super();
    // Saves at once, so that the choices of a removed plugin do not come back with the next read.
    plugins.events.on('removed', id => {
      delete this.store[id];
      this.saveToLocalStorage();
    });
  }

  createEmptyStore(): AddonStore {
    const store = emptyRecord<AddonEntry>();
    for (const id of addonManifests.keys()) store[id] = emptyRecord();
    return store;
  }

  /**
   * Storage that is empty or not valid JSON leaves the store as it is. It can be called again once
   * the plugin list has been read: ids that were set aside then move into the store.
   */
  readLocalStorage(): void {
    let stored: unknown;
    try {
      stored = JSON.parse(getLocalStorageItem(STORAGE_KEY) ?? 'null');
    } catch {
      return;
    }
    if (!isRecord(stored)) return;
    this.#others = emptyRecord();
    // Migration runs before the ids are sorted, since it can add entries for further addons.
    for (const [id, entry] of Object.entries(migrate(stored))) {
      if (id === '_' || id === 'version') continue;
      if (!this.#isKnown(id)) this.#others[id] = entry;
      else if (isRecord(entry)) this.store[id] = copyEntry(entry);
    }
  }

  saveToLocalStorage(): void {
    if (this.remote) return;
    const saved = emptyRecord<unknown>();
    saved._ = VERSION;
    for (const id of this.#ids()) {
      const entry = this.getAddonStorage(id);
      // An addon left entirely at its defaults leaves no trace in the document.
      if (Object.keys(entry).length) saved[id] = entry;
    }
    setLocalStorageItem(STORAGE_KEY, JSON.stringify({...saved, ...this.#others}));
  }

  /**
   * Gives out the live entry, creating it on first use, so setters change the store by changing
   * the result.
   */
  getAddonStorage(addonId: string): AddonEntry {
    if (!this.#isKnown(addonId)) throw new Error(`Unknown addon store: ${addonId}`);
    return (this.store[addonId] ??= emptyRecord());
  }

  getAddonManifest(addonId: string): AddonManifest {
    return addonManifests.get(addonId) ?? this.plugins.getManifest(addonId) ?? noManifest;
  }

  getAddonSettingObject(manifest: AddonManifest, settingId: string): AddonSetting | null {
    return manifest.settings?.find(({id}) => id === settingId) ?? null;
  }

  /** Addons that are not there are off. */
  getAddonEnabled(addonId: string): boolean {
    const {unsupported, enabledByDefault = false} = this.getAddonManifest(addonId);
    // Has to come before getAddonStorage, which throws for unknown ids. Being unsupported outranks
    // even a stored true.
    if (unsupported || !this.#isKnown(addonId)) return false;
    // A stored false is a choice and wins, since ?? passes over only null and undefined.
    return Boolean(this.getAddonStorage(addonId).enabled ?? narrowDefault(addonId, 'enabled') ?? enabledByDefault);
  }

  getAddonSetting(addonId: string, settingId: string): any {
    const setting = this.#settingOf(addonId, settingId);
    const entry = this.getAddonStorage(addonId);
    // Asks for the key, not the value, so a stored value counts whatever it is.
    return settingId in entry ? entry[settingId] : (narrowDefault(addonId, settingId) ?? setting.default);
  }

  getDefaultSettings(addonId: string): AddonEntry {
    return Object.fromEntries(
      (this.getAddonManifest(addonId).settings ?? []).map(setting => [setting.id, setting.default])
    );
  }

  /** Null gives the default back. */
  setAddonEnabled(addonId: string, enabled: boolean | null): void {
    const entry = this.getAddonStorage(addonId);
    const {enabledByDefault = false, dynamicDisable = false} = this.getAddonManifest(addonId);
    const before = this.getAddonEnabled(addonId);
    if (enabled !== null && typeof enabled !== 'boolean') throw new Error('Enabled value is invalid.');
    // Deleting, not storing the default, lets the addon follow the window's width and the manifest
    // again.
    if (enabled === null) delete entry.enabled;
    else entry.enabled = enabled;
    this.saveToLocalStorage();
    const value = enabled ?? enabledByDefault;
    if (value === before) return;
    // Switching on asks for no reload; switching off does unless the manifest sets dynamicDisable.
    this.#tell('setting-changed', {addonId, settingId: 'enabled', reloadRequired: !value && !dynamicDisable, value});
  }

  /** Null gives the default back. */
  setAddonSetting(addonId: string, settingId: string, given: unknown): void {
    const setting = this.#settingOf(addonId, settingId);
    const entry = this.getAddonStorage(addonId);
    const before = this.getAddonSetting(addonId, settingId);
    // A value that fails the check throws here, before the entry or the storage is touched. The
    // default is taken unchecked.
    const value = given === null ? setting.default : checkSetting(setting, given);
    if (given === null) delete entry[settingId];
    else entry[settingId] = value;
    this.saveToLocalStorage();
    if (value === before) return;
    this.#tell('setting-changed', {addonId, settingId, reloadRequired: !setting.dynamic, value});
  }

  applyAddonPreset(addonId: string, presetId: string): void {
    const preset = this.getAddonManifest(addonId).presets?.find(({id}) => id === presetId);
    if (!preset) throw new Error(`Unknown preset: ${presetId}`);
    // Settings that the preset leaves out go back to their defaults, stored as values like the
    // rest. Each setting is saved and told of on its own.
    for (const [id, value] of Object.entries({...this.getDefaultSettings(addonId), ...preset.values})) {
      this.setAddonSetting(addonId, id, value);
    }
  }

  resetAddon(addonId: string, resetsSwitch = false): void {
    for (const id of Object.keys(this.getAddonStorage(addonId))) {
      if (id !== 'enabled') this.#try(() => this.setAddonSetting(addonId, id, null));
      else if (resetsSwitch) this.setAddonEnabled(addonId, null);
    }
  }

  resetAllAddons(): void {
    // Going through the addons first tells listeners what changes. The new store below then drops
    // whatever the single resets left, such as settings unknown to the manifest.
    for (const id of this.#ids()) this.resetAddon(id, true);
    this.store = this.createEmptyStore();
    this.#others = emptyRecord();
    this.saveToLocalStorage();
  }

  /** Only the listed addons are on, and nothing is saved from now on. */
  parseUrlParameter(list: string): void {
    // Set first, because each setAddonEnabled below would otherwise write over the user's saved
    // choices.
    this.remote = true;
    const wanted = new Set(list.split(','));
    for (const id of addonManifests.keys()) this.setAddonEnabled(id, wanted.has(id));
  }

  /**
   * Writes the values in force, defaults included, for built-in addons only; plugins are left out.
   */
  export({theme}: {theme: {isDark(): boolean}}): ExportedSettings {
    return {
      core: {lightTheme: !theme.isDark(), version: `v1.0.0-zp-${buildInfo.commit}`},
      addons: Object.fromEntries(
        Array.from(addonManifests, ([id, {settings = []}]) => [
          id,
          {
            enabled: this.getAddonEnabled(id),
            settings: Object.fromEntries(settings.map(setting => [setting.id, this.getAddonSetting(id, setting.id)]))
          }
        ])
      )
    };
  }

  /** Errors are written for the user. What stands before a damaged place is applied. */
  import({addons}: ExportedSettings): void {
    if (!isRecord(addons)) {
      throw new Error(pageText({id: 'vn.addons.noSettings', defaultMessage: 'The file holds no addon settings.'}));
    }
    for (const [id, {enabled, settings}] of Object.entries(addons)) {
      if (!addonManifests.has(id)) continue;
      if (typeof enabled === 'boolean') this.setAddonEnabled(id, enabled);
      if (!isRecord(settings)) {
        throw new Error(
          pageText({id: 'vn.addons.settingsMissing', defaultMessage: 'The settings of “{id}” are missing.'}, {id})
        );
      }
      for (const [settingId, value] of Object.entries(settings))
        this.#try(() => this.setAddonSetting(id, settingId, value));
    }
  }

  /** Takes the store of another page, if that has the same addons. */
  setStoreWithVersionCheck({version, store}: {version: string; store: AddonStore}): void {
    if (version === buildInfo.commit) this.setStore(store);
  }

  setStore(store: AddonStore): void {
    // Both sources are needed: a removed plugin is only in the store, a new one may be only in the
    // list.
    for (const addonId of new Set([...Object.keys(this.store), ...this.plugins.getIds()])) {
      if (!this.#isKnown(addonId)) {
        if (!addonId.startsWith(CUSTOM_PREFIX)) continue;
        // Deleted before the event, so a listener that asks already finds the plugin off.
        delete this.store[addonId];
        this.#tell('addon-changed', {addonId, dynamicEnable: false, dynamicDisable: true});
        continue;
      }
      const before = this.store[addonId];
      // A plugin without choices may have no entry.
      const after = ownValue(store, addonId) ?? (this.plugins.isCustom(addonId) ? {} : null);
      // Compares as text, so the order of keys counts too. A plugin without an entry here gives
      // 'null' against '{}' and is therefore told of once.
      if (!isRecord(after) || JSON.stringify(before ?? null) === JSON.stringify(after)) continue;
      // A copy of its own, so later changes on the sending side do not reach this store.
      this.store[addonId] = copyEntry(structuredClone(after));
      const [wasOn, isOn] = [before?.enabled === true, after.enabled === true];
      const {dynamicDisable = false} = this.getAddonManifest(addonId);
      // Both flags are false when only a setting differs, and also when an addon without
      // dynamicDisable is switched off.
      this.#tell('addon-changed', {
        addonId,
        dynamicEnable: !wasOn && isOn,
        dynamicDisable: dynamicDisable && wasOn && !isOn
      });
    }
  }

  /**
   * Without a condition the answer is true. In a list one matching value is enough, while the
   * different settings must all match: {size: [1, 2], toolbar: 'show'} needs size at 1 or 2 and
   * toolbar at 'show'.
   */
  evaluateCondition(addonId: string, condition?: Condition): boolean {
    const {addonEnabled, settings} = condition ?? {};
    const manifest = this.getAddonManifest(addonId);
    const isOneOf = (wanted: unknown, test: (one: any) => boolean): boolean =>
      Array.isArray(wanted) ? wanted.some(test) : test(wanted);
    return (
      (addonEnabled === undefined || isOneOf(addonEnabled, id => this.getAddonEnabled(id))) &&
      Object.entries(settings ?? {}).every(
        ([id, wanted]) =>
          // A plugin may name a setting that it does not have.
          this.getAddonSettingObject(manifest, id) !== null &&
          isOneOf(wanted, value => this.getAddonSetting(addonId, id) === value)
      )
    );
  }

  /** Every change of one kind; the answer ends it. */
  listen<K extends keyof StoreEvents>(type: K, listener: (change: StoreEvents[K]) => void): () => void {
    // Kept in a constant, because removeEventListener needs the very function that was added.
    const hear = (event: Event): void => listener((event as CustomEvent<StoreEvents[K]>).detail);
    this.addEventListener(type, hear);
    return () => this.removeEventListener(type, hear);
  }

  #tell<K extends keyof StoreEvents>(type: K, detail: StoreEvents[K]): void {
    this.dispatchEvent(new CustomEvent(type, {detail}));
  }

  #isKnown(id: string): boolean {
    // For plugins the answer depends on their list, which may be read later than the store.
    return addonManifests.has(id) || this.plugins.isCustom(id);
  }

  #ids(): string[] {
    return [...addonManifests.keys(), ...this.plugins.getIds()];
  }

  #settingOf(addonId: string, settingId: string): AddonSetting {
    const setting = this.getAddonSettingObject(this.getAddonManifest(addonId), settingId);
    if (!setting) throw new Error(`Unknown setting: ${settingId}`);
    return setting;
  }

  /** Old and foreign files name settings that are gone. */
  #try(change: () => void): void {
    try {
      change();
    } catch {
      // The others still apply.
    }
  }
}

/**
 * A shallow copy. As a constant it has to stand above the creation of settingsStore, whose first
 * read uses it.
 */
const copyEntry = (entry: object): AddonEntry => Object.assign(emptyRecord<unknown>(), entry);

/** The page of the addons stands in a frame of the editor, whose width counts. */
function narrowDefault(addonId: string, settingId: string): unknown {
  const value = ownValue(narrowDefaults, addonId)?.[settingId];
  if (value === undefined || typeof window === 'undefined') return undefined;
  // A frame from another origin has a null frameElement, so there the page's own width is used.
  const {innerWidth} = window.frameElement ? window.parent : window;
  return innerWidth < NARROW ? value : undefined;
}

/** Of this page. */
export const settingsStore = new SettingsStore(customPlugins);

/**
 * An addons parameter that is present, even without a value, keeps the stored choices from being
 * read. Where there is no location, as outside a browser, it counts as absent.
 */
const listed = new URLSearchParams(globalThis.location?.search ?? '').get('addons');
if (listed === null) settingsStore.readLocalStorage();
else settingsStore.parseUrlParameter(listed);
