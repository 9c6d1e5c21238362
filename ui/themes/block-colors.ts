export interface CategoryColors { primary: string; secondary: string; tertiary: string; quaternary: string }

/** The block editor's colours: one record per category, and one value per surface, text, glow and menu. */
export type BlockColors = Record<string, any>;

const shades = (primary: string, secondary: string, tertiary: string, quaternary: string): CategoryColors =>
  ({primary, secondary, tertiary, quaternary});

export const DEFAULT_BLOCK_COLORS: BlockColors = {
  motion: shades('#4C97FF', '#4280D7', '#3373CC', '#3373CC'),
  looks: shades('#9966FF', '#855CD6', '#774DCB', '#774DCB'),
  sounds: shades('#CF63CF', '#C94FC9', '#BD42BD', '#BD42BD'),
  control: shades('#FFAB19', '#EC9C13', '#CF8B17', '#CF8B17'),
  event: shades('#FFBF00', '#E6AC00', '#CC9900', '#CC9900'),
  sensing: shades('#5CB1D6', '#47A8D1', '#2E8EB8', '#2E8EB8'),
  pen: shades('#0fBD8C', '#0DA57A', '#0B8E69', '#0B8E69'),
  operators: shades('#59C059', '#46B946', '#389438', '#389438'),
  strings: shades('#00A6A6', '#009292', '#007A7A', '#007A7A'),
  data: shades('#FF8C1A', '#FF8000', '#DB6E00', '#DB6E00'),
  data_lists: shades('#FF661A', '#FF5500', '#E64D00', '#E64D00'),
  assets: shades('#6E7A8A', '#5E6977', '#4F5866', '#4F5866'),
  more: shades('#FF6680', '#FF4D6A', '#FF3355', '#FF3355'),
  addons: shades('#29beb8', '#3aa8a4', '#3aa8a4', '#3aa8a4'),
  patch: shades('#2DA4A0', '#66BDBA', '#24827F', '#1B615F'),
  text: '#FFFFFF', workspace: '#F9F9F9', toolboxHover: '#4C97FF', toolboxSelected: '#E9EEF2', toolboxText: '#575E75',
  toolbox: '#FFFFFF', blackText: '#575E75', flyout: '#F9F9F9', scrollbar: '#CECDCE', scrollbarHover: '#CECDCE',
  textField: '#FFFFFF', textFieldText: '#575E75', insertionMarker: '#000000', insertionMarkerOpacity: 0.2,
  dragShadowOpacity: 0.6, stackGlow: '#FFF200', stackGlowSize: 4, stackGlowOpacity: 1, replacementGlow: '#FFFFFF',
  replacementGlowSize: 2, replacementGlowOpacity: 1, colourPickerStroke: '#FFFFFF',
  fieldShadow: 'rgba(255, 255, 255, 0.3)', dropDownShadow: 'rgba(0, 0, 0, .3)', numPadBackground: '#547AB2',
  numPadBorder: '#435F91', numPadActiveBackground: '#435F91', numPadText: 'white', valueReportBackground: '#FFFFFF',
  valueReportBorder: '#AAAAAA', valueReportForeground: '#000000', menuHover: 'rgba(0, 0, 0, 0.2)',
  contextMenuBackground: '#ffffff', contextMenuBorder: '#cccccc', contextMenuForeground: '#000000',
  contextMenuActiveBackground: '#d6e9f8', contextMenuDisabledForeground: '#cccccc', flyoutLabelColor: '#575E75',
  checkboxInactiveBackground: '#ffffff', checkboxInactiveBorder: '#c8c8c8', checkboxActiveBackground: '#4C97FF',
  checkboxActiveBorder: '#3373CC', checkboxCheck: '#ffffff', buttonBorder: '#c6c6c6',
  buttonActiveBackground: '#ffffff', buttonForeground: '#575E75', zoomIconFilter: 'none', gridColor: '#dddddd'
};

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
  text: '#000000', textFieldText: '#000000', toolboxText: '#000000', blackText: '#000000', toolboxHover: '#3373CC',
  insertionMarker: '#000000', insertionMarkerOpacity: 0.2, fieldShadow: 'rgba(255, 255, 255, 0.3)',
  dragShadowOpacity: 0.6, menuHover: 'rgba(255, 255, 255, 0.3)'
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
  text: 'rgba(255, 255, 255, 0.7)', textFieldText: '#E5E5E5', textField: '#4C4C4C',
  menuHover: 'rgba(255, 255, 255, 0.3)'
};
