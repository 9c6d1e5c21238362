import {homedir} from 'node:os';
import {join, resolve} from 'node:path';

const FOLDER = 'ovelt-desktop';

/** Where programs of this user keep their data, on Windows the roaming part of it. */
export function applicationDataFolder(environment = process.env, system: string = process.platform): string {
  if (system === 'win32') return environment.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  if (system === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return environment.XDG_CONFIG_HOME || join(homedir(), '.config');
}

/** Settings, log, browser profile and caches. OVELT_USER_DATA names another folder, for tests and second profiles. */
export const userDataFolder: string = process.env.OVELT_USER_DATA
  ? resolve(process.env.OVELT_USER_DATA)
  : join(applicationDataFolder(), FOLDER);
