import * as Blockly from 'blockly/core';
import {withoutBumps} from '../drawing';
import {moveToFreePlace} from '../place';
import {inGroup} from '../variables';
import {domToBlock} from '../xml';
import {isBranch, type Stop} from './words';

type Block = Blockly.BlockSvg;
type End = Blockly.Connection | null | undefined;

/** Makes a block where the keyboard was last, or beside all scripts if it does not fit there. */
export function placeNew(source: Element, workspace: Blockly.WorkspaceSvg, at: Stop | null): Block {
  return inGroup(() => {
    const block = withoutBumps(() => domToBlock(source, workspace));
    if (!joinAt(block, at)) moveToFreePlace(block);
    return block;
  });
}

/** Joins a loose script to what is at a place, if it fits there. A hat goes on top of a script without one. */
export function joinAt(script: Block, at: Stop | null): boolean {
  if (!at) return false;
  const top = at.block.getRootBlock();
  const own = script.outputConnection ?? script.previousConnection;
  const end = own ?? script.lastConnectionInStack(false);
  const near = own ? endsNear(script, at) : [top.previousConnection];
  const {connectionChecker} = script.workspace;
  const other = end && near.find(one => one && connectionChecker.canConnect(end, one, false));
  if (!other) return false;
  if (!own) {
    // What is below the hat stays where it is.
    const {NOTCH_HEIGHT} = script.workspace.getRenderer().getConstants();
    const {x, y} = top.getRelativeToSurfaceXY();
    script.moveTo(new Blockly.utils.Coordinate(x, y - script.getHeightWidth().height + NOTCH_HEIGHT));
  }
  end.connect(other);
  return true;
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
