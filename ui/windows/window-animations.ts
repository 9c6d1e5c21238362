import {switchSetting} from '../preferences/setting';

/** The user's choice for windows and menus, also for the other pages. */
export const windowAnimations = switchSetting('vn:window-animation', true, {
  event: 'vn:window-animation-change',
  detail: enabled => ({enabled})
});
