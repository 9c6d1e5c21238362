import type {CustomTheme} from './custom-theme';
import {exportThemes, importThemes, type ImportResult} from './theme-library';
import {isRecord} from './theme-form';
import {adoptUrl, portableUrl} from './wallpaper-pictures';

/** With the uploaded wallpapers themselves in place of their names. */
export async function writeThemeFile(themes: readonly CustomTheme[]): Promise<Blob> {
  const file = exportThemes(themes);
  const whole = await Promise.all(
    file.themes.map(async record => ({
      ...record,
      wallpaper: {...record.wallpaper, url: await portableUrl(record.wallpaper.url, false)}
    }))
  );
  return new Blob([JSON.stringify({...file, themes: whole}, null, 2)], {type: 'application/json'});
}

/** Fails for what is no file of themes. */
export async function readThemeFile(text: string): Promise<ImportResult> {
  const data = JSON.parse(text);
  for (const record of isRecord(data) && Array.isArray(data.themes) ? data.themes : []) {
    if (typeof record?.wallpaper?.url === 'string') record.wallpaper.url = await adoptUrl(record.wallpaper.url);
  }
  return importThemes(data);
}
