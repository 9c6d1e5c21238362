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

/** Makes an extension's block fit the theme. The definition itself never changes. */
export function injectExtensionBlockTheme(definition: BlockDefinition, theme: Theme): BlockDefinition {
  if (theme.blocks === DEFAULT_BLOCK_THEME) return definition;
  const themed = withIcon(definition, theme);
  if (definition.extensions?.includes('default_extension_colors')) {
    const {primary, secondary, tertiary, quaternary} = theme.getBlockColors().pen;
    return {
      ...themed,
      colour: primary,
      colourSecondary: secondary,
      colourTertiary: tertiary,
      colourQuaternary: quaternary
    };
  }
  const {primary, secondary, tertiary, quaternary} = theme.getCustomExtensionColors();
  const {colour} = definition;
  if (!primary || !secondary || !tertiary || !quaternary || !colour) return themed;
  return {
    ...themed,
    colour: primary(colour),
    colourSecondary: secondary(colour),
    colourTertiary: tertiary(colour),
    colourQuaternary: quaternary(colour)
  };
}

/** The built-in extensions draw their icons in white. */
const WHITE = encodeURIComponent('fill="#fff"');
const BLACK = encodeURIComponent('fill="#000"');

function withIcon(definition: BlockDefinition, theme: Theme): BlockDefinition {
  const [first, ...others] = definition.args0 ?? [];
  if (!theme.hasDarkBlockTexts() || first?.type !== 'field_image') return definition;
  return {...definition, args0: [{...first, src: String(first.src).replace(WHITE, BLACK)}, ...others]};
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
