import type {CodeBlock} from '../../../platform/block-editor';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';

/** Blocks that stand for a custom block, a variable or a message. */
const named =
  /^(procedures_(definition|call)|data_(variable|changevariableby|setvariableto)|event_(whenbroadcastreceived|broadcast|broadcastandwait))$/;

/** Hears clicks with the middle button or Shift on such blocks, or on what is inside them. */
export function onBlockClick(listener: (block: CodeBlock) => void): () => void {
  let isOver = false;
  let end = (): void => {};
  ScratchBlocksLoader.load().then(
    () => {
      if (isOver) return;
      end = ScratchBlocksLoader.get().points.blockClick.instead((goOn, clicked, event) => {
        let block: CodeBlock | null =
          event && (event.button === 1 || event.shiftKey) && !clicked.isInFlyout ? clicked : null;
        while (block && !named.test(block.type)) block = block.getSurroundParent();
        if (block) listener(block);
        else goOn(clicked, event);
      });
    },
    () => {}
  );
  return () => {
    isOver = true;
    end();
  };
}
