/*
 * Builds a menu of the bar from the command list, so that a command shows up by naming the menu
 * and not by being written here. CommandMenu decides whether the menu is there and ties its open
 * state to the store. Entries draws the groups and has to keep them current: it redraws on any
 * store change, on undo changes, on changed offers and after each click, since labels and enabled
 * states are worked out at render.
 */
import type {LucideIcon} from 'lucide-react';
import {useEffect, useReducer, useSyncExternalStore} from 'react';
import {FormattedMessage, type MessageDescriptor} from 'react-intl';
import {MenuEntry, MenuGroup} from '../../../ui/menus/menu-list';
import {findCommand, isEnabled, menuGroups} from '../../base/commands/all-commands';
import type {Command, Editor} from '../../base/commands/command';
import {onOffersChange} from '../../base/commands/offers';
import {onUndoChange} from '../../base/commands/undo';
import {useEditor} from '../../base/commands/use-editor';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeMenu, openMenu} from '../../base/reducers/menus';
import {MenuOpener} from '../../base/menu-bar/menu-opener';

interface CommandMenuProps {
  menu: 'file' | 'edit' | 'tools';
  icon: LucideIcon;
  label: MessageDescriptor;
}

/** A menu of the bar: the commands that name it, in their groups. It is not there while none of them is offered. */
export function CommandMenu({menu, icon, label}: CommandMenuProps) {
  const dispatch = useAppDispatch();
  const editor = useEditor();
  const id = `${menu}Menu` as const;
  const open = useAppSelector(state => state.scratchGui.menus[id]);
  // Stands after the hooks, so that a menu may come and go without changing their order.
  if (menuGroups(menu, editor).length === 0) return null;
  return (
    <MenuOpener
      dataItem={menu}
      icon={icon}
      label={label}
      open={open}
      onOpen={() => dispatch(openMenu(id))}
      onClose={() => dispatch(closeMenu(id))}
    >
      <Entries menu={menu} editor={editor} />
    </MenuOpener>
  );
}

function Entries({menu, editor}: {menu: CommandMenuProps['menu']; editor: Editor}) {
  const {store} = editor;
  // What the entries say and offer follows the whole editor.
  const state = useSyncExternalStore(store.subscribe, store.getState);
  // The count is never read. Raising it is just a way to force a redraw for changes that the store
  // does not hold.
  const [, showAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    // A workspace notes an edit after it has told of it.
    let timer: ReturnType<typeof setTimeout>;
    const end = onUndoChange(() => {
      clearTimeout(timer);
      // A timeout without a delay runs after the current task, when the edit has been noted. As
      // each new change clears the timer before it, a burst of edits leads to one redraw.
      timer = setTimeout(showAgain);
    });
    const endOffers = onOffersChange(showAgain);
    return () => {
      end();
      endOffers();
      clearTimeout(timer);
    };
  }, []);
  const {customShortcuts} = state.scratchGui.shortcuts;
  // A command may borrow another's shortcut through its keyOf; without one it looks under its own
  // id. The user's custom shortcut wins, then the key of the command looked up, then the key of
  // this command.
  const keyOf = ({id, key, keyOf: other = id}: Command): string | undefined =>
    customShortcuts[other] || (findCommand(other)?.key ?? key);
  return menuGroups(menu, editor).map(group => (
    <MenuGroup key={group[0].command.menu![1]}>
      {group.map(({command, values}) => (
        <MenuEntry
          key={[command.id, ...Object.values(values ?? {})].join(' ')}
          icon={command.icon}
          shortcut={keyOf(command)}
          disabled={!isEnabled(command, editor)}
          keepsOpen={command.keepsMenu}
          onClick={() => {
            // The result is not awaited: the redraw follows at once, so that an entry which keeps
            // the menu open shows its new state. Work that ends later shows through the
            // subscriptions above.
            void command.run(editor, values);
            showAgain();
          }}
        >
          <FormattedMessage {...labelOf(command, editor)} values={values} />
          {command.menuNote && <command.menuNote />}
        </MenuEntry>
      ))}
    </MenuGroup>
  ));
}

/**
 * Without a menuLabel the ordinary label is used. A function is asked at each render, so its
 * wording can follow the editor's state.
 */
function labelOf({label, menuLabel = label}: Command, editor: Editor): MessageDescriptor {
  return typeof menuLabel === 'function' ? menuLabel(editor) : menuLabel;
}
