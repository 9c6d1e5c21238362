import {useEffect, useId, useRef, useState, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import styles from './simple-dialog.module.css';
import {WindowedModal} from './windowed-modal';

export interface SimpleQuestion {
  type: 'alert' | 'confirm' | 'prompt';
  title: string;
  message: ReactNode;
  defaultValue?: string;
  /**
   * What the buttons of a question say. The harmless one, "no", is then in focus. Where something is deleted, "yes" is
   * red, and says so unless it has another verb.
   */
  answers?: {yes?: string; no?: string; deletes?: boolean};
}

/** What the pages that stand in frames of the editor ask through it, as its global `__oveltDialogs`. */
export interface EditorDialogs {
  showAlert(title: string, message: string): Promise<void>;
  showConfirm(title: string, message: string, answers?: SimpleQuestion['answers']): Promise<boolean>;
}

interface SimpleDialogProps extends SimpleQuestion {
  onOk: (text: string) => void;
  onCancel: () => void;
}

/** A message, a question or a field, in a window of its own. */
export function SimpleDialog({type, title, message, defaultValue = '', answers, onOk, onCancel}: SimpleDialogProps) {
  const [text, setText] = useState(defaultValue);
  const intl = useIntl();
  const first = useRef<HTMLInputElement & HTMLButtonElement>(null);
  const messageId = useId();
  useEffect(() => {
    first.current?.focus();
    first.current?.select?.();
  }, []);
  return (
    <WindowedModal
      id="simpleDialog"
      contentLabel={title}
      width={400}
      minHeight={180}
      maxHeight={250}
      resizable={false}
      onRequestClose={onCancel}
    >
      <div className={styles.dialog}>
        <p id={messageId} role="alert">
          {message}
        </p>
        {type === 'prompt' && (
          <input
            ref={first}
            className="field"
            aria-label={
              typeof message === 'string'
                ? message
                : intl.formatMessage({id: 'zp.simpleDialog.input', defaultMessage: 'Input'})
            }
            value={text}
            onChange={event => setText(event.target.value)}
            onKeyDown={event => {
              if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
              // The key would also press the button that gets the focus back.
              event.preventDefault();
              onOk(text);
            }}
          />
        )}
        <div
          className={styles.buttons}
          role="group"
          aria-label={intl.formatMessage({id: 'zp.simpleDialog.actions', defaultMessage: 'Dialog actions'})}
        >
          {type !== 'alert' && (
            <button ref={answers && first} type="button" className="button" onClick={onCancel}>
              {answers?.no ?? <FormattedMessage id="zp.simpleDialog.cancel" defaultMessage="Cancel" />}
            </button>
          )}
          <button
            ref={type === 'prompt' || answers ? undefined : first}
            type="button"
            className={`button ${answers?.deletes ? 'button-danger' : 'button-primary'}`}
            onClick={() => onOk(text)}
          >
            {answers?.yes ??
              (answers?.deletes ? (
                <FormattedMessage id="zp.simpleDialog.delete" defaultMessage="Delete" />
              ) : (
                <FormattedMessage id="zp.simpleDialog.ok" defaultMessage="OK" />
              ))}
          </button>
        </div>
      </div>
    </WindowedModal>
  );
}
