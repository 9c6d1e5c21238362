/*
 * Builds small zip archives in memory that take the place of the Electron, NW.js and macOS web
 * view runtimes. Helpers make single entries with their Unix modes, lists gather the entries of a
 * platform, and a table gives each runtime setting its list. Nothing is zipped until
 * `standInRuntimes` is called, and each call zips everything anew.
 */
import {readFileSync} from 'node:fs';
import type {AddressName} from '../../common/addresses';
import {writeZip, type FileToZip} from '../../storage/zip-archive';

/**
 * Unix modes with the kind of file in the upper bits: 0o100 for a regular file, 0o120 for a
 * symbolic link. The last three digits are the permissions, and 755 lets everyone run the file.
 */
const FILE = 0o100644;
const PROGRAM = 0o100755;
const LINK = 0o120777;

/**
 * Without a text, a file contains its own name: `file('LICENSE')` holds the text `LICENSE`.
 */
const file = (name: string, text = name, mode = FILE): FileToZip => ({
  name,
  data: new TextEncoder().encode(text),
  compression: 'DEFLATE',
  mode
});
/**
 * A missing `text` is passed on as `undefined`, so the default of `file` still applies.
 */
const program = (name: string, text?: string): FileToZip => file(name, text, PROGRAM);
/**
 * A zip archive keeps the target of a symbolic link as the content of the entry; just the mode
 * tells it from a file.
 */
const link = (name: string, target: string): FileToZip => file(name, target, LINK);

/**
 * The name goes into the XML as it is, so it must not contain characters such as `&` or `<`.
 */
const info = (executable: string): string => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict>
<key>CFBundleExecutable</key><string>${executable}</string>
<key>CFBundleName</key><string>${executable}</string>
<key>NSCameraUsageDescription</key><string>This app needs access to the camera</string>
</dict></plist>`;

/**
 * The Linux and Windows lists carry this script as their program, so an application made from them
 * can be run with Node. The program in the macOS list holds only its name.
 */
const electronProgram = readFileSync(new URL('electron-stand-in.cjs', import.meta.url), 'utf8');
const licences = [file('LICENSE'), file('LICENSES.chromium.html'), file('version', '45.8.3')];
const electronFiles = (executable: string): FileToZip[] => [
  program(executable, electronProgram),
  ...licences,
  file('icudtl.dat'),
  file('resources.pak'),
  file('locales/en-US.pak'),
  file('locales/de.pak'),
  file('resources/default_app.asar')
];
const electronLinux = [
  ...electronFiles('electron'),
  program('chrome-sandbox'),
  program('chrome_crashpad_handler'),
  file('libffmpeg.so')
];
const electronWindows = [...electronFiles('electron.exe'), file('ffmpeg.dll'), file('d3dcompiler_47.dll')];
const framework = 'Electron.app/Contents/Frameworks/Electron Framework.framework';
/**
 * The links resolve in two steps: `Electron Framework` leads through `Versions/Current` to
 * `Versions/A/Electron Framework`. Their targets are relative to the folder of the link.
 */
const electronMac = [
  ...licences,
  file('Electron.app/Contents/Info.plist', info('Electron')),
  program('Electron.app/Contents/MacOS/Electron'),
  file('Electron.app/Contents/Resources/electron.icns'),
  file('Electron.app/Contents/Resources/default_app.asar'),
  program(`${framework}/Versions/A/Electron Framework`),
  file(`${framework}/Versions/A/Resources/en.lproj/locale.pak`),
  file(`${framework}/Versions/A/Resources/de.lproj/locale.pak`),
  link(`${framework}/Versions/Current`, 'A'),
  link(`${framework}/Electron Framework`, 'Versions/Current/Electron Framework'),
  program('Electron.app/Contents/Frameworks/Electron Helper.app/Contents/MacOS/Electron Helper')
];
/**
 * Puts everything into one outer folder, which the Electron lists do not have: `nw.exe` becomes
 * `nwjs-v0.1.0-win-x64/nw.exe`. Entries are copied, because `nwjsFiles` is shared and must keep
 * its short names.
 */
const nwjs = (folder: string, files: FileToZip[]): FileToZip[] =>
  files.map(each => ({...each, name: `${folder}/${each.name}`}));
const nwjsFiles = [file('credits.html'), file('icudtl.dat'), file('locales/en-US.pak')];

/** Small archives that are laid out as those of the real runtimes. */
const layouts: Partial<Record<AddressName, FileToZip[]>> = {
  electronWin32: electronWindows,
  electronWin64: electronWindows,
  electronWinArm: electronWindows,
  electronMacIntel: electronMac,
  electronMacArm: electronMac,
  electronLinux64: electronLinux,
  electronLinuxArm32: electronLinux,
  electronLinuxArm64: electronLinux,
  nwjsWin32: nwjs('nwjs-v0.1.0-win-ia32', [program('nw.exe'), file('nw.dll'), ...nwjsFiles]),
  nwjsWin64: nwjs('nwjs-v0.1.0-win-x64', [program('nw.exe'), file('nw.dll'), ...nwjsFiles]),
  nwjsLinux64: nwjs('nwjs-v0.1.0-linux-x64', [program('nw'), file('lib/libnw.so'), ...nwjsFiles]),
  nwjsMac: nwjs('nwjs-v0.1.0-osx-x64', [
    file('credits.html'),
    file('nwjs.app/Contents/Info.plist', info('nwjs')),
    program('nwjs.app/Contents/MacOS/nwjs'),
    file('nwjs.app/Contents/Resources/app.icns'),
    link('nwjs.app/Contents/Frameworks/nwjs Framework.framework/Versions/Current', '1')
  ]),
  webviewMac: [
    file('WebView.app/Contents/Info.plist', info('WebView')),
    program('WebView.app/Contents/MacOS/WebView'),
    file('WebView.app/Contents/Resources/AppIcon.icns')
  ]
};

export async function standInRuntimes(): Promise<Map<AddressName, Uint8Array>> {
  // Several settings share one list, such as `electronWin32` and `electronWin64`. The added
  // `built-for` file names the setting, so their archives differ, and a mix-up can be seen in the
  // result.
  const made = Object.entries(layouts).map(
    async ([setting, files]) =>
      [setting as AddressName, await writeZip([...files, file('built-for', setting)])] as const
  );
  return new Map(await Promise.all(made));
}
