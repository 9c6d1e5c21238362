/*
 * Finds the page's texts in the language in use. A store holds the current translating function,
 * English at first; `followLocale` loads another catalogue when needed and replaces the function,
 * which `translate` and `useTranslation` then read. The language itself is derived anew at each
 * call of `currentLocale`.
 */
import {textSetting, useSetting} from '../../ui/preferences/setting';
import {ofOpener} from '../page/opener';
import {Store} from '../page/store';
import english from './en.json';

type Catalogue = Record<string, Record<string, string>>;
type Texts = typeof english;
export type MessageId = {[Group in keyof Texts]: `${Group}.${keyof Texts[Group] & string}`}[keyof Texts];
export type Translate = (id: MessageId, values?: Record<string, string | number>) => string;

/** In the order in which people choose. */
export const languageNames = {en: 'English', 'zh-cn': '简体中文', 'zh-tw': '繁體中文'};
export type Locale = keyof typeof languageNames;

const loaders: Partial<Record<Locale, () => Promise<{default: Catalogue}>>> = {
  'zh-cn': () => import('./zh-cn.json'),
  'zh-tw': () => import('./zh-tw.json')
};
const chosenLocale = textSetting('P4.locale');
const isLocale = (code: string): code is Locale => Object.hasOwn(languageNames, code);

const translationIn =
  (catalogue: Catalogue): Translate =>
  (id, values = {}) => {
    const at = id.indexOf('.');
    const [group, key] = [id.slice(0, at), id.slice(at + 1)];
    // `||` lets an empty translation count as missing too: English steps in, and the id itself if
    // there is no text at all.
    const text = catalogue[group]?.[key] || (english as Catalogue)[group]?.[key] || id;
    // A place without a value stays visible as written: "{a} of {b}" with only `a: 1` becomes "1
    // of {b}".
    return text.replace(/\{(\w+)\}/g, (place, name) => (Object.hasOwn(values, name) ? String(values[name]) : place));
  };

const translation = new Store(translationIn(english));

/** In the page's language as it is now. Components take `useTranslation`, which follows the language. */
export const translate: Translate = (id, values) => translation.get()(id, values);
export const useTranslation = (): Translate => useSetting(translation);

export function currentLocale(): Locale {
  const code = chosenLocale.get() ?? (ofOpener('locale') || navigator.language.toLowerCase());
  // The full code is tried before its first part: "zh-tw" fits at once, "en-us" becomes "en", and
  // "de-at" fits neither way and ends as "en".
  return [code, code.split('-')[0]].find(isLocale) ?? 'en';
}
export const useLocale = (): Locale => useSetting({get: currentLocale, subscribe: chosenLocale.subscribe});

export const chooseLocale = (locale: Locale): void => void chosenLocale.set(locale);

/** Shows the chosen language, now and whenever it changes. */
export async function followLocale(): Promise<void> {
  const show = async (): Promise<void> => {
    const locale = currentLocale();
    document.documentElement.lang = locale;
    const catalogue = (await loaders[locale]?.())?.default ?? english;
    // Another may have been chosen meanwhile.
    if (locale === currentLocale()) translation.set(translationIn(catalogue));
  };
  // Subscribed before the first catalogue is awaited, so a choice made during that loading is not
  // missed.
  chosenLocale.subscribe(() => void show());
  await show();
}
