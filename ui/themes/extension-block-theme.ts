import {DEFAULT_BLOCK_THEME} from './block-themes';
import type {Theme} from './theme';

/** An extension's block as the block editor takes it. */
export interface BlockDefinition {
  type?: string;
  colour?: string;
  extensions?: string[];
  args0?: any[];
  [member: string]: any;
}
export interface CategoryXml {
  id: string;
  xml: string;
}

/** Extensions without colours of their own wear this one. */
const DEFAULT_COLOR = '#0fbd8c';

/**
 * Makes an extension's block fit the theme; the block editor itself darkens icons where texts are dark. The definition
 * never changes.
 */
export function injectExtensionBlockTheme(definition: BlockDefinition, theme: Theme): BlockDefinition {
  if (theme.blocks === DEFAULT_BLOCK_THEME) return definition;
  if (definition.extensions?.includes('default_extension_colors')) {
    const {primary, secondary, tertiary, quaternary} = theme.getBlockColors().pen;
    return {
      ...definition,
      colour: primary,
      colourSecondary: secondary,
      colourTertiary: tertiary,
      colourQuaternary: quaternary
    };
  }
  const {primary, secondary, tertiary, quaternary} = theme.getCustomExtensionColors();
  const {colour} = definition;
  if (!primary || !secondary || !tertiary || !quaternary || !colour) return definition;
  return {
    ...definition,
    colour: primary(colour),
    colourSecondary: secondary(colour),
    colourTertiary: tertiary(colour),
    colourQuaternary: quaternary(colour)
  };
}

/** The same for the extensions' categories in the palette. */
export function injectExtensionCategoryTheme(categories: CategoryXml[], theme: Theme): CategoryXml[] {
  if (theme.blocks === DEFAULT_BLOCK_THEME) return categories;
  const {pen} = theme.getBlockColors();
  const {categoryIconBackground, categoryIconBorder} = theme.getCustomExtensionColors();
  return categories.map(category => {
    const root = new DOMParser().parseFromString(category.xml, 'text/xml').documentElement;
    const color = root.getAttribute('colour');
    if (!color || color.toLowerCase() === DEFAULT_COLOR) {
      root.setAttribute('colour', pen.primary);
      root.setAttribute('secondaryColour', pen.tertiary);
    } else if (categoryIconBackground && categoryIconBorder) {
      root.setAttribute('colour', categoryIconBackground(color));
      root.setAttribute('secondaryColour', categoryIconBorder(color));
    }
    return {...category, xml: new XMLSerializer().serializeToString(root)};
  });
}
