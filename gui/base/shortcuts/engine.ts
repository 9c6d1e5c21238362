import type {Store} from 'redux';
import {normalizeEventKey} from '../../../ui/commands/key-strings';
import {handOverTyped} from '../../../ui/commands/hand-over-typed';
import {takesText} from '../../../ui/commands/takes-text';
import {allCommands, findCommand, runCommand} from '../commands/all-commands';
import type {Command, Editor} from '../commands/command';
import {updateCallbacks, type Operations} from '../commands/operations';
import type {AppState} from '../reducers/app-state';
import type {VM} from '../../../vm/virtual-machine';
import {applyCustomShortcuts, defaultShortcuts, type CustomShortcuts, type Shortcut} from './catalogue';
import {storedShortcuts} from './stored-shortcuts';

export {updateCallbacks};

let editor: Editor | null = null;
let shortcuts: Shortcut[] = [];

export function initialize(store: Store<AppState>, vm: VM, callbacks: Partial<Operations> = {}): void {
  editor = {store, vm};
  updateCallbacks(callbacks);
  shortcuts = applyCustomShortcuts(defaultShortcuts(), storedShortcuts.get());
  // Before the parts of the page that listen to the document, so that no key does two things.
  document.body.addEventListener('keydown', handleKey);
  document.body.addEventListener('keydown', handleKeyInBlocks, true);
}

export function dispose(): void {
  document.body.removeEventListener('keydown', handleKey);
  document.body.removeEventListener('keydown', handleKeyInBlocks, true);
}

export function updateShortcuts(custom: CustomShortcuts): void {
  shortcuts = applyCustomShortcuts(defaultShortcuts(), custom);
  if (!storedShortcuts.set(custom)) console.warn('Failed to save custom shortcuts:', custom);
}

export const getShortcuts = (): Shortcut[] => shortcuts;

const plain = (key: string): string => key.toLowerCase().replace(/\s/g, '');

export const findMatchingShortcut = (key: string): Shortcut | undefined =>
  shortcuts.find(shortcut => plain(shortcut.key) === plain(key));

const findFixed = (key: string): Command | undefined =>
  allCommands().find(command => command.key && !command.category && plain(command.key) === plain(key));

/** One step after the other while the key is held. */
const WHILE_HELD = ['undo', 'redo'];

/** Fields, sliders and comments of the code area keep their keys to themselves, but saving must work there, too. */
function handleKeyInBlocks(event: KeyboardEvent): void {
  const target = event.target as HTMLElement;
  const isField = target.matches('input') || takesText(target);
  if (isField && target.closest('.injectionDiv, .blocklyWidgetDiv, .blocklyDropDownDiv')) handleKey(event);
}

/** Runs the command of a pressed key. */
export function handleKey(event: KeyboardEvent): void {
  const target = event.target as HTMLElement;
  const isTyping = takesText(target);
  const key = normalizeEventKey(event);
  const shortcut = findMatchingShortcut(key);
  const command = shortcut ? findCommand(shortcut.id) : findFixed(key);
  if (!command || !editor || shortcut?.actionType === null || command.leavesKey?.(editor)) return;
  // A key of the user's own may well be one that types.
  if (isTyping && !(command.whileTyping && plain(key) === plain(command.key!))) return;
  // Also while the key is held, or the browser would save or print the page itself.
  event.preventDefault();
  event.stopPropagation();
  if (event.repeat && !WHILE_HELD.includes(command.id)) return;
  handOverTyped();
  execute(command.id);
}

export function executeShortcut({id, actionType}: Pick<Shortcut, 'id' | 'actionType'>): void {
  if (actionType) execute(id);
}

function execute(id: string): void {
  if (!editor) return;
  try {
    runCommand(id, editor);
  } catch (error) {
    console.warn(`Error executing ${id}:`, error);
  }
}
