import {useState} from 'react';
import {talvoAvatarUrl} from '../../../ui/accounts/talvo-client';
import {colourOf, initialsOf} from '../../base/rooms/member-colour';
import styles from './user-avatar.module.css';

/** A user's picture. Until it is there, or when there is none, the first letter of the name. */
export function UserAvatar({username, size = 26}: {username: string; size?: number}) {
  const url = talvoAvatarUrl(username);
  const [loaded, setLoaded] = useState('');
  const isLoaded = url !== '' && loaded === url;
  return (
    <span
      className={styles.face}
      style={{'--own': colourOf(username), '--size': `${size}px`} as React.CSSProperties}
      aria-hidden
    >
      {!isLoaded && initialsOf(username, 1)}
      {url && <img key={url} src={url} alt="" draggable={false} hidden={!isLoaded} onLoad={() => setLoaded(url)} />}
    </span>
  );
}
