import {useSyncExternalStore} from 'react';
import {getLocalStorageItem, removeLocalStorageItem, setLocalStorageItem} from './local-storage';
import {notifyLocalChange} from './settings-cloud-sync';

export interface SettingOptions<T> {
  /** Under this key it is stored. */
  key: string;
  default: T;
  /** Anything can stand in the storage: what is no value of this setting gives the default. */
  read(text: string): T;
  /** `String` when absent. */
  write?(value: T): string;
  /** Follows the user's account to other machines. */
  isCarried?: boolean;
  /** The window event that tells others of a change. */
  event?: string;
}

/** Hears every change: those of this page (`isOwn`) and those of other windows. */
export type SettingListener<T> = (value: T, isOwn: boolean) => void;

/** One choice of the user. Every setting is made by `setting`, in a file of the feature that it belongs to. */
export interface Setting<T> extends Readonly<SettingOptions<T>> {
  get(): T;
  /** False when the storage refuses; then the old value holds. */
  set(value: T): boolean;
  /** Back to the default, which may change with later versions. */
  reset(): void;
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
    if (text === null) return options.default;
    if (known?.text !== text) known = {text, value: options.read(text)};
    return known.value;
  };
  const tell = (isOwn: boolean): void => {
    const value = get();
    for (const listener of [...listeners]) listener(value, isOwn);
  };
  const changed = (): void => {
    if (isCarried) notifyLocalChange();
    tell(true);
    if (event) window.dispatchEvent(new CustomEvent(event));
  };
  const onStorage = (change: StorageEvent): void => {
    if (change.key === key || change.key === null) tell(false);
  };
  const made: Setting<T> = {
    ...options,
    get,
    set(value) {
      const isStored = setLocalStorageItem(key, (options.write ?? String)(value));
      if (isStored) changed();
      return isStored;
    },
    reset() {
      removeLocalStorageItem(key);
      changed();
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
export const switchSetting = (key: string, isOn: boolean, more: Partial<SettingOptions<boolean>> = {}): Setting<boolean> =>
  setting({key, default: isOn, read: text => text === 'true' || (text !== 'false' && isOn), ...more});

/** The value as it is now, in whatever window it was changed. */
export const useSetting = <T>(of: Setting<T>): T => useSyncExternalStore(of.subscribe, of.get);
