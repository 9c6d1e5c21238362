import {useCallback, useSyncExternalStore} from 'react';
import type {AddonApi} from './api';

/** A setting of the addon as it is now. */
export const useAddonSetting = ({settings}: AddonApi, id: string): any =>
  useSyncExternalStore(
    useCallback(
      (listener: () => void) => {
        settings.addEventListener('change', listener);
        return () => settings.removeEventListener('change', listener);
      },
      [settings]
    ),
    () => settings.get(id)
  );
