/*
 * Runs the start-up migration against a fake desktop that records questions, windows and the exit
 * code. The tests set the versions of the last run in Settings, call `migrate` and look at its
 * result, at the questions and at the settings file, which is deleted before each test. Settings
 * itself is not reset there, so a test has to assign the fields it depends on.
 */
import {existsSync, readFileSync, rmSync} from 'node:fs';
import {join} from 'node:path';
import {beforeEach, expect, test, vi} from 'vitest';
import {install, userData} from '../testing/sandbox';
import {useFakeDesktop} from '../testing/fake-desktop';
import {Settings} from '../settings';
import {isUnnecessaryLegacy, migrate} from './migrate';

install('src-bridges/migrate.js', '');
const file = join(userData, 'zp_config.json');
const current = {dataVersion: 3, desktopVersion: '2.1.0', electronVersion: '156.0.7204'};
const stored = () => JSON.parse(readFileSync(file, 'utf8')).v2;
let desktop: ReturnType<typeof useFakeDesktop>;
beforeEach(() => {
  rmSync(file, {force: true});
  desktop = useFakeDesktop();
});

test('a fresh install and an update are only noted', async () => {
  Object.assign(Settings, {dataVersion: 0, desktopVersion: null, electronVersion: null});
  expect(await migrate(true)).toBe(true);
  expect(stored()).toMatchObject(current);
  // Settings now holds the current versions, so the next call must return early; with the file
  // gone, a needless save would show.
  rmSync(file);
  expect(await migrate(false)).toBe(true);
  expect(existsSync(file)).toBe(false);
  // An unreadable version counts as 0.0.0 and thus as an update, which asks nothing.
  Object.assign(Settings, {desktopVersion: 'unreadable', electronVersion: '155.0.1'});
  expect(await migrate(false)).toBe(true);
  expect(stored()).toMatchObject(current);
  expect(desktop.questions).toEqual([]);
});

test.each([
  [{...current, dataVersion: 5}, 'S 5 -> 3'],
  [{...current, desktopVersion: '2.2.0-beta'}, 'D 2.2.0-beta -> 2.1.0'],
  [
    {dataVersion: 4, desktopVersion: '3.0.0', electronVersion: '157.0.0'},
    'S 4 -> 3, D 3.0.0 -> 2.1.0, E 157.0.0 -> 156.0.7204'
  ]
])('data of a later version (%j) is used only when the user insists', async (settings, facts) => {
  Object.assign(Settings, settings);
  // Without a queued answer the question comes back as leaving, and nothing is saved. The 1 pushed
  // below is the second button, to continue.
  expect(await migrate(false)).toBe(false);
  expect(existsSync(file)).toBe(false);
  expect(desktop.questions[0].detail).toContain(`(Debug info: ${facts})`);
  desktop.answers.push(1);
  expect(await migrate(false)).toBe(true);
  expect(stored()).toMatchObject(current);
});

test('a browser older than the one before is named as what is older', async () => {
  Object.assign(Settings, {...current, electronVersion: '157.0.1'});
  expect(await migrate(false)).toBe(false);
  expect(desktop.questions[0].detail).toMatch(/now version 156\.0\.7204, and the last time it was 157\.0\.1/);
  // Leaving here opens no page, unlike the warnings that go through `wantsToLeave`.
  expect(desktop.outside).toEqual([]);
  desktop.answers.push(1);
  expect(await migrate(false)).toBe(true);
  expect(stored()).toMatchObject(current);
});

test('old data goes through the migration window, whatever its end', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  Object.assign(Settings, {...current, dataVersion: 2});
  // Not awaited, since it ends only with the window. Nothing before the window waits on this path,
  // so it is open once the call returns.
  const migrated = migrate(false);
  expect(desktop.windows[0].call('getInfo')).toMatchObject({oldDataVersion: 2, locale: 'en'});
  await desktop.windows[0].call('done');
  expect(await migrated).toBe(true);
  expect(stored().dataVersion).toBe(3);
  expect(desktop.exitCode).toBeUndefined();

  Settings.dataVersion = 1;
  void migrate(false);
  desktop.windows[1].close();
  expect(desktop.exitCode).toBe(1);

  Settings.dataVersion = 1;
  const continued = migrate(false);
  Settings.save = async () => {
    throw new Error('full');
  };
  // The failed save leaves `migrate` waiting; `continueAnyways` lets it go on.
  await expect(desktop.windows[2].call('done')).rejects.toThrow('full');
  await desktop.windows[2].call('continueAnyways');
  expect(await continued).toBe(true);
  expect(desktop.questions[0].message).toBe('If any of your data is missing, please contact us at help@ovelt.test.');
});

test('builds for old systems are told from their runtime and the kernel', () => {
  // For Windows and runtime 22 the limit is kernel 10: '10.0.19045' gives 10 and reaches it,
  // '6.1.7601' gives 6 and does not.
  expect(isUnnecessaryLegacy('win32', '22.3.27', '10.0.19045')).toBe(true);
  expect(isUnnecessaryLegacy('win32', '22.3.27', '6.1.7601')).toBe(false);
  expect(isUnnecessaryLegacy('darwin', '32.1.0', '20.6.0')).toBe(true);
  expect(isUnnecessaryLegacy('linux', '22.3.27', '10.0.0')).toBe(false);
});
