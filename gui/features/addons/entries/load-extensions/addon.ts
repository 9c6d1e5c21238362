/*
 * Loads the chosen extensions once, either right away if a project is already there or when the
 * first one has loaded.
 */
import type {Userscript} from '../../api';

const run: Userscript = ({addon}) => {
  const {vm} = addon.tab.traps;
  const load = (): void => {
    // The addon may have been turned off while it waited for the project.
    if (addon.self.disabled) return;
    for (const id of ['music', 'pen', 'text2speech', 'translate']) {
      if (addon.settings.get(id) && !vm.extensionManager.isExtensionLoaded(id)) {
        vm.extensionManager.loadExtensionIdSync(id);
      }
    }
  };
  // Only the first project of a page gets them.
  if (vm.editingTarget) load();
  else vm.runtime.once('PROJECT_LOADED', load);
};

export const resources = {'userscript.js': run};
