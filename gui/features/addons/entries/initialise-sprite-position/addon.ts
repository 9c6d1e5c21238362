/*
 * Moves sprites that the user adds or duplicates to the place chosen in the settings. Both hooks
 * let the usual work finish first and then set the position on the sprite it returns.
 */
import {isRecord} from '../../../../../common/empty-record';
import type {Userscript} from '../../api';

/** The drawing of a sprite that somebody begins to paint. */
const BLANK = 'cd21514d0531fdffb22204e0ec5ed84a.svg';

/** What a library holds has tags. Sprites from files are bytes, or have none. */
function isFromLibrary(input: unknown): boolean {
  // Bytes are never parsed and count as not from the library. A string is taken as JSON, anything
  // else as the sprite itself.
  const isFile = input instanceof ArrayBuffer || ArrayBuffer.isView(input);
  const sprite: any = typeof input === 'string' ? JSON.parse(input) : isFile ? null : input;
  return isRecord(sprite) && Boolean(sprite.tags) && (sprite as any).costumes?.[0]?.baseLayerMD5 !== BLANK;
}

const run: Userscript = ({addon}) => {
  const {vm} = addon.tab.traps;
  const setting = addon.settings.get;
  addon.self.whileOn(() => {
    const ends = [
      vm.points.addSprite.instead(async (goOn, input, shared) => {
        // Others place what they add themselves.
        const isOurs = vm.changeSource === 'user' && !(setting('library') && isFromLibrary(input));
        const sprite = await goOn(input, shared);
        if (isOurs) sprite.setXY(setting('x'), setting('y'), true);
        return sprite;
      }),
      vm.points.duplicateSprite.instead(async (goOn, id) => {
        const isOurs = vm.changeSource === 'user';
        const copy = await goOn(id);
        const original = vm.runtime.getTargetById(id);
        const wanted = setting('duplicate');
        if (isOurs && wanted === 'custom') copy.setXY(setting('x'), setting('y'), true);
        // With 'randomize', or if the original can't be found, the copy stays where goOn left it.
        if (isOurs && wanted === 'keep' && original) copy.setXY(original.x, original.y, true);
        return copy;
      })
    ];
    return () => ends.forEach(end => end());
  });
};

export const resources = {'userscript.js': run};
