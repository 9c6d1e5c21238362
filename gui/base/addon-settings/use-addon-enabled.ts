import {useCallback, useSyncExternalStore} from 'react';
import {settingsStore} from './settings-store';

/** For parts of the editor that make way for an addon. */
export const useAddonEnabled = (id: string): boolean =>
  useSyncExternalStore(
    useCallback(listener => {
      const ends = [settingsStore.listen('setting-changed', listener), settingsStore.listen('addon-changed', listener)];
      return () => ends.forEach(end => end());
    }, []),
    () => settingsStore.getAddonEnabled(id)
  );
