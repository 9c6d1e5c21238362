/*
 * Keeps two stored lists, of wallpapers and of fonts, and hands each item that noteUse or
 * forgetUse drops from its list to forgetPicture.
 */
import {jsonSetting, type Setting} from '../preferences/setting';
import {isRecord, textsOf} from './theme-form';
import {adoptUrl, forgetPicture} from './wallpaper-pictures';

const LONGEST = 10;

/** What was used before, the newest first. */
export const wallpaperHistory = jsonSetting<string[]>('ov:wallpaper-history', [], textsOf, {isCarried: true});
export const fontHistory = jsonSetting<string[]>('ov:font-history', [], textsOf, {isCarried: true});

export function noteUse(history: Setting<string[]>, item: string): void {
  // An item used again moves to the front instead of standing there twice.
  const items = [item, ...history.get().filter(other => other !== item)];
  history.set(items.slice(0, LONGEST));
  // With ten items kept, an eleventh pushes out the oldest.
  items.slice(LONGEST).forEach(forgetPicture);
}

export function forgetUse(history: Setting<string[]>, item: string): void {
  history.set(history.get().filter(other => other !== item));
  forgetPicture(item);
}

/** Older versions kept these lists, and uploaded pictures themselves, in the stored theme. */
export async function takeOverHistories(storedTheme: string): Promise<void> {
  if (!storedTheme.includes('"history":["')) return;
  const {wallpaper, fonts} = JSON.parse(storedTheme);
  const pictures = isRecord(wallpaper) ? textsOf(wallpaper.history) : [];
  const kept = await Promise.all(pictures.map(adoptUrl));
  // Fills a history only while it is empty, so running this again cannot overwrite what was used
  // since.
  const take = (history: Setting<string[]>, items: string[]): unknown =>
    items.length > 0 && history.get().length === 0 && history.set(items);
  take(
    wallpaperHistory,
    kept.filter(url => url !== '')
  );
  take(fontHistory, isRecord(fonts) ? textsOf(fonts.history).reverse() : []);
}
