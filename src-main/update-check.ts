import {addresses} from './addresses';
import {build} from './product';
import {privilegedFetch} from './schemes/privileged-fetch';
import {Settings, type SettingsFile} from './settings';
import {compareVersions} from './versions';

interface VersionFile {
  latest: string;
  latest_unstable: string;
  /** The oldest version without known security problems. */
  oldest_safe: string;
}

export interface Update {
  version: string;
  security: boolean;
}

export function isUpdateCheckerAllowed(environment = process.env, allowed = build.zp_update): boolean {
  return !environment.ZP_DISABLE_UPDATE_CHECKER && allowed === true;
}

/** What the user should be told of, if anything. */
export async function checkForUpdates(): Promise<Update | undefined> {
  if (!addresses.desktopSite || !isUpdateCheckerAllowed() || Settings.updateChecker === 'never') return undefined;
  return chooseUpdate((await privilegedFetch.json(`${addresses.desktopSite}/version.json`)) as VersionFile);
}

export function chooseUpdate(
  versions: VersionFile,
  current = build.version,
  settings: SettingsFile = Settings,
  now = Date.now()
): Update | undefined {
  if (compareVersions(current, versions.oldest_safe) < 0) return {version: versions.latest, security: true};
  const channel = settings.updateChecker;
  if (channel === 'security') return undefined;
  const version = channel === 'unstable' ? versions.latest_unstable : versions.latest;
  if (settings.ignoredUpdate === version && now < settings.ignoredUpdateUntil * 1000) return undefined;
  return compareVersions(current, version) < 0 ? {version, security: false} : undefined;
}

export async function ignoreUpdate(version: string, until: Date): Promise<void> {
  Settings.ignoredUpdate = version;
  Settings.ignoredUpdateUntil = Math.floor(until.getTime() / 1000);
  await Settings.save();
}
