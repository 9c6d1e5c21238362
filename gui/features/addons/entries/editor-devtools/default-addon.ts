import type {MenuEntry} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';
import {cleanUp} from './clean-up';

const run: Userscript = async ({addon, msg}) => {
  const library = await addon.tab.traps.getBlockly();
  const {points, Msg} = library;
  const {get} = addon.settings;
  const {createBlockContextMenu} = addon.tab;

  createBlockContextMenu(
    (items, given) => {
      const block = given!;
      const place = items.findIndex(({text}) => text === Msg.COPY_BLOCK) + 1;
      const own: MenuEntry[] = [];
      // For the last block of a script that would be the same.
      if (block.getNextBlock()) own.push({text: msg('copy-block'), callback: () => library.copy_(block, true)});
      own.push({
        text: msg('cut-block'),
        callback: () => {
          // The body of a definition goes with it.
          library.copy_(block, block.type !== 'procedures_definition');
          points.blockDeletion.run(block, false);
        }
      });
      return items.toSpliced(place, 0, ...own.map(entry => ({enabled: true, ...entry})));
    },
    {blocks: true}
  );

  createBlockContextMenu(
    items =>
      items.map(item =>
        item.text === Msg.CLEAN_UP && get('enableCleanUpPlus')
          ? {...item, callback: () => cleanUp(library, addon.tab.traps.getWorkspace())}
          : item
      ),
    {workspace: true}
  );

  await addon.tab.whileCodeArea(workspace => {
    const area = workspace.getInjectionDiv();
    /** Null while the pointer is elsewhere. */
    let pointer: {x: number; y: number} | null = null;
    const follow = ({type, target, clientX: x, clientY: y}: PointerEvent): void => {
      const isOutside = type === 'pointerleave' || (target as Element).closest('.blocklyFlyout, .blocklyToolboxDiv');
      if (!isOutside) pointer = {x, y};
      // A menu over the code area leaves it where the menu was opened.
      else if (!library.ContextMenu.getMenu()) pointer = null;
    };
    area.addEventListener('pointermove', follow as EventListener);
    area.addEventListener('pointerleave', follow as EventListener);
    const end = points.pasting.instead((goOn, target, element) => {
      if (!pointer || !get('enablePasteBlocksAtMouse') || (target as unknown) !== workspace) {
        return goOn(target, element);
      }
      const {Coordinate, svgMath} = library.utils;
      const place = svgMath.screenToWsCoordinates(target, new Coordinate(pointer.x, pointer.y));
      const width = target.RTL ? target.getWidth() : 0;
      goOn(target, movedTo(element, target.RTL ? width - place.x : place.x, place.y));
    });
    return () => {
      end();
      area.removeEventListener('pointermove', follow as EventListener);
      area.removeEventListener('pointerleave', follow as EventListener);
    };
  });
};

/** A copy whose comments keep their distance. */
function movedTo(element: Element, x: number, y: number): Element {
  const copy = element.cloneNode(true) as Element;
  const number = (one: Element, name: string): number => parseFloat(one.getAttribute(name) ?? '') || 0;
  const [dx, dy] = [x - number(copy, 'x'), y - number(copy, 'y')];
  // Comments without a place stand beside their blocks.
  for (const one of [copy, ...copy.querySelectorAll('comment[x]')]) {
    one.setAttribute('x', String(Math.round(number(one, 'x') + dx)));
    one.setAttribute('y', String(Math.round(number(one, 'y') + dy)));
  }
  return copy;
}

export const resources = {'userscript.js': run};
