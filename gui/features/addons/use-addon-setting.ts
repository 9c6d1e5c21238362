import {useSyncExternalStore} from 'react';
import type {AddonApi} from './api';

/** A setting of the addon as it is now. */
export const useAddonSetting = ({settings}: AddonApi, id: string): any =>
  useSyncExternalStore(settings.onChange, () => settings.get(id));
