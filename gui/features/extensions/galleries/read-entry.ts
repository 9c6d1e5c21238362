import {isRecord} from '../../../../common/empty-record';
import type {Credit} from '../../../base/extension-catalogue/catalogue';

/** Fields of a gallery's document. Anybody may have written it: what has the wrong type counts as missing. */
export type Entry = Record<string, unknown>;

export const entriesOf = (list: unknown): Entry[] => (Array.isArray(list) ? list.filter(isRecord) : []);

export const textOf = (value: unknown): string | undefined => (typeof value === 'string' && value ? value : undefined);

/** The first of these fields that holds a text. */
export const firstText = (entry: Entry, ...names: string[]): string | undefined =>
  names.map(name => textOf(entry[name])).find(Boolean);

export function translationsOf(value: unknown): Record<string, string> {
  const texts = Object.entries(isRecord(value) ? value : {});
  return Object.fromEntries(texts.filter((pair): pair is [string, string] => textOf(pair[1]) !== undefined));
}

/** Only pages of the web become links. */
export const webAddressOf = (value: unknown): string | undefined =>
  typeof value === 'string' && URL.canParse(value) && /^https?:$/.test(new URL(value).protocol) ? value : undefined;

/** People are named by a text, or by a record with a name and perhaps a link. */
export function creditsOf(...lists: unknown[]): Credit[] {
  return lists
    .flatMap(list => (Array.isArray(list) ? list : []))
    .flatMap((credit): Credit[] => {
      const name = textOf(credit) ?? textOf(credit?.name);
      return name ? [{name, link: webAddressOf(credit?.link)}] : [];
    });
}

/** Undefined when it leads nowhere. */
export const resolveAddress = (value: string | null | undefined, base: string): string | undefined =>
  value && URL.canParse(value, base) ? new URL(value, base).href : undefined;
