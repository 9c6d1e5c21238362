/**
 * Holds the table of keyboard shortcuts and turns it into records that the engine can match and
 * run. The defaults are built from compact rows, and the user's own keys are then laid over them
 * by shortcut id. A record says which kind of action it starts and under what name, but contains
 * no function; the engine looks that up when the key is pressed.
 */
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
export type ShortcutCategory = typeof ShortcutCategory[keyof typeof ShortcutCategory];

export interface Shortcut {
  id: string;
  /** What runs it now: the default, or the user's own. */
  key: string;
  /**
   * Stays as it is when the user picks another key. The engine compares the two to decide whether
   * a shortcut also works while typing.
   */
  defaultKey: string;
  category: ShortcutCategory;
  /** Null: the key is only reserved and displayed; another part handles it. */
  actionType: 'redux' | 'vm' | 'callback' | null;
  /**
   * Missing, like params, when actionType is null.
   */
  action?: string;
  /**
   * The engine hands on just the first of these, and that for activateTab: the number of the tab.
   */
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

/**
 * An unknown category is shown under its own id. The own-property check keeps a name such as
 * "constructor" from finding something inherited.
 */
export const getCategoryLabel = (category: string): string =>
  Object.hasOwn(categoryLabels, category) ? categoryLabels[category] : category;

/**
 * Whatever follows the label is collected as params: the blocksTab row gives [0], the save row an
 * empty list.
 */
type Row = [id: string, key: string, category: ShortcutCategory, actionType: Shortcut['actionType'], action: string,
  label: string, ...params: unknown[]];

/**
 * The order matters when two shortcuts share a key, since the engine takes the first match: if a
 * user gives copy the key Ctrl+S, save still wins. The ids are also the keys of the user's stored
 * shortcuts, so a renamed id loses its custom key.
 */
const rows: Row[] = [
  ['save', 'Ctrl+S', 'file', 'callback', 'saveSmart', 'Save'],
  ['saveAsCopy', 'Ctrl+Shift+S', 'file', 'redux', 'saveProjectAsCopy', 'Save As Copy'],
  ['loadFromComputer', 'Ctrl+O', 'file', 'callback', 'loadFromComputer', 'Load from Computer'],
  ['packageProject', 'Ctrl+P', 'file', 'callback', 'openPackager', 'Package Project'],
  ['restorePoints', 'Ctrl+Shift+P', 'file', 'redux', 'openRestorePointModal', 'Restore Points'],
  ['spotlightSearch', 'Ctrl+K', 'editorNavigation', 'callback', 'openSpotlight', 'Spotlight Search'],
  ['settings', 'Ctrl+,', 'view', 'redux', 'openSettingsModal', 'Settings'],
  ['fullScreen', 'F11', 'view', 'callback', 'setFullScreen', 'Toggle Fullscreen'],
  ['blocksTab', 'Ctrl+1', 'editorNavigation', 'redux', 'activateTab', 'Blocks Tab', 0],
  ['costumesTab', 'Ctrl+2', 'editorNavigation', 'redux', 'activateTab', 'Costumes Tab', 1],
  ['soundsTab', 'Ctrl+3', 'editorNavigation', 'redux', 'activateTab', 'Sounds Tab', 2],
  ['greenFlag', 'Ctrl+Enter', 'projectControls', 'vm', 'greenFlag', 'Start Project (Green Flag)'],
  ['stopAll', 'Ctrl+Shift+Enter', 'projectControls', 'vm', 'stopAll', 'Stop All'],
  ['spriteLibrary', 'Ctrl+Shift+A', 'libraryAccess', 'redux', 'openSpriteLibrary', 'Open Sprite Library'],
  ['costumeLibrary', 'Ctrl+Shift+C', 'libraryAccess', 'redux', 'openCostumeLibrary', 'Open Costume Library'],
  ['soundLibrary', 'Ctrl+Shift+M', 'libraryAccess', 'redux', 'openSoundLibrary', 'Open Sound Library'],
  ['extensionLibrary', 'Ctrl+.', 'libraryAccess', 'redux', 'openExtensionLibrary', 'Open Extension Library'],
  ['extensionManager', 'Ctrl+Shift+E', 'libraryAccess', 'redux', 'openExtensionManagerModal', 'Extension Manager'],
  ['duplicateSprite', 'Ctrl+Shift+D', 'spriteManagement', 'vm', 'duplicateSprite', 'Duplicate Sprite'],
  ['toggleBackpack', 'Ctrl+Shift+B', 'view', 'callback', 'toggleBackpack', 'Toggle Backpack'],
  ['deleteSprite', 'Ctrl+Shift+X', 'spriteManagement', 'vm', 'deleteSprite', 'Delete Sprite'],
  ['stageFullScreen', 'Ctrl+Shift+F', 'view', 'callback', 'setFullScreen', 'Toggle Stage Fullscreen'],
  ['undo', 'Ctrl+Z', 'edit', 'vm', 'postUndo', 'Undo'],
  ['redo', 'Ctrl+Y', 'edit', 'vm', 'postRedo', 'Redo'],
  ['copy', 'Ctrl+C', 'edit', null, '', 'Copy'],
  ['paste', 'Ctrl+V', 'edit', null, '', 'Paste'],
  ['cut', 'Ctrl+X', 'edit', null, '', 'Cut'],
  ['closeWindow', 'Ctrl+Shift+K', 'windowManagement', 'callback', 'closeTopWindow', 'Close Window'],
  ['toggleWindowFullScreen', 'Alt+W', 'windowManagement', 'callback', 'toggleWindowFullScreen',
    'Toggle Window Fullscreen'],
  ['collaborationChat', '/', 'collaboration', null, '', 'Collaboration Chat']
];

/** Fresh records on every call. */
export function defaultShortcuts(): Shortcut[] {
  // Spreading null adds nothing, which is how reserved rows such as copy end up without action and
  // params.
  return rows.map(([id, key, category, actionType, action, label, ...params]) =>
    ({id, key, defaultKey: key, category, actionType, ...(actionType && {action, params}), label}));
}

/**
 * Returns a new list and leaves the given records alone; a changed shortcut is a copy, the others
 * are the same objects. With {save: 'Ctrl+Alt+S'} the save record gets that key and keeps Ctrl+S
 * as defaultKey.
 */
export function applyCustomShortcuts(shortcuts: Shortcut[], custom?: CustomShortcuts | null): Shortcut[] {
  return shortcuts.map(shortcut => {
    // An empty custom key counts as none, so the shortcut keeps the key it has. Ids in custom that
    // match no shortcut are never looked at.
    const key = custom && Object.hasOwn(custom, shortcut.id) ? custom[shortcut.id] : '';
    return key && key !== shortcut.defaultKey ? {...shortcut, key} : shortcut;
  });
}
