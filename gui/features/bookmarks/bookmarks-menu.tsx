/*
 * Shows the bookmarks menu of the menu bar: a search field, the bookmarks by category, and entries
 * to add, export, import and clear. Whether it is open is in the app's store, but the bookmarks
 * are read from the virtual machine at each render, and nothing here watches them. What changes
 * them while the menu stays open, which is folding a category or deleting a bookmark, therefore
 * calls onChanged afterwards to have the menu rendered again. The search narrows what is listed;
 * export and clearing still take the whole set.
 */
import {
  Bookmark as BookmarkIcon,
  BookmarkPlus,
  ChevronDown,
  ChevronRight,
  Download,
  Pencil,
  Trash2,
  Upload,
  X
} from 'lucide-react';
import {useContext, useEffect, useReducer, useRef, useState, type ReactNode, type SyntheticEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {endDoubleClick} from '../../../common/double-clicks';
import {SearchField} from '../../../ui/controls/search-field';
import {CloseMenu, MenuEntry, MenuGroup} from '../../../ui/menus/menu-list';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {closeMenu, openMenu} from '../../base/reducers/menus';
import {MenuOpener} from '../../base/menu-bar/menu-opener';
import {
  addBookmark,
  clearBookmarks,
  deleteBookmark,
  editBookmark,
  exportBookmarks,
  goToBookmark,
  importBookmarks,
  toggleCategory
} from './actions';
import {readWorkspaceBookmarks, type Bookmark, type BookmarkSet} from './workspace-bookmarks';
import styles from './bookmarks-menu.module.css';

export function BookmarksMenu() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const open = useAppSelector(state => state.scratchGui.menus.workspaceBookmarksMenu);
  useEffect(() => {
    // The addon of the same purpose then stays away.
    Object.assign(window, {__oveltNativeWorkspaceBookmarks: true});
  }, []);
  return (
    <MenuOpener
      dataItem="bookmarks"
      icon={BookmarkIcon}
      label={{id: 'zp.workspaceBookmarks.menuLabel', defaultMessage: 'Bookmarks'}}
      open={open}
      onOpen={() => dispatch(openMenu('workspaceBookmarksMenu'))}
      onClose={() => dispatch(closeMenu('workspaceBookmarksMenu'))}
    >
      <WorkspaceBookmarksMenu vm={vm} />
    </MenuOpener>
  );
}

function WorkspaceBookmarksMenu({vm}: {vm: VM}) {
  // The count itself is not used: a new state makes the component render, and so read the set
  // again.
  const [, showAgain] = useReducer((count: number) => count + 1, 0);
  const [search, setSearch] = useState('');
  const set = readWorkspaceBookmarks(vm);
  const wanted = search.trim().toLowerCase();
  // The line break keeps a match within the name or the category: for 'Loop' in 'General', 'pg'
  // finds nothing. An empty search is part of every text, so all bookmarks are shown.
  const bookmarks = set.bookmarks.filter(({name, category}) => `${name}\n${category}`.toLowerCase().includes(wanted));
  // Counts the whole set and not the matches, or a search that finds nothing would take away its
  // own field.
  const hasBookmarks = set.bookmarks.length > 0;
  return (
    <>
      {hasBookmarks && <Search value={search} onChange={setSearch} />}
      <MenuEntry icon={BookmarkPlus} shortcut="Ctrl+Alt+T" onClick={() => void addBookmark(vm)}>
        <FormattedMessage id="zp.workspaceBookmarks.add" defaultMessage="Add Current Position" />
      </MenuEntry>
      <MenuGroup>
        {bookmarks.length ? (
          <Categories vm={vm} set={set} shown={bookmarks} onChanged={showAgain} />
        ) : (
          <MenuEntry disabled>
            {wanted ? (
              <FormattedMessage id="zp.workspaceBookmarks.noMatching" defaultMessage="No matching bookmarks" />
            ) : (
              <FormattedMessage id="zp.workspaceBookmarks.none" defaultMessage="No bookmarks yet" />
            )}
          </MenuEntry>
        )}
      </MenuGroup>
      <MenuGroup>
        <MenuEntry icon={Download} disabled={!hasBookmarks} onClick={() => exportBookmarks(vm)}>
          <FormattedMessage id="zp.workspaceBookmarks.export" defaultMessage="Export" />
        </MenuEntry>
        <MenuEntry icon={Upload} onClick={() => void importBookmarks(vm)}>
          <FormattedMessage id="zp.workspaceBookmarks.import" defaultMessage="Import" />
        </MenuEntry>
      </MenuGroup>
      <MenuGroup>
        <MenuEntry dangerous icon={Trash2} disabled={!hasBookmarks} onClick={() => void clearBookmarks(vm)}>
          <FormattedMessage id="zp.workspaceBookmarks.clearAll" defaultMessage="Clear all" />
        </MenuEntry>
      </MenuGroup>
    </>
  );
}

/** What is typed there is not for the menu, which listens to letters too. */
function Search({value, onChange}: {value: string; onChange: (value: string) => void}) {
  const item = useRef<HTMLLIElement>(null);
  const placeholder = useIntl().formatMessage({
    id: 'zp.workspaceBookmarks.searchPlaceholder',
    defaultMessage: 'Search bookmarks...'
  });
  // Runs once after mounting, so later renders, as after each letter typed, do not move the focus
  // again.
  useEffect(() => {
    // The menu itself takes the focus first.
    const timer = setTimeout(() => item.current?.querySelector('input')!.focus());
    return () => clearTimeout(timer);
  }, []);
  return (
    <li
      ref={item}
      role="none"
      className={styles.search}
      onKeyDown={event => {
        // These keys go on to the menu, and all others stay with the field. While an input method
        // is composing, even these are held back, since Escape or an arrow is then meant for the
        // composition and not for the menu.
        const isForMenu = ['Escape', 'ArrowDown', 'ArrowUp', 'Tab'].includes(event.key);
        if (!isForMenu || event.nativeEvent.isComposing) event.stopPropagation();
      }}
    >
      <SearchField value={value} onChange={onChange} placeholder={placeholder} />
    </li>
  );
}

interface CategoriesProps {
  vm: VM;
  set: BookmarkSet;
  /**
   * What the search has left, while `set` still gives all categories and tells which are
   * collapsed.
   */
  shown: readonly Bookmark[];
  onChanged: () => void;
}

function Categories({vm, set, shown, onChanged}: CategoriesProps): ReactNode {
  // A sorted copy; the order in the set stays as it is.
  const categories = set.categories.toSorted((a, b) => a.localeCompare(b));
  return categories.map(category => {
    // A category without shown bookmarks is left out of the menu but remains in the set. A
    // collapsed one with matches shows its heading alone, during a search too.
    const own = shown.filter(bookmark => bookmark.category === category);
    const isCollapsed = set.collapsedCategories.includes(category);
    const toggle = (): void => {
      toggleCategory(vm, category);
      onChanged();
    };
    return (
      own.length > 0 && (
        <li key={category} role="none">
          <ul role="group" aria-label={category} className={styles.category}>
            <MenuEntry
              icon={isCollapsed ? ChevronRight : ChevronDown}
              keepsOpen
              className={styles.heading}
              onClick={toggle}
            >
              <span title={category} className={styles.name}>
                {category}
              </span>
            </MenuEntry>
            {!isCollapsed &&
              own.map(bookmark => (
                <Entry
                  key={`${bookmark.timestamp} ${bookmark.name} ${JSON.stringify(bookmark.state)}`}
                  vm={vm}
                  bookmark={bookmark}
                  onChanged={onChanged}
                />
              ))}
          </ul>
        </li>
      )
    );
  });
}

function Entry({vm, bookmark, onChanged}: {vm: VM; bookmark: Bookmark; onChanged: () => void}) {
  const {formatMessage, formatDate} = useIntl();
  const {name, timestamp} = bookmark;
  // Runs from the button as well as from the Delete key, so currentTarget is either the button or
  // the whole list item; the menu is found upwards from both.
  const remove = ({currentTarget}: SyntheticEvent): void => {
    endDoubleClick();
    // What is removed would take the focus with it, and keys would no longer reach the menu.
    currentTarget.closest<HTMLElement>('[role="menu"]')!.focus({preventScroll: true});
    deleteBookmark(vm, bookmark);
    onChanged();
  };
  const close = useContext(CloseMenu);
  // The menu is closed before the first question, so unlike remove this has no need of onChanged.
  const edit = (): void => {
    close();
    void editBookmark(vm, bookmark);
  };
  // The buttons are out of the Tab order, so that Tab does not stop at two more places for each
  // bookmark; F2 and Delete on the entry do the same by keyboard.
  const button = (label: string, Icon: typeof X, run: (event: SyntheticEvent) => void) => (
    <button
      type="button"
      className="icon-button"
      title={label}
      aria-label={label}
      tabIndex={-1}
      onClick={event => {
        // The click ends here, so handlers on the elements around the button do not act on it as
        // well.
        event.stopPropagation();
        run(event);
      }}
    >
      <Icon size={14} />
    </button>
  );
  return (
    <li
      role="none"
      className={styles.bookmark}
      // The buttons by keyboard.
      onKeyDown={event => {
        // F2 edits and Delete removes. Another key finds nothing in this table and goes on to the
        // menu untouched, while these two are stopped, so the menu does not get them too.
        const run = {F2: edit, Delete: remove}[event.key];
        if (!run) return;
        event.preventDefault();
        event.stopPropagation();
        run(event);
      }}
    >
      <ul role="none">
        <MenuEntry icon={BookmarkIcon} onClick={() => void goToBookmark(vm, bookmark)}>
          <span title={name} className={styles.name}>
            {name}
          </span>
          {timestamp !== undefined && <small className="hint"> ({formatDate(timestamp)})</small>}
        </MenuEntry>
      </ul>
      {button(formatMessage({id: 'zp.workspaceBookmarks.editTooltip', defaultMessage: 'Edit bookmark'}), Pencil, edit)}
      {button(formatMessage({id: 'zp.workspaceBookmarks.deleteTooltip', defaultMessage: 'Delete bookmark'}), X, remove)}
    </li>
  );
}
