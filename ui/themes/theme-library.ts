/*
 * Holds the user's custom themes as one stored JSON list and carries them in and out of files.
 * Additions, updates and imported themes end in `put`, which replaces by uuid or appends, and then
 * in `save`, which turns a refused write into an error. Limits and free names are checked before
 * `put`, so a failed check leaves the stored list as it was. An import runs its entries one by one
 * through that same path and gathers their failures instead of throwing them.
 */
import type {MessageDescriptor} from 'react-intl';
import {pageText} from '../locales/page-text';
import {jsonSetting} from '../preferences/setting';
import {normalizeAppearance} from './appearance-options';
import {CustomTheme, gradientRecord, readStops, type CustomThemeOptions, type ThemeRecord} from './custom-theme';
import {createPlainAccent, DEFAULT_PRIMARY, type ColorStop} from './gradients';
import type {Theme} from './theme';
import {isRecord, numberOr, textOr} from './theme-form';

/**
 * Checked in `addTheme` alone: with 50 themes kept the next one is refused, while updating one of
 * the 50 still works.
 */
const MAX_THEMES = 50;

/** Told to the user. */
const problems = {
  noName: {id: 'vn.customThemes.noName', defaultMessage: 'Theme name is required'},
  tooMany: {id: 'vn.customThemes.tooMany', defaultMessage: 'Maximum number of custom themes ({most}) reached'},
  nameTaken: {id: 'vn.customThemes.nameTaken', defaultMessage: 'Theme with name "{name}" already exists'},
  full: {id: 'vn.customThemes.full', defaultMessage: 'Storage quota exceeded - try deleting some themes'},
  notImported: {id: 'vn.customThemes.notImported', defaultMessage: 'Failed to import theme "{name}": {error}'},
  noThemes: {id: 'vn.customThemes.noThemes', defaultMessage: 'Invalid import data format'},
  fewStops: {id: 'vn.customThemes.fewStops', defaultMessage: 'Gradient themes must have at least 2 color stops'}
} satisfies Record<string, MessageDescriptor>;

/**
 * Returns the error rather than throwing it, so callers write `throw problem(...)` and TypeScript
 * sees the end of the branch; `importThemes` uses just its message.
 */
const problem = (name: keyof typeof problems, values?: Record<string, unknown>): Error =>
  new Error(pageText(problems[name], values));

/** Every change reads the list anew: other pages change it too. */
export const customThemes = jsonSetting<CustomTheme[]>(
  'zp:custom-themes',
  [],
  stored => (Array.isArray(stored) ? stored.flatMap(importOrSkip) : []),
  {
    isCarried: true,
    // Themes are stored as their exported records, the form that `CustomTheme.import` reads back
    // in `importOrSkip`.
    write: themes =>
      JSON.stringify(
        themes.map(theme => theme.export()),
        null,
        2
      )
  }
);

/**
 * Gives a list of one or none, which `flatMap` joins. A record that throws costs the user that
 * theme and not the whole list; the next save then writes the list without it.
 */
function importOrSkip(record: unknown): CustomTheme[] {
  try {
    return [CustomTheme.import(record)];
  } catch (error) {
    console.warn('Failed to load custom theme', isRecord(record) ? record.name : record, error);
    return [];
  }
}

/** The file of a library, or of one theme. */
export interface ThemeFile {
  version: string;
  platform: string;
  timestamp: number;
  themes: ThemeRecord[];
}

/**
 * An empty list clears the setting instead of storing "[]". `set` reports a failed write by a
 * falsy result, which becomes an error here so that no caller takes the change for kept.
 */
function save(themes: CustomTheme[]): void {
  if (themes.length === 0) customThemes.reset();
  else if (!customThemes.set(themes)) throw problem('full');
}

/**
 * Checks neither the name nor the number of themes: callers do so first. A theme whose uuid is
 * held keeps its place in the list, a new one goes to the end.
 */
function put(theme: CustomTheme): CustomTheme {
  const themes = customThemes.get();
  const isHeld = themes.some(({uuid}) => uuid === theme.uuid);
  save(isHeld ? themes.map(other => (other.uuid === theme.uuid ? theme : other)) : [...themes, theme]);
  return theme;
}

/**
 * For callers that cannot go on without the theme, where `getTheme` would answer null.
 */
function heldTheme(uuid: string): CustomTheme {
  const theme = getTheme(uuid);
  if (!theme) throw new Error('Theme not found');
  return theme;
}

/**
 * Gives back the trimmed name, so "  Sea " becomes "Sea"; a name of spaces alone throws.
 */
export const requireName = (name: string): string => {
  const trimmed = name.trim();
  if (!trimmed) throw problem('noName');
  return trimmed;
};

export const getTheme = (uuid: string): CustomTheme | null =>
  customThemes.get().find(theme => theme.uuid === uuid) ?? null;

export function addTheme(theme: CustomTheme): CustomTheme {
  const themes = customThemes.get();
  if (themes.length >= MAX_THEMES) throw problem('tooMany', {most: MAX_THEMES});
  // Must come before `put`, which would write a second theme of this name without complaint.
  demandFreeName(theme);
  return put(theme);
}

/** Of two themes with one name, the next import would keep one. */
function demandFreeName({name, uuid}: {name: string; uuid: string}): void {
  // The theme's own uuid is left out, or a theme would collide with itself. Names are compared
  // exactly: "Sea" and "sea" can stand side by side.
  if (customThemes.get().some(other => other.name === name && other.uuid !== uuid)) throw problem('nameTaken', {name});
}

export function removeTheme(uuid: string): boolean {
  const themes = customThemes.get();
  const others = themes.filter(theme => theme.uuid !== uuid);
  // Equal lengths mean that no theme had this uuid, so nothing is written.
  if (others.length === themes.length) return false;
  save(others);
  return true;
}

/** An empty name keeps the old one. */
export function updateTheme(uuid: string, changes: Partial<CustomThemeOptions>): CustomTheme {
  const held = heldTheme(uuid);
  const name = changes.name || held.name;
  // Checked just for a real change of name, so other changes to a theme never fail because of its
  // name.
  if (name !== held.name) demandFreeName({name, uuid});
  // The order of the spreads matters: changes go over the held record, and the name comes last,
  // because an empty one in `changes` would replace the old. A key that is present but undefined
  // overrides as well.
  return put(new CustomTheme({...held.export(), ...changes, name}));
}

/**
 * An import knows this form by its `themes` list; the other three fields are not read by
 * `entriesOf`.
 */
export const exportThemes = (themes: readonly CustomTheme[]): ThemeFile => ({
  version: '2.0',
  platform: 'Ovelt',
  timestamp: Date.now(),
  themes: themes.map(theme => theme.export())
});

/** Keeps how the page looks now under a name. */
export function createFromCurrentTheme(current: Theme, name: string, description = ''): CustomTheme {
  // The menu bar's text colour is not among these options, so it is asked for separately below; a
  // plain `Theme` answers null.
  const {accent, gui, blocks, menuBarAlign, wallpaper, fonts, appearance} = current._getOptions();
  return addTheme(
    new CustomTheme({
      name: requireName(name),
      description: description.trim(),
      accent,
      gui,
      blocks,
      menuBarAlign,
      wallpaper,
      fonts,
      appearance: normalizeAppearance(appearance),
      menuBarForeground: current.getMenuBarForeground()
    })
  );
}

/** A gradient theme that is like another one in all else. It is not kept yet. */
export function gradientTheme(
  name: string,
  description: string,
  stops: readonly ColorStop[],
  primary: string,
  direction: number,
  base: Theme
): CustomTheme {
  const {gui, blocks, menuBarAlign, wallpaper, fonts, appearance} = base;
  return new CustomTheme({
    name: requireName(name),
    description: description.trim(),
    accent: gradientRecord(stops, direction, primary),
    gui,
    blocks,
    menuBarAlign,
    wallpaper,
    fonts,
    appearance: normalizeAppearance(appearance)
  });
}

/**
 * Each entry of the file ends in exactly one of the three, so the two counts and the number of
 * errors add up to the number of entries.
 */
export interface ImportResult {
  imported: number;
  skipped: number;
  errors: string[];
}

/** Of a file; themes whose names are taken are left out. */
export function importThemes(data: unknown): ImportResult {
  const result: ImportResult = {imported: 0, skipped: 0, errors: []};
  // `entriesOf` runs outside the `try`: data of no known form fails the whole import, while a bad
  // record just adds an error.
  for (const {record, read} of entriesOf(data)) {
    try {
      let theme = read(record);
      // Read again for each entry, as the one before may have been added: of two entries with one
      // name in the same file, the second is skipped.
      const themes = customThemes.get();
      if (themes.some(({name}) => name === theme.name)) {
        result.skipped++;
        continue;
      }
      // The kept theme has been renamed since: this is another one now.
      if (getTheme(theme.uuid)) theme = theme._create(theme._getOptions());
      // The limit counts here too. With 49 themes kept and three new ones in the file, the first
      // is imported and the other two end up in `errors`.
      addTheme(theme);
      result.imported++;
    } catch (error) {
      // Taken from the raw record, because reading it may be what failed.
      const name = isRecord(record) ? textOr(record.name, 'Unknown') : 'Unknown';
      result.errors.push(problem('notImported', {name, error: (error as Error).message}).message);
    }
  }
  return result;
}

/**
 * Pairs a record with the reader for its form, so that the loop in `importThemes` need not know
 * which form the file had.
 */
interface Entry {
  record: unknown;
  read: (record: any) => CustomTheme;
}

function entriesOf(data: unknown): Entry[] {
  if (isRecord(data) && Array.isArray(data.themes)) {
    return data.themes.map(record => ({record, read: CustomTheme.import}));
  }
  const records = Array.isArray(data) ? data : [data];
  // One record that does not fit rejects them all. An empty list passes and leads to a result of
  // zeros.
  if (!records.every(isFlatTheme)) throw problem('noThemes');
  return records.map(record => ({record, read: readFlatTheme}));
}

/** The form of another program: one record without parts, with up to three colours. */
const isFlatTheme = (record: unknown): boolean =>
  isRecord(record) &&
  typeof record.name === 'string' &&
  (typeof record.isGradient === 'boolean' || isRecord(record.gradient) || record.gradient === null) &&
  ['primaryColor', 'secondaryColor', 'tertiaryColor'].some(name => typeof record[name] === 'string');

function readFlatTheme({name, primaryColor, isGradient, gradient}: Record<string, any>): CustomTheme {
  const primary = textOr(primaryColor, DEFAULT_PRIMARY);
  const common = {name: requireName(name), gui: 'light', blocks: 'three', menuBarAlign: 'left', author: 'User'};
  // A record marked as a gradient but without a list of colours is still imported, as a plain
  // accent of its primary colour.
  if (!isGradient || !Array.isArray(gradient?.colors)) {
    return CustomTheme.import({...common, accent: createPlainAccent(primary)});
  }
  const stops = readStops(gradient.colors);
  // Counted after `readStops`, on what it returned. The error ends up in the result of the import,
  // under the theme's name.
  if (stops.length < 2) throw problem('fewStops');
  // A direction given as text counts too: "45" becomes 45, and a missing or unreadable one becomes
  // 90.
  return CustomTheme.import({...common, accent: gradientRecord(stops, numberOr(gradient.direction, 90), primary)});
}
