/*
 * Builds themes that carry a name, an author and possibly colours of their own, and reads them
 * back from foreign data. What comes from outside enters through CustomTheme.import, whose helpers
 * reduce the accent to an id, a gradient or a set of own colours. The constructor keeps that
 * choice as originalAccent and derives customAccent from it. Colours are looked up in
 * customAccent, while records and changed copies are made from originalAccent, so a gradient stays
 * a gradient instead of turning into its derived variables.
 */
import {clamp} from '../../common/numbers';
import {pageText} from '../locales/page-text';
import type {BlockColors} from './block-colors';
import {parseColor} from './color-helpers';
import {deepDefaults} from './deep-defaults';
import {
  createGradientAccent,
  createPlainAccent,
  DEFAULT_PRIMARY,
  readLinearGradient,
  toHex,
  type ColorStop,
  type OwnAccent
} from './gradients';
import {GUI_THEMES} from './gui-themes';
import {Theme, type ThemeOptions} from './theme';
import {isRecord, numberOr, textOr} from './theme-form';

/** The form in which a gradient is stored and exchanged. */
export interface Gradient {
  colors: ColorStop[];
  direction: number | string;
  /** Of the interface's accents, when it is not the first stop's. */
  primaryColor?: string;
}

/** The id of an accent, or colours of the theme's own. */
export type AccentChoice = string | Gradient | OwnAccent;

export interface CustomThemeOptions extends Partial<Omit<ThemeOptions, 'accent' | 'name'>> {
  name: string;
  accent?: AccentChoice | null;
  description?: string;
  author?: string;
  /** Of the texts in the menu bar; only together with colours of the theme's own. */
  menuBarForeground?: string | null;
  /**
   * Left out, a new one is made; given, the theme keeps its identity, as when it is imported
   * again.
   */
  uuid?: string;
  createdAt?: string;
}

/** The stored and exchanged form of a theme. */
export interface ThemeRecord extends Omit<ThemeOptions, 'accent' | 'name'> {
  uuid: string;
  createdAt: string;
  name: string;
  description: string;
  author: string;
  accent: AccentChoice | null;
  menuBarForeground: string | null;
}

const noTheme = {id: 'vn.customThemes.noTheme', defaultMessage: 'Invalid theme data'};
const incomplete = {id: 'vn.customThemes.incomplete', defaultMessage: 'Missing required theme properties'};
/**
 * Counted after unreadable stops have been dropped.
 */
const MAX_STOPS = 8;
/**
 * The list of colours is what tells a gradient from own colours, which are a record too.
 */
const isGradient = (accent: unknown): accent is Gradient => isRecord(accent) && Array.isArray(accent.colors);

/** A theme that the user has named, to keep and to share. */
export class CustomTheme extends Theme {
  /**
   * Narrows the type alone. Without `declare` a field could be emitted here that overwrites the
   * name which the base constructor has set.
   */
  declare readonly name: string;
  readonly description: string;
  readonly author: string;
  readonly createdAt: string;
  readonly uuid: string;
  readonly menuBarForeground: string | null;
  /** The colours that it has in place of an accent's. */
  readonly customAccent: OwnAccent | null;
  /**
   * The accent in the form it was given, for export and for copies; null when there was none.
   */
  readonly originalAccent: AccentChoice | null;

  constructor(options: CustomThemeOptions) {
    const {accent = null, gui, blocks, menuBarAlign, wallpaper, fonts, appearance} = options;
    // The base class takes the id of an accent. For a gradient or own colours 'red' fills that
    // place, and the colour getters below pass over it; without any accent, red is what the theme
    // wears.
    super(
      typeof accent === 'string' ? accent : 'red',
      gui,
      blocks,
      menuBarAlign,
      wallpaper,
      fonts,
      options.name,
      appearance
    );
    this.description = options.description ?? '';
    this.author = options.author ?? 'User';
    this.createdAt = options.createdAt ?? new Date().toISOString();
    this.uuid = options.uuid ?? newUuid();
    this.originalAccent = accent;
    // The gradient has to be tested first, because it would pass as a record as well and then lack
    // guiColors. A gradient with fewer than two stops makes createLinearGradient throw, and the
    // constructor with it.
    this.customAccent = isGradient(accent) ? accentOfGradient(accent) : isRecord(accent) ? (accent as OwnAccent) : null;
    // Null as well when the accent is a mere id, whatever the options say: with 'blue' a given
    // '#112233' is dropped.
    this.menuBarForeground = this.customAccent && (options.menuBarForeground ?? null);
  }

  /** Takes what comes from a file, a project or the storage. */
  static import(given: unknown): CustomTheme {
    if (!isRecord(given)) throw new Error(pageText(noTheme));
    const {name, gui, blocks, menuBarAlign, wallpaper, fonts, uuid, createdAt} = given;
    // Only presence and type are checked here; whether gui and blocks name known themes is not
    // decided at this point.
    if (![name, gui, blocks].every(text => typeof text === 'string' && text !== '')) {
      throw new Error(pageText(incomplete));
    }
    // Records without `appearance` may hold menuBarLayout and styleSettings at the top level,
    // which are moved into it. An id or a date that is no text or is empty is left out altogether,
    // so that the constructor makes a new one.
    return new CustomTheme({
      name,
      gui,
      blocks,
      menuBarAlign,
      wallpaper,
      fonts,
      accent: readAccent(given.accent),
      description: textOr(given.description, ''),
      author: textOr(given.author, '') || 'Unknown',
      menuBarForeground: colorOr(given.menuBarForeground, null),
      appearance: given.appearance ?? {menuBarLayout: given.menuBarLayout ?? null, styles: given.styleSettings ?? null},
      ...(typeof uuid === 'string' && uuid && {uuid}),
      ...(typeof createdAt === 'string' && createdAt && {createdAt})
    });
  }

  get gradient(): Gradient | null {
    return isGradient(this.originalAccent) ? this.originalAccent : null;
  }

  override _getOptions(): ThemeOptions {
    // The cast hides that this may be a record. Passing the 'red' from the constructor instead
    // would lose the theme's own colours in every copy made from these options.
    return {...super._getOptions(), accent: (this.originalAccent ?? this.accent) as string};
  }

  /** Any change makes another theme of the same name, so that the kept one stays as it is. */
  override _create(options: ThemeOptions): CustomTheme {
    // The uuid is left out on purpose, which gives the copy a new one, while createdAt stays. If
    // the change puts an id in place of own colours, the constructor drops menuBarForeground.
    const {description, author, createdAt, menuBarForeground} = this;
    return new CustomTheme({...options, name: String(options.name), description, author, createdAt, menuBarForeground});
  }

  override getGuiColors(): Record<string, any> {
    if (!this.customAccent) return super.getGuiColors();
    // The first source wins, so own colours come before those of the interface theme. The empty
    // target takes the writes; GUI_THEMES is shared and must not change.
    return deepDefaults({}, this.customAccent.guiColors, GUI_THEMES[this.gui].guiColors);
  }

  override getBlockColors(): BlockColors {
    if (!this.customAccent) return super.getBlockColors();
    const {colors} = this.blockTheme;
    // Own colours come first, then what the interface theme asks of blocks, then the block theme
    // fills the rest.
    return deepDefaults({}, this.customAccent.blockColors ?? {}, GUI_THEMES[this.gui].blockColors, colors);
  }

  override getMenuBarForeground(): string | null {
    return this.menuBarForeground;
  }

  /**
   * Importing the result gives an equal record, since id and date go along and the accent leaves
   * in the form it was chosen in.
   */
  export(): ThemeRecord {
    const {
      uuid,
      createdAt,
      name,
      description,
      author,
      originalAccent,
      menuBarForeground,
      gui,
      blocks,
      menuBarAlign,
      appearance,
      wallpaper,
      fonts
    } = this;
    return {
      uuid,
      createdAt,
      name,
      description,
      author,
      accent: originalAccent,
      menuBarForeground,
      gui,
      blocks,
      menuBarAlign,
      appearance,
      wallpaper,
      fonts
    };
  }
}

/**
 * The time in milliseconds and up to nine random base-36 digits; slice(2) cuts off the leading
 * "0.". The random part separates themes made in the same millisecond.
 */
export const newUuid = (): string => `custom-theme-${Date.now()}-${Math.random().toString(36).slice(2, 11)}`;

/**
 * The default is reached when there is neither a primary colour nor a stop.
 */
const primaryOf = ({primaryColor, colors}: Gradient): string => primaryColor ?? colors[0]?.color ?? DEFAULT_PRIMARY;

const accentOfGradient = (gradient: Gradient): OwnAccent =>
  createGradientAccent(gradient.colors, primaryOf(gradient), {direction: gradient.direction});

/** The record of a gradient, for a theme that is to have one. */
export function gradientRecord(colors: readonly ColorStop[], direction: number | string, primary?: string): Gradient {
  // The mapping makes new objects, so sorting leaves the caller's list alone. A primary equal to
  // the first stop is not stored, as primaryOf finds it there: with #feca57 at 50 and #ff6b6b at
  // 0, the primary #ff6b6b is left out.
  const sorted = colors.map(({color, position}) => ({color, position})).sort((a, b) => a.position - b.position);
  return {colors: sorted, direction, ...(primary && primary !== sorted[0]?.color && {primaryColor: primary})};
}

/** The stops in order, and the colour of the accents. */
export const gradientInfo = (gradient: Gradient) => ({
  colorStops: gradient.colors.toSorted((a, b) => a.position - b.position),
  direction: numberOr(gradient.direction, 90),
  primaryColor: primaryOf(gradient)
});

/** Colours enter style sheets, so only what is one passes; as six digits, which colour fields need. */
function colorOr<T>(color: unknown, missing: T): string | T {
  // Six digits pass unchanged, their case included. Others are converted: #fff becomes #ffffff,
  // and rgb(0 0 0) becomes #000000.
  if (typeof color === 'string' && /^#[\da-f]{6}$/i.test(color)) return color;
  const rgb = parseColor(color);
  // parseColor can return NaN channels, for instance for rgb(a b c), and toHex would write them
  // out as "NaN".
  return rgb && Object.values(rgb).every(Number.isFinite) ? toHex(rgb) : missing;
}

export function readStops(given: readonly unknown[]): ColorStop[] {
  // Entries that are no records or have no readable colour vanish without an error. A position of
  // '200' ends at 100, one of NaN at 0.
  const stops = given.filter(isRecord).flatMap(({color, position}) => {
    const known = colorOr(color, null);
    return known === null ? [] : {color: known, position: clamp(numberOr(position, 0), 0, 100)};
  });
  return stops.slice(0, MAX_STOPS);
}

/**
 * Any input gives an accent: what fits none of the three forms becomes the plain default one.
 */
function readAccent(accent: unknown): AccentChoice {
  if (typeof accent === 'string' && accent) return accent;
  if (isGradient(accent)) {
    // Undefined instead of null when unreadable; the spread below then adds no primaryColor. A
    // direction such as '9;}' is no finite number and gives way to '90', as it too ends up in a
    // style sheet.
    const primary = colorOr(accent.primaryColor, undefined);
    return {
      colors: readStops(accent.colors),
      direction: Number.isFinite(Number(accent.direction || NaN)) ? accent.direction : '90',
      ...(primary && {primaryColor: primary})
    };
  }
  return isRecord(accent) && isRecord(accent.guiColors)
    ? readOwnAccent(accent.guiColors, accent.blockColors)
    : createPlainAccent(DEFAULT_PRIMARY);
}

/** Older versions wrote gradients in this form too. */
function readOwnAccent(guiColors: Record<string, unknown>, blockColors: unknown): AccentChoice {
  // The gradient is recovered from the menu bar's image, where createGradientAccent puts it. One
  // stop is not enough for a gradient, so such a record is read as plain variables.
  const gradient = readLinearGradient(textOr(guiColors['menu-bar-background-image'], ''));
  if (gradient && gradient.stops.length > 1) {
    // generateAccentColors stores the primary under this name, which is why it can be taken back
    // from here.
    const primary = colorOr(guiColors['looks-secondary'], undefined);
    return gradientRecord(readStops(gradient.stops), gradient.direction, primary);
  }
  // The pattern admits the mixtures that hexToRgba writes for hex colours, such as color-mix(in
  // srgb, #ff6b6b 35%, transparent), which parseColor does not read.
  const isColor = (color: unknown): color is string =>
    typeof color === 'string' &&
    (parseColor(color) !== null || /^color-mix\(in srgb, #\w+ \d+%, transparent\)$/.test(color));
  // Drops single entries, not the record: 'none' or an image goes, and the colours beside it stay
  // as written.
  const colorsOf = (record: unknown): Record<string, string> =>
    Object.fromEntries(
      Object.entries(isRecord(record) ? record : {}).filter((entry): entry is [string, string] => isColor(entry[1]))
    );
  return {guiColors: colorsOf(guiColors), blockColors: colorsOf(blockColors)};
}
