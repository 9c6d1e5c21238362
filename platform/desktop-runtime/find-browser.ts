/*
 * Tests candidate paths against the file system and starts none of them. The setting goes first
 * and the platform's usual places follow, so the order of the list is the order of preference and
 * the single answer is its head. Finding nothing throws, so callers never get an empty list.
 */
import {accessSync, constants} from 'node:fs';
import {delimiter, join} from 'node:path';

const linuxNames = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'brave-browser'
];
const macApps = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'];

/** The Chromium-family browser of this machine: the setting `OVELT_BROWSER`, else the first that is installed. */
export const findBrowser = (environment: NodeJS.ProcessEnv = process.env): string => findBrowsers(environment)[0];

/** All that are installed, the preferred one first. */
export function findBrowsers(environment: NodeJS.ProcessEnv = process.env): string[] {
  // The setting has to be a path: a bare name is looked up in the working directory, not in
  // `PATH`. If it names no program, the installed ones still count.
  const found = [environment.OVELT_BROWSER ?? '', ...candidates(environment)].filter(isProgram);
  if (found.length) return found;
  throw new Error(
    'No Chromium-family browser was found. Install Chromium, Chrome or Edge, or name one in OVELT_BROWSER.'
  );
}

function candidates(environment: NodeJS.ProcessEnv): string[] {
  if (process.platform === 'win32') {
    const folders = [environment['ProgramFiles'], environment['ProgramFiles(x86)'], environment['LocalAppData']];
    return folders
      .filter(f => f !== undefined)
      .flatMap(f => [
        join(f, 'Google/Chrome/Application/chrome.exe'),
        join(f, 'Microsoft/Edge/Application/msedge.exe')
      ]);
  }
  if (process.platform === 'darwin') return macApps.map(name => `/Applications/${name}.app/Contents/MacOS/${name}`);
  // Names outrank folders: `chromium` in the last folder of `PATH` comes before `google-chrome` in
  // the first.
  return linuxNames.flatMap(name => (environment.PATH ?? '').split(delimiter).map(folder => join(folder, name)));
}

function isProgram(path: string): boolean {
  if (!path) return false;
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
