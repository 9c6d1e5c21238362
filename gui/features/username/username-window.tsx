/*
 * Shows the window in which the user types a new name or goes back to the default one. The typed
 * text stays in the component until it is chosen; then it goes to the store, the mark of a refused
 * name is cleared and the window closes. Whether OK can be pressed depends on the browser's check
 * of the field and, before the first change, on whether the server has refused the present name.
 */
import {CircleAlert} from 'lucide-react';
import {useEffect, useRef, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {setUsername, setUsernameInvalid} from '../../base/reducers/zp';
import styles from './username.module.css';

const messages = defineMessages({
  title: {id: 'zp.usernameModal.title', defaultMessage: 'Change Username'},
  resetIt: {id: 'zp.usernameModal.mustChange.resetIt', defaultMessage: 'reset it (recommended)'},
  characters: {
    id: 'zp.usernameModal.characters',
    defaultMessage: 'Letters from A to Z, digits, and the characters _ - @. At most 20.'
  }
});

/**
 * Reset goes straight to this name without the check of the field, so it also works while OK is
 * disabled.
 */
const DEFAULT_NAME = 'player';

/** The name by which projects know the user. */
export default function UsernameWindow() {
  // A name the server has refused starts with OK disabled: isAllowed is null, so canChoose is the
  // opposite of isRefused. From the first change on, the field's own validity decides, and the
  // refusal no longer counts.
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  const {username, usernameInvalid: isRefused} = useAppSelector(state => state.scratchGui.zp);
  // The stored name is just the starting value. Closing the window by Cancel drops the text and
  // leaves the store as it was.
  const [name, setName] = useState(username);
  /** Null until the user has changed the name. */
  const [isAllowed, setIsAllowed] = useState<boolean | null>(null);
  // What the server has refused has to be changed first.
  const canChoose = isAllowed ?? !isRefused;
  const field = useRef<HTMLInputElement>(null);
  // Runs once after the window has appeared. Getting the focus also selects the whole text, by the
  // field's onFocus, so that typing replaces the old name.
  useEffect(() => field.current?.focus(), []);
  const close = (): unknown => dispatch(closeModal('usernameModal'));
  // The mark of refusal belongs to the old name, so it has to be cleared along with the change;
  // otherwise the warning would be back when the window is opened next.
  const choose = (chosen: string): void => {
    dispatch(setUsername(chosen));
    dispatch(setUsernameInvalid(false));
    close();
  };
  const reset = (): void => choose(DEFAULT_NAME);
  return (
    <WindowedModal
      id="usernameModal"
      contentLabel={formatMessage(messages.title)}
      width={550}
      height={400}
      resizable={false}
      maximizable={false}
      centered
      onRequestClose={close}
    >
      <form
        noValidate
        className={styles.page}
        onSubmit={event => {
          // Otherwise the browser would send the form and load the page anew.
          event.preventDefault();
          // With noValidate the browser doesn't hold back a form whose field breaks the pattern,
          // so the check is repeated here.
          if (canChoose) choose(name);
        }}
      >
        {isRefused && (
          <p className={styles.warning}>
            <FormattedMessage
              id="zp.usernameModal.mustChange"
              defaultMessage={
                'Sorry, the cloud variable server thinks your username may be unsafe. ' +
                'Please change it to something else or {resetIt}.'
              }
              values={{
                resetIt: (
                  <button key="reset" type="button" onClick={reset}>
                    <FormattedMessage {...messages.resetIt} />
                  </button>
                )
              }}
            />
          </p>
        )}
        <label>
          <FormattedMessage id="zp.usernameModal.new" defaultMessage="New username:" />
          <input
            ref={field}
            className="field"
            value={name}
            maxLength={20}
            pattern="[@a-zA-Z0-9_\-]*"
            spellCheck={false}
            autoComplete="off"
            aria-invalid={isAllowed === false || undefined}
            onFocus={event => event.target.select()}
            onChange={event => {
              setName(event.target.value);
              // The validity is still kept up to date under noValidate. “Mia” fits the pattern and
              // gives true; “Mia Maus” has a space and gives false. An empty field is valid, since
              // the pattern allows no characters at all.
              setIsAllowed(event.target.validity.valid);
            }}
          />
        </label>
        <p className={classes(styles.characters, isAllowed === false ? 'field-message' : 'hint')}>
          {isAllowed === false && <CircleAlert size={16} />}
          <FormattedMessage {...messages.characters} />
        </p>
        <div className={styles.buttons}>
          <button type="button" className="button" onClick={reset}>
            <FormattedMessage id="zp.usernameModal.reset" defaultMessage="Reset" />
          </button>
          <button type="button" className="button" onClick={close}>
            <FormattedMessage id="gui.prompt.cancel" defaultMessage="Cancel" />
          </button>
          <button type="submit" className="button button-primary" disabled={!canChoose}>
            <FormattedMessage id="gui.prompt.ok" defaultMessage="OK" />
          </button>
        </div>
      </form>
    </WindowedModal>
  );
}
