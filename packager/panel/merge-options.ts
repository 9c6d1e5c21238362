import {isRecord} from '../../common/empty-record';
import {mainEnvironments, otherEnvironments} from './environments';

/** A record with names as keys, unlike a list or an image. */
const isNamed = (value: unknown): value is Record<string, unknown> => isRecord(value) && !(value instanceof Blob);

const kindOf = (value: unknown): string =>
  Array.isArray(value) ? 'list' : value === null || value instanceof Blob ? 'image' : typeof value;

/** The texts that are one of a few. Another version's may be unknown here. */
const choices: Record<string, readonly string[]> = {
  target: [...mainEnvironments, ...otherEnvironments].flat(),
  resizeMode: ['preserve-ratio', 'stretch', 'dynamic-resize'],
  'loadingScreen.imageMode': ['normal', 'stretch'],
  'app.windowMode': ['window', 'maximize', 'fullscreen'],
  'app.escapeBehavior': ['unfullscreen-only', 'exit-only', 'unfullscreen-or-exit', 'nothing'],
  'app.windowControls': ['default', 'frameless'],
  'cloudVariables.mode': ['ws', 'local', '', 'custom'],
  'cursor.type': ['auto', 'none', 'custom'],
  'steamworks.onError': ['ignore', 'warning', 'error']
};

/**
 * The stored or imported settings, completed from the defaults. What has another type than the default, or is no
 * choice, counts as missing. Records that the user's project names, such as that of the cloud variables, keep further entries.
 */
export function merge<Options extends object>(given: unknown, defaults: Options): Options {
  return mergeValue(given, defaults, []) as Options;
}

/** Holds one entry for each cloud variable. */
const OPEN_RECORD = 'cloudVariables.custom';

function mergeValue(given: unknown, fallback: unknown, path: string[]): unknown {
  if (!isNamed(fallback)) {
    if (kindOf(given) !== kindOf(fallback)) return fallback;
    if (choices[path.join('.')]?.includes(given as string) === false) return fallback;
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
