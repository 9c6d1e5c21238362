/*
 * Draws the page's wallpaper through two live style rules, a picture and a veil over the scripts,
 * and two custom properties on the root element. `applyWallpaper` turns the url into an address,
 * at once or after a promise, and `show` remembers it, then sets or clears everything.
 * `showWallpaperLevels` builds the rules from that remembered address, so the levels can change
 * without another load.
 */
import {clamp} from '../../common/numbers';
import {rgbaFromHex} from './color-helpers';
import {cssString} from '../../common/css-string';
import {liveRule, removeLiveRule} from './live-rule';
import type {Wallpaper} from './theme';
import {addressOf} from './wallpaper-pictures';

const PICTURE = 'wallpaper-picture';
const VEIL = 'wallpaper-veil';
const variables = ['--wallpaper-overlay-opacity', '--wallpaper-darkness'];

/** What the page shows. Only the latest counts: a picture can take its time to load. */
let latest = '';
let shownAddress = '';

/** Behind the scripts, under a veil in the colour of the page. */
export function applyWallpaper(wallpaper: Wallpaper): void {
  const {url} = wallpaper;
  latest = url;
  const address = url && addressOf(url);
  if (typeof address === 'string') show(address, wallpaper);
  else void address.then(loaded => url === latest && show(loaded, wallpaper));
}

function show(address: string, wallpaper: Wallpaper): void {
  shownAddress = address;
  const {style} = document.documentElement;
  if (!address) {
    removeLiveRule(PICTURE);
    removeLiveRule(VEIL);
    for (const name of variables) style.removeProperty(name);
    return;
  }
  const {strength, darkness} = showWallpaperLevels(wallpaper);
  style.setProperty(variables[0], String(1 - strength));
  style.setProperty(variables[1], String(darkness));
}

/** How strongly the picture shows, and how dark it is. */
export function showWallpaperLevels(levels: Pick<Wallpaper, 'opacity' | 'darkness'>) {
  // An opacity of 0 counts as missing and becomes 0.3, not the lower limit 0.1.
  const strength = clamp(levels.opacity || 0.3, 0.1, 1);
  const darkness = clamp(levels.darkness, 0, 0.8);
  // The veil thins as the picture gets stronger: strength 0.3 gives 0.8, while strength 1 gives
  // 0.1, which is raised to 0.2.
  const veil = clamp(1.1 - strength, 0.2, 0.8);
  const base = document.documentElement.style.getPropertyValue('--ui-primary');
  const shade = `rgb(0 0 0 / ${darkness})`;
  liveRule(PICTURE, '[class*="gui_blocks-wrapper"]').background =
    `linear-gradient(${shade}, ${shade}), url(${cssString(shownAddress)}) center / cover no-repeat fixed`;
  liveRule(VEIL, '.blocklySvg.blocklySvg').backgroundColor = base.startsWith('#')
    ? rgbaFromHex(base, veil)
    : `rgba(229, 240, 255, ${veil})`;
  return {strength, darkness};
}
