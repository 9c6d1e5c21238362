/*
 * Draws the window in which a user states a source, and the button that picks local files for it.
 * The form keeps no choices of its own: the caller owns the kind of source, the sandbox setting
 * and the buttons, and hears of changes through callbacks. Files come either from a drop on the
 * form or from the system's file dialog, and both ways hand the caller a plain array.
 */
import {FileUp} from 'lucide-react';
import {useEffect, useRef, type DragEvent, type ReactNode} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {Checkbox} from '../../../../ui/controls/checkbox';
import {whileOver} from '../../../../ui/hooks/drag-over';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {Warning} from '../warning';
import styles from './source-form.module.css';

interface Props<T extends string> {
  id: string;
  title: MessageDescriptor;
  /** Kinds of sources that exclude each other. */
  types: Record<T, MessageDescriptor>;
  type: T;
  onChangeType: (type: T) => void;
  sandboxLabel: MessageDescriptor;
  /** Shown while the sandbox is off. */
  sandboxWarnings: readonly MessageDescriptor[];
  unsandboxed: boolean;
  onChangeUnsandboxed: (unsandboxed: boolean) => void;
  /** The whole window takes them. */
  onDropFiles: (files: File[]) => void;
  onClose: () => void;
  buttons: ReactNode;
  children: ReactNode;
}

/** Where something comes from, and whether it runs in the sandbox. */
export function SourceForm<T extends string>(props: Props<T>) {
  const {id, title, types, type, sandboxLabel, sandboxWarnings, unsandboxed, buttons, children} = props;
  const form = useRef<HTMLDivElement>(null);
  // Opening the window or switching the kind focuses the first element with the class field, so
  // inputs of the caller need that class to be found. In the gallery form this is the name, which
  // comes first for both kinds.
  useEffect(() => form.current!.querySelector<HTMLElement>('.field')?.focus(), [type]);
  const drop = (event: DragEvent): void => {
    const files = [...event.dataTransfer.files];
    // Dragged text brings no files and is left to the browser, so it can still be dropped into an
    // input.
    if (!files.length) return;
    // Without this, the browser would handle the dropped file itself, for instance by opening it.
    event.preventDefault();
    props.onDropFiles(files);
  };
  return (
    <WindowedModal id={id} contentLabel={useIntl().formatMessage(title)} centered onRequestClose={props.onClose}>
      <div className={styles.form} ref={form} {...whileOver(acceptFiles)} onDrop={drop}>
        <div className={styles.fields}>
          <div className="toggles is-text" role="group">
            {(Object.keys(types) as T[]).map(each => (
              <button key={each} type="button" aria-pressed={each === type} onClick={() => props.onChangeType(each)}>
                <FormattedMessage {...types[each]} />
              </button>
            ))}
          </div>
          {children}
          <label className={styles.choice}>
            <Checkbox checked={unsandboxed} onChange={event => props.onChangeUnsandboxed(event.target.checked)} />
            <FormattedMessage {...sandboxLabel} />
          </label>
          {unsandboxed && <Warning messages={sandboxWarnings} role="status" />}
        </div>
        <footer>{buttons}</footer>
      </div>
    </WindowedModal>
  );
}

/**
 * Browsers permit a drop only where the event of dragging over is cancelled. The files cannot be
 * read during the drag, but the list of types tells that there are some.
 */
function acceptFiles(event: DragEvent): void {
  if (!event.dataTransfer.types.includes('Files')) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = 'copy';
}

interface FileInputProps {
  accept: string;
  multiple?: boolean;
  /** Null when the user chose none. */
  onChange: (files: File[] | null) => void;
  /** What is chosen. */
  children: ReactNode;
}

/**
 * The input is made anew for each click, so choosing the same file twice reports it twice. An
 * input that stayed would fire no change event the second time.
 */
export function FileInput({accept, multiple = false, onChange, children}: FileInputProps) {
  const choose = (): void => {
    const input = Object.assign(document.createElement('input'), {type: 'file', accept, multiple, hidden: true});
    // Serves both outcomes, so the hidden input is removed after a cancelled dialog too.
    const report = (): void => {
      onChange(input.files?.length ? [...input.files] : null);
      input.remove();
    };
    input.addEventListener('change', report);
    input.addEventListener('cancel', report);
    document.body.append(input);
    input.click();
  };
  return (
    <button type="button" className={`button ${styles.files}`} onClick={choose}>
      <FileUp size={16} />
      {children}
    </button>
  );
}
