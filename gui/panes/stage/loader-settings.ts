/*
 * Declares the stored choices for the loading screen and the check that turns a stored object into
 * complete settings. Entries with an unknown name or a value of the wrong type are dropped, and
 * the default takes their place.
 */
import {jsonSetting} from '../../../ui/preferences/setting';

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

const defaults: LoaderSettings = {
  showAnimation: true,
  showTitle: true,
  showStatus: true,
  showProgress: true,
  showDetail: true,
  showGithub: true,
  showQuotes: true,
  customQuotes: []
};

export const loaderSettings = jsonSetting('ov:loader-settings', defaults, stored => {
  // From {showTitle: 'no', showQuotes: false, old: 1} only showQuotes survives; showTitle is true
  // again through the spread below.
  const known = Object.entries(stored).filter(
    ([name, value]) =>
      Object.hasOwn(defaults, name) && (name === 'customQuotes' ? isTextList(value) : typeof value === 'boolean')
  );
  return {...defaults, ...Object.fromEntries(known)};
});

const isTextList = (value: unknown): boolean => Array.isArray(value) && value.every(item => typeof item === 'string');
