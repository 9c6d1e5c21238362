/*
 * Shows alerts, confirmations and prompts one at a time and reports each answer to the caller's
 * handlers and to those in the question's config. The container watches the store directly to
 * learn of new questions, and keeps the unanswered one in a ref. A question that is replaced is
 * cancelled through its own config, while the user's answer passes through `settle`. The dialog
 * itself holds nothing but the typed text.
 */
import {useEffect, useId, useRef, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import {useAppDispatch, useAppSelector, type AppState} from '../../reducers/app-state';
import {closeModal, type SimpleDialogConfig} from '../../reducers/modals';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import styles from './simple-dialog.module.css';

interface Answers { onOk?: (text: string) => void; onCancel?: () => void }

/** Shows the dialog that the store asks for. Each one is answered exactly once. */
export function SimpleDialogContainer({onOk, onCancel}: Answers) {
  const config = useAppSelector(state => state.scratchGui.modals.simpleDialogConfig);
  const isOpen = useAppSelector(state => state.scratchGui.modals.simpleDialog);
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const open = useRef<SimpleDialogConfig | null>(null);

  // Also a question that is replaced before it was ever drawn gets its answer.
  useEffect(() => {
    // Runs on every store change, since a render may see just the last of several quick
    // dispatches. The ref is updated before `onCancel` is called: if that callback dispatches,
    // `follow` runs again and must already find the new question there.
    const follow = (): void => {
      const replaced = open.current;
      const asked = store.getState().scratchGui.modals.simpleDialogConfig;
      if (!asked || asked === replaced) return;
      open.current = asked;
      replaced?.onCancel?.();
    };
    // Picks up a question that was asked before the subscription began.
    follow();
    return store.subscribe(follow);
  }, [store]);

  if (!isOpen || !config) return null;

  const settle = (answer: () => void): void => {
    // An answer counts only while its question is the open one, so a late or second click has no
    // effect.
    if (open.current !== config) return;
    open.current = null;
    // Closes before answering, because the answer may ask the next question, which a later close
    // would shut.
    dispatch(closeModal('simpleDialog'));
    answer();
  };
  return (
    <SimpleDialog
      // Another question starts with a field of its own.
      key={keyOf(config)}
      {...config}
      onOk={text => settle(() => {
        onOk?.(text);
        config.onOk?.(text);
      })}
      onCancel={() => settle(() => {
        onCancel?.();
        config.onCancel?.();
      })}
    />
  );
}

/**
 * Numbers each config object, so that rendering the same question again keeps the typed text while
 * a new object remounts the dialog. The weak map does not keep old configs in memory.
 */
const keys = new WeakMap<object, number>();
let lastKey = 0;

function keyOf(config: object): number {
  if (!keys.has(config)) keys.set(config, ++lastKey);
  return keys.get(config)!;
}

/**
 * Closing the window counts as cancelling, for an alert too. `onOk` gets the text for all types;
 * without an input field that is the unchanged default value.
 */
export function SimpleDialog({type, title, message, defaultValue = '', onOk, onCancel}:
  Omit<SimpleDialogConfig, 'onOk' | 'onCancel'> & Required<Answers>) {
  const [text, setText] = useState(defaultValue);
  const intl = useIntl();
  // The ref sits on the input of a prompt and on the OK button otherwise, hence the combined type
  // and the optional `select` call, which a button does not have.
  const first = useRef<HTMLInputElement & HTMLButtonElement>(null);
  const messageId = useId();
  useEffect(() => {
    first.current?.focus();
    first.current?.select?.();
  }, []);
  return (
    <WindowedModal id="simpleDialog" contentLabel={title} width={400} minHeight={180} maxHeight={250} resizable={false}
      onRequestClose={onCancel}
    >
      <div className={styles.dialog}>
        <p id={messageId} role="alert">{message}</p>
        {type === 'prompt' && (
          <input
            ref={first}
            className="field"
            aria-label={typeof message === 'string' ? message :
              intl.formatMessage({id: 'zp.simpleDialog.input', defaultMessage: 'Input'})}
            value={text}
            onChange={event => setText(event.target.value)}
            onKeyDown={event => {
              // While an input method is composing, Enter accepts the characters and must not
              // submit.
              if (event.key === 'Enter' && !event.nativeEvent.isComposing) onOk(text);
            }}
          />
        )}
        <div className={styles.buttons} role="group"
          aria-label={intl.formatMessage({id: 'zp.simpleDialog.actions', defaultMessage: 'Dialog actions'})}
        >
          {type !== 'alert' && (
            <button type="button" className="button" onClick={onCancel}>
              <FormattedMessage id="zp.simpleDialog.cancel" defaultMessage="Cancel" />
            </button>
          )}
          <button ref={type === 'prompt' ? undefined : first} type="button" className="button button-primary"
            onClick={() => onOk(text)}
          >
            <FormattedMessage id="zp.simpleDialog.ok" defaultMessage="OK" />
          </button>
        </div>
      </div>
    </WindowedModal>
  );
}
