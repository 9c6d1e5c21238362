import type {Stop} from '../../../common/event-emitter';
import type {CodeBlock, MenuEntry, ScratchBlocks} from '../../../platform/block-editor';

export type MenuContribution = (items: MenuEntry[], block?: CodeBlock) => MenuEntry[];
export interface BlockMenuOptions {
  /** The menu of the code area itself. */
  workspace?: boolean;
  /** Menus of blocks in it. */
  blocks?: boolean;
  /** Menus of blocks in the palette. */
  flyout?: boolean;
}

/** Calls back with the entries of every such menu that opens, and shows those that it gets. */
export function addBlockMenuEntries(
  {points}: ScratchBlocks,
  contribute: MenuContribution,
  {workspace, blocks, flyout}: BlockMenuOptions
): Stop {
  const ends: Stop[] = [];
  if (workspace) ends.push(points.workspaceMenu.instead((goOn, ...given) => contribute(goOn(...given))));
  if (blocks || flyout) {
    ends.push(
      points.blockMenu.instead((goOn, block, event) => {
        const items = goOn(block, event);
        return (block.isInFlyout ? flyout : blocks) ? contribute(items, block) : items;
      })
    );
  }
  return () => ends.forEach(end => end());
}
