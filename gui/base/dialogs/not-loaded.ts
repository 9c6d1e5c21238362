import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {NotificationSystem} from '../../../ui/notices/notification-system';

/** The code of a window could not be fetched. The editor goes on without it. */
export function tellNotLoaded(error: unknown): void {
  guiLog.error('The window could not be loaded:', error);
  NotificationSystem.error(
    pageText({
      id: 'gui.windows.notLoaded',
      defaultMessage: 'This window could not be loaded. Try again, or save your project and reload the editor.'
    })
  );
}
