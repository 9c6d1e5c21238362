import {mkdirSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import type {Size} from './api';

/**
 * What windows show before their page. Until they have a title the browser names them after the address, "_Ovelt
 * Desktop", and by that name it remembers where they stood.
 */
export const EMPTY_WINDOW = 'data:Ovelt Desktop?,';
export const EMPTY_DIALOG = 'data:Ovelt?,';
const DIALOG_SIZE: Size = {width: 440, height: 200};

interface StoredPlace {
  work_area_left: number;
  work_area_top: number;
  work_area_right: number;
  work_area_bottom: number;
  [fact: string]: unknown;
}

type Places = Record<string, StoredPlace | undefined>;

/** Has windows begin in the middle of the screen, and in their own size, not where the last one was left. */
export function placeInMiddle(places: Places = {}, windowSize: Size): Places {
  const last = places['_Ovelt Desktop'];
  if (!last) return places;
  const place = ({width, height}: Size): StoredPlace => {
    const left = Math.round((last.work_area_left + last.work_area_right - width) / 2);
    const top = Math.round((last.work_area_top + last.work_area_bottom - height) / 2);
    const maximized = left < last.work_area_left || top < last.work_area_top;
    return {...last, left, top, right: left + width, bottom: top + height, maximized};
  };
  return {...places, '_Ovelt Desktop': place(windowSize), _Ovelt: place(DIALOG_SIZE)};
}

/**
 * On Linux the browser paints windows without a page in the colours of GTK's theme. With one of ours they have the
 * page's colour from their first moment. Gives the environment in which the browser finds it.
 */
export function paintEmptyWindows(folder: string, color: string): Record<string, string> {
  const isDark = parseInt(color.slice(3, 5), 16) < 128;
  // GTK's own theme, or nobody would see what is chosen in the browser's file dialogs.
  const usual = {
    '3.0': `Adwaita/gtk-contained${isDark ? '-dark' : ''}.css`,
    '4.0': `Default/Default-${isDark ? 'dark' : 'light'}.css`
  };
  for (const [version, file] of Object.entries(usual)) {
    const theme = join(folder, 'share/themes/Ovelt', `gtk-${version}`);
    mkdirSync(theme, {recursive: true});
    writeFileSync(
      join(theme, 'gtk.css'),
      `@import url("resource:///org/gtk/libgtk/theme/${file}");
window.background:not(.dialog) { background: ${color}; color: ${isDark ? 'white' : 'black'}; }
`
    );
  }
  return {GTK_DATA_PREFIX: folder, GTK_THEME: 'Ovelt'};
}
