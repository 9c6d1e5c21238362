import type {MessageDescriptor} from 'react-intl';
import {ACCENTS, DEFAULT_ACCENT} from './accents';
import type {BlockColors} from './block-colors';
import {BLOCK_THEMES, DEFAULT_BLOCK_THEME, type BlockTheme} from './block-themes';
import {deepDefaults} from './deep-defaults';
import {DEFAULT_GUI_THEME, GUI_THEMES} from './gui-themes';
import {DEFAULT_MENU_BAR_ALIGN, MENU_BAR_ALIGNS} from './menu-bar-aligns';
import {readAppearance, readFonts, readWallpaper} from './theme-form';

export interface Wallpaper {
  url: string;
  opacity: number;
  darkness: number;
  gridVisible: boolean;
  history: string[];
}
export interface Fonts {
  system: string[];
  google: string[];
  history: string[];
}
/** Appearance options by id; each means something only to its own option. */
export type Appearance = Record<string, any>;

/** What a theme is made of, apart from its serial number. */
export interface ThemeOptions {
  accent: string;
  gui: string;
  blocks: string;
  menuBarAlign: string;
  wallpaper: Wallpaper;
  fonts: Fonts;
  name: string | MessageDescriptor;
  appearance: Appearance;
}

let serial = 0;

const known = (table: object, id: string | undefined, fallback: string): string =>
  id !== undefined && Object.hasOwn(table, id) ? id : fallback;

/** How an editor page looks. Never changes: `set` gives a new value, and values are told apart by `id`. */
export class Theme implements ThemeOptions {
  static readonly defaults: Readonly<Record<string, Theme>> = Object.assign(
    Object.create(null),
    Object.fromEntries(
      Object.entries(GUI_THEMES).map(([gui, {name}]) => [
        gui,
        new Theme(DEFAULT_ACCENT, gui, DEFAULT_BLOCK_THEME, DEFAULT_MENU_BAR_ALIGN, undefined, undefined, name)
      ])
    )
  );

  readonly id: number;
  readonly accent: string;
  readonly gui: string;
  readonly blocks: string;
  readonly menuBarAlign: string;
  readonly wallpaper: Wallpaper;
  readonly fonts: Fonts;
  readonly name: string | MessageDescriptor;
  readonly appearance: Appearance;
  /** Kept, as "custom" may mean other colours later. */
  protected readonly blockTheme: BlockTheme;

  constructor(
    accent?: string,
    gui?: string,
    blocks?: string,
    menuBarAlign?: string,
    wallpaper?: Wallpaper | null,
    fonts?: Fonts | null,
    name?: string | MessageDescriptor | null,
    appearance?: Appearance | null
  ) {
    this.id = ++serial;
    this.accent = known(ACCENTS, accent, DEFAULT_ACCENT);
    this.gui = known(GUI_THEMES, gui, DEFAULT_GUI_THEME);
    this.blocks = known(BLOCK_THEMES, blocks, DEFAULT_BLOCK_THEME);
    this.blockTheme = BLOCK_THEMES[this.blocks];
    this.menuBarAlign = known(MENU_BAR_ALIGNS, menuBarAlign, DEFAULT_MENU_BAR_ALIGN);
    this.wallpaper = readWallpaper(wallpaper);
    this.fonts = readFonts(fonts);
    this.name = name || gui!;
    this.appearance = readAppearance(appearance);
  }

  /** Overridden by themes with more to them, as `_create` is, so that `set` keeps their kind. */
  _getOptions(): ThemeOptions {
    const {accent, gui, blocks, menuBarAlign, wallpaper, fonts, name, appearance} = this;
    return {accent, gui, blocks, menuBarAlign, wallpaper, fonts, name, appearance};
  }

  _create(options: ThemeOptions): Theme {
    const {accent, gui, blocks, menuBarAlign, wallpaper, fonts, name, appearance} = options;
    return new Theme(accent, gui, blocks, menuBarAlign, wallpaper, fonts, name, appearance);
  }

  set<K extends keyof ThemeOptions>(property: K, value: ThemeOptions[K]): Theme {
    const options = this._getOptions();
    if (!Object.hasOwn(options, property)) throw new Error(`Unknown theme property: ${property}`);
    return this._create({...options, [property]: value});
  }

  setAppearance(changes: Appearance): Theme {
    return this.set('appearance', {...this.appearance, ...changes});
  }

  getBlocksMediaFolder(): string {
    return this.blockTheme.blocksMediaFolder;
  }

  /** Style variables without the leading "--". */
  getGuiColors(): Record<string, any> {
    return deepDefaults({}, ACCENTS[this.accent].guiColors, GUI_THEMES[this.gui].guiColors, this.blockTheme.colors);
  }

  getBlockColors(): BlockColors {
    const {colors} = this.blockTheme;
    return deepDefaults({}, ACCENTS[this.accent].blockColors, GUI_THEMES[this.gui].blockColors, colors);
  }

  /** The colour of the menu bar's texts, where the theme has one of its own. */
  getMenuBarForeground(): string | null {
    return null;
  }

  isDark(): boolean {
    return this.getGuiColors()['color-scheme'] === 'dark';
  }

  getStageBlockColors(): BlockColors {
    return (this.blockTheme.useForStage ? this : Theme.defaults.light).getBlockColors();
  }

  getCustomExtensionColors(): BlockTheme['customExtensionColors'] {
    return this.blockTheme.customExtensionColors;
  }

  /** Blocks of extensions are defined anew when this changes. */
  getBlocksThemeId(): string {
    return `${this.blocks}-${this.getBlocksMediaFolder()}-${Object.values(this.blockTheme.colors.pen)}`;
  }
}
