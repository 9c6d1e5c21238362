/*
 * Puts two buttons into the menu bar for a signed-in user, one for the window of their own things
 * and one for the notifications window, which also shows a count of unread ones. The username in
 * the store decides whether anything is rendered, and a click only dispatches openModal with a
 * window id. The count starts from one fetch when the buttons mount and then follows events on the
 * window object.
 */
import {Bell, FolderHeart, type LucideIcon} from 'lucide-react';
import {useEffect, useState, type ReactNode} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {fetchTalvoNotifications, type TalvoNotification} from '../../../ui/accounts/talvo-client';
import barStyles from '../../base/menu-bar/menu-bar.module.css';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {openModal} from '../../base/reducers/modals';
import styles from './community-item.module.css';
import {MY_STUFF_WINDOW, NOTIFICATIONS_WINDOW} from './window-ids';

const messages = defineMessages({
  myStuff: {id: 'vn.menuBar.myStuff', defaultMessage: 'My Stuff'},
  notifications: {id: 'vn.menuBar.notifications', defaultMessage: 'Notifications'}
});

/** The way to the user's own projects and news, for who is signed in. */
export function CommunityItem() {
  const username = useAppSelector(state => state.scratchGui.talvo.username);
  // Another user has other news.
  return username && <CommunityButtons key={username} />;
}

function CommunityButtons() {
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  const unread = useUnreadCount();
  const notifications = formatMessage(messages.notifications);
  return (
    <div className={styles.items} data-vn-item="vn-editor-nav">
      <BarButton
        icon={FolderHeart}
        title={formatMessage(messages.myStuff)}
        onClick={() => dispatch(openModal(MY_STUFF_WINDOW))}
      />
      <BarButton
        icon={Bell}
        title={notifications}
        label={
          unread > 0
            ? formatMessage(
                {id: 'vn.menuBar.notificationsUnread', defaultMessage: 'Notifications ({count} unread)'},
                {count: unread}
              )
            : notifications
        }
        onClick={() => dispatch(openModal(NOTIFICATIONS_WINDOW))}
      >
        {unread > 0 && <i className={styles.count}>{unread > 9 ? '9+' : unread}</i>}
      </BarButton>
    </div>
  );
}

interface BarButtonProps {
  icon: LucideIcon;
  title: string;
  /**
   * Name for screen readers, the title by default. With 12 unread the badge shows "9+", while this
   * label says 12.
   */
  label?: string;
  onClick(): void;
  children?: ReactNode;
}

const BarButton = ({icon: Icon, title, label = title, onClick, children}: BarButtonProps) => (
  <div className={barStyles['menu-bar-item']}>
    <button type="button" className={barStyles.opener} title={title} aria-label={label} onClick={onClick}>
      <Icon size={18} />
      {children}
    </button>
  </div>
);

function useUnreadCount(): number {
  const [count, setCount] = useState(0);
  useEffect(() => {
    // The answer can come after the buttons are gone, for example when another user signs in; the
    // flag then drops it.
    let isThere = true;
    fetchTalvoNotifications().then(
      list => isThere && setCount(list.filter(({read}) => !read).length),
      () => {}
    );
    const ends = Object.entries({
      read: () => setCount(0),
      push: () => setCount(known => known + 1),
      // A removed notification that was already read never counted. The floor of 0 matters when
      // one is removed before the list has arrived.
      removed: ({detail}: CustomEvent<TalvoNotification>) => detail.read || setCount(known => Math.max(0, known - 1))
    }).map(([name, hear]) => {
      // The remover closes over the same function, since removeEventListener needs the identical
      // reference.
      window.addEventListener(`vn:notifications-${name}`, hear as EventListener);
      return () => window.removeEventListener(`vn:notifications-${name}`, hear as EventListener);
    });
    return () => {
      isThere = false;
      for (const end of ends) end();
    };
  }, []);
  return count;
}
