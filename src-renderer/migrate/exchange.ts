import {toWebUrl} from '../../platform/desktop-runtime/addresses';

/** Where older versions kept what they stored, and where it goes. */
export const LEGACY_ORIGIN = toWebUrl('zp-legacy://.');

/** The page that holds the old data answers each request of a helper, which writes into the new origin. */
export type HelperRequest = {ready: true} | {next: IDBValidKey} | {done: true} | {error: string};
export type HelperAnswer =
  | {localStorage: Record<string, string>; keys: IDBValidKey[]}
  | {record: Record<string, unknown>};
