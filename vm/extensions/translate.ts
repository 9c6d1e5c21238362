/*
 * Builds a translate function that looks a message up in a table of texts and formats it with the
 * given values. The table belongs to one function and is replaced as a whole by `setup`. The
 * language is asked for at each call, so a change of it shows in the next text.
 */
import {IntlMessageFormat} from 'intl-messageformat';

export type Translations = Record<string, Record<string, string>>;
export interface Translate {
  (message: string | {id?: string; default: string; description?: string}, values?: Record<string, unknown>): string;
  /** Takes language codes to texts by message id. */
  setup(translations?: Translations | null): void;
  readonly language: string;
}

/** The `translate` of an extension: texts in the editor's language. */
export function createTranslate(language: () => string): Translate {
  let table: Translations = {};

  const translate = (message: unknown, values: Record<string, unknown> = {}): string => {
    const isText = typeof message === 'string';
    if (!isText && (typeof message !== 'object' || message === null))
      throw new Error('unsupported data type in translate()');
    // A plain string is its own default text and has no id.
    const {id, default: text} = isText
      ? ({default: message} as {id?: string; default: string})
      : (message as {id?: string; default: string});
    const locale = language();
    // Without an id the key is the text after an underscore: "Hello" is looked up as "_Hello". A
    // message missing from the chosen language falls back to its default text, not to a wider
    // language.
    const found = textsFor(table, locale)[id || `_${text}`] ?? text;
    return String(
      new IntlMessageFormat(found, locale, undefined, {ignoreTag: true}).format(values as Record<string, string>)
    );
  };
  // A getter, because `Object.assign` would store the language of this moment.
  return Object.defineProperty(
    Object.assign(translate, {
      setup: (translations?: Translations | null) => {
        if (translations) table = translations;
      }
    }),
    'language',
    {get: language}
  ) as unknown as Translate;
}

/** Those of the language itself, else of the closest one: "pt-br", then "pt". */
function textsFor(table: Translations, locale: string): Record<string, string> {
  // Without `Math.max` a name that has no hyphen would lose one letter at a time, "pt" then "p",
  // instead of ending the loop.
  for (let name = locale.toLowerCase(); name; name = name.slice(0, Math.max(0, name.lastIndexOf('-')))) {
    const language = Object.keys(table).find(key => key.toLowerCase().replace('_', '-') === name);
    if (language) return table[language];
  }
  return {};
}
