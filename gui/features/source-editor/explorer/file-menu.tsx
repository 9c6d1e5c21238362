/*
 * Builds a context menu that works in steps: its entries first, then a field for a name, or a
 * second click that confirms deleting. The hook remembers the item that the menu was opened for
 * and hands back a function to open it and the element to render. What the user settles on goes
 * out through the callbacks, which do the actual work. A click that gets past the menu's content
 * closes it, so steps that lead on, and clicks into the field, are stopped on their way.
 */
import {FilePlus, Pencil, Trash2} from 'lucide-react';
import {useState, type KeyboardEvent, type MouseEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {ContextMenuItem, useContextMenu} from '../../../../ui/menus/context-menu';
import {nameOf} from '../files';
import {messages} from '../messages';
import type {Item} from './tree';

/**
 * Names arrive here trimmed and not empty, but otherwise unchecked.
 */
interface FileMenuActions {
  /** Without an item the file is made at the top. */
  onCreate: (item: Item | null, name: string) => void;
  onRename: (item: Item, name: string) => void;
  onDelete: (item: Item) => void;
}

/** The menu of a file or folder, or of the explorer itself. */
export function useFileMenu(actions: FileMenuActions) {
  // Null stands for the explorer itself, where only making a file is offered.
  const [item, setItem] = useState<Item | null>(null);
  const {trigger, open: openAt, menu} = useContextMenu(() => <FileContextMenu item={item} {...actions} />);
  const open = (event: MouseEvent | KeyboardEvent, of: Item | null): void => {
    setItem(of);
    // Only mouse events have clientX. A key press, such as F2 on a row, has no place on the
    // screen, so the menu opens at the element that heard it.
    if ('clientX' in event) return trigger.onContextMenu(event);
    event.preventDefault();
    openAt(event.currentTarget);
  };
  return {open, element: menu};
}

/**
 * Renaming and deleting can be reached only through entries that need an item, which is why the
 * steps after them may take it for granted.
 */
function FileContextMenu({item, onCreate, onRename, onDelete}: FileMenuActions & {item: Item | null}) {
  const {formatMessage} = useIntl();
  // In the step "delete" the entries stay as they are, except that the last one now asks for
  // confirmation and its next click deletes.
  const [step, setStep] = useState<'menu' | 'create' | 'rename' | 'delete'>('menu');
  const isNaming = step === 'create' || step === 'rename';
  /** Clicks that lead on leave the menu open. */
  const lead = (to: typeof step) => (event: MouseEvent) => {
    event.stopPropagation();
    setStep(to);
  };
  return (
    <div data-vn-context-menu="true">
      {isNaming ? (
        <NameField
          label={formatMessage(step === 'create' ? messages.newFile : messages.rename)}
          name={step === 'rename' ? nameOf(item!.path) : ''}
          onSubmit={name => (step === 'create' ? onCreate(item, name) : onRename(item!, name))}
        />
      ) : (
        <>
          <ContextMenuItem icon={<FilePlus size={16} />} onClick={lead('create')}>
            <FormattedMessage {...messages.newFile} />
          </ContextMenuItem>
          {item && (
            <>
              <ContextMenuItem icon={<Pencil size={16} />} onClick={lead('rename')}>
                <FormattedMessage {...messages.rename} />
              </ContextMenuItem>
              <ContextMenuItem
                dangerous
                icon={<Trash2 size={16} />}
                onClick={step === 'delete' ? () => onDelete(item) : lead('delete')}
              >
                {step === 'delete' ? (
                  <FormattedMessage {...messages.deleteConfirm} values={{name: nameOf(item.path)}} />
                ) : (
                  <FormattedMessage {...messages.delete} />
                )}
              </ContextMenuItem>
            </>
          )}
        </>
      )}
    </div>
  );
}

interface NameFieldProps {
  label: string;
  name: string;
  onSubmit: (name: string) => void;
}

function NameField({label, name, onSubmit}: NameFieldProps) {
  const press = (event: KeyboardEvent<HTMLInputElement>): void => {
    // Letters and arrows are the field's own.
    if (event.key !== 'Escape') event.stopPropagation();
    // While characters are being composed, as in Japanese, Enter accepts the composition and must
    // not submit a half-typed name.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    const typed = event.currentTarget.value.trim();
    // With nothing but spaces the field stays open and nothing is submitted.
    if (!typed) return;
    // As a click on an entry would: the menu closes.
    event.currentTarget.click();
    onSubmit(typed);
  };
  return (
    <input
      autoFocus
      className="field"
      aria-label={label}
      placeholder="name.plinken"
      defaultValue={name}
      onFocus={({currentTarget}) => currentTarget.select()}
      onKeyDown={press}
      onClick={event => {
        // The user's own clicks into the field must not close the menu. The click that Enter makes
        // by script is not trusted in this sense, so it passes through and does close it.
        if (event.isTrusted) event.stopPropagation();
      }}
    />
  );
}
