import {Check, ChevronDown, type LucideIcon} from 'lucide-react';
import {Fragment, type MouseEvent} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import styles from './command-buttons.module.css';
import type {Editor} from '../editor';
import {useEditor, useEditorStatus, usePaint} from '../view/context';
import {Dropdown} from '../../ui/controls/dropdown';
import {classes} from '../../ui/styles/classes';

/** Something to do with the drawing. The drawing itself tells whether it can be done. */
export interface CommandButton {
  readonly label: MessageDescriptor;
  readonly icon: LucideIcon;
  readonly run: (editor: Editor, event: MouseEvent) => unknown;
  readonly isEnabled?: (editor: Editor) => boolean;
  /** Whether it is so already. */
  readonly isChecked?: (editor: Editor) => boolean;
}

export interface CommandGroup {
  readonly commands: readonly CommandButton[];
  /** What is to know about them. Menus show it below them. */
  readonly hint?: MessageDescriptor;
}

/** Groups that stand in a menu of their own. */
export interface CommandMenu extends Pick<CommandButton, 'label' | 'icon'> {
  readonly groups: readonly CommandGroup[];
}

interface Entries {
  readonly entries: readonly (CommandGroup | CommandMenu)[];
}

export function CommandButtons({entries}: Entries) {
  useDrawing();
  return entries.map((entry, i) =>
    'groups' in entry ? (
      <MenuTrigger key={entry.label.id} {...entry} />
    ) : (
      <Fragment key={entry.commands[0].label.id}>
        {i > 0 && <hr />}
        {entry.commands.map(command => (
          <IconButton key={command.label.id} {...command} />
        ))}
      </Fragment>
    )
  );
}

/** Where the bar is narrow they fold into a menu; early when others stand before them. */
export function FoldingCommandButtons({entries, early = false}: Entries & {early?: boolean}) {
  return (
    <>
      <span className={classes(styles.row, early && styles.early)}>
        <CommandButtons entries={entries} />
      </span>
      <span className={styles.more}>
        <MenuTrigger groups={entries.flatMap(entry => ('groups' in entry ? entry.groups : [entry]))} />
      </span>
    </>
  );
}

/** Commands depend on what is selected, and on what is there to take back or to paste. */
function useDrawing(): void {
  usePaint(state => state.selectedItems);
  usePaint(state => state.undo);
  usePaint(state => state.clipboard);
  useEditorStatus();
}

/** Opening a costume takes a moment, for which buttons do not turn grey. There is no drawing to ask yet. */
function isEnabled(editor: Editor, command: CommandButton): boolean {
  if (editor.status === 'opening') return !command.isEnabled;
  return editor.status !== 'damaged' && (command.isEnabled?.(editor) ?? true);
}

function run(editor: Editor, command: CommandButton, event: MouseEvent): void {
  if (editor.status === 'ready') command.run(editor, event);
}

function IconButton(command: CommandButton) {
  const {label, icon: Icon} = command;
  const editor = useEditor();
  const title = useIntl().formatMessage(label);
  return (
    <button
      type="button"
      className="icon-button"
      title={title}
      aria-label={title}
      disabled={!isEnabled(editor, command)}
      onClick={event => run(editor, command, event)}
    >
      <Icon size={20} aria-hidden />
    </button>
  );
}

/** Without a label of its own it is called "More". */
function MenuTrigger({groups, label, icon: Icon}: Pick<CommandMenu, 'groups'> & Partial<CommandMenu>) {
  useDrawing();
  const editor = useEditor();
  const intl = useIntl();
  const title = label && intl.formatMessage(label);
  return (
    <Dropdown
      align="right"
      renderTrigger={({open, toggle}) => (
        <button
          type="button"
          className={classes(styles.trigger, open && styles.open)}
          title={title}
          aria-label={title}
          aria-haspopup="menu"
          aria-expanded={open}
          onClick={toggle}
        >
          {Icon ? (
            <Icon size={20} aria-hidden />
          ) : (
            <FormattedMessage id="paint.paintEditor.more" defaultMessage="More" />
          )}
          <ChevronDown size={12} aria-hidden />
        </button>
      )}
    >
      {({close}) =>
        groups.map(({commands, hint}) => (
          <div key={commands[0].label.id} role="group" className={styles.group}>
            {commands.map(command => (
              <MenuButton key={command.label.id} {...command} editor={editor} close={close} />
            ))}
            {hint && (
              <p className={styles.hint}>
                <FormattedMessage {...hint} />
              </p>
            )}
          </div>
        ))
      }
    </Dropdown>
  );
}

function MenuButton({editor, close, ...command}: CommandButton & {editor: Editor; close: () => void}) {
  const {label, icon: Icon} = command;
  const isChecked = command.isChecked?.(editor);
  return (
    <button
      type="button"
      className={styles.entry}
      disabled={!isEnabled(editor, command)}
      role={isChecked === undefined ? 'menuitem' : 'menuitemradio'}
      aria-checked={isChecked}
      onClick={event => {
        close();
        run(editor, command, event);
      }}
    >
      <Icon size={20} aria-hidden />
      <span>
        <FormattedMessage {...label} />
      </span>
      {isChecked && <Check size={16} aria-hidden />}
    </button>
  );
}
