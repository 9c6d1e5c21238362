/*
 * Switches the workspace's sounds on for each code area, and off at its end.
 */
import type {Userscript} from '../../api';

const run: Userscript = ({addon}) =>
  addon.tab.whileCodeArea(workspace => {
    workspace.switchSounds(true);
    return () => workspace.switchSounds(false);
  });

export const resources = {'userscript.js': run};
