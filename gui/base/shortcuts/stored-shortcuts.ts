import {isRecord} from '../../../common/empty-record';
import {jsonSetting} from '../../../ui/preferences/setting';
import type {CustomShortcuts} from './catalogue';

/** The keys that the user has chosen, by the command's id. */
export const storedShortcuts = jsonSetting<CustomShortcuts>('zp:shortcuts', {}, keys =>
  isRecord(keys) ? Object.fromEntries(Object.entries<any>(keys).filter(([, key]) => typeof key === 'string')) : {}
);
