/*
 * Draws the form through which a user joins a room by its code or creates one. It does no
 * connecting itself: a trimmed or generated code goes to the callbacks, and the failure of an
 * attempt comes back through the store. The typed text is held in the component's state and also
 * in a module variable, because the form is unmounted while an attempt runs. Without a server, the
 * field and the buttons for joining and creating are disabled.
 */
import {CircleAlert, Info, Pencil, Plus, TriangleAlert, User, UsersRound} from 'lucide-react';
import {useEffect, useId, useRef, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../../ui/styles/classes';
import {useAppDispatch, useAppSelector} from '../../../base/reducers/app-state';
import {openUsernameModal} from '../../../base/reducers/modals';
import styles from './collaboration-modal.module.css';
import {hasServer} from '../protocol/create-peer';
import {failures, messages} from '../messages';
import {generateRoomCode} from '../protocol/room-code-words';

interface EntranceProps {
  onJoin(code: string): void;
  onCreate(code: string): void;
}

/** Kept while the window shows other things. */
let lastCode = '';

export function EntranceStep({onJoin, onCreate}: EntranceProps) {
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  const username = useAppSelector(state => state.scratchGui.zp.username);
  const failure = useAppSelector(state => state.scratchGui.collaboration.connectionError);
  // Starts from the text of the last visit, so after a failed attempt the user can correct the
  // code instead of typing it again.
  const [code, setCode] = useState(lastCode);
  // A mistake found here, without asking the service. It stays apart from the store's error, which
  // belongs to a real attempt.
  const [isMissing, setIsMissing] = useState(false);
  const id = useId();
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);
  const isOff = !hasServer();
  // Only the value that is sent is trimmed: ' abc ' stays in the field as typed, but 'abc' is
  // joined. Spaces alone count as no code.
  const wanted = code.trim();
  // The missing code hides an older failure from the store. Typing clears the former, and then the
  // latter can show again until a new attempt resets it.
  const error = isMissing ? formatMessage(failures.noCode) : failure;
  // Every change of the text goes through here, which keeps the state and lastCode equal. Setting
  // the state alone would lose the text at the next unmount.
  const change = (text: string): void => {
    lastCode = text;
    setCode(text);
    setIsMissing(false);
  };
  // An empty code never reaches onJoin; the user gets a message beside the field instead.
  const join = (): void => {
    if (wanted) onJoin(wanted);
    else setIsMissing(true);
  };
  // Unlike joining, creating works with an empty field, since a code is then generated. It is
  // written into the field before the attempt starts, so after a failure the user sees it and a
  // second try uses the same code. The label of the button follows the same rule and names the
  // room only if one was typed.
  const create = (): void => {
    const chosen = wanted || generateRoomCode();
    change(chosen);
    onCreate(chosen);
  };
  return (
    <>
      <header className={styles.title}>
        <UsersRound aria-hidden />
        <div>
          <h2>
            <FormattedMessage {...messages.title} />
          </h2>
          <p className={styles.identity}>
            <User size={14} aria-hidden />
            <span className={styles.ellipsis}>
              <FormattedMessage {...messages.yourName} values={{username: <b key="name">{username}</b>}} />
            </span>
            <button
              type="button"
              className="icon-button"
              title={formatMessage(messages.changeUsername)}
              aria-label={formatMessage(messages.changeUsername)}
              onClick={() => dispatch(openUsernameModal())}
            >
              <Pencil size={14} />
            </button>
          </p>
        </div>
      </header>
      {isOff && (
        <p className={styles.general} role="status">
          <TriangleAlert size={16} aria-hidden />
          <FormattedMessage {...messages.noServer} />
        </p>
      )}
      <h3 className={classes('section', styles.heading)}>
        <FormattedMessage id="gui.collaboration.joinTitle" defaultMessage="Join an Existing Room" />
      </h3>
      <form
        onSubmit={event => {
          // Without this the browser would submit the form itself and load the page anew. Going
          // through the submit event lets the Enter key join as well as the button.
          event.preventDefault();
          join();
        }}
      >
        <label className={styles.label} htmlFor={id}>
          <FormattedMessage id="gui.collaboration.roomId" defaultMessage="Room ID" />
        </label>
        <div className={styles.row}>
          <input
            ref={field}
            id={id}
            className="field"
            value={code}
            placeholder={formatMessage(messages.roomPlaceholder)}
            spellCheck={false}
            autoComplete="off"
            disabled={isOff}
            aria-invalid={!!error || undefined}
            onChange={event => change(event.target.value)}
          />
          <button type="submit" className={classes('button button-primary', styles.primaryButton)} disabled={isOff}>
            <FormattedMessage id="gui.collaboration.joinRoom" defaultMessage="Join Room" />
          </button>
        </div>
      </form>
      {error && (
        <p className="field-message" role="alert">
          <CircleAlert size={16} aria-hidden />
          {error}
        </p>
      )}
      <p className={styles.note}>
        <Info size={14} aria-hidden />
        <FormattedMessage
          id="gui.collaboration.joinPrivacyNotice"
          defaultMessage="The host can see your IP address. Other members cannot."
        />
      </p>
      <h3 className={classes('section', styles.heading, styles.second)}>
        <FormattedMessage id="gui.collaboration.createTitle" defaultMessage="Create a New Room" />
      </h3>
      <p>
        <FormattedMessage
          id="gui.collaboration.createDescription"
          defaultMessage="Host a room and share its ID to invite people."
        />
      </p>
      <button type="button" className={classes('button', styles.create)} disabled={isOff} onClick={create}>
        <Plus size={16} />
        <span className={styles.ellipsis}>
          {wanted ? (
            <FormattedMessage {...messages.hostRoom} values={{roomId: wanted}} />
          ) : (
            <FormattedMessage {...messages.createRoom} />
          )}
        </span>
      </button>
      <p className={styles.note}>
        <Info size={14} aria-hidden />
        <FormattedMessage
          id="gui.collaboration.hostPrivacyNotice"
          defaultMessage="People who join can see your IP address, and you theirs."
        />
      </p>
    </>
  );
}
