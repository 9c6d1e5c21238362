/*
 * Listens for keys on the document and runs the shortcut that matches. initialize must come first:
 * it hands over the dispatchers, the virtual machine and the callbacks, which are shared by the
 * whole module, and reads the user's keys from local storage. A key press is turned into a key
 * string, looked up in the current list, and sent by its action type to one of three runners.
 * These check the action's name against fixed lists, so a new shortcut usually needs an entry
 * there as well as in the catalogue.
 */
import {defineMessages} from 'react-intl';
import {WindowManager} from '../../../ui/windows/window-manager';
import {getLocalStorageItem} from '../../../ui/preferences/local-storage';
import {pageText} from '../../../ui/locales/page-text';
import type {VM} from '../vm';
import {applyCustomShortcuts, defaultShortcuts, type CustomShortcuts, type Shortcut} from './catalogue';
import {normalizeEventKey} from '../../../ui/commands/key-strings';

const messages = defineMessages({
  deleteSprite: {
    id: 'shortcut.deleteSprite.confirm',
    defaultMessage: 'Are you sure you want to delete this sprite?',
    description: 'Question before the shortcut deletes a sprite'
  }
});

type Command = (...parameters: any[]) => unknown;
type Commands = Record<string, Command | undefined>;

const KEY = 'zp:shortcuts';
/**
 * An action runs when it is named here and a dispatcher of that name was handed over; otherwise a
 * warning is logged. Saving as a copy is handled apart, through the callbacks.
 */
const reduxActions = ['activateTab', 'openSettingsModal', 'openSpriteLibrary', 'openCostumeLibrary', 'openSoundLibrary',
  'openExtensionLibrary', 'openExtensionManagerModal', 'openRestorePointModal'];
const callbackActions = ['saveSmart', 'loadFromComputer', 'openPackager', 'toggleBackpack', 'openSpotlight',
  'setFullScreen', 'toggleStageSize'];
/**
 * These are names of methods on the virtual machine itself, called without arguments.
 */
const vmOperations = ['greenFlag', 'stopAll', 'postUndo', 'postRedo'];

let dispatchers: Commands | null = null;
let vm: VM | null = null;
let callbacks: Commands = {};
let shortcuts: Shortcut[] = [];

export function initialize(newDispatchers: Commands, newVm: VM, newCallbacks: Commands = {}): void {
  dispatchers = newDispatchers;
  vm = newVm;
  updateCallbacks(newCallbacks);
  // Set before the stored keys are read, so that unreadable JSON leaves working defaults.
  shortcuts = defaultShortcuts();
  const stored = getLocalStorageItem(KEY);
  if (stored) {
    try {
      shortcuts = applyCustomShortcuts(shortcuts, JSON.parse(stored));
    } catch (error) {
      console.warn('Failed to load custom shortcuts:', error);
    }
  }
  // Adding the same function again has no effect, so a repeated initialize does not run shortcuts
  // twice.
  document.addEventListener('keydown', handleKey);
}

export function dispose(): void {
  document.removeEventListener('keydown', handleKey);
}

export function updateShortcuts(custom: CustomShortcuts): void {
  // Starts from the defaults, not the current list, so a shortcut missing from custom returns to
  // its usual key. The new keys work at once, even when storing them fails.
  shortcuts = applyCustomShortcuts(defaultShortcuts(), custom);
  try {
    localStorage.setItem(KEY, JSON.stringify(custom));
  } catch (error) {
    console.warn('Failed to save custom shortcuts:', error);
  }
}

/** The first callback of a name stays. */
export function updateCallbacks(added: Commands): void {
  for (const [name, callback] of Object.entries(added)) callbacks[name] ??= callback;
}

export const getShortcuts = (): Shortcut[] => shortcuts;

/**
 * Case and spaces do not count: "Ctrl + Shift + S" and "Ctrl+Shift+s" both become "ctrl+shift+s".
 */
const plain = (key: string): string => key.toLowerCase().replace(/\s/g, '');

export const findMatchingShortcut = (key: string): Shortcut | undefined =>
  shortcuts.find(shortcut => plain(shortcut.key) === plain(key));

/** Under their usual keys these work while the user types, too: the browser would save or open the page itself. */
const WHILE_TYPING = ['save', 'loadFromComputer'];

function handleKey(event: KeyboardEvent): void {
  const target = event.target as HTMLElement;
  const isTyping = target.isContentEditable || ['INPUT', 'TEXTAREA'].includes(target.tagName);
  const shortcut = findMatchingShortcut(normalizeEventKey(event));
  // Reserved shortcuts such as copy and paste leave here, before preventDefault, so their keys
  // still reach whatever handles them.
  if (!shortcut?.actionType) return;
  // In a text field Ctrl+S saves, but if the user moved save to another key, perhaps a plain
  // letter, that key must stay free for typing.
  if (isTyping && !(WHILE_TYPING.includes(shortcut.id) && shortcut.key === shortcut.defaultKey)) return;
  // Also while the key is held, or the browser would save or print the page itself.
  event.preventDefault();
  event.stopPropagation();
  // A held key runs its action once, though its repeats are still kept from the browser.
  if (event.repeat) return;
  if (isTyping) {
    // A field that is left hands over what was typed.
    target.blur();
    // Focus goes back so that the user can go on typing.
    target.focus();
  }
  executeShortcut(shortcut);
}

export function executeShortcut({actionType, action = '', params = []}: Shortcut): void {
  switch (actionType) {
    case null: return;
    case 'redux': runDispatcher(action, params); return;
    case 'vm': guarded('VM', action, () => runVmAction(action)); return;
    case 'callback': guarded('callback', action, () => runCallback(action)); return;
    default: console.warn(`Unknown action type: ${actionType}`);
  }
}

/**
 * A throwing action ends as a warning and does not escape into the key handler.
 */
function guarded(kind: string, action: string, run: () => void): void {
  try {
    run();
  } catch (error) {
    console.warn(`Error executing ${kind} action ${action}:`, error);
  }
}

function runDispatcher(action: string, params: unknown[]): void {
  if (!dispatchers) return;
  if (action === 'saveProjectAsCopy') {
    if (callbacks[action]) callbacks[action]();
    else console.warn(`${action} not available in callbacks`);
  } else if (!reduxActions.includes(action)) {
    console.warn(`Unknown Redux action: ${action}`);
  } else if (!dispatchers[action]) {
    console.warn(`${action} not available in dispatch`);
  } else if (action !== 'activateTab') {
    dispatchers[action]();
  } else if (params[0] !== undefined) {
    // Compared with undefined above because 0 is a valid tab: a plain truth test would make Ctrl+1
    // do nothing.
    dispatchers[action](params[0]);
  }
}

function runVmAction(action: string): void {
  if (!vm) return;
  const target = vm.editingTarget;
  // The stage counts as no sprite, so it can be neither duplicated nor deleted from the keyboard.
  const sprite = target?.isStage ? null : target;
  if (vmOperations.includes(action)) {
    (vm as unknown as Commands)[action]?.();
  } else if (action === 'duplicateSprite') {
    if (sprite) void vm.duplicateSprite(sprite.id);
  } else if (action === 'deleteSprite') {
    if (!sprite || !confirm(pageText(messages.deleteSprite))) return;
    // The sprite is deleted while this argument is being built, and the result is passed on as the
    // way to restore it. An optional call skips its arguments, so without this dispatcher nothing
    // is deleted.
    dispatchers?.setRestorableDeletion?.({restoreFun: vm.deleteSprite(sprite.id), deletedItem: 'Sprite'});
  } else {
    console.warn(`Unknown VM action: ${action}`);
  }
}

/**
 * A listed callback that was not supplied is passed over silently, as are the window actions when
 * no window is open; a warning is kept for names that are not known here.
 */
function runCallback(action: string): void {
  // Writing back to the opened file comes before offering a download.
  if (action === 'saveSmart' && callbacks.saveProject) callbacks.saveProject();
  else if (callbackActions.includes(action)) callbacks[action]?.();
  else if (action === 'closeTopWindow') WindowManager.getTopWindow()?.close();
  else if (action === 'toggleWindowFullScreen') WindowManager.getTopWindow()?.toggleMaximize();
  else console.warn(`Unknown callback action: ${action}`);
}
