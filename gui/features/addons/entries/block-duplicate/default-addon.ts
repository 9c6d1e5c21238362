/*
 * Makes a drag that the user begins with Alt held take a copy of the block along, while other
 * drags go on as usual.
 */
import type {Userscript} from '../../api';

const run: Userscript = async ({addon}) => {
  const library = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    library.points.dragged.instead((goOn, block, event) => {
      // Palette blocks, shadow blocks and drags without an event are left to the usual handling.
      if (!event?.altKey || !event.isTrusted || block.isInFlyout || block.isShadow()) return goOn(block, event);
      return library.copyInPlace(block, event.ctrlKey || event.metaKey);
    })
  );
};

export const resources = {'userscript.js': run};
