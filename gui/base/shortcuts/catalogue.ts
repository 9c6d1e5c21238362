/*
 * Turns the editor's commands into shortcut records and lays the user's own keys over them. The
 * records are built afresh from the command list, then `key` is replaced where the user has chosen
 * another, while `defaultKey` keeps the original to compare with. The resulting list is not kept
 * here; the caller holds it.
 */
import {allCommands} from '../commands/all-commands';

export const ShortcutCategory = {
  FILE: 'file',
  EDIT: 'edit',
  VIEW: 'view',
  PROJECT_CONTROLS: 'projectControls',
  EDITOR_NAVIGATION: 'editorNavigation',
  LIBRARY_ACCESS: 'libraryAccess',
  SPRITE_MANAGEMENT: 'spriteManagement',
  WINDOW_MANAGEMENT: 'windowManagement',
  COLLABORATION: 'collaboration'
} as const;
export type ShortcutCategory = (typeof ShortcutCategory)[keyof typeof ShortcutCategory];

export interface Shortcut {
  id: string;
  /** What runs it now: the default, or the user's own. */
  key: string;
  defaultKey: string;
  category: ShortcutCategory;
  /** Null: the key is only reserved and displayed; another part handles it. */
  actionType: 'redux' | 'vm' | 'callback' | null;
  action?: string;
  params?: unknown[];
  label: string;
}

/** Key strings by shortcut id. */
export type CustomShortcuts = Record<string, string>;

const categoryLabels: Record<string, string> = {
  file: 'File',
  edit: 'Edit',
  view: 'View',
  projectControls: 'Project Controls',
  editorNavigation: 'Editor Navigation',
  libraryAccess: 'Library Access',
  spriteManagement: 'Sprite Management',
  windowManagement: 'Windows',
  collaboration: 'Collaboration'
};

export const getCategoryLabel = (category: string): string =>
  Object.hasOwn(categoryLabels, category) ? categoryLabels[category] : category;

/** Those of the editor's commands that have a key. Fresh records on every call. */
export function defaultShortcuts(): Shortcut[] {
  return allCommands().flatMap(({id, label, key, category, action}) => {
    // A command with a key but no category gets no record, so custom keys can't reach it; the
    // engine matches such keys by itself.
    if (!key || !category) return [];
    // No action means a callback named by the id. Null gives a null type and no `action` or
    // `params`. A list is split: ['vm', 'x', 1] becomes type 'vm', action 'x' and params [1].
    const [actionType, name, ...params] = action === undefined ? (['callback', id] as const) : (action ?? [null]);
    return {
      id,
      key,
      defaultKey: key,
      category,
      actionType,
      ...(actionType && {action: name, params}),
      label: typeof label === 'function' ? id : String(label.defaultMessage)
    };
  });
}

export function applyCustomShortcuts(shortcuts: Shortcut[], custom?: CustomShortcuts | null): Shortcut[] {
  return shortcuts.map(shortcut => {
    // An empty key counts as none, so the default stays.
    const key = custom && Object.hasOwn(custom, shortcut.id) ? custom[shortcut.id] : '';
    return key && key !== shortcut.defaultKey ? {...shortcut, key} : shortcut;
  });
}
