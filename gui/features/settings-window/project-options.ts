import {switchSetting} from '../../../ui/preferences/setting';
import {recordOfTheme} from '../../../ui/themes/project-theme';
import type {Theme} from '../../../ui/themes/theme';
import type {VM} from '../../../vm/virtual-machine';

export const storesTheme = switchSetting('vn:store-theme-in-project', false);

const STORE_DELAY = 500;
let waiting: ReturnType<typeof setTimeout> | undefined;

/** Writes the run-time settings into the project, with the theme when the user wants that. */
export async function storeSettingsInProject(vm: VM, theme: Theme): Promise<void> {
  if (!storesTheme.get()) return vm.storeProjectOptions();
  const stage = vm.runtime.getTargetForStage();
  // Copying a large wallpaper takes a while, and the project may be saved meanwhile.
  storeWithKnownTheme(vm);
  const oveltTheme = await recordOfTheme(theme);
  if (vm.runtime.getTargetForStage() === stage) vm.storeProjectOptions({oveltTheme});
}

function storeWithKnownTheme(vm: VM): void {
  const oveltTheme = vm.runtime.getStoredProjectOptions()?.oveltTheme;
  vm.storeProjectOptions(oveltTheme ? {oveltTheme} : undefined);
}

/** Once the user has stopped to change the size; not into another project that was opened meanwhile. */
export function storeStageSizeSoon(vm: VM): void {
  const stage = vm.runtime.getTargetForStage();
  clearTimeout(waiting);
  waiting = setTimeout(() => {
    if (vm.runtime.getTargetForStage() === stage) storeWithKnownTheme(vm);
  }, STORE_DELAY);
}
