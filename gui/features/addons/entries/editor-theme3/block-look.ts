/*
 * Computes a block theme from the addon's settings. The text setting picks one function of
 * `shadesOf`, which makes four shades from a single colour. That function is applied to each
 * category's colour, and, unless the texts are white, also handed on for the colours of
 * extensions.
 */
import {ColorConversion, type RgbColor} from '../../../../../common/color-conversion';
import type {CategoryColours} from '../../../../../common/block-colours';
import {DEFAULT_BLOCK_COLORS, type BlockColors} from '../../../../../ui/themes/block-colors';
import type {BlockTheme} from '../../../../../ui/themes/block-themes';
import {relativeLuminance} from '../../../../../ui/themes/color-helpers';

/** The setting that colours each category. Those that have none keep their own colour. */
const settings: Record<string, string> = {
  motion: 'motion',
  looks: 'looks',
  sounds: 'sounds',
  event: 'events',
  control: 'control',
  sensing: 'sensing',
  operators: 'operators',
  strings: 'strings',
  data: 'data',
  data_lists: 'data-lists',
  more: 'custom',
  pen: 'Pen',
  addons: 'kq'
};

const {RGB_BLACK: black, RGB_WHITE: white} = ColorConversion;
/**
 * What `hexToRgb` cannot read counts as black. Mixing gives fractions, so the channels are rounded
 * before they become hex digits.
 */
const mix = (color: string, other: RgbColor, share: number): string => {
  const {r, g, b} = ColorConversion.mixRgb(ColorConversion.hexToRgb(color) ?? black, other, share);
  return ColorConversion.rgbToHex({r: Math.round(r), g: Math.round(g), b: Math.round(b)});
};

type Shades = (color: string) => CategoryColours;
/** What a category's colour becomes, by the colour of the texts. */
const shadesOf: Record<string, Shades> = {
  white: color => {
    const dark = mix(color, black, 0.2);
    return {primary: color, secondary: mix(color, black, 0.13), tertiary: dark, quaternary: dark};
  },
  black: color => ({
    primary: color,
    secondary: mix(color, white, 0.4),
    tertiary: mix(color, black, 0.25),
    quaternary: mix(color, white, 0.6)
  }),
  // Here the chosen colour goes to the tertiary and quaternary shades, while the fill is plain
  // white or black.
  colorOnWhite: color => ({primary: '#ffffff', secondary: mix(color, white, 0.85), tertiary: color, quaternary: color}),
  colorOnBlack: color => ({primary: '#000000', secondary: mix(color, black, 0.75), tertiary: color, quaternary: color})
};

/** The block theme that the addon's settings describe. */
export function blockLook(get: (setting: string) => string): Partial<BlockTheme> {
  // Must be a key of `shadesOf`, as the four choices in the manifest are.
  const text = get('text');
  const shades = shadesOf[text];
  // Its luminance decides the text inside inputs: white `#FFFFFF` has 1 and keeps the default text
  // colour, `#202020` is near 0 and gets white text.
  const input = get('input-color');
  const hasDarkText = text === 'black' || text === 'colorOnWhite';
  const colors: BlockColors = {
    text: hasDarkText ? '#000000' : '#ffffff',
    hasOutlineText: text.startsWith('colorOn'),
    textField: input,
    textFieldText: relativeLuminance(input) > 0.4 ? DEFAULT_BLOCK_COLORS.textFieldText : '#ffffff'
  };
  for (const [category, colours] of Object.entries(DEFAULT_BLOCK_COLORS)) {
    // The entries that are no objects are single values, which `colors` has from above.
    if (typeof colours !== 'object') continue;
    // The names differ in places: `event` reads `events-color`, and `more` reads `custom-color`.
    // Without a setting the default primary colour is shaded.
    const setting = settings[category];
    colors[category] = shades(setting ? get(`${setting}-color`) : colours.primary);
  }
  // Gives a function rather than a colour, since an extension's colour is known only when it is
  // applied.
  const part = (name: keyof CategoryColours) => (color: string) => shades(color)[name];
  return {
    colors,
    blocksMediaFolder: `blocks-media/${hasDarkText ? 'high-contrast' : 'default'}`,
    // With white texts the colours that extensions have chosen fit as they are.
    customExtensionColors:
      text === 'white'
        ? {}
        : {
            primary: part('primary'),
            secondary: part('secondary'),
            tertiary: part('tertiary'),
            quaternary: part('quaternary'),
            categoryIconBackground: part('primary'),
            categoryIconBorder: part('tertiary')
          }
  };
}
