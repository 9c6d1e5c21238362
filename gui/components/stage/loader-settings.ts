/*
 * Keeps the loading screen's choices as one JSON text in local storage. A read lays the stored
 * values over the defaults, and an update reads, merges and writes the whole object back, so
 * callers get complete settings.
 */
import {getLocalStorageItem, setLocalStorageItem} from '../../../ui/preferences/local-storage';

/** What the loading screen shows. */
export interface LoaderSettings {
  showAnimation: boolean;
  showTitle: boolean;
  showStatus: boolean;
  showProgress: boolean;
  showDetail: boolean;
  showGithub: boolean;
  showQuotes: boolean;
  /** In place of the built-in quotes, when there are any. */
  customQuotes: string[];
}

const KEY = 'ov:loader-settings';
const defaults: LoaderSettings = {
  showAnimation: true, showTitle: true, showStatus: true, showProgress: true, showDetail: true, showGithub: true,
  showQuotes: true, customQuotes: []
};

export function getLoaderSettings(): LoaderSettings {
  try {
    const stored: unknown = JSON.parse(getLocalStorageItem(KEY, '{}'));
    // A stored entry counts only if its name is a known setting and its type fits. With showTitle
    // stored as "no" and showQuotes as false, the text is dropped, so showTitle stays true while
    // showQuotes becomes false.
    const known = Object.entries(stored ?? {}).filter(([name, value]) => Object.hasOwn(defaults, name) &&
      (name === 'customQuotes' ? isTextList(value) : typeof value === 'boolean'));
    return {...defaults, ...Object.fromEntries(known)};
  } catch {
    return {...defaults};
  }
}

export function updateLoaderSettings(changes: Partial<LoaderSettings>): LoaderSettings {
  const settings = {...getLoaderSettings(), ...changes};
  setLocalStorageItem(KEY, JSON.stringify(settings));
  return settings;
}

export const resetLoaderSettings = (): LoaderSettings => updateLoaderSettings(defaults);

const isTextList = (value: unknown): boolean => Array.isArray(value) && value.every(item => typeof item === 'string');
