/*
 * Marks blocks that lie in a block of the same colour, so that nested ones alternate between two
 * shades. Scripts are walked from the outside in, and each block's shade follows from that of its
 * holder. The code area is painted once at the start, then again for scripts that are drawn and
 * for the whole workspace after a change of theme.
 */
import type {CodeBlock} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';
import style from './userstyle.css?inline';

/** Which blocks have the other shade, from the outside in. */
function findStripes(script: CodeBlock): Map<CodeBlock, boolean> {
  // Both maps are filled on the way down: a block's holder and the block above it must have been
  // visited before it.
  const stripes = new Map<CodeBlock, boolean>();
  const holders = new Map<CodeBlock, CodeBlock | null>();
  for (const block of script.getDescendants(false)) {
    const above = block.getPreviousBlock();
    const parent = block.getParent();
    // What hangs below a block is held by whatever holds that one.
    const holder = above?.getNextBlock() === block ? holders.get(above)! : parent;
    holders.set(block, holder);
    const isSame = block.isShadow() || holder?.getColour() === block.getColour();
    // Three nested blocks of one colour give false, true, false. A shadow takes the shade of its
    // holder whatever its colour. Another colour, or no holder, starts again at false.
    stripes.set(block, holder !== null && isSame && stripes.get(holder)! === block.isShadow());
  }
  return stripes;
}

function paint(block: CodeBlock, isStriped: boolean): void {
  const path = block.svgPath_;
  path.classList.toggle('kq-zebra-stripe', isStriped);
  // The fill is copied, so a new theme calls for painting anew.
  if (isStriped) path.style.setProperty('--kq-stripe', path.getAttribute('fill'));
}

const run: Userscript = ({addon}) =>
  addon.tab.whileCodeArea((workspace, {points}) => {
    const stripe = (scripts: readonly CodeBlock[]): void => {
      for (const script of scripts) {
        if (script.isInFlyout || script.isDeadOrDying()) continue;
        for (const [block, isStriped] of findStripes(script)) {
          // An input that shows a colour must show that one.
          if (block.initialized && block.type !== 'colour_picker') paint(block, isStriped);
        }
      }
    };
    const stripeAll = (): void => stripe(workspace.getTopBlocks(false));
    stripeAll();
    const end = points.scriptsDrawn.after((_, scripts) => stripe(scripts));
    // Waits for the next frame, then paints all scripts rather than a few.
    const renew = (): void => void requestAnimationFrame(stripeAll);
    window.addEventListener('vn:theme-applied', renew);
    return () => {
      end();
      window.removeEventListener('vn:theme-applied', renew);
    };
  });

export const resources = {'userscript.js': run, 'userstyle.css': style};
