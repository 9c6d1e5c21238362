import {clamp} from '../../../common/numbers';
import {jsonSetting} from '../../preferences/setting';
import {styleSheet} from '../../styles/style-sheet';
import {liveRule, removeLiveRule} from '../live-rule';
import {isRecord, numberOr} from '../theme-form';
import surfaces from './glass-surfaces.css?inline';
import windows from './glass-windows.css?inline';

export interface FrostedGlass {
  enabled: boolean;
  /** Pixels. */
  blurRadius: number;
  opacity: number;
  /** Added to the opacity under dark themes. */
  themeBoost: number;
}

export const FROSTED_GLASS_DEFAULTS: FrostedGlass = {enabled: false, blurRadius: 12, opacity: 0.25, themeBoost: 0.15};
const MOST_OPAQUE = 0.72;
const STYLE_ID = 'ov-frosted-glass';

export const frostedGlass = jsonSetting('ov:frosted-glass', FROSTED_GLASS_DEFAULTS, read);

/** What is missing, zero or no number takes its default. */
function read(given: unknown): FrostedGlass {
  const {enabled, ...numbers} = isRecord(given) ? given : {};
  const number = (name: 'blurRadius' | 'opacity' | 'themeBoost', most: number): number =>
    clamp(numberOr(numbers[name], 0) || FROSTED_GLASS_DEFAULTS[name], 0, most);
  return {
    enabled: enabled === true,
    blurRadius: number('blurRadius', 100),
    opacity: number('opacity', 1),
    themeBoost: number('themeBoost', 1)
  };
}

export const getStoredFrostedGlass = (): FrostedGlass | null => (frostedGlass.isStored() ? frostedGlass.get() : null);

/** Anything but a record switches it off. */
export function applyFrostedGlass(given: unknown): void {
  if (isRecord(given)) frostedGlass.set(read(given), false);
  else frostedGlass.reset(false);
  showFrostedGlass(read(given));
}

/** All that is glass, or holds some: everything but the scripts, of which there can be thousands. */
const GLASS =
  ':is(.addon-window, .context-menu, .blocklyWidgetDiv, .blocklyFlyout, .Popover-body, .Popover-tipShape, ' +
  '.vn-glass-notification, .dev-inspector-container, [class*="kq-"], ' +
  ['modal-', 'alert', 'toast-notification', 'menu-bar-menu', 'stage-and-target-wrapper', 'plinken-workspace']
    .map(part => `[class*="${part}"]`)
    .join(', ') +
  ')';
const VARIABLES_ID = `${STYLE_ID}-values`;

/** The sheets read their values from variables. */
function showFrostedGlass(glass: FrostedGlass): void {
  if (!glass.enabled) {
    document.getElementById(STYLE_ID)?.remove();
    removeLiveRule(VARIABLES_ID);
    return;
  }
  const values = valuesOf(glass);
  const rule = liveRule(VARIABLES_ID, GLASS);
  for (const [name, value] of values) rule.setProperty(name, value);
  for (const {style} of openWindows()) for (const [name] of values) style.removeProperty(name);
  styleSheet(STYLE_ID, windows + surfaces);
}

/** While a slider moves, only the windows show it: to look for everything made of glass takes a moment. */
export function previewFrostedGlass(glass: FrostedGlass): void {
  for (const {style} of openWindows()) for (const [name, value] of valuesOf(glass)) style.setProperty(name, value);
}

const openWindows = (): NodeListOf<HTMLElement> => document.querySelectorAll<HTMLElement>('.addon-window');

function valuesOf({blurRadius, opacity, themeBoost}: FrostedGlass): Array<[variable: string, value: string]> {
  const isDark = document.documentElement.style.getPropertyValue('--color-scheme').trim().toLowerCase() === 'dark';
  const shade = isDark ? Math.min(MOST_OPAQUE, opacity + themeBoost) : opacity;
  const tint = (alpha: number): string => `rgb(${isDark ? '0 0 0' : '255 255 255'} / ${alpha.toFixed(3)})`;
  // Whatever lies behind, it is brought near the theme's own brightness: texts stay readable.
  const levels = isDark ? 'brightness(0.38)' : 'contrast(0.4) brightness(1.6)';
  const percent = Math.round(100 * shade);
  return [
    ['--glass', tint(shade)],
    ['--glass-pane', tint(0.55 * shade)],
    ['--glass-card', tint(0.4 * shade)],
    ['--glass-overlay', tint(isDark ? 0.18 : 0.06)],
    ['--glass-opposite', isDark ? '255 255 255' : '0 0 0'],
    ['--glass-filter', `blur(${blurRadius}px) saturate(150%) ${levels}`],
    ['--glass-soft-filter', `blur(${Math.max(4, Math.round(blurRadius / 2))}px)`],
    ['--glass-edge', `inset 0 -1px 0 ${tint(isDark ? 0.28 : 0.15)}`],
    ['--glass-brand', `${percent}%`],
    ['--glass-brand-hover', `${Math.min(96, percent + 18)}%`],
    ['--glass-illustration', `${Math.round(40 * shade)}%`]
  ];
}
