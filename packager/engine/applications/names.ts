/**
 * What names files and folders of an application. Settings may come from somebody else, and must not reach beyond the
 * unpacked folder.
 */
export function safePackageName(name: string): string {
  return name.replace(/[^\w -]/g, '').trim() || 'packaged-project';
}

/** As `package.json` wants it: small letters, and no blanks. */
export const packageId = (safeName: string): string => safeName.toLowerCase().replaceAll(' ', '-');

/** Programs refuse any other form. */
export const safeVersion = (version: string): string => (/^\d+\.\d+\.\d+$/.test(version) ? version : '1.0.0');
