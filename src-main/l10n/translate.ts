import {Settings} from '../settings';
import {en, type TextKey} from './en';
import {zhCn} from './zh-cn';

const translations: Readonly<Record<string, Partial<Record<TextKey, string>>>> = {'zh-cn': zhCn};

let locale = '';
let strings: Record<string, string> = {};

/** The first of the exact language and its main language that has texts; what it lacks stays English. */
export function loadTranslations(id: string): Record<string, string> {
  const found = [id, id.split('-')[0]].find(candidate => Object.hasOwn(translations, candidate));
  return {...en, ...(found && translations[found])};
}

export function updateLocale(id: string): void {
  locale = id;
  strings = loadTranslations(id);
}
updateLocale(Settings.locale);

/** A text in the current language, with the names in braces filled in. */
export function translate(key: TextKey, values: Record<string, string> = {}): string {
  return fillIn(tranlateOrNull(key) ?? key, values);
}

/** What is empty takes its sentence with it: not every build has an address to write to. */
export function fillIn(text: string, values: Record<string, string>): string {
  return Object.entries(values)
    .reduce((filled, [name, value]) => {
      const place = value ? `{${name}}` : new RegExp(`[^.。\\n]*\\{${name}\\}[^.。\\n]*[.。]?`);
      return filled.replace(place, () => value);
    }, text)
    .trim();
}

export const tranlateOrNull = (key: string): string | null => strings[key] || null;
export const getLocale = (): string => locale;
export const getStrings = (): Record<string, string> => strings;
