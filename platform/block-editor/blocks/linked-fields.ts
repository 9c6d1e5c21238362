import * as Blockly from 'blockly/core';
import {changeMutation} from './mutation';
import {attribute, newMutation} from './signature';

type Block = Blockly.BlockSvg;

/** "other scripts" lets a script go on below the block, the other choices end it. */
const goesOn = (option: string): boolean => option.startsWith('other scripts');

function setGoesOn(block: Block, on: boolean): void {
  if (on === !!block.nextConnection) return;
  if (!on) block.getNextBlock()?.unplug(false);
  block.setNextStatement(on);
}

/** Has menus change the rest of their block, as the virtual machine does it. */
export function linkFields(): void {
  const {control_stop: stop, sensing_of_object_menu: object} = Blockly.Blocks;
  Blockly.Blocks.control_stop = {
    init(this: Block) {
      stop.init.call(this);
      this.getField('STOP_OPTION')!.setValidator(option => {
        if (this.initialized && goesOn(option) === !this.nextConnection) {
          changeMutation(this, newMutation({hasnext: String(goesOn(option))}));
        }
        return option;
      });
    },
    mutationToDom(this: Block) {
      return newMutation({hasnext: String(!!this.nextConnection)});
    },
    domToMutation(this: Block, mutation: Element) {
      setGoesOn(this, attribute(mutation, 'hasnext') === 'true');
    }
  };
  Blockly.Blocks.sensing_of_object_menu = {
    init(this: Block) {
      object.init.call(this);
      // Before the menu itself changes, so that undoing it brings the old property back last.
      this.getField('OBJECT')!.setValidator(name => {
        if (name !== this.getFieldValue('OBJECT') && this.initialized) {
          this.getParent()?.setFieldValue(name === '_stage_' ? 'backdrop #' : 'x position', 'PROPERTY');
        }
        return name;
      });
    }
  };
}
