import {errorText} from '../../../common/error-text';
import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {NotificationSystem} from '../../../ui/notices/notification-system';
import {customPlugins} from '../../base/addon-settings/custom-plugins';

/** Whoever writes or tries a plugin reads of it at once; what we bring ourselves goes to the log alone. */
export function reportFailure(addonId: string, error: unknown): void {
  guiLog(`addon ${addonId}`).error(error);
  const name = customPlugins.getManifest(addonId)?.name;
  if (name === undefined) return;
  const failed = {id: 'vn.plugins.failed', defaultMessage: 'The plugin “{name}” has failed: {message}'};
  NotificationSystem.error(pageText(failed, {name, message: errorText(error)}), 0);
}
