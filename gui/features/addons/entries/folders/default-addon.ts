/*
 * Offers folders for sprites, costumes and sounds for as long as the addon is on.
 */
import type {Userscript} from '../../api';
import {shareFolders} from '../../tile-folders';

const run: Userscript = ({addon, msg}) =>
  addon.self.whileOn(() => shareFolders(addon.tab.traps.vm, ['sprite', 'costume', 'sound'], msg));

export const resources = {'userscript.js': run};
