/*
 * Compares the versions stored by the last run with those running now and decides whether the
 * program may go on. `migrate` first warns of an unsuitable build, then lets a first launch and an
 * unchanged program through, then asks about a downgrade, and at last has old data updated in a
 * window. A refusal returns false before the current versions are written, so the next start asks
 * again.
 */
import {existsSync} from 'node:fs';
import {release} from 'node:os';
import {join} from 'node:path';
import {addresses} from '../addresses';
import {runtimeVersion} from '../desktop';
import {translate} from '../l10n/translate';
import type {TextKey} from '../l10n/en';
import {askUser} from '../native-ui/prompts';
import {safelyOpenExternal} from '../native-ui/safely-open-external';
import {isTranslated} from '../platform-facts';
import {APP_NAME, build} from '../product';
import {Settings} from '../settings';
import {userDataFolder} from '../user-data';
import {compareVersions, isVersion} from '../versions';
import {MigrateWindow} from '../windows/migrate-window';

const {LATEST_VERSION} = MigrateWindow;

/** Builds on an old runtime for old systems, and the kernel from which on nobody needs them. */
const legacyBuilds = [
  {platform: 'win32', runtime: 22, kernel: 10},
  {platform: 'darwin', runtime: 26, kernel: 19},
  {platform: 'darwin', runtime: 32, kernel: 20},
  {platform: 'darwin', runtime: 37, kernel: 21}
];

/** The desktop runtime makes the folder "Cache" in every run, so this has to be asked before it starts. */
const isFirstLaunch = Settings.dataVersion !== LATEST_VERSION && !existsSync(join(userDataFolder, 'Cache'));

/** Brings the user's data up to date. False: the user would rather leave. */
export async function migrate(isFirst = isFirstLaunch): Promise<boolean> {
  if (isTranslated() && (await wantsToLeave('warning', 'arm-translation', {APP_NAME}))) return false;
  const isLegacy = build.zp_warn_legacy && isUnnecessaryLegacy();
  if (isLegacy && (await wantsToLeave('warning', 'unnecessary-legacy', {APP_NAME}))) return false;

  const {dataVersion} = Settings;
  const desktopVersion = storedVersion(Settings.desktopVersion);
  const electronVersion = storedVersion(Settings.electronVersion);
  const current = getCurrentVersions();
  if (isFirst) {
    await writeCurrentVersion();
    return true;
  }
  // Compares the raw values, not those from `storedVersion`, so that an unreadable version in
  // Settings does not pass as current and gets replaced.
  const isUnchanged =
    dataVersion === LATEST_VERSION &&
    Settings.desktopVersion === current.desktop &&
    Settings.electronVersion === current.runtime;
  if (isUnchanged) return true;

  // Later data or a later app last time means a downgrade. The details name only what differs:
  // with data 3 in both runs and only the app going from 2.2.0-beta to 2.1.0, they read 'D
  // 2.2.0-beta -> 2.1.0'.
  if (dataVersion > LATEST_VERSION || compareVersions(current.desktop, desktopVersion) < 0) {
    const debugInfo = [
      ...(dataVersion === LATEST_VERSION ? [] : [`S ${dataVersion} -> ${LATEST_VERSION}`]),
      ...(desktopVersion === current.desktop ? [] : [`D ${desktopVersion} -> ${current.desktop}`]),
      ...(electronVersion === current.runtime ? [] : [`E ${electronVersion} -> ${current.runtime}`])
    ].join(', ');
    const website = addresses.desktopSite.replace(/^https?:\/\//, '');
    if (await wantsToLeave('error', 'downgrade-warning', {APP_NAME, website, debugInfo})) return false;
  } else if (compareVersions(current.runtime, electronVersion) < 0) {
    // No update of ours would help.
    const answer = await askUser({
      kind: 'error',
      message: translate('older-browser.title'),
      detail: translate('older-browser.message', {APP_NAME, current: current.runtime, stored: electronVersion}),
      buttons: [translate('older-browser.exit'), translate('downgrade-warning.continue-anyways')]
    });
    if (answer === 0) return false;
  }
  // Old data goes to the window together with the function that marks it as current, so it is not
  // marked before the window runs. Later data that the user insists on takes the other branch and
  // is marked with LATEST_VERSION.
  if (dataVersion < LATEST_VERSION) await MigrateWindow.run(writeCurrentVersion);
  else await writeCurrentVersion();
  return true;
}

export function isUnnecessaryLegacy(
  platform: string = process.platform,
  runtime = runtimeVersion(),
  kernel = release()
): boolean {
  // Only the leading numbers count. On 'darwin', runtime '32.1.0' and kernel '20.6.0' give 32 and
  // 20, which fits the third row. The runtime has to be equal, the kernel at least as high.
  return legacyBuilds.some(
    b =>
      b.platform === platform && b.runtime === Number.parseInt(runtime, 10) && Number.parseInt(kernel, 10) >= b.kernel
  );
}

type Warning = 'arm-translation' | 'unnecessary-legacy' | 'downgrade-warning';

async function wantsToLeave(
  kind: 'warning' | 'error',
  texts: Warning,
  values: Record<string, string>
): Promise<boolean> {
  // Leaving comes first in both pairs, so answer 0 means leaving. Only then is the download page
  // opened, if there is an address for it.
  const [leave, stay]: TextKey[] =
    texts === 'downgrade-warning'
      ? ['downgrade-warning.exit', 'downgrade-warning.continue-anyways']
      : [`${texts}.ok`, `${texts}.ignore`];
  const answer = await askUser({
    kind,
    message: translate(`${texts}.title`),
    detail: translate(`${texts}.message`, values),
    buttons: [translate(leave), translate(stay)]
  });
  if (answer !== 0) return false;
  if (addresses.downloadPage) await safelyOpenExternal(addresses.downloadPage);
  return true;
}

/**
 * 0.0.0 is lower than a real release, so an unreadable stored version looks like an update, not a
 * downgrade.
 */
const storedVersion = (version: string): string => (isVersion(version) ? version : '0.0.0');
const getCurrentVersions = () => ({desktop: build.version, runtime: storedVersion(runtimeVersion())});

/**
 * Sets the three fields together, since `migrate` takes the program as unchanged only when all of
 * them match.
 */
async function writeCurrentVersion(): Promise<void> {
  const {desktop: desktopVersion, runtime: electronVersion} = getCurrentVersions();
  Object.assign(Settings, {dataVersion: LATEST_VERSION, desktopVersion, electronVersion});
  await Settings.save();
}
