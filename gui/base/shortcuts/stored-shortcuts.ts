import {jsonSetting} from '../../../ui/preferences/setting';
import type {CustomShortcuts} from './catalogue';

/** The keys that the user has chosen, by the command's id. */
export const storedShortcuts = jsonSetting<CustomShortcuts>('zp:shortcuts', {}, keys =>
  typeof keys === 'object' ? keys : {}
);
