import {addonText} from '../gui/base/addon-settings/addon-texts';

/** A text of an addon's manifest in the page's language. */
export const manifestText = (addonId: string, key: string, english: string): string =>
  addonText(document.documentElement.lang, addonId, key) ?? english;
