import {getFonts} from '../../costume-image/fonts';
import {guiLog} from '../../ui/desktop/gui-log';

/** Family name to its @font-face rule; empty until the fonts have loaded. */
export const FONTS: Record<string, string> = {};
export default (): Record<string, string> => FONTS;

let loading: Promise<void> | undefined;

/** Makes the fonts of costume texts known to the page. Resolves in every case. */
export function loadFonts(): Promise<void> {
  return loading ??= load().catch(error => guiLog.error('Cannot load fonts', error));
}

async function load(): Promise<void> {
  Object.assign(FONTS, Object.fromEntries(getFonts()));
  await Promise.all(Object.keys(FONTS).map(family => document.fonts?.load(`12px "${family}"`)));
}
