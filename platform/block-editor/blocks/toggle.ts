import type * as Blockly from 'blockly/core';

/** An empty "not" in a condition is the constant "true": it shows a tick, and a click takes it away. */
export function showAsToggle(block: Blockly.BlockSvg): void {
  block.booleanToggle = true;
  for (const input of [...block.inputList]) block.removeInput(input.name);
  block.appendDummyInput().appendField('✓');
}
