import type {FileToZip} from '../../../storage/zip-archive';
import {textFile, windowSettings, within, type ApplicationParts} from './application';
import {createMacIcon} from './icons';
import {macProperties, updatePlist} from './mac-bundle';
import {safePackageName} from './names';

/** The runtime is one application, which shows `Resources/index.html` as `application_config.json` beside it says. */
export async function addWebViewMac({
  options,
  site,
  icon,
  runtimes: [runtime]
}: ApplicationParts): Promise<FileToZip[]> {
  const name = safePackageName(options.app.packageName);
  const contents = `${name}.app/Contents`;
  const replaced = [`${contents}/Info.plist`, `${contents}/Resources/AppIcon.icns`];
  const entries = runtime.entries.map(entry => ({name: entry.name.replace(/^[^/]+\.app\//, `${name}.app/`), entry}));
  const info = entries.find(entry => entry.name === replaced[0]);
  if (!info) throw new Error('The runtime has no "Info.plist".');
  const xml = new TextDecoder().decode(await info.entry.read());
  return [
    ...entries.filter(entry => !replaced.includes(entry.name)),
    ...within(`${contents}/Resources`, site),
    {name: replaced[1], data: await createMacIcon(icon), compression: 'STORE'},
    textFile(`${contents}/Resources/application_config.json`, JSON.stringify(windowSettings(options))),
    textFile(replaced[0], updatePlist(xml, macProperties(options, 'AppIcon')))
  ];
}
