/*
 * Offers looks for tabs and windows and puts the style sheet of each choice into the page. The
 * table of looks drives it all: its keys become the ids, the names of the settings and those of
 * the style elements. applyStyleSettings settles each choice, stores or resets it, and then has
 * show swap the sheet.
 */
import {setting, type Setting} from '../../preferences/setting';
import {isRecord} from '../theme-form';
import iconOnly from './tabs-icon-only.css?inline';
import textOnly from './tabs-text-only.css?inline';
import velloran from './tabs-velloran.css?inline';
import zepharion from './tabs-zepharion.css?inline';
import macos from './windows-macos.css?inline';
import windows10 from './windows-windows10.css?inline';

/** The style sheet of each choice; the first adds nothing. */
const looks = {
  'tab-style': {vantelle: '', zepharion, velloran},
  'tab-looks': {default: '', 'icon-only': iconOnly, 'text-only': textOnly},
  'window-style': {vantelle: '', macos, windows10}
} satisfies Record<string, Record<string, string>>;

export type LookId = keyof typeof looks;
/** A choice for each. */
export type Looks = Record<LookId, string>;

const ids = Object.keys(looks) as LookId[];
const sheets = (id: LookId): Record<string, string> => looks[id];

const settings = Object.fromEntries(
  ids.map(id => {
    const [first] = Object.keys(looks[id]);
    // A stored choice that the table does not know reads as the first one. Object.hasOwn also
    // keeps out inherited names such as 'toString'.
    const read = (text: string): string => (Object.hasOwn(looks[id], text) ? text : first);
    return [id, setting({key: `vn:style-${id}`, default: first, read})];
  })
) as Record<LookId, Setting<string>>;

export const styleSheetOf = (id: LookId, choice: string): string => sheets(id)[choice] ?? '';

export const getAllStyleSettings = (): Looks => Object.fromEntries(ids.map(id => [id, settings[id].get()])) as Looks;

/** Null while the user has chosen nothing. */
export const getStoredStyleSettings = (): Looks | null =>
  ids.some(id => settings[id].isStored()) ? getAllStyleSettings() : null;

/** Anything but a record returns to the defaults. */
export function applyStyleSettings(given: unknown): void {
  for (const id of ids) {
    const choice =
      isRecord(given) && Object.hasOwn(looks[id], given[id]) ? (given[id] as string) : settings[id].default;
    if (isRecord(given)) settings[id].set(choice, false);
    else settings[id].reset(false);
    show(id, styleSheetOf(id, choice));
  }
}

function show(id: LookId, css: string): void {
  const elementId = `vn-style-${id}`;
  const present = document.getElementById(elementId);
  // An unchanged sheet stays where it is, which spares the page a new styling. Otherwise the old
  // element goes first, and an empty sheet, like that of 'vantelle', puts none in its place.
  if (present?.textContent === css) return;
  present?.remove();
  if (!css) return;
  const style = document.createElement('style');
  style.id = elementId;
  style.textContent = css;
  // After the page's own style sheets.
  document.body.append(style);
}
