import type {Stop} from '../../../common/event-emitter';
import {customPlugins} from '../../base/addon-settings/custom-plugins';
import {settingsStore} from '../../base/addon-settings/settings-store';

/** Hears from the page of the addons what the user has changed there. */
export function openAddonChannels(): Stop {
  if (typeof BroadcastChannel === 'undefined') return () => {};
  const changes = new BroadcastChannel('addons-change');
  changes.onmessage = async ({data}) => {
    // A plugin that has just been added starts at once.
    await customPlugins.refreshFromDB();
    settingsStore.setStoreWithVersionCheck(data);
  };
  const reloads = new BroadcastChannel('addons-reload');
  reloads.onmessage = () => location.reload();
  return () => {
    changes.close();
    reloads.close();
  };
}
