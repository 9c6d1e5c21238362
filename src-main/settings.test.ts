/*
 * Checks how the settings file is read, defaulted and written back, and which settings pages may
 * change. Most tests open settings of their own on a new folder; the last one uses the
 * application's shared settings, so its changes stay for whatever runs after it in this file.
 */
import {mkdtempSync, readFileSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {expect, test} from 'vitest';
import {userData} from './testing/sandbox';
import {getDesktopSettings, setDesktopSetting} from './desktop-settings';
import {downloadsFolder} from './platform-facts';
import {openSettings, Settings} from './settings';
import {useFakeDesktop} from './testing/fake-desktop';

function settingsWith(file?: string) {
  // A folder for each call keeps the files of two settings apart, even within one test.
  const folder = mkdtempSync(join(userData, 'settings-'));
  const path = join(folder, 'zp_config.json');
  if (file !== undefined) writeFileSync(path, file);
  return {settings: openSettings(folder), read: () => JSON.parse(readFileSync(path, 'utf8'))};
}

/**
 * No file and broken JSON end in the catch of readStored. The others parse, but have no object
 * under "v2", so they are read as the old flat form, which finds none of its names in them.
 */
const empty = [undefined, 'null', '{broken', '{"v2": null}', '{"v2": "text"}'];
test.each(empty)('a file that says nothing (%s) gives the defaults', file => {
  const {settings} = settingsWith(file);
  settings.locale = 'en';
  expect(settings).toMatchObject({
    updateChecker: 'stable',
    locale: 'en',
    ignoredUpdate: null,
    lastDirectory: downloadsFolder(),
    backgroundThrottling: true,
    bypassCORS: false,
    dataVersion: 0
  });
});

test('odd values read as their defaults', () => {
  // Switches that default to on are off for a stored false alone, so the text 'false' leaves them
  // on. Those that default to off need a stored true, so 1 is not enough.
  const v2 = {camera: '', backgroundThrottling: 'false', bypassCORS: 1, spellchecker: null};
  const {settings} = settingsWith(JSON.stringify({v2}));
  expect(settings).toMatchObject({camera: null, backgroundThrottling: true, bypassCORS: false, spellchecker: true});
});

test('values of a wrong type count as missing', () => {
  const texts = {desktopVersion: 1, electronVersion: {}, locale: 7, updateChecker: true, ignoredUpdate: 3, camera: [1]};
  const v2 = {...texts, lastDirectory: 5, dataVersion: '1', ignoredUpdateUntil: 'never', firstColor: 3};
  const {settings} = settingsWith(JSON.stringify({v2}));
  const {settings: fresh} = settingsWith();
  const keys = Object.keys(v2) as Array<keyof typeof v2>;
  // Compared with settings that have no file, so the defaults are not repeated here. For
  // firstColor, 3 becomes "3", which is no "#rrggbb".
  expect(keys.map(key => settings[key])).toEqual(keys.map(key => fresh[key]));
});

test('the old flat form is taken over, and written in the new one', async () => {
  // "other" is lost, because the flat form is copied name by name. Unknown members under "v2" are
  // kept, as the next test shows.
  const old = {locale: 'de', disable_update_checker: true, background_throttling: false, other: 1};
  const {settings, read} = settingsWith(JSON.stringify(old));
  settings.bypassCORS = true;
  await settings.save();
  // Only stored values are written; a default that was merely read does not get into the file.
  expect(read()).toEqual({v2: {locale: 'de', updateChecker: 'never', backgroundThrottling: false, bypassCORS: true}});
});

test('members of later versions survive a save', async () => {
  const {settings, read} = settingsWith('{"v2": {"fromTheFuture": [1]}}');
  settings.locale = 'zh-cn';
  await settings.save();
  expect(read()).toEqual({v2: {fromTheFuture: [1], locale: 'zh-cn'}});
});

test('pages change the eight settings that are theirs', async () => {
  useFakeDesktop().online = false;
  await setDesktopSetting('updateChecker', 'security');
  await setDesktopSetting('bypassCORS', true);
  // Opened anew from the disk, which proves that each change was saved and not just held in
  // memory.
  expect(openSettings(userData)).toMatchObject({updateChecker: 'security', bypassCORS: true});
  expect(getDesktopSettings()).toEqual({
    updateCheckerAllowed: true,
    isOnline: false,
    updateChecker: 'security',
    microphone: null,
    camera: null,
    backgroundThrottling: true,
    bypassCORS: true,
    spellchecker: true,
    exitFullscreenOnEscape: true,
    cloudExtensions: true
  });
  // 'locale' is a setting but not one for pages, 'isOnline' is reported but cannot be set, and
  // 'toString' would be found on any plain object by a careless lookup.
  for (const key of ['locale', 'isOnline', 'toString']) {
    await expect(setDesktopSetting(key, 'x')).rejects.toThrow(`Unknown desktop setting: ${key}`);
  }
  expect(Settings.locale).toBe('en');
});
