/*
 * Lists the commands with their keys by category, lets the user search them, and decides who holds
 * a key. `useShortcuts` joins the default keys with the user's own from the store, and each row
 * gets its key from there. A row asks `getConflict` before it saves; the change then goes to the
 * store, which renders the page again with the new keys. There is no separate step to apply
 * anything.
 */
import {
  AppWindow,
  Compass,
  Eye,
  File,
  Keyboard,
  Library,
  Pencil,
  Play,
  RotateCcw,
  Shapes,
  type LucideIcon
} from 'lucide-react';
import {useState} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {useStore} from 'react-redux';
import {isMac, normalizeShortcutKey} from '../../../ui/commands/key-strings';
import {EmptySearch} from '../../../ui/controls/empty-state';
import {SearchField} from '../../../ui/controls/search-field';
import {allCommands, findCommand, isOffered} from '../../base/commands/all-commands';
import type {Command, Editor} from '../../base/commands/command';
import {debuggerSettings} from '../addons/debugger/settings';
import {defaultShortcuts, getCategoryLabel, type Shortcut, type ShortcutCategory} from '../../base/shortcuts/catalogue';
import {isWindowKey} from '../../base/shortcuts/window-keys';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {resetAllShortcuts, resetShortcut, setShortcut} from '../../base/reducers/shortcuts';
import {KeyCap, ShortcutRow} from './shortcut-row';
import styles from './shortcuts-page.module.css';

/**
 * The last three name holders of keys that are not in the list of shortcuts.
 */
const messages = defineMessages({
  search: {id: 'shortcut-manager.search', defaultMessage: 'Search shortcuts'},
  window: {id: 'shortcut-manager.window', defaultMessage: "the application's window"},
  code: {id: 'shortcut-manager.codeArea', defaultMessage: 'the code area'},
  pause: {id: 'debugger/pause', defaultMessage: 'Pause'}
});

/** What the lists of scripts and blocks hear, and much else on the page. */
const codeKeys = /^(tab|enter|space|delete|backspace|arrow\w+|shift\+(tab|f10))$/;

/** In the order of the page. */
const categories: Record<ShortcutCategory, {icon: LucideIcon; title: MessageDescriptor}> = {
  file: {icon: File, title: {id: 'shortcut.category.file', defaultMessage: 'File'}},
  editorNavigation: {
    icon: Compass,
    title: {id: 'shortcut.category.editorNavigation', defaultMessage: 'Editor Navigation'}
  },
  view: {icon: Eye, title: {id: 'shortcut.category.view', defaultMessage: 'View'}},
  projectControls: {
    icon: Play,
    title: {id: 'shortcut.category.projectControls', defaultMessage: 'Project Controls'}
  },
  libraryAccess: {icon: Library, title: {id: 'shortcut.category.libraryAccess', defaultMessage: 'Library Access'}},
  spriteManagement: {
    icon: Shapes,
    title: {id: 'shortcut.category.spriteManagement', defaultMessage: 'Sprite Management'}
  },
  edit: {icon: Pencil, title: {id: 'shortcut.category.edit', defaultMessage: 'Edit'}},
  windowManagement: {icon: AppWindow, title: {id: 'shortcut.category.windowManagement', defaultMessage: 'Windows'}},
  collaboration: {icon: Keyboard, title: {id: 'shortcut.category.collaboration', defaultMessage: 'Collaboration'}}
};

/** Which key does what. Every change works at once. */
export default function ShortcutManagerPage() {
  const [query, setQuery] = useState('');
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  const editor = {vm: useVm(), store: useStore<AppState>()};
  // Contains the commands that are not offered at present too, since their keys still count as
  // taken.
  const {shortcuts, hasCustom} = useShortcuts(editor);

  const text = query.toLowerCase();
  // An empty query is part of every text and so finds all that is there. Keys are compared as they
  // are written, so `shift+l` finds Ctrl+Shift+L.
  const found = shortcuts.filter(
    ({label, key, category, isThere}) =>
      isThere && [label, key, getCategoryLabel(category)].some(part => part.toLowerCase().includes(text))
  );

  // Returns the holder's name, or undefined when the key is free for the command `id`. The fixed
  // holders are asked first, then the other shortcuts, including those the search hides, and at
  // last the commands without a category.
  const getConflict = (key: string, id: string): string | undefined => {
    // F11 is the exception, and just for `fullScreen`; every other command is refused it if it is
    // a window key.
    if (isWindowKey(key) && !(id === 'fullScreen' && key === 'F11')) return formatMessage(messages.window);
    const wanted = normalizeShortcutKey(key);
    // The pattern has to match the whole key: `delete` is refused here, `ctrl+delete` is not.
    if (codeKeys.test(wanted)) return formatMessage(messages.code);
    // Depends on a setting: without the pause button the key is free for other commands.
    if (wanted === 'alt+x' && debuggerSettings.stage_pause_button.get()) return formatMessage(messages.pause);
    // Both sides are normalized, so a different spelling of the same key still counts as equal. A
    // command may have no key at all.
    const isHolder = ({key: other}: {key?: string}): boolean => normalizeShortcutKey(other ?? '') === wanted;
    // Leaves out the command itself, so its present key can be pressed again without a conflict.
    const holder = shortcuts.find(other => other.id !== id && isHolder(other));
    if (holder) return holder.label;
    // Keys of commands that are on no page of shortcuts cannot be changed.
    const fixed = allCommands().find(command => !command.category && isHolder(command));
    // Undefined when nothing was found, which the row takes as free.
    return fixed && formatMessage(labelOf(fixed, editor));
  };
  // Recording the default key counts as a reset. Otherwise it would be kept as the user's own key,
  // and the button to reset all would stay although nothing differs.
  const save = ({id, defaultKey}: Shortcut, key: string): unknown =>
    dispatch(normalizeShortcutKey(key) === normalizeShortcutKey(defaultKey) ? resetShortcut(id) : setShortcut(id, key));

  return (
    <>
      <div className={styles.toolbar}>
        <SearchField
          className={styles.search}
          placeholder={formatMessage(messages.search)}
          value={query}
          onChange={setQuery}
        />
        {hasCustom && (
          <button type="button" className="button" onClick={() => dispatch(resetAllShortcuts())}>
            <RotateCcw size={16} />
            <FormattedMessage id="shortcut-manager.resetAll" defaultMessage="Reset all to defaults" />
          </button>
        )}
      </div>
      {isMac() && (
        <p className="hint">
          <FormattedMessage
            id="shortcut-manager.macHint"
            defaultMessage="On macOS, {cmd} is Command, {opt} is Option and {shift} is Shift."
            values={{cmd: <KeyCap>⌘</KeyCap>, opt: <KeyCap>⌥</KeyCap>, shift: <KeyCap>⇧</KeyCap>}}
          />
        </p>
      )}
      {Object.entries(categories).map(([category, {icon: Icon, title}]) => {
        // The order of the headings comes from `categories`, the order within one from the list. A
        // category without a match gets no heading.
        const own = found.filter(shortcut => shortcut.category === category);
        return (
          own.length > 0 && (
            <section key={category}>
              <h2 className="section">
                <Icon size={18} />
                {formatMessage(title)}
              </h2>
              {own.map(shortcut => (
                <ShortcutRow
                  key={shortcut.id}
                  shortcut={shortcut}
                  getConflict={key => getConflict(key, shortcut.id)}
                  onSave={key => save(shortcut, key)}
                  onReset={() => dispatch(resetShortcut(shortcut.id))}
                />
              ))}
            </section>
          )
        );
      })}
      {found.length === 0 && <EmptySearch query={query} onClear={() => setQuery('')} />}
    </>
  );
}

/**
 * Some labels depend on the state of the editor and are worked out when they are needed.
 */
const labelOf = ({label}: Command, editor: Editor): MessageDescriptor =>
  typeof label === 'function' ? label(editor) : label;

/**
 * Gives each default shortcut its label, the key in force and whether its command can be used now.
 * `defaultKey` passes through unchanged, so a row can tell whether its key is the user's own.
 */
function useShortcuts(editor: Editor) {
  const {formatMessage} = useIntl();
  const custom = useAppSelector(state => state.scratchGui.shortcuts.customShortcuts);
  const shortcuts = defaultShortcuts().map(shortcut => {
    // Each default shortcut must have a command with the same id; without one, reading its label
    // would throw.
    const command = findCommand(shortcut.id)!;
    // An empty custom key falls back to the default, because `||` is used and not `??`.
    return {
      ...shortcut,
      label: formatMessage(labelOf(command, editor)),
      key: custom[shortcut.id] || shortcut.key,
      // Keys that another part of the page hears are always there.
      isThere: command.action === null || isOffered(command, editor)
    };
  });
  // Counts the stored entries and does not compare keys, which is why `save` turns a default key
  // into a reset.
  return {shortcuts, hasCustom: Object.keys(custom).length > 0};
}
