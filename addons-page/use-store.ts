import {useEffect, useReducer, useRef, useState} from 'react';
import {customPlugins} from '../gui/base/addon-settings/custom-plugins';
import {settingsStore as store, STORAGE_KEY} from '../gui/base/addon-settings/settings-store';
import {buildInfo} from '../ui/desktop/build-info';

/** A burst of changes, as a preset makes, becomes one message. */
const PAUSE = 100;

const openChannel = (name: string): BroadcastChannel | null =>
  typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel(name);

export interface Changes {
  /** The editor has to reload before everything applies. */
  needsReload: boolean;
  /** Addons that were changed since. */
  changed: ReadonlySet<string>;
  /** Missing where pages cannot speak to each other. */
  reloadEditors?: () => void;
  /** Sends all settings to the open editors. */
  broadcast: () => void;
}

/** Renders the component anew whenever an addon or a plugin changes, here or on another page. */
export function useAddonStore(): Changes {
  const [, renew] = useReducer((count: number) => count + 1, 0);
  const [needsReload, setNeedsReload] = useState(false);
  const [changed, setChanged] = useState<ReadonlySet<string>>(new Set());
  const [channels] = useState(() => ({changes: openChannel('addons-change'), reloads: openChannel('addons-reload')}));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const [broadcast] = useState(() => (): void => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      channels.changes?.postMessage({version: buildInfo.commit, store: plain(store.store)});
    }, PAUSE);
  });

  useEffect(() => {
    const refresh = async (heard?: MessageEvent): Promise<void> => {
      await customPlugins.refreshFromDB();
      // Entries of plugins are read once the plugins are known.
      if (!store.remote) store.readLocalStorage();
      // What another page has reset is no longer stored, but its message tells of it.
      if (heard) store.setStoreWithVersionCheck(heard.data);
      renew();
    };
    void refresh();
    const {changes} = channels;
    changes?.addEventListener('message', refresh);
    // Changes that need a reload are told to nobody, and yet this page must not write over them.
    const reread = ({key}: StorageEvent): void => {
      if (key !== STORAGE_KEY || store.remote) return;
      store.store = store.createEmptyStore();
      store.readLocalStorage();
      renew();
    };
    window.addEventListener('storage', reread);
    const end = store.listen('setting-changed', ({addonId, reloadRequired}) => {
      setChanged(before => new Set(before).add(addonId));
      if (reloadRequired || !changes) setNeedsReload(true);
      else broadcast();
      renew();
    });
    const endPlugins = customPlugins.events.listen('changed', renew);
    return () => {
      changes?.removeEventListener('message', refresh);
      window.removeEventListener('storage', reread);
      end();
      endPlugins();
    };
  }, [channels, broadcast]);

  return {
    needsReload,
    changed,
    broadcast,
    reloadEditors: channels.reloads
      ? () => {
          channels.reloads!.postMessage(0);
          // With its editor the page goes too, unless the user stays there to save first.
          if (window.frameElement) return;
          setNeedsReload(false);
          setChanged(new Set());
        }
      : undefined
  };
}

/** As a message can carry it. */
const plain = (entries: object): object => JSON.parse(JSON.stringify(entries));
