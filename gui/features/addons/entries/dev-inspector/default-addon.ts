/*
 * Adds an entry to the context menu of blocks that opens the inspector for the clicked block. The
 * window's code is imported at the click, not when the addon starts, and a failed import or
 * opening is logged.
 */
import type {Userscript} from '../../api';
import {AddonHooks} from '../../../../base/addon-hooks';

const run: Userscript = async ({addon, msg, console}) => {
  const {vm, getBlockly} = addon.tab.traps;
  const library = await getBlockly();
  addon.tab.createBlockContextMenu(
    (items, block) => [
      ...items,
      {
        text: msg('inspect'),
        enabled: true,
        separator: true,
        callback: () =>
          void import('./inspector-window')
            .then(({openInspector}) => openInspector({vm, library, msg, store: AddonHooks.appStateStore!}, block!.id))
            .catch(error => console.error(error))
      }
    ],
    {blocks: true}
  );
};

export const resources = {'userscript.js': run};
