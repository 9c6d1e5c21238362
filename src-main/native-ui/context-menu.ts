/*
 * Builds the entries of a right-click menu from what lies under the pointer. Link, selection and
 * editability decide which entries appear and which of them are greyed out. Editing commands go
 * back to the page that was clicked, while links are handed to safelyOpenExternal. Nothing happens
 * until an entry's `pick` is called.
 */
import type {MenuEntry, PageLink} from '../../platform/desktop-runtime';
import type {TextKey} from '../l10n/en';
import {translate} from '../l10n/translate';
import {safelyOpenExternal} from './safely-open-external';

/**
 * An empty `selected` means that nothing is selected. A missing or empty `link` means that the
 * click was not on one.
 */
export interface ClickedPlace {
  link?: string;
  selected: string;
  editable: boolean;
}

/** For a right click in any page. Spelling suggestions are in the browser's own menu, on Shift + right click. */
export function getContextMenu(page: PageLink, {link, selected, editable}: ClickedPlace): MenuEntry[] {
  // Stays empty for a click on plain text with no link and no selection, so a caller can get a
  // menu without entries.
  const entries: MenuEntry[] = [];
  const add = (key: TextKey, enabled: boolean, pick: () => unknown, endsGroup = false): void => {
    // The label is translated now, so a change of language shows from the next menu on. `pick`
    // drops the promise of its action: whoever calls it neither waits for the result nor hears of
    // a failure.
    entries.push({label: translate(key), enabled, endsGroup, pick: () => void pick()});
  };
  const hasText = selected !== '';
  // A blob: address means something only inside the browser that made it, so the entry is shown
  // but cannot be picked.
  if (link) add('context.open-link', !link.startsWith('blob:'), () => safelyOpenExternal(link), true);
  if (editable) add('context.cut', hasText, () => page.edit('cut'));
  // In an editable field without a selection, Cut and Copy are shown greyed out. Elsewhere Copy
  // appears only when there is text to copy.
  if (editable || hasText) add('context.copy', hasText, () => page.edit('copy'));
  // Enabled without a look at the clipboard, so picking it may have nothing to paste.
  if (editable) add('context.paste', true, () => page.edit('paste'));
  return entries;
}
