import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {NotificationSystem} from '../../../ui/notices/notification-system';

/** The code of a window or the like could not be fetched. The editor goes on without it. */
export function tellNotLoaded(error: unknown): void {
  guiLog.error('A part of the editor could not be loaded:', error);
  NotificationSystem.error(
    pageText({
      id: 'gui.windows.notLoaded',
      defaultMessage:
        'This part of the editor could not be loaded. Try again, or save your project and reload the editor.'
    })
  );
}

/** The code that a command needs, or null when it could not be fetched: then the user has been told. */
export const loadOrTell = <T>(load: Promise<T>): Promise<T | null> =>
  load.catch(error => {
    tellNotLoaded(error);
    return null;
  });
