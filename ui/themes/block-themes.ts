/*
 * Keeps the looks of the blocks by name: three fixed ones and "custom", which looks like the
 * standard until setCustomBlockTheme replaces it. Each is a complete BlockTheme, built on the
 * standard one.
 */
import {DARK_BLOCK_COLORS, DEFAULT_BLOCK_COLORS, HIGH_CONTRAST_BLOCK_COLORS, type BlockColors} from './block-colors';
import {deepDefaults} from './deep-defaults';
import {DARK_EXTENSION_COLORS, HIGH_CONTRAST_EXTENSION_COLORS, type ExtensionColors} from './extension-colors';

export interface BlockTheme {
  /** Below the page's "static" folder. */
  blocksMediaFolder: string;
  colors: BlockColors;
  customExtensionColors: ExtensionColors;
  /** Whether the stage's monitors wear these colours too. */
  useForStage: boolean;
}

export const DEFAULT_BLOCK_THEME = 'three';
export const HIGH_CONTRAST_BLOCK_THEME = 'high-contrast';
export const DARK_BLOCK_THEME = 'dark';
export const CUSTOM_BLOCK_THEME = 'custom';

const standard: BlockTheme = {
  blocksMediaFolder: 'blocks-media/default',
  colors: DEFAULT_BLOCK_COLORS,
  customExtensionColors: {},
  useForStage: true
};

/**
 * The theme's own table comes before the default one, so that its colours win and the default only
 * fills gaps.
 */
export const BLOCK_THEMES: Record<string, BlockTheme> = {
  [DEFAULT_BLOCK_THEME]: standard,
  [HIGH_CONTRAST_BLOCK_THEME]: {
    ...standard,
    blocksMediaFolder: 'blocks-media/high-contrast',
    colors: deepDefaults({}, HIGH_CONTRAST_BLOCK_COLORS, DEFAULT_BLOCK_COLORS),
    customExtensionColors: HIGH_CONTRAST_EXTENSION_COLORS
  },
  [DARK_BLOCK_THEME]: {
    ...standard,
    colors: deepDefaults({}, DARK_BLOCK_COLORS, DEFAULT_BLOCK_COLORS),
    customExtensionColors: DARK_EXTENSION_COLORS,
    useForStage: false
  },
  [CUSTOM_BLOCK_THEME]: {...standard, useForStage: false}
};

/** Chooses what the theme "custom" looks like. Themes that are made from now on wear it. */
export function setCustomBlockTheme(look: Partial<Omit<BlockTheme, 'useForStage'>>): void {
  // A new object takes the place of the entry, so whoever holds the previous one keeps its look.
  // It starts from the standard, not from the last custom look: what a second call leaves out is
  // standard again. The colours follow the spread of look because they may be partial.
  BLOCK_THEMES[CUSTOM_BLOCK_THEME] = {
    ...standard,
    ...look,
    colors: deepDefaults({}, look.colors ?? {}, DEFAULT_BLOCK_COLORS),
    useForStage: false
  };
}
