/*
 * Reports the last key pressed and whether a mouse button is held down. It keeps no state of its
 * own: each block passes its question through util.ioQuery to the keyboard or mouse device and
 * returns the answer.
 */
import {Cast} from '../../../common/cast';
import type {BlockArguments} from '../../blocks/block-package';
import type {BlockUtility} from '../../engine/block-utility';
import {blocksOf, choice, menu, message} from './description';

/** What keyboard and mouse tell beyond the sensing blocks. */
export class InputExtension {
  getInfo() {
    const {boolean, reporter} = blocksOf('zp.blocks');
    return {
      id: 'zp',
      name: message('zp.blocks.categoryName', 'Ovelt Blocks'),
      color1: '#ff4c4c',
      color2: '#e64444',
      color3: '#e64444',
      blocks: [
        reporter('getLastKeyPressed', 'last key pressed', {}, {disableMonitor: true}),
        boolean('getButtonIsDown', '[MOUSE_BUTTON] mouse button down?', {MOUSE_BUTTON: choice('mouseButton', '0')})
      ],
      menus: {mouseButton: menu('zp.blocks.mouseButton', {0: '(0) primary', 1: '(1) middle', 2: '(2) secondary'})}
    };
  }

  getLastKeyPressed(args: BlockArguments, util: BlockUtility): string {
    return util.ioQuery('keyboard', 'getLastKeyPressed');
  }

  getButtonIsDown(args: BlockArguments, util: BlockUtility): boolean {
    // The menu gives the button as text, so "2" is turned into the number 2 before the mouse
    // device is asked. The numbers match those of the browser's MouseEvent.button.
    return util.ioQuery('mouse', 'getButtonIsDown', [Cast.toNumber(args.MOUSE_BUTTON)]);
  }
}
