import type {LucideIcon} from 'lucide-react';
import type {MessageDescriptor} from 'react-intl';
import type {Store} from 'redux';
import type {ShortcutCategory} from '../lib/shortcuts/catalogue';
import type {VM} from '../lib/vm';
import type {AppState} from '../reducers/app-state';

/** What a command works on. */
export interface Editor { vm: VM; store: Store<AppState> }

/**
 * One thing that the user can tell the editor to do. Menus, keys, the search and the page of shortcuts all read it here,
 * so that it is offered, named and done in the same way everywhere.
 */
export interface Command {
  id: string;
  label: MessageDescriptor | ((editor: Editor) => MessageDescriptor);
  icon?: LucideIcon;
  /** The key that runs it until the user chooses another: "Ctrl+Shift+S". */
  key?: string;
  /** Its group on the page of shortcuts, which shows only commands that have one. */
  category?: ShortcutCategory;
  /** Further words by which the search finds it. */
  keywords?: readonly string[];
  /** A command that does not apply here is nowhere to be seen. */
  isOffered?(editor: Editor): boolean;
  /** A command that cannot run just now is shown in grey. */
  isEnabled?(editor: Editor): boolean;
  run(editor: Editor): unknown;
}
