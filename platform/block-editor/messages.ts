/*
 * Keeps the language in use and fills the library's message table, from which `translate` and
 * `resolveTexts` then read.
 */
import * as Blockly from 'blockly/core';
import * as libraryEnglish from 'blockly/msg/en';
import * as libraryChinese from 'blockly/msg/zh-hans';
import {NamedPoint} from '../../common/named-point';
import {xmlEscape} from '../../common/xml-escape';
import {en} from './messages/en';
import {libraryZhCn} from './messages/library-zh-cn';
import {zhCn} from './messages/zh-cn';

type Texts = [own: Record<string, string>, library: Record<string, string>];
const chinese: Texts = [zhCn, {...(libraryChinese as any), ...libraryZhCn}];

const tables: Record<string, Texts> = {
  en: [en, libraryEnglish as any],
  'zh-cn': chinese,
  lzh: chinese
};

export const language = {current: ''};

/** Languages without texts of their own show English blocks. */
export const localeChange = new NamedPoint((locale: string): void => {
  language.current = locale;
  const [own, library] = tables[locale.toLowerCase()] ?? tables.en;
  // Later tables win. The language's own texts come last, and English ones lie beneath, so a key
  // missing in a translation shows English instead of nothing.
  Blockly.setLocale({...libraryEnglish, ...library, ...en, ...own} as any);
});

export function translate(key: string, fallback: string): string {
  return Blockly.Msg[key] ?? fallback;
}

/** Puts texts of the language in use in place of references like "%{BKY_LOOKS_HELLO}". */
export function resolveTexts(toolbox: string): string {
  return toolbox.replace(/%\{BKY_(\w+)\}/g, (_, key: string) => xmlEscape(Blockly.Msg[key] ?? key));
}

// Fills the table on loading, so that texts can be looked up before the page chooses a language.
localeChange.run('en');
