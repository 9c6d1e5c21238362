/*
 * Makes the files of a macOS program from the WKWebView runtime. The runtime's bundle is renamed
 * and branded, then the site and its window settings are put into the bundle's resources.
 */
import type {FileToZip} from '../../../storage/zip-archive';
import {textFile, windowSettings, within, type ApplicationParts} from './application';
import {createMacIcon} from './icons';
import {brandBundle} from './mac-bundle';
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
  // "Runner.app/Contents/Info.plist" becomes "My Game.app/Contents/Info.plist". This must agree
  // with the contents path, under which brandBundle looks for that file.
  const bundle = runtime.entries.map(entry => ({name: entry.name.replace(/^[^/]+\.app\//, `${name}.app/`), entry}));
  const macIcon = {name: 'AppIcon.icns', data: await createMacIcon(icon)};
  return [
    ...(await brandBundle(bundle, contents, options, macIcon)),
    ...within(`${contents}/Resources`, site),
    textFile(`${contents}/Resources/application_config.json`, JSON.stringify(windowSettings(options)))
  ];
}
