/*
 * Draws the inside of a room: its state, its members, the chat hint and the buttons to leave and
 * to copy the code. A host also gets the pending requests and the choice of privacy. Room, members
 * and activities are read from the store, while the pending requests, the own id and the role of
 * host come from the service. Clicks go out through the operations, and the lists change only when
 * the store or an event of the service reports the result.
 */
import {
  Check,
  Copy,
  Crown,
  Globe,
  Lock,
  LogOut,
  MessageCircle,
  UserMinus,
  UsersRound,
  type LucideIcon
} from 'lucide-react';
import {useEffect, useRef, useState, type CSSProperties, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {NotificationSystem} from '../../../../ui/notices/notification-system';
import {classes} from '../../../../ui/styles/classes';
import {useAppSelector} from '../../../base/reducers/app-state';
import {describeCollaboratorActivity} from '../presence/activity-text';
import {AlphaBanner} from './alpha-banner';
import type {Collaboration, JoinRequest, Member, Privacy} from '../../../base/rooms/collaboration';
import styles from './collaboration-modal.module.css';
import {colourOf, initialsOf} from '../../../base/rooms/member-colour';
import {messages} from '../messages';
import type {RoomOperations} from './room-operations';

interface RoomProps {
  service: Collaboration;
  operations: RoomOperations;
}

/**
 * service.isHost is read while rendering and React does not watch it, so a change of it shows with
 * the next redraw from another cause. roomId can be null for a moment, because the manager stores
 * the connection before the id; the title allows for that.
 */
export function RoomStep({service, operations}: RoomProps) {
  const {formatMessage} = useIntl();
  const {roomId, connectedUsers, isReconnecting} = useAppSelector(state => state.scratchGui.collaboration);
  // The shortcut shown is the user's own, or '/' if none is set.
  const chatKey = useAppSelector(state => state.scratchGui.shortcuts.customShortcuts.collaborationChat) ?? '/';
  const copyButton = useRef<HTMLButtonElement>(null);
  // Runs once, on mounting. Focus that already rests on some element is not taken away; the copy
  // button gets it only when the page body holds it.
  useEffect(() => {
    // What led here has gone, and the keyboard would start from the top of the page.
    if (document.activeElement === document.body) copyButton.current?.focus();
  }, []);
  const copy = (): void => {
    // By the time of a click the id has been stored, hence the assertion. The browser may refuse
    // to write to the clipboard, so the rejection has its own handler and the user learns that
    // nothing was copied.
    navigator.clipboard.writeText(roomId!).then(
      () => NotificationSystem.show(formatMessage(messages.copied), 'info', 3000),
      () => NotificationSystem.show(formatMessage(messages.copyFailed), 'error', 5000)
    );
  };
  return (
    <>
      <div className={styles.body}>
        <AlphaBanner />
        <h2 className={styles.title}>
          <UsersRound aria-hidden />
          <span className={styles.ellipsis} title={roomId ?? ''}>
            <FormattedMessage id="gui.collaboration.connectedRoom" defaultMessage="Room: {roomId}" values={{roomId}} />
          </span>
          <span className={classes(styles.status, isReconnecting && styles.reconnecting)} role="status">
            <i />
            {isReconnecting ? (
              <FormattedMessage {...messages.reconnecting} />
            ) : (
              <FormattedMessage
                id="gui.collaboration.status"
                defaultMessage="Connected - {userCount} {userCount, plural, one {user} other {users}} online"
                values={{userCount: connectedUsers.length}}
              />
            )}
          </span>
        </h2>
        <h3 className={classes('section', styles.heading)}>
          <FormattedMessage id="gui.collaboration.connectedUsers" defaultMessage="Connected Users" />
        </h3>
        <ul className={styles.people}>
          {connectedUsers.map(user => (
            <MemberRow key={user.id} user={user} service={service} onKick={() => operations.kick(user.id)} />
          ))}
        </ul>
        <p className={styles.note}>
          <MessageCircle size={14} aria-hidden />
          <span>
            <FormattedMessage
              id="gui.collaboration.chatHint"
              defaultMessage="Press {shortcut} to chat while collaborating"
              values={{
                shortcut: (
                  <kbd key="key" className={styles.key}>
                    {chatKey}
                  </kbd>
                )
              }}
            />
          </span>
        </p>
        {service.isHost && (
          <>
            <Requests service={service} operations={operations} />
            <PrivacyChoice onChange={operations.changePrivacy} />
          </>
        )}
      </div>
      <footer className={styles.foot}>
        <button type="button" className={classes('button', styles.leave)} onClick={operations.leave}>
          <LogOut size={16} />
          <FormattedMessage {...messages.leaveRoom} />
        </button>
        <button
          ref={copyButton}
          type="button"
          className={classes('button button-primary', styles.primaryButton)}
          onClick={copy}
        >
          <Copy size={16} />
          <FormattedMessage id="gui.collaboration.copyRoomUrl" defaultMessage="Copy Room ID to Share" />
        </button>
      </footer>
    </>
  );
}

/**
 * The colour depends on the name alone, so someone looks the same among the requests and among the
 * members, and two people with one name share a colour. The cast is needed because CSSProperties
 * does not know custom properties such as '--own'. Screen readers skip the face, as the name
 * stands next to it.
 */
const Face = ({name}: {name: string}) => (
  <span className={styles.face} style={{'--own': colourOf(name)} as CSSProperties} aria-hidden>
    {initialsOf(name, 1)}
  </span>
);

/**
 * Two different hosts are asked about here: user.isHost concerns the member in this row and gives
 * the badge, service.isHost concerns ourselves and gives the button to kick. A host in a room of
 * three therefore sees two such buttons, one for each of the others, and a guest sees none.
 */
function MemberRow({user, service, onKick}: {user: Member; service: Collaboration; onKick: () => void}) {
  const {formatMessage} = useIntl();
  // Selects the activity of this member alone, so that news about another one does not redraw this
  // row through the selector. It is undefined for someone who has reported nothing.
  const activity = useAppSelector(state => state.scratchGui.collaboration.activity[user.id]);
  const {username} = user;
  // Compared by id, not by name, since two members may have the same name.
  const isOwn = user.id === service.getCurrentUserId();
  // Turns the activity into a sentence with the help of the vm. An empty result leaves the line
  // under the name out.
  const doing = describeCollaboratorActivity(service.vm, activity, formatMessage);
  return (
    <li className={classes(styles.userItem, isOwn && styles.currentUser)}>
      <Face name={username} />
      <span className={styles.who}>
        <span className={styles.name}>
          <b className={styles.ellipsis} title={username}>
            {username}
          </b>
          {user.isHost && (
            <span className={classes('tag tag-accent', styles.hostBadge)}>
              <Crown size={14} aria-hidden />
              <FormattedMessage id="gui.collaboration.host" defaultMessage="Host" />
            </span>
          )}
          {isOwn && (
            <span className={classes('tag', styles.you)}>
              <FormattedMessage id="gui.collaboration.you" defaultMessage="You" />
            </span>
          )}
        </span>
        {doing && <span className={classes(styles.doing, styles.ellipsis)}>{doing}</span>}
      </span>
      {service.isHost && !isOwn && (
        <button
          type="button"
          className={classes('button button-quiet', styles.kick)}
          aria-label={formatMessage(messages.kickUser, {username})}
          onClick={onKick}
        >
          <UserMinus size={16} />
          <FormattedMessage {...messages.kick} />
        </button>
      )}
    </li>
  );
}

/**
 * The list for the host. Approving or denying does not remove a row here; it goes when the service
 * reports 'join-request-ended' and its list is read again.
 */
function Requests({service, operations}: RoomProps) {
  const {formatMessage} = useIntl();
  // The first read catches requests that came in before this list was mounted, for which no event
  // will follow. As a function it runs for the first render only.
  const [requests, setRequests] = useState<JoinRequest[]>(() => service.getPendingJoinRequests());
  useEffect(() => {
    // Reads the whole list again instead of adding or removing the one person from the event, so
    // that the state cannot drift away from the service's own list.
    const read = (): void => setRequests(service.getPendingJoinRequests());
    // 'as const' keeps the two names as literal types; as plain strings, listen() would not accept
    // them.
    const stops = (['join-request-received', 'join-request-ended'] as const).map(event => service.listen(event, read));
    return () => {
      for (const stop of stops) stop();
    };
  }, [service]);
  // Must stay below the hooks, which React needs in the same order on each render. With no
  // requests the heading disappears too, but the listeners stay and bring it back.
  if (!requests.length) return null;
  return (
    <>
      <h3 className={classes('section', styles.heading)} role="status">
        <FormattedMessage
          id="gui.collaboration.pendingRequests"
          defaultMessage="Pending Join Requests ({count})"
          values={{count: requests.length}}
        />
      </h3>
      <ul className={styles.people}>
        {requests.map(({id, username}) => (
          <li key={id} className={styles.requestItem}>
            <Face name={username} />
            <b className={classes(styles.who, styles.ellipsis)} title={username}>
              {username}
            </b>
            <button
              type="button"
              className="button button-quiet"
              aria-label={formatMessage(messages.denyUser, {username})}
              onClick={() => operations.deny(id)}
            >
              <FormattedMessage id="gui.collaboration.deny" defaultMessage="Deny" />
            </button>
            <button
              type="button"
              className={classes('button', styles.approveButton)}
              aria-label={formatMessage(messages.approveUser, {username})}
              onClick={() => operations.approve(id)}
            >
              <Check size={16} />
              <FormattedMessage id="gui.collaboration.approve" defaultMessage="Approve" />
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}

/**
 * The store decides which option is checked. A click only asks for the change; the mark moves when
 * the manager has stored the privacy that the service reports.
 */
function PrivacyChoice({onChange}: {onChange: (privacy: Privacy) => void}) {
  const {formatMessage} = useIntl();
  const privacy = useAppSelector(state => state.scratchGui.collaboration.roomPrivacy);
  // A function that returns markup, not a component: called during the render, it can use privacy
  // and onChange directly. The shared name of the radio buttons makes them one group, so the arrow
  // keys move between them.
  const option = (value: Privacy, Icon: LucideIcon, name: ReactNode, help: ReactNode): ReactNode => (
    <label className={classes(styles.privacyOption, privacy === value && styles.privacyOptionActive)}>
      <input type="radio" name="room-privacy" checked={privacy === value} onChange={() => onChange(value)} />
      <Icon size={18} aria-hidden />
      <span>
        <b>{name}</b>
        {help}
      </span>
    </label>
  );
  return (
    <>
      <h3 className={classes('section', styles.heading)}>
        <FormattedMessage {...messages.privacy} />
      </h3>
      <fieldset className={styles.privacy} aria-label={formatMessage(messages.privacy)}>
        {option(
          'public',
          Globe,
          <FormattedMessage id="gui.collaboration.publicRoom" defaultMessage="Public Room" />,
          <FormattedMessage
            id="gui.collaboration.publicRoomDesc"
            defaultMessage="Anyone can join this room without approval"
          />
        )}
        {option(
          'private',
          Lock,
          <FormattedMessage id="gui.collaboration.privateRoom" defaultMessage="Private Room" />,
          <FormattedMessage
            id="gui.collaboration.privateRoomDesc"
            defaultMessage="Users must request approval to join this room"
          />
        )}
      </fieldset>
    </>
  );
}
