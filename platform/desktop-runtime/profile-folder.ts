import {closeSync, existsSync, openSync, readSync, realpathSync} from 'node:fs';
import {homedir, tmpdir} from 'node:os';
import {basename, join, relative} from 'node:path';

/**
 * Where the browser keeps what pages store. Chromium as a snap may not write into hidden folders of the user: then it is
 * the snap's own folder, and stays there whichever browser is started later.
 */
export function profileFolder(userData: string, program: string, home = homedir()): string {
  const usual = join(userData, 'web');
  const isHidden = /(^|\/)\.(?!\.)/.test(relative(home, userData));
  if (process.platform !== 'linux' || !isHidden) return usual;
  const inSnap = join(home, 'snap/chromium/common', basename(userData), 'web');
  return existsSync(inSnap) || isSnap(program) ? inSnap : usual;
}

/** Folders that the browser and this process both see. */
export interface SharedFolders {
  /** Where the browser keeps what pages write. */
  pages: string;
  /** For files that the browser is to read. */
  temporary: string;
}

/** A snap has a folder for temporary files that nobody else sees. */
export const sharedFolders = (profile: string, program: string): SharedFolders => ({
  pages: join(profile, 'Default/File System'),
  temporary: process.platform === 'linux' && isSnap(program) ? profile : tmpdir()
});

/** Either a link to the program that starts all snaps, or a short script that names the snap. */
function isSnap(program: string): boolean {
  try {
    if (/\/snap(\/|$)/.test(realpathSync(program))) return true;
    const start = Buffer.alloc(4096);
    const file = openSync(program, 'r');
    const length = readSync(file, start);
    closeSync(file);
    const text = start.toString('latin1', 0, length);
    return text.startsWith('#!') && text.includes('/snap/bin/');
  } catch {
    return false;
  }
}
