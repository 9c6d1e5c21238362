/*
 * Shows the project's title and its author, both read from the store, with a picture beside them.
 * The author's own thumbnail is used where there is one, otherwise an avatar made from the
 * username.
 */
import {FormattedMessage} from 'react-intl';
import barStyles from '../../base/menu-bar/menu-bar.module.css';
import {useAppSelector} from '../../base/reducers/app-state';
import {UserAvatar} from '../../features/accounts/user-avatar';

const SIZE = 32;

/** In place of the title's field, where the project is somebody else's. */
export function AuthorLine() {
  const title = useAppSelector(state => state.scratchGui.projectTitle);
  const {username, thumbnail} = useAppSelector(state => state.scratchGui.zp.author);
  // Without a username the whole line is left out, the title included.
  if (!username) return null;
  return (
    <div className={barStyles.author}>
      {thumbnail ? (
        <img src={thumbnail} width={SIZE} height={SIZE} alt="" draggable={false} />
      ) : (
        <UserAvatar username={username} size={SIZE} />
      )}
      <div>
        <h1 title={title}>{title}</h1>
        <FormattedMessage
          id="gui.authorInfo.byUser"
          defaultMessage="by {username}"
          values={{username: <b key="name">{username}</b>}}
        />
      </div>
    </div>
  );
}
