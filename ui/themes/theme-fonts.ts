import {styleSheet} from '../styles/style-sheet';
import {cssString} from '../../common/css-string';
import type {Fonts} from './theme';
import {loadWebFont} from './web-fonts';

const FALLBACK_UI_FONTS = ['Helvetica Neue', 'Helvetica', 'Arial', 'sans-serif'];

let latest: Fonts | undefined;
let families = '';
const followers = new Set<(families: string) => void>();

/** Hears of the families in which texts are drawn, now and whenever they change: none when the theme has no fonts. */
export function followThemeFonts(follow: (families: string) => void): () => void {
  followers.add(follow);
  follow(families);
  return () => void followers.delete(follow);
}

/** The interface's fonts. One that cannot be loaded is left out; the latest theme's fonts win. */
export async function applyThemeFonts(fonts: Fonts): Promise<void> {
  latest = fonts;
  if (fonts.google.length === 0) return show(fonts.system);
  const loads = await Promise.allSettled(fonts.google.map(family => loadWebFont(family)));
  for (const load of loads) if (load.status === 'rejected') console.error(load.reason);
  const loaded = fonts.google.filter((_, i) => loads[i].status === 'fulfilled');
  if (fonts === latest) show([...loaded, ...fonts.system]);
}

function show(names: readonly string[]): void {
  const own = names.map(cssString);
  const all = [...own, ...FALLBACK_UI_FONTS].join(', ');
  // Rules for every element slow down each change of a large script, so they are there only when they are needed.
  const text = own.length === 0 ? `body { font-family: var(--theme-font, ${all}); }` : fontRules(all);
  styleSheet('theme-fonts', text);
  families = own.length === 0 ? '' : all;
  for (const follow of followers) follow(families);
}

/**
 * Text that belongs to the project, code and the terminal keep their fonts. The code editor measures its characters far
 * above the page.
 */
const fontRules = (all: string): string => `
*:not([class^="paint-editor_text-area_"], [class*="stage_"], [class*="stage_"] *, .scratch-render-overlays,
  .scratch-render-overlays *, .monaco-editor *, [style*="-50000px"] *, .xterm, .xterm *) {
  font-family: var(--theme-font, ${all}) !important;
}
body, html, .gui, .blocklySvg, [class*="gui_"], [class*="menu-bar_"], [class*="settings-menu_"], .blocklyHtmlInput,
button, input, select, .menu-bar, .menu-item { font-family: inherit !important; }
svg text, svg tspan { font-family: ${all} !important; }`;
