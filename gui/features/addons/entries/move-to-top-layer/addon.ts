/*
 * Brings a sprite to the front when its tile is clicked with Shift held. One listener on the body
 * serves tiles that are added later, too.
 */
import type {Userscript} from '../../api';

const TILE = '[class*="sprite-selector_sprite-wrapper"] [data-hover-id]';

const run: Userscript = ({addon}) =>
  addon.self.whileOn(() => {
    const click = ({shiftKey, target}: MouseEvent): void => {
      const tile = shiftKey && (target as Element).closest<HTMLElement>(TILE);
      if (tile) addon.tab.traps.vm.points.bringToFront.run(tile.dataset.hoverId!);
    };
    document.body.addEventListener('click', click);
    return () => document.body.removeEventListener('click', click);
  });

export const resources = {'userscript.js': run};
