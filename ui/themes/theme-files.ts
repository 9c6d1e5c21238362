import type {CustomTheme} from './custom-theme';
import {exportThemes, importThemes, type ImportResult} from './theme-library';
import {isRecord} from './theme-form';
import {adoptUrl, portableUrl, STORED_PICTURES} from './wallpaper-pictures';

/** With the uploaded wallpapers themselves in place of their names. */
export async function writeThemeFile(themes: readonly CustomTheme[]): Promise<Blob> {
  const text = JSON.stringify(exportThemes(themes), null, 2);
  const names = [...new Set(text.match(STORED_PICTURES))];
  const pictures = new Map(
    await Promise.all(names.map(async name => [name, new Blob([await portableUrl(name, false)])] as const))
  );
  // In pieces: as one text, photos would keep the page busy for seconds.
  return new Blob(
    text.split(STORED_PICTURES).map(part => pictures.get(part) ?? part),
    {type: 'application/json'}
  );
}

/** Fails for what is no file of themes. */
export async function readThemeFile(text: string): Promise<ImportResult> {
  const data = JSON.parse(text);
  const kept = new Map<string, string>();
  for (const record of isRecord(data) && Array.isArray(data.themes) ? data.themes : []) {
    const url = record?.wallpaper?.url;
    if (typeof url !== 'string') continue;
    if (!kept.has(url)) kept.set(url, await adoptUrl(url));
    record.wallpaper.url = kept.get(url);
  }
  return importThemes(data);
}
