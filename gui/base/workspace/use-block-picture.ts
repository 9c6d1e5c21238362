import {useEffect, useState} from 'react';
import {drawBlock, knownPicture, type BlockPicture} from './block-picture';

/** Drawing goes on for so long in each frame, so that the user can type and scroll meanwhile. */
const SLICE = 8;

const waiting = new Set<() => void>();

function work(): void {
  const end = performance.now() + SLICE;
  for (const job of waiting) {
    waiting.delete(job);
    job();
    if (performance.now() > end) break;
  }
  if (waiting.size) requestAnimationFrame(work);
}

function inTurn(job: () => void): () => void {
  if (!waiting.size) requestAnimationFrame(work);
  waiting.add(job);
  return () => waiting.delete(job);
}

/** The picture of a block; undefined until its turn comes, null when there is none. `block` must stay the same object. */
export function useBlockPicture(block: Element | null): BlockPicture | null | undefined {
  const [drawn, setDrawn] = useState<{block: Element; picture: BlockPicture | null} | null>(null);
  const known = block ? knownPicture(block) : null;
  const isMissing = known === undefined && drawn?.block !== block;
  useEffect(() => {
    if (!block || !isMissing) return undefined;
    return inTurn(() => setDrawn({block, picture: drawBlock(block)}));
  }, [block, isMissing]);
  return known ?? (drawn && drawn.block === block ? drawn.picture : known);
}
