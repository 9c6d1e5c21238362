/*
 * Writes the chosen window theme as the look 'window-style', read through a function.
 */
import type {Userscript} from '../../api';
import {writeOwnLooks} from '../../own-looks';

const run: Userscript = ({addon}) => writeOwnLooks(addon, () => ({'window-style': addon.settings.get('window-theme')}));

export const resources = {'userscript.js': run};
