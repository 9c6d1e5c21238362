import type {CustomTheme} from './custom-theme';
import {exportThemes, importThemes, type ImportResult} from './theme-library';
import {isRecord} from './theme-form';
import {adoptForeignUrl, adoptUrl, portableUrl, STORED_PICTURES, type Ask} from './wallpaper-pictures';

/** A file of these themes. */
export const writeThemeFile = (themes: readonly CustomTheme[]): Promise<Blob> =>
  withPictures(JSON.stringify(exportThemes(themes), null, 2));

/** The JSON with the uploaded wallpapers themselves in place of their names. */
export async function withPictures(text: string): Promise<Blob> {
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
export async function readThemeFile(text: string, ask: Ask): Promise<ImportResult> {
  const data = JSON.parse(text);
  if (isRecord(data) && Array.isArray(data.themes)) {
    await adoptPictures(data.themes, url => adoptForeignUrl(url, ask));
  }
  return importThemes(data);
}

/** The other way round, in records of themes: wallpapers that came whole are kept, and named. */
export async function adoptPictures(records: any[], adopt = adoptUrl): Promise<void> {
  const kept = new Map<string, string>();
  for (const {wallpaper} of records.flatMap(record => [record ?? {}, record?.inlineCustomTheme ?? {}])) {
    const url = wallpaper?.url;
    if (typeof url !== 'string') continue;
    if (!kept.has(url)) kept.set(url, await adopt(url));
    wallpaper.url = kept.get(url);
  }
}
