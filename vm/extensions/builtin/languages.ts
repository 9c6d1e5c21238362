import {getMessageLocale} from '../../../common/format-descriptor';

/** Chinese is told apart by its writing, not by where it is spoken. */
const writings: Record<string, string> = {'zh-cn': 'zh-Hans', 'zh-tw': 'zh-Hant'};

/** The language's name in the editor's own language, or in the given one. */
export function languageName(code: string, locale = getMessageLocale()): string {
  try {
    return (
      new Intl.DisplayNames([locale, 'en'], {type: 'language', languageDisplay: 'standard'}).of(
        writings[code] ?? code
      ) ?? code
    );
  } catch {
    return code;
  }
}

export function languageItems(codes: readonly string[]): Array<{text: string; value: string}> {
  return codes.map(value => ({text: languageName(value), value})).sort((a, b) => a.text.localeCompare(b.text));
}

/** A language by its code, or by its name in English, in itself or in the editor's language. */
export function findLanguage(codes: readonly string[], wanted: string): string | undefined {
  const text = wanted.trim().toLowerCase();
  return (
    codes.find(code => code === text) ??
    codes.find(code =>
      [languageName(code), languageName(code, 'en'), languageName(code, code)].some(name => name.toLowerCase() === text)
    ) ??
    codes.find(code => code.split('-')[0] === text.split('-')[0])
  );
}
