/*
 * Holds the colour tables of the blocks: the shared default and two partial ones, for high
 * contrast and for dark. The partial ones are not meant to be used alone; block-themes.ts
 * completes them from the default with deepDefaults. A table mixes categories, such as motion with
 * its four shades, and single values, such as text or insertionMarkerOpacity. As BlockColors takes
 * any key, the compiler does not notice a misspelt one, and the default colour would stay in
 * force.
 */
import {defaultBlockColours, type CategoryColours} from '../../common/block-colours';

/** The block editor's colours: one record per category, and one value per surface, text, glow and menu. */
export type BlockColors = Record<string, any>;

/**
 * The order matters, and as all four are strings, the compiler does not notice a swap. In the
 * high-contrast table the third is the darkest of the four; in the dark table the second is
 * #4C4C4C throughout, and the third and fourth are the same bright outline colour.
 */
const shades = (primary: string, secondary: string, tertiary: string, quaternary: string): CategoryColours => ({
  primary,
  secondary,
  tertiary,
  quaternary
});

/**
 * The very object from the common module, not a copy: writing to it would change the defaults for
 * everything that reads them.
 */
export const DEFAULT_BLOCK_COLORS: BlockColors = defaultBlockColours;

/** Light fills with dark text; what it lacks comes from the default table. */
export const HIGH_CONTRAST_BLOCK_COLORS: BlockColors = {
  motion: shades('#80B5FF', '#B3D2FF', '#3373CC', '#CCE1FF'),
  looks: shades('#CCB3FF', '#DDCCFF', '#774DCB', '#EEE5FF'),
  sounds: shades('#E19DE1', '#FFB3FF', '#BD42BD', '#FFCCFF'),
  control: shades('#FFBE4C', '#FFDA99', '#CF8B17', '#FFE3B3'),
  event: shades('#FFD966', '#FFECB3', '#CC9900', '#FFF2CC'),
  sensing: shades('#85C4E0', '#AED8EA', '#2E8EB8', '#C2E2F0'),
  pen: shades('#13ECAF', '#75F0CD', '#0B8E69', '#A3F5DE'),
  operators: shades('#7ECE7E', '#B5E3B5', '#389438', '#DAF1DA'),
  strings: shades('#4CD2D2', '#99E5E5', '#007A7A', '#CCF2F2'),
  data: shades('#FFA54C', '#FFCC99', '#DB6E00', '#FFE5CC'),
  data_lists: shades('#FF9966', '#FFCAB0', '#E64D00', '#FFDDCC'),
  assets: shades('#A6B0BC', '#C4CBD3', '#4F5866', '#DDE2E7'),
  more: shades('#FF99AA', '#FFCCD5', '#FF3355', '#FFE5EA'),
  addons: shades('#34e4d0', '#71e2d5', '#29b2a2', '#9ee2db'),
  text: '#000000',
  textFieldText: '#000000',
  toolboxText: '#000000',
  blackText: '#000000',
  toolboxHover: '#3373CC',
  insertionMarker: '#000000',
  insertionMarkerOpacity: 0.2,
  fieldShadow: 'rgba(255, 255, 255, 0.3)',
  dragShadowOpacity: 0.6,
  menuHover: 'rgba(255, 255, 255, 0.3)'
};

/** Dark fills with coloured outlines; what it lacks comes from the default table. */
export const DARK_BLOCK_COLORS: BlockColors = {
  motion: shades('#0F1E33', '#4C4C4C', '#4C97FF', '#4C97FF'),
  looks: shades('#1E1433', '#4C4C4C', '#9966FF', '#9966FF'),
  sounds: shades('#291329', '#4C4C4C', '#CF63CF', '#CF63CF'),
  control: shades('#332205', '#4C4C4C', '#FFAB19', '#FFAB19'),
  event: shades('#332600', '#4C4C4C', '#FFBF00', '#FFBF00'),
  sensing: shades('#12232A', '#4C4C4C', '#5CB1D6', '#5CB1D6'),
  pen: shades('#03251C', '#4C4C4C', '#0fBD8C', '#0fBD8C'),
  operators: shades('#112611', '#4C4C4C', '#59C059', '#59C059'),
  strings: shades('#002929', '#4C4C4C', '#00A6A6', '#00A6A6'),
  data: shades('#331C05', '#4C4C4C', '#FF8C1A', '#FF8C1A'),
  data_lists: shades('#331405', '#4C4C4C', '#FF661A', '#FF661A'),
  assets: shades('#1A1D21', '#4C4C4C', '#6E7A8A', '#6E7A8A'),
  more: shades('#331419', '#4C4C4C', '#FF6680', '#FF6680'),
  addons: shades('#0b3331', '#4C4C4C', '#34e4d0', '#34e4d0'),
  text: 'rgba(255, 255, 255, 0.7)',
  textFieldText: '#E5E5E5',
  textField: '#4C4C4C',
  menuHover: 'rgba(255, 255, 255, 0.3)'
};
