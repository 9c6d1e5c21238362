/*
 * Puts a theme on the page by writing its colours as style variables of the root element. Control
 * starts in applyGuiColors: light defaults first, the theme's colours over them, then block
 * colours and the menu bar's values, and at the end the callbacks, wallpaper, fonts and an event
 * on the window. The order counts, because a menu bar colour or accent may be a var() reference,
 * which can only be resolved once the variables it names are written.
 */
import {ACCENTS, DEFAULT_ACCENT} from './accents';
import {BLOCK_CATEGORY_IDS, relativeLuminance, resolveCssVariable} from './color-helpers';
import {GUI_THEMES} from './gui-themes';
import {accentMenuBar, MENU_BAR_TEXT_DARK, MENU_BAR_TEXT_LIGHT, menuBarText} from './menu-bar-appearance';
import {Theme} from './theme';
import {applyThemeFonts} from './theme-fonts';
import {applyWallpaper} from './wallpaper';

/** Called after every applied theme, for pictures that recolour themselves. */
export const recolorCallbacks: Array<() => void> = [];

/** Only what changes: the browser then styles the whole page anew. */
function setVariable(name: string, value: unknown): void {
  const {style} = document.documentElement;
  // The style gives its values back as text, so a number is compared as text too: 62 against '62'.
  // An unset variable reads as ''.
  if (style.getPropertyValue(`--${name}`) !== String(value)) style.setProperty(`--${name}`, String(value));
}

/** Shows a theme on the page: its colours become style variables, its fonts a style sheet. */
export function applyGuiColors(theme: Theme): void {
  const defaults = Theme.defaults.light.getGuiColors();
  const colors = theme.getGuiColors();
  const isScalar = (value: unknown): boolean => typeof value === 'string' || typeof value === 'number';
  // The light values also stand under names of their own, such as ui-primary-default, whichever
  // theme is shown.
  for (const [key, value] of Object.entries(defaults)) if (isScalar(value)) setVariable(`${key}-default`, value);
  // A key that the theme leaves out gets its light value again, so no value of the theme shown
  // before stays under it.
  const shown = {...defaults, ...colors};
  for (const [key, value] of Object.entries(shown)) if (isScalar(value)) setVariable(key, value);
  const primaryRgb = rgbTriple(shown['ui-primary']);
  if (primaryRgb) setVariable('ui-primary-rgb', primaryRgb);

  exportBlockColors(theme.getBlockColors());
  const accent = colors['looks-secondary'];
  const menuBar = menuBarColor(theme, colors);
  // With the accent switched off, 'none' is written, which also removes the image of an earlier
  // theme.
  const menuBarImage = (accentMenuBar.get() && colors['menu-bar-background-image']) || 'none';
  const menuBarForeground = menuBarTextColor(menuBar, theme);
  setVariable('menu-bar-background-image', menuBarImage);
  setVariable('menu-bar-background', menuBar);
  setVariable('menu-bar-foreground', menuBarForeground);
  keepMenuBarReadable(menuBarForeground, menuBarImage);
  setVariable('accent-foreground', textOn(accent));
  // A meta tag cannot use var(), so it gets the resolved colour.
  showColorToBrowser(resolveCssVariable(menuBar));

  // Set before the callbacks run, so that a picture redrawn by one of them can already read the
  // new accent.
  (window as {Recolor?: {primary: string}}).Recolor = {primary: accent};
  for (const callback of recolorCallbacks) callback();
  applyWallpaper(theme.wallpaper);
  // Not awaited: whoever hears the event below cannot count on the fonts being there.
  void applyThemeFonts(theme.fonts);
  window.dispatchEvent(new CustomEvent('vn:theme-applied'));
}

function rgbTriple(color: unknown): string | null {
  if (typeof color !== 'string') return null;
  // Not computed: this is hsla(215, 100%, 95%, 1), the light theme's ui-primary, in RGB. Other
  // themes give their primary colour in the # form.
  if (color.startsWith('hsla')) return '229, 240, 255';
  if (!color.startsWith('#')) return null;
  // Needs two digits for each channel: '#1e1e1e' is cut at 1, 3 and 5 into '1e' three times and
  // gives '30, 30, 30'.
  return [1, 3, 5].map(at => parseInt(color.slice(at, at + 2), 16)).join(', ');
}

/** Under these names addons, and the pictures that they make, find the block colours. */
function exportBlockColors(colors: Record<string, any>): void {
  const variables: Record<string, unknown> = {
    blockText: colors.text,
    inputColor: colors.textField,
    'inputColor-text': colors.textFieldText,
    'workspace-background': colors.workspace,
    'toolbox-background': colors.toolbox,
    'toolbox-text': colors.toolboxText || colors.flyoutLabelColor,
    'flyout-background': colors.flyout,
    'flyout-text': colors.flyoutText || colors.flyoutLabelColor,
    scrollbar: colors.scrollbar,
    'grid-color': colors.gridColor
  };
  for (const id of BLOCK_CATEGORY_IDS) {
    // A category that the theme lacks gives four undefined values, which the loop at the end
    // leaves out; written, they would become the text 'undefined'.
    const {primary, secondary, tertiary, quaternary} = colors[id] ?? {};
    Object.assign(variables, {
      [`${id}-primary`]: primary,
      [`${id}-secondary`]: secondary,
      [`${id}-tertiary`]: tertiary,
      [`${id}-field-background`]: quaternary
    });
  }
  for (const [name, value] of Object.entries(variables)) if (value) setVariable(`editorTheme3-${name}`, value);
}

function menuBarColor(theme: Theme, colors: Record<string, any>): string {
  if (accentMenuBar.get()) return colors['looks-secondary'] || colors['menu-bar-background'];
  const own = GUI_THEMES[theme.gui].guiColors['menu-bar-background'] || colors['menu-bar-background'];
  // The light theme's bar refers to the accent. With the accent switched off it must not follow
  // it, so the default accent's colour takes its place.
  return own === 'var(--looks-secondary)' ? ACCENTS[DEFAULT_ACCENT].guiColors['looks-secondary'] : own;
}

function menuBarTextColor(background: string, theme: Theme): string {
  switch (menuBarText.get()) {
    case 'light':
      return MENU_BAR_TEXT_LIGHT;
    case 'dark':
      return MENU_BAR_TEXT_DARK;
    default:
      return theme.getMenuBarForeground() ?? textOn(background);
  }
}

/** A bar is kept as dark, or as bright, as its texts need it; each colour of a gradient too. */
function keepMenuBarReadable(text: string, gradient: string): void {
  // textOn answers with the opposite: black text gives '#ffffff', so the bar is held between 62
  // and 100; white text gives '#000000', and the bar stays between 0 and 44.
  const isTextDark = textOn(text) === '#ffffff';
  setVariable('menu-bar-darkest', isTextDark ? 62 : 0);
  setVariable('menu-bar-lightest', isTextDark ? 100 : 44);
  const lightness = isTextDark ? 'max(l, 62)' : 'min(l, 50)';
  // Each color-mix(…) is wrapped whole, as $&, in an lch() that limits its lightness. The pattern
  // ends at the first closing bracket, so the mix must hold no brackets of its own. 'none' passes
  // unchanged.
  setVariable('menu-bar-gradient', gradient.replace(/color-mix\([^)]*\)/g, `lch(from $& ${lightness} c h)`));
}

const textOn = (background: string): string =>
  relativeLuminance(resolveCssVariable(background)) > 0.5 ? '#000000' : '#ffffff';

function showColorToBrowser(color: string): void {
  let meta = document.head.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (!meta) {
    meta = document.createElement('meta');
    meta.name = 'theme-color';
    document.head.append(meta);
  }
  meta.content = color;
}
