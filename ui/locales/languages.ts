import {textSetting} from '../preferences/setting';

/** The interface's languages by code, under the names that the settings show. */
export const supportedLocales: Readonly<Record<string, {name: string}>> = {
  en: {name: 'English'},
  'zh-cn': {name: '简体中文'},
  lzh: {name: '文言'}
};

/** The language tag whose plural and number rules a locale follows. */
export const formattingLocale = (locale: string): string => (locale === 'lzh' ? 'zh' : locale);

/** None of the languages is written from right to left. */
export const isRtlLocale = (_locale: string): boolean => false;

/** What the user has chosen; null follows the page's address and the browser. */
export const chosenLanguage = textSetting('zp:language');

/** The user's choice, else the page address's, else the browser's, else English. */
export function detectLocale(supported: readonly string[]): string {
  const stored = chosenLanguage.get();
  if (stored !== null && supported.includes(stored)) return stored;

  const browser = (globalThis.navigator?.language ?? '').toLowerCase();
  const [language] = browser.split('-');
  // Other regions and scripts read what there is in their language sooner than English.
  const candidate =
    [browser, language].find(code => supported.includes(code)) ??
    supported.find(code => code.startsWith(`${language}-`)) ??
    'en';

  const query = new URLSearchParams(globalThis.location?.search ?? '');
  const asked = [...query.getAll('locale'), ...query.getAll('lang')].find(Boolean)?.toLowerCase();
  return asked !== undefined && supported.includes(asked) ? asked : candidate;
}
