/** The colours of one category: fill, shadow blocks, outline and menus, field backgrounds. */
export interface CategoryColours {
  /**
   * The four fields are plain strings, so the compiler notices neither a mistyped colour nor two
   * that have changed places.
   */
  primary: string;
  secondary: string;
  tertiary: string;
  /**
   * Equals tertiary unless a category names a fourth colour; below, only patch does.
   */
  quaternary: string;
}
/**
 * Taken from the defaults themselves, so a key added there is at once required of everything typed
 * as BlockColours. The defaults are not declared "as const", which leaves their types wide: a
 * colour is any string, hasOutlineText any boolean and stackGlowSize any number, and other values
 * than the default ones fit.
 */
export type BlockColours = typeof defaultBlockColours;

/**
 * The order of the arguments is that of the fields. The fourth falls back to the third: motion
 * passes three colours and gets '#3373CC' as both tertiary and quaternary, while patch keeps
 * '#24827F' as tertiary and '#1B615F' as quaternary. Each call makes its own object, so changing
 * one category leaves the others alone.
 */
const category = (primary: string, secondary: string, tertiary: string, quaternary = tertiary): CategoryColours => ({
  primary,
  secondary,
  tertiary,
  quaternary
});

/** What blocks and the workspace look like while no theme says otherwise. */
export const defaultBlockColours = {
  motion: category('#4C97FF', '#4280D7', '#3373CC'),
  looks: category('#9966FF', '#855CD6', '#774DCB'),
  sounds: category('#CF63CF', '#C94FC9', '#BD42BD'),
  control: category('#FFAB19', '#EC9C13', '#CF8B17'),
  event: category('#FFBF00', '#E6AC00', '#CC9900'),
  sensing: category('#5CB1D6', '#47A8D1', '#2E8EB8'),
  pen: category('#0fBD8C', '#0DA57A', '#0B8E69'),
  operators: category('#59C059', '#46B946', '#389438'),
  strings: category('#00A6A6', '#009292', '#007A7A'),
  data: category('#FF8C1A', '#FF8000', '#DB6E00'),
  data_lists: category('#FF661A', '#FF5500', '#E64D00'),
  assets: category('#6E7A8A', '#5E6977', '#4F5866'),
  more: category('#FF6680', '#FF4D6A', '#FF3355'),
  addons: category('#29beb8', '#3aa8a4', '#3aa8a4'),
  patch: category('#2DA4A0', '#66BDBA', '#24827F', '#1B615F'),
  text: '#FFFFFF',
  /** Texts have the colour of their block's outline instead. */
  hasOutlineText: false,
  workspace: '#F9F9F9',
  toolboxHover: '#4C97FF',
  toolboxSelected: '#E9EEF2',
  toolboxText: '#575E75',
  toolbox: '#FFFFFF',
  blackText: '#575E75',
  flyout: '#F9F9F9',
  scrollbar: '#CECDCE',
  scrollbarHover: '#CECDCE',
  textField: '#FFFFFF',
  textFieldText: '#575E75',
  insertionMarker: '#000000',
  insertionMarkerOpacity: 0.2,
  dragShadowOpacity: 0.6,
  stackGlow: '#FFF200',
  stackGlowSize: 4,
  stackGlowOpacity: 1,
  replacementGlow: '#FFFFFF',
  replacementGlowSize: 2,
  replacementGlowOpacity: 1,
  colourPickerStroke: '#FFFFFF',
  fieldShadow: 'rgba(255, 255, 255, 0.3)',
  dropDownShadow: 'rgba(0, 0, 0, .3)',
  numPadBackground: '#547AB2',
  numPadBorder: '#435F91',
  numPadActiveBackground: '#435F91',
  numPadText: 'white',
  valueReportBackground: '#FFFFFF',
  valueReportBorder: '#AAAAAA',
  valueReportForeground: '#000000',
  menuHover: 'rgba(0, 0, 0, 0.2)',
  contextMenuBackground: '#ffffff',
  contextMenuBorder: '#cccccc',
  contextMenuForeground: '#000000',
  contextMenuActiveBackground: '#d6e9f8',
  contextMenuDisabledForeground: '#cccccc',
  flyoutLabelColor: '#575E75',
  checkboxInactiveBackground: '#ffffff',
  checkboxInactiveBorder: '#c8c8c8',
  checkboxActiveBackground: '#4C97FF',
  checkboxActiveBorder: '#3373CC',
  checkboxCheck: '#ffffff',
  buttonBorder: '#c6c6c6',
  buttonActiveBackground: '#ffffff',
  buttonForeground: '#575E75',
  zoomIconFilter: 'none',
  gridColor: '#dddddd'
};
