import * as Blockly from 'blockly/core';
import {moveToFreePlace} from '../place';
import {inGroup} from '../variables';
import {blockToDom, domToBlock} from '../xml';
import {isBranch, type Stop} from './words';

type Block = Blockly.BlockSvg;
type End = Blockly.Connection | null | undefined;

/** Puts a copy of a palette block where the keyboard was last, or beside all scripts if it does not fit there. */
export function placeCopy(source: Block, workspace: Blockly.WorkspaceSvg, at: Stop | null): Block {
  return inGroup(() => {
    const block = domToBlock(blockToDom(source, true), workspace);
    const own = block.outputConnection ?? block.previousConnection;
    const checker = workspace.connectionChecker;
    const other = own && at && endsNear(block, at).find(end => end && checker.canConnect(own, end, false));
    if (other) own.connect(other);
    else moveToFreePlace(block);
    return block;
  });
}

function endsNear(block: Block, {block: place, input}: Stop): End[] {
  const isValue = !!block.outputConnection;
  if (input && isBranch(input) !== isValue) return [input.connection];
  if (!isValue) {
    const stacked = stackedBlock(place);
    return [stacked.nextConnection, ...stacked.inputList.filter(isBranch).map(({connection}) => connection)];
  }
  // A value that was typed gives way, a reporter does not.
  const free = place.inputList
    .filter(one => one.connection && !isBranch(one) && one.connection.targetBlock()?.isShadow() !== false)
    .map(({connection}) => connection);
  return place.isShadow() ? [place.outputConnection?.targetConnection] : free;
}

/** The block of a stack that holds a value. */
export function stackedBlock(block: Block): Block {
  let holder = block;
  while (holder.outputConnection?.isConnected()) holder = holder.getParent()!;
  return holder;
}
