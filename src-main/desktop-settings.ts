/*
 * Lets pages read and change the desktop settings through the bridge. The table `changeable`
 * decides both which keys a page may touch and what follows a change. A new value goes into the
 * shared `Settings` object first, then takes effect, then is saved; if saving fails, the old value
 * goes the same way back.
 */
import type {PageLink} from '../platform/desktop-runtime';
import type {ChangeableDesktopSettings, DesktopSettings} from '../common/desktop-bridge';
import {addresses} from './addresses';
import {desktop} from './desktop';
import {Settings} from './settings';
import {setTheme} from './theme';
import {isUpdateCheckerAllowed} from './update-check';
import {AbstractWindow} from './windows/abstract-window';

type Key = keyof ChangeableDesktopSettings;

/** The settings that pages may change, and what a change does at once. */
const changeable: Record<Key, null | (() => void | Promise<void>)> = {
  updateChecker: null,
  microphone: null,
  camera: null,
  backgroundThrottling: AbstractWindow.settingsChanged,
  bypassCORS: () => desktop().watchResponses(Settings.bypassCORS),
  spellchecker: AbstractWindow.settingsChanged,
  exitFullscreenOnEscape: AbstractWindow.settingsChanged,
  cloudExtensions: null
};

export function getDesktopSettings(): DesktopSettings {
  // Reads the keys from `changeable`, so a setting added there reaches the pages too.
  const values = Object.fromEntries((Object.keys(changeable) as Key[]).map(key => [key, Settings[key]]));
  return {
    ...(values as unknown as ChangeableDesktopSettings),
    updateCheckerAllowed: addresses.desktopSite !== '' && isUpdateCheckerAllowed(),
    isOnline: desktop().isOnline()
  };
}

/** Resolves when the settings file is written. When it cannot be, the old value holds. */
export async function setDesktopSetting(key: string, value: unknown): Promise<void> {
  // `hasOwn` and not `in`, which would accept inherited names such as `toString`.
  if (!Object.hasOwn(changeable, key)) throw new Error(`Unknown desktop setting: ${key}`);
  const before = Settings[key as Key];
  await put(key as Key, value);
  try {
    await Settings.save();
  } catch (error) {
    // Through `put` again, so that the effect of the new value is undone along with the value.
    await put(key as Key, before);
    throw error;
  }
}

async function put(key: Key, value: unknown): Promise<void> {
  Object.assign(Settings, {[key]: value});
  try {
    // After the assignment, because an effect may read `Settings`, as `bypassCORS` does. A failure
    // is logged and the value still gets saved.
    await changeable[key]?.();
  } catch (error) {
    console.error('Failed to apply desktop setting:', key, error);
  }
}

/** What every page with the editor's bridge may ask for. */
export function serveDesktopSettings(page: PageLink): void {
  page.answer('theme', setTheme);
  page.answerHeld('getDesktopSettings', getDesktopSettings);
  page.answer('setDesktopSetting', setDesktopSetting);
}
