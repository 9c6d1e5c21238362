import {useSyncExternalStore} from 'react';
import {getLocalStorageItem, removeLocalStorageItem, setLocalStorageItem} from './local-storage';
import {notifyLocalChange} from './settings-cloud-sync';

export interface SettingOptions<T> {
  /** Under this key it is stored. */
  key: string;
  default: T;
  /** In place of the default, while nothing is stored here: what earlier versions stored elsewhere. */
  earlier?(): T | undefined;
  /** Anything can stand in the storage: what is no value of this setting gives the default. */
  read(text: string): T;
  /** `String` when absent. */
  write?(value: T): string;
  /** Follows the user's account to other machines. */
  isCarried?: boolean;
  /** The window event that tells others of a change. */
  event?: string;
  /** Comes with the event. */
  detail?(value: T): unknown;
}

/** Hears every change: those of this page (`isOwn`) and those of other windows. */
export type SettingListener<T> = (value: T, isOwn: boolean) => void;

/** One choice of the user. Every setting is made by `setting`, in a file of the feature that it belongs to. */
export interface Setting<T> extends Readonly<SettingOptions<T>> {
  get(): T;
  /** Whether the user has chosen anything yet. */
  isStored(): boolean;
  /**
   * False when the storage refuses; then the old value holds. The account need not hear of what came from it, or from
   * a theme that it carries.
   */
  set(value: T, tellsAccount?: boolean): boolean;
  /** Back to the default, which may change with later versions. */
  reset(tellsAccount?: boolean): void;
  subscribe(listener: SettingListener<T>): () => void;
}

const settings = new Map<string, Setting<any>>();

/** Every setting that the page has loaded, by key. */
export const allSettings = (): ReadonlyMap<string, Setting<any>> => settings;

export function setting<T>(options: SettingOptions<T>): Setting<T> {
  const {key, event, isCarried = false} = options;
  const listeners = new Set<SettingListener<T>>();
  let known: {text: string; value: T} | null = null;
  // The same text gives the same value, so that components see when nothing has changed.
  const get = (): T => {
    const text = getLocalStorageItem(key);
    if (text === null) return options.earlier?.() ?? options.default;
    if (known?.text !== text) known = {text, value: options.read(text)};
    return known.value;
  };
  const tell = (isOwn: boolean): void => {
    const value = get();
    for (const listener of [...listeners]) listener(value, isOwn);
  };
  const changed = (tellsAccount: boolean): void => {
    if (isCarried && tellsAccount) notifyLocalChange();
    tell(true);
    if (event) window.dispatchEvent(new CustomEvent(event, {detail: options.detail?.(get())}));
  };
  const onStorage = (change: StorageEvent): void => {
    if (change.key === key || change.key === null) tell(false);
  };
  const made: Setting<T> = {
    ...options,
    get,
    isStored: () => getLocalStorageItem(key) !== null,
    set(value, tellsAccount = true) {
      const isKept = setLocalStorageItem(key, (options.write ?? String)(value));
      if (isKept) changed(tellsAccount);
      return isKept;
    },
    reset(tellsAccount = true) {
      removeLocalStorageItem(key);
      changed(tellsAccount);
    },
    subscribe(listener) {
      if (listeners.size === 0) window.addEventListener('storage', onStorage);
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (listeners.size === 0) window.removeEventListener('storage', onStorage);
      };
    }
  };
  settings.set(key, made);
  return made;
}

/** A switch that is stored as "true" or "false". */
export const switchSetting = (
  key: string,
  isOn: boolean,
  more: Partial<SettingOptions<boolean>> = {}
): Setting<boolean> =>
  setting({key, default: isOn, read: text => text === 'true' || (text !== 'false' && isOn), ...more});

/** A text of which everything has a meaning; null while there is none. */
export const textSetting = (key: string, more: Partial<SettingOptions<string | null>> = {}): Setting<string | null> =>
  setting<string | null>({key, default: null, read: text => text, ...more});

/** A value that is stored as JSON. What cannot be parsed, or is none of the setting's values, gives the default. */
export const jsonSetting = <T>(
  key: string,
  initial: T,
  read: (stored: any) => T,
  more: Partial<SettingOptions<T>> = {}
): Setting<T> =>
  setting({
    key,
    default: initial,
    read(text) {
      try {
        return read(JSON.parse(text) ?? initial);
      } catch {
        return initial;
      }
    },
    write: JSON.stringify,
    ...more
  });

/** The value as it is now, in whatever window it was changed. */
export const useSetting = <T>({get, subscribe}: {get(): T; subscribe(listener: () => void): () => void}): T =>
  useSyncExternalStore(subscribe, get);
