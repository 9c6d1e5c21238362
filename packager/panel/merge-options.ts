import {isRecord} from '../../common/empty-record';

/** A record with names as keys, unlike a list or an image. */
const isNamed = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && !Array.isArray(value) && !(value instanceof Blob);

const kindOf = (value: unknown): string =>
  Array.isArray(value) ? 'list' : value === null || value instanceof Blob ? 'image' : typeof value;

/**
 * The stored or imported settings, completed from the defaults. What has another type than the default counts as
 * missing. Records that the user's project names, such as that of the cloud variables, keep further entries.
 */
export function merge<Options extends object>(given: unknown, defaults: Options): Options {
  return mergeValue(given, defaults, []) as Options;
}

/** Holds one entry for each cloud variable. */
const OPEN_RECORD = 'cloudVariables.custom';

function mergeValue(given: unknown, fallback: unknown, path: string[]): unknown {
  if (!isNamed(fallback)) {
    if (kindOf(given) !== kindOf(fallback)) return fallback;
    return Array.isArray(given) ? given.map(toAddress).filter(item => item !== undefined) : given;
  }
  if (!isNamed(given)) return fallback;
  const isOpen = path.join('.') === OPEN_RECORD;
  const more = isOpen
    ? Object.entries(given).filter(([name, mode]) => name !== '__proto__' && typeof mode === 'string')
    : [];
  const known = Object.entries(fallback).map(([key, value]) => [
    key,
    Object.hasOwn(given, key) ? mergeValue(given[key], value, [...path, key]) : value
  ]);
  return Object.fromEntries([...more, ...known]);
}

/** Earlier versions stored an extension as a record with its address. */
function toAddress(entry: unknown): string | undefined {
  if (!isRecord(entry)) return typeof entry === 'string' ? entry : undefined;
  return typeof entry.url === 'string' ? entry.url : '';
}
