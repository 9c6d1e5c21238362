/**
 * Holds the notices on show and tells the listeners when they change. A new notice may push out an
 * older one, and with a duration above 0 it gets a timer that later calls dismiss. The list of
 * notices is replaced and not changed in place, and its timers are kept apart by id, so whatever
 * removes a notice must also forget its timer.
 */
export type NotificationType = 'info' | 'success' | 'warning' | 'error';

export interface Notification {
  id: string;
  message: string;
  type: NotificationType;
  /** Milliseconds; 0 or less: until dismissed. */
  duration: number;
  options: Options;
}
type Listener = (notifications: Notification[]) => void;
type Options = Record<string, unknown> & {
  /** Somebody waits for an answer: others are pushed out first. */
  isRequest?: boolean;
};

class NotificationService {
  listeners: Listener[] = [];
  /** Oldest first. */
  notifications: Notification[] = [];
  maxNotifications = 5;
  defaultDuration = 4000;
  /**
   * Keeps counting after dismissAll, so no id comes back and a late click cannot close a newer
   * notice.
   */
  nextId = 0;
  dismissTimeouts = new Map<string, ReturnType<typeof setTimeout>>();

  /** The listener hears of every change from now on. */
  subscribe(listener: Listener): () => void {
    this.listeners.push(listener);
    return () => {
      this.listeners = this.listeners.filter(other => other !== listener);
    };
  }

  show(
    message: string,
    type: NotificationType = 'info',
    duration = this.defaultDuration,
    options: Options = {}
  ): string {
    const id = `notification-${++this.nextId}`;
    if (this.notifications.length >= this.maxNotifications) {
      // If the first of five notices is a request and the second is not, a sixth pushes out the
      // second. When all five are requests, the oldest goes.
      const pushedOut = this.notifications.find(other => !other.options.isRequest) ?? this.notifications[0];
      this.forgetTimeout(pushedOut.id);
      this.notifications = this.notifications.filter(other => other !== pushedOut);
    }
    this.notifications = [...this.notifications, {id, message, type, duration, options}];
    this.notifyListeners();
    if (duration > 0)
      this.dismissTimeouts.set(
        id,
        setTimeout(() => this.dismiss(id), duration)
      );
    return id;
  }

  /**
   * A duration or options left undefined takes the default in show; the same goes for the three
   * methods below.
   */
  info(message: string, duration?: number, options?: Options): string {
    return this.show(message, 'info', duration, options);
  }

  success(message: string, duration?: number, options?: Options): string {
    return this.show(message, 'success', duration, options);
  }

  warning(message: string, duration?: number, options?: Options): string {
    return this.show(message, 'warning', duration, options);
  }

  error(message: string, duration?: number, options?: Options): string {
    return this.show(message, 'error', duration, options);
  }

  dismiss(id: string): void {
    this.forgetTimeout(id);
    this.notifications = this.notifications.filter(notification => notification.id !== id);
    this.notifyListeners();
  }

  dismissAll(): void {
    // A Map allows the deletion of entries while its keys are being walked.
    for (const id of this.dismissTimeouts.keys()) this.forgetTimeout(id);
    this.notifications = [];
    this.notifyListeners();
  }

  cleanup(): void {
    this.dismissAll();
    this.listeners = [];
  }

  notifyListeners(): void {
    // Each listener gets a fresh array, which React needs to notice a change. Unsubscribing
    // replaces the list of listeners, so a listener that leaves during this loop does not make it
    // skip another.
    for (const listener of this.listeners) listener([...this.notifications]);
  }

  forgetTimeout(id: string): void {
    clearTimeout(this.dismissTimeouts.get(id));
    this.dismissTimeouts.delete(id);
  }
}

/** The page's notices. Addons find it as the global of the same name. */
export const NotificationSystem = new NotificationService();
