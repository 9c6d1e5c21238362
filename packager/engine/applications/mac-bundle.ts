import type {PackagerOptions} from '../../options';
import {safePackageName, safeVersion} from './names';

/** Sets texts of a macOS bundle's "Info.plist"; everything else in it stays. */
export function updatePlist(xml: string, properties: Record<string, string>): string {
  const document = new DOMParser().parseFromString(xml, 'application/xml');
  const record = document.querySelector('plist > dict');
  if (!record) throw new Error('The "Info.plist" of the runtime cannot be read.');
  const keys = new Map(
    [...record.children].flatMap(child => (child.tagName === 'key' ? [[child.textContent, child]] : []))
  );
  for (const [name, text] of Object.entries(properties)) {
    const value = document.createElement('string');
    value.textContent = text;
    const key = keys.get(name);
    if (key) {
      key.nextElementSibling!.replaceWith(value);
    } else {
      const added = document.createElement('key');
      added.textContent = name;
      record.append(added, value);
    }
  }
  return new XMLSerializer().serializeToString(document);
}

/** Of the program that people start. */
export function macProperties({app}: PackagerOptions, icon: string): Record<string, string> {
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
