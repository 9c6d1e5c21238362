import {getContentType} from '../../../project/custom-asset-manager';

const FORBIDDEN = /[\\/:*?"<>|]/g;
// oxlint-disable-next-line no-control-regex
const CONTROL = /[\u0000-\u001f\u007f]/g;

export const sanitizeAssetFileName = (name: unknown): string =>
  String(name)
    .replace(FORBIDDEN, '_')
    .replace(CONTROL, '')
    .replace(/[. ]+$/, '')
    .trim() || 'asset';

/** Gives every name of one folder once. Some systems take "a" and "A" for one. */
export function uniqueAssetFileName(name: string, taken: Set<string>): string {
  const dot = name.includes('.') ? name.lastIndexOf('.') : name.length;
  let free = name;
  for (let n = 2; taken.has(free.toLowerCase()); n++) free = `${name.slice(0, dot)} (${n})${name.slice(dot)}`;
  taken.add(free.toLowerCase());
  return free;
}

export const stripAssetExtension = (fileName: string): string => fileName.replace(/\.[^.]*$/, '') || 'asset';

/** Of extensions and fonts; `getContentType` knows those of costumes and sounds. */
const types: Record<string, string> = {
  js: 'text/javascript',
  ttf: 'font/ttf',
  otf: 'font/otf',
  woff: 'font/woff',
  woff2: 'font/woff2'
};
export const mimeTypeOf = (fileName: string): string => {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return Object.hasOwn(types, extension) ? types[extension] : getContentType(extension);
};
