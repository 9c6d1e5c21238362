/*
 * Puts an empty function in place of Blockly's pushing apart while the addon is on.
 */
import type {Userscript} from '../../api';

const run: Userscript = async ({addon}) => {
  const {points} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() => points.pushingApart.instead(() => {}));
};

export const resources = {'userscript.js': run};
