/*
 * Replaces the newMonitor step with nothing for as long as the addon is on.
 */
import type {Userscript} from '../../api';

const run: Userscript = async ({addon}) => {
  const {points} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() => points.newMonitor.instead(() => {}));
};

export const resources = {'userscript.js': run};
