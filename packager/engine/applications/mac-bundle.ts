/*
 * Turns the files of a macOS runtime into those of the packaged program. All files pass through
 * unchanged except the "Info.plist", whose texts are replaced, and the icon. Callers must already
 * have renamed the bundle's folder, since both files are looked up by their full path below the
 * given contents folder.
 */
import type {FileToZip, ZipEntry} from '../../../storage/zip-archive';
import type {PackagerOptions} from '../../options';
import {textFile} from './application';
import {safePackageName, safeVersion} from './names';

/** A runtime's bundle, with the names and the icon of the program that people start. */
export async function brandBundle(
  files: ReadonlyArray<{name: string; entry: ZipEntry}>,
  contents: string,
  options: PackagerOptions,
  icon: {name: string; data: Uint8Array}
): Promise<FileToZip[]> {
  // Index 0 is the property list and index 1 the icon. The old entries of both are filtered out
  // below, or the archive would hold two files of the same name. A runtime without such an icon
  // simply gains one.
  const replaced = [`${contents}/Info.plist`, `${contents}/Resources/${icon.name}`];
  const info = files.find(({name}) => name === replaced[0]);
  if (!info) throw new Error('The runtime has no "Info.plist".');
  const xml = new TextDecoder().decode(await info.entry.read());
  return [
    ...files.filter(({name}) => !replaced.includes(name)),
    textFile(replaced[0], updatePlist(xml, macProperties(options, icon.name))),
    {name: replaced[1], data: icon.data, compression: 'STORE'}
  ];
}

/** Sets texts of an "Info.plist"; everything else in it stays. */
function updatePlist(xml: string, properties: Record<string, string>): string {
  // The parser does not throw on malformed XML but returns a document that describes the error, so
  // the check for the record has to follow.
  const document = new DOMParser().parseFromString(xml, 'application/xml');
  const record = document.querySelector('plist > dict');
  if (!record) throw new Error('The "Info.plist" of the runtime cannot be read.');
  // Maps each key's text to its element. Just the direct children count, so a key of the same name
  // in a nested dictionary stays as it is.
  const keys = new Map(
    [...record.children].flatMap(child => (child.tagName === 'key' ? [[child.textContent, child]] : []))
  );
  for (const [name, text] of Object.entries(properties)) {
    const value = document.createElement('string');
    // Set as text, so that the serializer escapes characters such as "&" in a window title.
    value.textContent = text;
    const key = keys.get(name);
    if (key) {
      // In a property list, a key's value is the element right behind it. Replacing the whole
      // element also works where the old value was not a string.
      key.nextElementSibling!.replaceWith(value);
    } else {
      const added = document.createElement('key');
      added.textContent = name;
      record.append(added, value);
    }
  }
  return new XMLSerializer().serializeToString(document);
}

/**
 * The identifier allows fewer characters than the name does: "My Game_2" becomes
 * "packaged.my-game-2". The icon's name must be the one under which brandBundle stores the file,
 * or macOS would not find it.
 */
function macProperties({app}: PackagerOptions, icon: string): Record<string, string> {
  const name = safePackageName(app.packageName);
  const version = safeVersion(app.version);
  return {
    CFBundleName: name,
    CFBundleDisplayName: app.windowTitle,
    CFBundleIdentifier: `packaged.${name.replace(/[^a-z\d-]/gi, '-').toLowerCase()}`,
    CFBundleShortVersionString: version,
    CFBundleVersion: version,
    CFBundleIconFile: icon
  };
}
