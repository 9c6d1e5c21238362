import type {CodeBlock, ScratchBlocks} from '../../../platform/block-editor';

/** Runs a change of blocks as one step of undo. */
export function inOneStep<T>({Events}: ScratchBlocks, change: () => T): T {
  const outer = Events.getGroup();
  if (!outer) Events.setGroup(true);
  try {
    return change();
  } finally {
    Events.setGroup(outer);
  }
}

/** Puts another block, with all that hangs on it, to where this one is. */
export function replaceBlock({Xml}: ScratchBlocks, block: CodeBlock, xml: Element): CodeBlock {
  const {workspace} = block;
  const holder = (block.outputConnection ?? block.previousConnection)?.targetConnection;
  block.dispose(false);
  const replacement = Xml.domToBlock(xml, workspace);
  const end = replacement.outputConnection ?? replacement.previousConnection;
  if (holder && end) holder.connect(end);
  return replacement;
}
