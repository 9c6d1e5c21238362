/*
 * Makes scripts snap to the workspace grid at the spacing from the settings and follows changes of
 * it; the cleanup restores the usual spacing without snapping.
 */
import type {Userscript} from '../../api';

/** Of the dots, while nothing snaps to them. */
const USUAL = 40;

const run: Userscript = ({addon}) =>
  addon.tab.whileCodeArea(workspace => {
    const grid = workspace.getGrid();
    const set = (snaps: boolean, spacing: number): void => {
      grid?.setSnapToGrid(snaps);
      grid?.setSpacing(Math.max(1, spacing));
      grid?.update(workspace.scale);
    };
    const apply = (): void => set(true, addon.settings.get('grid'));
    apply();
    const end = addon.settings.onChange(apply);
    // The listener ends first, so that no later change turns snapping on again.
    return () => {
      end();
      set(false, USUAL);
    };
  });

export const resources = {'userscript.js': run};
