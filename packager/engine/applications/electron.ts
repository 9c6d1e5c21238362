/*
 * Lays out an Electron application: the runtime's own files, renamed after the game, with the
 * project under `resources/app`. The project's files are made once with paths relative to that
 * folder. Windows and Linux get one folder around them, macOS gets two bundles that each contain a
 * full copy. The settings written here as `application.json` are what the start script reads when
 * the program runs, so the names on both sides have to agree.
 */
import {ZipArchive, type FileToZip, type ZipEntry} from '../../../storage/zip-archive';
import type {PackagerOptions} from '../../options';
import {programName, textFile, usedDevices, windowSettings, within, type ApplicationParts} from './application';
import start from './electron-start.cjs?raw';
import {createMacIcon} from './icons';
import {brandBundle} from './mac-bundle';
import {packageId, safePackageName, safeVersion} from './names';

/** Each runtime archive holds a program that starts what stands in `resources/app`. */
export async function addElectron(parts: ApplicationParts): Promise<FileToZip[]> {
  const {options} = parts;
  const name = safePackageName(options.app.packageName);
  const app = createApp(parts, name);
  return options.target === 'electron-mac' ? addToBundles(parts, name, app) : addToFolder(parts, name, app);
}

function createApp({options, analysis, site, icon, steamworks}: ApplicationParts, packageName: string): FileToZip[] {
  const {app} = options;
  const {windowMode, escapeBehavior, windowControls} = app;
  const settings = {
    packageName,
    ...windowSettings(options),
    windowMode,
    escapeBehavior,
    windowControls,
    devices: usedDevices(options, analysis),
    steamworks: steamworks && options.steamworks
  };
  // Electron reads this `package.json` to find the script to start, so `main` has to match the
  // name under which the script is stored below.
  const description = {
    name: packageId(packageName),
    productName: packageName,
    version: safeVersion(app.version),
    main: 'start.cjs'
  };
  return [
    textFile('package.json', JSON.stringify(description, null, 2)),
    textFile('application.json', JSON.stringify(settings, null, 2)),
    textFile('start.cjs', start),
    {name: 'icon.png', data: new Uint8Array(icon), compression: 'STORE'},
    ...within('site', site),
    ...within('steamworks.js', steamworks ?? [])
  ];
}

/** Shown by runtimes that have no project. */
const isDefaultApp = ({name}: ZipEntry): boolean => name.endsWith('/default_app.asar');

/** The program's own texts, such as those of file choosers, in other languages than English. Licences always stay. */
const isTranslation = ({name}: ZipEntry): boolean =>
  /(^|\/)locales\/(?!en-US\.)[^/]+\.pak$/.test(name) || /\/Resources\/(?!en\.)[^/]+\.lproj\//.test(name);

/**
 * The default application always goes, translations only on request: `locales/de.pak` is then
 * dropped, while `locales/en-US.pak` stays.
 */
const neededFiles = ({entries}: ZipArchive, {stripElectron}: PackagerOptions): ZipEntry[] =>
  entries.filter(entry => !isDefaultApp(entry) && !(stripElectron && isTranslation(entry)));

/** Windows and Linux. */
function addToFolder({options, runtimes: [runtime]}: ApplicationParts, name: string, app: FileToZip[]): FileToZip[] {
  // A game called "version" would collide with a runtime file on Linux, so its program becomes
  // "version-game".
  const program = programName(name, runtime.entries);
  // Only entries at the top of the archive match these names; deeper paths keep theirs.
  // `Object.hasOwn` below keeps an entry called "constructor", say, from finding an inherited
  // member.
  const programs: Record<string, string> = {'electron.exe': `${name}.exe`, electron: program};
  const files: FileToZip[] = neededFiles(runtime, options).map(entry => ({
    name: `${name}/${Object.hasOwn(programs, entry.name) ? programs[entry.name] : entry.name}`,
    entry
  }));
  if (options.target.includes('linux')) files.push(startScript(name, program));
  return [...files, ...within(`${name}/resources/app`, app)];
}

/** Systems that ask before they run a program from a download run a script without a question. */
export const startScript = (name: string, program: string): FileToZip =>
  textFile(`${name}/start.sh`, `#!/bin/sh\ncd "$(dirname "$0")" && exec "./${program}" "$@"\n`, 0o100755);

/** macOS, with a program for each kind of processor. */
async function addToBundles(
  {options, icon, runtimes: [intel, arm]}: ApplicationParts,
  name: string,
  app: FileToZip[]
): Promise<FileToZip[]> {
  // Made once and used by both bundles.
  const macIcon = {name: 'electron.icns', data: await createMacIcon(icon)};
  // Called once for each processor. `within` makes new objects, so the same `app` list can be
  // placed in both bundles.
  const bundle = async (program: string, runtime: ZipArchive): Promise<FileToZip[]> => {
    const files = neededFiles(runtime, options).map(entry => {
      // `Electron.app/Contents/Info.plist` moves to `my-game (Intel).app/Contents/Info.plist`,
      // while a `LICENSE` outside the bundle becomes `my-game (Intel) - LICENSE`.
      const path = entry.name.replace(/^Electron\.app\//, `${program}.app/`);
      // Licences stand beside the program, and may be there twice.
      return {name: path.startsWith(`${program}.app/`) ? path : `${program} - ${path}`, entry};
    });
    const contents = `${program}.app/Contents`;
    // Branding sees only the runtime's files; the project is added afterwards and stays as it was
    // made.
    return [...(await brandBundle(files, contents, options, macIcon)), ...within(`${contents}/Resources/app`, app)];
  };
  return [...(await bundle(`${name} (Intel)`, intel)), ...(await bundle(`${name} (Apple silicon)`, arm))];
}
