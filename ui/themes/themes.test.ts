/*
 * Pins down how themes merge their colours, read stored values and recolour extension blocks,
 * along with the colour, hash and quoting helpers around them. Most cases call pure functions with
 * literal results. The stored theme is different: its module is loaded afresh for each case, after
 * the browser's globals have been replaced.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {parseColor, relativeLuminance} from './color-helpers';
import {DARK_EXTENSION_COLORS, HIGH_CONTRAST_EXTENSION_COLORS} from './extension-colors';
import {injectExtensionBlockTheme} from './extension-block-theme';
import {cssString} from '../../common/css-string';
import {projectThemeHash} from './project-theme';
import {Theme} from './theme';

describe('theme', () => {
  const light = Theme.defaults.light;

  it('merges accent, page and block colours in this order', () => {
    expect(light.getGuiColors()).toMatchObject({
      'looks-secondary': '#75C1C4',
      'menu-bar-background': 'var(--looks-secondary)'
    });
    const red = new Theme('red', 'dark');
    expect(red.getBlockColors()).toMatchObject({
      checkboxActiveBackground: '#ff4c4c',
      workspace: '#1e1e1e',
      motion: {primary: '#4C97FF'}
    });
    // Same page theme as above, other blocks: the workspace stays #1e1e1e while motion goes from
    // #4C97FF to #80B5FF.
    expect(new Theme('blue', 'dark', 'high-contrast').getBlockColors()).toMatchObject({
      workspace: '#1e1e1e',
      motion: {primary: '#80B5FF'},
      patch: {primary: '#2DA4A0'}
    });
    // These blocks are not used for the stage, so it gets the light default's colours, without the
    // red accent.
    expect(new Theme('red', 'light', 'dark').getStageBlockColors()).toEqual(light.getBlockColors());
  });

  it('takes unknown names for the defaults, and changes by making another', () => {
    // "constructor" exists on every plain object, so a lookup without `Object.hasOwn` would accept
    // it. The name is "none" because a theme without a name takes the page theme as it was given,
    // before the fallback.
    expect(new Theme('constructor', 'none')).toMatchObject({accent: 'pale-blue', gui: 'light', name: 'none'});
    const changed = light.set('accent', 'pink').setAppearance({a: 1}).setAppearance({b: 2});
    expect(changed).toMatchObject({accent: 'pink', appearance: {a: 1, b: 2}});
    expect(light.appearance).toEqual({});
    // `id` is no option of a theme. The casts get it past the types, so that the check at run time
    // is reached.
    expect(() => light.set('id' as never, 1 as never)).toThrow('Unknown theme property: id');
  });

  it('never changes a table through what it gives away', () => {
    // Writes into a returned object on purpose; the next call must build its result from untouched
    // tables.
    light.getBlockColors().motion.primary = 'broken';
    expect(light.getBlockColors().motion.primary).toBe('#4C97FF');
  });
});

it('reads colours in every notation', () => {
  // Rounds the channels and joins them, so a colour that cannot be parsed becomes an empty text.
  const rgb = (color: string) =>
    Object.values(parseColor(color) ?? {})
      .map(Math.round)
      .join();
  // Alpha is dropped, five digits are no notation, and a hue of -60 wraps round to 300, which is
  // magenta.
  expect(
    [
      '#fff',
      '#12345',
      '#ff000080',
      'rgb(255 255 255 / 50%)',
      'rgba(100%, 0%, 0%, 1)',
      'hsl(-60, 100%, 50%)',
      'none'
    ].map(rgb)
  ).toEqual(['255,255,255', '', '255,0,0', '255,255,255', '255,0,0', '255,0,255', '']);
  // For #333333 each channel is 51 / 255 = 0.2, which is about 0.033 in linear light, hence 0.03.
  expect(
    ['#ffcc00', '#75C1C4', 'hsla(215, 100%, 95%, 1)', '#333333'].map(color =>
      Number(relativeLuminance(color).toFixed(2))
    )
  ).toEqual([0.64, 0.46, 0.86, 0.03]);
});

it('fits the colour of an extension to the block theme', () => {
  // Runs every function of the table in the order of its keys, so reordering the table changes the
  // expected lists.
  const all = (colors: typeof DARK_EXTENSION_COLORS, color: string) =>
    Object.values(colors).map(change => change!(color));
  expect(all(HIGH_CONTRAST_EXTENSION_COLORS, '#FF0000')).toEqual([
    '#ff7f7f',
    '#ff7f7f',
    '#cc0000',
    '#ff9999',
    '#ff7f7f',
    '#cc0000'
  ]);
  expect(all(DARK_EXTENSION_COLORS, '#FF0000')).toEqual([
    '#4c0000',
    '#4C4C4C',
    '#FF0000',
    '#FF0000',
    '#4c0000',
    '#FF0000'
  ]);
  expect(HIGH_CONTRAST_EXTENSION_COLORS.primary!('#808080')).toBe('#cccccc');
});

it("names a project's theme by its text, and lets none of its names out of their quotes", () => {
  expect([projectThemeHash('abc'), projectThemeHash('')]).toEqual(['b873285', '1505']);
  // The quote and "<" become hexadecimal escapes, each ended by a space. The text can then close
  // neither the CSS string nor the style element; the brace is harmless inside the string.
  expect(cssString('a"}</style>')).toBe('"a\\22 }\\3c /style>"');
});

describe('stored theme', () => {
  const storage = new Map<string, string>();
  beforeEach(() => {
    storage.clear();
    // Without this, the import in each case would return the module already loaded, with whatever
    // state it kept from the case before.
    vi.resetModules();
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => storage.get(key) ?? null,
      setItem: (key: string, value: string) => storage.set(key, value),
      removeItem: (key: string) => storage.delete(key)
    });
    // Matches just queries that contain "scheme", so the system seems to prefer dark; that is why
    // cases without a usable page theme expect "dark".
    vi.stubGlobal('matchMedia', (query: string) => ({matches: query.includes('scheme'), addEventListener() {}}));
  });
  afterEach(() => vi.unstubAllGlobals());

  // Covers nothing stored, a bare word, records with unknown or missing parts, broken JSON, and
  // JSON that is no record. A `menuBarLayout` at the top level has to arrive inside `appearance`.
  it.each([
    [undefined, {gui: 'dark', accent: 'pale-blue'}],
    ['light', {gui: 'light'}],
    ['{"gui":"midnight","accent":"none"}', {gui: 'midnight', accent: 'pale-blue'}],
    [
      '{"accent":"red","menuBarLayout":{"orders":{},"hidden":[]}}',
      {gui: 'dark', accent: 'red', appearance: {menuBarLayout: {orders: {}, hidden: []}}}
    ],
    ['[1', {gui: 'dark'}],
    ['5', {gui: 'dark'}]
  ])('%s', async (stored, expected) => {
    if (stored) storage.set('zp:theme', stored);
    // Imported after the store is filled, so the value is there even for code that runs on
    // loading.
    const {detectTheme} = await import('./detect-theme');
    expect(detectTheme()).toMatchObject(expected);
  });
});

it('dresses extension blocks in the theme of the others', () => {
  const args0 = [{type: 'field_image', src: 'own'}];
  const own = {type: 'chart_draw', colour: '#ff0000', colourSecondary: '#dd0000', args0};
  const plain = {type: 'note_add', colour: '#0FBD8C', extensions: ['default_extension_colors']};
  // `toBe` asks for the very same object here: with the default blocks nothing is copied.
  expect(injectExtensionBlockTheme(own, new Theme())).toBe(own);
  const dark = new Theme('red', 'dark', 'dark');
  expect(injectExtensionBlockTheme(own, dark)).toMatchObject({
    colour: '#4c0000',
    colourSecondary: '#4C4C4C',
    colourTertiary: '#ff0000',
    args0
  });
  expect(injectExtensionBlockTheme(plain, dark)).toMatchObject({colour: '#03251C', colourQuaternary: '#0fBD8C'});
  // Equal in content is enough here, unlike the `toBe` above.
  expect(injectExtensionBlockTheme(own, new Theme('red', 'light', 'custom'))).toEqual(own);
});
