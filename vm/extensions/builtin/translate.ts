/*
 * Translates text by asking a web service and remembers the answers, so that a repeated block
 * needs no second request. getTranslate first settles the cases that need no service, then looks
 * among the known answers and only then turns to #ask. A failed request gives back the text as it
 * was and is not remembered, so the next run asks again.
 */
import {Cast} from '../../../common/cast';
import {getMessageLocale} from '../../../common/format-descriptor';
import {vmLog as log} from '../../../common/logger';
import type {BlockArguments} from '../../blocks/block-package';
import {fetchWithTimeout} from '../../engine/fetch-with-timeout';
import {blocksOf, choice, icons, message, plainMenu, words} from './description';
import {findLanguage, languageItems, languageName} from './languages';

const languages = [
  'am',
  'ar',
  'az',
  'be',
  'bg',
  'ca',
  'cs',
  'cy',
  'da',
  'de',
  'el',
  'en',
  'eo',
  'es',
  'et',
  'eu',
  'fa',
  'fi',
  'fr',
  'ga',
  'gd',
  'gl',
  'he',
  'hr',
  'hu',
  'id',
  'is',
  'it',
  'ja',
  'km',
  'ko',
  'ku',
  'la',
  'lt',
  'lv',
  'mi',
  'mn',
  'nb',
  'nl',
  'pl',
  'pt',
  'ro',
  'ru',
  'sk',
  'sl',
  'sr',
  'sv',
  'th',
  'tr',
  'uk',
  'vi',
  'zh-cn',
  'zh-tw',
  'zu'
];
const TIMEOUT = 10000;
const translateIcons = icons(
  '<path d="M4 5h18v17H4Z"/><path d="M18 18h18v17H18Z" stroke="#0fbd8c" stroke-width="2"/>' +
    '<path d="M8 11h10M13 8v3c0 4-3 6-5 7M10 13c1 3 4 5 7 5" stroke="#0fbd8c" stroke-width="1.700" fill="none"/>' +
    '<path d="m23 31 4-10 4 10M24.500 28h5" stroke="#0fbd8c" stroke-width="1.900" fill="none"/>'
);

export class TranslateExtension {
  /** Of a service that answers {"result": text} for the queries "language" and "text". Without one, texts stay as they are. */
  static serviceAddress = '';

  /**
   * Filled by #ask after a successful answer. Entries stay as long as the extension does.
   */
  readonly #known = new Map<string, string>();

  getInfo() {
    const {reporter} = blocksOf('translate');
    return {
      id: 'translate',
      name: message('translate.categoryName', 'Translate'),
      ...translateIcons,
      blocks: [
        reporter('getTranslate', 'translate [WORDS] to [LANGUAGE]', {
          WORDS: words('translate.defaultTextToTranslate', 'hello'),
          LANGUAGE: choice('languages', 'es')
        }),
        reporter('getViewerLanguage', 'language')
      ],
      menus: {languages: plainMenu(languageItems(languages))}
    };
  }

  getViewerLanguage(): string {
    return languageName(getMessageLocale());
  }

  getTranslate(args: BlockArguments): string | Promise<string> {
    const text = Cast.toString(args.WORDS);
    const language = findLanguage(languages, Cast.toString(args.LANGUAGE)) ?? 'en';
    // The NUL character keeps the two parts apart, as none of the language codes contains one.
    const key = `${language}\0${text}`;
    // No service needs to be asked about numbers and blanks.
    if (!TranslateExtension.serviceAddress || !/\p{L}/u.test(text)) return text;
    // A known answer is returned at once as a string, a new one as a promise. With ?? even a
    // remembered empty string counts as known.
    return this.#known.get(key) ?? this.#ask(key, language, text);
  }

  async #ask(key: string, language: string, text: string): Promise<string> {
    try {
      // URLSearchParams escapes the text, so an "&" or "=" in it cannot split the query.
      const query = new URLSearchParams({language, text});
      const response = await fetchWithTimeout(`${TranslateExtension.serviceAddress}?${query}`, {}, TIMEOUT);
      // fetch also fulfils its promise for statuses such as 404 or 500, so these have to be thrown
      // to end up in the catch below.
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      const {result} = await response.json();
      this.#known.set(key, String(result));
      return String(result);
    } catch (error) {
      log.warn('The text could not be translated:', error);
      return text;
    }
  }
}
