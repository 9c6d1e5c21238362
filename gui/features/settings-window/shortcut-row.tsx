/*
 * Shows one command's shortcut and records a new one in the same place. `ShortcutRow` keeps no key
 * itself: it draws the one it is given and reports a change through `onSave` or `onReset`. While
 * it records, `Recorder` takes its place and hears the whole window's keys. `getConflict` judges
 * both a pressed key and the default key of a reset, so neither way gives out a key that is in
 * use.
 */
import {CircleAlert, Keyboard, Pencil, RotateCcw, X} from 'lucide-react';
import {useEffect, useState, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {isMac, parseShortcutKey, shortcutOfEvent} from '../../../ui/commands/key-strings';
import {IconButton} from '../../../ui/controls/icon-button';
import {useLatest} from '../../../ui/hooks/use-latest';
import {classes} from '../../../ui/styles/classes';
import type {Shortcut} from '../../base/shortcuts/catalogue';
import styles from './shortcuts-page.module.css';

const messages = defineMessages({
  reset: {id: 'shortcut-manager.reset', defaultMessage: 'Reset to default'},
  edit: {id: 'shortcut-manager.edit', defaultMessage: 'Change shortcut'},
  cancel: {id: 'shortcut-manager.cancel', defaultMessage: 'Cancel'}
});

/**
 * For keys whose name is no good label. Others just get a capital, as `delete` becomes `Delete`.
 */
const keyLabels: Record<string, string> = {
  arrowleft: '←',
  arrowup: '↑',
  arrowright: '→',
  arrowdown: '↓',
  pageup: 'Page Up',
  pagedown: 'Page Down'
};

interface ShortcutRowProps {
  shortcut: Shortcut;
  /** The name of what has this key already. */
  getConflict: (key: string) => string | undefined;
  onSave: (key: string) => void;
  onReset: () => void;
}

export function ShortcutRow({shortcut, getConflict, onSave, onReset}: ShortcutRowProps) {
  const [isRecording, setIsRecording] = useState(false);
  /** Its own default key, which another command has by now. */
  const [taken, setTaken] = useState<Conflict | null>(null);
  const {formatMessage} = useIntl();
  const {label, key, defaultKey} = shortcut;
  // Stands after the hooks, whose order must be the same in both states. The recorder is mounted
  // anew for each recording and so starts from the current `taken`.
  if (isRecording) {
    return (
      <Recorder
        label={label}
        taken={taken}
        getConflict={getConflict}
        onSave={onSave}
        onEnd={() => setIsRecording(false)}
      />
    );
  }
  // Null clears the conflict of an earlier reset, which the recorder would otherwise show at once.
  const record = (conflict: Conflict | null): void => {
    setTaken(conflict);
    setIsRecording(true);
  };
  const reset = (): void => {
    // If Load from Computer has taken Ctrl+S, a reset of Save does not take it back but asks for
    // another key and names the holder.
    const holder = getConflict(defaultKey);
    if (holder) record({key: defaultKey, label: holder});
    else onReset();
  };
  return (
    <div className={styles.row}>
      <span className={styles.label}>{label}</span>
      <Keys of={key} />
      {key === defaultKey ? (
        <span className={styles.noButton} />
      ) : (
        <IconButton icon={RotateCcw} title={formatMessage(messages.reset)} onClick={reset} />
      )}
      <IconButton icon={Pencil} title={formatMessage(messages.edit)} onClick={() => record(null)} />
    </div>
  );
}

interface Conflict {
  key: string;
  label: string;
}
type RecorderProps = Omit<ShortcutRowProps, 'shortcut' | 'onReset'> & {
  label: string;
  taken: Conflict | null;
  onEnd: () => void;
};

/** Takes every key until one can be had, or until Escape. */
function Recorder({label, taken, getConflict, onSave, onEnd}: RecorderProps) {
  // `taken` is only the start; each refused key replaces it.
  const [conflict, setConflict] = useState(taken);
  const {formatMessage} = useIntl();
  // Called through `press.current`, so the listener can stay registered while renders bring new
  // callbacks.
  const press = useLatest((event: KeyboardEvent) => {
    event.preventDefault();
    // Keeps the pressed key from also running the command that has it.
    event.stopImmediatePropagation();
    // Only Escape alone cancels; with a modifier it is treated like other keys.
    if (event.key === 'Escape' && !event.ctrlKey && !event.metaKey && !event.altKey && !event.shiftKey) return onEnd();
    const key = shortcutOfEvent(event);
    // Nothing to save yet, as when only Shift is down, so the row goes on listening.
    if (!key) return undefined;
    const holder = getConflict(key);
    // Shows the holder and keeps recording, so the user can try the next key directly.
    if (holder) return setConflict({key, label: holder});
    onSave(key);
    return onEnd();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent): void => press.current(event);
    // In the capture phase at the window, which comes before the handlers of elements in the page.
    window.addEventListener('keydown', listener, true);
    // `EditorPreload` may be absent. Where it is there, the cleanup must undo this call, also when
    // the row vanishes in the middle of a recording.
    window.EditorPreload?.takeAllKeys(true);
    return () => {
      window.removeEventListener('keydown', listener, true);
      window.EditorPreload?.takeAllKeys(false);
    };
  }, [press]);
  return (
    <div className={`${styles.row} ${styles.recording}`}>
      <span className={styles.label}>{label}</span>
      {conflict && <Keys of={conflict.key} />}
      <span className={classes(styles.prompt, conflict && styles.conflict)} role="status">
        {conflict ? <CircleAlert size={16} /> : <Keyboard size={16} />}
        {conflict ? (
          <FormattedMessage
            id="shortcut-manager.conflict"
            defaultMessage="In use by {label}"
            values={{label: conflict.label}}
          />
        ) : (
          <FormattedMessage id="shortcut-manager.recording" defaultMessage="Press a shortcut…" />
        )}
      </span>
      <IconButton icon={X} title={formatMessage(messages.cancel)} onClick={onEnd} />
    </div>
  );
}

export const KeyCap = ({children, isModifier = false}: {children: ReactNode; isModifier?: boolean}) => (
  <kbd className={classes(styles.key, isModifier && styles.modifier)}>{children}</kbd>
);

const Keys = ({of}: {of: string}) => {
  const {ctrl, alt, shift, key} = parseShortcutKey(of);
  // Each system has its own order and signs; on a Mac the stored `ctrl` appears as ⌘. Absent
  // modifiers are skipped below.
  const modifiers = isMac()
    ? [alt && '⌥', shift && '⇧', ctrl && '⌘']
    : [ctrl && 'Ctrl', alt && 'Alt', shift && 'Shift'];
  return (
    <span className={styles.keys}>
      {modifiers.map(
        name =>
          name && (
            <KeyCap key={name} isModifier>
              {name}
            </KeyCap>
          )
      )}
      {key && <KeyCap>{keyLabels[key] ?? key[0].toUpperCase() + key.slice(1)}</KeyCap>}
    </span>
  );
};
