import {execFileSync} from 'node:child_process';
import {readFileSync} from 'node:fs';
import {homedir} from 'node:os';
import {join} from 'node:path';
import {applicationDataFolder} from './user-data';
import {build} from './product';

/** The operating system, or the packaging that sets the rules in its place. */
export function getPlatform(environment = process.env, system: string = process.platform): string {
  if (system === 'win32' && process.execPath.includes('\\WindowsApps\\')) return 'win32-appx';
  if (system === 'darwin' && environment.APP_SANDBOX_CONTAINER_ID) return 'darwin-mas';
  if (system === 'linux' && environment.FLATPAK_ID) return 'linux-flatpak';
  if (system === 'linux' && environment.SNAP) return 'linux-snap';
  return system;
}

/** Which download this build came from. */
export function getDist(environment = process.env): string {
  if (environment.ZP_DIST_ID) return `${environment.ZP_DIST_ID}-env`;
  return build.zp_dist || 'none';
}

export function downloadsFolder(): string {
  const usual = join(homedir(), 'Downloads');
  if (process.platform !== 'linux') return usual;
  try {
    const folders = readFileSync(join(applicationDataFolder(), 'user-dirs.dirs'), 'utf8');
    // Whether it is there is the picker's business: this process would stand still for a drive that hangs.
    return /^XDG_DOWNLOAD_DIR="(.+)"/m.exec(folders)?.[1].replace('$HOME', homedir()) ?? usual;
  } catch {
    return usual;
  }
}

/** Whether this process is code for another processor, run through a translation layer on an ARM machine. */
export function isTranslated(): boolean {
  if (process.arch !== 'x64') return false;
  if (process.platform === 'win32') return /^ARM/i.test(process.env.PROCESSOR_IDENTIFIER ?? '');
  if (process.platform !== 'darwin') return false;
  try {
    return (
      execFileSync('/usr/sbin/sysctl', ['-n', 'sysctl.proc_translated'], {stdio: ['ignore', 'pipe', 'ignore']})
        .toString()
        .trim() === '1'
    );
  } catch {
    return false;
  }
}
