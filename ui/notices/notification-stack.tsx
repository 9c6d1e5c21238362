/*
 * Shows the page's notices on top of each other. The container copies the service's list into its
 * own state at each change and passes it down; a click on a close button goes back to the service
 * by id, and the item vanishes with the next list. The stack and its items work from props alone.
 */
import {CircleAlert, CircleCheck, Info, TriangleAlert} from 'lucide-react';
import {useEffect, useState} from 'react';
import {CloseButton} from '../controls/close-button';
import {NotificationSystem, type Notification} from './notification-system';
import styles from './notification-stack.module.css';

const icons = {info: Info, success: CircleCheck, warning: TriangleAlert, error: CircleAlert};

export function NotificationContainer() {
  const [notifications, setNotifications] = useState<Notification[]>([]);
  // subscribe returns the function that ends the subscription, and the effect passes it on, so
  // React calls it on unmount.
  useEffect(() => NotificationSystem.subscribe(setNotifications), []);
  return <NotificationStack notifications={notifications} onDismiss={id => NotificationSystem.dismiss(id)} />;
}

interface StackProps {
  notifications: Array<Omit<Notification, 'options'>>;
  onDismiss: (id: string) => void;
}

export const NotificationStack = ({notifications, onDismiss}: StackProps) => (
  <div className={styles.stack} role="log" aria-live="polite">
    {notifications.map(({id, ...notification}) => (
      <NotificationItem key={id} id={id} {...notification} onDismiss={onDismiss} />
    ))}
  </div>
);

type ItemProps = StackProps['notifications'][0] & Pick<StackProps, 'onDismiss'>;

/**
 * The role alert makes screen readers announce an error at once, while the other types wait their
 * turn in the polite log.
 */
export function NotificationItem({id, message, type, onDismiss}: ItemProps) {
  const Icon = icons[type];
  return (
    <div
      className={`vn-glass-notification ${styles.notice} ${styles[type]}`}
      role={type === 'error' ? 'alert' : undefined}
    >
      <Icon className={styles.icon} size={32} />
      <p>{message}</p>
      <CloseButton onClick={() => onDismiss(id)} />
    </div>
  );
}
