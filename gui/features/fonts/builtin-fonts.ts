import {getFonts, loadFonts as loadFamilies} from '../../../costume-image/fonts';

/** Family name to its @font-face rule; empty until the fonts have loaded. */
export const FONTS: Record<string, string> = {};
export default (): Record<string, string> => FONTS;

/** Makes the fonts of costume texts known to the page. Resolves in every case. */
export async function loadFonts(): Promise<void> {
  await loadFamilies();
  Object.assign(FONTS, Object.fromEntries(getFonts()));
}
