/*
 * Shows the recorder in the menu bar by switching one setting on, and off again when the addon
 * ends.
 */
import {setMenuBarSetting} from '../../../../../ui/preferences/menu-bar-settings';
import type {Userscript} from '../../api';

const run: Userscript = ({addon}) =>
  addon.self.whileOn(() => {
    setMenuBarSetting('show_media_recorder', true);
    return () => setMenuBarSetting('show_media_recorder', false);
  });

export const resources = {'userscript.js': run};
