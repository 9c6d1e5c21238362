/*
 * Holds the choices on what others may learn under one stored key. Both flags count as on unless
 * they are exactly false, and an activitySharing other than 'all' or 'off' becomes 'ask'.
 */
import {jsonSetting} from '../preferences/setting';

/** What others may learn of the user's work. */
export interface TalvoSettings {
  presenceEnabled: boolean;
  includeEditDuration: boolean;
  /** Of projects that want to show it. */
  activitySharing: 'ask' | 'all' | 'off';
}

export const talvoSettings = jsonSetting<TalvoSettings>(
  'vn:talvo-settings',
  {presenceEnabled: true, includeEditDuration: true, activitySharing: 'ask'},
  ({presenceEnabled, includeEditDuration, activitySharing}) => ({
    presenceEnabled: presenceEnabled !== false,
    includeEditDuration: includeEditDuration !== false,
    activitySharing: ['all', 'off'].includes(activitySharing) ? activitySharing : 'ask'
  }),
  {isCarried: true}
);

/**
 * Lays the changes over the current settings, so {activitySharing: 'off'} leaves both flags alone.
 */
export function setTalvoSettings(changes: Partial<TalvoSettings>): void {
  talvoSettings.set({...talvoSettings.get(), ...changes});
}
