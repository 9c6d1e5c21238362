import {useState} from 'react';
import {talvoAvatarUrl, talvoOverlayUrl} from '../../../ui/accounts/talvo-client';
import {colourOf, initialsOf} from '../../base/rooms/member-colour';
import styles from './user-avatar.module.css';

/** What the service has answered that it does not have. */
const missing = new Set<string>();

/** A user's picture. Until it is there, or when there is none, the first letter of the name. */
export function UserAvatar({username, size = 26}: {username: string; size?: number}) {
  const address = talvoAvatarUrl(username);
  // Sharp on screens with twice the pixels.
  const url = address && `${address}?s=${Math.max(64, 2 * size)}&radius=${Math.max(32, size)}`;
  const overlay = talvoOverlayUrl(username);
  const [loaded, setLoaded] = useState('');
  const [, setFailed] = useState('');
  const isLoaded = url !== '' && loaded === url;
  return (
    <span
      className={styles.face}
      style={{'--own': colourOf(username), '--size': `${size}px`} as React.CSSProperties}
      aria-hidden
    >
      {!isLoaded && initialsOf(username, 1)}
      {url && <img key={url} src={url} alt="" draggable={false} hidden={!isLoaded} onLoad={() => setLoaded(url)} />}
      {overlay && !missing.has(overlay) && (
        <img
          key={overlay}
          className={styles.overlay}
          src={overlay}
          alt=""
          draggable={false}
          onError={() => {
            missing.add(overlay);
            setFailed(overlay);
          }}
        />
      )}
    </span>
  );
}
