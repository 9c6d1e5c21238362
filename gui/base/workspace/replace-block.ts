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
export function replaceBlock({Xml, points}: ScratchBlocks, block: CodeBlock, xml: Element): CodeBlock {
  const {workspace} = block;
  const holder = (block.outputConnection ?? block.previousConnection)?.targetConnection;
  block.dispose(false);
  // Its script would push it away before they are joined, and its comments would stay behind.
  const stay = points.pushingApart.instead(() => {});
  let replacement: CodeBlock;
  try {
    replacement = Xml.domToBlock(xml, workspace);
  } finally {
    stay();
  }
  const end = replacement.outputConnection ?? replacement.previousConnection;
  if (holder && end) holder.connect(end);
  return replacement;
}
