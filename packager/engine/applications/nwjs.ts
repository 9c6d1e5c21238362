import type {FileToZip} from '../../../storage/zip-archive';
import {programName, textFile, windowSettings, within, type ApplicationParts} from './application';
import {startScript} from './electron';
import {createMacIcon} from './icons';
import {brandBundle} from './mac-bundle';
import {packageId, safePackageName, safeVersion} from './names';

/**
 * The runtime's program shows the page that `package.json` names. It looks for that file beside itself; on macOS in
 * `Contents/Resources/app.nw`.
 */
export async function addNwJS({options, site, icon, runtimes: [runtime]}: ApplicationParts): Promise<FileToZip[]> {
  const name = safePackageName(options.app.packageName);
  const {title, width, height} = windowSettings(options);
  const description = {
    name: packageId(name),
    version: safeVersion(options.app.version),
    main: 'index.html',
    // The game's page, and what its extensions load, are not to reach the computer's files.
    nodejs: false,
    window: {title, width, height, icon: 'icon.png'}
  };
  const app: FileToZip[] = [
    textFile('package.json', JSON.stringify(description, null, 2)),
    {name: 'icon.png', data: new Uint8Array(icon), compression: 'STORE'},
    ...site
  ];
  // Everything stands in one folder, which is named after the version.
  const files = runtime.entries.map(entry => ({path: entry.name.replace(/^nwjs-[^/]*\//, ''), entry}));
  if (options.target !== 'nwjs-mac') {
    const program = programName(name, [...app, ...files.map(({path}) => ({name: path}))]);
    const programs: Record<string, string> = {'nw.exe': `${name}.exe`, nw: program};
    const runtimeFiles = files.map(({path, entry}) => ({
      name: `${name}/${Object.hasOwn(programs, path) ? programs[path] : path}`,
      entry
    }));
    const start = options.target === 'nwjs-linux-x64' ? [startScript(name, program)] : [];
    return [...runtimeFiles, ...start, ...within(name, app)];
  }
  const contents = `${name}.app/Contents`;
  const bundle = files.map(({path, entry}) => ({name: path.replace(/^nwjs\.app\//, `${name}.app/`), entry}));
  const macIcon = {name: 'app.icns', data: await createMacIcon(icon)};
  return [...(await brandBundle(bundle, contents, options, macIcon)), ...within(`${contents}/Resources/app.nw`, app)];
}
