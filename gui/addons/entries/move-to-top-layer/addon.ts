/*
 * Brings a sprite to the front of the stage when its tile in the sprite list is clicked with Shift
 * held. One listener on the body serves all tiles, also those drawn later, and goes when the addon
 * is switched off.
 */
import type {Userscript} from '../../api';

const TILE = '[class*="sprite-selector_sprite-wrapper"] [data-hover-id]';

const run: Userscript = ({addon}) =>
  addon.self.whileOn(() => {
    const click = ({shiftKey, target}: MouseEvent): void => {
      const tile = shiftKey && (target as Element).closest<HTMLElement>(TILE);
      const {runtime} = addon.tab.traps.vm;
      const sprite = tile && runtime.getTargetById(tile.dataset.hoverId!);
      if (!sprite) return;
      const layer = sprite.getLayerOrder();
      sprite.goToFront();
      // A sprite that was in front already keeps its layer, so the project does not count as
      // changed.
      if (sprite.getLayerOrder() !== layer) runtime.emitProjectChanged();
    };
    document.body.addEventListener('click', click);
    return () => document.body.removeEventListener('click', click);
  });

export const resources = {'userscript.js': run};
