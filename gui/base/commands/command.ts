import type {LucideIcon} from 'lucide-react';
import type {ComponentType} from 'react';
import type {MessageDescriptor} from 'react-intl';
import type {Store} from 'redux';
import type {Shortcut, ShortcutCategory} from '../shortcuts/catalogue';
import type {VM} from '../../../vm/virtual-machine';
import type {AppState} from '../reducers/app-state';

/** What a command works on. */
export interface Editor {
  vm: VM;
  store: Store<AppState>;
}

type Label = MessageDescriptor | ((editor: Editor) => MessageDescriptor);

/**
 * One thing that the user can tell the editor to do. Menus, keys, the search and the page of shortcuts all read it here,
 * so that it is offered, named and done in the same way everywhere.
 */
export interface Command {
  id: string;
  label: Label;
  icon?: LucideIcon;
  /** The key that runs it until the user chooses another: "Ctrl+Shift+S". Without a category it is fixed. */
  key?: string;
  /** That key works while the user types, too. */
  whileTyping?: boolean;
  /** Its group on the page of shortcuts, which shows only commands that have one. */
  category?: ShortcutCategory;
  /** Further words by which the search finds it, which offers only commands that have some. */
  keywords?: readonly string[];
  /** Its name among the stored recent searches, if that is not its id. */
  searchId?: string;
  /** Its menu, the group in it, and the place in that group, both counted from 1. */
  menu?: readonly ['file' | 'edit' | 'tools', group: number, place: number];
  /** In the menu, where it reads differently there. */
  menuLabel?: Label;
  /** In the menu it has an entry for each of these, which fill the places in its label and are given to `run`. */
  each?(editor: Editor): ReadonlyArray<Record<string, string>>;
  /** In the menu after its name: something that changes by itself. */
  menuNote?: ComponentType;
  /** The menu shows the key of this command, which does the same in another way. */
  keyOf?: string;
  /** Its menu stays open: it may well be chosen again. */
  keepsMenu?: boolean;
  /** A command that does not apply here is nowhere to be seen. */
  isOffered?(editor: Editor): boolean;
  /** It is part of this addon, and goes with it. */
  addon?: string;
  /** A command that cannot run just now is shown in grey. */
  isEnabled?(editor: Editor): boolean;
  /** Another part of the page hears the key. */
  leavesKey?(editor: Editor): boolean;
  run(editor: Editor, values?: Record<string, string>): unknown;
  /** How the list of shortcuts names what the key does; null when another part of the page always hears it. */
  action?: readonly [type: Shortcut['actionType'], name: string, ...params: unknown[]] | null;
}
