/*
 * Draws a button from the collaboration state of the store, and asks the current room instance
 * only for the own user id. While the connection is being restored, the same button stays, with an
 * icon and another title. A click dispatches the action that opens the modal.
 */
import {WifiOff} from 'lucide-react';
import {useIntl} from 'react-intl';
import {classes} from '../../../../ui/styles/classes';
import {useAppDispatch, useAppSelector} from '../../../base/reducers/app-state';
import {openCollaborationModal} from '../../../base/reducers/collaboration';
import {getInstance} from '../../../base/rooms/current';
import {colourOf, initialsOf} from '../../../base/rooms/member-colour';
import {messages} from '../messages';
import styles from '../../../base/rooms/presence.module.css';

/**
 * With six users, four faces appear and then "+2".
 */
const SHOWN = 4;

/** The faces of a room in the menu bar, oneself first. They open its window. */
export function CollaboratorAvatars() {
  const {formatMessage} = useIntl();
  const {isConnected, isReconnecting, connectedUsers} = useAppSelector(state => state.scratchGui.collaboration);
  const dispatch = useAppDispatch();
  // A room with nobody else in it shows no button.
  if (!isConnected || connectedUsers.length < 2) return null;
  const own = getInstance()?.getCurrentUserId();
  // Sorts a copy, because the list belongs to the store. The own entry compares as -1 against
  // others and comes first; the others compare as 0 and keep their order.
  const users = connectedUsers.toSorted((a, b) => Number(b.id === own) - Number(a.id === own));
  const names = users.map(({username}) => username).join(', ');
  const title = isReconnecting ? formatMessage(messages.reconnecting) : names;
  return (
    <button
      type="button"
      className={classes(styles.avatars, isReconnecting && styles.away)}
      data-vn-item="collab-presence"
      title={title}
      aria-label={title}
      onClick={() => dispatch(openCollaborationModal())}
    >
      {isReconnecting && <WifiOff size={18} aria-hidden />}
      {users.slice(0, SHOWN).map(({id, username}) => (
        <span key={id} className={styles.face} style={{'--own': colourOf(username)} as React.CSSProperties}>
          {initialsOf(username, 1)}
        </span>
      ))}
      {users.length > SHOWN && (
        <span className={classes(styles.face, styles['more-faces'])}>+{users.length - SHOWN}</span>
      )}
    </button>
  );
}
