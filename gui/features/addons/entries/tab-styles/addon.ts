import type {Userscript} from '../../api';
import {writeOwnLooks} from '../../own-looks';

const run: Userscript = ({addon}) =>
  writeOwnLooks(addon, () => ({
    // The first choice has another name among the editor's looks.
    'tab-style': addon.settings.get('tab_style').replace('ovelt', 'vantelle'),
    'tab-looks': addon.settings.get('looks')
  }));

export const resources = {'userscript.js': run};
