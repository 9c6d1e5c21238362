import {readFileSync} from 'node:fs';
import {join} from 'node:path';
import {writeFileAtomic} from './files/write-file-atomic';
import {downloadsFolder} from './platform-facts';
import {userDataFolder} from './user-data';

export interface SettingValues {
  /** The last data migration that was done. */
  dataVersion: number;
  /** Versions of the application and of the desktop runtime that ran last. */
  desktopVersion: string;
  electronVersion: string;
  locale: string;
  updateChecker: string;
  /** The update whose notice was put off, and until when, in seconds. */
  ignoredUpdate: string | null;
  ignoredUpdateUntil: number;
  camera: string | null;
  microphone: string | null;
  bypassCORS: boolean;
  /** Only ever set by hand, in the file. */
  forceGpuFlags: boolean;
  backgroundThrottling: boolean;
  /** Where the next file picker opens. */
  lastDirectory: string;
  spellchecker: boolean;
  exitFullscreenOnEscape: boolean;
  cloudExtensions: boolean;
  /** Paths of project files, by the marks that pages know them by. */
  markedFiles: Readonly<Record<string, string>>;
  /** Of an editor window until its page is drawn, "#rrggbb". Before the first one, what gui.html begins with. */
  firstColor: string;
}

export type SettingsFile = SettingValues & {save(): Promise<void>};

type Reader<T> = (stored: unknown) => T;
const text =
  <T extends string | null>(missing: T): Reader<string | T> =>
  stored =>
    typeof stored === 'string' && stored ? stored : missing;
const number: Reader<number> = stored => (typeof stored === 'number' ? stored : 0);
const onlyTrue: Reader<boolean> = stored => stored === true;
const unlessFalse: Reader<boolean> = stored => stored !== false;

/** What a stored value counts as. People edit the file by hand: a value of the wrong type counts as a missing one. */
const readers: {[K in keyof SettingValues]-?: Reader<SettingValues[K]>} = {
  dataVersion: number,
  desktopVersion: text('0.0.0'),
  electronVersion: text('0.0.0'),
  locale: text('en'),
  updateChecker: text('stable'),
  ignoredUpdate: text(null),
  ignoredUpdateUntil: number,
  camera: text(null),
  microphone: text(null),
  bypassCORS: onlyTrue,
  forceGpuFlags: onlyTrue,
  backgroundThrottling: unlessFalse,
  lastDirectory: stored => text(null)(stored) ?? downloadsFolder(),
  spellchecker: unlessFalse,
  exitFullscreenOnEscape: unlessFalse,
  cloudExtensions: unlessFalse,
  markedFiles: stored =>
    Object.fromEntries(
      Object.entries(Object(stored)).filter((entry): entry is [string, string] => typeof entry[1] === 'string')
    ),
  firstColor: stored => (/^#[\da-f]{6}$/.test(String(stored)) ? String(stored) : '#75c1c4')
};

/** Read once; members that this version does not know are kept and written back. */
export function openSettings(folder: string): SettingsFile {
  const path = join(folder, 'zp_config.json');
  const stored = readStored(path);
  const settings = {save: () => writeFileAtomic(path, JSON.stringify({v2: stored}, null, 2))} as SettingsFile;
  for (const key of Object.keys(readers) as Array<keyof SettingValues>) {
    Object.defineProperty(settings, key, {
      get: () => readers[key](stored[key]),
      set: value => {
        stored[key] = value;
      }
    });
  }
  return settings;
}

/** The application's settings. */
export const Settings: SettingsFile = openSettings(userDataFolder);

function readStored(path: string): Record<string, unknown> {
  try {
    const file = JSON.parse(readFileSync(path, 'utf8')) ?? {};
    return file.v2 && typeof file.v2 === 'object' ? file.v2 : fromFlatForm(file);
  } catch {
    return {};
  }
}

/** The file as versions before 1.9.0 wrote it. */
function fromFlatForm(old: Record<string, unknown>): Record<string, unknown> {
  const settings: Record<string, unknown> = {};
  if (typeof old.locale === 'string') settings.locale = old.locale;
  if (old.disable_update_checker === true) settings.updateChecker = 'never';
  if (old.bypass_cors === true) settings.bypassCORS = true;
  if (old.background_throttling === false) settings.backgroundThrottling = false;
  if (typeof old.last_accessed_directory === 'string') settings.lastDirectory = old.last_accessed_directory;
  return settings;
}
